/*
 * Checks the life of nodes in a tree: the order of their callbacks, changes to the tree while it
 * is walked, the search by name, and places in the world. Nodes that note their callbacks in a
 * shared list of words make the order visible. Moves take effect at once, whereas a freed node
 * lives on until the game steps.
 */
#include "tests/TestGame.h"

#include "engine/core/Node3D.h"

namespace {

using Words = std::vector<std::string>;

// The words belong to the test and must outlive the node. Frames are not enabled here, so on_frame
// stays silent unless a derived class enables it.
struct Speaker : Node {
    explicit Speaker(Words& words) : words(words) {}
    void on_enter() override { words.push_back("enter " + name()); }
    void on_ready() override { words.push_back("ready " + name()); }
    void on_leave() override { words.push_back("leave " + name()); }
    void on_frame(double) override { words.push_back("frame " + name()); }
    Words& words;
};

TEST(Node, ChildrenAreReadyBeforeTheirParentAndAllHearOfTheEndBeforeAnyGoes) {
    Words words;
    TestGame game;
    auto parent = std::make_unique<Speaker>(words);
    parent->set_name("parent");
    parent->add_new<Speaker>("first", words);
    parent->add_new<Speaker>("second", words);
    // The family is put together outside the tree, where no callback comes. Adding it lets parents
    // enter before their children but makes children ready first, so a parent's on_ready can rely
    // on them.
    Node& added = game.root().add(std::move(parent));
    EXPECT_EQ(words, (Words{"enter parent", "enter first", "enter second", "ready first", "ready second",
                            "ready parent"}));

    words.clear();
    // A Ref watches without owning: it turns empty once the node is destroyed.
    Ref<Node> kept = added.child(0);
    // Freeing within the call only announces the end, so callers may still use the node until the
    // next step.
    added.free();
    EXPECT_TRUE(words.empty());
    EXPECT_TRUE(kept);
    game.step();
    EXPECT_EQ(words, (Words{"leave first", "leave second", "leave parent"}));
    EXPECT_FALSE(kept);
}

TEST(Node, MayMoveFreeAndAddWhileItsParentIsWalked) {
    Words words;
    TestGame game;
    Node& old_home = game.root().add_new<Node>("old");
    Node& new_home = game.root().add_new<Node>("new");
    struct Mover : Speaker {
        Mover(Words& words, Node& home) : Speaker(words), home(home) { set_frame_enabled(true); }
        void on_frame(double) override {
            words.push_back("frame " + name());
            // The first frame moves the node to the new home, the second frees it there. The old
            // home loses a child during its own walk, and still nobody is skipped or called twice.
            if (parent() != &home)
                move_to(home, 0);
            else
                free();
        }
        Node& home;
    };
    for (const char* name : {"a", "b", "c"}) old_home.add_new<Mover>(name, words, new_home);
    // Drops the words of entering and getting ready, to leave just those of the frames.
    words.clear();
    game.step();
    EXPECT_EQ(words, (Words{"frame a", "frame b", "frame c"})); // moving leaves nothing and enters nothing
    // Each one goes in at place 0 and pushes the earlier ones back, so c, the last to move, stands
    // first.
    EXPECT_EQ(new_home.child(0)->name(), "c");
    game.step();
    EXPECT_EQ(new_home.child_count(), 0u);
}

TEST(Node, IsFoundByNameWithinItsOwnSceneOnly) {
    TestGame game;
    Node& scene = game.root().add_new<Node>("scene");
    scene.set_scene_root(true);
    Node& inner = scene.add_new<Node>("box").add_new<Node>("inner");
    inner.set_scene_root(true);
    Node& label = inner.add_new<Node>("label");
    // A scene root is both: it bears a name in the outer scene and opens a scene for what is below
    // it. So the outer scene finds inner but not label.
    EXPECT_EQ(label.named("label"), &label);
    EXPECT_EQ(scene.named("label"), nullptr);
    EXPECT_EQ(scene.named("inner"), &inner);
    // Three steps up lead from label over inner and box to scene, then down again by name.
    EXPECT_EQ(label.node_at("../../../box/inner"), &inner);
}

TEST(Node3D, KnowsItsPlaceInTheWorldAndIsDrawnBetweenTicks) {
    TestGame game;
    auto& boat = game.root().add_new<Node3D>("boat");
    boat.set_transform({{10, 0, 0}, yaw_rotation(1), {2, 2, 2}});
    auto& animal = boat.add_new<Node3D>("animal");
    // The boat's place, turn and doubled size must be taken out to get the local transform; the
    // local scale becomes 0.5 so that it is 1 in the world.
    animal.set_world_transform({{1, 2, 3}});
    EXPECT_LT(glm::distance(animal.world_position(), Vec3(1, 2, 3)), 1e-5f);
    EXPECT_NEAR(animal.world_transform().scale.x, 1, 1e-6);

    struct Walker : Node3D {
        Walker() { set_tick_enabled(true); }
        void on_tick(double) override { set_position(position() + Vec3(1, 0, 0)); }
    };
    auto& walker = game.root().add_new<Walker>("walker");
    auto& hat = walker.add_new<Node3D>("hat");
    // One tick runs and a quarter of the next is left over. The drawn place lies that quarter of
    // the way from 0 to 1, while world_position already tells the tick's result.
    game.step(Instance::TICK_SECONDS * 1.25);
    EXPECT_NEAR(hat.drawn_world_transform().position.x, 0.25, 1e-5);
    EXPECT_NEAR(hat.world_position().x, 1, 1e-6);
    // A place set outside a tick is drawn at once, without gliding from the old one, and children
    // follow it.
    walker.set_position({50, 0, 0}); // a jump
    EXPECT_NEAR(hat.drawn_world_transform().position.x, 50, 1e-5);
}

} // namespace
