/*
 * Leads from a pulsing start prompt to the menu of bubbles, and from there to the settings, a
 * question or the join page. The current page decides who gets the input; it changes as soon as
 * the menu is left, but on the way back from settings or a question only when the menu has
 * arrived. Bubbles check the save again where it matters, then either ask, report in the line
 * below the menu, or emit a request that others carry out. Setup must follow on_ready, as it uses
 * the pages found there and starts the first wait.
 */
#include "game/ui/title/TitleScreen.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/drawing/Window.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/InputOrder.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/UIMotion.h"
#include "game/ui/UIReferencePresentation.h"

using UIReferencePresentation::REFERENCE_SIZE;

namespace {

constexpr float SAFE_MARGIN = 24; // past the window's edge, where the bubbles wait

// Moving the mouse doesn't count, nor does a key held down since before, which only sends repeats.
bool is_start_press(const InputEvent& event) {
    using Type = InputEvent::Type;
    return event.pressed && !event.repeated &&
           (event.type == Type::KEY || event.type == Type::CONTROLLER_BUTTON ||
            event.type == Type::MOUSE_BUTTON);
}

// Why a save can't be continued, and what helps.
std::string explain(const PlayerSaveInspection& save) {
    switch (save.status) {
    case PlayerSaveInspection::MALFORMED:
        return save.message +
               "\nput a backup of player_save.json into \"player\" in your data folder, or start a new game.";
    case PlayerSaveInspection::UNSUPPORTED_VERSION:
        return save.message + "\nupdate Kelpmoor to continue it.";
    case PlayerSaveInspection::IO_ERROR:
        return save.message + "\ncheck that its disk is connected and readable, then try again.";
    // Any other status has no advice to add, so the message stands alone.
    default:
        return save.message;
    }
}

} // namespace

void TitleScreen::on_ready() {
    _menu = &require<BubblePage>("MenuPage");
    _branding = &require<Control>("BrandingMotionRoot");
    // The places as laid out are noted before anything is moved; they are where the reveal ends
    // and what closing the join page restores.
    _branding_place = _branding->position();
    _bubble_area = &require<Control>("BubbleMotionRoot");
    _bubble_place = _bubble_area->position();
    _prompt = &require<Control>("StartPromptLabel");
    _feedback = &require<Label>("FeedbackLabel");
    _confirmation = &require<BubbleConfirmationPage>("ConfirmationPage");
    _join_page = &require<JoinGamePage>("JoinGamePage");
    _settings_panel = &require<SettingsPanel>("SettingsPanel");

    // Finds a bubble, connects its press and hands back its pointer. The handler may be a method
    // or a lambda, as the join bubble needs.
    const auto bubble = [this](const char* name, auto pressed) {
        auto& found = require<BubbleButton>(name);
        found.pressed.connect(this, pressed);
        return &found;
    };
    _continue_bubble = bubble("ContinueButton", &TitleScreen::_continue);
    _new_game_bubble = bubble("NewGameButton", &TitleScreen::_new_game);
    _settings_bubble = bubble("SettingsButton", &TitleScreen::_open_settings);
    _delete_bubble = bubble("DeleteSaveButton", &TitleScreen::_delete_save);
    _quit_bubble = bubble("QuitButton", &TitleScreen::_quit);
    BubbleButton* join_bubble = bubble("JoinGameButton", [this] {
        if (_may_act()) open_join_game_page();
    });
    require<BubbleCluster>("BubbleField")
        .configure({_continue_bubble, _new_game_bubble, join_bubble, _settings_bubble, _delete_bubble,
                    _quit_bubble});
    // Each of these can change whether Continue counts as chosen, so each has the line below
    // worked out again.
    for (Signal<>* news : {&_continue_bubble->pointer_entered, &_continue_bubble->pointer_left,
                           &_continue_bubble->focus_entered, &_continue_bubble->focus_left})
        news->connect(this, &TitleScreen::_show_statistics);
    // The background is looked up when a page turns, not here, because the collaborators only
    // arrive with setup.
    _turner.setup(*this, {_menu, _confirmation},
                  [this] { _with.background->emit_navigation_bubble_flurry(); });
    // Presses during a transition or a running request are dropped, so one question isn't answered
    // twice.
    _confirmation->confirmed.connect(this, [this] {
        if (!_is_moving() && !_is_acting) _answer();
    });
    _confirmation->cancelled.connect(this, &TitleScreen::_close_confirmation);
    _join_page->join_requested.connect(
        this, [this](const std::string& endpoint) { join_game_requested.emit(endpoint); });
    _join_page->back_requested.connect(this, &TitleScreen::_close_join_game_page);
    _settings_panel->navigation_transition_started.connect(
        this, [this] { _with.background->emit_navigation_bubble_flurry(); });
    // The menu's return is handed to the turner as the step to follow, with the focus meant for
    // the bubble that opened the settings.
    _settings_panel->closing.connect(
        this, [this] { _turner.follow([this] { _return_to_menu(*_settings_bubble); }); });
    visibility_changed.connect(this, &TitleScreen::_on_visibility_changed);

    // Without the file the label shows a bare "v"; trimming drops a line break at the file's end.
    const std::string version = instance().content().read("main/version.txt").value_or("");
    require<Label>("PlaytestLabel").set_text("v" + Text::trim(version));
}

