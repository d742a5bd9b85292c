#pragma once

#include <span>

#include "game/progression/PlayerArtUnlocks.h"

// What the art shop sells: the art kit, and then markers, brushes and grids for it.
namespace ArtShopStock {

constexpr std::string_view ART_KIT_ITEM_ID = "art_kit";
constexpr int64_t UPGRADE_PRICE = 50; // of each marker, brush and grid
constexpr std::span<const ArtProduct> MARKER_PRODUCTS = PlayerArtUnlocks::COLOR_PRODUCTS;
constexpr std::span<const ArtProduct> BRUSH_PRODUCTS = PlayerArtUnlocks::BRUSH_PRODUCTS;
constexpr std::span<const ArtProduct> GRID_PRODUCTS = PlayerArtUnlocks::GRID_PRODUCTS;

std::string get_display_name(std::string_view product_id);
std::string get_description(std::string_view product_id);

} // namespace ArtShopStock
