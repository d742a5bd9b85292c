#pragma once

#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"

// Nine quick slots. Each names an item of the bag or a fish of the cooler, and forgets it as soon as it is
// gone.
class PlayerHotbar : public Node {
public:
    static constexpr int SLOT_COUNT = 9;
    enum AssignmentKind : int { EMPTY, ITEM, FISH };

    // In this order, when one call changes both the slots and what is selected.
    Signal<> slots_changed;
    Signal<int, const std::string&> selected_slot_changed; // slot, item id
    struct Assignment {
        int slot_index;
        AssignmentKind kind;
        std::string identity; // of the item or of the catch
    };
    Signal<const Assignment&> selected_assignment_changed;

    void setup(PlayerBag& bag, std::shared_ptr<const ItemCatalog> catalog,
               FishInventory* fish_inventory = nullptr);

    bool assign_item(int slot_index, const std::string& item_id);
    bool assign_fish(int slot_index, const std::string& catch_id);
    bool clear_slot(int slot_index);
    bool swap_slots(int from_index, int to_index);
    bool select_slot(int slot_index);
    // To the next slot or the one before, round and round. Only the sign counts.
    bool cycle_selection(int direction);

    int get_selected_slot() const { return _selected; }
    const std::string& get_selected_item_id() const { return _items[size_t(_selected)]; }
    const std::string& get_selected_fish_catch_id() const { return _fish[size_t(_selected)]; }
    AssignmentKind get_selected_assignment_kind() const { return get_assignment_kind(_selected); }
    std::string get_item_id(int slot_index) const {
        return _is_slot(slot_index) ? _items[size_t(slot_index)] : "";
    }
    std::string get_fish_catch_id(int slot_index) const {
        return _is_slot(slot_index) ? _fish[size_t(slot_index)] : "";
    }
    AssignmentKind get_assignment_kind(int slot_index) const;
    int get_free_slot() const; // the first one, or the selected one when all are taken

    // What replace_state() puts back.
    std::vector<std::string> get_slots() const { return {_items.begin(), _items.end()}; }
    std::vector<std::string> get_fish_slots() const { return {_fish.begin(), _fish.end()}; }
    // Takes what still holds of this; an item beats a fish, and the first of two alike stays.
    bool replace_state(const std::vector<std::string>& slots, int selected_slot,
                       const std::vector<std::string>& fish_slots = {});

private:
    using Slots = std::array<std::string, SLOT_COUNT>;

    static bool _is_slot(int index) { return index >= 0 && index < SLOT_COUNT; }
    bool _is_item_assignable(const std::string& item_id) const;
    bool _is_fish_assignable(const std::string& catch_id) const;
    bool _assign(int slot_index, const std::string& id, Slots& to, Slots& other);
    void _drop_what_is_gone();
    void _announce(bool also_selection);
    void _announce_selection();

    Slots _items, _fish;
    int _selected = 0;
    Ref<PlayerBag> _bag;
    Ref<FishInventory> _cooler;
    std::shared_ptr<const ItemCatalog> _catalog;
};
