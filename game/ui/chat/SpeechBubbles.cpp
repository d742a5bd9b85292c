#include "game/ui/chat/SpeechBubbles.h"

#include <ranges>

#include "engine/core/Instance.h"
#include "engine/interface/Label.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/ui/AnimaleseVoice.h"
#include "game/ui/hud/SeenPlace.h"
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
    _bubbles.push_back({.speaker = speaker,
                        .fingerprint = line.sender_fingerprint,
                        .control = &bubble,
                        .ends_at = instance().clock().seconds() + seconds + SPEECH_SECONDS});
}

void SpeechBubbles::remove_if(const std::function<bool(const Bubble&)>& is_unwanted) {
    std::erase_if(_bubbles, [&](const Bubble& bubble) {
        if (!is_unwanted(bubble)) return false;
        bubble.control->free();
        return true;
    });
}

void SpeechBubbles::on_frame(double seconds) {
    const double now = instance().clock().seconds();
    remove_if([now](const Bubble& bubble) { return now >= bubble.ends_at; });
    // What was said last stands right over its speaker, and older words make room for it.
    std::vector<Rect> taken;
    for (Bubble& bubble : std::views::reverse(_bubbles)) {
        const std::optional<Vec2> point = _find_speaker(bubble.speaker);
        bubble.control->set_visible(point.has_value());
        if (point) _place(bubble, *point, taken, seconds);
    }
}

std::optional<Vec2> SpeechBubbles::_find_speaker(int peer_id) const {
    constexpr float FARTHEST_OUTSIDE = 80;
    Player* speaker = _with.avatars->get_avatar(peer_id);
    if (!speaker) return {};
    const auto point = seen_place(*this, *_with.player, speaker->get_chat_anchor_position());
    const Vec2 outside = point ? glm::max(-*point, *point - size()) : Vec2(0);
    return std::max(outside.x, outside.y) > FARTHEST_OUTSIDE ? std::nullopt : point;
}

void SpeechBubbles::_place(Bubble& bubble, Vec2 point, std::vector<Rect>& taken, double seconds) const {
    constexpr float MARGIN = 8, GAP = 4, SPARE = 16, TIP_HEIGHT = 14, TIP_OVERLAP = 3, TIP_MARGIN = 24;
    constexpr double LIFTS_PER_SECOND = 12;
    const Vec2 box = bubble.control->require<Control>("Box").size();
    const Vec2 most = size() - box - MARGIN - Vec2(0, TIP_HEIGHT);
    const Vec2 corner = glm::clamp(point - Vec2(box.x / 2, box.y + TIP_HEIGHT), Vec2(MARGIN), most);

    // The lowest first: whoever has gone up past one meets only those above it.
    std::ranges::sort(taken, std::greater(), [](const Rect& other) { return other.position.y; });
    float up = corner.y;
    for (const Rect& other : taken) {
        // Speakers never stand quite still, so nobody comes down again before there is plenty of room.
        const float spare = up == corner.y && bubble.lift > 1 ? SPARE : 0;
        const Vec2 common = overlap({Vec2(corner.x, up) - spare, box + 2 * spare}, other).size;
        if (common.x * common.y > 0) up = std::min(up, other.position.y - GAP - box.y);
    }
    up = std::max(up, MARGIN);
    taken.push_back({{corner.x, up}, box});
    bubble.lift += (corner.y - up - bubble.lift) * float(std::min(LIFTS_PER_SECOND * seconds, 1.0));

    bubble.control->set_position(on_whole_pixels(this, corner - Vec2(0, bubble.lift)));
    auto& tip = bubble.control->require<Control>("Tip"); // however far up, it reaches down to him
    const float across = std::clamp(point.x - corner.x, TIP_MARGIN, box.x - TIP_MARGIN);
    tip.set_position(on_whole_pixels(this, Vec2(across, box.y - TIP_OVERLAP)));
    tip.set_scale({1, on_whole_pixels(this, TIP_HEIGHT + bubble.lift) / TIP_HEIGHT});
}
