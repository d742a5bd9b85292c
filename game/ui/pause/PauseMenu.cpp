/*
 * Runs the pause menu: a root page of buttons that gives way to the settings, the join page or a
 * question, and comes back after them. Steps from the root go through _leave_root, which lets the
 * page turner take the root away before the next step runs. While a page is turning, most requests
 * are dropped, so a quick second press can't start another turn. A question keeps its answer in
 * _answer until it is confirmed or replaced. Leaving the game, joining and resetting are only
 * emitted as signals, for others to carry out.
 */
#include "game/ui/pause/PauseMenu.h"

#include "engine/drawing/Window.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/settings/SettingsPanel.h"

namespace {

constexpr const char* SAVE_FAILED = "save failed. previous save was preserved.";
constexpr double VISIBILITY_FADE_DURATION = 0.55; // of a question that was answered with yes

} // namespace

PauseMenu::PauseMenu() : GameScreen("game_menu", OverlayGate::PAUSE_MENU) { set_visible(false); }

// Has to run before setup, which already uses the join page found here. The actions read _with
// only when they are pressed, so it may still be empty now.
void PauseMenu::on_ready() {
    _root = &require<SettingsBubblePage>("RootPage");
    _settings_panel = &require<SettingsPanel>("SettingsPanel");
    _join_page = &require<JoinGamePage>("JoinGamePage");
    _confirmation = &require<BubbleConfirmationPage>("ConfirmationPage");
    _flurry = &require<BubbleTransitionFlurry>("TransitionBubbleLayer");
    when_pressed("ResumeButton", [this] { resume(); });
    when_pressed("SaveButton", [this] { _save_now(); });
    when_pressed("SettingsButton", [this] {
        _leave_root([this] {
            _settings_panel->open_panel(_with.settings, SettingsPanel::PresentationMode::GAMEPLAY_MODAL,
                                        true);
        });
    });
    when_pressed("JoinGameButton", [this] { _leave_root([this] { _join_page->open_page(); }); });
    when_pressed("ReturnToTitleButton", [this] {
        _ask("return to title\n\nunsaved progress will be saved first.", "save and return",
             [this] { _return_to_title(); });
    });
    // Yes can't be undone here, so the focus starts on cancel. The menu itself deletes nothing; it
    // emits the request, and a failure comes back through report_reset_failure.
    when_pressed("ResetProgressButton", [this] {
        _ask(
            "reset all progression?\n\nthis permanently deletes your fish, discoveries, favorites, and "
            "wallet balance.\n\nyour settings will be preserved.",
            "delete all progress", [this] { reset_progress_requested.emit(); }, Focus::CANCEL);
    });
    when_pressed("QuitButton", [this] { _request_quit(); });

    _turner.setup(*this, {_root, _confirmation}, [this] { _flurry->emit_flurry(); });
    // A yes during a turn is ignored. Otherwise the question fades and is given the stored answer
    // to run, so _answer must be set before the page can be confirmed.
    _confirmation->confirmed.connect(this, [this] {
        if (!_turner.is_turning()) _confirmation->transition_out(VISIBILITY_FADE_DURATION, _answer);
    });
    _confirmation->cancelled.connect(this, &PauseMenu::_close_confirmation);
    _settings_panel->navigation_transition_started.connect(this, [this] { _flurry->emit_flurry(); });
    // The root is queued behind the turner and doesn't appear at once, and it comes without a
    // flurry.
    _settings_panel->closing.connect(this, [this] { _turner.follow([this] { _enter_root(false); }); });
    _settings_panel->applied.connect(this, [this] { _say("settings saved."); });
    _join_page->back_requested.connect(this, &PauseMenu::_close_join_page);
    _join_page->join_requested.connect(this, &PauseMenu::_join);
}

void PauseMenu::setup(const Collaborators& collaborators) {
    // Must come first, as the calls below read from _with. open_menu also takes the player in it
    // as the sign that setup has been done.
    _with = collaborators;
    setup_game(*_with.player, *_with.fishing_spot);
    _join_page->setup({.session = _with.session,
                       .saved_servers = _with.saved_servers,
                       .server_trust = _with.server_trust,
                       .gameplay_context = true});
}

void PauseMenu::_say(const std::string& message) { require<Label>("FeedbackLabel").set_text(message); }

// ---- Opening and closing

void PauseMenu::open_menu() {
    // A second call while open would start the root's entrance again; before setup there is no
    // player to take over from.
    if (is_visible() || !_with.player) return;
    _say("");
    set_visible(true);
    take_over();
    _enter_root(true);
}

// Closes only once the root has left. It does nothing from another page or during a turn, because
// _leave_root refuses then.
void PauseMenu::resume() {
    _leave_root([this] { close_menu(); });
}

// The abrupt way out, from whatever page is showing, where resume lets the root leave first.
void PauseMenu::close_menu() {
    if (!is_visible()) return;
    // Stopped before the pages are closed, or a step still waiting could bring a page into a
    // closed menu.
    _turner.stop();
    _settings_panel->close_panel(true);
    _join_page->close_page();
    // The join page may be dimmed by a question just now, and would still be so at the next
    // opening.
    _set_behind_question(false);
    _flurry->clear_flurries();
    GameScreen::close_menu();
}

