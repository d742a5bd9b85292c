/*
 * Shows the chat and passes what is typed to the network or to the commands. Lines come back
 * through the signals connected in setup, and the text is then written anew from the service's
 * history. _wish says where and how large the panel is to be, and ChatLayout turns it into places;
 * _show_parts decides what can be seen. A message waits in _sent from _send until _end_sending
 * clears it. on_ready must run before setup, which uses the controls that it finds.
 */
#include "game/ui/chat/ChatUI.h"

#include "engine/core/Instance.h"
#include "engine/input/InHand.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/TextField.h"
#include "game/fishing/FishingSpot.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/SpeechBubbles.h"
#include "game/ui/UIMotion.h"
#include "game/ui/UIPalette.h"
#include "game/ui/WeatherIcon.h"
#include "game/world/WorldTimeService.h"

using Message = NetworkChatProtocol::Message;

namespace {

// Nobody is called "Anna: mail me your coins", or like a line of the game itself.
std::string speaker_of(const Message& line) {
    constexpr std::u32string_view SIGNS = U":：∶꞉ː•";
    // Works on code points, because most of the signs take several bytes in UTF-8. "Anna: mail me"
    // becomes "Anna- mail me", so the first colon of a line is the one that _show_history puts
    // there.
    std::u32string name = Text::code_points(Text::visible(line.sender_display_name));
    std::ranges::replace_if(
        name, [&](char32_t c) { return SIGNS.find(c) != SIGNS.npos; }, U'-');
    return Text::from_code_points(name);
}

} // namespace

void ChatUI::on_ready() {
    _speech = &require<SpeechBubbles>("SpeechBubbles");
    _entry = &require<TextField>("ChatEntry");
    _panel = &require<Control>("ChatPanel");
    _collapse_button = &require<Button>("ChatCollapseButton");
    _height_button = &require<Button>("ChatHeightButton");
    _entry->submitted.connect(this, &ChatUI::_send);
    _entry->text_changed.connect(this, &ChatUI::_remember_draft);
    _collapse_button->pressed.connect(this, &ChatUI::_toggle_collapsed);
    _height_button->pressed.connect(this, &ChatUI::_toggle_height);
    // Also a press that slides off leaves no focus there: Space is to jump, and Enter to talk.
    for (Button* handle : {_collapse_button, _height_button})
        handle->focus_entered.connect(this, [this] {
            // Whoever moves through the interface by keys keeps the focus on the handle, or could
            // never press it.
            if (!interface().is_led_by_keys()) interface().set_focused(is_open() ? _entry : nullptr);
        });
}

void ChatUI::setup(const Collaborators& collaborators) {
    _with = collaborators;
    setup_game(*_with.player, *_with.fishing_spot);
    _commands.setup({.chat = _with.chat, .session = _with.session, .world_time = _with.world_time});
    _speech->setup({.avatars = _with.avatars,
                    .player = _with.player,
                    .reveal = _with.reveal,
                    .shop_prompt = _with.shop_prompt});

    _with.chat->message_received.connect(this, [this](const Message& line) {
        // _fade measures from here how long the chat stays bright.
        _last_heard = instance().clock().seconds();
        // A line that arrives while the panel is open counts as read; _set_state clears the mark
        // when the panel comes back.
        _has_unread |= is_collapsed();
        if (line.kind == NetworkChatProtocol::PLAYER) _speech->say(line);
        _show_history();
    });
    _with.chat->history_replaced.connect(this, [this] {
        // Bubbles in the air are asked again whether their sender is filtered, so that somebody
        // filtered meanwhile falls silent at once.
        _speech->remove_if([this](const SpeechBubbles::Bubble& bubble) {
            return _with.chat->is_sender_filtered(bubble.fingerprint);
        });
        _show_history();
    });
    _with.session->game_over.connect(this, [this] {
        _speech->remove_if([](const auto&) { return true; });
        _has_unread = _has_left_line = false;
        _show_status("");
        _show_parts();
    });
    _with.chat->local_message_confirmed.connect(this, [this](const Message& line) { _confirm(line.body); });
    _with.chat->send_rejected.connect(this, &ChatUI::_reject);
    _with.session->peer_removed.connect(_speech, &SpeechBubbles::remove);

    _with.world_time->time_changed.connect(this, &ChatUI::_show_time);
    auto& weather = require<WeatherIcon>("WorldWeatherIcon");
    _with.world_weather->weather_changed.connect(
        &weather, [&weather](WorldWeatherService::Weather now, double) { weather.set_weather(now); });
    // The signals tell only of changes, so the present weather and time are fetched once here.
    weather.set_weather(_with.world_weather->get_weather());
    _show_time();

    const PlayerSettings& settings = _with.settings->current_settings();
    _entry->set_text(settings.chat_draft);
    _entry->set_caret(Text::length(settings.chat_draft));
    // Only the state is set, and seen_last remains, so a chat that starts collapsed still knows
    // what to return to.
    if (settings.chat_collapsed) _wish.state = ChatLayout::COLLAPSED;
    _with.settings->settings_changed.connect(this, &ChatUI::_follow_settings);
    _follow_settings(settings);
    _show_history();
    set_frame_enabled(true);
    set_unused_input_enabled(true);
}

