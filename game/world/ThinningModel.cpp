#include "game/world/ThinningModel.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Visual.h"
#include "game/player/CameraArm.h"

void ThinningModel::on_frame(double seconds) {
    constexpr double SPEED = 3.5; // per second
    const Camera* camera = instance().stage().camera();
    const auto* arm = camera ? dynamic_cast<const CameraArm*>(camera->parent()) : nullptr;
    const float wanted = arm ? _wanted_thinness(camera->world_position(), arm->world_position()) : 0;
    const float thinness = float(move_toward(_thinness, wanted, SPEED * seconds));
    if (std::exchange(_thinness, thinness) == thinness) return;
    for_each<Visual>([&](Visual& part) { part.set_transparency(thinness); });
}
