/*
 * Puts a FishInventory through additions, removals and whole replacements, and counts its
 * catches_changed signals where a refused or repeated call has to stay silent. Holdings supplies a
 * cooler that is tied to a letters object, so that a fish reserved there can't be taken out here.
 */
#include "tests/Holdings.h"

namespace {

using Ids = std::vector<std::string>;

Ids ids_in(const FishInventory& cooler) {
    Ids ids;
    for (const auto& each : cooler.get_all_catches()) ids.push_back(each->catch_id);
    return ids;
}

TEST(FishInventory, NumbersWhatComesIn) {
    FishInventory cooler;
    int changes = 0;
    cooler.catches_changed.connect([&] { ++changes; });
    const auto fish = make_fish();
    const auto first = make_catch(fish), second = make_catch(fish), rotten = make_catch(fish);
    rotten->weight_lb = 0;
    // Two of the five offers count: the repeated fish, the one without weight and the null pointer
    // change nothing and send no signal.
    for (const auto& each : {first, second, first, rotten, std::shared_ptr<FishCatch>()})
        cooler.add_catch(each);
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(first->catch_sequence, 1);
    EXPECT_EQ(second->catch_sequence, 2);
    EXPECT_EQ(cooler.get_next_catch_sequence(), 3);

    // Number 2 is in use, so that fish gets the next one, 3. Number 9 is still ahead and stays,
    // which moves the next number to 10.
    const auto taken = make_catch(fish), ahead = make_catch(fish);
    taken->catch_sequence = 2;
    ahead->catch_sequence = 9;
    cooler.add_catch(taken);
    cooler.add_catch(ahead);
    EXPECT_EQ(taken->catch_sequence, 3);
    EXPECT_EQ(cooler.get_next_catch_sequence(), 10);
    EXPECT_EQ(cooler.get_count("minnow"), 4);
    EXPECT_EQ(cooler.get_total_sale_value(), 4 * first->sale_value);
}

TEST(FishInventory, StartsAnewWhenItsNumbersAreUsedUp) {
    Holdings player;
    player.catch_fish();
    player.catch_fish();
    const Ids before = ids_in(player.cooler);
    // With the counter at its limit, the next catch makes the cooler number its fish again from 1,
    // in their old order and with their old ids.
    EXPECT_TRUE(
        player.cooler.replace_all_catches(player.cooler.get_all_catches(), FishCatch::MAX_SAFE_SEQUENCE));
    const std::string third = player.catch_fish();
    EXPECT_EQ(ids_in(player.cooler), (Ids{before[0], before[1], third}));
    for (int64_t i = 0; i < 3; ++i)
        EXPECT_EQ(player.cooler.get_all_catches()[size_t(i)]->catch_sequence, i + 1);
}

TEST(FishInventory, GivesAllThatIsAskedForOrNothing) {
    Holdings player;
    const std::string a = player.catch_fish(), b = player.catch_fish(), c = player.catch_fish();
    player.letters.reserve("letter", LetterGift::caught(b, {}));
    int changes = 0;
    player.cooler.catches_changed.connect([&] { ++changes; });
    // Refused are an empty list, an empty id, a repeated id, an unknown id and b, which the letter
    // holds. Most lists also name a, which has to stay.
    for (const Ids& refused : {Ids{}, {a, ""}, {a, a}, {a, "minnow:lost"}, {a, b}})
        EXPECT_TRUE(player.cooler.remove_catches_by_ids(refused).empty());
    EXPECT_EQ(ids_in(player.cooler), (Ids{a, b, c}));
    EXPECT_EQ(changes, 0);

    player.letters.release("letter");
    const auto removed = player.cooler.remove_catches_by_ids({c, a});
    ASSERT_EQ(removed.size(), 2u);
    // The fish come back in the order of the request, not in that of the cooler.
    EXPECT_EQ(removed[0]->catch_id, c);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(ids_in(player.cooler), Ids{b});

    // Setting the same mark again succeeds but sends no second signal.
    EXPECT_TRUE(player.cooler.set_catch_favorited(b, true) && player.cooler.set_catch_favorited(b, true));
    EXPECT_FALSE(player.cooler.set_catch_favorited(a, true));
    EXPECT_EQ(changes, 2);
}

TEST(FishInventory, IsReplacedAsAWholeOrNotAtAll) {
    Holdings player;
    player.catch_fish();
    const Ids before = ids_in(player.cooler);
    const auto fish = make_fish();
    const auto numbered = [&](int64_t sequence) {
        const auto made = make_catch(fish);
        made->catch_sequence = sequence;
        return made;
    };
    const auto good = numbered(7), twin = numbered(8);
    twin->catch_id = good->catch_id;
    // Each bad fish comes after a good one: same number, number 0, same id, null.
    for (const auto& bad : {numbered(7), numbered(0), twin, std::shared_ptr<FishCatch>()})
        EXPECT_FALSE(player.cooler.replace_all_catches({good, bad}, 1));
    EXPECT_EQ(ids_in(player.cooler), before);
    // The 3 asked for is too low beside a fish numbered 7, so the counter goes to 8.
    EXPECT_TRUE(player.cooler.replace_all_catches({good, numbered(2)}, 3));
    EXPECT_EQ(player.cooler.get_next_catch_sequence(), 8);
    EXPECT_TRUE(player.cooler.replace_all_catches({}, 1));
    EXPECT_EQ(player.cooler.get_next_catch_sequence(), 1);
}

} // namespace
