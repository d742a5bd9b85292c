/*
 * Feeds finds into a log of fish and checks which signals come out, then swaps its whole state and
 * checks that bad data leaves it untouched. The first test gathers both signals in one string, so
 * their order counts too. The second counts changes and reads the state back through the getters.
 */
#include <gtest/gtest.h>

#include "game/collection/CollectionLog.h"

namespace {

TEST(CollectionLog, TellsOnceWhatIsNew) {
    CollectionLog log;
    std::string heard;
    log.fish_discovered.connect([&](const std::string& id) { heard += id + " "; });
    log.collection_changed.connect([&] { heard += "changed "; });
    // Empties the string while returning it, so each expectation sees just the signals since the
    // one before.
    const auto take = [&] { return std::exchange(heard, ""); };

    log.mark_quality_discovered("carp", 3);
    EXPECT_EQ(take(), "carp changed ");
    // A repeated tier, a known id, an empty id and tier 5 pass in silence, for the tiers run from
    // 0 to 4.
    log.mark_quality_discovered("carp", 3);
    log.mark_discovered("carp");
    log.mark_discovered("");
    log.mark_quality_discovered("carp", 5);
    EXPECT_EQ(take(), "");
    // With tier 3 these fill the five tiers that mastery needs. Carp is known by now, so
    // fish_discovered stays quiet.
    for (const int tier : {4, 0, 2, 1}) log.mark_quality_discovered("carp", tier);
    EXPECT_EQ(take(), "changed changed changed changed ");
    EXPECT_TRUE(log.has_mastered("carp"));

    log.mark_discovered("bass");
    EXPECT_EQ(take(), "bass changed ");
    EXPECT_TRUE(log.has_discovered("bass"));
    // A find without a quality sets no tier, not even the lowest.
    EXPECT_FALSE(log.has_discovered_quality("bass", 0));
    EXPECT_EQ(log.get_discovered_ids(), (std::vector<std::string>{"bass", "carp"}));
}

TEST(CollectionLog, IsReplacedAsAWholeOrNotAtAll) {
    CollectionLog log;
    log.mark_quality_discovered("eel", 1);
    int changes = 0;
    log.collection_changed.connect([&] { ++changes; });
    using Ids = std::vector<std::string>;
    using Masks = CollectionLog::Masks;
    // In turn: an empty id, a mask for a fish that is not among the ids, bit 5 (32) beyond the
    // five tiers, and a negative mask.
    for (const auto& [ids, masks] : {std::pair(Ids{"carp", ""}, Masks{}),
                                     {Ids{"carp"}, Masks{{"carp", 1}, {"tench", 1}}},
                                     {Ids{"carp"}, Masks{{"carp", 32}}},
                                     {Ids{"carp"}, Masks{{"carp", -1}}}})
        EXPECT_FALSE(log.replace_discovery_state(ids, masks));
    EXPECT_EQ(log.get_discovered_ids(), Ids{"eel"});
    EXPECT_EQ(changes, 0);

    // The doubled carp counts once. 31 is 1+2+4+8+16, five tiers, and bass with mask 0 is
    // discovered but gets no entry among the masks.
    for (int again = 0; again < 2; ++again)
        EXPECT_TRUE(log.replace_discovery_state({"carp", "bass", "carp"}, {{"carp", 31}, {"bass", 0}}));
    EXPECT_EQ(changes, 2); // also when nothing differs
    EXPECT_EQ(log.get_discovered_ids(), (Ids{"bass", "carp"}));
    EXPECT_EQ(log.get_discovered_quality_masks(), (Masks{{"carp", 31}}));
}

} // namespace
