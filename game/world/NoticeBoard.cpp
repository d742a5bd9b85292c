#include "game/world/NoticeBoard.h"

#include "engine/input/InHand.h"

void NoticeBoard::on_ready() {
    Building::on_ready();
    _show_controller(false);
    set_first_input_enabled(true);
}

void NoticeBoard::on_first_input(InputEvent& event) {
    if (const auto has_controller = has_controller_in_hand(event)) _show_controller(*has_controller);
}

void NoticeBoard::_show_controller(bool is_used) {
    require_at<Node3D>("keys").set_visible(!is_used);
    require_at<Node3D>("controller").set_visible(is_used);
}
