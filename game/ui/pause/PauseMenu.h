#pragma once

#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/GameScreen.h"

class BubbleTransitionFlurry;
class JoinGamePage;
class NetworkSession;
class PlayerSaveManager;
class PlayerSettingsManager;
class SavedServerStore;
class ServerTrustStore;
class SettingsBubblePage;
class SettingsPanel;

// The menu over the running game: save, settings, another game, the title, the end. The game goes on behind
// it. It saves by itself; whatever else changes the game it asks of GameFlow, which then closes it or tells
// it why not.
class PauseMenu : public GameScreen {
public:
    PauseMenu();

    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr; // a bite closes the menu
        PlayerSaveManager* saves = nullptr;
        PlayerSettingsManager* settings = nullptr;
        NetworkSession* session = nullptr;
        SavedServerStore* saved_servers = nullptr;
        ServerTrustStore* server_trust = nullptr;
    };
    void setup(const Collaborators& collaborators);

    void open_menu() override;
    void close_menu() override;
    // The bubbles begin to leave, and then it closes.
    void resume();
    bool consume_escape() override;

    Signal<> return_to_title_requested; // all is saved
    Signal<> reset_progress_requested;
    Signal<> quit_requested;
    Signal<const std::string&> join_game_requested; // the address

    // Answers of GameFlow, which could not do what was asked.
    void report_network_error(const std::string& message);
    void report_reset_failure();

protected:
    void on_ready() override;

private:
    enum class ConfirmationAction { NONE, RETURN_TO_TITLE, RESET_PROGRESS, QUIT_ANYWAY, JOIN_ANOTHER };
    struct Question;
    static const Question QUESTIONS[];

    void _say(const std::string& message);
    bool _is_moving() const;
    void _enter_root(bool with_flurry);
    // What follows begins while the bubbles still leave.
    void _leave_root(std::function<void()> next);
    // When nothing else is on the screen.
    void _bring_back_root();

    void _save_now();
    void _open_settings();
    void _open_join_page();
    void _close_join_page();
    void _request_quit();
    void _open_confirmation(ConfirmationAction action);
    void _close_confirmation();
    // The join page stays open below the question whether to join.
    void _set_behind_question(bool is_behind);
    void _accept_confirmation();
    void _act(ConfirmationAction action);

    Collaborators _with;
    SettingsBubblePage* _root = nullptr;
    SettingsPanel* _settings_panel = nullptr;
    JoinGamePage* _join_page = nullptr;
    BubbleConfirmationPage* _confirmation = nullptr;
    BubbleTransitionFlurry* _flurry = nullptr;
    ConfirmationAction _confirmation_action = ConfirmationAction::NONE;
    std::string _pending_join_endpoint;
    Animation _overlap; // between the root page and what comes after it
};