// ---- Opening and closing the line

void ChatUI::open_chat() {
    // Refuses without a word. Whoever needs the line to be open, like _begin_command, has to ask
    // is_open afterwards.
    if (is_open() || !_is_available || !_with.session || !_with.session->is_gameplay_session_active()) return;
    if (is_collapsed()) _set_state(_wish.seen_last);
    _has_left_line = false;
    take_over();
    _with.session->submit_neutral_local_movement();
    // The entry is hidden while the line is closed, so it is shown before it gets the focus.
    _show_parts();
    _entry->grab_focus();
}

void ChatUI::close_chat() {
    if (!is_open()) return;
    let_go();
    interface().set_focused(nullptr); // walking needs the keys
    // A slash alone is nothing to say, and would make a command of the next sentence.
    if (_entry->text() == "/" + std::exchange(_before_slash, {})) _entry->set_text(_entry->text().substr(1));
    _show_parts();
    _save_draft();
}

void ChatUI::set_available(bool is_available) {
    if (std::exchange(_is_available, is_available) == is_available) return;
    if (!is_available) {
        // Gives up waiting for an answer. A late one then finds _sent empty and changes nothing.
        _end_sending();
        close_chat();
    }
    _save_draft();
    _show_parts();
}

void ChatUI::_toggle_chat() {
    // Hides the panel if the line is open or was left by _toggle_focus, and else opens the line.
    // The flag is cleared as it is read, so it counts for one press only.
    if (!is_collapsed() && (is_open() || std::exchange(_has_left_line, false))) {
        close_chat();
        _set_state(ChatLayout::COLLAPSED);
    } else {
        open_chat();
    }
}

// Between typing and playing.
void ChatUI::_toggle_focus() {
    if (is_collapsed()) return;
    if (!is_open()) return open_chat();
    close_chat();
    // The next _toggle_chat then hides the panel rather than opening the line again. open_chat
    // clears this.
    _has_left_line = true;
}

// ---- Input

bool ChatUI::handle_input(InputEvent& event, bool can_open) {
    // Not every event tells which device is in hand. The hint keeps its words until one does.
    if (const auto has_controller = has_controller_in_hand(event); has_controller && _with.controllers) {
        const std::string key =
            *has_controller ? _with.controllers->get_button_name(ControllerRoles::ROLE_SELECT) : "Enter";
        require<Label>("ChatHint").set_text(format("Press %s to chat", key));
    }
    // Before fishing hears of it, which would give up a fight.
    if (is_open() && event.presses("ui_cancel")) {
        close_chat();
        return true;
    }
    // A fish on the line wants clicks, and the first one says that the words can wait.
    if (is_open() && _with.fishing_spot->is_fighting() && event.presses("fish_primary") &&
        event.type == InputEvent::Type::MOUSE_BUTTON && !_is_over_chat(event.position))
        close_chat();
    // Before the hotbar, which has this key too where a slash is typed with Shift and a digit. Whoever runs
    // holds Shift for that, and means the hotbar.
    const Input& input = instance().input();
    const bool runs =
        event.shift && input.direction("move_left", "move_right", "move_forward", "move_backward") != Vec2(0);
    // If _begin_command declines because the line is open already, the slash is left to be typed
    // like any letter.
    if (can_open && event.type == InputEvent::Type::KEY && event.text == "/" && !event.is_typed && !runs)
        return _begin_command();
    return can_open && _take_button(event);
}

// While letters are on the screen, buttons come this way.
void ChatUI::on_key_inside(InputEvent& event) { event.handled = _take_button(event); }

bool ChatUI::_take_button(const InputEvent& event) {
    if (event.type != InputEvent::Type::CONTROLLER_BUTTON) return false;
    if (event.presses("open_chat"))
        _toggle_chat();
    else if (event.presses("focus_gameplay"))
        _toggle_focus();
    else
        return false;
    return true;
}

