#include "game/player/MovementSnapshot.h"

#include "engine/core/VectorValue.h"

Dictionary MovementSnapshot::to_value() const {
    return {{"peer_id", peer_id},
            {"acknowledged_input", acknowledged_input},
            {"position", list_of(position)},
            {"velocity", list_of(velocity)},
            {"visual_yaw", visual_yaw},
            {"grounded", grounded},
            {"sitting", sitting}};
}

std::optional<MovementSnapshot> MovementSnapshot::read(const Value& data) {
    const Dictionary* record = data.to_dictionary();
    if (!record) return {};
    MovementSnapshot result;
    result.peer_id = data["peer_id"].to_integer().value_or(0);
    const std::optional<Vec3> position = to_vector(data["position"], FARTHEST),
                              velocity = to_vector(data["velocity"], FARTHEST);
    if (!position || !velocity) return {};
    result.position = *position;
    result.velocity = *velocity;
    if (const Value* yaw = record->find("visual_yaw")) {
        const auto number = yaw->to_number();
        if (!number || !std::isfinite(float(*number))) return {};
        result.visual_yaw = float(*number);
    }
    if (const Value* acknowledged = record->find("acknowledged_input")) {
        const auto number = acknowledged->to_integer();
        if (!number || *number < 0) return {};
        result.acknowledged_input = *number;
    }
    if (const Value* sitting = record->find("sitting")) {
        const auto flag = sitting->to_boolean();
        if (!flag) return {};
        result.sitting = *flag;
    }
    return result;
}
