#pragma once

#include "engine/core/Animation.h"
#include "engine/interface/Control.h"

class AnimaleseVoice;
class ControllerMappingManager;
class Label;
class Player;
class TypewriterReveal;

// What the shopkeeper calls to whoever stands before the counter, in a bubble over his head.
class ShopPrompt : public Control {
public:
    static constexpr double SHOP_SPEECH_CHARACTERS_PER_SECOND = 28, SHOP_ANIMALESE_BASE_PITCH = 1.08;
    static constexpr std::string_view SHOP_ANIMALESE_VOICE_ID = "natural";

    void setup(Player& player, const TypewriterReveal& reveal);
    void setup_controller_mapping(const ControllerMappingManager& controllers);
    // Every frame. He speaks whenever the prompt comes on the screen.
    void present(bool is_wanted, Vec3 over_his_head);

protected:
    void on_first_input(InputEvent& event) override;

private:
    void _make_room_for(const Label& key);
    bool _place_over(Vec3 his_head);
    void _speak();

    Ref<Player> _player;
    const TypewriterReveal* _reveal = nullptr;
    const ControllerMappingManager* _controllers = nullptr;
    AnimaleseVoice* _voice = nullptr;
    Animation _speech;
};
