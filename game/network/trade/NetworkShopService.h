/*
 * Declares one purchase service for both ends of the trade. The public methods each start one kind
 * of purchase and the signals report its course. Behind them, the private overrides answer for the
 * host or verify and carry out the grant for the buyer. Prices are worked out from a Request alone
 * plus the catalog, so neither side needs to see the other's belongings.
 */
#pragma once

#include "game/network/trade/NetworkShopProtocol.h"
#include "game/network/trade/ShopCounter.h"
#include "game/player/Belongings.h"

// Buys at the fishing shop's counter: baits and refreshments, better gear, and things to paint with.
class NetworkShopService : public HostRequests<NetworkShopProtocol::Request, NetworkShopProtocol::Answer> {
public:
    using ProductCategory = NetworkShopProtocol::ProductCategory;
    // Sent with each request; _price refuses any other shop.
    static constexpr std::string_view SHOP_ID = "main_fishing_shop";
    // These ids name the gear upgrades in requests, and the price table compares against the same
    // constants, so they must agree between host and buyer.
    static constexpr std::string_view REEL_PRODUCT_ID = "reel_speed_upgrade",
                                      BARRIER_PRODUCT_ID = "barrier_power_upgrade",
                                      COOLER_PRODUCT_ID = "cooler_capacity_upgrade";

    // The session and the saves are held by reference and must outlive the service. The counter is
    // consulted in decide, thus only when hosting a purchase.
    struct Collaborators {
        NetworkSession& session;
        PlayerSaveManager& saves;
        Belongings owned{};
        ShopCounter counter{};
    };
    explicit NetworkShopService(const Collaborators& collaborators);

    bool can_request_purchase() const { return can_ask(NetworkShopProtocol::CAPABILITY); }
    // Art goods need a capability of their own on top of the general one, so a host may sell
    // supplies and gear but no art.
    bool can_request_art_purchase() const {
        return can_request_purchase() && can_ask(NetworkShopProtocol::ART_CAPABILITY);
    }
    bool is_local_purchase_pending() const { return is_pending(); }

    // Each tells the request's id; empty when it was refused here. A bait is bought by the stack.
    std::string request_supply(const std::string& item_id);
    std::string request_reel_speed_upgrade();
    std::string request_barrier_power_upgrade();
    std::string request_cooler_capacity_upgrade();
    std::string request_art_kit();
    std::string request_art_upgrade(const std::string& product_id);

    Signal<const std::string&> local_purchase_pending;
    // on_finished fills this by position and _refuse by name in declaration order, so reordering
    // or inserting fields needs both looked at.
    struct Purchase {
        // Empty when the purchase was refused before it was sent.
        std::string request_id;
        bool accepted = false;
        std::string message; // for the player
        std::string product_id;
        ProductCategory category = NetworkShopProtocol::SUPPLY;
        int64_t quantity = 0, total_cost = 0; // as the host granted them
    };
    Signal<const Purchase&> local_purchase_finished;

private:
    using Request = NetworkShopProtocol::Request;
    using Answer = NetworkShopProtocol::Answer;

    std::string _refuse(ProductCategory category, std::string_view product_id, const char* why);
    std::string _buy(ProductCategory category, std::string_view product_id);
    Request _describe(ProductCategory category, std::string_view product_id) const;
    // Gives a level, an unlock mask or a count in the bag, depending on the category.
    int64_t _current_state(ProductCategory category, std::string_view product_id) const;

    // The costs and what the buyer will have, from what he says that he has.
    std::string _price(const Request& request, Answer& answer) const;
    std::string _price_supply(const Request& request, Answer& answer) const;

    std::string decide(int peer, const Request& request, Answer& answer) override;
    // Echoes the request with unchanged state and no cost; decide and check also use it as the
    // starting point for pricing.
    Answer refuse(const Request& request) const override;
    std::string check(const Request& asked, const Answer& granted) override;
    bool apply(const Answer& granted) override;
    void on_pending(const std::string& request_id) override { local_purchase_pending.emit(request_id); }
    void on_finished(const Request& asked, const Answer& answer, bool accepted,
                     const std::string& message) override;

    Collaborators _with;
};
