#pragma once

#include "engine/interface/Control.h"
#include "game/economy/FishSaleService.h"

class FishBatchSelection;
class NetworkSaleService;
class NotepadInkAction;
struct FishSaleOutcome;

// Sells the selected fish of the cooler. It says what they would bring, asks once more, which covers the
// page, and tells how it ended.
class BatchSale : public Control {
public:
    void setup(FishBatchSelection& selection, const FishSaleService& prices, NetworkSaleService& sales);
    void set_buyer(std::shared_ptr<const FishBuyerProfile> buyer);

    // After every change of the selection, the cooler or the buyer.
    void refresh();
    // What the buyer offers for one fish.
    int64_t get_offer(const std::string& catch_id) const { return _preview({catch_id}).payout; }
    std::string get_offer_label() const;

    // It asks while it is visible.
    void cancel();

protected:
    void on_ready() override;

private:
    FishSaleResult _preview(const std::vector<std::string>& catch_ids) const;
    // Why this can't be sold now; empty when it can.
    std::string _find_obstacle(const FishSaleResult& preview) const;
    void _show_summary(const FishSaleResult& preview);
    void _ask();
    void _confirm();
    void _on_finished(const FishSaleOutcome& outcome);
    void _say(const std::string& text);

    FishBatchSelection* _selection = nullptr;
    Ref<const FishSaleService> _prices;
    Ref<NetworkSaleService> _sales;
    std::shared_ptr<const FishBuyerProfile> _buyer;
    std::vector<std::string> _asked_ids;
    NotepadInkAction* _sell = nullptr;
};
