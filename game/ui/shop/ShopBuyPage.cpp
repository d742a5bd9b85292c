/*
 * Shows the goods with their prices and sends purchase requests to the network service, without
 * touching wallet or bag itself. setup wires the buttons and shelves; refresh then rebuilds texts,
 * tiles and disabled states from the player's belongings. It runs when the balance or the bag
 * changes, and FishingShop also calls it when the shop opens and when a purchase begins or ends.
 * Goods are first described as an Upgrade or a Ware, and one shared function for each kind puts
 * them on screen.
 */
#include "game/ui/shop/ShopBuyPage.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishingShopStock.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerFishingUpgrades.h"

void ShopBuyPage::setup(const Belongings& owned, NetworkShopService& service) {
    _owned = owned;
    _service = &service;
    // Takes and ignores whatever a signal sends, so one handler fits both signals.
    const auto refreshes = [this](auto&&...) { refresh(); };
    owned.wallet->balance_changed.connect(this, refreshes);
    owned.bag->contents_changed.connect(this, refreshes);
    const auto buys = [this](const char* button, std::string (NetworkShopService::*request)()) {
        // The closure copies the pointer to the request, as it outlives this call. The string that
        // a request returns isn't used; the outcome reaches the player through the service's
        // signals.
        when_pressed(button, [=, this] { (_service.get()->*request)(); });
    };
    buys("ReelPurchase", &NetworkShopService::request_reel_speed_upgrade);
    buys("BarrierPurchase", &NetworkShopService::request_barrier_power_upgrade);
    buys("CoolerPurchase", &NetworkShopService::request_cooler_capacity_upgrade);
    // A shelf reports the id of the pressed tile, which is the Ware::id given to _show_shelf.
    // Those ids therefore have to be the ones that the service's requests take.
    const auto sells = [this](const char* shelf, auto buy) {
        require<Tiles>(shelf).pressed.connect(this, [=](const std::string& id, Button&) { buy(id); });
    };
    sells("Supplies", [this](const std::string& id) { _service->request_supply(id); });
    // This shelf holds a single ware, so its id says nothing more.
    sells("ArtKit", [this](const std::string&) { _service->request_art_kit(); });
    for (const char* shelf : {"Markers", "Brushes", "Grids"})
        sells(shelf, [this](const std::string& id) { _service->request_art_upgrade(id); });
}

void ShopBuyPage::refresh() {
    set_texts(*this, {{"WalletLabel", format("wallet: $%d", _owned.wallet->get_balance())}});
    _show_upgrades();

    std::vector<Ware> supplies;
    for (const ItemData* item : FishingShopStock::get_stock_items(*_owned.item_catalog))
        supplies.push_back(_describe_supply(*item));
    _show_shelf("Supplies", supplies);
    _show_shelf("ArtKit", {_describe_art_kit()});
    // The kit opens the way to all art upgrades: without it, markers, brushes and grids stay
    // disabled even when the player could pay for them.
    const bool has_kit = _owned.bag->owns_item(ArtShopStock::ART_KIT_ITEM_ID);
    const auto show_art = [&](const char* shelf, std::span<const ArtProduct> products) {
        std::vector<Ware> wares;
        for (const ArtProduct& product : products) {
            const bool is_owned = _owned.art_unlocks->owns_product(product.id);
            wares.push_back({.id = std::string(product.id),
                             .text = format("%s\n$%d • %s", ArtShopStock::get_display_name(product.id),
                                            ArtShopStock::UPGRADE_PRICE, is_owned ? "unlocked" : "locked"),
                             .tooltip = ArtShopStock::get_description(product.id),
                             .can_buy = has_kit && !is_owned && _service->can_request_art_purchase() &&
                                        _can_pay(ArtShopStock::UPGRADE_PRICE)});
        }
        _show_shelf(shelf, wares);
    };
    show_art("Markers", ArtShopStock::MARKER_PRODUCTS);
    show_art("Brushes", ArtShopStock::BRUSH_PRODUCTS);
    show_art("Grids", ArtShopStock::GRID_PRODUCTS);
}

// The check for a pending purchase disables all goods between a request and its answer, so a
// second order can't start here on money that the first may spend.
bool ShopBuyPage::_can_pay(int64_t cost) const {
    return _service->can_request_purchase() && !_service->is_local_purchase_pending() &&
           _owned.wallet->can_afford(cost);
}

// ---- Better gear

void ShopBuyPage::_show_upgrades() {
    const PlayerFishingUpgrades& rod = *_owned.fishing_upgrades;
    const PlayerCoolerCapacity& cooler = *_owned.cooler_capacity;
    const int reel = rod.get_reel_speed_level(), barrier = rod.get_barrier_power_level();
    const int64_t reel_cost = rod.get_next_reel_speed_cost(),
                  barrier_cost = rod.get_next_barrier_power_cost(), cooler_cost = cooler.get_next_cost();
    // A cost below 0 means that there is no next level, so only the present value is shown.
    // Otherwise 1.00× now and 1.25× next would read "1.00× → 1.25×". Both texts are made before
    // this is called, so the value for the level above is asked for even at the top and then left
    // unused.
    const auto effect = [](int64_t cost, const std::string& now, const std::string& next) {
        return cost < 0 ? now : format("%s → %s", now, next);
    };
    _show_upgrade({"Reel", reel, reel_cost,
                   effect(reel_cost, format("%.2f×", rod.get_reel_speed_multiplier()),
                          format("%.2f×", rod.get_reel_speed_multiplier(reel + 1)))});
    _show_upgrade({"Barrier", barrier, barrier_cost,
                   effect(barrier_cost, format("%d damage", rod.get_barrier_damage()),
                          format("%d damage", rod.get_barrier_damage(barrier + 1)))});
    // Unlike the two above, this asks for the next capacity only if there is one.
    _show_upgrade({"Cooler", cooler.get_level(), cooler_cost,
                   cooler_cost < 0
                       ? format("%d fish", cooler.get_capacity())
                       : format("%d → %d fish", cooler.get_capacity(), cooler.get_next_capacity())});
}

