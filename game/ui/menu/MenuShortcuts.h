#pragma once

#include "engine/core/Node.h"

class ControllerMappingManager;
class PlayerMenu;

// The keys that open and close the player menu and turn its pages, whatever has the focus in it.
class MenuShortcuts : public Node {
public:
    void setup(PlayerMenu& menu, ControllerMappingManager& controllers);

protected:
    void on_first_input(InputEvent& event) override;

private:
    bool _turn_page(const InputEvent& event);
    bool _open_section(const InputEvent& event);
    bool _open_or_close(const InputEvent& event);

    PlayerMenu* _menu = nullptr;
    Ref<ControllerMappingManager> _controllers;
};
