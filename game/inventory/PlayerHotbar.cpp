/*
 * Keeps item ids and catch ids in two parallel arrays, of which at most one has text at a given
 * index. Both ways of assigning check the id and then meet in _assign(), which moves it out of its
 * former slot and empties the other array there. setup() ties the slots to the bag and the cooler:
 * their change signals run _drop_what_is_gone(), which tests the ids again. Changes to the slots
 * are announced before the selection, after the data is final.
 */
#include "game/inventory/PlayerHotbar.h"

void PlayerHotbar::setup(PlayerBag& bag, std::shared_ptr<const ItemCatalog> catalog,
                         FishInventory* fish_inventory) {
    _bag = &bag;
    _catalog = std::move(catalog);
    _cooler = fish_inventory;
    bag.contents_changed.connect(this, &PlayerHotbar::_drop_what_is_gone);
    if (fish_inventory) fish_inventory->catches_changed.connect(this, &PlayerHotbar::_drop_what_is_gone);
    _drop_what_is_gone();
}

bool PlayerHotbar::assign_item(int slot_index, const std::string& item_id) {
    return _is_item_assignable(item_id) && _assign(slot_index, item_id, _items, _fish);
}

bool PlayerHotbar::assign_fish(int slot_index, const std::string& catch_id) {
    return _is_fish_assignable(catch_id) && _assign(slot_index, catch_id, _fish, _items);
}

bool PlayerHotbar::_assign(int slot_index, const std::string& id, Slots& to, Slots& other) {
    if (!_is_slot(slot_index)) return false;
    std::string& slot = to[size_t(slot_index)];
    // Already in place, so this succeeds without a signal.
    if (slot == id) return true;
    const std::string assigned = id; // it may be a slot's own text
    // Has to be worked out before the slots change. With slot 2 selected and holding an id that is
    // now assigned to slot 5, slot 2 becomes empty, so the selection changes although slot 5 is
    // not selected.
    const bool is_selection = slot_index == _selected || to[size_t(_selected)] == assigned;
    // The former place is emptied before the new one is written. The other way round, the new slot
    // would be cleared too.
    std::ranges::replace(to, assigned, std::string());
    slot = assigned;
    other[size_t(slot_index)].clear();
    _announce(is_selection);
    return true;
}

bool PlayerHotbar::clear_slot(int slot_index) {
    // A bad index ends here as well, since the getters give an empty text for it.
    if (get_assignment_kind(slot_index) == EMPTY) return false;
    _items[size_t(slot_index)].clear();
    _fish[size_t(slot_index)].clear();
    _announce(slot_index == _selected);
    return true;
}

bool PlayerHotbar::swap_slots(int from_index, int to_index) {
    if (!_is_slot(from_index) || !_is_slot(to_index) || from_index == to_index) return false;
    // Both arrays are swapped, so an item and a fish can change places.
    std::swap(_items[size_t(from_index)], _items[size_t(to_index)]);
    std::swap(_fish[size_t(from_index)], _fish[size_t(to_index)]);
    _announce(from_index == _selected || to_index == _selected);
    return true;
}

bool PlayerHotbar::select_slot(int slot_index) {
    if (!_is_slot(slot_index)) return false;
    if (slot_index == _selected) return true;
    _selected = slot_index;
    _announce_selection();
    return true;
}

bool PlayerHotbar::cycle_selection(int direction) {
    if (direction == 0) return false;
    // Going SLOT_COUNT - 1 steps forward is one step back and keeps the sum from being negative:
    // from slot 0 back is 8 % 9 = 8, and from slot 8 onward is 9 % 9 = 0.
    return select_slot((_selected + (direction > 0 ? 1 : SLOT_COUNT - 1)) % SLOT_COUNT);
}

PlayerHotbar::AssignmentKind PlayerHotbar::get_assignment_kind(int slot_index) const {
    if (!get_fish_catch_id(slot_index).empty()) return FISH;
    return get_item_id(slot_index).empty() ? EMPTY : ITEM;
}

int PlayerHotbar::get_free_slot() const {
    int slot = 0;
    while (slot < SLOT_COUNT && get_assignment_kind(slot) != EMPTY) ++slot;
    return slot < SLOT_COUNT ? slot : _selected;
}

// The ids are tested against the bag and the cooler as they are now, so those must be filled first
// or the slots come out empty.
bool PlayerHotbar::replace_state(const std::vector<std::string>& slots, int selected_slot,
                                 const std::vector<std::string>& fish_slots) {
    Slots items, fish;
    const auto keep = [](const std::vector<std::string>& wanted, Slots& kept, const auto& is_allowed) {
        // A short list leaves the remaining slots empty, and what goes beyond the last slot is
        // ignored.
        for (size_t i = 0; i < std::min(wanted.size(), kept.size()); ++i)
            if (is_allowed(i, wanted[i]) && std::ranges::find(kept, wanted[i]) == kept.end())
                kept[i] = wanted[i];
    };
    keep(slots, items, [&](size_t, const std::string& id) { return _is_item_assignable(id); });
    // Must come after the items, because it reads which of them were kept. A fish whose rival item
    // was refused still gets the slot.
    keep(fish_slots, fish,
         [&](size_t i, const std::string& id) { return items[i].empty() && _is_fish_assignable(id); });
    _items = std::move(items);
    _fish = std::move(fish);
    _selected = std::clamp(selected_slot, 0, SLOT_COUNT - 1);
    _announce(true);
    return true;
}

bool PlayerHotbar::_is_item_assignable(const std::string& item_id) const {
    const ItemData* item = _catalog ? _catalog->get_valid_item(item_id) : nullptr;
    return item && item->hotbar_allowed && _bag && _bag->owns_item(item_id);
}

bool PlayerHotbar::_is_fish_assignable(const std::string& catch_id) const {
    return _cooler && _cooler->contains_catch_id(catch_id);
}

void PlayerHotbar::_drop_what_is_gone() {
    bool any = false;
    const auto drop = [&](std::string& id, bool is_assignable) {
        if (id.empty() || is_assignable) return;
        id.clear();
        any = true;
    };
    for (std::string& id : _items) drop(id, _is_item_assignable(id));
    for (std::string& id : _fish) drop(id, _is_fish_assignable(id));
    // One announcement covers however many ids were dropped, and there is none when nothing was.
    if (any) _announce(true);
}

void PlayerHotbar::_announce(bool also_selection) {
    slots_changed.emit();
    if (also_selection) _announce_selection();
}

// Copies, since a listener may change the slots.
void PlayerHotbar::_announce_selection() {
    const AssignmentKind kind = get_selected_assignment_kind();
    const std::string item_id = get_selected_item_id();
    const Assignment assignment{_selected, kind, kind == FISH ? get_selected_fish_catch_id() : item_id};
    // A fish in the slot gives an empty item id here; the signal after this one carries its catch
    // id.
    selected_slot_changed.emit(_selected, item_id);
    selected_assignment_changed.emit(assignment);
}
