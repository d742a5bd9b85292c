#include "game/ui/pause/PauseMenu.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/UIMotion.h"

namespace {

constexpr const char* SAVE_FAILED = "save failed. previous save was preserved.";
constexpr double VISIBILITY_FADE_DURATION = 0.55; // of a question that was answered with yes

} // namespace

struct PauseMenu::Question {
    ConfirmationAction action;
    const char *title, *message, *confirm;
    bool is_dangerous;
};

const PauseMenu::Question PauseMenu::QUESTIONS[] = {
    {ConfirmationAction::RETURN_TO_TITLE, "return to title", "unsaved progress will be saved first.",
     "save and return", false},
    {ConfirmationAction::RESET_PROGRESS, "reset all progression?",
     "this permanently deletes your fish, discoveries, favorites, and wallet balance.\n\nyour settings will "
     "be preserved.",
     "delete all progress", true},
    {ConfirmationAction::QUIT_ANYWAY, "save failed",
     "some progress or settings could not be saved. quit anyway?", "quit anyway", true},
    {ConfirmationAction::JOIN_ANOTHER, "join another game?",
     "your progression will be saved first. current players will be disconnected if you are hosting.",
     "save and join", false}};

PauseMenu::PauseMenu() : GameScreen("game_menu") { set_visible(false); }

void PauseMenu::on_ready() {
    _root = &require<SettingsBubblePage>("RootPage");
    _settings_panel = &require<SettingsPanel>("SettingsPanel");
    _join_page = &require<JoinGamePage>("JoinGamePage");
    _confirmation = &require<BubbleConfirmationPage>("ConfirmationPage");
    _flurry = &require<BubbleTransitionFlurry>("TransitionBubbleLayer");
    when_pressed("ResumeButton", [this] { resume(); });
    when_pressed("SaveButton", [this] { _save_now(); });
    when_pressed("SettingsButton", [this] { _open_settings(); });
    when_pressed("JoinGameButton", [this] { _open_join_page(); });
    when_pressed("ReturnToTitleButton", [this] { _open_confirmation(ConfirmationAction::RETURN_TO_TITLE); });
    when_pressed("ResetProgressButton", [this] { _open_confirmation(ConfirmationAction::RESET_PROGRESS); });
    when_pressed("QuitButton", [this] { _request_quit(); });
    _confirmation->confirmed.connect(this, &PauseMenu::_accept_confirmation);
    _confirmation->cancelled.connect(this, &PauseMenu::_close_confirmation);

    _settings_panel->navigation_transition_started.connect(this, [this] { _flurry->emit_flurry(); });
    _settings_panel->closing.connect(this, [this] {
        _overlap = after(UIMotion::BUBBLE_TRANSITION_OVERLAP_DELAY, [this] { _enter_root(false); });
    });
    _settings_panel->applied.connect(this, [this] { _say("settings saved."); });
    _join_page->back_requested.connect(this, &PauseMenu::_close_join_page);
    _join_page->join_requested.connect(this, [this](const std::string& endpoint) {
        if (_is_moving()) return;
        _pending_join_endpoint = endpoint;
        _open_confirmation(ConfirmationAction::JOIN_ANOTHER);
    });
}

void PauseMenu::setup(const Collaborators& collaborators) {
    _with = collaborators;
    setup_game(*_with.player, *_with.fishing_spot);
    _join_page->setup({.session = _with.session,
                       .saved_servers = _with.saved_servers,
                       .server_trust = _with.server_trust,
                       .gameplay_context = true});
    _with.fishing_spot->bite_activated.connect(this, &PauseMenu::close_menu);
}

void PauseMenu::_say(const std::string& message) { require<Label>("FeedbackLabel").set_text(message); }

// ---- Opening and closing

void PauseMenu::open_menu() {
    if (is_visible() || !_with.player) return;
    take_over();
    _say("");
    set_visible(true);
    _enter_root(true);
    menu_visibility_changed.emit(true);
}

void PauseMenu::resume() {
    const bool is_asking = _confirmation_action != ConfirmationAction::NONE;
    if (is_visible() && !_is_moving() && !is_asking && !_settings_panel->is_visible())
        _leave_root([this] { close_menu(); });
}

void PauseMenu::close_menu() {
    if (!is_visible()) return;
    _overlap.stop();
    _settings_panel->close_panel(true);
    _join_page->close_page();
    _set_behind_question(false);
    _root->hide_page();
    _confirmation->hide_page();
    _confirmation_action = ConfirmationAction::NONE;
    _flurry->clear_flurries();
    let_go();
    set_visible(false);
    menu_visibility_changed.emit(false);
}

