/*
 * Drives the settings panel as a stack of bubble pages, with its controls described by the tables
 * below. Pixel sizes and the switches that carry a failure text are written through the settings
 * manager on the press itself; the rest change only _staged until _apply merges them into what is
 * saved. The last id in _page_stack is the active page, and while _turner is turning, requests for
 * another page, a step back or Apply are dropped. on_ready has to run first, as it fills the page
 * map and the child pointers; open_panel then takes the manager, loads the staged copy and puts
 * the root on the stack.
 */
#include "game/ui/settings/SettingsPanel.h"

#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Label.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/settings/ControllerMappingPanel.h"

namespace {

// The id that open_panel puts at the bottom of the stack. handle_back closes the panel rather than
// take it off.
constexpr const char* ROOT = "root";

// id is the key in _pages and on the stack; the other three name child controls. A null category
// marks the root, which no bubble opens.
constexpr struct {
    const char *id, *page, *category, *back;
} PAGES[] = {{ROOT, "RootPage", nullptr, "RootBackButton"},
             {"display", "DisplayPage", "DisplayCategory", "DisplayBackButton"},
             {"controls", "ControlsPage", "ControlsCategory", "ControlsBackButton"},
             {"accessibility", "AccessibilityPage", "AccessibilityCategory", "AccessibilityBackButton"},
             {"data", "DataPage", "DataCategory", "DataBackButton"}};

// The place in options is the stored size less one, so the order carries meaning: WorldRetro, at
// index 2, stores 3. It also has to match PIXELATION_NAMES, which is read with the same index.
constexpr struct {
    const char *value, *caption;
    std::array<const char*, 5> options;
    int PlayerSettings::*size;
} PIXEL_SIZES[] = {{"WorldValue",
                    "world\npixelation\n%s",
                    {"WorldLegible", "WorldCute", "WorldRetro", "WorldHardcore", "WorldWtf"},
                    &PlayerSettings::world_pixel_size},
                   {"UIValue",
                    "ui\npixelation\n%s",
                    {"UILegible", "UICute", "UIRetro", "UIHardcore", "UIWtf"},
                    &PlayerSettings::ui_pixel_size}};

// on and off are the words that fill the caption for true and false, so a dock held as a bool
// reads right or left. The handlers in _connect_settings keep references to these rows, which
// works because the table lives as long as the program.
constexpr struct {
    const char *bubble, *caption, *on, *off;
    bool PlayerSettings::*field;
    const char* failure; // none: it waits for Apply
} SWITCHES[] = {
    {"ChatDock", "chat dock\n%s", "right", "left", &PlayerSettings::chat_dock_right,
     "failed to save chat dock setting."},
    {"ChatMode", "chat mode\n%s", "mobile", "desktop", &PlayerSettings::chat_mobile_mode,
     "failed to save chat mode setting."},
    {"PaintDock", "paint dock\n%s", "right", "left", &PlayerSettings::paint_dock_right,
     "failed to save paint dock setting."},
    {"InvertYToggle", "invert\nvertical\ncamera\n%s", "on", "off", &PlayerSettings::invert_camera_y, nullptr},
    {"AutoClickToggle", "accessibility\nauto-click\n%s", "on", "off", &PlayerSettings::auto_click_enabled,
     nullptr}};

// All of these wait for Apply.
constexpr struct {
    // value names the bubble that shows the number and also steps it up when pressed. The caption
    // needs enough decimals to show a single step: 0.0005 takes the four of the mouse caption.
    const char *value, *decrease, *increase, *caption;
    double PlayerSettings::*field;
    double least, most, step;
} STEPPED[] = {{"MouseValue", "MouseDecrease", "MouseIncrease", "mouse\nsensitivity\n%.4f",
                &PlayerSettings::mouse_camera_sensitivity, PlayerSettings::MIN_MOUSE_SENSITIVITY,
                PlayerSettings::MAX_MOUSE_SENSITIVITY, 0.0005},
               {"ControllerValue", "ControllerDecrease", "ControllerIncrease",
                "controller\nsensitivity\n%.1f", &PlayerSettings::controller_camera_sensitivity,
                PlayerSettings::MIN_CONTROLLER_SENSITIVITY, PlayerSettings::MAX_CONTROLLER_SENSITIVITY, 0.1},
               {"AutoClickIntervalValue", "IntervalDecrease", "IntervalIncrease",
                "auto-click\ninterval\n%.2f s", &PlayerSettings::auto_click_interval,
                PlayerSettings::MIN_AUTO_CLICK_INTERVAL, PlayerSettings::MAX_AUTO_CLICK_INTERVAL, 0.01}};

} // namespace

