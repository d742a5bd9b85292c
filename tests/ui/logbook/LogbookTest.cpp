/*
 * Reads in the logbook page as a player would and checks the catalog behind it. The fixture hands
 * the page a set of holdings, and the tests then change the discovery log or the cooler and look
 * at what the entries, the right page and the focus make of it. Turning a tab, scrolling and
 * opening the portrait take time, so a run or a step stands between most actions and their checks.
 * Where none stands, the page is expected to follow at once.
 */
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/ScrollArea.h"
#include "game/ui/logbook/LogbookCatalog.h"
#include "game/ui/logbook/LogbookPage.h"
#include "tests/Holdings.h"
#include "tests/ui/KitGame.h"

namespace {

// Somebody who reads in the logbook.
struct LogbookTest : KitGame, Holdings {
    LogbookPage& page = add_scene<LogbookPage>("ui/logbook/logbook_page");

    LogbookTest() {
        interface.set_window_size({1280, 720});
        page.set_keeps_focus(true); // as the menu does around it
        // The page gets its holdings before it is activated, and the first focus is asked for only
        // after it has had time to appear.
        page.setup(owned);
        page.activate();
        run(0.3);
        page.focus_initial();
        step();
    }
    // By its name, in whatever scene it stands.
    template <class T = Control>
    T& part(std::string_view name) {
        // The first control of that name wins, and only when there is none is the search left to
        // require. Where a name occurs twice, as Name does, look below the right parent instead.
        T* found = nullptr;
        page.for_each<T>([&](T& control) {
            if (!found && control.name() == name) found = &control;
        });
        return found ? *found : page.require<T>(name);
    }
    // Ask for these anew after a change, because an entry may have been replaced by another
    // button. Pointers kept from before are good for comparing.
    std::vector<Button*> entries() {
        std::vector<Button*> all;
        for (Node* entry : part("Catalog").children()) all.push_back(dynamic_cast<Button*>(entry));
        return all;
    }
    static std::string name_on(const Button& entry) { return entry.require<Label>("Name").text(); }
    // Everything that can be read, heard or pointed at now.
    std::string words() {
        // Node names are read too, since an entry named after its fish would give it away.
        std::string all;
        page.for_each<Control>([&](Control& control) {
            if (control.is_visible_in_tree())
                all += control.accessible_name() + "\n" + control.tooltip() + "\n" + control.name() + "\n";
        });
        return all;
    }
    void turn_to(const char* tab) {
        part<Button>(tab).press();
        run(0.2);
    }
};

TEST(LogbookCatalog, KnowsSomethingOfEverySpecies) {
    const auto catalog = game_content().get<LogbookCatalog>("fish/species");
    const auto species = catalog->ordered_species(*fish_catalog());
    // Species the catalog does not know are left out of the order, so equal sizes mean that it
    // knows the whole pool.
    ASSERT_EQ(species.size(), fish_catalog()->candidates.size());
    for (size_t i = 0; i < species.size(); ++i) {
        const std::string& id = species[i]->id;
        const std::string fact = catalog->facts_for(id);
        // Numbers count from 1 in the catalog's order, so index 0 must be number 1.
        EXPECT_EQ(catalog->catalog_number(id), int(i) + 1);
        EXPECT_TRUE(fact.size() >= 93 && fact.size() <= 136 && fact.ends_with('.') &&
                    fact == Text::lower(fact))
            << id << ": " << fact;
    }
    EXPECT_EQ(catalog->catalog_number("bluegill"), 1);
    EXPECT_EQ(catalog->catalog_number("walleye"), 53);
    // An id outside the catalog gets number 0 and the fact "unknown" rather than an error.
    EXPECT_EQ(catalog->catalog_number("minnow"), 0);
    EXPECT_EQ(catalog->facts_for("minnow"), "unknown");

    FishPool others;
    // The null and the minnow drop out, which leaves two of four. Carp comes before walleye
    // although the pool has them the other way round, so the catalog's order counts and not the
    // pool's.
    others.candidates = {nullptr, make_fish("minnow"), make_fish("walleye"), make_fish("carp")};
    const auto ordered = catalog->ordered_species(others);
    ASSERT_EQ(ordered.size(), 2u);
    EXPECT_EQ(ordered[0]->id, "carp");
}

TEST_F(LogbookTest, TellsNothingOfWhatIsNotCaught) {
    log.mark_discovered("goldfish");
    const auto tells = [&](const std::string& words) {
        std::string names;
        // Both the shown name and the id would betray a fish. The ids found are strung together,
        // so that a failure says which ones leaked.
        for (const auto& fish : owned.fish_catalog->candidates)
            if (fish->id != "goldfish" &&
                (words.find(fish->display_name) != words.npos || words.find(fish->id) != words.npos))
                names += fish->id + " ";
        return names;
    };
    size_t unknown = 0;
    for (const char* tab : {"SaltWaterTab", "FreshWaterTab"}) {
        turn_to(tab);
        for (Button* entry : entries()) {
            entry->grab_focus();
            // The centre of the entry is carried into window coordinates, so that the pointer
            // rests on it while it also has the focus.
            point_at(entry->window_transform() * entry->rect().center());
            run(0.6); // also for a tooltip
            EXPECT_EQ(tells(words()), "") << tab;
            if (name_on(*entry) != "???") continue;
            ++unknown;
            EXPECT_EQ(entry->accessible_name(), "Unknown catalog entry");
            EXPECT_TRUE(part("Unknown").is_visible_in_tree());
        }
    }
    // Over both tabs, the goldfish alone may have a name; the rest must appear once each as a
    // shape.
    EXPECT_EQ(unknown, owned.fish_catalog->candidates.size() - 1);
    turn_to("OtherTab");
    EXPECT_TRUE(entries().empty());
    EXPECT_EQ(part<Label>("EmptyState").text(), "No entries available.");
    // With no entry to go to, the focus has to stay on the tab.
    EXPECT_TRUE(part("OtherTab").has_focus());
}

TEST_F(LogbookTest, TurnsAShapeIntoItsFishWhenThatIsCaught) {
    log.mark_discovered("carp");
    step();
    // Carp is the second entry, one step right of the first, where the focus begins. Moving the
    // focus there is enough to select it.
    Button* carp = entries()[1];
    press(Key::RIGHT);
    run(0.2);
    EXPECT_TRUE(carp->has_focus() && carp->is_pressed());
    EXPECT_EQ(part<Label>("Facts").text(),
              game_content().get<LogbookCatalog>("fish/species")->facts_for("carp"));

    press(Key::RIGHT);
    const Button* shape = entries()[2];
    EXPECT_TRUE(shape->is_pressed() && !carp->is_pressed() && part("Unknown").is_visible());
    log.mark_discovered("bluegill"); // another one
    EXPECT_EQ(entries()[2], shape);
    EXPECT_TRUE(shape->has_focus() && shape->is_pressed());
    // This time the selected shape itself is caught. Its entry is fetched again afterwards, and
    // whichever button stands there now must have both the focus and the selection.
    log.mark_discovered("catfish_blue");
    step();
    EXPECT_EQ(name_on(*entries()[2]), "blue\ncatfish");
    EXPECT_TRUE(entries()[2]->has_focus() && entries()[2]->is_pressed());
    run(0.2);
    EXPECT_TRUE(part("Species").is_visible());

    // Empty discoveries leave nothing that could stay selected, and the page must show that
    // without waiting for a step.
    log.replace_discovery_state({}, {}); // a new game
    EXPECT_TRUE(part("NoSelection").is_visible());
}

TEST_F(LogbookTest, RecordsWhatIsKnownOfASpecies) {
    // Three of the five qualities are known, hence "3 / 5" below. Shiny is among them and
    // impressive is not.
    for (const int quality : {0, 1, 4}) log.mark_quality_discovered("bluegill", quality);
    const auto caught = make_catch(owned.fish_catalog->get_fish_by_id("bluegill"), 1);
    // Put straight into the cooler, the fish counts as owned, while the number caught remains
    // unknown.
    cooler.add_catch(caught);
    entries()[0]->press();
    run(0.2);
    const auto statistics = [&] {
        std::string all;
        for (Node* row : part("Statistics").children())
            all += row->require<Label>("Heading").text() + ": " + row->require<Label>("Value").text() + "\n";
        return all;
    };
    EXPECT_EQ(statistics(), "catalog number: #001\nrarity: common\nbody of water: fresh water\n"
                            "time of day: day\nweight range: 0.20–2.00 lb\nvalue range: 5–18 fish coin\n"
                            "number caught: unknown\nnumber owned: 1\n");
    EXPECT_EQ(part<Label>("QualityHeading").text(), "quality collection • 3 / 5");
    EXPECT_EQ(part("Shiny").tooltip(), "shiny quality collected");
    EXPECT_EQ(part("Impressive").tooltip(), "impressive quality not yet collected");
    // The row has to follow the cooler without the species being selected again.
    cooler.remove_catches_by_ids({caught->catch_id});
    EXPECT_NE(statistics().find("number owned: 0"), std::string::npos);
}

// The right page has no room to spare.
TEST_F(LogbookTest, HasRoomForEveryFactAndName) {
    // Everything is discovered, so that the real names and facts are measured and not the question
    // marks.
    for (const auto& fish : owned.fish_catalog->candidates) log.mark_discovered(fish->id);
    for (const char* tab : {"SaltWaterTab", "FreshWaterTab"}) {
        turn_to(tab);
        for (Button* entry : entries()) {
            entry->press();
            run(0.15);
            for (const char* name : {"Facts", "Name"}) {
                // Searched below Species, because the entries on the left have a label called Name
                // as well.
                const auto& label = part("Species").require<Label>(name);
                const Vec2 most = label.name() == "Facts" ? Vec2(217, 104) : Vec2(225, 34);
                EXPECT_TRUE(label.size().x <= most.x && label.size().y <= most.y)
                    << label.text() << " " << label.size().x << " " << label.size().y;
            }
            const auto& name = entry->require<Label>("Name");
            EXPECT_TRUE(name.size().x <= 92 && name.size().y <= 42) << name.text();
        }
    }
}

TEST_F(LogbookTest, GoesFromWaterToWaterWithoutWaiting) {
    // Counts by the primary water of the species, so the expected sizes follow the content when
    // fish are added.
    const auto count = [](WaterType::Type water) {
        return size_t(std::ranges::count_if(fish_catalog()->candidates, [&](const auto& fish) {
            return fish->get_primary_water_type() == water;
        }));
    };
    // Three tabs are pressed with a single step between them. The last press has to win, and the
    // turn to the empty tab may not arrive after it.
    part<Button>("SaltWaterTab").press();
    step();
    part<Button>("OtherTab").press();
    step();
    part<Button>("SaltWaterTab").press();
    run(0.2);
    EXPECT_EQ(entries().size(), count(WaterType::SALT_WATER));
    EXPECT_TRUE(entries()[0]->has_focus() && entries()[0]->is_pressed());

    part<Button>("FreshWaterTab").press(); // and closes the book at once
    step();
    page.deactivate();
    run(0.3);
    // A page closed in the middle of a turn must not finish it and then take the focus, so these
    // two may not both be true.
    EXPECT_FALSE(entries()[0]->has_focus() && entries().size() == count(WaterType::FRESH_WATER));
    // Opened again, it has to show the fresh water fish at full opacity at once, with no half
    // turned page left over.
    page.activate();
    EXPECT_EQ(entries().size(), count(WaterType::FRESH_WATER));
    EXPECT_EQ(part("Pages").opacity(), 1);
}

TEST_F(LogbookTest, ComesToRestAtAWholeRow) {
    turn_to("SaltWaterTab");
    auto& scroll = part<ScrollArea>("CatalogScroll");
    const auto arrows = [&] {
        return std::pair(part("CatalogScrollUpIndicator").is_visible(),
                         part("CatalogScrollDownIndicator").is_visible());
    };
    EXPECT_EQ(arrows(), std::pair(false, true));
    // Rows lie 98 apart. 138 is 40 past the first and 58 short of the second, so it goes back to
    // 98; 160 is 62 past and 36 short, so it goes on to 196.
    for (const auto& [left_at, rests_at] : {std::pair(138.0f, 98.0f), std::pair(160.0f, 196.0f)}) {
        scroll.set_offset(left_at);
        run(0.1);
        // After a tenth of a second the offset is still where it was left; the list settles only
        // once scrolling has paused a little longer.
        EXPECT_EQ(scroll.offset(), left_at);
        run(0.1);
        EXPECT_EQ(scroll.offset(), rests_at);
        EXPECT_EQ(arrows(), std::pair(true, true));
    }
    // Far beyond the end, so it is held at the greatest offset and must stay there, with only the
    // upward arrow left.
    scroll.set_offset(10000);
    run(0.2);
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    EXPECT_EQ(arrows(), std::pair(true, false));
}

TEST_F(LogbookTest, ShowsAFishAsLargeAsItCanBe) {
    log.mark_discovered("bluegill");
    entries()[0]->press();
    run(0.2);
    auto &button = part<Button>("PortraitButton"), &backdrop = part<Button>("Backdrop");
    const auto& portrait = part<PictureBox>("EnlargedPortrait");
    // The first round closes the portrait by Escape, the second by a click beside it.
    for (const bool by_key : {true, false}) {
        button.press();
        step();
        // While the portrait is open, the arrow keys may not lead to what lies behind it.
        for (const Key key : {Key::LEFT, Key::UP, Key::RIGHT, Key::DOWN}) press(key);
        EXPECT_TRUE(backdrop.has_focus());
        // The width is fixed at 860 and the height follows the picture, reckoned as 64 wide: one
        // 32 high would be shown 430 high.
        EXPECT_EQ(portrait.size(), Vec2(860, 860 * portrait.picture()->size.y / 64.0f));
        click(portrait.window_transform() * portrait.rect().center());
        EXPECT_TRUE(part("PortraitOverlay").is_visible());
        if (!by_key) click({30, 30});
        // True only while there is still an overlay to close. In the second round the click has
        // closed it already, so Escape is left to others.
        EXPECT_EQ(page.consume_escape(), by_key);
        EXPECT_FALSE(part("PortraitOverlay").is_visible());
        EXPECT_TRUE(button.has_focus());
    }
}

} // namespace