void TitleScreen::setup(const Collaborators& collaborators) {
    _with = collaborators;
    _join_page->setup(
        {.session = _with.session, .saved_servers = _with.saved_servers, .server_trust = _with.server_trust});
    set_first_input_enabled(true, InputOrder::SCREEN);
    reopen();
}

void TitleScreen::reopen() {
    // Everything is put in its waiting state before the screen is shown, so no earlier page
    // flashes up.
    _await_start();
    look_for_save();
    set_visible(true);
}

void TitleScreen::_on_visibility_changed() {
    const bool is_seen = is_visible_in_tree();
    set_frame_enabled(is_seen);
    // Visibility may change before setup has brought a background.
    if (_with.background) _with.background->set_active(is_seen);
    if (!is_seen) _await_start(); // and begins anew when it is seen again
}

// ---- Before the first key

void TitleScreen::_close_all_pages() {
    // A reveal left running would go on moving things and make the menu usable at its end,
    // whatever page had taken its place.
    for (Animation* running : {&_reveal, &_branding->motion, &_feedback->motion}) running->stop();
    _turner.stop();
    _settings_panel->close_panel(true);
    _join_page->close_page();
}

void TitleScreen::_await_start() {
    _close_all_pages();
    _page = Page::START_PROMPT;
    _pulse = 0;
    _is_reporting = false;
    _prompt->set_visible(true);
    _prompt->set_opacity(1);
    _feedback->set_opacity(0);
    // The menu is already shown but waits below the edge, and it can't be used until the reveal
    // has finished.
    _menu->show_page();
    _menu->set_usable(false);
    _wait_out_of_sight();
}

void TitleScreen::_wait_out_of_sight() {
    // A start press is swallowed until two frames have passed. A resize during the prompt begins
    // the count again, since the places are set anew.
    _frames_to_settle = 2;
    _branding->set_position(require<Control>("IntroBrandingAnchor").position());
    // The stage is centred, so half of the extra height lies below it. On a screen 80 units taller
    // than the reference, the bubbles wait 40 + 24 = 64 units below the stage.
    const float below_stage = std::max(size().y - REFERENCE_SIZE.y, 0.0f) / 2;
    _bubble_area->set_position({_bubble_place.x, REFERENCE_SIZE.y + below_stage + SAFE_MARGIN});
}

void TitleScreen::on_resized() {
    if (_menu && _page == Page::START_PROMPT) _wait_out_of_sight();
}

void TitleScreen::_reveal_menu() {
    constexpr double PROMPT_FADE = 0.55, BUBBLE_TRAVEL = 2.4, BRANDING_DELAY = 0.35, BRANDING_TRAVEL = 2;
    // The page is the menu from here on, though its bubbles are still travelling and unusable.
    _page = Page::MENU;
    _with.session->prepare_host();
    _branding->motion = _branding->animate();
    _branding->motion.wait(BRANDING_DELAY)
        .change(*_branding, &Control::position, &Control::set_position, _branding_place, BRANDING_TRAVEL,
                Curve::QUADRATIC_IN_OUT);
    // The prompt fades while the bubbles rise. The bubbles take longest, 2.4 seconds against 0.35
    // + 2 for the branding, so the menu opens once all have arrived.
    _reveal = animate();
    _reveal.change(*_prompt, &Control::opacity, &Control::set_opacity, 0.0f, PROMPT_FADE, Curve::CUBIC_IN_OUT)
        .also()
        .change(*_bubble_area, &Control::position, &Control::set_position, _bubble_place, BUBBLE_TRAVEL,
                Curve::SINE_IN_OUT)
        .finished([this] {
            _prompt->set_visible(false);
            _feedback->set_opacity(0);
            _menu->set_usable(true);
            // A missing save is no trouble worth a message; only a file that is there and can't be
            // continued is explained.
            if (_inspection.has_primary_file && !_inspection.can_continue()) _report(explain(_inspection));
        });
}

