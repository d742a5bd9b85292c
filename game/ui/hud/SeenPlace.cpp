/*
 * Projects a place of the world through the camera of the player's instance, then carries it from
 * the window into the control's own units.
 */
#include "game/ui/hud/SeenPlace.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Stage.h"
#include "engine/interface/Control.h"
#include "game/player/Player.h"

std::optional<Vec2> seen_place(const Control& inside, const Player& player, Vec3 place) {
    const Camera* camera = player.instance().stage().camera(); // he may look from elsewhere
    if (!camera || camera->is_behind(place)) return {};
    return inside.window_transform().inverse() * camera->project(place);
}
