#pragma once

#include "game/ui/chat/ChatCommands.h"
#include "game/ui/chat/ChatLayout.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/GameOverlay.h"

class Button;
class ControllerMappingManager;
class NetworkChatService;
class NetworkSession;
class PlayerSettingsManager;
class PlayerSpawnService;
class SpeechBubbles;
class TextField;
class TypewriterReveal;
class WorldTimeService;
class WorldWeatherService;
struct PlayerSettings;

// The chat beside the running game: what was said, a line to say something, and the hour and the weather. It
// is open while somebody types; then the keyboard is his, and his animal stands still.
class ChatUI : public GameScreen, public GameOverlay {
public:
    static constexpr double DRAFT_SAVE_DELAY = 0.4, RECENT_SECONDS = 8;

    struct Collaborators {
        NetworkChatService* chat = nullptr;
        NetworkSession* session = nullptr;
        PlayerSpawnService* avatars = nullptr;
        Player* player = nullptr; // of this machine
        FishingSpot* fishing_spot = nullptr;
        PlayerSettingsManager* settings = nullptr;
        const ControllerMappingManager* controllers = nullptr;
        WorldTimeService* world_time = nullptr;
        WorldWeatherService* world_weather = nullptr;
        const TypewriterReveal* reveal = nullptr;
        const Control* shop_prompt = nullptr;
    };
    ChatUI() : GameScreen("chat", OverlayGate::CHAT_ENTRY) {}
    void setup(const Collaborators& collaborators);

    void open_chat();
    void close_chat();
    bool is_collapsed() const { return _wish.state == ChatLayout::COLLAPSED; }
    // The art kit's toolbar may hang where the clock is, which then goes to the other side.
    void make_room_for_painting(bool is_painting);

    // A sentence goes on while its player is rescued, and Escape has ended it before any screen hears of it.
    void close_menu() override {}
    bool consume_escape() override { return false; }
    void set_available(bool is_available) override;
    bool handle_input(InputEvent& event, bool can_open) override;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void on_resized() override { _arrange(); }
    void on_unused_input(InputEvent& event) override;
    void on_key_inside(InputEvent& event) override;

private:
    // How the player wants it.
    void _toggle_chat();
    void _toggle_focus();
    void _set_state(ChatLayout::State state);
    void _toggle_collapsed();
    void _toggle_height();
    void _follow_settings(const PlayerSettings& settings);

    // What is typed.
    bool _is_over_chat(Vec2 place) const;
    bool _take_key(const InputEvent& event);
    bool _take_button(const InputEvent& event);
    bool _begin_command();
    void _send();
    void _end_sending();
    void _confirm(const std::string& body);
    void _reject(const std::string& why);
    void _remember_draft();
    void _save_draft();

    // What is seen.
    void _show_history();
    void _show_status(const std::string& status);
    void _show_time();
    void _show_handles();
    void _show_parts();
    void _arrange(double seconds = 0);
    void _fade();

    Collaborators _with;
    ChatCommands _commands;
    ChatLayout::Wish _wish;
    bool _is_available = false;
    bool _has_left_line = false;      // for the game, without putting the chat away
    bool _has_unread = false;         // came while it was collapsed
    std::string _before_slash;        // what was in the line when a command began
    std::optional<std::string> _sent; // and not yet heard
    double _last_heard = -INFINITY;
    float _fades_to = 1;
    Animation _moving, _fading, _draft_timer;

    SpeechBubbles* _speech = nullptr;
    TextField* _entry = nullptr;
    Control* _panel = nullptr;
    Button *_collapse_button = nullptr, *_height_button = nullptr;
};
