/*
 * Drives the pictures of a cast through aiming, flight, landing and ending, and checks what is
 * shown and which signals come. The fixture writes the signals into one string, so their order and
 * their number are compared together. The calls follow the course of a cast: aim, charge, throw,
 * outcome. The second test covers an ending without a cast and a rod that vanishes during the
 * flight.
 */
#include "game/fishing/FishingPresentation.h"
#include "game/GameClasses.h"
#include "tests/TestGame.h"

namespace {

using Ending = FishingPresentation::Ending;

struct FishingPictures : testing::Test, TestGame {
    FishingPresentation* pictures = nullptr;
    Node3D *rod = nullptr, *tip = nullptr;
    std::string heard;

    FishingPictures() {
        // The classes have to be known before the scene is made, since the scene holds some of
        // them.
        add_game_classes(instance.classes());
        Node& spot = root().add(instance.make_scene("fishing/fishing_spot"));
        pictures = &spot.require<FishingPresentation>();
        rod = &root().add_new<Node3D>("Rod");
        tip = &rod->add_new<Node3D>("Tip");
        tip->set_position({0, 2, -1});
        pictures->cast_completed.connect([this] { heard += "landed "; });
        pictures->outcome_completed.connect([this](Ending) { heard += "over "; });
        pictures->presentation_interrupted.connect([this] { heard += "interrupted "; });
    }
    Node3D& part(const char* name) { return pictures->require<Node3D>(name); }
    void aim(bool is_fishable) { pictures->begin_aim(tip, rod, {{0, 0, -6}, UP, is_fishable}); }
};

TEST_F(FishingPictures, FollowACastThatHitsSomething) {
    aim(false);
    EXPECT_TRUE(part("InvalidTargetMarker").is_visible());
    EXPECT_FALSE(part("ValidTargetMarker").is_visible());
    pictures->update_rod_charge(1);
    EXPECT_NE(rod->rotation(), Quat(1, 0, 0, 0));

    // The second point is where something stands in the way. The bobber must stop there, at z -3,
    // and not at the target at -6.
    pictures->begin_cast({0, 0, -6}, Vec3(0, 1, -3));
    pictures->set_line_mode(FishingPresentation::LineMode::TAUT);
    run(0.7);
    // The bobber is still in the air after 0.7 seconds. The loop then waits for the landing,
    // however long the flight takes.
    EXPECT_EQ(heard, "");
    while (heard.empty()) step();
    EXPECT_LT(glm::distance(part("Bobber").world_position(), Vec3(0, 1, -3)), 0.15f);
    pictures->play_outcome(Ending::INVALID);
    // The ending takes time: the bobber is still there after one step, and gone after 0.6 seconds
    // with the rod upright again.
    step();
    EXPECT_TRUE(part("Bobber").is_visible());
    run(0.6);
    EXPECT_FALSE(part("Bobber").is_visible());
    EXPECT_LT(glm::distance(rod->rotation() * UP, UP), 0.001f);
    EXPECT_EQ(heard, "landed over ");
}

TEST_F(FishingPictures, EndAtOnceWhenThereIsNothingToSee) {
    // Without a cast there is nothing to play, so the signal comes within the call, before a step
    // is made.
    pictures->play_outcome(Ending::CANCEL);
    EXPECT_EQ(heard, "over ");
    pictures->begin_aim(nullptr, nullptr, {});
    EXPECT_FALSE(part("CastTargetMarker").is_visible());

    heard.clear();
    aim(true);
    pictures->begin_cast({0, 0, -6});
    pictures->set_line_mode(FishingPresentation::LineMode::TAUT);
    run(0.2);
    // The tip is a child of the rod and goes with it. The cast must then be reported as
    // interrupted, without a landing.
    rod->free();
    run(0.1);
    EXPECT_EQ(heard, "interrupted ");
    EXPECT_FALSE(part("Bobber").is_visible());
}

} // namespace
