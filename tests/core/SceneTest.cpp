/*
 * Writes small scene files, builds nodes from them and checks the fields, the names and the
 * messages in the log. Indentation says who is whose child, "@" puts another scene in place, and
 * fields stand behind the node or on lines below it. Values in a scene can refer to named looks
 * from a record. A fault is logged with its file and line, and the rest of the scene is still
 * built.
 */
#include <fstream>

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

struct Lantern : Node3D {
    enum class Mode { OFF, GLOW };
    static void describe(Fields& fields) {
        // Without this call, position, scale and yaw would be unknown fields for a Lantern.
        Node3D::describe(fields);
        // The names stand in the order of the enumerators, so a new mode needs its name at the
        // same place.
        fields.add("mode", &Lantern::mode, {"OFF", "GLOW"});
        fields.add("color", &Lantern::color);
        fields.add("words", &Lantern::words);
        fields.add("tags", &Lantern::tags);
    }
    Mode mode = Mode::OFF;
    Color color;
    std::string words;
    std::vector<std::string> tags;
};

// A folder of scenes that a test writes itself.
struct SceneTest : testing::Test {
    // The order of these three matters: the platform needs the folder's path and the instance
    // needs the platform. They are destroyed the other way round.
    const TestFolder folder;
    Platform platform{folder.path()};
    Instance instance{platform, {.prints_log = false}};

    // Scenes name classes by text, so the class must be known before a scene with it is made.
    SceneTest() { instance.classes().add<Lantern>("Lantern"); }
    void write(const char* name, const char* text) {
        // The stream is a temporary and closes at the end of this statement, so the text is
        // complete on disk before it is read.
        std::ofstream(folder / (std::string(name) + ".scene")) << text;
    }
};

TEST_F(SceneTest, BuildsWhatTheTextSays) {
    write("lamp", "# A lamp on a post.\n"
                  "Lamp: Lantern, mode = GLOW, color = ffd166\n"
                  "    Post: Node3D\n"
                  "        position = 0 1.5 0\n");
    // Indented with tabs where the lamp uses spaces. "Post:" without a class makes no new node but
    // changes the one that came with the lamp, and just for Left. Sign and Nail are added to Right
    // from outside.
    write("quay", "Quay: Node3D\n"
                  "\tLeft: @lamp, yaw = 90, words = \"commas, \\\"quotes\\\"\\nand lines\"\n"
                  "\t\ttags = coast \"north end\"\n"
                  "\t\tPost:\n"
                  "\t\t\tscale = 1 2 1\n"
                  "\tRight: @lamp\n"
                  "\t\tSign: Node3D\n"
                  "\t\t\tNail: Node3D\n");
    auto quay = instance.make_scene<Node3D>("quay");
    auto* left = quay->at<Lantern>("Left");
    ASSERT_TRUE(left);
    EXPECT_EQ(left->mode, Lantern::Mode::GLOW);
    EXPECT_EQ(left->color, Color::from_hex("ffd166"));
    EXPECT_EQ(left->words, "commas, \"quotes\"\nand lines");
    EXPECT_EQ(left->tags, (std::vector<std::string>{"coast", "north end"}));
    // Text gives angles in degrees, the code in radians.
    EXPECT_NEAR(left->yaw(), PI / 2, 1e-6);
    // The scale written for Left's post must not reach the post of Right, which comes from the
    // same lamp scene.
    EXPECT_EQ(left->at<Node3D>("Post")->scale().y, 2);
    EXPECT_EQ(quay->at<Node3D>("Right/Post")->scale().y, 1);
    EXPECT_EQ(left->find<Node>("Post"), left->child(0));
    EXPECT_EQ(quay->find<Node>("Post"), nullptr);   // belongs to the lamps
    Node* nail = quay->at<Node>("Right/Sign/Nail"); // hangs on a lamp, but belongs to the quay
    EXPECT_EQ(quay->find<Node>("Nail"), nail);
    EXPECT_EQ(quay->at<Node>("Right")->find<Node>("Nail"), nullptr);
    // A search from a node deep inside covers the scene it belongs to, here the quay, and not just
    // what is below it.
    EXPECT_EQ(nail->find<Node>("Left"), left);
    // Without a name the first Lantern of the quay is found, although Nail hangs under the other
    // one.
    EXPECT_EQ(&nail->require<Lantern>(), left);
    EXPECT_EQ(instance.log().lines().size(), 0u);
}

TEST_F(SceneTest, CallsLooksByTheirNames) {
    std::filesystem::create_directory(folder / "ui");
    // One look can build on another: "*0.5" makes it half transparent.
    std::ofstream(folder / "ui/looks.record") << "# Shines.\ngold = ffd166\nold_gold = $gold*0.5\n";
    // A look is resolved only where a color is read. In words the dollar sign is plain text, so
    // prices stay as written.
    write("lamps", "Lamps: Node3D\n"
                   "    New: Lantern, color = $gold, words = \"$gold and $300\"\n"
                   "    Old: Lantern, color = $old_gold, words = $300\n"
                   "    Odd: Lantern, color = $golden\n");
    const auto lamps = instance.make_scene("lamps");
    EXPECT_EQ(lamps->require<Lantern>("New").color, Color::from_hex("ffd166"));
    EXPECT_EQ(lamps->require<Lantern>("New").words, "$gold and $300");
    EXPECT_EQ(lamps->require<Lantern>("Old").color, Color::from_hex("ffd166").with_alpha(0.5f));
    EXPECT_EQ(lamps->require<Lantern>("Old").words, "$300");
    // $golden begins with the known $gold but counts as another name: names are matched whole.
    EXPECT_TRUE(instance.log().has(LogLevel::ERROR, "lamps.scene:4: color can't be \"$golden\""));
    EXPECT_EQ(instance.log().count(LogLevel::ERROR), 1u);
}

TEST_F(SceneTest, NamesEveryFaultWithItsLineAndBuildsTheRest) {
    // Each fault costs just its own line or node. The yaw under Missing gives no message of its
    // own, as its node is already reported, and the scene that holds itself is refused, for it
    // would be built without end.
    write("bad", "Root: Node3D\n"
                 "    Odd: Nonsense\n"
                 "    position = 1 2\n"
                 "    height = 3\n"
                 "    what is this\n"
                 "    Gone: @nowhere\n"
                 "    Missing:\n"
                 "        yaw = 1\n"
                 "    Good: Node3D\n"
                 "    Bare: MeshNode, mesh = none\n"
                 "    Again: @bad\n");
    auto root = instance.make_scene("bad");
    EXPECT_TRUE(root->node_at("Good"));
    for (const char* fault :
         {"bad.scene:2: There is no class Nonsense", "bad.scene:3: position can't be \"1 2\"",
          "bad.scene:4: Node3D has no field height", "bad.scene:5: Neither a node nor a field",
          "bad.scene:6: There is no scene nowhere", "bad.scene:7: There is no node Missing here",
          "bad.scene:10: mesh can't be \"none\"", "bad.scene:11: The scene bad would hold itself"})
        EXPECT_TRUE(instance.log().has(LogLevel::ERROR, fault)) << fault;
    // The exact count shows that no fault is told twice and that none drags others behind it.
    EXPECT_EQ(instance.log().count(LogLevel::ERROR), 8u);
}

} // namespace
