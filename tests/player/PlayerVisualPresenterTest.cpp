/*
 * Applies look dictionaries to a freshly built set of player visuals and checks which meshes are
 * visible, how large the whole is and what colour the body gets. The fixture starts from the
 * catalog's default look; the first test changes single keys, applies the result and reads it back
 * from the nodes under the skeleton.
 */
#include "game/player/PlayerVisualPresenter.h"

#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Skeleton.h"
#include "game/GameClasses.h"
#include "game/player/CharacterCustomizationCatalog.h"
#include "tests/TestGame.h"

namespace {

using Words = std::vector<std::string>;

struct PlayerVisualPresenterTest : testing::Test {
    TestGame game;
    // Declared after the game, so it is destroyed before it.
    std::unique_ptr<Node3D> visuals;
    Skeleton* skeleton;
    Dictionary look;

    PlayerVisualPresenterTest() {
        add_game_classes(game.instance.classes());
        visuals = PlayerVisualPresenter::instantiate_visuals(game.instance);
        skeleton = PlayerVisualPresenter::find_skeleton(*visuals);
        look = PlayerVisualPresenter::catalog(game.instance).default_snapshot();
    }
    // The parts that can be seen, without the body.
    Words shown() {
        Words result;
        // Looks at the skeleton's direct children in their order, so the expected lists below
        // depend on that order too.
        for (Node* child : skeleton->children())
            if (const auto* mesh = dynamic_cast<MeshNode*>(child);
                mesh && mesh->is_visible() && !mesh->name().starts_with("body"))
                result.push_back(mesh->name());
        return result;
    }
};

TEST_F(PlayerVisualPresenterTest, ShowsWhatWasChosenAndNothingElse) {
    ASSERT_TRUE(skeleton);
    EXPECT_EQ(visuals->name(), "PlayerVisuals");
    look.set("species", "pointy");
    look.set("ears", "antlers_round");
    look.set("tail", "fox");
    look.set("mouth", "none");
    look.set("scale", 1.5);
    look.set("fur_pattern", "teal");
    PlayerVisualPresenter::apply_appearance(*visuals, look);
    EXPECT_EQ(shown(), (Words{"head_pointy", "head_pointy_eyes", "head_pointy_nose", "ears_antlers_round",
                              "tails_fox"}));
    EXPECT_EQ(visuals->scale(), Vec3(1.5f));
    const auto& body = *skeleton->at<MeshNode>("body_main");
    const auto material = body.override_material();
    EXPECT_EQ(material->color, Color::from_hex("3a8790"));
    EXPECT_NE(body.mesh()->surfaces[0].material->color, material->color); // other animals keep theirs

    // What the catalog doesn't know changes nothing, not even the size.
    for (const auto& [key, value] :
         {std::pair<const char*, Value>("scale", 2.0), {"eyes", "of a fish"}, {"hat", "red"}}) {
        // Each bad look also carries the valid species "round". If the look were applied up to the
        // faulty key, the first part shown would become head_round.
        Dictionary bad = look;
        bad.set("species", "round");
        bad.set(key, value);
        PlayerVisualPresenter::apply_appearance(*visuals, bad);
        EXPECT_EQ(shown()[0], "head_pointy") << key;
        EXPECT_EQ(visuals->scale(), Vec3(1.5f)) << key;
    }
    look.set("species", "round");
    look.set("ears", "none");
    PlayerVisualPresenter::apply_appearance(*visuals, look);
    EXPECT_EQ(shown(), (Words{"head_round", "head_round_eyes", "head_round_nose", "tails_fox"}));
    // Compares the material itself and not its colour, so a second look with the same fur must
    // reuse the object.
    EXPECT_EQ(body.override_material(), material); // made once
}

TEST_F(PlayerVisualPresenterTest, FacesAreDrawnOnSquares) {
    // The tolerance lets the ratio lie between 0.98 and 1.02.
    for (const char* feature : {"eyes", "nose", "mouth"})
        EXPECT_NEAR(PlayerVisualPresenter::feature_uv_aspect(game.instance, feature), 1, 0.02) << feature;
}

} // namespace
