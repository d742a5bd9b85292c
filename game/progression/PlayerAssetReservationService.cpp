/*
 * Reservations are entries in a map and move nothing: what is available is what wallet or bag
 * holds less the sum of the entries. A letter's gift passes reserve, then either release or
 * commit_removal, which takes the goods away and, given a transfer id, lists them as a sent gift.
 * From there forget_sent_gift drops it, or a return marks it and _take_back tries to hand it over.
 * A fish also needs an entry in _transfers, made just before the cooler is asked to let it go.
 * setup has to come first, as the removal and return paths use the wallet, cooler and bag
 * directly.
 */
#include "game/progression/PlayerAssetReservationService.h"

#include "engine/core/Text.h"

void PlayerAssetReservationService::setup(PlayerWallet& wallet, FishInventory& inventory, PlayerBag& bag,
                                          std::shared_ptr<const ItemCatalog> catalog) {
    _wallet = &wallet;
    _cooler = &inventory;
    _bag = &bag;
    _catalog = std::move(catalog);
    // A returned gift that did not fit into the bag waits in _sent_gifts, and each change of the
    // bag is a new chance to place it.
    bag.contents_changed.connect(this, &PlayerAssetReservationService::_take_back);
}

// Looks at form and range alone, not at what the player owns; reserve does that afterwards.
// Without a catalog no consumable passes. A quantity of 999 is accepted, 1000 is not.
bool PlayerAssetReservationService::validate_attachment(const LetterGift& gift) const {
    switch (gift.type) {
    case LetterGift::NONE:
        return true;
    case LetterGift::FISH_COIN:
        return gift.amount >= 1 && gift.amount <= MAX_FISH_COIN;
    case LetterGift::FISH:
        return Text::has_length(gift.catch_id, 1, FishCatch::MAX_NETWORK_ID_LENGTH);
    case LetterGift::CONSUMABLE: {
        const ItemData* item = _catalog ? _catalog->get_item_by_id(gift.item_id) : nullptr;
        return item && item->category == ItemData::CONSUMABLE && gift.quantity >= 1 &&
               gift.quantity <= MAX_QUANTITY;
    }
    default:
        return false;
    }
}

bool PlayerAssetReservationService::reserve(const std::string& reservation_id, const LetterGift& gift) {
    // An id in use is refused rather than overwritten, or the goods held under it would become
    // free unnoticed.
    if (!Text::has_length(reservation_id, 1, MAX_ID_LENGTH) || has_reservation(reservation_id)) return false;
    if (!validate_attachment(gift)) return false;
    // A letter without a gift succeeds but stores nothing, so has_reservation stays false for it
    // and a later commit_removal has nothing to take.
    if (gift.type == LetterGift::NONE) return true;
    if (gift.type == LetterGift::FISH_COIN && gift.amount > get_available_fish_coin()) return false;
    if (gift.type == LetterGift::FISH) {
        const auto fish_catch = _cooler ? _cooler->get_catch_by_id(gift.catch_id) : nullptr;
        // One fish can be in one reservation at a time, and a favorite in none.
        if (!fish_catch || fish_catch->is_favorited || is_fish_reserved(gift.catch_id)) return false;
    }
    if (gift.type == LetterGift::CONSUMABLE && gift.quantity > get_available_item_quantity(gift.item_id))
        return false;
    _reservations[reservation_id] = gift;
    reservations_changed.emit();
    return true;
}

bool PlayerAssetReservationService::release(const std::string& reservation_id) {
    // The authorization goes even when no reservation is found, so that none outlives its
    // reservation.
    _transfers.erase(reservation_id);
    if (_reservations.erase(reservation_id) == 0) return false;
    reservations_changed.emit();
    return true;
}

void PlayerAssetReservationService::release_all() {
    _transfers.clear();
    // The map is emptied before the signal, so listeners already see everything as available, and
    // they hear of it once, however many entries there were.
    if (std::exchange(_reservations, {}).empty()) return;
    reservations_changed.emit();
}

// Returns a copy, which stays valid after the entry is erased; an unknown id gives a default gift.
LetterGift PlayerAssetReservationService::get_reservation(const std::string& reservation_id) const {
    const auto found = _reservations.find(reservation_id);
    return found == _reservations.end() ? LetterGift() : found->second;
}

int64_t PlayerAssetReservationService::get_reserved_fish_coin() const {
    int64_t sum = 0;
    for (const auto& [id, gift] : _reservations) sum += gift.amount;
    return sum;
}

int64_t PlayerAssetReservationService::get_reserved_item_quantity(const std::string& item_id) const {
    int64_t sum = 0;
    for (const auto& [id, gift] : _reservations)
        if (gift.item_id == item_id) sum += gift.quantity;
    return sum;
}

// With a balance of 100 and 60 reserved, 40 are left, so a further gift of 50 is refused. Should
// the balance fall below what is reserved, the answer is 0 and not a negative number.
int64_t PlayerAssetReservationService::get_available_fish_coin() const {
    return _wallet ? std::max<int64_t>(_wallet->get_balance() - get_reserved_fish_coin(), 0) : 0;
}

int64_t PlayerAssetReservationService::get_available_item_quantity(const std::string& item_id) const {
    return _bag ? std::max<int64_t>(_bag->get_quantity(item_id) - get_reserved_item_quantity(item_id), 0) : 0;
}

bool PlayerAssetReservationService::is_fish_reserved(std::string_view catch_id) const {
    return std::ranges::any_of(_reservations, [&](const auto& reservation) {
        return reservation.second.type == LetterGift::FISH && reservation.second.catch_id == catch_id;
    });
}

