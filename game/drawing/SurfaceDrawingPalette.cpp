#include "game/drawing/SurfaceDrawingPalette.h"

namespace SurfaceDrawingPalette {

bool has_color(std::string_view color_id) { return !get_entry(color_id).id.empty(); }

Entry get_entry(std::string_view color_id) {
    const auto found = std::ranges::find(COLORS, color_id, &Entry::id);
    return found == COLORS.end() ? Entry() : *found;
}

Color get_color(std::string_view color_id) { return get_entry(color_id).get_color(); }

std::string get_display_name(std::string_view color_id) {
    return has_color(color_id) ? std::string(get_entry(color_id).name) : "Unknown";
}

std::vector<std::string> filter_unlocked_ids(const std::vector<std::string>& unlocked_ids) {
    std::vector<std::string> ids;
    for (const std::string& id : unlocked_ids)
        if (has_color(id) && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    if (ids.empty()) ids.emplace_back(DEFAULT_COLOR_ID);
    return ids;
}

} // namespace SurfaceDrawingPalette