SettingsPanel::SettingsPanel() {
    set_pointer(Pointer::IGNORE);
    set_keeps_focus(true);
    // close_panel and refresh_open_panel go by visibility to tell whether the panel is open, so it
    // has to start hidden.
    set_visible(false);
}

void SettingsPanel::on_ready() {
    for (const auto& [id, page, category, back] : PAGES) {
        _pages[id] = &require<SettingsBubblePage>(page);
        // id points to a literal, so the copy in the closure stays valid after the loop.
        if (category) when_pressed(category, [this, id = id] { _open_page(id); });
        auto& back_bubble = require<BubbleButton>(back);
        back_bubble.pressed.connect(this, &SettingsPanel::handle_back);
        // Going down from a back bubble is marked as handled and passed to the host as a request,
        // since the target lies outside this panel. Other input goes through untouched.
        back_bubble.input_received.connect(this, [this](InputEvent& event) {
            if (!event.presses("ui_down") && !event.presses("ui_focus_next")) return;
            event.handled = true;
            crisp_reset_focus_requested.emit();
        });
    }
    // The turner gets the pages in the map's order, sorted by id from accessibility to root, not
    // in the order of PAGES.
    std::vector<BubblePage*> pages;
    for (const auto& [id, page] : _pages) pages.push_back(page);
    _turner.setup(*this, std::move(pages), [this] { navigation_transition_started.emit(); });
    require<BubbleButton>("ApplySettingsButton").pressed.connect(this, &SettingsPanel::_apply);
    _connect_settings();
    _data_page = &require<DataPage>("DataPage");
    _data_page->answered.connect(this, &SettingsPanel::_say);
    _mapping_panel = &require<ControllerMappingPanel>("ControllerMappingPanel");
    _mapping_panel->closed.connect(this, &SettingsPanel::_on_mapping_closed);
    require<BubbleButton>("ControllerMapping")
        .pressed.connect(this, &SettingsPanel::_open_controller_mapping);
    if (auto* host = dynamic_cast<Control*>(parent()))
        host->resized.connect(this, &SettingsPanel::_fit_into_parent);
    // The signal above tells only of later changes in size, so the first fit has to be asked for
    // here.
    later([this] { _fit_into_parent(); });
}

// Until this has run, the mapping bubble answers with a message only. It needs on_ready before it,
// as _mapping_panel is null until then.
void SettingsPanel::setup_controller_mapping(ControllerMappingManager& mapping_manager) {
    _has_mapping_manager = true;
    _mapping_panel->setup(mapping_manager);
}

void SettingsPanel::setup_data_and_identity(const DataPage::Collaborators& collaborators) {
    _data_page->setup(collaborators);
}

// Centres the panel in its parent. A parent of 800 by 600 gives 768 by 568, the margin taken off
// both sides; one of 1920 by 1080 gives the full 960 by 700 at (480, 190). Below 352 by 272 the
// minimum size wins over the margin, and the panel may reach past its parent.
void SettingsPanel::_fit_into_parent() {
    const auto* host = dynamic_cast<Control*>(parent());
    if (!host) return;
    const Vec2 room = glm::max(host->size() - Vec2(2 * PANEL_EDGE_MARGIN), MIN_PANEL_SIZE);
    const Vec2 target = glm::min(room, MAX_PANEL_SIZE);
    set_minimum_size(target);
    set_size(target);
    set_position((host->size() - target) * 0.5f);
}

void SettingsPanel::_say(const std::string& message) { require<Label>("SettingsFeedback").set_text(message); }

// ---- The panel over its pages

bool SettingsPanel::is_controller_mapping_capturing() const { return _mapping_panel->is_capturing(); }

// The page beneath is made unusable while the mapping panel is open, and _on_mapping_closed turns
// it on again. It needs an active page, so it may only run while the settings are open.
void SettingsPanel::_open_controller_mapping() {
    if (!_has_mapping_manager) return _say("no controller mapping service is available");
    _active_page()->set_usable(false);
    _mapping_panel->open_panel();
}

// With an empty stack or a page in mid-turn there is no settled page to give the focus back to, so
// nothing happens then.
void SettingsPanel::_on_mapping_closed() {
    if (!_active_page() || _turner.is_turning()) return;
    _active_page()->set_usable(true);
    require<BubbleButton>("ControllerMapping").grab_focus();
}

