#pragma once

#include "game/main/GameParts.h"

class PauseMenu;
class TitleScreen;
struct ConnectionFailure;

// Leads from the title into a game and back, whatever happens to the connection on the way. Every game is
// hosted, also that of somebody who plays alone.
class GameFlow : public Node {
public:
    explicit GameFlow(const GameParts& game); // begins at the title
    bool is_playing() const { return _gameplay_started; }

    // ---- What the player asks for at the title. Where it fails, the title says why.

    void start_new_game();
    void continue_game();
    // The one or the other without a title, for tests and figures.
    void play_at_once();
    void join_from_title(const std::string& endpoint);

    // ---- And in the pause menu, which says why when he has to stay

    void join_from_game(const std::string& endpoint);
    void return_to_title();
    void reset_progress();

    void quit(); // also at the title

private:
    enum class Join { NONE, FROM_TITLE, FROM_GAME };

    bool _may_start() const { return !_gameplay_started && !_quit_in_progress; }
    bool _may_leave() const { return _gameplay_started && !_quit_in_progress; }
    bool _start_private_host();
    bool _prepare_own_progress();
    void _enter_game();
    void _set_gameplay_active(bool active);
    // True while the last game is still on its way out; then he begins by himself.
    bool _awaits_last_game(const std::function<void()>& begin);
    // True while he has to wait for a gift, and then leaves by himself.
    bool _awaits_gift(const std::function<void()>& leave);
    void _leave_for_title();
    // The title, open at the address that didn't work.
    void _leave_for_join_page(const std::string& endpoint, const ConnectionFailure& failure);

    void _tell_of_joining();
    void _on_join_authenticated();
    void _on_connection_error(const ConnectionFailure& failure);
    void _on_server_lost();

    const GameParts _game;
    TitleScreen* _title = nullptr;
    PauseMenu* _pause_menu = nullptr;
    bool _gameplay_started = false, _quit_in_progress = false;
    Join _join = Join::NONE;          // that is under way
    std::optional<double> _leaves_by; // whatever becomes of the gift, in seconds of the clock
    std::string _pending_join_endpoint;
    Animation _beginning, _joining_words;
};
