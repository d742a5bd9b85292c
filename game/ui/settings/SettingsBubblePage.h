#pragma once

#include "game/ui/components/bubble_menu/BubblePage.h"

// A page of a menu that is made of bubbles, such as each page of the settings. The keys lead through its
// bubbles one after another.
class SettingsBubblePage : public BubblePage {
public:
    static void describe(Fields& fields);

    void focus_initial() override { _focus(_initial_focus); }
    void focus_back() { _focus(_back_focus); }

protected:
    void on_ready() override;

private:
    void _set_focus_order(const std::vector<BubbleButton*>& bubbles);
    void _focus(const std::string& name);

    // Names of controls. Without an order, all bubbles take the focus as they stand in the cluster.
    std::vector<std::string> _focus_order;
    std::string _initial_focus, _back_focus;
};