// An open menu consumes every escape, even one that has no effect because a page is turning, so
// nothing behind the menu reacts to it.
bool PauseMenu::consume_escape() {
    if (!is_visible()) return false;
    if (_turner.is_turning()) return true;
    // The question is tested before the join page since both are visible when it lies over that
    // page. Escape then takes away the question alone, and a second one closes the page.
    if (_confirmation->is_visible())
        _close_confirmation();
    else if (_settings_panel->is_visible())
        _settings_panel->handle_back();
    else if (_join_page->is_visible())
        _close_join_page();
    else
        resume();
    return true;
}

// ---- The root page

void PauseMenu::_enter_root(bool with_flurry) {
    if (with_flurry) _flurry->emit_flurry();
    _root->transition_in();
}

// When the root is hidden or a page is turning, next is dropped, not kept for later. Old feedback
// is cleared so that it isn't there when the root returns.
void PauseMenu::_leave_root(PageTurner::Step next) {
    if (_turner.is_turning() || !_root->is_visible()) return;
    _say("");
    _turner.leave(*_root);
    _turner.follow(std::move(next));
}

// A question that was answered with yes leaves no page behind. When what it asked for then fails,
// this gives the player the root again; in a closed menu it does nothing.
void PauseMenu::_bring_back_root() {
    if (is_visible() && !_root->is_visible() && !_settings_panel->is_visible() &&
        !_confirmation->is_visible())
        _enter_root(true);
}

// ---- What the bubbles do

void PauseMenu::_save_now() {
    if (_turner.is_turning()) return;
    _say("");
    _with.saves->save_now([this](bool is_saved) { _say(is_saved ? "game saved." : SAVE_FAILED); });
}

// The title is asked for only after the save has succeeded. On failure he stays in the game, with
// the message on the root page.
void PauseMenu::_return_to_title() {
    _with.saves->save_now([this](bool is_saved) {
        is_saved ? return_to_title_requested.emit() : report_network_error(SAVE_FAILED);
    });
}

void PauseMenu::_request_quit() {
    if (_turner.is_turning()) return;
    // However long the disk takes, the window goes. It comes back if there is something to ask.
    const auto leave = [window = instance().window()](bool is_leaving) {
        if (window) window->set_leaving(is_leaving);
    };
    // A save that ends within 0.2 seconds stops this timer, and the window never goes. One that
    // takes a second lets it go at 0.2, and it returns at 1 if there is a question.
    Animation leaving = after(0.2, [=] { leave(true); });
    // Comes before the save, so that these preferences are in place when save_if_dirty runs at its
    // end.
    _with.settings->save_chat_preferences();
    _with.saves->save_now([=, this](bool is_game_saved) mutable {
        leaving.stop();
        // The settings stand on the left of the && on purpose: the other way round, a failed game
        // save would skip writing them. Both must succeed to quit without a question.
        if (_with.settings->save_if_dirty() && is_game_saved) return quit_requested.emit();
        // The window has to be back before the question, or nobody could see it. Yes then quits
        // without another try at saving.
        leave(false);
        _ask(
            UNSAVED, "quit anyway", [this] { quit_requested.emit(); }, Focus::CANCEL);
    });
}

// The answer holds its own endpoint, since it runs long after this call. It undoes the dimming and
// closes the page before the request goes out, so the page is fresh when it is next opened.
void PauseMenu::_join(const std::string& endpoint) {
    _ask("join another game?\n\nyour progression will be saved first. current players will be disconnected "
         "if you are hosting.",
         "save and join", [this, endpoint] {
             _set_behind_question(false);
             _join_page->close_page();
             join_game_requested.emit(endpoint);
         });
}

void PauseMenu::_close_join_page() {
    if (_turner.is_turning()) return;
    _join_page->close_page();
    _enter_root(false);
}

// ---- Questions

void PauseMenu::_ask(const char* question, const char* yes, PageTurner::Step answer, Focus focus) {
    if (_turner.is_turning() || !is_visible()) return;
    _confirmation->configure(question, yes, "cancel", focus);
    _answer = std::move(answer);
    if (!_join_page->is_visible()) return _leave_root([this] { _confirmation->transition_in(0); });
    _set_behind_question(true);
    _confirmation->transition_in(0);
}

// Dims the join page to 0.4 and makes it unusable as one step, so that it can't be worked while
// the question waits. Each call with true needs one with false later.
void PauseMenu::_set_behind_question(bool is_behind) {
    constexpr float OPACITY = 0.4f;
    _join_page->set_usable(!is_behind);
    _join_page->set_opacity(is_behind ? OPACITY : 1);
}

// Goes back to where the question was asked, which the join page's visibility tells once the
// question has left. That page never closed, so it only needs its opacity, its use and its focus
// back.
void PauseMenu::_close_confirmation() {
    if (_turner.is_turning()) return;
    _turner.leave(*_confirmation, 0, [this] {
        if (!_join_page->is_visible()) return _enter_root(false);
        _set_behind_question(false);
        _join_page->focus_content();
    });
}

// Also told to the join page when that is showing, as its own status is what the player looks at
// there.
void PauseMenu::report_network_error(const std::string& message) {
    _say(message);
    if (_join_page->is_visible()) _join_page->set_status(message);
    _bring_back_root();
}

void PauseMenu::report_reset_failure() {
    _say(RESET_FAILED);
    _bring_back_root();
}
