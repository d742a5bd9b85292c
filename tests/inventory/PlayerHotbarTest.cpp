/*
 * Drives the hotbar through assignments, swaps, selection and restored states, and compares both
 * the slots and the exact run of signals with expected text. The hotbar depends on the bag and the
 * cooler of the same Holdings: what leaves them has to leave its slot too. A restored state is
 * sifted entry by entry instead of being refused as a whole.
 */
#include "tests/Holdings.h"

namespace {

// A player whose hotbar signals are written down as text in the order they arrive. The handlers
// hold this, so a Bar has to stay where it was made.
struct Bar : Holdings {
    std::string heard;

    Bar() {
        // The bag is filled before the handlers are connected, so this leaves nothing in heard.
        for (const char* id : {"basic_fishing_rod", "art_kit", "coffee", "worms"}) bag.add_item(id);
        hotbar.slots_changed.connect([this] { heard += "slots "; });
        hotbar.selected_slot_changed.connect(
            [this](int slot, const std::string& item) { heard += format("%d=%s ", slot, item); });
        // Written as slot:kind=identity, with kind 0 for empty, 1 for an item and 2 for a fish.
        // Six letters are enough to tell a minnow without its changing id.
        hotbar.selected_assignment_changed.connect([this](const PlayerHotbar::Assignment& selected) {
            heard +=
                format("%d:%d=%s ", selected.slot_index, int(selected.kind), selected.identity.substr(0, 6));
        });
    }
    // Empties the record as it returns it, so that the next comparison sees just what came after.
    std::string take() { return std::exchange(heard, ""); }
    // Gives up to three letters of the item and of the fish in each slot, then a dot. Nine dots
    // alone are an empty bar, and a slot with both would show six letters.
    std::string slots() const {
        std::string text;
        for (int i = 0; i < PlayerHotbar::SLOT_COUNT; ++i)
            text += hotbar.get_item_id(i).substr(0, 3) + hotbar.get_fish_catch_id(i).substr(0, 3) + ".";
        return text;
    }
};

TEST(PlayerHotbar, HoldsEverythingOnceAndSaysWhatChanged) {
    Bar bar;
    const std::string fish = bar.catch_fish();
    const auto& hotbar = bar.hotbar;
    struct Step {
        std::function<bool()> call;
        bool result;
        const char *slots, *heard;
    };
    // The steps share one bar and build on each other, so their order matters. Slot 0 is selected
    // at the start, and the selection signals come when the selected slot or its content changes.
    // Cycling goes one slot by the sign alone: -3 leads from 1 to 0, and -1 from there round to 8.
    for (const Step& step :
         {Step{[&] { return bar.hotbar.assign_item(0, "basic_fishing_rod"); }, true, "bas.........",
               "slots 0=basic_fishing_rod 0:1=basic_ "},
          {[&] { return bar.hotbar.assign_item(0, "basic_fishing_rod"); }, true, "bas.........", ""},
          {[&] { return bar.hotbar.assign_item(1, "art_kit"); }, true, "bas.art........", "slots "},
          {[&] { return bar.hotbar.assign_item(4, "basic_fishing_rod"); }, true, ".art...bas.....",
           "slots 0= 0:0= "},
          {[&] { return bar.hotbar.assign_fish(1, fish); }, true, ".min...bas.....", "slots "},
          {[&] { return bar.hotbar.select_slot(1); }, true, ".min...bas.....", "1= 1:2=minnow "},
          {[&] { return bar.hotbar.select_slot(1); }, true, ".min...bas.....", ""},
          {[&] { return bar.hotbar.swap_slots(4, 1); }, true, ".bas...min.....",
           "slots 1=basic_fishing_rod 1:1=basic_ "},
          {[&] { return bar.hotbar.cycle_selection(-3) && bar.hotbar.cycle_selection(-1); }, true,
           ".bas...min.....", "0= 0:0= 8= 8:0= "},
          {[&] { return bar.hotbar.clear_slot(1); }, true, "....min.....", "slots "},
          {[&] { return bar.hotbar.clear_slot(1); }, false, "....min.....", ""},
          {[&] { return bar.hotbar.assign_item(2, "worms"); }, false, "....min.....",
           ""}, // no place for bait
          {[&] { return bar.hotbar.assign_item(2, "snack"); }, false, "....min.....", ""}, // not owned
          {[&] { return bar.hotbar.assign_item(9, "coffee") || bar.hotbar.assign_fish(-1, fish); }, false,
           "....min.....", ""},
          {[&] { return bar.hotbar.assign_fish(2, "minnow:lost") || bar.hotbar.assign_item(2, ""); }, false,
           "....min.....", ""},
          {[&] {
               // Swapping a slot with itself, selecting past slot 8 and cycling by 0 are refused.
               // As each returns false, the || goes on to the next.
               return bar.hotbar.swap_slots(3, 3) || bar.hotbar.select_slot(9) ||
                      bar.hotbar.cycle_selection(0);
           },
           false, "....min.....", ""}}) {
        EXPECT_EQ(step.call(), step.result);
        EXPECT_EQ(bar.slots(), step.slots);
        EXPECT_EQ(bar.take(), step.heard);
    }
    EXPECT_EQ(hotbar.get_assignment_kind(9), PlayerHotbar::EMPTY);

    // Whoever only has keys finds a place for one more.
    bar.hotbar.select_slot(3);
    std::string newest;
    // Slot 4 still holds a fish, so eight of these ten fill the bar and two find it full. The last
    // has to end up in the selected slot, 3.
    for (int i = 0; i <= PlayerHotbar::SLOT_COUNT; ++i)
        EXPECT_TRUE(bar.hotbar.assign_fish(hotbar.get_free_slot(), newest = bar.catch_fish()));
    EXPECT_EQ(hotbar.get_selected_fish_catch_id(), newest);
}

TEST(PlayerHotbar, ForgetsWhatThePlayerNoLongerHas) {
    Bar bar;
    const std::string fish = bar.catch_fish();
    bar.hotbar.assign_item(0, "coffee");
    bar.hotbar.assign_fish(1, fish);
    bar.hotbar.select_slot(1);
    bar.take();
    bar.bag.remove_item("worms");
    EXPECT_EQ(bar.take(), "");
    bar.bag.remove_item("coffee");
    // The coffee was in slot 0, yet the unchanged selection in slot 1 is announced again. Its item
    // is empty because it holds a fish.
    EXPECT_EQ(bar.take(), "slots 1= 1:2=minnow ");
    bar.cooler.remove_catches_by_ids({fish});
    EXPECT_EQ(bar.take(), "slots 1= 1:0= ");
    EXPECT_EQ(bar.hotbar.get_selected_slot(), 1);
}

TEST(PlayerHotbar, TakesBackWhatStillHolds) {
    Bar bar;
    const std::string fish = bar.catch_fish(), other = bar.catch_fish();
    // Slot by slot: worms have no place and "lost" is not in the cooler, so 1 stays empty. The
    // second rod is dropped, which leaves 3 to the fish, since items hold 0 and 2. Its repeat in 4
    // is dropped as well. Selection 12 becomes 8, the last slot.
    EXPECT_TRUE(bar.hotbar.replace_state({"basic_fishing_rod", "worms", "art_kit", "basic_fishing_rod"}, 12,
                                         {fish, "lost", fish, fish, fish, other}));
    EXPECT_EQ(bar.slots(), "bas..art.min..min....");
    EXPECT_EQ(bar.hotbar.get_selected_slot(), 8);
    EXPECT_EQ(bar.take(), "slots 8= 8:0= ");
    EXPECT_TRUE(bar.hotbar.replace_state(std::vector<std::string>(12, "coffee"), -1));
    EXPECT_EQ(bar.slots(), "cof.........");

    // A sale that could not be saved is undone: the fish is back in the cooler, and then in its slot.
    bar.hotbar.assign_fish(3, other);
    const auto catches = bar.cooler.get_all_catches();
    const auto slots = bar.hotbar.get_slots(), fish_slots = bar.hotbar.get_fish_slots();
    bar.cooler.remove_catches_by_ids({other});
    EXPECT_EQ(bar.slots(), "cof.........");
    // The cooler has to be filled first, because replace_state drops a fish that the cooler
    // doesn't hold.
    bar.cooler.replace_all_catches(catches, 1);
    EXPECT_TRUE(bar.hotbar.replace_state(slots, 0, fish_slots));
    EXPECT_EQ(bar.slots(), "cof...min......");
}

} // namespace
