/*
 * Turns a sent gift into save data and back. The mark comes_back is not written, so a loaded gift
 * starts without it.
 */
#include "game/progression/SentGift.h"

#include "game/fish/FishPool.h"

Dictionary SentGift::to_save_dict() const {
    Dictionary data{{"transfer_id", transfer_id}, {"attachment", to_value(attachment)}};
    if (fish) data.set("catch", fish->to_save_dict());
    return data;
}

std::optional<SentGift> SentGift::from_save_dict(const Value& data, const FishPool& species) {
    SentGift gift{.transfer_id = data["transfer_id"].text_or("")};
    if (gift.transfer_id.empty() || !from_value(data["attachment"], gift.attachment, Integers::LENIENT))
        return std::nullopt;
    // Coins and consumables have no catch. One that is present but unreadable makes the whole gift
    // fail below, rather than come back without its fish.
    if (data["catch"].is_null()) return gift;
    gift.fish = FishCatch::from_save_dict(data["catch"],
                                          species.get_fish_by_id(data["catch"]["fish_id"].text_or("")));
    return gift.fish ? std::optional(gift) : std::nullopt;
}
