#pragma once

#include "engine/interface/Panel.h"
#include "game/fishing/FightDisplay.h"

class FishingSpot;
struct ShownCatch;

// Tells a player what his line feels: a word on what is going on, the fight with a fish, and then what he has
// caught.
class FishingPanel : public Panel {
public:
    static constexpr double NEWS_SECONDS = 4; // for words that belong to no cast, such as "Used snack."
    static constexpr double LAST_WORDS_SECONDS = 2.5; // for how a cast ended, unless the next one begins

    void setup(FishingSpot& fishing_spot);

private:
    void _on_status_changed(const std::string& status);
    void _on_catch_display_changed(const FightDisplay& fight);
    void _on_showcase_changed(const ShownCatch& shown);
    void _say(const std::string& status, const std::string& details = "");
    void _show_fight(const FightDisplay& fight);
    void _apply_panel_rule();

    Ref<FishingSpot> _fishing_spot;
    Animation _news, _last_words;
    bool _is_showcase_active = false;
};
