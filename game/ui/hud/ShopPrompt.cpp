/*
 * Keeps the shopkeeper's bubble over his head and lets him speak when it comes into view. For each
 * call of present(), _place_over() turns the head's place in the world into one on the stage,
 * holds the bubble inside the window or reports that he is too far off; a change of visibility
 * then starts or stops the speech. Apart from that, on_first_input() switches the badge between
 * key and controller button. setup() must come before present(), which needs the player and the
 * reveal.
 */
#include "game/ui/hud/ShopPrompt.h"

#include "engine/input/InHand.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/AnimaleseVoice.h"
#include "game/ui/hud/SeenPlace.h"
#include "game/ui/hud/WholePixels.h"
#include "game/ui/InputOrder.h"
#include "game/ui/TypewriterReveal.h"

void ShopPrompt::setup(Player& player, const TypewriterReveal& reveal) {
    _player = &player;
    _reveal = &reveal;
    set_first_input_enabled(true, InputOrder::GAME_UI);
}

void ShopPrompt::setup_controller_mapping(const ControllerMappingManager& controllers) {
    _controllers = &controllers;
}

// The badge names what the player has in his hands.
void ShopPrompt::on_first_input(InputEvent& event) {
    const std::optional<bool> has_controller = has_controller_in_hand(event);
    // An event that tells nothing about the device leaves the badge as it is.
    if (!has_controller) return;
    auto &key = require<Label>("ShopPromptKey"), &button = require<Label>("ShopPromptButton");
    if (_controllers) button.set_text(_controllers->get_button_name(ControllerRoles::ROLE_Y));
    key.set_visible(!*has_controller);
    button.set_visible(*has_controller);
    _make_room_for(*has_controller ? button : key);
}

void ShopPrompt::_make_room_for(const Label& key) {
    constexpr float GAP = 8;
    auto &badge = require<Control>("ShopPromptKeyBadge"), &message = require<Control>("ShopPromptMessage");
    badge.set_size({std::max(badge.size().y + 2, key.minimum_size().x + 2 * GAP), badge.size().y});
    message.set_position({badge.position().x + badge.size().x + GAP, 0});
    set_size({message.position().x + message.size().x + 1.5f * GAP, size().y});
}

void ShopPrompt::present(bool is_wanted, Vec3 over_his_head) {
    const bool was_visible = is_visible();
    set_visible(is_wanted && _place_over(over_his_head));
    // Without a change the speech is left alone, or it would begin anew in each frame.
    if (is_visible() == was_visible) return;
    _speech.stop();
    if (is_visible()) _speak();
}

// False when the shopkeeper is too far off the screen.
bool ShopPrompt::_place_over(Vec3 his_head) {
    constexpr float FARTHEST_OUTSIDE = 80, MARGIN = 8, GAP = 10, TIP_MARGIN = 20;
    const auto& stage = dynamic_cast<const Control&>(*parent());
    const std::optional<Vec2> point = seen_place(stage, *_player, his_head);
    if (!point) return false;
    const Rect window = stage.window_transform().inverse().around({{0, 0}, interface().window_size()});
    // Beyond an edge the distance is positive, within it negative. A head 30 units left of the
    // window gives 30 and keeps its bubble; at 81 the bubble goes.
    const Vec2 outside = glm::max(window.position - *point, *point - window.end());
    if (std::max(outside.x, outside.y) > FARTHEST_OUTSIDE) return false;

    const Vec2 least = window.position + MARGIN, most = window.end() - size() - MARGIN - Vec2(0, GAP);
    const Vec2 corner = glm::clamp(*point - Vec2(size().x / 2, size().y + GAP), least, most);
    set_position(on_whole_pixels(parent(), corner));
    // The tip follows the head while the bubble is held at an edge, but stays 20 units from either
    // end: between 20 and 180 for a width of 200.
    const float tip = std::clamp(point->x - corner.x, TIP_MARGIN, size().x - TIP_MARGIN);
    require<Control>("ShopPromptPointer").set_position(on_whole_pixels(parent(), Vec2(tip, size().y - 1)));
    return true;
}

void ShopPrompt::_speak() {
    // The voice is made at the first speech and kept for later ones.
    if (!_voice) _voice = &add_new<AnimaleseVoice>("ShopAnimaleseVoice", *_reveal, SHOP_ANIMALESE_BASE_PITCH);
    auto& message = require<Label>("ShopPromptMessage");
    _reveal->start(&message, SHOP_SPEECH_CHARACTERS_PER_SECOND);
    _speech = _voice->speak_text(message, message.text(), "shopkeeper", SHOP_ANIMALESE_VOICE_ID,
                                 SHOP_SPEECH_CHARACTERS_PER_SECOND);
}
