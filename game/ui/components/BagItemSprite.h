#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Value.h"
#include "game/ui/components/ItemDragSource.h"

// An item of the bag in its bubble. It bobs while its page asks for it, and rests while it is dragged.
class BagItemSprite : public ItemDragSource {
public:
    static void describe(Fields& fields);

    Signal<> drag_started, drag_finished;

    void configure_item(std::string item_id, std::string item_name, std::shared_ptr<const Picture> item_icon,
                        int64_t quantity, bool is_hotbar_compatible, double phase, double depth_scale);
    void set_selected(bool is_selected);
    // Once a frame, with the time that the page has been moving.
    void advance_presentation(double elapsed_seconds, bool is_motion_enabled);

    bool has_point(Vec2 point) const override; // an oval
    std::optional<Value> drag_data(Vec2 point) override;

protected:
    void on_ready() override;
    void on_resized() override;
    void on_drag_ended(bool dropped) override;

private:
    void _refresh_look();

    // An item that a scene file brings along.
    struct Brought {
        std::string id, name, icon;
        int quantity = 1;
        bool is_hotbar_compatible = true;
    };
    Brought _brought;

    double _phase = 0, _depth_scale = 1;
    bool _is_selected = false, _is_dragging = false;
    Control* _visual_root = nullptr;
};
