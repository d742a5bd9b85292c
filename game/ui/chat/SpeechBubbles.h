#pragma once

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
        const Control* shop_prompt = nullptr; // what the shopkeeper calls
    };
    void setup(const Collaborators& collaborators);

    // Whoever speaks again is heard no more with what he said before.
    void say(const NetworkChatProtocol::Message& line);
    void remove(int speaker) {
        remove_if([speaker](const Bubble& bubble) { return bubble.speaker == speaker; });
    }
    struct Bubble {
        int speaker;
        std::string fingerprint;
        Control* control;
        double ends_at;
        Vec2 shift{0, 0}; // from its place, so that newer words can be read
    };
    void remove_if(const std::function<bool(const Bubble&)>& is_unwanted);

protected:
    void on_frame(double seconds) override;

private:
    // Where his head is seen; nothing when it can't be.
    std::optional<Vec2> _find_speaker(int peer_id) const;
    // Beside the places that are taken already; false when there is no room.
    bool _place(Bubble& bubble, Vec2 point, std::vector<Rect>& taken, double seconds) const;
    // How far up a box must go to be clear of them.
    static float _above(std::vector<Rect>& taken, Rect box, float spare);

    static constexpr float GAP = 4; // between two

    Collaborators _with;
    AnimaleseVoice* _voice = nullptr;
    std::vector<Bubble> _bubbles; // the oldest first, one for each who speaks
};
