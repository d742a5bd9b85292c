#pragma once

#include <span>

#include "engine/core/Node.h"

class PlayerWallet;

// Something that the art shop sells for painting: a colour, a brush or a grid.
struct ArtProduct {
    std::string_view id;
    std::string_view color_id = {};
    int brush_size = -1;
    int grid_size = -1;
};

// Which art products a player owns, one bit for each.
class PlayerArtUnlocks : public Node {
public:
    // A product's place here is its bit, for ever.
    static constexpr std::array<ArtProduct, 13> PRODUCTS{{
        {.id = "marker_ocean_teal", .color_id = "ocean_teal"},
        {.id = "marker_coral", .color_id = "coral"},
        {.id = "marker_sunny", .color_id = "sunny"},
        {.id = "marker_leaf", .color_id = "leaf"},
        {.id = "marker_blue", .color_id = "blue"},
        {.id = "marker_violet", .color_id = "violet"},
        {.id = "marker_charcoal", .color_id = "charcoal"},
        {.id = "brush_2x", .brush_size = 2},
        {.id = "brush_3x", .brush_size = 3},
        {.id = "brush_4x", .brush_size = 4},
        {.id = "grid_32x", .grid_size = 32},
        {.id = "grid_64x", .grid_size = 64},
        {.id = "grid_128x", .grid_size = 128},
    }};
    static constexpr std::span<const ArtProduct> COLOR_PRODUCTS{PRODUCTS.data(), 7};
    static constexpr std::span<const ArtProduct> BRUSH_PRODUCTS{PRODUCTS.data() + 7, 3};
    static constexpr std::span<const ArtProduct> GRID_PRODUCTS{PRODUCTS.data() + 10, 3};
    static constexpr int ALL_UNLOCK_MASK = 8191;

    // What everybody has, and every size that there is.
    static constexpr int BASE_BRUSH_SIZE = 1, BASE_GRID_SIZE = 16;
    static constexpr std::array<int, 4> BRUSH_SIZES{1, 2, 3, 4}, GRID_SIZES{16, 32, 64, 128};

    Signal<int> unlocks_changed; // mask

    static int get_product_bit(std::string_view product_id); // -1 for what is no product
    static bool is_product_id(std::string_view product_id) { return get_product_bit(product_id) >= 0; }
    static int resulting_mask(int current_mask, std::string_view product_id);
    // Empty or -1 when the product is of another kind, or none.
    static std::string color_id_for_product(std::string_view product_id);
    static int brush_size_for_product(std::string_view product_id);
    static int grid_size_for_product(std::string_view product_id);

    int get_unlock_mask() const { return _mask; }
    bool owns_product(std::string_view product_id) const;
    bool unlock_product(std::string_view product_id);
    bool purchase_product(std::string_view product_id, PlayerWallet* wallet, int64_t cost);

    std::vector<std::string> get_unlocked_color_ids() const;
    std::vector<int> get_unlocked_brush_sizes() const;
    std::vector<int> get_unlocked_grid_sizes() const;
    bool is_color_unlocked(std::string_view color_id) const;
    bool is_brush_size_unlocked(int brush_size) const;
    bool is_grid_size_unlocked(int grid_size) const;

    bool restore_mask(int64_t value);

private:
    int _mask = 0;
};
