#pragma once

#include "engine/core/Value.h"
#include "engine/interface/StageBox.h"
#include "game/settings/PlayerSettings.h"

class Camera;
class ControllerMappingManager;
class Node3D;

// The player's animal, to be looked at from all sides: turned with the right mouse button, the arrow keys or
// the right stick, and brought nearer with shift and the wheel. Its pixels are as large as those of the
// world.
class ProfilePreview : public StageBox {
public:
    static constexpr double FRONT_FACING_YAW = PI;
    static constexpr double DEFAULT_CAMERA_PITCH = 0.12, MOST_CAMERA_PITCH = 0.55;
    static constexpr double MIN_CAMERA_DISTANCE = 1.05, MAX_CAMERA_DISTANCE = 2.8,
                            DEFAULT_CAMERA_DISTANCE = 1.9;
    static constexpr double CAMERA_ZOOM_STEP = 0.14, CAMERA_TARGET_HEIGHT = 0.95;

    ProfilePreview();
    static void describe(Fields& fields);

    double drag_sensitivity = 0.012; // radians for each pixel
    double keyboard_speed = 1.8;     // radians a second
    std::string closed_eyes;
    std::vector<std::string> blinking_eyes;

    void setup_controller_mapping(const ControllerMappingManager& controllers);
    void set_world_pixel_size(int pixel_size);
    // A look that the catalog refuses changes nothing.
    void apply_appearance_profile(const Dictionary& appearance);
    void reset_view();

    // How many pixels a control on the stage has, as coarse as those of the world.
    static Vec2i calculate_pixelated_grid_size(Vec2 control_size, Vec2 window_size, int pixel_size);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void on_input(InputEvent& event) override;
    void on_first_input(InputEvent& event) override;
    void on_resized() override { _refresh_pixels(); }

private:
    void _refresh_pixels();
    void _set_dragging(bool is_dragging);
    void _turn(double yaw, double pitch = 0);
    void _place_camera();
    void _fit_into_view();
    double _wanted_turn() const; // from -1 to 1
    void _blink(double seconds);

    Ref<const ControllerMappingManager> _controllers;
    Node3D* _visuals = nullptr;
    Camera* _camera = nullptr;
    Dictionary _appearance;
    int _world_pixel_size = PlayerSettings::DEFAULT_WORLD_PIXEL_SIZE;
    double _yaw = 0, _pitch = DEFAULT_CAMERA_PITCH, _distance = DEFAULT_CAMERA_DISTANCE;
    bool _is_dragging = false, _has_closed_eyes = false;
    double _until_blink = 0;
};
