#pragma once

#include <map>

#include "engine/interface/Control.h"
#include "game/network/chat/NetworkChatProtocol.h"

class AnimaleseVoice;
class Player;
class PlayerSpawnService;
class TypewriterReveal;

// What is being said, over the heads of those who say it. The words appear letter by letter, in the speaker's
// own voice, and stay a while.
class SpeechBubbles : public Control {
public:
    static constexpr double SPEECH_SECONDS = 6; // after the last letter

    struct Collaborators {
        PlayerSpawnService* avatars = nullptr;
        Player* player = nullptr; // through whose camera all is seen
        const TypewriterReveal* reveal = nullptr;
    };
    void setup(const Collaborators& collaborators);
    // Pixels of the window for one unit.
    void set_output_scale(float scale) { _output_scale = scale; }

    // Whoever speaks again is heard no more with what he said before.
    void say(const NetworkChatProtocol::Message& line);
    void remove(int peer_id);
    void remove_if(const std::function<bool(const std::string& fingerprint)>& is_unwanted);

protected:
    void on_frame(double seconds) override;

private:
    struct Bubble {
        Ref<Control> control;
        double ends_at;
        std::string fingerprint;
    };
    // False when it can't be seen.
    bool _place(Control& bubble, int peer_id) const;

    Collaborators _with;
    AnimaleseVoice* _voice = nullptr;
    float _output_scale = 1;
    std::map<int, Bubble> _bubbles; // by who speaks
};