void TitleScreen::on_frame(double seconds) {
    constexpr double PULSE_SECONDS = 3;
    constexpr float PULSE_MIN_SCALE = 0.985f, PULSE_MAX_SCALE = 1.015f;
    if (_page != Page::START_PROMPT) return;
    if (_frames_to_settle > 0) --_frames_to_settle;
    // Wrapping at a full period leaves no jump, as the cosine has the same value at both ends.
    _pulse = std::fmod(_pulse + seconds, PULSE_SECONDS);
    // The weight runs from 0 to 1 at 1.5 seconds and back to 0 at 3, so the scale swings between
    // 0.985 and 1.015.
    const double weight = (1 - std::cos(2 * PI * _pulse / PULSE_SECONDS)) / 2;
    _prompt->set_scale(Vec2(glm::mix(PULSE_MIN_SCALE, PULSE_MAX_SCALE, float(weight))));
}

// ---- Input, before the bubbles have it

void TitleScreen::on_first_input(InputEvent& event) {
    // While a controller button is being mapped, each press belongs to the settings, even one that
    // would mean back.
    if (!is_visible_in_tree() || _settings_panel->is_controller_mapping_capturing()) return;
    if (_page == Page::JOIN_GAME) {
        // Only the cancel press is taken; the rest goes on to the page, which has its own fields
        // and buttons.
        event.handled = event.presses("ui_cancel");
        if (event.handled) _close_join_game_page();
    } else if (_is_moving()) {
        // Nothing gets through during a transition, so a quick second press can't reach a page
        // that is coming or going.
        event.handled = true;
    } else if (_page == Page::START_PROMPT) {
        if (!is_start_press(event)) return;
        // Taken even while the screen still settles, or the press would travel on to whatever lies
        // beneath.
        event.handled = true;
        if (_frames_to_settle == 0) _reveal_menu();
    } else if (_page == Page::MENU) {
        // The order matters: what is left after this branch is the settings or a question, and
        // there only going back is handled here.
        _lead_focus(event);
    } else if (event.presses("ui_cancel")) {
        event.handled = true;
        _page == Page::SETTINGS ? _settings_panel->handle_back() : _close_confirmation();
    }
}

// The first arrow or button finds a bubble, and the pointer needs none.
void TitleScreen::_lead_focus(InputEvent& event) {
    const Control* focused = interface().focused();
    const bool has_focus = focused && focused->is_inside(*this);
    if (event.type == InputEvent::Type::MOUSE_MOTION) {
        // The pointer takes over from the keys, so that no bubble stays marked as focused while
        // another is hovered.
        if (has_focus) interface().set_focused(nullptr);
        return _show_statistics();
    }
    // Down, right and accept lead to the first bubble, up and left to Quit, as if entering the
    // menu from either end.
    const bool forward = event.presses("ui_down") || event.presses("ui_right") || event.presses("ui_accept");
    if (has_focus || (!forward && !event.presses("ui_up") && !event.presses("ui_left"))) return;
    // This press only finds the bubble. Were it passed on, an accept would press the bubble it had
    // just focused.
    event.handled = true;
    (forward ? _first_bubble() : *_quit_bubble).grab_focus();
}

// Continue, or New Game when there is nothing to continue, since a disabled bubble is no place for
// the focus.
BubbleButton& TitleScreen::_first_bubble() const {
    return _continue_bubble->is_disabled() ? *_new_game_bubble : *_continue_bubble;
}

// ---- What the bubbles do

void TitleScreen::look_for_save() {
    // The result is kept: the reveal, the statistics and the delete bubble go by it until the next
    // look.
    _inspection = _with.saves->inspect_save();
    _continue_bubble->set_disabled(!_inspection.can_continue());
    _delete_bubble->set_disabled(!_inspection.can_delete());
    _show_statistics();
}

