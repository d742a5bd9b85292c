#pragma once

#include <optional>

#include "engine/interface/Control.h"
#include "game/settings/ControllerRoles.h"

class ControllerMappingManager;

// Shows what each button and stick of the active controller does, and lets the player press what shall do it
// instead: for one role, or for all of them one after another.
class ControllerMappingPanel : public Control {
public:
    // So long must the controller be let go before the next input is awaited.
    static constexpr double CAPTURE_NEUTRAL_SECONDS = 0.22;

    void setup(ControllerMappingManager& mapping_manager);
    void open_panel();
    void close_panel();
    bool is_open() const { return is_visible(); }
    // Whether the next input of the controller becomes a binding.
    bool is_capturing() const { return is_open() && !_capturing_role.empty(); }
    // Out of the capture, or out of the panel.
    void request_back();

    Signal<> closed;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void on_first_input(InputEvent& event) override;

private:
    void _say(const std::string& message);
    void _refresh_rows();
    void _refresh_buttons();

    void _begin_auto_map();
    void _begin_capture(std::string_view role);
    void _begin_step(std::string_view role);
    void _end_capture(const std::string& message = {});
    std::string _prompt() const;

    void _observe(InputEvent& event);
    void _try(const InputEvent& event);

    Ref<ControllerMappingManager> _mapping_manager;
    std::string _capturing_role; // whose input is awaited; empty when none is
    int _capture_device_id = 0;
    std::optional<double> _neutral_elapsed; // while it waits for the controller to be let go
    std::optional<size_t> _auto_map_index;  // in ROLE_ORDER, while it asks for all
    ControllerBindings _auto_map_draft;     // stored at the end
};
