#pragma once

#include "game/settings/PlayerSettings.h"
#include "game/ui/components/bubble_menu/PageTurner.h"
#include "game/ui/settings/DataPage.h"

class ControllerMappingManager;
class ControllerMappingPanel;
class PlayerSettingsManager;

// The settings of this device, on pages of bubbles. Pixel sizes and docks hold as soon as they are chosen;
// what steers camera and clicks waits for Apply, and is dropped when the panel closes without it.
class SettingsPanel : public Control {
public:
    enum class PresentationMode { TITLE_EMBEDDED, GAMEPLAY_MODAL };
    static constexpr Vec2 MAX_PANEL_SIZE{960, 700}, MIN_PANEL_SIZE{320, 240};
    static constexpr float PANEL_EDGE_MARGIN = 16;
    static constexpr std::string_view PIXELATION_NAMES[] = {"legible", "cute", "retro", "hardcore", "wtf"};

    SettingsPanel();

    // For two of its pages.
    void setup_controller_mapping(ControllerMappingManager& mapping_manager);
    void setup_data_and_identity(const DataPage::Collaborators& collaborators);

    // At the root page, which slides in at the title and where the host asks for it.
    void open_panel(PlayerSettingsManager* settings_manager,
                    PresentationMode mode = PresentationMode::GAMEPLAY_MODAL,
                    bool animate_gameplay_host_transitions = false);
    void close_panel(bool immediate = false);
    // One step: out of what is open in a page, to the page before, or out of the panel.
    void handle_back();
    // "root", "display", "controls", "accessibility" or "data"; empty while it is closed.
    std::string get_active_page_id() const { return _page_stack.empty() ? "" : _page_stack.back(); }
    void focus_back_button();
    // Whether the next press on a controller becomes a binding, and means nothing else.
    bool is_controller_mapping_capturing() const;
    // Shows what is saved, after somebody else has changed it.
    void refresh_open_panel();

    Signal<> opened, closed;
    Signal<> closing; // the last page begins to leave, and its host may come
    Signal<> applied; // instead of closed
    Signal<> navigation_transition_started;
    Signal<bool> panel_visibility_changed;
    // Somebody went down from a back bubble, towards the button that resets the pixel sizes.
    Signal<> crisp_reset_focus_requested;

protected:
    void on_ready() override;

private:
    SettingsBubblePage* _active_page() const;
    void _fit_into_parent();
    void _connect_settings();
    void _say(const std::string& message);
    void _open_controller_mapping();
    void _on_mapping_closed();

    void _open_page(const std::string& page_id);
    // From the active page to the last one of this stack.
    void _change_page(std::vector<std::string> page_stack);
    void _close(bool has_applied);
    void _finish_close(bool has_applied);

    void _load_staged();
    // What is saved, with what is staged.
    PlayerSettings _wanted() const;
    void _apply();
    void _save(const PlayerSettings& settings, const char* failure);
    void _refresh_labels();

    std::map<std::string, SettingsBubblePage*, std::less<>> _pages;
    std::vector<std::string> _page_stack;
    PageTurner _turner;
    bool _is_animated = false;

    DataPage* _data_page = nullptr;
    ControllerMappingPanel* _mapping_panel = nullptr;
    bool _has_mapping_manager = false;

    Ref<PlayerSettingsManager> _settings;
    PlayerSettings _staged; // of this, only what waits for Apply
};
