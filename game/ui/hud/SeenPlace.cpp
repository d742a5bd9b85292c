#include "game/ui/hud/SeenPlace.h"

#include "engine/drawing/Camera.h"
#include "engine/interface/Control.h"
#include "game/player/Player.h"

std::optional<Vec2> seen_place(const Control& inside, const Player& player, Vec3 place) {
    const Camera* camera = player.get_gameplay_camera();
    if (!camera || camera->is_behind(place)) return {};
    return inside.window_transform().inverse() * camera->project(place);
}