// The card's name is the beginning of its controls' names: "Reel" leads to ReelLevel, ReelEffect,
// ReelCost and ReelPurchase. A new card has to follow that pattern.
void ShopBuyPage::_show_upgrade(const Upgrade& upgrade) {
    const bool is_highest = upgrade.cost < 0;
    const std::string card = upgrade.card;
    set_texts(*this, {{card + "Level", format("level %d", upgrade.level)},
                      {card + "Effect", upgrade.effect},
                      {card + "Cost", is_highest ? "max" : format("$%d", upgrade.cost)},
                      {card + "Purchase", is_highest ? "max" : "purchase"}});
    auto& purchase = require<Button>(card + "Purchase");
    // The top level is tested first, so its negative cost doesn't reach _can_pay.
    purchase.set_disabled(is_highest || !_can_pay(upgrade.cost));
    purchase.set_tooltip(_service->can_request_purchase() ? ""
                                                          : "Purchases are unavailable in this session.");
}

// ---- The shelf

ShopBuyPage::Ware ShopBuyPage::_describe_supply(const ItemData& item) const {
    const int64_t owned = _owned.bag->get_quantity(item.item_id);
    // Only bait can be locked; other supplies count as unlocked.
    const bool is_unlocked = !item.is_bait() || _owned.bag->is_bait_unlocked(item.item_id);
    // The order matters: what is owned decides the quantity, and the quantity and the lock decide
    // the cost. A quantity of 0 leaves nothing to order and disables the tile below.
    const int64_t quantity = FishingShopStock::get_purchase_quantity(item, owned);
    const int64_t cost = FishingShopStock::get_purchase_cost(item, quantity, is_unlocked);

    Ware ware{.id = item.item_id,
              .icon = item.icon,
              .can_buy = quantity > 0 && _owned.bag->can_add_item(item.item_id, quantity) && _can_pay(cost)};
    // Bait leaves text empty and puts name and price into the tooltip. _show_shelf takes the empty
    // text as the sign for a square tile with an icon.
    if (!item.is_bait()) {
        ware.text = format("%s\n$%d • owned %d", item.display_name, item.price, owned);
        ware.tooltip = item.description;
    } else if (is_unlocked) {
        ware.tooltip = format("%s\n$%d each • %d/%d\n%s", item.display_name, item.price, owned,
                              item.max_stack, item.description);
    } else {
        // Shows the count as it will be after the purchase, not what is owned: with a max_stack of
        // 50 it reads "fills to 50/50".
        ware.tooltip = format("%s\nunlock $%d • fills to %d/%d\n%s", item.display_name, cost, item.max_stack,
                              item.max_stack, item.description);
    }
    // Comes last, so it replaces whichever tooltip was chosen above.
    if (!_service->can_request_purchase()) ware.tooltip = "Purchases are unavailable in this session.";
    return ware;
}

ShopBuyPage::Ware ShopBuyPage::_describe_art_kit() const {
    const std::string id(ArtShopStock::ART_KIT_ITEM_ID);
    // The catalog has to contain the art kit, as the result is dereferenced at once.
    const ItemData& item = *_owned.item_catalog->get_item_by_id(id);
    const bool is_owned = _owned.bag->owns_item(id);
    return {.id = id,
            .text = format("%s\n$%d • %s", item.display_name, item.price, is_owned ? "owned" : "not owned"),
            .icon = item.icon,
            .tooltip = item.description,
            .can_buy = !is_owned && _owned.bag->can_add_item(id) && _service->can_request_art_purchase() &&
                       _can_pay(item.price)};
}

void ShopBuyPage::_show_shelf(const char* shelf, const std::vector<Ware>& wares) {
    constexpr float TILE = 72, TILE_ICON = 45.7f;
    // The tiles are keyed by Ware::id, so ids have to be unique within a shelf. can_buy was worked
    // out when the ware was described, so a later change shows only after another refresh.
    require<Tiles>(shelf).show<Button>(wares, &Ware::id, [this](const Ware& ware, Button& button) {
        button.set_text(ware.text);
        if (!ware.icon.empty()) button.set_icon(instance().content().get<Picture>(ware.icon));
        if (ware.text.empty()) {
            button.set_minimum_size({TILE, TILE});
            button.set_icon_width(TILE_ICON);
        }
        button.set_tooltip(ware.tooltip);
        button.set_disabled(!ware.can_buy);
    });
}

// Goes by the disabled states that refresh has set, so these have to be up to date. If nothing on
// the list can be bought, the focus goes to ReelPurchase, whether or not that can be pressed.
void ShopBuyPage::focus_goods() {
    Button* first = nullptr;
    require<Control>("SuppliesList").for_each<Button>([&](Button& button) {
        if (!first && !button.is_disabled()) first = &button;
    });
    (first ? *first : require<Button>("ReelPurchase")).grab_focus();
}
