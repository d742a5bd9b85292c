#pragma once

#include <string>

#include "engine/core/Entries.h"
#include "engine/core/Math.h"

// What a player has set on this device. Each setting tells in its own line all there is to say of it: where
// the file keeps it, what holds at first, and its limits.
class PlayerSettings {
    Entries<PlayerSettings>* _told = nullptr; // first, as they tell it to this one while describe() listens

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
    bool auto_click_enabled = _needed("accessibility/auto_click_enabled", &Self::auto_click_enabled, false);
    double auto_click_interval = _needed("accessibility/auto_click_interval", &Self::auto_click_interval, 0.2,
                                         MIN_AUTO_CLICK_INTERVAL, MAX_AUTO_CLICK_INTERVAL);

    // In radians: for each pixel, and a second with the stick at its end.
    double mouse_camera_sensitivity = _needed("camera/mouse_sensitivity", &Self::mouse_camera_sensitivity,
                                              0.005, MIN_MOUSE_SENSITIVITY, MAX_MOUSE_SENSITIVITY);
    double controller_camera_sensitivity =
        _needed("camera/controller_sensitivity", &Self::controller_camera_sensitivity, 2.5,
                MIN_CONTROLLER_SENSITIVITY, MAX_CONTROLLER_SENSITIVITY);
    bool invert_camera_y = _needed("camera/invert_vertical", &Self::invert_camera_y, false);

    // What is typed and not yet sent.
    std::string chat_draft = _kept("presentation/chat_draft", &Self::chat_draft, MAX_CHAT_DRAFT_CHARACTERS);
    bool chat_collapsed = _kept("presentation/chat_collapsed", &Self::chat_collapsed, false);
    bool chat_dock_right = _kept("presentation/chat_dock_right", &Self::chat_dock_right, false);
    bool chat_mobile_mode = _kept("presentation/chat_mobile_mode", &Self::chat_mobile_mode, false);
    bool paint_dock_right = _kept("presentation/paint_dock_right", &Self::paint_dock_right, true);

    // How coarse the picture is; 1 is as fine as the display.
    int world_pixel_size = _kept("presentation/world_pixel_size", &Self::world_pixel_size,
                                 DEFAULT_WORLD_PIXEL_SIZE, MIN_WORLD_PIXEL_SIZE, MAX_WORLD_PIXEL_SIZE);
    int ui_pixel_size = _kept("presentation/ui_pixel_size", &Self::ui_pixel_size, DEFAULT_UI_PIXEL_SIZE,
                              MIN_UI_PIXEL_SIZE, MAX_UI_PIXEL_SIZE);

    PlayerSettings() = default;
    static void describe(Entries<PlayerSettings>& entries);
    // Whether the file can hold them.
    bool is_valid() const;
    bool operator==(const PlayerSettings&) const = default;

    // In how many rows the world and the interface are drawn on a display of this height.
    static int get_world_grid_height(int pixel_size, int displayed_height);
    static int get_ui_render_height(int pixel_size, int displayed_height);
    // The same for both sides, in the shape of the display.
    static Vec2i get_world_grid_size(int pixel_size, Vec2i displayed_size);

private:
    using Self = PlayerSettings;
    explicit PlayerSettings(Entries<Self>& told) : _told(&told) {}

    // A file that is older than the setting lacks it. Whole numbers and texts that are too large are cut
    // down.
    template <class T, class... Limits>
    T _kept(const char* key, T Self::*setting, std::type_identity_t<T> first, Limits... limits) const {
        _needed(key, setting, first, limits...);
        if (_told) _told->may_lack();
        return first;
    }
    int _kept(const char* key, int Self::*setting, int first, int least, int most) const;
    std::string _kept(const char* key, std::string Self::*setting, size_t most) const;
    // Only for those that the first file had already: without them a file is worth nothing.
    template <class T, class... Limits>
    T _needed(const char* key, T Self::*setting, std::type_identity_t<T> first, Limits... limits) const {
        if (_told) _told->add(key, setting, limits...);
        return first;
    }
};
