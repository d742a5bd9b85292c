#include "game/ui/chat/SpeechBubbles.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/interface/Label.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/ui/AnimaleseVoice.h"
#include "game/ui/hud/WholePixels.h"
#include "game/ui/TypewriterReveal.h"

void SpeechBubbles::setup(const Collaborators& collaborators) {
    _with = collaborators;
    _voice = &add_new<AnimaleseVoice>("PlayerAnimaleseVoice", *_with.reveal);
    set_frame_enabled(true);
}

void SpeechBubbles::say(const NetworkChatProtocol::Message& line) {
    const int speaker = line.sender_peer_id;
    remove(speaker);
    auto& bubble = add(instance().make_scene<Control>("ui/chat/speech_bubble"));
    auto& words = bubble.require<Label>("Words");
    words.set_text(line.body);
    const Player* avatar = _with.avatars->get_avatar(speaker);
    const double seconds = _with.reveal->start(&words);
    _voice->speak_text(words, line.body, std::to_string(speaker),
                       avatar ? avatar->get_animalese_voice_id() : AnimaleseVoiceProfiles::DEFAULT_ID);
    _bubbles[speaker] = {&bubble, instance().clock().seconds() + seconds + SPEECH_SECONDS,
                         line.sender_fingerprint};
}

void SpeechBubbles::remove(int peer_id) {
    const auto found = _bubbles.find(peer_id);
    if (found == _bubbles.end()) return;
    if (found->second.control) found->second.control->free();
    _bubbles.erase(found);
}

void SpeechBubbles::remove_if(const std::function<bool(const std::string&)>& is_unwanted) {
    for (const auto& [peer_id, bubble] : std::map(_bubbles))
        if (is_unwanted(bubble.fingerprint)) remove(peer_id);
}

void SpeechBubbles::on_frame(double) {
    const double now = instance().clock().seconds();
    for (const auto& [peer_id, bubble] : std::map(_bubbles)) {
        if (now >= bubble.ends_at)
            remove(peer_id);
        else
            bubble.control->set_visible(_place(*bubble.control, peer_id));
    }
}

bool SpeechBubbles::_place(Control& bubble, int peer_id) const {
    constexpr float FARTHEST_OUTSIDE = 80, MARGIN = 8, TIP_HEIGHT = 14, TIP_OVERLAP = 3, TIP_MARGIN = 24;
    Player* speaker = _with.avatars->get_avatar(peer_id);
    const Camera* camera = _with.player->get_gameplay_camera();
    if (!speaker || !camera) return false;
    const Vec3 anchor = speaker->get_chat_anchor_position();
    if (camera->is_behind(anchor)) return false;
    const Vec2 point = camera->project(anchor) / _output_scale;
    const Vec2 outside = glm::max(-point, point - size());
    if (std::max(outside.x, outside.y) > FARTHEST_OUTSIDE) return false;

    const Vec2 box = bubble.require<Control>("Box").size();
    const Vec2 most = size() - box - MARGIN - Vec2(0, TIP_HEIGHT);
    const Vec2 corner = glm::clamp(point - Vec2(box.x / 2, box.y + TIP_HEIGHT), Vec2(MARGIN), most);
    bubble.set_position(on_whole_pixels(this, corner));
    const float tip = std::clamp(point.x - corner.x, TIP_MARGIN, box.x - TIP_MARGIN);
    bubble.require<Control>("Tip").set_position(on_whole_pixels(this, Vec2(tip, box.y - TIP_OVERLAP)));
    return true;
}
