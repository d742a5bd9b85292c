#pragma once

#include "game/economy/FishBuyerProfile.h"
#include "game/economy/FishSaleResult.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/FishInventory.h"

// Sells fish out of the cooler, all that were named or none. Saving is the business of the caller.
class FishSaleService : public Node {
public:
    void setup(FishInventory& cooler, PlayerWallet& wallet,
               PlayerAssetReservationService* reservations = nullptr);

    // What a sale would bring, or why it can't be.
    FishSaleResult preview_batch(const std::vector<std::string>& catch_ids,
                                 const FishBuyerProfile* buyer) const;
    FishSaleResult sell_batch(const std::vector<std::string>& catch_ids, const FishBuyerProfile* buyer);

private:
    FishSaleResult::Status _check(const FishBuyerProfile* buyer, FishSaleResult& result) const;

    Ref<FishInventory> _cooler;
    Ref<PlayerWallet> _wallet;
    Ref<PlayerAssetReservationService> _reservations;
};
