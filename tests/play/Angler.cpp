/*
 * Plays a fisher through key and mouse events and watches his fishing spot to know what to press.
 * Signals connected at the start keep the landed fish, the messages and the current barrier up to
 * date; act reads the spot's state in each frame and answers through hold, which alone sends mouse
 * events.
 */
#include "tests/play/Angler.h"

#include "engine/input/Input.h"

Angler::Angler(WholeGames& games, size_t game)
    : spot(games[game].get<FishingSpot>()), player(games[game].player), _games(games),
      _game(games[game].instance) {
    games[game].get<NetworkFishingService>().local_catch_received.connect(
        this, [this](const std::shared_ptr<FishCatch>& fish_catch) { landed.push_back(fish_catch); });
    spot.status_changed.connect(this, [this](const std::string& status) {
        if (!status.empty()) heard.push_back(status);
        if (heard.size() > 100) heard.pop_front(); // a full cooler is named at each click, all evening long
    });
    spot.catch_display_changed.connect(
        this, [this](const FightDisplay& fight) { _barrier = fight.active_barrier_index; });
}

// The host must already have an avatar for this player, since it is moved first and its new place
// published before the player himself is put there.
void Angler::go_to(Vec3 place, Vec3 water) {
    const int peer = player.get_network_peer_id();
    const WholeGame& host = _games[_games.host_index];
    host.avatar(peer)->place_at({.position = place});
    host.session.publish_authoritative_teleport(peer);
    player.place_at({.position = place});
    _games.run(3); // whoever hears of it later stands there once more, and looks elsewhere
    look_at(water);
    walk(0.4);
}

void Angler::look_at(Vec3 point) {
    // A yaw of 0 looks along -z, hence both signs: a point towards +x gives -90 degrees. Height
    // plays no part.
    const Vec3 way = point - player.world_position();
    player.require<Node3D>("CameraYaw").set_yaw(std::atan2(-way.x, -way.z));
}

bool Angler::walk_to(Vec3 place) {
    constexpr float NEAR = 0.4f;
    constexpr double PATIENCE = 0.5;
    Vec3 here = player.world_position();
    double detour = 0, since = 0;
    hold(false);
    const auto press = [this](bool is_held) {
        for (const Key key : {key_of('w'), Key::LEFT_SHIFT})
            _game.input().push(InputEvent::key_press(key, is_held));
    };
    press(true);
    const bool has_come = _games.run_until(
        [&] {
            since += Instance::TICK_SECONDS;
            detour = std::max(detour - Instance::TICK_SECONDS, 0.0);
            // Twice a second he compares his place with the last one noted. With less than 0.5 m
            // gained he is stuck and turns a quarter to the left of his way for 0.3 to 2 s; the
            // random length keeps him from repeating the same vain attempt. After 60 s he gives
            // up.
            if (since > PATIENCE) {
                if (glm::distance(here, player.world_position()) < 0.5f) detour = _game.random().real(0.3, 2);
                here = player.world_position();
                since = 0;
            }
            const Vec3 way = place - here;
            look_at(detour > 0 ? player.world_position() + Vec3(way.z, 0, -way.x) : place);
            const Vec3 rest = place - player.world_position();
            return glm::length(Vec2(rest.x, rest.z)) < NEAR;
        },
        60);
    press(false);
    return has_come;
}

void Angler::walk(double seconds) {
    for (const bool is_held : {true, false}) {
        _game.input().push(InputEvent::key_press(key_of('w'), is_held));
        _games.run(seconds);
    }
}

void Angler::hold(bool is_held) {
    // Asking for what is already so sends nothing and leaves the time alone, so _seconds tells how
    // long the button has been as it is.
    if (std::exchange(_is_held, is_held) == is_held) return;
    _game.input().push(InputEvent::mouse_press(MouseButton::LEFT, {640, 300}, is_held));
    _seconds = 0;
}

void Angler::act() {
    _seconds += Instance::TICK_SECONDS;
    switch (spot.state) {
    case FishingSpot::READY:
        return hold(!_is_held);
    case FishingSpot::AIMING_CAST:
        return hold(_seconds < charge * spot.cast_charge_duration);
    case FishingSpot::FIGHTING:
        // Without a barrier he just holds. At one he changes the button every 0.5 / clicks
        // seconds: with 10 clicks that is 0.05 s down and 0.05 s up.
        return hold(_barrier < 0 || (_seconds >= 0.5 / clicks ? !_is_held : _is_held));
    case FishingSpot::SHOWING_CATCH:
        if (_seconds > 0.3) hold(!_is_held);
        return;
    default:
        return hold(false);
    }
}