// Whoever is asked answers inside the call, also that it failed.
void TitleScreen::_request(Signal<>& requested) {
    // Cleared before the signal goes out, so that a failure reported from inside the call stays on
    // the line.
    _is_reporting = false;
    _fade_feedback(0);
    // Answers and cancels of a question are ignored for as long as the listeners are at work.
    _is_acting = true;
    requested.emit();
    _is_acting = false;
}

void TitleScreen::_continue() {
    if (!_may_act()) return;
    look_for_save(); // what lay there may have gone meanwhile
    // If the save is gone, its bubble has just been disabled and the reason is shown instead.
    _inspection.can_continue() ? _request(continue_game_requested) : _report(explain(_inspection));
}

void TitleScreen::_quit() {
    if (!_may_act()) return;
    // A slow disk may still be about to refuse what the last game brought. Until then the window goes.
    const auto leave = [window = instance().window()](bool is_leaving) {
        if (window) window->set_leaving(is_leaving);
    };
    // A write done within 0.2 seconds stops this timer first, and the window shows no sign of
    // leaving.
    Animation leaving = after(0.2, [=] { leave(true); });
    _with.saves->after_writing([=, this]() mutable {
        leaving.stop();
        look_for_save(); // what found no room on the disk may do so now
        // Nothing unsaved is left, so no question is needed. Otherwise the window comes back and
        // the player decides, with the focus on cancel so that a hasty press loses nothing.
        if (!_with.saves->is_dirty()) return _request(quit_requested);
        leave(false);
        _ask(
            PauseMenu::UNSAVED, "quit anyway", [this] { _request(quit_requested); },
            BubbleConfirmationPage::InitialFocus::CANCEL);
    });
}

void TitleScreen::_new_game() {
    if (!_may_act()) return;
    look_for_save(); // another device may have brought a save meanwhile
    switch (_inspection.status) {
    // Nothing would be overwritten, so the game starts without a question.
    case PlayerSaveInspection::MISSING:
        return _request(new_game_requested);
    case PlayerSaveInspection::UNSUPPORTED_VERSION:
    case PlayerSaveInspection::IO_ERROR:
        return _report(explain(_inspection)); // it may be worth something; its player must delete it
    // This includes a malformed save, for which a new game is one of the ways out that its
    // explanation offers.
    default:
        _ask("start a new game? existing progression will be deleted.", "start\nnew game",
             [this] { _begin_anew(); });
    }
}

void TitleScreen::_begin_anew() {
    // The question goes at once, without a transition, because a successful request may take the
    // whole screen away.
    _confirmation->hide_page();
    _request(new_game_requested);
    if (is_visible()) _return_to_menu(_first_bubble()); // it failed, or waits
}

void TitleScreen::_delete_save() {
    if (!_may_act() || !_inspection.can_delete()) return;
    _ask("delete your saved progression? this cannot be undone.", "delete", [this] {
        // The new game is initialized only if the deletion worked, and a failure of either gives
        // the same message.
        if (!_with.saves->delete_progression_save() || !_with.saves->initialize_new_game())
            _report(PauseMenu::RESET_FAILED);
        // Looked up before the menu returns, so that it comes back with the right bubbles disabled
        // and the focus goes to one that works.
        look_for_save();
        _close_confirmation();
    });
}

// ---- Other pages in place of the menu

void TitleScreen::open_join_game_page(const std::string& endpoint) {
    // This may be called from any page, even during the prompt or the reveal, so whatever is
    // running is ended first.
    _close_all_pages();
    _page = Page::JOIN_GAME;
    _is_reporting = false;
    _feedback->set_opacity(0);
    _prompt->set_visible(false);
    _join_page->open_page(endpoint);
}

// A connection that is being made goes on.
void TitleScreen::_close_join_game_page() {
    _join_page->close_page();
    _page = Page::MENU;
    // If the join page was opened from the prompt, the reveal never ran or was cut short, and both
    // would still be out of place.
    _branding->set_position(_branding_place);
    _bubble_area->set_position(_bubble_place);
    _menu->show_page();
    _first_bubble().grab_focus();
}

