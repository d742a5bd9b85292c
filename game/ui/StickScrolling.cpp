/*
 * Each frame scrolls the list that belongs to the focused control, at a speed that follows the
 * tilt of the right stick.
 */
#include "game/ui/StickScrolling.h"

#include "engine/core/Instance.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ScrollArea.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/VirtualMouse.h"

void StickScrolling::setup(ControllerMappingManager& controllers, const VirtualMouse& pointer) {
    _controllers = &controllers;
    _pointer = &pointer;
    set_frame_enabled(true);
}

ScrollArea* StickScrolling::find_target(Control* focused) {
    if (!focused || !focused->is_visible_in_tree()) return nullptr;
    for (Node* around = focused; around; around = around->parent()) {
        // The innermost area around the focus decides, even when it can't scroll: an outer one
        // isn't tried.
        if (auto* area = dynamic_cast<ScrollArea*>(around))
            return area->is_scrolling_enabled() ? area : nullptr;
        std::vector<ScrollArea*> nearby;
        around->for_each<ScrollArea>([&](ScrollArea& area) {
            if (area.is_visible_in_tree() && area.is_scrolling_enabled()) nearby.push_back(&area);
        });
        // The first ancestor with any usable area inside it ends the search; with two or more
        // there it is unclear which is meant, so none scrolls.
        if (!nearby.empty()) return nearby.size() == 1 ? nearby[0] : nullptr;
    }
    return nullptr;
}

void StickScrolling::on_frame(double seconds) {
    if (_pointer->is_active()) return;
    const double tilt = _controllers->get_role_axis(ControllerRoles::ROLE_RIGHT_STICK_Y);
    // Starts from 0 at the edge of the dead zone, so there is no jump: a tilt of 0.625 gives 0.5,
    // or 330 units a second.
    const double beyond = (std::abs(tilt) - DEADZONE) / (1 - DEADZONE);
    if (beyond <= 0) return;
    if (ScrollArea* area = find_target(instance().interface().focused()))
        area->set_offset(area->offset() + float(std::copysign(beyond * SPEED * seconds, tilt)));
}
