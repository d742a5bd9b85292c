#pragma once

#include "engine/interface/Control.h"
#include "game/ui/hud/GameOverlay.h"
#include "game/ui/paint/SurfaceDrawingTool.h"

class Button;
class DropDown;
class PlayerArtUnlocks;

// What the art kit offers while it is out: it shows how the tool stands, and tells it what was chosen. It
// hangs from the top of the screen, with its colours along the right edge or the left one.
class SurfaceDrawingToolbar : public Control, public GameOverlay {
public:
    static constexpr float TOOLBAR_WIDTH = 580, TOOLBAR_HEIGHT = 373, COLOR_RAIL_WIDTH = 46;

    void setup(SurfaceDrawingTool& tool, PlayerArtUnlocks& unlocks);

    void set_dock_right(bool dock_right);

    void set_available(bool is_available) override;
    bool owns_pointer_event(const InputEvent& event) const override;
    bool handle_input(InputEvent& event, bool can_open) override;

protected:
    void on_ready() override;

private:
    using Tool = SurfaceDrawingTool;

    void _fill_list(const char* name, std::span<const int> sizes, bool (Tool::*choose)(int));
    void _show_list(const char* name, std::span<const int> sizes, int current,
                    bool (PlayerArtUnlocks::*is_unlocked)(int) const);
    void _on_hud_state_changed(const Tool::HudState& state);
    void _refresh(const Tool::HudState& state);

    Ref<Tool> _tool;
    Ref<PlayerArtUnlocks> _unlocks;
    bool _dock_right = true;
};
