#pragma once

#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/PageTurner.h"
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
    // The question to whoever quits.
    static constexpr const char* UNSAVED =
        "save failed\n\nsome progress or settings could not be saved. quit anyway?";
    static constexpr const char* RESET_FAILED = "reset failed. your progression was preserved.";

    PauseMenu();

    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr;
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
    void _say(const std::string& message);
    void _enter_root(bool with_flurry);
    // What follows begins while the bubbles still leave.
    void _leave_root(PageTurner::Step next);
    // When nothing else is on the screen.
    void _bring_back_root();

    void _save_now();
    void _return_to_title();
    void _request_quit();
    void _join(const std::string& endpoint);
    void _close_join_page();

    using Focus = BubbleConfirmationPage::InitialFocus;
    void _ask(const char* question, const char* yes, PageTurner::Step answer, Focus focus = Focus::CONFIRM);
    void _close_confirmation();
    // The join page stays open below the question whether to join.
    void _set_behind_question(bool is_behind);

    Collaborators _with;
    SettingsBubblePage* _root = nullptr;
    SettingsPanel* _settings_panel = nullptr;
    JoinGamePage* _join_page = nullptr;
    BubbleConfirmationPage* _confirmation = nullptr;
    BubbleTransitionFlurry* _flurry = nullptr;
    PageTurner _turner;
    PageTurner::Step _answer; // to the question with yes
};
