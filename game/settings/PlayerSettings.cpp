#include "game/settings/PlayerSettings.h"

#include "engine/core/Text.h"

namespace {

// For pixel sizes 1 to 5; the first is never asked for.
using Heights = std::array<int, 5>;
constexpr Heights WORLD_DESKTOP_GRID_HEIGHTS{0, 540, 360, 216, 96},
    WORLD_COMPACT_GRID_HEIGHTS{0, 360, 240, 144, 72};
constexpr Heights UI_DESKTOP_RENDER_HEIGHTS{0, 612, 504, 396, 288},
    UI_COMPACT_RENDER_HEIGHTS{0, 408, 336, 264, 192};

int render_height(int pixel_size, int displayed_height, const Heights& desktop, const Heights& compact) {
    const int displayed = std::max(displayed_height, 1);
    if (pixel_size <= 1) return displayed;
    const Heights& heights = displayed < PlayerSettings::COMPACT_DISPLAY_HEIGHT ? compact : desktop;
    return std::min(heights[size_t(std::min(pixel_size, 5)) - 1], displayed);
}

// Nothing that isn't a number lies within.
bool is_within(double value, double least, double most) { return value >= least && value <= most; }

} // namespace

bool PlayerSettings::is_valid() const {
    return is_within(auto_click_interval, MIN_AUTO_CLICK_INTERVAL, MAX_AUTO_CLICK_INTERVAL) &&
           is_within(mouse_camera_sensitivity, MIN_MOUSE_SENSITIVITY, MAX_MOUSE_SENSITIVITY) &&
           is_within(controller_camera_sensitivity, MIN_CONTROLLER_SENSITIVITY, MAX_CONTROLLER_SENSITIVITY) &&
           Text::length(chat_draft) <= MAX_CHAT_DRAFT_CHARACTERS &&
           is_within(world_pixel_size, MIN_WORLD_PIXEL_SIZE, MAX_WORLD_PIXEL_SIZE) &&
           is_within(ui_pixel_size, MIN_UI_PIXEL_SIZE, MAX_UI_PIXEL_SIZE);
}

int PlayerSettings::get_world_grid_height(int pixel_size, int displayed_height) {
    return render_height(pixel_size, displayed_height, WORLD_DESKTOP_GRID_HEIGHTS,
                         WORLD_COMPACT_GRID_HEIGHTS);
}

int PlayerSettings::get_ui_render_height(int pixel_size, int displayed_height) {
    return render_height(pixel_size, displayed_height, UI_DESKTOP_RENDER_HEIGHTS, UI_COMPACT_RENDER_HEIGHTS);
}

Vec2i PlayerSettings::get_world_grid_size(int pixel_size, Vec2i displayed_size) {
    const Vec2i displayed = glm::max(displayed_size, Vec2i(1));
    const int height = get_world_grid_height(pixel_size, displayed.y);
    const int width = int(round_to_integer(double(height) * displayed.x / displayed.y));
    return {std::max(width, 1), height};
}