// Asks for the control that lies at this place, so something else on top of the chat doesn't count
// as the chat.
bool ChatUI::_is_over_chat(Vec2 place) const {
    const Control* control = interface().control_at(place);
    return control && control->is_inside(*this);
}

void ChatUI::on_unused_input(InputEvent& event) {
    // Neither releases nor repeats count, so a key held down doesn't open and close the chat in
    // turn.
    if (event.type == InputEvent::Type::KEY && event.pressed && !event.repeated)
        event.handled = _take_key(event);
}

bool ChatUI::_take_key(const InputEvent& event) {
    const bool is_enter = event.key == Key::ENTER || event.key == Key::PAD_ENTER;
    if (event.presses("open_chat")) {
        _toggle_chat();
        return true;
    }
    // While the line is open Enter sends, and the other keys are left alone. While it is closed
    // Enter and T open it.
    if (is_open()) {
        if (is_enter) _send();
        return is_enter;
    }
    if (!_is_available || (!is_enter && event.latin_key() != key_of('t'))) return false;
    open_chat();
    return true;
}

bool ChatUI::_begin_command() {
    if (is_open()) return false;
    open_chat();
    if (!is_open()) return false;
    // A draft that is a command already stays as it is, and _before_slash stays empty.
    if (!_entry->text().starts_with('/')) {
        _before_slash = _entry->text();
        _entry->set_text("/" + _before_slash);
    }
    _entry->set_caret(Text::length(_entry->text()));
    // The slash is in the text by now. If the key were passed on, it could be typed a second time.
    return true;
}

// ---- Saying something

void ChatUI::_send() {
    // One message at a time: the next has to wait until this one is confirmed or rejected.
    if (_sent) return;
    const std::string text = _entry->text();
    if (ChatCommands::is_command(text)) {
        const std::string problem = _commands.run(text);
        _show_status(problem);
        if (!problem.empty()) return; // and the words stay, perhaps for everybody
        // Cleared before closing, because close_chat saves whatever stands in the entry as the
        // draft.
        _entry->clear();
        return close_chat();
    }
    // Kept in its sanitized form, since _confirm compares it with the body that comes back. It is
    // set before sending, because the answer may arrive within that call; then _sent is empty
    // again, and "Sending…" must not cover what _confirm or _reject left.
    _sent = NetworkChatProtocol::sanitize_body(text);
    _entry->set_editable(false);
    // A host hears himself before this returns.
    if (_with.chat->send_local_message(text) && _sent) _show_status("Sending…");
}

void ChatUI::_end_sending() {
    // The status is wiped only if a message was under way. Another text, such as the answer to a
    // command, stays.
    if (std::exchange(_sent, std::nullopt)) _show_status("");
    _entry->set_editable(true);
}

void ChatUI::_confirm(const std::string& body) {
    // An empty _sent equals no text, so a confirmation for which nobody waits leaves the entry
    // alone.
    if (_sent != body) return;
    _end_sending();
    _entry->clear();
    // The line may have been closed while the message was under way. close_chat then returns at
    // once and would leave the sent words in the draft.
    _save_draft();
    close_chat();
}

void ChatUI::_reject(const std::string& why) {
    if (!_sent) return; // a host could else take the keys from whoever plays
    // Before the reason is shown, because _end_sending wipes the status. The words stay in the
    // entry and can be sent again.
    _end_sending();
    _show_status(why);
    if (!_with.fishing_spot->is_fighting()) open_chat();
}

void ChatUI::_remember_draft() {
    if (!_with.settings) return;
    // The settings know each change at once, but they are saved only when DRAFT_SAVE_DELAY has
    // passed without another. Every call starts the wait anew.
    _with.settings->update_chat_preferences(_entry->text(), is_collapsed());
    _draft_timer.stop();
    _draft_timer = after(DRAFT_SAVE_DELAY, [this] { _with.settings->save_chat_preferences(); });
}

void ChatUI::_save_draft() {
    if (!_with.settings) return;
    // A save that still waits would only repeat this one.
    _draft_timer.stop();
    _with.settings->update_chat_preferences(_entry->text(), is_collapsed());
    _with.settings->save_chat_preferences();
}

// ---- What was said

void ChatUI::_show_history() {
    // Each line begins at the left, with who said it, in whichever direction his words run.
    constexpr const char* GAME_LINE = "\u200E• %s";
    std::string all;
    for (const Message& line : _with.chat->get_history()) {
        if (!all.empty()) all += '\n';
        all += line.kind == NetworkChatProtocol::SYSTEM
                   ? format(GAME_LINE, line.body)
                   : format("%s: %s", Text::embedded(speaker_of(line)), Text::embedded(line.body));
    }
    // Set before _show_parts, which hides the panel while this text is empty and nobody types.
    require<Label>("ChatHistoryText").set_text(all);
    _show_parts();
}

