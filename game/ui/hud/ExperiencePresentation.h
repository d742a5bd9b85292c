#pragma once

#include <deque>

#include "engine/interface/Control.h"
#include "game/progression/PlayerExperience.h"

class Player;

// Celebrates what a player learns: a panel slides in at the top and fills, and the amount floats over his
// animal. One award after another, in the order in which they came.
class ExperiencePresentation : public Control {
public:
    void setup(Player& player);

    // Nothing begins while nobody plays, or while a caught fish is held up. What has begun goes on.
    void set_gameplay_enabled(bool is_enabled);
    void set_showcase_active(bool is_active);
    // There the panel stands on one side of the bubbles that lead from page to page, and the amount on the
    // other.
    void set_player_menu_open(bool is_open);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    using Award = PlayerExperience::Award;

    void _play_next();
    void _play_next_later();
    void _play(const Award& award);
    void _show_total(int64_t total);
    void _place_bubble();

    Ref<Player> _player;
    Control *_place = nullptr, *_panel = nullptr, *_bubble = nullptr;
    Vec2 _usual_place{0, 0};
    std::deque<Award> _queue;
    bool _is_playing = false, _is_showcase_active = false, _is_player_menu_open = false;
};
