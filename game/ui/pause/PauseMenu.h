#pragma once

#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/GameScreen.h"

class BubbleTransitionFlurry;
class PlayerSaveManager;
class PlayerSettingsManager;
class SettingsBubblePage;
class SettingsPanel;

// The menu over the running game: save, settings, another game, the title, the end. The game goes on behind
// it. It saves by itself; whatever else changes the game it asks of the main scene, which then closes it or
// tells it why not.
class PauseMenu : public GameScreen {
public:
    PauseMenu();

    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr; // a bite closes the menu
        PlayerSaveManager* saves = nullptr;
        PlayerSettingsManager* settings = nullptr;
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

    // Answers of the main scene, which could not do what was asked.
    void report_network_error(const std::string& message);
    void report_reset_failure();

protected:
    void on_ready() override;

private:
    enum class ConfirmationAction { NONE, RETURN_TO_TITLE, RESET_PROGRESS, QUIT_ANYWAY };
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
    void _request_quit();
    void _open_confirmation(ConfirmationAction action);
    void _close_confirmation();
    void _accept_confirmation();
    void _act(ConfirmationAction action);

    Collaborators _with;
    SettingsBubblePage* _root = nullptr;
    SettingsPanel* _settings_panel = nullptr;
    BubbleConfirmationPage* _confirmation = nullptr;
    BubbleTransitionFlurry* _flurry = nullptr;
    ConfirmationAction _confirmation_action = ConfirmationAction::NONE;
    Animation _overlap; // between the root page and what comes after it
};
