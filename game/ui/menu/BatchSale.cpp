/*
 * Shows what the selected fish would bring from the present buyer, asks before selling them and
 * sends the request. Most of it meets in refresh(), which prices the selection, sets the summary
 * and the sell button, and withdraws an open question that no longer holds. A sale goes from
 * _ask() to _confirm() and on to the sale service, whose signals lead back to refresh(). The
 * control is itself the question: while it is visible, one is open. Both setup() and set_buyer()
 * with a buyer have to come before refresh().
 */
#include "game/ui/menu/BatchSale.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/menu/FishBatchSelection.h"

void BatchSale::on_ready() {
    _sell = &require<NotepadInkAction>("SellBubble");
    _sell->pressed.connect(this, &BatchSale::_ask);
    auto &confirm = require<Button>("ConfirmSaleButton"), &cancel = require<Button>("CancelSaleButton");
    confirm.pressed.connect(this, &BatchSale::_confirm);
    cancel.pressed.connect(this, &BatchSale::cancel);
    // Each direction leads from one button to the other, so the arrow keys cannot carry the focus
    // out of the question.
    for (const Side side : {Side::LEFT, Side::TOP, Side::RIGHT, Side::BOTTOM}) {
        confirm.set_neighbor(side, &cancel);
        cancel.set_neighbor(side, &confirm);
    }
    set_keeps_focus(true);
    set_visible(false);
}

void BatchSale::setup(FishBatchSelection& selection, const FishSaleService& prices,
                      NetworkSaleService& sales) {
    _selection = &selection;
    _prices = &prices;
    _sales = &sales;
    sales.local_sale_pending.connect(this, [this](const std::string&) {
        _say("");
        refresh();
    });
    sales.local_sale_finished.connect(this, &BatchSale::_on_finished);
}

void BatchSale::set_buyer(std::shared_ptr<const FishBuyerProfile> buyer) {
    _buyer = std::move(buyer);
    // An open question names the old buyer and his price, so it is withdrawn before anything is
    // priced anew.
    cancel();
    refresh();
}

// ---- What it would bring

FishSaleResult BatchSale::_preview(const std::vector<std::string>& catch_ids) const {
    return _prices->preview_batch(catch_ids, _buyer.get());
}

std::string BatchSale::get_offer_label() const {
    if (_buyer->id == NetworkSaleService::MAIN_SHOP_BUYER_ID) return "shop offer";
    return _buyer->id == NetworkSaleService::PELICAN_BUYER_ID ? "pelican offer" : "buyer offer";
}

// Gives the first reason that applies: a sale under way and a server without support come before
// whatever is wrong with the fish. An empty result means that nothing stands in the way.
std::string BatchSale::_find_obstacle(const FishSaleResult& preview) const {
    if (_sales->is_local_sale_pending()) return "Selling…";
    if (!_sales->can_request_sale(_buyer->id)) return "Selling is not supported by this server.";
    if (preview.status == FishSaleResult::FAVORITED)
        return "favorited fish cannot be sold. remove them from the selection first.";
    return preview.is_success() ? "" : preview.get_message();
}

void BatchSale::refresh() {
    const FishSaleResult preview = _preview(_selection->get_selected_ids());
    const bool is_any_selected = preview.fish_count > 0;
    // With nothing selected no reason is shown; the button is then disabled by the count alone.
    const std::string obstacle = is_any_selected ? _find_obstacle(preview) : "";
    _show_summary(preview);
    require<Label>("SaleUnavailable").set_text(obstacle);
    _sell->set_text(preview.fish_count > 1 ? format("sell %d fish", preview.fish_count) : "sell fish");
    _sell->set_disabled(!is_any_selected || !obstacle.empty());
    _sell->refresh_ink_state();

    if (!is_visible()) return;
    // The question is priced by the ids it was asked with, since the selection may have changed
    // meanwhile. If they can no longer be sold, it closes and the reason is said.
    const FishSaleResult asked = _preview(_asked_ids);
    if (asked.is_success()) return;
    cancel();
    _say(_find_obstacle(asked));
}

void BatchSale::_show_summary(const FishSaleResult& preview) {
    const bool is_any_selected = preview.fish_count > 0;
    // Favourites have their price, though nobody gets them.
    const bool has_offer = preview.is_success() || preview.status == FishSaleResult::FAVORITED;
    require<Control>("CoolerSelectionEmpty").set_visible(!is_any_selected);
    require<Control>("CoolerSelectedCountRow").set_visible(is_any_selected);
    require<Control>("CoolerCombinedOfferRow").set_visible(is_any_selected);
    set_texts(*this, {{"CoolerSelectedCountValue", format("%d", preview.fish_count)},
                      {"CoolerSelectedCountLabel", "fish selected"},
                      {"CoolerCombinedOfferLabel", has_offer ? "combined offer" : "offer unavailable"},
                      {"CoolerCombinedOfferValue", has_offer ? format("$%d", preview.payout) : ""}});
}

// ---- The question

void BatchSale::_ask() {
    refresh(); // the host may have changed
    if (_sell->is_disabled()) return;
    // Kept apart from the selection, so that _confirm() sells the fish the question was about.
    _asked_ids = _selection->get_selected_ids();
    const FishSaleResult preview = _preview(_asked_ids);
    require<Label>("ConfirmationMessage")
        .set_text(format("sell %d fish to the %s for $%d?\ncombined base value: $%d", preview.fish_count,
                         _buyer->get_animal_name(), preview.payout, preview.base_value));
    set_visible(true);
    // The focus starts on the refusal, so pressing the same key twice does not sell.
    require<Button>("CancelSaleButton").grab_focus();
}

void BatchSale::cancel() {
    // Without an open question nothing happens; otherwise set_buyer() would pull the focus to the
    // sell button at each change of buyer.
    if (!is_visible()) return;
    set_visible(false);
    _sell->grab_focus();
}

void BatchSale::_confirm() {
    cancel(); // or the sale would find its own question
    // cancel() has hidden the question but left _asked_ids as they were, which is what this call
    // relies on.
    _sales->request_local_sale(_asked_ids, _buyer->id);
}

void BatchSale::_on_finished(const FishSaleOutcome& outcome) {
    // Refreshed first, because refresh() may put a message of its own in the same label, and the
    // outcome has to be the one that stays.
    refresh();
    _say(outcome.accepted ? format("Sale complete. $%d received.", outcome.payout) : outcome.message);
}

void BatchSale::_say(const std::string& text) { require<Label>("TransactionFeedback").set_text(text); }
