#include "game/world/Gull.h"

#include "engine/core/Instance.h"

namespace {
constexpr double SECONDS_A_TURN = 36;
constexpr float RADIUS = 7, LEANING = 0.35f;
} // namespace

void Gull::on_ready() {
    _middle = position();
    _first_yaw = yaw();
    set_frame_enabled(true);
}

void Gull::on_frame(double) {
    const double turns = instance().clock().seconds() / SECONDS_A_TURN;
    const Quat turned = yaw_rotation(_first_yaw + float((turns - std::floor(turns)) * 2 * PI));
    // The middle of its circle lies on its left, and there it leans.
    set_position(_middle + turned * Vec3(RADIUS, 0, 0));
    set_rotation(turned * glm::angleAxis(LEANING, Vec3(0, 0, 1)));
}