// ---- From page to page

SettingsBubblePage* SettingsPanel::_active_page() const {
    // The ids on the stack come from PAGES, so at() finds them. While the panel is closed the
    // answer is null, and callers that can run then have to check for it.
    return _page_stack.empty() ? nullptr : _pages.at(_page_stack.back());
}

// Values and feedback are renewed before the panel becomes visible, so nothing from the last visit
// shows. The root is on the stack before panel_visibility_changed goes out, so a listener can
// already ask for the active page. opened follows at once without animation, otherwise from the
// transition's callback.
void SettingsPanel::open_panel(PlayerSettingsManager* settings_manager, PresentationMode mode,
                               bool animate_gameplay_host_transitions) {
    // An animated close may still be turning the last page away when the panel is opened again, so
    // that turn ends before the state is rebuilt.
    _turner.stop();
    // Null is allowed: _load_staged then keeps _staged as it was, the other labels show default
    // settings, and Apply only reports that settings are unavailable.
    _settings = settings_manager;
    _is_animated = mode == PresentationMode::TITLE_EMBEDDED || animate_gameplay_host_transitions;
    _load_staged();
    _say("");
    _data_page->refresh();
    set_visible(true);
    _page_stack = {ROOT};
    panel_visibility_changed.emit(true);
    if (!_is_animated) {
        _active_page()->show_page();
        return opened.emit();
    }
    _active_page()->transition_in({}, [this] { opened.emit(); });
}

void SettingsPanel::_open_page(const std::string& page_id) {
    if (_turner.is_turning() || get_active_page_id() == page_id) return;
    // The new stack is built on a copy, because _change_page still needs the old one to find the
    // page that leaves.
    std::vector<std::string> page_stack = _page_stack;
    page_stack.push_back(page_id);
    _change_page(std::move(page_stack));
}

// Undoes the innermost thing first. With root and controls on the stack it goes back to root; with
// root alone it closes the panel.
void SettingsPanel::handle_back() {
    if (_mapping_panel->is_open()) return _mapping_panel->request_back();
    if (_turner.is_turning()) return;
    if (_page_stack.size() <= 1) return close_panel();
    _change_page({_page_stack.begin(), _page_stack.end() - 1});
}

// The order matters: leave() gets the page that is active under the old stack, then the stack is
// replaced, and the callback looks up _active_page() only when it runs, so it finds the new page.
void SettingsPanel::_change_page(std::vector<std::string> page_stack) {
    _turner.leave(*_active_page());
    _page_stack = std::move(page_stack);
    _turner.follow([this] { _active_page()->transition_in(); });
}

// Closes without applying. An immediate close cuts through a running turn; an ordinary one is
// dropped while pages turn.
void SettingsPanel::close_panel(bool immediate) {
    if (!is_visible()) return;
    if (immediate) return _finish_close(false);
    if (!_turner.is_turning()) _close(false);
}

// closing goes out only on the animated path. Without animation the host hears just the signals of
// _finish_close.
void SettingsPanel::_close(bool has_applied) {
    if (!_is_animated) return _finish_close(has_applied);
    _turner.leave(*_active_page(), {}, [this, has_applied] { _finish_close(has_applied); });
    closing.emit();
}

// Each close ends in either applied or closed, not both. Without Apply the staged values are
// reloaded before closed goes out, which drops the pending changes.
void SettingsPanel::_finish_close(bool has_applied) {
    if (_mapping_panel->is_open()) _mapping_panel->close_panel();
    _turner.stop();
    _page_stack.clear();
    set_visible(false);
    panel_visibility_changed.emit(false);
    if (has_applied) return applied.emit();
    _load_staged();
    closed.emit();
}

void SettingsPanel::focus_back_button() {
    if (_active_page()) _active_page()->focus_back();
}

// This overwrites pending changes as well. A closed panel can be left alone, since open_panel
// loads the values again.
void SettingsPanel::refresh_open_panel() {
    if (is_visible()) _load_staged();
}

// ---- Settings

