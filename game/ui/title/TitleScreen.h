#pragma once

#include "engine/interface/Control.h"
#include "game/save/PlayerSaveInspection.h"

class BubbleButton;
class BubbleCluster;
class BubbleConfirmationPage;
class JoinGamePage;
class Label;
class NetworkSession;
class PlayerSaveManager;
class PlayerSettingsManager;
class SavedServerStore;
class ServerTrustStore;
class SettingsPanel;
class TitleBackground;

// The first screen, and the one to which every game returns. It waits for any key, then offers its bubbles.
// It starts nothing itself: it asks, and is told when that fails.
class TitleScreen : public Control {
public:
    struct Collaborators {
        TitleBackground* background = nullptr;
        PlayerSaveManager* saves = nullptr;
        PlayerSettingsManager* settings = nullptr;
        NetworkSession* session = nullptr;
        SavedServerStore* saved_servers = nullptr;
        ServerTrustStore* server_trust = nullptr;
    };
    void setup(const Collaborators& collaborators);
    // After a game, from whatever was open before.
    void reopen();
    void open_join_game_page(const std::string& endpoint = {});
    void report_network_error(const std::string& message);

    Signal<> new_game_requested, continue_game_requested, quit_requested;
    Signal<const std::string&> join_game_requested;

protected:
    void on_ready() override;
    void on_resized() override;
    void on_frame(double seconds) override;
    void on_first_input(InputEvent& event) override;

private:
    enum class Page { START_PROMPT, MENU, JOIN_GAME, SETTINGS, CONFIRMATION };
    enum class ConfirmationAction { NEW_GAME, DELETE_SAVE };

    void _on_visibility_changed();
    // While a page comes or goes, nothing can be pressed.
    bool _is_moving() const;
    bool _may_act() const { return _page == Page::MENU && !_is_moving() && !_is_acting; }
    // How far the window reaches beyond the stage, above it and below.
    float _margin() const;

    void _close_all_pages();
    void _await_start();
    void _wait_out_of_sight();
    void _reveal_menu();
    void _lead_focus(InputEvent& event);
    BubbleButton& _first_bubble() const;

    void _refresh_save_inspection();
    void _request(Signal<>& requested);
    void _continue();
    void _new_game();
    void _delete_save();
    void _quit();

    void _close_join_game_page();
    void _open_settings();
    void _open_confirmation(ConfirmationAction action, const char* question, const char* answer);
    void _on_confirmed();
    void _close_confirmation();
    void _leave_menu_for(Page page, std::function<void()> gone = {});
    // With the focus on this bubble, for those who need one.
    void _return_to_menu(BubbleButton& focused);
    void _slide_menu(float y, std::function<void()> arrived);

    void _report(const std::string& message);
    void _show_statistics();
    void _fade_feedback(float opacity);

    Collaborators _with;
    PlayerSaveInspection _inspection;
    Page _page = Page::START_PROMPT;
    ConfirmationAction _confirmation_action = ConfirmationAction::NEW_GAME;
    Animation _transition;
    Animation _overlap;            // between a page that leaves and the next one
    Animation _reading;            // of what went wrong
    bool _is_acting = false;       // what was asked for is being done
    bool _is_reporting = false;    // the line below the menu says what went wrong
    bool _was_led_by_keys = false; // when another page took the menu's place
    int _frames_to_settle = 0;     // until everything has its place in a window of another size
    double _pulse = 0;

    Control *_menu = nullptr, *_branding = nullptr, *_bubble_area = nullptr, *_prompt = nullptr;
    Vec2 _branding_place{0, 0}, _bubble_place{0, 0}; // at rest
    BubbleCluster* _bubbles = nullptr;
    BubbleButton *_continue_bubble = nullptr, *_new_game_bubble = nullptr, *_settings_bubble = nullptr,
                 *_delete_bubble = nullptr, *_quit_bubble = nullptr;
    BubbleConfirmationPage* _confirmation = nullptr;
    JoinGamePage* _join_page = nullptr;
    SettingsPanel* _settings_panel = nullptr;
    Label* _feedback = nullptr;
};
