/*
 * Ties each setting to its place in the file, and turns pixel sizes into rows to draw. describe()
 * builds one throwaway object whose member initialisers call the _kept and _needed helpers; these
 * add an entry for each setting and hand back its default. The same entries then serve reading,
 * writing and is_valid().
 */
#include "game/settings/PlayerSettings.h"

namespace {

// For pixel sizes 1 to 5; the first is never asked for.
using Heights = std::array<int, 5>;
constexpr Heights WORLD_DESKTOP_GRID_HEIGHTS{0, 540, 360, 216, 96},
    WORLD_COMPACT_GRID_HEIGHTS{0, 360, 240, 144, 72};
constexpr Heights UI_DESKTOP_RENDER_HEIGHTS{0, 612, 504, 396, 288},
    UI_COMPACT_RENDER_HEIGHTS{0, 408, 336, 264, 192};

// Size 3 on a display 1080 high takes heights[2], which is 360 rows for the world. A display 200
// high gets 240 from the compact table, cut to 200, so that no more rows are drawn than shown.
int render_height(int pixel_size, int displayed_height, const Heights& desktop, const Heights& compact) {
    const int displayed = std::max(displayed_height, 1);
    if (pixel_size <= 1) return displayed;
    const Heights& heights = displayed < PlayerSettings::COMPACT_DISPLAY_HEIGHT ? compact : desktop;
    return std::min(heights[size_t(std::min(pixel_size, 5)) - 1], displayed);
}

} // namespace

// ---- The file

void PlayerSettings::describe(Entries<PlayerSettings>& entries) {
    const PlayerSettings telling(entries);
    entries.add(
        "accessibility/use_readable_interface_font", // which there was a choice of, once
        [](const Self&) { return true; },
        [](Self&, const Value& value, Integers) { return value.is_null() || value.to_boolean(); });
}

int PlayerSettings::_kept(const char* key, int Self::*setting, int first, int least, int most) const {
    if (!_told) return first;
    _told->add(
        key, [=](const Self& settings) { return settings.*setting; },
        [=](Self& settings, const Value& value, Integers) {
            // What is no whole number becomes the default. The clamp comes before the narrowing to
            // int, so that huge numbers cannot wrap.
            const int64_t wanted = value.to_whole_number().value_or(first);
            settings.*setting = int(std::clamp<int64_t>(wanted, least, most));
            return true;
        });
    return first;
}

std::string PlayerSettings::_kept(const char* key, std::string Self::*setting, size_t most) const {
    if (!_told) return {};
    _told->add(
        key,
        [=](const Self& settings) {
            const std::string& text = settings.*setting;
            // Empty text is written as null, which the reader below accepts as empty.
            return text.empty() ? Value() : Value(text);
        },
        [=](Self& settings, const Value& value, Integers) {
            settings.*setting = Text::first(value.text_or(""), most);
            return value.is_null() || value.to_text();
        });
    return {};
}

bool PlayerSettings::is_valid() const {
    // Reading cuts values down, so one beyond its limits comes back different: a pixel size of 9
    // is read as 5, and the dictionaries no longer match.
    const Dictionary kept = Entries<PlayerSettings>::write(*this);
    const std::optional<PlayerSettings> read = Entries<PlayerSettings>::read(kept);
    return read && Entries<PlayerSettings>::write(*read) == kept;
}

// ---- Pixels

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
    // At 1920 by 1080 and size 3 this is 360 * 1920 / 1080 = 640.
    const int width = int(round_to_integer(double(height) * displayed.x / displayed.y));
    return {std::max(width, 1), height};
}
