#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Value.h"
#include "engine/interface/Button.h"

// A caught fish in the cooler. It swims to its place, bobs there, and can be dragged to the hotbar.
//
// What is dragged is {"kind": "cooler_fish", "catch_id": the id as text}.
class CoolerFishSprite : public Button {
public:
    static void describe(Fields& fields);

    void configure(std::string catch_id, std::string display_name, std::shared_ptr<const Picture> texture,
                   double phase, double depth_scale, const Color& quality_color);
    const std::string& catch_id() const { return _catch_id; } // empty for no fish
    void set_target_position(Vec2 target, bool immediate = false);
    // The focused catch is the one whose details are shown; it need not have the keyboard's focus.
    void set_item_state(bool is_batch_selected, bool is_focused_catch, bool is_favorite);
    // Once a frame, with the time since the last one and since the page began to move.
    void advance_presentation(double delta_seconds, double elapsed_seconds);

    bool has_point(Vec2 point) const override; // a circle
    std::optional<Value> drag_data(Vec2 point) override;

protected:
    void on_ready() override;
    void on_resized() override;

private:
    void _refresh_look();

    std::string _texture_path; // of a fish that a scene file brings along
    std::string _catch_id, _display_name;
    Color _quality_color;
    Vec2 _neutral_position{0, 0}, _target_position{0, 0};
    double _phase = 0, _depth_scale = 1;
    bool _is_batch_selected = false, _is_focused_catch = false, _is_favorite = false;
    Control* _visual_root = nullptr;
};
