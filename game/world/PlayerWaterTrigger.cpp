/*
 * Keeps a list of the players inside the area and, on each tick, requests recovery for those whose
 * body centre is deep enough. Entering and leaving maintain the list; has_sunk doesn't use it but
 * asks the area. The mark for a request made lives in the list entry, so whoever leaves and
 * returns can ask again.
 */
#include "game/world/PlayerWaterTrigger.h"

#include "engine/core/Fields.h"
#include "game/player/Player.h"
#include "game/world/Layers.h"

PlayerWaterTrigger::PlayerWaterTrigger() {
    layer = Layers::RECOVERY;
    mask = Layers::AVATARS;
    body_entered.connect(this, &PlayerWaterTrigger::_come);
    body_left.connect(this, &PlayerWaterTrigger::_go);
}

void PlayerWaterTrigger::describe(Fields& fields) {
    Area::describe(fields);
    fields.add("surface_height_mode", &PlayerWaterTrigger::surface_height_mode,
               {"EXPLICIT", "PARENT_GLOBAL_Y"});
    fields.add("surface_height", &PlayerWaterTrigger::surface_height);
    fields.add("entry_depth_threshold", &PlayerWaterTrigger::entry_depth_threshold);
}

void PlayerWaterTrigger::_come(CharacterBody& body) {
    if (auto* player = dynamic_cast<Player*>(&body)) _visitors.push_back({player});
}

void PlayerWaterTrigger::_go(CharacterBody& body) {
    std::erase_if(_visitors, [&](const Visitor& visitor) { return visitor.player.get() == &body; });
}

bool PlayerWaterTrigger::_is_deep(const Player& player, float surface) const {
    // With the default heights the limit is 0.2 - 0.35 = -0.15, and a centre exactly there is
    // already deep.
    return player.get_body_center_position().y <= surface - entry_depth_threshold;
}

bool PlayerWaterTrigger::has_sunk(const Player& player) const {
    return has_inside(player) && _is_deep(player, get_surface_height());
}

void PlayerWaterTrigger::on_tick(double seconds) {
    Area::on_tick(seconds);
    // Players who no longer exist must go first, since the loop below dereferences each one.
    std::erase_if(_visitors, [](const Visitor& visitor) { return !visitor.player; });
    const float surface = get_surface_height();
    std::vector<Ref<Player>> sunk;
    for (Visitor& visitor : _visitors)
        if (!visitor.has_asked && _is_deep(*visitor.player, surface)) {
            visitor.has_asked = true;
            sunk.push_back(visitor.player);
        }
    // Signals wait until the list has been walked, because a handler that moves a player could
    // change it. The references are tested again, as one handler may remove a player still to
    // come.
    for (const Ref<Player>& player : sunk)
        if (player) recovery_requested.emit(*player, surface);
}
