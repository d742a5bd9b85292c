/*
 * Plays awards of experience one at a time. The player's signal puts them into a queue, and
 * _play_next() takes the first one when nothing is playing, no showcase is on and this control is
 * visible. Whatever ends one of these obstacles has to call _play_next_later(), or the queue would
 * stand still; the setters and the end of each animation do so. Frames are turned on for the
 * length of an animation, to keep the bubble with the player.
 */
#include "game/ui/hud/ExperiencePresentation.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/ProgressBar.h"
#include "game/player/Player.h"
#include "game/ui/hud/SeenPlace.h"

void ExperiencePresentation::on_ready() {
    _panel = &require<Control>("ExperienceProgressPanel");
    _bubble = &require<Control>("ExperienceBubble");
    _place = &require<Control>("ExperiencePlace");
    // Kept because the player menu moves the place sideways, and closing it has to find the way
    // back.
    _usual_place = _place->position();
    _panel->set_visible(false);
    _bubble->set_visible(false);
}

void ExperiencePresentation::setup(Player& player) {
    _player = &player;
    player.experience->experience_awarded.connect(this, [this](const Award& award) {
        if (award.amount <= 0) return;
        _queue.push_back(award);
        _play_next_later(); // when it is known whether it could be saved
    });
}

void ExperiencePresentation::set_gameplay_enabled(bool is_enabled) {
    set_visible(is_enabled);
    if (is_enabled) _play_next_later();
}

void ExperiencePresentation::set_showcase_active(bool is_active) {
    _is_showcase_active = is_active;
    if (!is_active) _play_next_later();
}

void ExperiencePresentation::set_player_menu_open(bool is_open) {
    constexpr float BESIDE_THE_BUBBLES = 100;
    _is_player_menu_open = is_open;
    _place->set_position({is_open ? BESIDE_THE_BUBBLES : _usual_place.x, _usual_place.y});
}

void ExperiencePresentation::_play_next_later() {
    later([this] { _play_next(); });
}

void ExperiencePresentation::_play_next() {
    // What was taken back, or learned before a new game began, is no reason to celebrate.
    std::erase_if(_queue, [this](const Award& award) {
        // With a total of 100, an award that led to 120 is dropped and one that led to 100 stays.
        // This runs only for queued awards, and they come only after setup(), so _player is set.
        return award.new_total > _player->experience->get_total_experience();
    });
    // A blocked award stays in the queue until the next call.
    if (_is_playing || _is_showcase_active || _queue.empty() || !is_visible()) return;
    const Award award = _queue.front();
    _queue.pop_front();
    _play(award);
}

void ExperiencePresentation::_play(const Award& award) {
    _is_playing = true;
    set_frame_enabled(true);
    require<Label>("ExperienceAwardLabel").set_text(format("+%d xp", award.amount));
    require<Label>("ExperienceBubbleLabel").set_text(format("+%d xp!", award.amount));
    _show_total(award.previous_total);
    // Starts above its resting place: with a place 60 high at y 12 this is -80, from where it
    // slides to 0.
    _panel->set_position({0, -_place->size().y - _usual_place.y - 8});
    _bubble->set_scale(Vec2(0.72f));
    for (Control* part : {_panel, _bubble}) {
        part->set_opacity(0);
        part->set_visible(true);
    }
    // Needed before the first on_frame(). It also hides the bubble again if the player's head
    // cannot be seen.
    _place_bubble();

    const auto fade = [](Animation& animation, Control& part, float opacity, double seconds) -> Animation& {
        return animation.change(part, &Control::opacity, &Control::set_opacity, opacity, seconds);
    };
    const auto swell = [this](Animation& animation, float scale, double seconds, Curve curve) -> Animation& {
        return animation.change(*_bubble, &Control::scale, &Control::set_scale, Vec2(scale), seconds, curve);
    };
    Animation shown = animate();
    shown.change(*_panel, &Control::position, &Control::set_position, Vec2(0), 0.26, Curve::BACK_OUT);
    fade(shown.also(), *_panel, 1, 0.18);
    fade(shown.also(), *_bubble, 1, 0.15);
    swell(shown.also(), 1, 0.28, Curve::BACK_OUT);

    // Larger awards fill for longer, within limits: 10 gives 0.86 and is raised to 0.9 seconds, 50
    // gives 1.1, and from 142 on it stays at 1.65.
    const double filling = std::clamp(0.8 + 0.006 * double(award.amount), 0.9, 1.65);
    shown.progress(
        filling,
        [this, award](double part) {
            // The total is what moves, not the bar, so a level gained on the way changes the label
            // and starts the bar afresh. From 100 to 150, a part of 0.5 shows 125.
            const double gained = double(award.new_total - award.previous_total) * part;
            _show_total(award.previous_total + round_to_integer(gained));
        },
        Curve::QUADRATIC_OUT);
    shown.wait(0.75);

    fade(shown, *_panel, 0, 0.24);
    fade(shown.also(), *_bubble, 0, 0.2);
    swell(shown.also(), 0.82f, 0.24, Curve::QUADRATIC_IN);
    shown.finished([this] {
        _panel->set_visible(false);
        _bubble->set_visible(false);
        // Has to be reset before the next award is asked for, since _play_next() starts nothing
        // while it is set.
        _is_playing = false;
        set_frame_enabled(false);
        _play_next_later();
    });
}

void ExperiencePresentation::_show_total(int64_t total) {
    require<Label>("ExperienceLevelLabel")
        .set_text(format("level %d", PlayerExperience::level_for_total_experience(total)));
    require<ProgressBar>("ExperienceProgress")
        .set_value(float(PlayerExperience::progress_for_total_experience(total) * 100));
}

void ExperiencePresentation::on_frame(double) { _place_bubble(); }

void ExperiencePresentation::_place_bubble() {
    constexpr float GAP = 10, MARGIN = 8;
    const Vec2 bubble = _bubble->size();
    if (_is_player_menu_open) {
        _bubble->set_visible(true);
        // Measured at the place, which stands still while the panel slides. The bubble mirrors its
        // right edge: in a width of 1000, a place that ends at 400 puts the bubble at 610.
        const Rect panel{_place->position(), _place->size()};
        return _bubble->set_position({size().x - panel.end().x + GAP, panel.center().y - bubble.y / 2});
    }
    const auto head =
        _player ? seen_place(*this, *_player, _player->get_chat_anchor_position()) : std::nullopt;
    // Decided anew in every frame, so the bubble comes back when the head is seen again.
    _bubble->set_visible(head.has_value());
    if (!head) return;
    // Centred above the head but kept inside the margins: a head at (400, 300) and a bubble of 80
    // by 30 give (360, 260).
    _bubble->set_position(
        glm::clamp(*head - Vec2(bubble.x / 2, bubble.y + GAP), Vec2(MARGIN), size() - bubble - MARGIN));
}
