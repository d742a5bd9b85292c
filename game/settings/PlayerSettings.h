#pragma once

#include <string>

#include "engine/core/Entries.h"
#include "engine/core/Math.h"

// What a player has set on this device.
class PlayerSettings {
public:
    static constexpr double MIN_AUTO_CLICK_INTERVAL = 0.1, MAX_AUTO_CLICK_INTERVAL = 0.5;
    static constexpr double MIN_MOUSE_SENSITIVITY = 0.001, MAX_MOUSE_SENSITIVITY = 0.012;
    static constexpr double MIN_CONTROLLER_SENSITIVITY = 0.5, MAX_CONTROLLER_SENSITIVITY = 5.0;
    static constexpr int MIN_WORLD_PIXEL_SIZE = 1, MAX_WORLD_PIXEL_SIZE = 5, DEFAULT_WORLD_PIXEL_SIZE = 3;
    static constexpr int MIN_UI_PIXEL_SIZE = 1, MAX_UI_PIXEL_SIZE = 5, DEFAULT_UI_PIXEL_SIZE = 3;
    static constexpr int MAX_CHAT_DRAFT_CHARACTERS = 256;
    // Displays lower than this get larger pixels.
    static constexpr int COMPACT_DISPLAY_HEIGHT = 560;

    // While the reel is held against a barrier, it strikes by itself once in each interval of so many
    // seconds.
    bool auto_click_enabled = false;
    double auto_click_interval = 0.2;

    double mouse_camera_sensitivity = 0.005;    // radians for each pixel
    double controller_camera_sensitivity = 2.5; // radians a second with the stick at its end
    bool invert_camera_y = false;

    std::string chat_draft; // typed and not yet sent
    bool chat_collapsed = false;
    bool chat_dock_right = false;
    bool chat_mobile_mode = false;
    bool paint_dock_right = true;

    // How coarse the picture is; 1 is as fine as the display.
    int world_pixel_size = DEFAULT_WORLD_PIXEL_SIZE;
    int ui_pixel_size = DEFAULT_UI_PIXEL_SIZE;

    // As they stand in the file. Sizes and texts that it has too large are cut down; all else must be right.
    static void describe(Entries<PlayerSettings>& entries);
    // Whether the file can hold them.
    bool is_valid() const;
    bool operator==(const PlayerSettings&) const = default;

    // In how many rows the world and the interface are drawn on a display of this height.
    static int get_world_grid_height(int pixel_size, int displayed_height);
    static int get_ui_render_height(int pixel_size, int displayed_height);
    // The same for both sides, in the shape of the display.
    static Vec2i get_world_grid_size(int pixel_size, Vec2i displayed_size);
};
