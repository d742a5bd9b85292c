#pragma once

#include "engine/interface/Button.h"
#include "game/player/Belongings.h"
#include "game/ui/components/bubble_menu/BubbleMenuProfile.h"

struct FishCatch;
struct ItemData;

// One of the nine bubbles of the hotbar: an item of the bag or a fish of the cooler. While drags are on, a
// press selects it, a right press empties it, and things can be dropped on it and dragged away.
//
// What is dragged is {"kind": "hotbar_slot", "slot_index": its number from 0 on}.
class BubbleHotbarSlot : public Button {
public:
    static constexpr float SELECTED_SCALE = 1.12f, HOVER_SCALE = 1.025f, MAXIMUM_SCALE = 1.14f;
    static constexpr float SELECTED_LIFT = 4, HOVER_LIFT = 0.75f;
    static constexpr double PRESENTATION_RESPONSE = 18;                                    // a second
    static constexpr double IDLE_AMPLITUDE = 1, IDLE_PERIOD = 6;                           // it bobs
    static constexpr double DEFORMATION_PERIOD = 6.8, DEFORMATION_PHASE_MULTIPLIER = 1.37; // and breathes
    static constexpr double DEFORMATION_X_AMPLITUDE = 0.009, DEFORMATION_Y_AMPLITUDE = 0.007;

    BubbleHotbarSlot();
    static void describe(Fields& fields);

    int slot_index = 0;
    Vec2 desktop_size{78, 78};
    Vec2 desktop_anchor{0, 0}; // its middle in the row
    double motion_phase = 0;   // radians

    void setup(const Belongings& owned);
    void apply_layout();
    void set_drag_enabled(bool is_enabled);
    // Shows what it holds now.
    void refresh();
    // Once a frame, with the time that the row has been moving.
    void advance_presentation(double seconds, double elapsed);

    Signal<int, const std::string&> item_hovered; // its number, and the id of its item or its catch
    Signal<int> item_hover_ended;
    Signal<> item_drag_started, item_drag_finished;

    bool has_point(Vec2 point) const override; // an oval
    std::optional<Value> drag_data(Vec2 point) override;
    bool can_drop(Vec2 point, const Value& data) override;
    void drop(Vec2 point, const Value& data) override;

protected:
    void on_ready() override;
    void on_input(InputEvent& event) override;
    void on_drag_ended(bool dropped) override;
    Vec2 content_minimum_size() const override { return {0, 0}; }

private:
    bool _is_selected() const;
    const ItemData* _get_item() const;
    std::shared_ptr<FishCatch> _get_fish() const;
    std::shared_ptr<const Picture> _get_picture() const;
    void _set_hovered(bool is_hovered);
    void _refresh_look();

    std::shared_ptr<const BubbleMenuProfile> _profile;
    Belongings _owned;
    bool _is_drag_enabled = false, _is_dragging = false, _is_under_pointer = false;
    double _selection = 0, _hover = 0; // how much of each is shown, from 0 to 1
};