bool PauseMenu::consume_escape() {
    if (!is_visible()) return false;
    if (_is_moving()) return true;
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

bool PauseMenu::_is_moving() const { return _root->is_transitioning() || _confirmation->is_transitioning(); }

void PauseMenu::_enter_root(bool with_flurry) {
    if (_root->is_transitioning()) return;
    if (with_flurry) _flurry->emit_flurry();
    _root->transition_in(true);
}

void PauseMenu::_leave_root(std::function<void()> next) {
    if (_root->is_transitioning() || !_root->is_visible()) return;
    _say("");
    _flurry->emit_flurry();
    _root->transition_out();
    _overlap = after(UIMotion::BUBBLE_TRANSITION_OVERLAP_DELAY, std::move(next));
}

void PauseMenu::_bring_back_root() {
    if (is_visible() && !_root->is_visible() && !_settings_panel->is_visible() &&
        !_confirmation->is_visible())
        _enter_root(true);
}

// ---- What the bubbles do

void PauseMenu::_save_now() {
    if (!_is_moving()) _say(_with.saves->save_now() ? "game saved." : SAVE_FAILED);
}

void PauseMenu::_open_settings() {
    if (_is_moving() || _confirmation_action != ConfirmationAction::NONE) return;
    _leave_root([this] {
        _settings_panel->open_panel(_with.settings, SettingsPanel::PresentationMode::GAMEPLAY_MODAL, true);
    });
}

void PauseMenu::_open_join_page() {
    if (_is_moving() || _confirmation_action != ConfirmationAction::NONE) return;
    _leave_root([this] { _join_page->open_page(); });
}

void PauseMenu::_close_join_page() {
    if (_is_moving()) return;
    _join_page->close_page();
    _enter_root(false);
}

void PauseMenu::_request_quit() {
    if (_is_moving()) return;
    const bool settings_saved = _with.settings->save_if_dirty(), game_saved = _with.saves->save_if_dirty();
    if (settings_saved && game_saved) return quit_requested.emit();
    _open_confirmation(ConfirmationAction::QUIT_ANYWAY);
}

// ---- Questions

void PauseMenu::_open_confirmation(ConfirmationAction action) {
    if (_is_moving()) return;
    using Focus = BubbleConfirmationPage::InitialFocus;
    const Question& question = *std::ranges::find(QUESTIONS, action, &Question::action);
    _confirmation_action = action;
    _confirmation->configure(format("%s\n\n%s", question.title, question.message), question.confirm, "cancel",
                             question.is_dangerous ? Focus::CANCEL : Focus::CONFIRM);
    if (!_join_page->is_visible()) return _leave_root([this] { _confirmation->transition_in(0); });
    _set_behind_question(true);
    _confirmation->transition_in(0);
}

void PauseMenu::_set_behind_question(bool is_behind) {
    constexpr float OPACITY = 0.4f;
    _join_page->set_usable(!is_behind);
    _join_page->set_opacity(is_behind ? OPACITY : 1);
}

void PauseMenu::_close_confirmation() {
    if (_is_moving()) return;
    _confirmation_action = ConfirmationAction::NONE;
    _flurry->emit_flurry();
    _confirmation->transition_out(0, [this] {
        if (!_join_page->is_visible()) return _enter_root(false);
        _set_behind_question(false);
        _join_page->set_status("Connection cancelled.");
        _join_page->focus_content();
    });
}

void PauseMenu::_accept_confirmation() {
    if (_is_moving()) return;
    const ConfirmationAction action = std::exchange(_confirmation_action, ConfirmationAction::NONE);
    _confirmation->transition_out(VISIBILITY_FADE_DURATION, [this, action] { _act(action); });
}

void PauseMenu::_act(ConfirmationAction action) {
    switch (action) {
    case ConfirmationAction::RETURN_TO_TITLE:
        if (_with.saves->save_now()) return return_to_title_requested.emit();
        _say(SAVE_FAILED);
        return _enter_root(true);
    case ConfirmationAction::RESET_PROGRESS:
        return reset_progress_requested.emit();
    case ConfirmationAction::QUIT_ANYWAY:
        return quit_requested.emit();
    case ConfirmationAction::JOIN_ANOTHER:
        _set_behind_question(false);
        _join_page->close_page();
        return join_game_requested.emit(_pending_join_endpoint);
    case ConfirmationAction::NONE:
        return;
    }
}

void PauseMenu::report_network_error(const std::string& message) {
    _say(message);
    if (_join_page->is_visible()) _join_page->set_status(message);
    _bring_back_root();
}

void PauseMenu::report_reset_failure() {
    _say("reset failed. your progression was preserved.");
    _bring_back_root();
}
