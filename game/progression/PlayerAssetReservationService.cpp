#include "game/progression/PlayerAssetReservationService.h"

#include "engine/core/Text.h"

namespace {

bool is_between(const Value& value, int64_t least, int64_t most) {
    const std::optional<int64_t> number = value.to_integer();
    return number && *number >= least && *number <= most;
}

int64_t integer(const Value& value) { return value.to_integer().value_or(0); }

} // namespace

void PlayerAssetReservationService::setup(PlayerWallet& wallet, FishInventory& inventory, PlayerBag& bag,
                                          std::shared_ptr<const ItemCatalog> catalog) {
    _wallet = &wallet;
    _cooler = &inventory;
    _bag = &bag;
    _catalog = std::move(catalog);
    bag.contents_changed.connect(this, &PlayerAssetReservationService::_take_back);
}

bool PlayerAssetReservationService::validate_attachment(const Value& attachment) const {
    const Dictionary* entries = attachment.to_dictionary();
    const std::optional<int64_t> type = attachment["type"].to_integer();
    if (!entries || !type) return false;
    switch (*type) {
    case NONE:
        return entries->size() == 1;
    case FISH_COIN:
        return entries->size() == 2 && is_between(attachment["amount"], 1, MAX_FISH_COIN);
    case FISH:
        return entries->size() == 3 &&
               Text::has_length(attachment["catch_id"], 1, FishCatch::MAX_NETWORK_ID_LENGTH) &&
               attachment["catch"].to_dictionary();
    case CONSUMABLE: {
        const std::string* item_id = attachment["item_id"].to_text();
        const ItemData* item = item_id && _catalog ? _catalog->get_item_by_id(*item_id) : nullptr;
        return entries->size() == 3 && item && item->category == ItemData::CONSUMABLE &&
               is_between(attachment["quantity"], 1, MAX_QUANTITY);
    }
    default:
        return false;
    }
}

bool PlayerAssetReservationService::reserve(const std::string& reservation_id, const Value& attachment) {
    if (!Text::has_length(reservation_id, 1, MAX_ID_LENGTH) || has_reservation(reservation_id)) return false;
    if (!validate_attachment(attachment)) return false;
    const int64_t type = integer(attachment["type"]);
    if (type == NONE) return true;
    if (type == FISH_COIN && integer(attachment["amount"]) > get_available_fish_coin()) return false;
    if (type == FISH) {
        const std::string& catch_id = *attachment["catch_id"].to_text();
        const auto fish_catch = _cooler ? _cooler->get_catch_by_id(catch_id) : nullptr;
        if (!fish_catch || fish_catch->is_favorited || is_fish_reserved(catch_id)) return false;
    }
    if (type == CONSUMABLE &&
        integer(attachment["quantity"]) > get_available_item_quantity(*attachment["item_id"].to_text()))
        return false;
    _reservations[reservation_id] = attachment;
    reservations_changed.emit();
    return true;
}

bool PlayerAssetReservationService::release(const std::string& reservation_id) {
    _transfers.erase(reservation_id);
    if (_reservations.erase(reservation_id) == 0) return false;
    reservations_changed.emit();
    return true;
}

void PlayerAssetReservationService::release_all() {
    _transfers.clear();
    if (std::exchange(_reservations, {}).empty()) return;
    reservations_changed.emit();
}

Dictionary PlayerAssetReservationService::get_reservation(const std::string& reservation_id) const {
    const auto found = _reservations.find(reservation_id);
    return found == _reservations.end() ? Dictionary() : *found->second.to_dictionary();
}

int64_t PlayerAssetReservationService::_sum(std::string_view key, const std::string* item_id) const {
    int64_t sum = 0;
    for (const auto& [id, attachment] : _reservations)
        if (!item_id || attachment["item_id"] == Value(*item_id)) sum += integer(attachment[key]);
    return sum;
}

int64_t PlayerAssetReservationService::get_available_fish_coin() const {
    return _wallet ? std::max<int64_t>(_wallet->get_balance() - get_reserved_fish_coin(), 0) : 0;
}

