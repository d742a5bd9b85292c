#pragma once

#include "game/ui/components/bubble_menu/BubblePage.h"

// A page of a menu that is made of bubbles, such as each page of the settings. The keys lead through its
// bubbles one after another, as they stand in the scene. One that they needn't reach has can_focus = false.
class SettingsBubblePage : public BubblePage {
public:
    static void describe(Fields& fields);

    void focus_initial() override { _focus(_initial_focus); }
    void focus_back() { _focus(_back_focus); }

protected:
    void on_ready() override;

private:
    void _focus(const std::string& name);

    // Names of controls.
    std::string _initial_focus, _back_focus;
};
