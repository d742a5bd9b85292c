#include "game/ui/hud/ShopPrompt.h"

#include "engine/drawing/Camera.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/player/Player.h"
#include "game/ui/AnimaleseVoice.h"
#include "game/ui/hud/WholePixels.h"
#include "game/ui/TypewriterReveal.h"
#include "game/ui/UIReferencePresentation.h"

void ShopPrompt::setup(Player& player, const TypewriterReveal& reveal) {
    _player = &player;
    _reveal = &reveal;
}

void ShopPrompt::present(bool is_wanted, Vec3 world_anchor) {
    const bool was_visible = is_visible();
    const bool has_anchor = std::isfinite(world_anchor.x + world_anchor.y + world_anchor.z);
    set_visible(is_wanted && (!has_anchor || _place_at(world_anchor)));
    if (is_visible() == was_visible) return;
    _speech.stop();
    if (is_visible()) _speak();
}

// False when the shopkeeper is too far off the screen.
bool ShopPrompt::_place_at(Vec3 world_anchor) {
    constexpr float FARTHEST_OUTSIDE = 80, MARGIN = 8, GAP = 10, TIP_MARGIN = 20;
    constexpr Vec2 STAGE = UIReferencePresentation::REFERENCE_SIZE;
    const Camera* camera = _player ? _player->get_gameplay_camera() : nullptr;
    const Vec2 window = interface().window_size();
    if (!camera || camera->is_behind(world_anchor) || window.x <= 0 || window.y <= 0) return false;

    // The whole window counts as the stage, so that the prompt stays on it however wide the window is.
    const Vec2 point = camera->project(world_anchor) * STAGE / window;
    const Vec2 outside = glm::max(-point, point - STAGE);
    if (std::max(outside.x, outside.y) > FARTHEST_OUTSIDE) return false;

    const Vec2 most = STAGE - size() - MARGIN - Vec2(0, GAP);
    const Vec2 corner = glm::clamp(point - Vec2(size().x / 2, size().y + GAP), Vec2(MARGIN), most);
    set_position(on_whole_pixels(parent(), corner));
    const float tip = std::clamp(point.x - corner.x, TIP_MARGIN, size().x - TIP_MARGIN);
    require<Control>("ShopPromptPointer").set_position(on_whole_pixels(parent(), Vec2(tip, size().y - 1)));
    return true;
}

void ShopPrompt::_speak() {
    if (!_voice) _voice = &add_new<AnimaleseVoice>("ShopAnimaleseVoice", *_reveal, SHOP_ANIMALESE_BASE_PITCH);
    auto& message = require<Label>("ShopPromptMessage");
    _reveal->start(&message, SHOP_SPEECH_CHARACTERS_PER_SECOND);
    _speech = _voice->speak_text(message, message.text(), "shopkeeper", SHOP_ANIMALESE_VOICE_ID,
                                 SHOP_SPEECH_CHARACTERS_PER_SECOND);
}
