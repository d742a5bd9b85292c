/*
 * Writes a catch out as a save record and as a network message, reads it back, and checks what
 * each reader keeps, refuses or works out anew. Both readers take the species beside the data and
 * answer null when they refuse. The save reader needs a valid sequence number and favourite mark,
 * while the network reader passes over both and leaves their defaults. The last test reads old
 * catches against a changed species, directly and through a pool.
 */
#include "tests/TestContent.h"

#include "engine/core/Json.h"

namespace {

using Reader = std::shared_ptr<FishCatch> (*)(const Value&, std::shared_ptr<const FishData>);

TEST(FishCatch, ComesBackFromASaveAndFromOtherPlayers) {
    const auto fish = make_fish();
    const auto caught = make_catch(fish, 4.0 / 3, FishQuality::IMPRESSIVE);
    EXPECT_TRUE(caught->catch_id.starts_with("minnow:"));
    // "minnow:" takes 7 of the 39 characters, which leaves 32 after the colon.
    EXPECT_EQ(caught->catch_id.size(), 39u);
    EXPECT_EQ(FishCatch::from_save_dict(caught->to_save_dict(), fish), nullptr); // no cooler has it yet

    caught->catch_sequence = 12;
    caught->is_favorited = true;
    // Goes through JSON text because 4/3 has no finite decimal or binary form: a writer that cut
    // digits off would make the two dictionaries differ.
    const auto saved = FishCatch::from_save_dict(*Json::parse(Json::write(caught->to_save_dict())), fish);
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->to_save_dict(), caught->to_save_dict());
    EXPECT_EQ(saved->fish, fish);

    const auto received = FishCatch::from_network_dict(caught->to_network_dict(), fish);
    ASSERT_TRUE(received);
    EXPECT_EQ(received->catch_sequence, 0);
    EXPECT_FALSE(received->is_favorited);
    EXPECT_EQ(received->weight_lb, 4.0 / 3);
}

TEST(FishCatch, TakesNothingUnsound) {
    const auto fish = make_fish();
    const auto caught = make_catch(fish, 2, FishQuality::IMPRESSIVE);
    // The save reader refuses a catch without a sequence number, so with 0 here the rows that
    // expect a saved catch would fail whatever their own field held.
    caught->catch_sequence = 1;
    struct Case {
        const char* key;
        Value value;
        bool saved, received;
    };
    const std::string long_id(161, 'x');
    // The rows stand in pairs around each limit. A number counts as whole when it is off by a
    // millionth (7.000001) but not by a half, and the highest sequence number is 2147483646, one
    // below the 32-bit maximum. The id rules differ: 161 characters pass only in a save, the
    // number 17 only over the network.
    for (const Case& c : {Case{"display_scale", 99.0, true, true},
                          {"display_scale", 0.0, false, false},
                          {"display_scale", 10001.0, false, false},
                          {"quality", 2.0, true, true},
                          {"quality", 2.5, false, false},
                          {"quality", 5, false, false},
                          {"quality", -1, false, false},
                          {"quality", nullptr, false, false},
                          {"sale_value", 7.000001, true, true},
                          {"sale_value", 7.5, false, false},
                          {"sale_value", -1, false, false},
                          {"sale_value", 1000000001, false, false},
                          {"weight_lb", 1000000.0, true, true},
                          {"weight_lb", 1000000.1, false, false},
                          {"weight_lb", 0.0, false, false},
                          {"weight_lb", NAN, false, false},
                          {"weight_lb", "2", false, false},
                          {"catch_sequence", 2147483646, true, true},
                          {"catch_sequence", 2147483647, false, true},
                          {"is_favorited", 1, false, true},
                          {"is_favorited", nullptr, false, true},
                          {"catch_id", long_id, true, false},
                          {"catch_id", 17, false, true},
                          {"catch_id", "", false, false},
                          {"catch_id", nullptr, false, false},
                          {"fish_id", "whale", false, false}}) {
        // Both readers get the save form, so the network reader also meets the owner's fields and
        // must not stumble over a bad one.
        Dictionary data = caught->to_save_dict();
        data.set(c.key, c.value);
        const auto saved = FishCatch::from_save_dict(data, fish),
                   received = FishCatch::from_network_dict(data, fish);
        EXPECT_EQ(bool(saved), c.saved) << c.key << " " << Json::write(c.value);
        EXPECT_EQ(bool(received), c.received) << c.key << " " << Json::write(c.value);
        for (const auto& made : {saved, received}) {
            if (!made) continue;
            // The scale in the data is checked but not used: 99 is accepted, yet the catch gets
            // the scale that follows from its weight.
            EXPECT_EQ(made->display_scale, fish->get_display_scale_for_weight(made->weight_lb));
        }
    }
    for (const Reader read : {FishCatch::from_save_dict, FishCatch::from_network_dict}) {
        EXPECT_EQ(read(caught->to_save_dict(), nullptr), nullptr);
        EXPECT_EQ(read("a fish", fish), nullptr);
    }
}

// An update changes the tables while the fish lies in a cooler, or on another player's machine.
TEST(FishCatch, KeepsItsWorthWhenTheTablesChange) {
    const auto before = make_fish(), after = make_fish();
    // The new range of 2 to 3 lb leaves 1.5 below it, 2.5 inside and 4.5 above. Equal lowest and
    // highest prices make the new worth 90 at any weight.
    after->weight_min_lb = 2;
    after->weight_max_lb = 3;
    after->sell_value_min = after->sell_value_max = 90;
    FishPool today;
    today.candidates = {after};
    for (const double weight : {1.5, 2.5, 4.5}) {
        const auto caught = make_catch(before, weight, FishQuality::SHINY);
        caught->catch_sequence = 1;
        const auto told = today.read_catch(caught->to_network_dict());
        ASSERT_TRUE(told);
        EXPECT_EQ(told->sale_value, caught->sale_value); // its owner's game knows better
        // Loading a save and taking a catch over both fit it to today's table, unlike read_catch
        // above.
        for (const auto& kept : {FishCatch::from_save_dict(caught->to_save_dict(), after),
                                 today.take_catch(caught->to_network_dict())}) {
            ASSERT_TRUE(kept);
            // 1.5 becomes 2, 2.5 stays and 4.5 becomes 3; the price is 90 doubled for SHINY, so
            // 180.
            EXPECT_EQ(kept->weight_lb, std::clamp(weight, 2.0, 3.0));
            EXPECT_EQ(kept->sale_value, 180);
            EXPECT_TRUE(today.read_catch(kept->to_network_dict())); // can be sold and given away
        }
    }
}

} // namespace