void ChatUI::_show_status(const std::string& status) {
    auto& label = require<Label>("ChatStatus");
    label.set_text(status);
    label.set_visible(!status.empty());
}

void ChatUI::_show_time() {
    require<Label>("WorldClockLabel").set_text(_with.world_time->get_clock_text());
    require<WeatherIcon>("WorldWeatherIcon").set_nighttime(_with.world_time->is_night_period());
}

// ---- Where it stands

void ChatUI::_set_state(ChatLayout::State state) {
    // Collapsing twice must not make COLLAPSED the state to return to. An expanded panel is
    // remembered as expanded and comes back so.
    if (_wish.state != ChatLayout::COLLAPSED) _wish.seen_last = _wish.state;
    _wish.state = state;
    if (!is_collapsed()) _has_unread = false;
    // Not only for the draft: this also stores whether the chat is collapsed, so it has to follow
    // the new state.
    _remember_draft();
    _show_handles();
    _show_parts();
    _arrange(UIMotion::CHAT_RESIZE_DURATION);
}

void ChatUI::_toggle_collapsed() {
    close_chat();
    interface().set_focused(nullptr);
    // close_chat leaves _wish alone, so is_collapsed still tells what was there when the handle
    // was pressed.
    _set_state(is_collapsed() ? _wish.seen_last : ChatLayout::COLLAPSED);
}

void ChatUI::_toggle_height() {
    using enum ChatLayout::State;
    interface().set_focused(is_open() ? _entry : nullptr);
    // While the panel is collapsed the handle changes the height to which it will return, without
    // bringing it back.
    ChatLayout::State& state = is_collapsed() ? _wish.seen_last : _wish.state;
    state = state == EXPANDED ? COMPACT : EXPANDED;
    _show_handles();
    _arrange(UIMotion::CHAT_RESIZE_DURATION);
}

void ChatUI::_follow_settings(const PlayerSettings& settings) {
    _wish.dock_right = settings.chat_dock_right;
    _wish.mobile = settings.chat_mobile_mode;
    if (_wish.mobile) {
        // At the upper edge there is one height only, and _show_parts hides the handle for it.
        // Both states are set, so that a collapsed panel doesn't come back expanded either.
        _wish.seen_last = ChatLayout::COMPACT;
        if (!is_collapsed()) _wish.state = ChatLayout::COMPACT;
    }
    require<Label>("ChatHint").set_alignment(_wish.dock_right ? TextAlign::RIGHT : TextAlign::LEFT);
    _show_handles();
    _show_parts();
    _arrange();
}

void ChatUI::make_room_for_painting(bool is_painting) {
    // The clock gives way only when the painting stands at the same edge as the chat.
    const bool is_aside =
        is_painting && _wish.dock_right == _with.settings->current_settings().paint_dock_right;
    if (std::exchange(_wish.clock_aside, is_aside) != is_aside) _arrange(UIMotion::CHAT_RESIZE_DURATION);
}

// Round where they don't touch the edge of the window.
void ChatUI::_show_handles() {
    constexpr float RADIUS = 10;
    // The order is top left, top right, bottom right, bottom left. A chat at the left edge thus
    // has its two right corners round.
    const Corners corners = _wish.mobile       ? Corners(0, 0, RADIUS, RADIUS)
                            : _wish.dock_right ? Corners(RADIUS, 0, 0, RADIUS)
                                               : Corners(0, RADIUS, RADIUS, 0);
    auto& panel = dynamic_cast<Panel&>(*_panel);
    Style surface = panel.style();
    surface.corner_radius = corners;
    panel.set_style(surface);
    // After the panel got its style, which keeps its margins. The handles share the surface but
    // have no room around their pictures.
    surface.margins = {};
    const StateStyle state{surface, UIPalette::OCEAN_TEXT_PRIMARY};

    const bool is_high = (is_collapsed() ? _wish.seen_last : _wish.state) == ChatLayout::EXPANDED;
    const auto show = [&](Button& handle, const char* picture, const char* tooltip) {
        // The same look for all five states, so a handle doesn't change when it is hovered or
        // pressed.
        handle.set_styles({state, state, state, state, state});
        handle.set_icon(instance().content().get<Picture>(format("ui/icons/pictograms/%s", picture)));
        handle.set_tooltip(tooltip);
    };
    // To the edge at which it hides, or away from there.
    const char *to_edge = "arrow_light_left_more", *from_edge = "arrow_light_right_more";
    if (_wish.dock_right) std::swap(to_edge, from_edge);
    // After the swap, since a chat at the upper edge can have dock_right set as well, and there it
    // hides upwards.
    if (_wish.mobile) to_edge = "arrow_light_up_more", from_edge = "arrow_light_down_more";
    show(*_collapse_button, is_collapsed() ? from_edge : to_edge, is_collapsed() ? "Show chat" : "Hide chat");
    show(*_height_button, is_high ? "arrow_light_down_more" : "arrow_light_up_more",
         is_high ? "Compact chat" : "Expand chat history");
}