int64_t PlayerAssetReservationService::get_available_item_quantity(const std::string& item_id) const {
    return _bag ? std::max<int64_t>(_bag->get_quantity(item_id) - get_reserved_item_quantity(item_id), 0) : 0;
}

bool PlayerAssetReservationService::is_fish_reserved(std::string_view catch_id) const {
    return std::ranges::any_of(_reservations, [&](const auto& entry) {
        const std::string* reserved = entry.second["catch_id"].to_text();
        return reserved && *reserved == catch_id;
    });
}

bool PlayerAssetReservationService::can_commit(const std::string& reservation_id) const {
    const Dictionary attachment = get_reservation(reservation_id);
    switch (integer(attachment["type"])) {
    case FISH_COIN:
        return _wallet && _wallet->can_afford(integer(attachment["amount"]));
    case FISH:
        return _cooler && _cooler->contains_catch_id(*attachment["catch_id"].to_text());
    case CONSUMABLE:
        return _bag &&
               _bag->get_quantity(*attachment["item_id"].to_text()) >= integer(attachment["quantity"]);
    default:
        return false;
    }
}

bool PlayerAssetReservationService::commit_removal(const std::string& reservation_id,
                                                   const std::string& mail_transfer_id) {
    if (!can_commit(reservation_id)) return false;
    SentGift gift{.transfer_id = mail_transfer_id, .attachment = get_reservation(reservation_id)};
    gift.fish = _cooler->get_catch_by_id(gift.attachment["catch_id"].text_or(""));
    if (!_remove(reservation_id, gift.attachment, mail_transfer_id)) {
        _transfers.erase(reservation_id);
        return false;
    }
    if (!mail_transfer_id.empty()) _sent_gifts.push_back(std::move(gift));
    sent_gifts_changed.emit();
    return release(reservation_id);
}

bool PlayerAssetReservationService::_remove(const std::string& reservation_id, const Value& attachment,
                                            const std::string& transfer_id) {
    switch (integer(attachment["type"])) {
    case FISH_COIN:
        return _wallet->debit(integer(attachment["amount"]));
    case FISH: {
        const std::string& catch_id = *attachment["catch_id"].to_text();
        return authorize_mail_transfer(reservation_id, catch_id, transfer_id) &&
               _cooler->remove_reserved_catch_for_mail_transfer(catch_id, reservation_id, transfer_id);
    }
    default:
        return _bag->remove_item(*attachment["item_id"].to_text(), integer(attachment["quantity"]));
    }
}

bool PlayerAssetReservationService::authorize_mail_transfer(const std::string& reservation_id,
                                                            const std::string& catch_id,
                                                            const std::string& transfer_id) {
    const Dictionary attachment = get_reservation(reservation_id);
    const Value* reserved = attachment.find("catch_id");
    if (!reserved || *reserved != Value(catch_id) || !Text::has_length(transfer_id, 1, MAX_ID_LENGTH))
        return false;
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
    for (SentGift& gift : _sent_gifts) gift.comes_back |= gift.transfer_id == transfer_id;
    _take_back();
}

void PlayerAssetReservationService::return_all_sent_gifts() {
    for (SentGift& gift : _sent_gifts) gift.comes_back = true;
    _take_back();
}

void PlayerAssetReservationService::_take_back() {
    const auto is_due = [](const SentGift& gift) { return gift.comes_back; };
    if (std::ranges::none_of(_sent_gifts, is_due)) return;
    // Each of them changes the bag or the like, and so leads here again.
    for (const SentGift& gift : std::exchange(_sent_gifts, {}))
        if (!gift.comes_back || !_give_back(gift)) _sent_gifts.push_back(gift);
    sent_gifts_changed.emit();
}

bool PlayerAssetReservationService::_give_back(const SentGift& gift) {
    if (gift.fish) {
        _cooler->add_catch(gift.fish);
        return true;
    }
    if (integer(gift.attachment["type"]) == FISH_COIN)
        return _wallet->credit(integer(gift.attachment["amount"]));
    return _bag->add_item(gift.attachment["item_id"].text_or(""), integer(gift.attachment["quantity"]));
}
