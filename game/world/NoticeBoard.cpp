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

// It is low: one may see a head above it, and nothing else.
float NoticeBoard::_wanted_thinness(Vec3 eye, Vec3 animal) const {
    constexpr float FROM_HEAD_TO_BELLY = 0.9f, NEAR = 2.5f;
    const bool is_before_animal = glm::distance(eye, world_position()) < glm::distance(eye, animal);
    if (is_before_animal && _distance_to(eye) < NEAR) return 1; // or it would fill the picture
    return std::max(Building::_wanted_thinness(eye, animal),
                    Building::_wanted_thinness(eye, animal - UP * FROM_HEAD_TO_BELLY));
}

void NoticeBoard::_show_controller(bool is_used) {
    require_at<Node3D>("keys").set_visible(!is_used);
    require_at<Node3D>("controller").set_visible(is_used);
}
