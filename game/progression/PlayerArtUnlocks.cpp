/*
 * Keeps the owned art products as bits of one mask, where a product's place in PRODUCTS is its
 * bit; reordering that list would change what an existing mask means. Buying takes the coins first
 * and then sets the bit. Unlocking goes through restore_mask, which checks the range and tells
 * listeners.
 */
#include "game/progression/PlayerArtUnlocks.h"

#include "engine/core/Instance.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/economy/PlayerWallet.h"

namespace {

const ArtProduct& find_product(std::string_view product_id) {
    // Stands for an unknown id, so the getters below answer with the default members of a product.
    // It is static because a reference to it is returned.
    static constexpr ArtProduct nothing;
    const int bit = PlayerArtUnlocks::get_product_bit(product_id);
    return bit < 0 ? nothing : PlayerArtUnlocks::PRODUCTS[size_t(bit)];
}

bool contains(const auto& list, const auto& value) { return std::ranges::find(list, value) != list.end(); }

} // namespace

int PlayerArtUnlocks::get_product_bit(std::string_view product_id) {
    const auto found = std::ranges::find(PRODUCTS, product_id, &ArtProduct::id);
    return found == PRODUCTS.end() ? -1 : int(found - PRODUCTS.begin());
}

int PlayerArtUnlocks::resulting_mask(int current_mask, std::string_view product_id) {
    const int bit = get_product_bit(product_id);
    // Bit 2 on a mask of 1 gives 1 | 4 = 5. An unknown id leaves the mask as it is.
    return bit < 0 ? current_mask : current_mask | 1 << bit;
}

std::string PlayerArtUnlocks::color_id_for_product(std::string_view product_id) {
    return std::string(find_product(product_id).color_id);
}
int PlayerArtUnlocks::brush_size_for_product(std::string_view product_id) {
    return find_product(product_id).brush_size;
}
int PlayerArtUnlocks::grid_size_for_product(std::string_view product_id) {
    return find_product(product_id).grid_size;
}

bool PlayerArtUnlocks::owns_product(std::string_view product_id) const {
    // An unknown id doesn't change the mask either and would pass for owned, hence the first
    // check.
    return is_product_id(product_id) && resulting_mask(_mask, product_id) == _mask;
}

bool PlayerArtUnlocks::unlock_product(std::string_view product_id) {
    const int mask = resulting_mask(_mask, product_id);
    // False for a product that is owned already or unknown, as neither changes the mask.
    return mask != _mask && restore_mask(mask);
}

bool PlayerArtUnlocks::purchase_product(std::string_view product_id, PlayerWallet* wallet, int64_t cost) {
    // The mask is compared before the debit, so an owned or unknown product costs nothing.
    if (!wallet || resulting_mask(_mask, product_id) == _mask || !wallet->debit(cost)) return false;
    if (unlock_product(product_id)) return true;
    // The coins are already gone here, so they are paid back when the unlock was refused.
    if (!wallet->credit(cost)) instance().log().error("Art upgrade purchase rollback failed.");
    return false;
}

std::vector<std::string> PlayerArtUnlocks::get_unlocked_color_ids() const {
    // The default color needs no product and is in the list even when the mask is 0.
    std::vector<std::string> ids{std::string(SurfaceDrawingPalette::DEFAULT_COLOR_ID)};
    for (const ArtProduct& product : COLOR_PRODUCTS)
        if (owns_product(product.id)) ids.emplace_back(product.color_id);
    return ids;
}

std::vector<int> PlayerArtUnlocks::get_unlocked_brush_sizes() const {
    std::vector<int> sizes{BASE_BRUSH_SIZE};
    for (const ArtProduct& product : BRUSH_PRODUCTS)
        if (owns_product(product.id)) sizes.push_back(product.brush_size);
    return sizes;
}

std::vector<int> PlayerArtUnlocks::get_unlocked_grid_sizes() const {
    std::vector<int> sizes{BASE_GRID_SIZE};
    for (const ArtProduct& product : GRID_PRODUCTS)
        if (owns_product(product.id)) sizes.push_back(product.grid_size);
    return sizes;
}

bool PlayerArtUnlocks::is_color_unlocked(std::string_view color_id) const {
    return contains(get_unlocked_color_ids(), color_id);
}
bool PlayerArtUnlocks::is_brush_size_unlocked(int size) const {
    return contains(get_unlocked_brush_sizes(), size);
}
bool PlayerArtUnlocks::is_grid_size_unlocked(int size) const {
    return contains(get_unlocked_grid_sizes(), size);
}

bool PlayerArtUnlocks::restore_mask(int64_t value) {
    // Checked while still 64 bits wide: cut to an int first, a value like 4294967297 would pass as
    // 1.
    if (value < 0 || value > ALL_UNLOCK_MASK) return false;
    const int mask = int(value);
    // Restoring the mask that is already in place succeeds, but emits nothing.
    if (std::exchange(_mask, mask) != mask) unlocks_changed.emit(mask);
    return true;
}
