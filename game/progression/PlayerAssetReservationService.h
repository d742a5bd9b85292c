#pragma once

#include <map>
#include <string>

#include "game/economy/PlayerWallet.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"
#include "game/progression/SentGift.h"

// Holds back what the player has put into letters: coins, fish and consumables stay where they are, but
// nothing else may use them until the letter is answered. What is refused changes nothing.
class PlayerAssetReservationService : public Node {
public:
    using AttachmentType = LetterGift::Type;

    static constexpr size_t MAX_ID_LENGTH = 96;
    static constexpr int64_t MAX_FISH_COIN = 1000000000;
    static constexpr int64_t MAX_QUANTITY = 999;
    static constexpr const char* RESERVED = "Reserved in a letter."; // to whoever wants to use it

    Signal<> reservations_changed;

    void setup(PlayerWallet& wallet, FishInventory& inventory, PlayerBag& bag,
               std::shared_ptr<const ItemCatalog> catalog);

    // Whether somebody could have such a thing to give.
    bool validate_attachment(const LetterGift& gift) const;

    bool reserve(const std::string& reservation_id, const LetterGift& gift);
    bool release(const std::string& reservation_id);
    void release_all();
    bool has_reservation(const std::string& reservation_id) const {
        return _reservations.contains(reservation_id);
    }
    LetterGift get_reservation(const std::string& reservation_id) const;

    int64_t get_reserved_fish_coin() const;
    int64_t get_available_fish_coin() const;
    int64_t get_reserved_item_quantity(const std::string& item_id) const;
    int64_t get_available_item_quantity(const std::string& item_id) const;
    bool is_fish_reserved(std::string_view catch_id) const;

    bool can_commit(const std::string& reservation_id) const;
    // Takes what was reserved from the player. A fish needs the id of its transfer, and under this id a gift
    // is remembered until it has arrived or is back.
    bool commit_removal(const std::string& reservation_id, const std::string& mail_transfer_id = "");

    // The cooler gives a reserved fish away only to the transfer that was authorized for it.
    bool authorize_mail_transfer(const std::string& reservation_id, const std::string& catch_id,
                                 const std::string& transfer_id);
    bool authorize_mail_fish_removal(const std::string& reservation_id, const std::string& catch_id,
                                     const std::string& transfer_id) const;

    // ---- Gifts on their way

    Signal<> sent_gifts_changed;
    const std::vector<SentGift>& get_sent_gifts() const { return _sent_gifts; }
    void replace_sent_gifts(std::vector<SentGift> gifts);
    // It is the other one's now.
    void forget_sent_gift(const std::string& transfer_id);
    // Gives it back, also into a full cooler. What finds no room in the bag comes as soon as there is some.
    void return_sent_gift(const std::string& transfer_id);
    void return_all_sent_gifts();

private:
    struct Transfer {
        std::string catch_id, transfer_id;
        bool operator==(const Transfer&) const = default;
    };
    void _take_back();
    bool _give_back(const SentGift& gift);
    bool _remove(const std::string& reservation_id, const LetterGift& gift, const std::string& transfer_id);

    Ref<PlayerWallet> _wallet;
    Ref<FishInventory> _cooler;
    Ref<PlayerBag> _bag;
    std::shared_ptr<const ItemCatalog> _catalog;
    std::map<std::string, LetterGift> _reservations;
    std::map<std::string, Transfer> _transfers;
    std::vector<SentGift> _sent_gifts;
};
