/*
 * Turns a product id into the name and description that a shop shows. Both public functions go
 * through one lookup, which asks PlayerArtUnlocks for a color, a brush size and a grid size and
 * builds the two texts together.
 */
#include "game/economy/ArtShopStock.h"

#include "engine/core/Text.h"
#include "game/drawing/SurfaceDrawingPalette.h"

namespace ArtShopStock {

namespace {

struct Words {
    std::string name, description;
};

Words words_for(std::string_view product_id) {
    const std::string color_id = PlayerArtUnlocks::color_id_for_product(product_id);
    const int brush = PlayerArtUnlocks::brush_size_for_product(product_id);
    const int grid = PlayerArtUnlocks::grid_size_for_product(product_id);
    // The first match wins, in the order color, brush, grid. A brush size of 4 gives "4× brush".
    // An id that is none of them still gets a name, with an empty description.
    if (!color_id.empty())
        return {format("%s marker", SurfaceDrawingPalette::get_display_name(color_id)),
                "Unlocks this marker color in the Paint UI."};
    if (brush > 0)
        return {format("%d× brush", brush), format("Unlocks the %d× brush in the Paint UI.", brush)};
    if (grid > 0)
        return {format("%d×%d grid", grid, grid),
                format("Unlocks the %d×%d grid in the Paint UI.", grid, grid)};
    return {"Unknown art supply", ""};
}

} // namespace

std::string get_display_name(std::string_view product_id) { return words_for(product_id).name; }
std::string get_description(std::string_view product_id) { return words_for(product_id).description; }

} // namespace ArtShopStock