// Compares with all that the player has, not with what is available, because this reservation is
// itself part of the reserved sum. With a balance of 100 and all 100 reserved here, 0 are
// available and yet the commit can go ahead.
bool PlayerAssetReservationService::can_commit(const std::string& reservation_id) const {
    const LetterGift gift = get_reservation(reservation_id);
    switch (gift.type) {
    case LetterGift::FISH_COIN:
        return _wallet && _wallet->can_afford(gift.amount);
    case LetterGift::FISH:
        return _cooler && _cooler->contains_catch_id(gift.catch_id);
    case LetterGift::CONSUMABLE:
        return _bag && _bag->get_quantity(gift.item_id) >= gift.quantity;
    default:
        return false;
    }
}

bool PlayerAssetReservationService::commit_removal(const std::string& reservation_id,
                                                   const std::string& mail_transfer_id) {
    if (!can_commit(reservation_id)) return false;
    SentGift gift{.transfer_id = mail_transfer_id, .attachment = get_reservation(reservation_id)};
    // Fetched while the fish is still in the cooler. The shared pointer keeps it alive after the
    // removal, so the same fish can be given back.
    gift.fish = _cooler->get_catch_by_id(gift.attachment.catch_id);
    if (!_remove(reservation_id, gift.attachment, mail_transfer_id)) {
        // The reservation stays when the removal fails, so a commit can be tried again; only the
        // authorization is withdrawn.
        _transfers.erase(reservation_id);
        return false;
    }
    if (!mail_transfer_id.empty()) _sent_gifts.push_back(std::move(gift));
    sent_gifts_changed.emit();
    // Comes last, since the cooler's removal is given the reservation id and the authorization is
    // looked up under it.
    return release(reservation_id);
}

bool PlayerAssetReservationService::_remove(const std::string& reservation_id, const LetterGift& gift,
                                            const std::string& transfer_id) {
    if (gift.type == LetterGift::FISH_COIN) return _wallet->debit(gift.amount);
    if (gift.type == LetterGift::CONSUMABLE) return _bag->remove_item(gift.item_id, gift.quantity);
    // The authorization has to be there before the cooler is called. An empty transfer id fails
    // here, so a fish cannot leave without one.
    return authorize_mail_transfer(reservation_id, gift.catch_id, transfer_id) &&
           _cooler->remove_reserved_catch_for_mail_transfer(gift.catch_id, reservation_id, transfer_id);
}

bool PlayerAssetReservationService::authorize_mail_transfer(const std::string& reservation_id,
                                                            const std::string& catch_id,
                                                            const std::string& transfer_id) {
    const LetterGift gift = get_reservation(reservation_id);
    if (gift.type != LetterGift::FISH || gift.catch_id != catch_id ||
        !Text::has_length(transfer_id, 1, MAX_ID_LENGTH))
        return false;
    // A second authorization for the same reservation replaces the first, so only the latest
    // transfer id counts.
    _transfers[reservation_id] = {catch_id, transfer_id};
    return true;
}

bool PlayerAssetReservationService::authorize_mail_fish_removal(const std::string& reservation_id,
                                                                const std::string& catch_id,
                                                                const std::string& transfer_id) const {
    const auto found = _transfers.find(reservation_id);
    return found != _transfers.end() && found->second == Transfer{catch_id, transfer_id};
}

// ---- Gifts on their way

void PlayerAssetReservationService::replace_sent_gifts(std::vector<SentGift> gifts) {
    _sent_gifts = std::move(gifts);
    sent_gifts_changed.emit();
}

void PlayerAssetReservationService::forget_sent_gift(const std::string& transfer_id) {
    if (std::erase_if(_sent_gifts, [&](const SentGift& gift) { return gift.transfer_id == transfer_id; }))
        sent_gifts_changed.emit();
}

void PlayerAssetReservationService::return_sent_gift(const std::string& transfer_id) {
    // Or-ing keeps the mark on gifts that were to come back already and still wait for room.
    for (SentGift& gift : _sent_gifts) gift.comes_back |= gift.transfer_id == transfer_id;
    _take_back();
}

void PlayerAssetReservationService::return_all_sent_gifts() {
    for (SentGift& gift : _sent_gifts) gift.comes_back = true;
    _take_back();
}

void PlayerAssetReservationService::_take_back() {
    const auto is_due = [](const SentGift& gift) { return gift.comes_back; };
    // Runs at every change of the bag, so it leaves early, without a signal, when nothing is due.
    if (std::ranges::none_of(_sent_gifts, is_due)) return;
    // Each of them changes the bag or the like, and so leads here again.
    for (const SentGift& gift : std::exchange(_sent_gifts, {}))
        if (!gift.comes_back || !_give_back(gift)) _sent_gifts.push_back(gift);
    sent_gifts_changed.emit();
}

// False means that the gift stays in the list for a later try. A fish never waits, as it goes to
// the cooler without a check for room here.
bool PlayerAssetReservationService::_give_back(const SentGift& gift) {
    if (gift.fish) {
        _cooler->add_catch(gift.fish);
        return true;
    }
    const LetterGift& lent = gift.attachment;
    // The room is found by subtraction, so no sum can go past the limit before it is compared.
    if (lent.type == LetterGift::FISH_COIN)
        return lent.amount <= PlayerWallet::MAX_SAFE_BALANCE - _wallet->get_balance() &&
               _wallet->credit(lent.amount);
    return _bag->add_item(lent.item_id, lent.quantity);
}
