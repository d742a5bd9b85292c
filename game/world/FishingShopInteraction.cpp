/*
 * Follows whether the local player stands in the shop's area, and tells the shopkeeper's gaze and
 * the listeners. Entering, leaving and setup_local_player all end in _set_local_player_in_range,
 * which emits only on a change. The shopkeeper may be missing: then only the gaze is left out.
 */
#include "game/world/FishingShopInteraction.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Visual.h"
#include "game/player/Player.h"
#include "game/world/Layers.h"
#include "game/world/WorldCharacterDisplay.h"

FishingShopInteraction::FishingShopInteraction() {
    layer = Layers::SHOP;
    mask = Layers::AVATARS;
    const auto notice = [this](bool is_in_range) {
        return [=, this](CharacterBody& body) {
            if (_local_player.get() == &body) _set_local_player_in_range(is_in_range);
        };
    };
    body_entered.connect(this, notice(true));
    body_left.connect(this, notice(false));
}

void FishingShopInteraction::describe(Fields& fields) {
    Area::describe(fields);
    fields.add("look_character_path", &FishingShopInteraction::look_character_path);
}

// Has to run before setup_local_player, or the shopkeeper gets no target to look at.
void FishingShopInteraction::on_ready() { _look_character = at<WorldCharacterDisplay>(look_character_path); }

void FishingShopInteraction::setup_local_player(Player* player) {
    _local_player = player;
    if (_look_character) _look_character->set_head_look_target(player);
    // He may have walked in before he was known as the local player, and that entry was ignored.
    // So the area itself is asked.
    _set_local_player_in_range(is_avatar_in_range(player));
}

void FishingShopInteraction::_set_local_player_in_range(bool is_in_range) {
    if (_look_character) _look_character->set_head_look_active(is_in_range);
    if (std::exchange(_local_player_in_range, is_in_range) != is_in_range)
        local_player_range_changed.emit(is_in_range);
}

bool FishingShopInteraction::is_avatar_in_range(const Player* avatar) const {
    return avatar && has_inside(*avatar);
}

Vec3 FishingShopInteraction::get_prompt_anchor_position() const {
    return _look_character ? _look_character->get_head_anchor_position() : world_position() + UP * 1.25f;
}

bool FishingShopInteraction::is_shopkeeper_seen() const {
    const Visual* part = _look_character ? _look_character->first<Visual>() : nullptr;
    // The first visual part speaks for the whole figure. Without a shopkeeper, or without such a
    // part, he counts as seen.
    return !part || part->transparency() < 0.5f;
}
