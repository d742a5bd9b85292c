#include "game/settings/PlayerSettings.h"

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

} // namespace

void PlayerSettings::describe(Entries<PlayerSettings>& entries) {
    using Settings = PlayerSettings;
    entries.add("accessibility/auto_click_enabled", &Settings::auto_click_enabled);
    entries.add("accessibility/auto_click_interval", &Settings::auto_click_interval, MIN_AUTO_CLICK_INTERVAL,
                MAX_AUTO_CLICK_INTERVAL);
    entries.add(
        "accessibility/use_readable_interface_font", // which there was a choice of, once
        [](const Settings&) { return true; },
        [](Settings&, const Value& value, Integers) { return value.is_null() || value.to_boolean(); });
    entries.add("camera/mouse_sensitivity", &Settings::mouse_camera_sensitivity, MIN_MOUSE_SENSITIVITY,
                MAX_MOUSE_SENSITIVITY);
    entries.add("camera/controller_sensitivity", &Settings::controller_camera_sensitivity,
                MIN_CONTROLLER_SENSITIVITY, MAX_CONTROLLER_SENSITIVITY);
    entries.add("camera/invert_vertical", &Settings::invert_camera_y);

    entries.add(
        "presentation/chat_draft",
        [](const Settings& settings) {
            return settings.chat_draft.empty() ? Value() : Value(settings.chat_draft);
        },
        [](Settings& settings, const Value& value, Integers) {
            settings.chat_draft = Text::first(value.text_or(""), MAX_CHAT_DRAFT_CHARACTERS);
            return value.is_null() || value.to_text();
        });
    for (const auto& [key, flag] : {std::pair("presentation/chat_collapsed", &Settings::chat_collapsed),
                                    {"presentation/chat_dock_right", &Settings::chat_dock_right},
                                    {"presentation/chat_mobile_mode", &Settings::chat_mobile_mode},
                                    {"presentation/paint_dock_right", &Settings::paint_dock_right}}) {
        entries.add(key, flag);
        entries.may_lack();
    }
    const auto add_pixel_size = [&](const char* key, int Settings::*size, int least, int most) {
        entries.add(
            key, [=](const Settings& settings) { return settings.*size; },
            [=](Settings& settings, const Value& value, Integers) {
                const int64_t wanted = value.to_whole_number().value_or(settings.*size);
                settings.*size = int(std::clamp<int64_t>(wanted, least, most));
                return true;
            });
    };
    add_pixel_size("presentation/world_pixel_size", &Settings::world_pixel_size, MIN_WORLD_PIXEL_SIZE,
                   MAX_WORLD_PIXEL_SIZE);
    add_pixel_size("presentation/ui_pixel_size", &Settings::ui_pixel_size, MIN_UI_PIXEL_SIZE,
                   MAX_UI_PIXEL_SIZE);
}

bool PlayerSettings::is_valid() const {
    return Entries<PlayerSettings>::read(Entries<PlayerSettings>::write(*this)) == *this;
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
