/*
 * Declares the sale side of the host request exchange, for seller and host alike. The public
 * methods start a sale and the two signals report its course, while the private overrides are the
 * steps that HostRequests calls on either side. Who may be sold to is settled by the list of
 * buyers handed in at construction.
 */
#pragma once

#include "game/economy/FishBuyerProfile.h"
#include "game/economy/FishSaleOutcome.h"
#include "game/network/trade/NetworkSaleProtocol.h"
#include "game/network/trade/ShopCounter.h"

// Sells fish: to the pelicans anywhere, to the shop at its counter.
class NetworkSaleService : public HostRequests<NetworkSaleProtocol::Request, NetworkSaleProtocol::Answer> {
public:
    // Selling to MAIN_SHOP_BUYER_ID is the case that decide ties to the counter. Either id works
    // only if a valid profile with that id is among the buyers.
    static constexpr std::string_view PELICAN_BUYER_ID = "pelicans", MAIN_SHOP_BUYER_ID = "main_fishing_shop";

    // The session and the saves are held by reference and must outlive the service; the buyer
    // profiles are shared.
    struct Collaborators {
        NetworkSession& session;
        PlayerSaveManager& saves;
        Belongings owned{};
        ShopCounter counter{};
        std::vector<std::shared_ptr<const FishBuyerProfile>> buyers{};
    };
    explicit NetworkSaleService(const Collaborators& collaborators);

    bool can_request_sale(std::string_view buyer_id = PELICAN_BUYER_ID) const;
    // The request's id; empty when it was refused here.
    std::string request_local_sale(const std::vector<std::string>& catch_ids,
                                   std::string_view buyer_id = PELICAN_BUYER_ID);
    bool is_local_sale_pending() const { return is_pending(); }

    Signal<const std::string&> local_sale_pending;
    // Also emitted for requests refused before sending; those carry a message but no request id.
    Signal<const FishSaleOutcome&> local_sale_finished;

private:
    using Request = NetworkSaleProtocol::Request;
    using Answer = NetworkSaleProtocol::Answer;

    const FishBuyerProfile* _get_buyer(std::string_view id) const;
    // Adds one catch to the running totals of the answer, or returns why the sale is refused.
    std::string _add(const Value& record, const FishBuyerProfile& buyer, Answer& answer) const;

    std::string decide(int peer, const Request& request, Answer& answer) override;
    std::string check(const Request& asked, const Answer& granted) override;
    bool apply(const Answer& granted) override;
    void on_pending(const std::string& request_id) override { local_sale_pending.emit(request_id); }
    void on_finished(const Request& asked, const Answer& answer, bool accepted,
                     const std::string& message) override;

    Collaborators _with;
};