void SettingsPanel::_connect_settings() {
    for (const auto& setting : PIXEL_SIZES)
        for (size_t i = 0; i < setting.options.size(); ++i)
            when_pressed(setting.options[i], [this, size = setting.size, i] {
                // Starts from what is saved, not from _staged, so choosing a size doesn't also
                // save a sensitivity that still waits for Apply.
                PlayerSettings settings = _settings ? _settings->current_settings() : PlayerSettings();
                settings.*size = int(i) + 1;
                _save(settings, "failed to save pixelation settings.");
            });

    for (const auto& setting : SWITCHES)
        when_pressed(setting.bubble, [this, &setting] {
            if (!setting.failure) {
                _staged.*setting.field = !(_staged.*setting.field);
                return _refresh_labels();
            }
            PlayerSettings settings = _settings ? _settings->current_settings() : PlayerSettings();
            settings.*setting.field = !(settings.*setting.field);
            _save(settings, setting.failure);
        });

    for (const auto& setting : STEPPED) {
        const auto step = [this, &setting](int direction) {
            double& value = _staged.*setting.field;
            // A step that would pass a limit ends on it: if most were 1.0, a step of 0.1 up from
            // 0.95 would give 1.0.
            value = std::clamp(value + direction * setting.step, setting.least, setting.most);
            _refresh_labels();
        };
        when_pressed(setting.decrease, [step] { step(-1); });
        when_pressed(setting.increase, [step] { step(1); });
        when_pressed(setting.value, [step] { step(1); });
        require<BubbleButton>(setting.value).input_received.connect(this, [step](InputEvent& event) {
            // The difference of two bools: 1 for right, -1 for left, and 0 for neither or both,
            // which leaves the event to others.
            const int direction = event.presses("ui_right", true) - event.presses("ui_left", true);
            if (direction == 0) return;
            event.handled = true; // a key held down doesn't lead away either
            // One press moves the value by one step, however long the key is held.
            if (!event.repeated) step(direction);
        });
    }

    // Pointer and focus both bring up the help, so it also appears for somebody who moves by keys.
    for (const char* name : {"AutoClickToggle", "AutoClickIntervalValue"}) {
        const auto explain = [this] {
            auto& help = require<BubbleButton>("IntervalHelp");
            help.set_text("Lower intervals click\nbarriers faster\nwhile held.");
            help.set_visible(true);
        };
        auto& bubble = require<BubbleButton>(name);
        bubble.pointer_entered.connect(this, explain);
        bubble.focus_entered.connect(this, explain);
    }
}

void SettingsPanel::_load_staged() {
    if (_settings) _staged = _settings->current_settings();
    _refresh_labels();
}

// Lays only the waiting fields over what is saved now, so Apply can't bring back an old value of
// the others. If the panel opened with a UI size of 2 and the player then chose 4, _staged still
// holds 2, but the result has 4.
PlayerSettings SettingsPanel::_wanted() const {
    PlayerSettings wanted = _settings ? _settings->current_settings() : PlayerSettings();
    for (const auto& setting : SWITCHES)
        if (!setting.failure) wanted.*setting.field = _staged.*setting.field;
    for (const auto& setting : STEPPED) wanted.*setting.field = _staged.*setting.field;
    return wanted;
}

void SettingsPanel::_apply() {
    if (_turner.is_turning()) return;
    if (!_settings) return _say("settings are unavailable.");
    // After a failure the panel stays open and keeps the staged values, so Apply can be pressed
    // again.
    if (!_settings->apply_settings(_wanted())) return _say("failed to save settings.");
    _close(true);
}

// An empty message clears an earlier failure. The labels are written again whatever the outcome,
// so they follow what the manager holds rather than what was asked for.
void SettingsPanel::_save(const PlayerSettings& settings, const char* failure) {
    if (!_settings) return;
    _say(_settings->apply_settings(settings) ? "" : failure);
    _refresh_labels();
}

void SettingsPanel::_refresh_labels() {
    const PlayerSettings shown = _wanted();
    const auto write = [this](const char* bubble, std::string text) {
        require<BubbleButton>(bubble).set_text(std::move(text));
    };
    for (const auto& [value, caption, options, field] : PIXEL_SIZES) {
        // Clamped before it becomes an index, so a stored 0 reads as legible and a stored 9 as wtf
        // instead of reaching outside the names.
        const size_t chosen = size_t(std::clamp(shown.*field, 1, int(options.size()))) - 1;
        write(value, format(caption, PIXELATION_NAMES[chosen]));
        for (size_t i = 0; i < options.size(); ++i)
            require<BubbleButton>(options[i]).set_pressed_quietly(i == chosen);
    }
    for (const auto& setting : SWITCHES)
        write(setting.bubble, format(setting.caption, shown.*setting.field ? setting.on : setting.off));
    for (const auto& setting : STEPPED) write(setting.value, format(setting.caption, shown.*setting.field));
}
