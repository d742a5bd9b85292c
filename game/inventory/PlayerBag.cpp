/*
 * Stores one stack per item id and, apart from the stacks, the ids of the unlocked baits. New
 * quantities are checked against the catalog before anything is written, so adding fails until
 * setup() has given one. Removal goes by the owned quantity and does not ask the catalog. Each
 * successful change emits contents_changed after the data is in place, so that listeners read the
 * new state.
 */
#include "game/inventory/PlayerBag.h"

#include <set>

const ItemData* PlayerBag::_get_item(std::string_view item_id) const {
    return _catalog ? _catalog->get_valid_item(item_id) : nullptr;
}

bool PlayerBag::can_add_item(std::string_view item_id, int64_t quantity) const {
    const ItemData* item = _get_item(item_id);
    // The owned quantity is subtracted from the limit, not added to the request, so a huge request
    // cannot overflow. With a limit of 99 and 95 owned, 4 still fit and 5 are refused.
    return item && quantity > 0 && quantity <= item->get_stack_limit() - get_quantity(item_id);
}

bool PlayerBag::add_item(std::string_view item_id, int64_t quantity) {
    if (!can_add_item(item_id, quantity)) return false;
    const auto stack = std::ranges::find(_stacks, item_id, &OwnedItem::item_id);
    if (stack != _stacks.end())
        stack->quantity += quantity;
    else
        _stacks.push_back({std::string(item_id), quantity});
    // The lookup cannot be null, because can_add_item() has just found the item.
    if (_get_item(item_id)->is_bait() && !is_bait_unlocked(item_id)) _unlocked_baits.emplace_back(item_id);
    contents_changed.emit();
    return true;
}

bool PlayerBag::remove_item(std::string_view item_id, int64_t quantity) {
    // A missing stack counts as 0, so any positive request for it ends here and the search below
    // is sure to find one.
    if (quantity <= 0 || quantity > get_quantity(item_id)) return false;
    const auto stack = std::ranges::find(_stacks, item_id, &OwnedItem::item_id);
    stack->quantity -= quantity;
    // No stack stays behind with quantity 0. The bait's unlocking is left as it is.
    if (stack->quantity == 0) _stacks.erase(stack);
    contents_changed.emit();
    return true;
}

int64_t PlayerBag::get_quantity(std::string_view item_id) const {
    const auto stack = std::ranges::find(_stacks, item_id, &OwnedItem::item_id);
    return stack == _stacks.end() ? 0 : stack->quantity;
}

bool PlayerBag::is_bait_unlocked(std::string_view item_id) const {
    return std::ranges::find(_unlocked_baits, item_id) != _unlocked_baits.end();
}

std::vector<OwnedItem> PlayerBag::get_unlocked_bait_items() const {
    std::vector<OwnedItem> baits;
    for (const std::string& item_id : _unlocked_baits) baits.push_back({item_id, get_quantity(item_id)});
    return baits;
}

// The whole list is checked before the move, so a refusal leaves the old stacks standing. The
// baits in it are not unlocked by this; replace_unlocked_bait_ids() has to be called for them.
bool PlayerBag::replace_all_items(std::vector<OwnedItem> items) {
    std::set<std::string_view> seen;
    for (const OwnedItem& stack : items) {
        const ItemData* item = _get_item(stack.item_id);
        if (!item || stack.quantity <= 0 || stack.quantity > item->get_stack_limit()) return false;
        if (!seen.insert(stack.item_id).second) return false;
    }
    _stacks = std::move(items);
    contents_changed.emit();
    return true;
}

bool PlayerBag::replace_unlocked_bait_ids(const std::vector<std::string>& item_ids) {
    // The default goes in first and is skipped below, so it leads wherever the list names it, or
    // even if it does not.
    std::vector<std::string> baits{std::string(DEFAULT_UNLOCKED_BAIT_ID)};
    std::set<std::string_view> seen;
    for (const std::string& item_id : item_ids) {
        if (item_id.empty() || !seen.insert(item_id).second) return false;
        if (item_id == DEFAULT_UNLOCKED_BAIT_ID) continue;
        const ItemData* item = _get_item(item_id);
        if (!item || !item->is_bait()) return false;
        baits.push_back(item_id);
    }
    _unlocked_baits = std::move(baits);
    contents_changed.emit();
    return true;
}
