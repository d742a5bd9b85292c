/*
 * Finds paint colours in the fixed table COLORS by their text id. The lookups all come down to
 * get_number, so for an unknown id get_entry gives an empty entry and get_display_name gives
 * "Unknown".
 */
#include "game/drawing/SurfaceDrawingPalette.h"

namespace SurfaceDrawingPalette {

bool has_color(std::string_view color_id) { return !get_entry(color_id).id.empty(); }

int get_number(std::string_view color_id) {
    const auto found = std::ranges::find(COLORS, color_id, &Entry::id);
    return found == COLORS.end() ? 0 : int(found - COLORS.begin()) + 1;
}

Entry get_entry(std::string_view color_id) {
    const int number = get_number(color_id);
    return number == 0 ? Entry() : COLORS[size_t(number) - 1];
}

Color get_color(std::string_view color_id) { return get_entry(color_id).get_color(); }

std::string get_display_name(std::string_view color_id) {
    return has_color(color_id) ? std::string(get_entry(color_id).name) : "Unknown";
}

std::vector<std::string> filter_unlocked_ids(const std::vector<std::string>& unlocked_ids) {
    std::vector<std::string> ids;
    for (const std::string& id : unlocked_ids)
        if (has_color(id) && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    // {"blue", "mud", "blue"} leaves {"blue"}; {"mud"} leaves nothing, so the default steps in and
    // the result has at least one colour.
    if (ids.empty()) ids.emplace_back(DEFAULT_COLOR_ID);
    return ids;
}

} // namespace SurfaceDrawingPalette
