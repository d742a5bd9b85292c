/*
 * Switches the shop between its buying page and a cooler page borrowed from the player's menu.
 * Whether _cooler_page is visible is the state that the methods go by: it means that the cooler is
 * mounted here and has to be given back through _return_to_shop. Purchases run through the network
 * service, whose signals write the feedback and refresh the buying page. on_ready has to come
 * before setup, and setup before open_menu.
 */
#include "game/ui/shop/FishingShop.h"

#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/ui/menu/MenuPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/shop/ShopBuyPage.h"
#include "game/ui/TypewriterReveal.h"

void FishingShop::on_ready() {
    _buy_page = &require<ShopBuyPage>("ShopPanel");
    _cooler_page = &require<Control>("ShopCoolerPage");
    require<Button>("BuyModeButton").pressed.connect(this, [this] {
        _say("");
        _buy_page->focus_goods();
    });
    require<Button>("SellModeButton").pressed.connect(this, &FishingShop::_sell);
    require<Button>("BackToShopButton").pressed.connect(this, &FishingShop::_return_to_shop);
    require<Button>("CloseButton").pressed.connect(this, &FishingShop::close_menu);
    _cooler_page->set_visible(false);
    set_visible(false);
}

void FishingShop::setup(const Collaborators& collaborators) {
    _with = collaborators;
    setup_game(*_with.player, *_with.fishing_spot);
    _buy_page->setup(*_with.player, *_with.service);
    _with.service->local_purchase_pending.connect(this, [this](const std::string&) {
        _say("Purchasing…");
        _buy_page->refresh();
    });
    _with.service->local_purchase_finished.connect(this, &FishingShop::_on_purchase_finished);
    auto& question = _with.player_menu->require<Control>("CoolerPage").require<Control>("SaleConfirmation");
    // While the sale asks for confirmation, the way back is disabled, so that button can't unmount
    // the cooler under an open question.
    question.visibility_changed.connect(this, [this, &question] {
        require<Button>("BackToShopButton").set_disabled(question.is_visible()); // which lies before it
    });
}

void FishingShop::_on_purchase_finished(const NetworkShopService::Purchase& purchase) {
    _say(purchase.accepted ? format("Purchase complete. $%d spent.", purchase.total_cost) : purchase.message);
    _buy_page->refresh();
}

void FishingShop::_say(const std::string& text) { require<Label>("Feedback").set_text(text); }

// ---- Coming and going

void FishingShop::open_menu() {
    if (is_visible() || !_with.fishing_spot->can_open_fishing_shop()) return;
    set_visible(true);
    take_over();
    _say("");
    _buy_page->refresh();
    // Whoever hits barriers with bare hands loses most good fish, however fast he is.
    auto& greeting = require<Label>("Greeting");
    greeting.set_text(_with.player->fishing_upgrades->get_barrier_power_level() > 0
                          ? "hello! fresh bait today."
                          : "good fish need barrier power!");
    _with.reveal->start(&greeting);
    require<Button>("BuyModeButton").grab_focus();
}

void FishingShop::close_menu() {
    if (!is_visible()) return;
    // The cooler goes back to the player's menu before the shop hides; otherwise it would stay
    // mounted in a closed screen.
    _return_to_shop();
    set_visible(false);
    let_go();
}

// Each press undoes one layer: first whatever the cooler page consumes itself, then the cooler,
// then the shop. An open shop uses up the key in every case.
bool FishingShop::consume_escape() {
    if (!is_visible()) return false;
    if (!_cooler_page->is_visible())
        close_menu();
    else if (!_with.player_menu->current_page().consume_escape())
        _return_to_shop();
    return true;
}

// ---- Selling

void FishingShop::_sell() {
    // The cooler stays away while a purchase is pending, so buying and selling don't overlap here.
    if (_with.service->is_local_purchase_pending()) return _say("Finish the current transaction first.");
    _say("");
    _with.player_menu->mount_shop_cooler(require<Control>("ShopCoolerMount"), _with.buyer);
    _buy_page->set_visible(false);
    _cooler_page->set_visible(true);
    _with.player_menu->current_page().require<Control>("CoolerSortOption").grab_focus();
}

// Does nothing unless the cooler is showing. That lets close_menu call it from either page and
// keeps each unmount paired with a mount.
void FishingShop::_return_to_shop() {
    if (!_cooler_page->is_visible()) return;
    _with.player_menu->unmount_shop_cooler();
    _cooler_page->set_visible(false);
    _buy_page->set_visible(true);
    require<Button>("BuyModeButton").grab_focus();
}