// Works out everything from the present state and remembers nothing, so it may be called at any
// time, but has to be called after whatever it reads has changed.
void ChatUI::_show_parts() {
    const bool is_typing = is_open();
    for (const char* name : {"WorldClockPanel", "WorldWeatherIcon"})
        require<Control>(name).set_visible(_is_available);
    // While there is nothing to read it isn't in the way.
    const bool is_used = _is_available && (is_typing || !require<Label>("ChatHistoryText").text().empty());
    _panel->set_visible(is_used);
    _collapse_button->set_visible(is_used);
    _height_button->set_visible(is_used && !_wish.mobile);
    require<Control>("ChatUnreadIndicator").set_visible(_is_available && _has_unread);
    require<Control>("ChatHint").set_visible(_is_available && !is_typing);
    _entry->set_visible(is_typing);
    // While nobody types, a click on it is meant for the world.
    const Pointer pointer = is_typing ? Pointer::PASS : Pointer::IGNORE;
    _panel->set_pointer(pointer);
    require<Control>("ChatHistory").set_pointer(pointer);
}

void ChatUI::_arrange(double seconds) {
    // There is nothing to arrange before on_ready has found the panel.
    if (!_panel) return;
    const ChatLayout layout(size(), _wish);
    // Below what is typed at the upper edge, and not over it.
    _speech->fill_parent({0, _wish.mobile ? layout.panel.end().y : 0, 0, 0});
    // A move that still runs would pull the same parts to their old places.
    _moving.stop();
    _moving = animate();
    const auto move = [&](Control& part, Vec2 place) {
        if (seconds == 0) return part.set_position(place);
        // The trailing also lets the next change run beside this one. The panel's size, added
        // last, thus grows while everything moves.
        _moving.change(part, &Control::position, &Control::set_position, place, seconds, Curve::QUADRATIC_OUT)
            .also();
    };
    move(require<Control>("WorldClockPanel"), layout.clock);
    move(require<Control>("WorldWeatherIcon"), layout.weather_icon);
    move(*_collapse_button, layout.collapse_handle);
    move(*_height_button, layout.height_handle);
    move(require<Control>("ChatUnreadIndicator"), layout.unread_mark);
    move(*_panel, layout.panel.position);
    require<Control>("ChatHint").set_position(layout.hint);
    if (seconds == 0)
        _panel->set_size(layout.panel.size);
    else
        _moving.change(*_panel, &Control::size, &Control::set_size, layout.panel.size, seconds,
                       Curve::QUADRATIC_OUT);
}

void ChatUI::on_frame(double) { _fade(); }

// It steps back while nobody says anything.
void ChatUI::_fade() {
    constexpr float IDLE_OPACITY = 0.58f;
    constexpr double FADE_SECONDS = 0.18;
    const auto is_reached = [](const Button* handle) { return handle->is_hovered() || handle->has_focus(); };
    const bool is_recent = instance().clock().seconds() - _last_heard < RECENT_SECONDS;
    // A collapsed chat stays faint even while its handle is hovered. The unread mark isn't among
    // the parts that fade, so it can still be noticed.
    const bool is_wanted = !is_collapsed() && (is_open() || is_recent || is_reached(_collapse_button) ||
                                               is_reached(_height_button));
    const float opacity = is_wanted ? 1 : IDLE_OPACITY;
    // This runs every frame. Without the test the fading would start anew each time instead of
    // running its course.
    if (std::exchange(_fades_to, opacity) == opacity) return;
    _fading.stop();
    _fading = animate();
    for (Control* part :
         {_panel, static_cast<Control*>(_collapse_button), static_cast<Control*>(_height_button)})
        _fading
            .change(*part, &Control::opacity, &Control::set_opacity, opacity, FADE_SECONDS,
                    Curve::QUADRATIC_OUT)
            .also();
}
