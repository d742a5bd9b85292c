/*
 * Keeps a bubble over the head of each player who has lately spoken. A new line replaces its
 * speaker's old bubble, starts the letters and the voice, and is given a time to end. Each frame
 * first drops what has run out, then places the rest from the newest to the oldest, against a list
 * of taken places that begins with the shop's prompt. Between frames a bubble keeps only its shift
 * from its natural place, and it is this shift that glides. setup must come before the first line
 * or frame.
 */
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

// The old bubble goes first, so each speaker has one entry and the newest stands last. If the
// letters take 2 seconds, the bubble ends 8 seconds from now.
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

// The control is freed in the same pass that drops its entry, so no entry is left pointing to a
// freed one.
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
    // What was said last stands right over its speaker. Older words make room for it, and go when there is
    // none left for them.
    std::vector<Rect> taken;
    if (const Control& shop = *_with.shop_prompt; shop.is_visible_in_tree())
        taken.push_back((window_transform().inverse() * shop.window_transform()).around(shop.rect()));
    for (Bubble& bubble : std::views::reverse(_bubbles)) {
        const std::optional<Vec2> point = _find_speaker(bubble.speaker);
        const bool is_seen = point && _place(bubble, *point, taken, seconds);
        bubble.control->set_visible(is_seen);
        // Without room, its time is up and the next frame removes it. If only its speaker is out
        // of sight, it is hidden and may return until its own time ends.
        if (point && !is_seen) bubble.ends_at = now;
    }
}

std::optional<Vec2> SpeechBubbles::_find_speaker(int peer_id) const {
    constexpr float FARTHEST_OUTSIDE = 80;
    Player* speaker = _with.avatars->get_avatar(peer_id);
    if (!speaker) return {};
    const auto point = seen_place(*this, *_with.player, speaker->get_chat_anchor_position());
    // How far the point is beyond the edges, negative inside. At a width of 1280, x = 1340 is 60
    // outside and still counts, but x = 1370 is 90 outside and doesn't.
    const Vec2 outside = point ? glm::max(-*point, *point - size()) : Vec2(0);
    return std::max(outside.x, outside.y) > FARTHEST_OUTSIDE ? std::nullopt : point;
}

bool SpeechBubbles::_place(Bubble& bubble, Vec2 point, std::vector<Rect>& taken, double seconds) const {
    constexpr float MARGIN = 8, TIP_HEIGHT = 14, TIP_OVERLAP = 3, TIP_MARGIN = 24;
    constexpr double MOVES_PER_SECOND = 12;
    const Vec2 box = bubble.control->require<Control>("Box").size();
    const Vec2 most = size() - box - MARGIN - Vec2(0, TIP_HEIGHT);
    // Centred over the head, with space for the tip: a box of 200 by 50 for a head at (400, 300)
    // goes to (300, 236), unless the edges push it.
    const Vec2 own = glm::clamp(point - Vec2(box.x / 2, box.y + TIP_HEIGHT), Vec2(MARGIN), most);

    // Above the others, or else beside them, as near as may be to where it is now.
    std::vector<float> columns;
    for (const Rect& other : taken)
        for (const float x : {other.position.x - GAP - box.x, other.end().x + GAP})
            if (x >= MARGIN && x <= most.x) columns.push_back(x);
    std::ranges::sort(columns, {}, [&](float x) { return std::abs(x - own.x - bubble.shift.x); });
    columns.insert(columns.begin(), own.x);
    // Speakers never stand quite still, so nobody comes back before there is plenty of room.
    constexpr float SPARE = 16;
    Vec2 place = own;
    // Leaves its answer in place as well. The search stops at the first column with room, so place
    // then holds that one.
    const auto has_room = [&](float x) {
        const bool is_own = x == own.x;
        place = {x, _above(taken, {{x, own.y}, box}, is_own && bubble.shift.y < -1 ? SPARE : 0)};
        return place.y >= MARGIN + (is_own && std::abs(bubble.shift.x) > 1 ? SPARE : 0);
    };
    if (std::ranges::none_of(columns, has_room)) return false;
    taken.push_back({place, box});
    // At 60 frames per second a fifth of the way is covered each frame. The limit of 1 keeps a
    // slow frame from overshooting.
    bubble.shift += (place - own - bubble.shift) * float(std::min(MOVES_PER_SECOND * seconds, 1.0));

    const Vec2 corner = own + bubble.shift;
    bubble.control->set_position(on_whole_pixels(this, corner));
    // However far up, its tip reaches down to him. From beside the others it points his way.
    auto& tip = bubble.control->require<Control>("Tip");
    const Vec2 root(std::clamp(point.x - corner.x, TIP_MARGIN, box.x - TIP_MARGIN), box.y - TIP_OVERLAP);
    Vec2 way(0, std::max(point.y - corner.y - box.y, TIP_HEIGHT));
    if (std::abs(bubble.shift.x) > 1) {
        way.x = point.x - corner.x - root.x;
        // Height is at least as great as width here, so the tip leans 45 degrees at most, and it
        // is always 28 long.
        way = glm::normalize(Vec2(way.x, std::max(way.y, std::abs(way.x)))) * 2.0f * TIP_HEIGHT;
    }
    tip.set_position(on_whole_pixels(this, root));
    // Turned in steps of a sixteenth of a radian, so that small movements don't make it tremble.
    tip.set_rotation(std::round(std::atan2(-way.x, way.y) * 16) / 16);
    tip.set_scale({1, on_whole_pixels(this, glm::length(way)) / TIP_HEIGHT});
    return true;
}

// Reorders the caller's list. A box 50 high at y = 236 that meets one at y = 220 rises to 166, and
// is then tested from there. The spare counts only until it first rises.
float SpeechBubbles::_above(std::vector<Rect>& taken, Rect box, float spare) {
    // The lowest first: whoever has gone up past one meets only those above it.
    std::ranges::sort(taken, std::greater(), [](const Rect& other) { return other.position.y; });
    const float own = box.position.y;
    for (const Rect& other : taken) {
        const float more = box.position.y == own ? spare : 0;
        const Vec2 common = overlap({box.position - more, box.size + 2 * more}, other).size;
        if (common.x * common.y > 0)
            box.position.y = std::min(box.position.y, other.position.y - GAP - box.size.y);
    }
    return box.position.y;
}
