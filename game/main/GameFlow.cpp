/*
 * Moves between two states, title and running game, which _gameplay_started tells apart and
 * _set_gameplay_active switches for the world, the player, the interface, the saves and the jobs
 * together. Requests from the title and the pause menu arrive as signals; they are first checked
 * against the state, and may be put off and repeated until an old game or a gift is done with. A
 * join is answered later by the session's signals, and _join remembers meanwhile where it was
 * asked for, so that success and failure lead to the right place.
 */
#include "game/main/GameFlow.h"

#include "engine/core/Instance.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"
#include "game/fishing/FishingSpot.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/TitleMusic.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/SavedServerStore.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/title/TitleScreen.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"
#include "game/world/WorldPixelationPostprocess.h"

GameFlow::GameFlow(const GameParts& game) : _game(game) {
    _title = &game.ui.require<TitleScreen>("TitleScreen");
    _pause_menu = &game.ui.require<PauseMenu>("PauseMenu");
    _title->new_game_requested.connect(this, &GameFlow::start_new_game);
    _title->continue_game_requested.connect(this, &GameFlow::continue_game);
    _title->join_game_requested.connect(this, &GameFlow::join_from_title);
    _title->quit_requested.connect(this, &GameFlow::quit);
    _pause_menu->join_game_requested.connect(this, &GameFlow::join_from_game);
    _pause_menu->return_to_title_requested.connect(this, &GameFlow::return_to_title);
    _pause_menu->reset_progress_requested.connect(this, &GameFlow::reset_progress);
    _pause_menu->quit_requested.connect(this, &GameFlow::quit);
    game.session.join_authenticated.connect(this, &GameFlow::_on_join_authenticated);
    game.session.connection_error.connect(this, &GameFlow::_on_connection_error);
    game.session.server_lost.connect(this, &GameFlow::_on_server_lost);
    // This also switches the player's camera off, which is why the timer below has to switch it on
    // again.
    _set_gameplay_active(false);
    game.get<TitleMusic>().play_from_beginning();
    // Behind the title the world goes to the graphics card, once the title is there.
    game.player.after(0.5, [&player = game.player] { player.set_camera_active(true); });
}

// ---- Into the game

bool GameFlow::_start_private_host() {
    // Forgotten before the disconnect: an error that the old attempt still reports then finds NONE
    // and reaches neither the title nor the join page.
    _join = Join::NONE;
    _game.session.reset_failure();
    _game.session.disconnect_session(); // from a game that it is still trying to join
    const bool is_hosting = _game.session.start_private_host(
        _game.session.first_host_port, NetworkSession::DEFAULT_PRIVATE_HOST_PORT_ATTEMPTS);
    if (is_hosting) return true;
    const std::string problem = _game.session.get_problem();
    _title->report_network_error(problem.empty() ? "Could not start the private multiplayer session."
                                                 : problem);
    return false;
}

bool GameFlow::_awaits_last_game(const std::function<void()>& begin) {
    // Only the latest wish is kept. If he asks for a new game and then to continue while the last
    // game is still being left, the first timer stops and only the second comes back. It calls the
    // whole method again, so _may_start is asked anew each time.
    _beginning.stop(); // he has thought better of it
    const bool is_waiting = _game.get<PlayerDataRoot>().is_being_left();
    if (is_waiting) _beginning = after(0.1, begin);
    return is_waiting;
}

void GameFlow::start_new_game() {
    // The order of the three conditions matters: the wait comes before a host is started, and the
    // host has to stand before the old progress is deleted. A failure to host therefore costs him
    // nothing.
    if (!_may_start() || _awaits_last_game([this] { start_new_game(); }) || !_start_private_host()) return;
    if (_game.saves.delete_progression_save() && _game.saves.initialize_new_game()) {
        // From there he sees the notice board, which tells newcomers what they play with.
        _game.player.begin_at(_game.world.get_player_spawn_transform());
        return _enter_game();
    }
    // The private host is already running by now and has to be taken down again, as he stays at
    // the title.
    _game.session.disconnect_session("New Game setup failed.");
    _title->report_network_error(
        "Could not initialize local progression. Existing data was preserved where possible.");
}

void GameFlow::continue_game() {
    if (!_may_start() || _awaits_last_game([this] { continue_game(); }) || !_start_private_host()) return;
    if (_game.saves.load_player_data()) return _enter_game();
    _game.session.disconnect_session("Continue failed.");
    _title->report_network_error("Failed to load save. The original was preserved.");
}

void GameFlow::play_at_once() {
    if (_game.saves.inspect_save().has_primary_file) continue_game();
    // continue_game returns nothing, so is_playing tells whether it led into the game.
    if (!is_playing()) start_new_game();
}

