/*
 * These tests compare the shipped character options and voice profiles with fixed expectations.
 * Most of them read one catalog from the shared game content, so its message log and its defaults
 * are common to them. The test of face files builds a content folder of its own instead, because
 * it needs odd and broken pictures. A look travels as a dictionary: the strict check says whether
 * it may be used as it is, and the lenient one turns whatever it gets into a look that passes the
 * strict check.
 */
#include "tests/TestContent.h"

#include "game/player/AnimaleseVoiceProfiles.h"
#include "game/player/CharacterCustomizationCatalog.h"

namespace {

using Catalog = CharacterCustomizationCatalog;

const Catalog& catalog() { return *game_content().get<Catalog>("characters/options"); }

// Keeps order and duplicates, so a caller can compare the list with a set made from it.
std::vector<std::string> ids_of(const std::vector<Catalog::Option>& options) {
    std::vector<std::string> ids;
    for (const auto& option : options) ids.push_back(option.id);
    return ids;
}

TEST(CharacterCustomizationCatalog, OffersEverythingThatAnAnimalCanWear) {
    // A count includes the option "none" where a category has one. Scale has no options because it
    // is a number checked by range, and hat is a category with a label but nothing to choose.
    for (const auto& [category, count] : std::map<std::string, size_t>{{"species", 2},
                                                                       {"scale", 0},
                                                                       {"fur_pattern", 13},
                                                                       {"ears", 7},
                                                                       {"eyes", 23},
                                                                       {"nose", 18},
                                                                       {"mouth", 18},
                                                                       {"tail", 7},
                                                                       {"hat", 0}}) {
        const auto& options = catalog().options_for(category);
        const auto ids = ids_of(options);
        EXPECT_EQ(ids.size(), count) << category;
        // A set drops repeated ids: 23 eyes with one id used twice would still give 23 above, but
        // 22 here.
        EXPECT_EQ(std::set<std::string>(ids.begin(), ids.end()).size(), count) << category;
        const bool is_face = category == "eyes" || category == "nose" || category == "mouth";
        for (const auto& option : options) {
            EXPECT_EQ(!option.picture.empty(), is_face && option.id != "none") << option.id;
            EXPECT_EQ(bool(option.color), category == "fur_pattern") << option.id;
        }
    }
    EXPECT_TRUE(catalog().is_valid_option("eyes", "alligator_eyes")); // worn in every fight
    EXPECT_EQ(catalog().option_color("fur_pattern", "solid"), Color::from_hex("f2f0e8"));
    // An option without a color of its own gives a default Color, not an error.
    EXPECT_EQ(catalog().option_color("tail", "fox"), Color());
    EXPECT_EQ(Catalog::category_label("fur_pattern") + Catalog::category_label("hat"), "fur colorhat");
    // Stands last so that whatever the lookups above have logged would be noticed too.
    EXPECT_EQ(game_content().log().lines().size(), 0u);
}

TEST(CharacterCustomizationCatalog, KnowsFacesByTheirFilesAndGroupsTheirVariants) {
    TestContent test;
    const std::string picture = Picture(Vec2i(2, 1)).to_png(), eyes = "art/exported/characters/faces/eyes/";
    // The first two names both become big_blue: the prefix goes, letters become small and
    // separators shrink to one underscore, leaving a single option. "eyes_.png" has nothing left
    // after its prefix and "photo.jpg" isn't a PNG, so neither becomes an option.
    for (const char* name :
         {"eyes_Big--blue.PNG", "eyes_big blue.png", "round.png", "round_shut.png", "round_shut_tight.png",
          "sea_calm.png", "sea_wild.png", "lonely_one.png", "eyes_.png", "photo.jpg"})
        test.write(eyes + name, picture);
    test.write(eyes + "torn.png", "no picture");
    const auto faces = test.content.get<Catalog>("characters/options");
    EXPECT_TRUE(test.content.log().has(
        LogLevel::WARNING, "Ignoring facial feature without a loadable texture: " + eyes + "torn.png"));
    std::string groups;
    for (const auto& group : faces->feature_option_groups("eyes")) {
        groups += group.id + ":";
        for (const auto& option : group.options) groups += " " + option.label;
        groups += ", ";
    }
    // "none" leads and the groups follow by name. The two longer round names join "round" because
    // that file exists. The two sea files share a first word and form a group although there is no
    // "sea.png", while lonely_one has no partner and keeps its whole name.
    EXPECT_EQ(groups, "none: none, big_blue: big blue, lonely_one: lonely one, round: round round shut round "
                      "shut tight, sea: sea calm sea wild, ");
    EXPECT_EQ(faces->texture_for("eyes", "big_blue")->size, Vec2i(2, 1));
    EXPECT_EQ(faces->texture_for("eyes", "none"), nullptr);

    const Dictionary look = faces->default_snapshot();
    EXPECT_EQ(*look.find("eyes"), Value("big_blue")); // the first there is
    // No nose was written into this folder, so nothing but "none" is left to choose.
    EXPECT_EQ(*look.find("nose"), Value("none"));

    const auto shine = catalog().feature_option_groups("eyes");
    const auto family = std::ranges::find(shine, "simple_shine", &Catalog::OptionGroup::id);
    // Stops the test here if the group is missing, since the lines below dereference the iterator.
    ASSERT_NE(family, shine.end());
    EXPECT_EQ(ids_of(family->options), (std::vector<std::string>{"simple_shine", "simple_shine_eyebrows"}));
    EXPECT_EQ(family->options[1].label, "simple shine + eyebrows");
}

TEST(CharacterCustomizationCatalog, ChecksLooksStrictlyAndMendsThemLeniently) {
    const Dictionary usual = catalog().default_snapshot();
    EXPECT_TRUE(catalog().validate_snapshot(usual));
    // The two results are independent: a value can be valid and still be replaced by another when
    // it is mended.
    struct Case {
        const char* key;
        Value value;
        bool is_valid;
        Value mended;
    };
    // Scale runs from 0.5 to 1.5 in steps of 0.05. So 2.0 is cut to 1.5, and 0.52, which is 10.4
    // steps, goes to 10 steps or 0.5. What isn't a finite number becomes 1.0. The ids "default"
    // and "solid" are accepted but come out as "round" and "white".
    for (const Case& c : {Case{"scale", 1, true, 1.0},
                          {"scale", 0.5, true, 0.5},
                          {"scale", 1.5, true, 1.5},
                          {"scale", 2.0, false, 1.5},
                          {"scale", 0.3, false, 0.5},
                          {"scale", 0.52, false, 0.5},
                          {"scale", "1", false, 1.0},
                          {"scale", INFINITY, false, 1.0},
                          {"scale", nullptr, false, 1.0},
                          {"species", "default", true, "round"},
                          {"fur_pattern", "solid", true, "white"},
                          {"tail", "fox", true, "fox"},
                          {"tail", "wings", false, "none"},
                          {"eyes", 7, false, "simple_shine"},
                          {"ears", nullptr, false, "none"}}) {
        // One entry of a good look is changed at a time, so a refusal can come from that entry
        // alone.
        Dictionary look = usual;
        look.set(c.key, c.value);
        EXPECT_EQ(catalog().validate_snapshot(look), c.is_valid) << c.key;
        const Dictionary mended = catalog().sanitized_snapshot(look);
        EXPECT_EQ(*mended.find(c.key), c.mended) << c.key;
        EXPECT_TRUE(catalog().validate_snapshot(mended)) << c.key;
    }
    // The keys must match exactly: a surplus one and a missing one are both refused. Mending drops
    // the first, fills in the second, and replaces a value that is no dictionary by the whole
    // default look.
    Dictionary more = usual, fewer = usual;
    more.set("hat", "none");
    fewer.erase("scale");
    for (const Value& look : {Value(more), Value(fewer), Value("fox")}) {
        EXPECT_FALSE(catalog().validate_snapshot(look));
        EXPECT_EQ(catalog().sanitized_snapshot(look), usual);
    }
    // Rounds to steps of five percent and then keeps to the limits: 1.125 is 22.5 steps and goes
    // up to 23, or 115, while 0.474 ends at the lower limit of 50.
    for (const auto& [value, percent] :
         {std::pair(Value(0.5), 50), {1.15, 115}, {1.125, 115}, {0.474, 50}, {1.5, 150}, {"big", 100}})
        EXPECT_EQ(Catalog::character_scale_percent(value), percent);
}

TEST(AnimaleseVoiceProfiles, FallBackToTheNaturalVoice) {
    using namespace AnimaleseVoiceProfiles;
    EXPECT_TRUE(is_valid("deep") && !is_valid("Deep") && is_valid_speed("rapid") && !is_valid_speed(""));
    // Ids are compared with their capitals, so "Deep" is unknown and becomes "natural".
    EXPECT_EQ(sanitized_id("Deep") + sanitized_id("deep"), "naturaldeep");
    // The unknown id adds the natural pitch of 1. Below, the empty speed id likewise adds the
    // normal speed of 28.
    EXPECT_EQ(pitch_for("deep") + pitch_for("Deep"), 0.77 + 1);
    EXPECT_EQ(speed_for("rapid") + speed_for(""), 40 + 28);
    EXPECT_EQ(sanitized_speed_id("warp"), "normal");
}

} // namespace
