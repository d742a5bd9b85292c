#pragma once

#include "engine/core/Animation.h"
#include "engine/interface/Control.h"
#include "game/player/Belongings.h"

class BubbleHotbarSlot;
class FishingSpot;
class Label;

// The row of nine bubbles at the lower edge, and the keys and the wheel that choose among them. On some pages
// of the player menu it stands over the menu, and things are dragged onto it.
class HotbarUI : public Control {
public:
    static constexpr Vec2 HOTBAR_CANONICAL_POSITION{256, 288}, HOTBAR_MENU_POSITION{80, 198};
    static constexpr int HOTBAR_GAMEPLAY_Z_INDEX = 35, HOTBAR_MENU_Z_INDEX = 90;

    static void describe(Fields& fields);

    double item_name_duration = 1.6; // how long the name of a new choice is shown, in seconds

    void setup(const Belongings& owned, FishingSpot& fishing_spot);

    void set_gameplay_input_enabled(bool is_enabled) { _gameplay_input_enabled = is_enabled; }
    void set_drag_enabled(bool is_enabled);
    // Over the player menu, or at its place in play.
    void set_player_menu_context(bool is_in_menu);
    // At once or by a fade, which lasts its usual time without a duration. The last call wins.
    void set_presentation_visible(bool should_show, bool animate = true, double transition_duration = -1);
    // While a fish is fought, no name stands in its way.
    void set_item_name_suppressed(bool is_suppressed);

    Signal<bool> presentation_transition_finished; // whether it is shown now

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    void _refresh();
    bool _change_selection(const InputEvent& event);
    void _finish_transition(bool is_shown);

    void _show_assignment_name(int slot_index, const std::string& identity);
    void _show_selected_item_briefly();
    void _hide_item_name();
    void _forget_hovered_slot();

    std::vector<BubbleHotbarSlot*> _slots; // in the order of their numbers
    Control* _presentation_root = nullptr;
    Label* _item_name = nullptr;
    Belongings _owned;
    Ref<FishingSpot> _fishing_spot;

    bool _gameplay_input_enabled = false, _item_name_suppressed = false;
    int _hovered_slot_index = -1;
    double _motion_elapsed = 0;
    Animation _fade, _item_name_timer;
};