void GameFlow::join_from_title(const std::string& endpoint) {
    if (!_may_start() || _awaits_last_game([=, this] { join_from_title(endpoint); })) return;
    _game.session.disconnect_session("Preparing direct connection.");
    _join = Join::FROM_TITLE; // before the call, which may fail at once
    _pending_join_endpoint = endpoint;
    if (_game.session.join_direct(endpoint)) return;
    // Taken back, so that a later connection error isn't told at the title as the failure of this
    // attempt.
    _join = Join::NONE;
    // Whatever else is wrong was told inside the call.
    if (_game.session.state == NetworkSession::INACTIVE)
        _title->report_network_error(_game.session.get_problem());
}

void GameFlow::_on_join_authenticated() {
    if (const auto endpoint = _game.session.get_current_endpoint()) {
        const ServerHello& server = _game.session.get_last_server_metadata();
        _game.get<SavedServerStore>().record_successful_connection(
            *endpoint, server.max_players, server.server_display_name, server.protocol_version.value_or(0),
            server.player_count);
    }
    // Read and cleared in one step, before anything below can fail. From here on a lost connection
    // is no longer a failed join, but a matter for _on_server_lost.
    const Join join = std::exchange(_join, Join::NONE);
    _pending_join_endpoint.clear();
    // Coming from another game, his progress is still loaded and the title is already hidden, so
    // neither _prepare_own_progress nor _enter_game is needed.
    if (join == Join::FROM_GAME) return _set_gameplay_active(true);
    if (join == Join::NONE) return;
    if (_prepare_own_progress()) return _enter_game();
    _game.session.disconnect_session("Local progression could not be prepared.");
    _title->report_network_error("Your local progression could not be prepared.");
}

// Even in somebody else's game he plays with his own progress. A supported save is loaded, a
// missing one is begun, a malformed one is put aside and begun again. With any other status the
// file stays as it is and the join is given up.
bool GameFlow::_prepare_own_progress() {
    PlayerSaveManager& saves = _game.saves;
    switch (saves.inspect_save().status) {
    case PlayerSaveInspection::VALID_SUPPORTED:
        return saves.load_player_data();
    case PlayerSaveInspection::MALFORMED:
        saves.load_player_data(); // puts it aside, or nothing could be saved in its place
        return saves.initialize_new_game();
    case PlayerSaveInspection::MISSING:
        return saves.initialize_new_game();
    default:
        return false; // somebody can still read it
    }
}

void GameFlow::_enter_game() {
    _game.get<TitleMusic>().fade_out();
    _title->set_visible(false);
    // Without a window there is no painter to ask for.
    if (Window* window = instance().window()) instance().interface().painter(*window).forget_pictures();
    _set_gameplay_active(true);
}

void GameFlow::_set_gameplay_active(bool active) {
    const GameParts& game = _game;
    // Set before the calls below, so that whatever asks is_playing in the course of them already
    // gets the new answer.
    _gameplay_started = active;
    game.get<ShorelineAmbience>().set_active(active);
    game.get<RainAmbience>().set_active(active);
    game.get<WorldPixelationPostprocess>().set_gameplay_active(active);
    game.get<UIPixelationPresenter>().set_gameplay_active(active);
    game.player.set_movement_enabled(active);
    game.player.set_camera_input_enabled(active);
    game.player.set_camera_active(active);
    game.fishing_spot.set_gameplay_input_enabled(active);
    game.get<WaterRecoveryController>().set_recovery_enabled(active);
    game.ui.set_gameplay_ui_enabled(active);
    // Before the jobs begin, whose first change is to be saved.
    active ? game.saves.set_autosave_enabled(true) : game.saves.end_game();
    if (active) game.fishing_spot.status_changed.emit(""); // whatever was said last is over
    // The jobs come last in both directions: they begin when autosave is on, and end after
    // end_game was called.
    active ? game.jobs.begin_progression_session() : game.jobs.end_progression_session();
}

// ---- And back

bool GameFlow::_awaits_gift(const std::function<void()>& leave) {
    constexpr double MOST_PATIENCE = 3;
    // The end is fixed by the first call and kept by the repeated ones. Asked at second 100, it is
    // 103; a call at 101 still waits for 103, and at 103 he leaves even if the gift is still on
    // its way. All ways out that wait share this end, so changing from the title to quitting
    // doesn't prolong it.
    const double now = instance().clock().seconds(), end = _leaves_by.value_or(now + MOST_PATIENCE);
    const bool is_waiting = now < end && _game.get<NetworkMailService>().is_handing_over();
    // Cleared as soon as the wait is over, so that the next departure gets its full three seconds.
    _leaves_by = is_waiting ? std::optional(end) : std::nullopt;
    if (is_waiting) after(0, leave);
    return is_waiting;
}

