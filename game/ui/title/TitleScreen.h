#pragma once

#include "game/save/PlayerSaveInspection.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/PageTurner.h"

class JoinGamePage;
class Label;
class NetworkSession;
class PlayerSaveManager;
class PlayerSettingsManager;
class SavedServerStore;
class ServerTrustStore;
class SettingsPanel;
class TitleBackground;
struct ConnectionFailure;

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
    // What can be continued may have come or gone.
    void look_for_save();
    void open_join_game_page(const std::string& endpoint = {});
    void report_network_error(const ConnectionFailure& failure);

    Signal<> new_game_requested, continue_game_requested, quit_requested;
    Signal<const std::string&> join_game_requested;

protected:
    void on_ready() override;
    void on_resized() override;
    void on_frame(double seconds) override;
    void on_first_input(InputEvent& event) override;

private:
    enum class Page { START_PROMPT, MENU, JOIN_GAME, SETTINGS, CONFIRMATION };

    void _on_visibility_changed();
    // While a page comes or goes, nothing can be pressed.
    bool _is_moving() const { return _reveal.is_running() || _turner.is_turning(); }
    bool _may_act() const { return _page == Page::MENU && !_is_moving() && !_is_acting; }

    void _close_all_pages();
    void _await_start();
    void _wait_out_of_sight();
    void _reveal_menu();
    void _lead_focus(InputEvent& event);
    BubbleButton& _first_bubble() const;

    void _request(Signal<>& requested);
    void _continue();
    void _new_game();
    void _begin_anew();
    void _delete_save();
    void _quit();

    void _close_join_game_page();
    void _open_settings();
    void _ask(const char* question, const char* yes, PageTurner::Step answer,
              BubbleConfirmationPage::InitialFocus focus = {});
    void _close_confirmation();
    void _leave_menu_for(Page page, PageTurner::Step gone = {});
    // With the focus on this bubble, for those who need one.
    void _return_to_menu(BubbleButton& focused);

    void _report(const std::string& message);
    void _show_statistics();
    void _write_feedback(const std::string& text);
    void _fade_feedback(float opacity);

    Collaborators _with;
    PlayerSaveInspection _inspection;
    Page _page = Page::START_PROMPT;
    PageTurner _turner;
    PageTurner::Step _answer;      // to the question with yes
    Animation _reveal;             // of the menu, after the first key
    Animation _reading;            // of what went wrong
    bool _is_acting = false;       // what was asked for is being done
    bool _is_reporting = false;    // the line below the menu says what went wrong
    bool _was_led_by_keys = false; // when another page took the menu's place
    int _frames_to_settle = 0;     // until everything has its place in a window of another size
    double _pulse = 0;

    BubblePage* _menu = nullptr;
    Control *_branding = nullptr, *_bubble_area = nullptr, *_prompt = nullptr;
    Vec2 _branding_place{0, 0}, _bubble_place{0, 0}; // at rest
    BubbleButton *_continue_bubble = nullptr, *_new_game_bubble = nullptr, *_settings_bubble = nullptr,
                 *_delete_bubble = nullptr, *_quit_bubble = nullptr;
    BubbleConfirmationPage* _confirmation = nullptr;
    JoinGamePage* _join_page = nullptr;
    SettingsPanel* _settings_panel = nullptr;
    Label* _feedback = nullptr;
};
