/*
 * Keeps caught fish under unique ids, each with a sequence number that new fish continue. Changes
 * are checked before the list is touched, so a refused request leaves it as it was, and
 * catches_changed follows once a change is complete. The list holds pointers, so numbering or
 * favoriting a fish changes it for everyone who holds it.
 */
#include "game/inventory/FishInventory.h"

#include <set>

#include "game/progression/PlayerAssetReservationService.h"

void FishInventory::set_reservation_service(PlayerAssetReservationService* service) {
    _reservations = service;
}

void FishInventory::add_catch(const Catch& fish_catch) {
    if (!fish_catch || !fish_catch->is_valid() || contains_catch_id(fish_catch->catch_id)) return;
    // This refers to the fish's own field, so the number chosen below is written into the fish.
    int64_t& sequence = fish_catch->catch_sequence;
    // A number already taken counts as no number, and the fish gets a new one.
    if (std::ranges::any_of(_catches, [&](const Catch& other) { return other->catch_sequence == sequence; }))
        sequence = 0;
    if (sequence == 0) {
        if (_next_sequence >= FishCatch::MAX_SAFE_SEQUENCE) _renumber();
        sequence = _next_sequence;
    }
    // When the next number is 5, a fish that brings 9 moves it to 10, while one that brings 3
    // leaves it at 5.
    _next_sequence = std::max(_next_sequence, sequence + 1);
    _catches.push_back(fish_catch);
    catches_changed.emit();
}

// Numbers end somewhere; the order is what counts.
void FishInventory::_renumber() {
    _next_sequence = 1;
    // Fish numbered 5, 90 and 400 in list order become 1, 2 and 3, and the next number is 4.
    for (const Catch& fish_catch : _catches) fish_catch->catch_sequence = _next_sequence++;
}

FishInventory::Catches FishInventory::remove_catches_by_ids(const std::vector<std::string>& catch_ids) {
    return _remove(catch_ids, "", "");
}

FishInventory::Catch FishInventory::remove_reserved_catch_for_mail_transfer(const std::string& catch_id,
                                                                            const std::string& reservation_id,
                                                                            const std::string& transfer_id) {
    const Catches removed = _remove({catch_id}, reservation_id, transfer_id);
    return removed.empty() ? nullptr : removed[0];
}

FishInventory::Catches FishInventory::_remove(const std::vector<std::string>& catch_ids,
                                              const std::string& reservation_id,
                                              const std::string& transfer_id) {
    Catches removed;
    // All or nothing: an unknown id, a repeated one or a reserved fish without authorization ends
    // the call before anything is erased. If the second of two ids is unknown, the first fish
    // stays as well.
    for (const std::string& catch_id : catch_ids) {
        const Catch found = get_catch_by_id(catch_id);
        if (!found || std::ranges::find(removed, found) != removed.end()) return {};
        // Without a reservation service no fish counts as reserved.
        if (_reservations && _reservations->is_fish_reserved(catch_id) &&
            !_reservations->authorize_mail_fish_removal(reservation_id, catch_id, transfer_id))
            return {};
        removed.push_back(found);
    }
    if (removed.empty()) return {};
    std::erase_if(_catches,
                  [&](const Catch& kept) { return std::ranges::find(removed, kept) != removed.end(); });
    catches_changed.emit();
    return removed;
}

bool FishInventory::set_catch_favorited(std::string_view catch_id, bool is_favorited) {
    const Catch found = get_catch_by_id(catch_id);
    if (!found) return false;
    // The wish is already met, so this succeeds without a signal.
    if (found->is_favorited == is_favorited) return true;
    found->is_favorited = is_favorited;
    catches_changed.emit();
    return true;
}

bool FishInventory::replace_all_catches(const Catches& catches, int64_t requested_next_sequence) {
    std::set<std::string_view> ids;
    std::set<int64_t> sequences;
    for (const Catch& fish_catch : catches) {
        // Zero stands for a fish without a number in add_catch, so a complete list may not contain
        // it.
        if (!fish_catch || !fish_catch->is_valid() || fish_catch->catch_sequence == 0) return false;
        if (!ids.insert(fish_catch->catch_id).second || !sequences.insert(fish_catch->catch_sequence).second)
            return false;
    }
    _catches = catches;
    // The next number lies above every number in use: 3 and 7 with a requested 5 give 8, and an
    // empty list with a requested 0 gives 1.
    _next_sequence =
        std::max<int64_t>({1, requested_next_sequence, sequences.empty() ? 0 : *sequences.rbegin() + 1});
    catches_changed.emit();
    return true;
}

FishInventory::Catch FishInventory::get_catch_by_id(std::string_view catch_id) const {
    // The first match is enough, since both ways into the list refuse a repeated id.
    const auto found =
        std::ranges::find_if(_catches, [&](const Catch& each) { return each->catch_id == catch_id; });
    return found == _catches.end() ? nullptr : *found;
}

FishInventory::Catches FishInventory::get_catches_by_fish_id(std::string_view fish_id) const {
    Catches found;
    // Only pointers are copied, in list order, so the fish found are the kept ones themselves.
    std::ranges::copy_if(_catches, std::back_inserter(found),
                         [&](const Catch& each) { return each->fish_id == fish_id; });
    return found;
}

int64_t FishInventory::get_total_sale_value() const {
    int64_t total = 0;
    for (const Catch& fish_catch : _catches) total += fish_catch->sale_value;
    return total;
}