void GameFlow::return_to_title() {
    if (!_may_leave() || _awaits_gift([this] { return_to_title(); })) return;
    // Saved while the game is still fully active. If that fails he simply plays on, as nothing has
    // been taken down yet.
    if (!_game.saves.save_if_dirty())
        return _pause_menu->report_network_error("Could not save progression before returning to title.");
    _leave_for_title();
}

void GameFlow::reset_progress() {
    // Neither a gift nor unsaved changes are waited for here, since the progress is about to be
    // deleted.
    if (!_may_leave()) return;
    if (!_game.saves.delete_progression_save() || !_game.saves.initialize_new_game())
        return _pause_menu->report_reset_failure();
    _game.saves.set_autosave_enabled(false); // whatever ends now is no part of the new game
    _leave_for_title();
}

void GameFlow::_leave_for_title() {
    // First of all, or an error during the disconnect would count as a failed join and lead into
    // this method again by way of _leave_for_join_page.
    _join = Join::NONE;
    // A lost server can end the game in the middle of a wait, and its end must not be left over
    // for the next one.
    _leaves_by.reset();
    _game.ui.close_screens();
    _game.session.disconnect_session("Returned to title.");
    _set_gameplay_active(false);
    _title->reopen();
    _game.get<TitleMusic>().play_from_beginning();
}

void GameFlow::join_from_game(const std::string& endpoint) {
    if (!_may_leave() || _awaits_gift([=, this] { join_from_game(endpoint); })) return;
    // The answer may come after this method has returned, so the lambda holds its own copy of the
    // address.
    _game.saves.save_now([=, this](bool is_saved) {
        if (!_may_leave()) return; // he has left already
        if (!is_saved)
            return _pause_menu->report_network_error(
                "Could not save progression before leaving this session.");
        _game.ui.close_screens();
        _game.session.disconnect_session("Connecting to another game.");
        // Set after the disconnect and before join_direct. If the call fails and
        // _on_connection_error has already led to the title, _join is NONE again, and the check
        // below keeps the join page from opening twice.
        _join = Join::FROM_GAME;
        _pending_join_endpoint = endpoint;
        // Whatever went wrong was mostly told inside the call.
        if (!_game.session.join_direct(endpoint) && _join == Join::FROM_GAME)
            return _leave_for_join_page(endpoint, "Could not begin the direct connection.");
        _tell_of_joining();
    });
}

// Until he is there he stands alone, for as long as it takes.
void GameFlow::_tell_of_joining() {
    constexpr double AGAIN_SECONDS = 3; // before it goes from the screen
    // The round ends by itself: once the join has succeeded or failed, _join has changed and no
    // new timer is started.
    if (_join != Join::FROM_GAME) return;
    _game.fishing_spot.status_changed.emit("joining another game...");
    _joining_words = after(AGAIN_SECONDS, [this] { _tell_of_joining(); });
}

void GameFlow::_on_connection_error(const ConnectionFailure& failure) {
    instance().log().warning("%s", failure.message);
    if (const auto endpoint = _game.session.get_current_endpoint())
        _game.get<SavedServerStore>().record_connection_failure(
            *endpoint, SavedServerStore::connection_result_code(failure.cause));
    if (_join == Join::FROM_TITLE) _title->report_network_error(failure);
    // The address is handed on by reference, so _leave_for_title must not clear
    // _pending_join_endpoint; the join page still needs it afterwards.
    if (_join == Join::FROM_GAME) _leave_for_join_page(_pending_join_endpoint, failure);
}

void GameFlow::_on_server_lost() {
    if (!_gameplay_started) return;
    // Asked before leaving, because _leave_for_title disconnects the session.
    const auto server = _game.session.get_current_endpoint();
    _leave_for_join_page(server ? server->normalized_display : "", "The server connection was lost.");
}

void GameFlow::_leave_for_join_page(const std::string& endpoint, const ConnectionFailure& failure) {
    // Else the last words that he types become an address.
    instance().interface().wait_for_rest();
    _leave_for_title();
    // The title has to be reopened before its join page, and the page has to be there before the
    // error is told.
    _title->open_join_game_page(endpoint);
    _title->report_network_error(failure);
}

void GameFlow::quit() {
    if (Window* window = instance().window()) window->set_leaving(true); // whatever he has to wait for
    // At the title there is no gift to wait for. Once _quit_in_progress is set, _may_start and
    // _may_leave are both false, so requests that were put off come to nothing.
    if (_quit_in_progress || (_gameplay_started && _awaits_gift([this] { quit(); }))) return;
    _quit_in_progress = true;
    _game.get<TitleMusic>().end();
    instance().quit();
}