void TitleScreen::_open_settings() {
    if (!_may_act()) return;
    _leave_menu_for(Page::SETTINGS);
    // The panel opens as the step after the menu's departure, so the two aren't on the screen
    // together.
    _turner.follow([this] {
        _settings_panel->open_panel(_with.settings, SettingsPanel::PresentationMode::TITLE_EMBEDDED);
    });
}

void TitleScreen::_ask(const char* question, const char* yes, PageTurner::Step answer,
                       BubbleConfirmationPage::InitialFocus focus) {
    _confirmation->configure(question, yes, "cancel", focus);
    // Kept until the question is confirmed; cancelling leaves it unused, and the next question
    // replaces it.
    _answer = std::move(answer);
    _leave_menu_for(Page::CONFIRMATION, [this] { _confirmation->transition_in(); });
}

void TitleScreen::_close_confirmation() {
    // A second cancel during the transition would otherwise start another departure.
    if (!_is_moving() && !_is_acting)
        _turner.leave(*_confirmation, {}, [this] { _return_to_menu(_first_bubble()); });
}

void TitleScreen::_leave_menu_for(Page page, PageTurner::Step gone) {
    _page = page;
    // Remembered now, because the player may switch between keys and pointer on the other page.
    _was_led_by_keys = interface().is_led_by_keys();
    _is_reporting = false;
    _fade_feedback(0);
    _turner.leave(*_menu, {}, std::move(gone));
}

void TitleScreen::_return_to_menu(BubbleButton& focused) {
    // The caller's bubble is focused only after the menu has arrived, and only for a player who
    // left it by keys; a pointer needs no focus.
    _menu->transition_in({}, [this, &focused] {
        _page = Page::MENU;
        if (_was_led_by_keys) focused.grab_focus();
        // Reporting again also restarts the reading time, which would otherwise have partly run
        // out behind the bubbles.
        if (_is_reporting) _report(_feedback->text()); // until now the bubbles passed before it
        _show_statistics();
    });
}

// ---- The line below the menu

void TitleScreen::report_network_error(const ConnectionFailure& failure) {
    // The join page always learns of the failure, but the line below the menu is used only when
    // that page isn't the one on show.
    _join_page->set_status(failure);
    if (_page != Page::JOIN_GAME) _report(failure.message);
}

void TitleScreen::_report(const std::string& message) {
    // Before a passing pointer takes it away.
    const double reading_seconds = std::max(3.0, double(message.size()) * 0.06);
    _is_reporting = true;
    _reading = animate().wait(reading_seconds);
    // A fade still running would pull the opacity away from the 1 set below.
    _feedback->motion.stop();
    _write_feedback(message);
    _feedback->set_opacity(1);
}

// What Continue would bring back, while somebody is about to press it.
void TitleScreen::_show_statistics() {
    // A message gives way only once its reading time is over; until then hovering changes nothing.
    _is_reporting &= _reading.is_running();
    if (_is_reporting) return;
    // Focus alone isn't enough, since a bubble may keep it while the player is using the pointer.
    const bool is_chosen =
        _continue_bubble->is_hovered() || (_continue_bubble->has_focus() && interface().is_led_by_keys());
    // The old text stays in place while it fades, so the line doesn't go blank at once.
    if (!_may_act() || !is_chosen || !_inspection.can_continue()) return _fade_feedback(0);
    _write_feedback(format("%d fish • $%d • %d discovered", _inspection.catch_count,
                           _inspection.wallet_balance, _inspection.discovered_species_count));
    _fade_feedback(1);
}

void TitleScreen::_write_feedback(const std::string& text) {
    const bool has_advice = text.find('\n') != text.npos; // on what to do, which takes more room
    _feedback->set_font_size(has_advice ? 18 : 20);
    _feedback->set_text(text);
}

void TitleScreen::_fade_feedback(float opacity) {
    constexpr double SECONDS = 0.55;
    // Stopped before the comparison, so a fade under way is caught where it is and the new one
    // starts from there. If the opacity is already right, nothing is animated.
    _feedback->motion.stop();
    if (_feedback->opacity() == opacity) return;
    _feedback->motion = _feedback->animate();
    _feedback->motion.change(*_feedback, &Control::opacity, &Control::set_opacity, opacity, SECONDS,
                             Curve::CUBIC_IN_OUT);
}
