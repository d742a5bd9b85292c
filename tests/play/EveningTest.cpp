#include <set>

#include "game/economy/FishSaleOutcome.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "tests/network/drawing/DrawingGames.h"
#include "tests/play/Angler.h"

namespace {

using Gift = PlayerAssetReservationService;
namespace Mail = NetworkMailProtocol;

constexpr const char* DRINK = "coffee";

// Four friends on bad lines who do everything at once, as chance will have it.
struct Evening : DrawingGames {
    std::vector<std::unique_ptr<Angler>> anglers;
    int64_t coins = 0, drinks = 0; // that there should be, of all of them
    std::multiset<std::string> fish;
    std::map<std::string, int> done; // how often each thing came about

    Evening() : DrawingGames(4) {
        for (size_t i = 0; i < size(); ++i) {
            anglers.push_back(std::make_unique<Angler>(*this, i));
            Player& player = (*this)[i].player;
            player.cooler_capacity->restore_level(PlayerCoolerCapacity::MAX_LEVEL);
            player.wallet->credit(500);
            player.bag->add_item(DRINK, 5);
            dress(i); // a name that several have is a matter for a dialog
            keep_count(i);
        }
        coins = count_coins();
        drinks = count_drinks();
    }
    void keep_count(size_t i) {
        get<NetworkFishingService>(i).local_catch_received.connect(
            [this](const std::shared_ptr<FishCatch>& caught) {
                ++done["caught"];
                fish.insert(caught->catch_id);
            });
        get<NetworkSaleService>(i).local_sale_finished.connect([this](const FishSaleOutcome& sale) {
            ++done[sale.accepted ? "sold" : "not sold: " + sale.message];
            coins += sale.payout;
            for (const std::string& id : sale.catch_ids) fish.erase(id);
        });
        get<NetworkShopService>(i).local_purchase_finished.connect([this](const auto& purchase) {
            ++done[purchase.accepted ? "bought" : "not bought: " + purchase.message];
            if (!purchase.accepted) return;
            coins -= purchase.total_cost;
            drinks += purchase.quantity;
        });
        get<NetworkItemUseService>(i).local_item_use_finished.connect(
            [this](bool success, const std::string& message) {
                ++done[message];
                drinks -= success;
            });
        get<NetworkMailService>(i).operation_finished.connect(
            [this](bool, const std::string& message) { ++done[message]; });
        get<NetworkChatService>(i).send_rejected.connect(
            [this](const std::string& message) { ++done[message]; });
        get<NetworkProfileService>(i).apply_finished.connect(
            [this](bool, const std::string& message) { ++done[message]; });
    }

    template <class T>
    T& get(size_t game) {
        return (*this)[game].get<T>();
    }
    Player& player(size_t game) { return (*this)[game].player; }
    int chance(int choices) { return int((*this)[0].instance.random().integer(0, choices - 1)); }

    int64_t count_coins() {
        int64_t sum = 0;
        for (size_t i = 0; i < size(); ++i) sum += player(i).wallet->get_balance();
        return sum;
    }
    int64_t count_drinks() {
        int64_t sum = 0;
        for (size_t i = 0; i < size(); ++i) sum += player(i).bag->get_quantity(DRINK);
        return sum;
    }
    std::multiset<std::string> count_fish() {
        std::multiset<std::string> ids;
        for (size_t i = 0; i < size(); ++i)
            for (const auto& caught : player(i).inventory->get_all_catches()) ids.insert(caught->catch_id);
        return ids;
    }

    Value choose_gift(size_t from) {
        const auto& catches = player(from).inventory->get_all_catches();
        const int kind = chance(4);
        if (kind == Gift::FISH_COIN) return Dictionary{{"type", kind}, {"amount", 1 + chance(200)}};
        if (kind == Gift::CONSUMABLE)
            return Dictionary{{"type", kind}, {"item_id", DRINK}, {"quantity", 1 + chance(3)}};
        if (kind == Gift::NONE || catches.empty()) return Dictionary{{"type", Gift::NONE}};
        const auto& caught = catches[size_t(chance(int(catches.size())))];
        return Dictionary{
            {"type", kind}, {"catch_id", caught->catch_id}, {"catch", caught->to_network_dict()}};
    }
    void write_letter(size_t from) {
        const auto recipients = get<NetworkMailService>(from).get_recipient_choices();
        if (recipients.empty()) return;
        get<NetworkMailService>(from).send_letter(
            {.recipient_peer_id = recipients[size_t(chance(int(recipients.size())))].peer_id,
             .greeting_id = "dear",
             .body = "For you!",
             .salutation_id = "love",
             .attachment = choose_gift(from)});
    }
    void open_letters(size_t reader) {
        NetworkMailService& mail = get<NetworkMailService>(reader);
        for (const Mail::Letter& letter : mail.get_local_letters()) {
            if (!mail.is_local_recipient(letter) || !Mail::is_open(letter.state)) continue;
            mail.mark_read(letter.mail_id);
            if (letter.gift_type() == Gift::NONE) continue;
            chance(4) ? mail.accept_gift(letter.mail_id) : mail.decline_gift(letter.mail_id);
        }
    }
    void sell(size_t seller) {
        const auto& catches = player(seller).inventory->get_all_catches();
        if (!catches.empty())
            get<NetworkSaleService>(seller).request_local_sale(
                {catches[size_t(chance(int(catches.size())))]->catch_id});
    }
    void draw(size_t painter) {
        if (drawings(painter).canvases().empty()) return;
        Edits edits;
        for (int i = 0; i < 6; ++i) edits.push_back({chance(16), chance(16), chance(5) ? "coral" : ""});
        paint(painter, edits, service(painter).make_stroke_id());
        if (chance(5) == 0) service(painter).request_undo_last_stroke();
    }
    void dress(size_t who) {
        Dictionary look = get<NetworkProfileService>(who).get_persisted_appearance();
        look.set("tail", std::array{"fox", "cat", "gator"}[size_t(chance(3))]);
        get<NetworkProfileService>(who).apply_profile(format("Friend %d", who * 10 + size_t(chance(10))),
                                                      look, true);
    }
    void do_something(size_t who) {
        switch (chance(8)) {
        case 0:
            return sell(who);
        case 1:
            get<NetworkShopService>(who).request_supply(DRINK);
            return;
        case 2:
            get<NetworkItemUseService>(who).request_use(DRINK);
            return;
        case 3:
            get<NetworkChatService>(who).send_local_message(format("%d!", chance(1000)));
            return;
        case 4:
            return write_letter(who);
        case 5:
            return open_letters(who);
        case 6:
            return draw(who);
        default:
            return dress(who);
        }
    }
    void spend(double seconds) {
        int frame = 0;
        run_until(
            [&] {
                for (size_t i = 0; i < size(); ++i) {
                    if (i != 3) anglers[i]->act();
                    if (++frame % 61 == 0) do_something(i);
                }
                return false;
            },
            seconds);
    }
    // Whether nothing is on its way to anybody or from him.
    bool is_at_rest(size_t who) {
        const auto& letters = get<NetworkMailService>(who).get_local_letters();
        return player(who).reservations->get_sent_gifts().empty() &&
               std::ranges::none_of(letters, [](const Mail::Letter& letter) {
                   return letter.state == Mail::ACCEPTANCE_PENDING;
               });
    }
    void expect_all_is_there() {
        run(2);
        EXPECT_EQ(count_coins(), coins);
        EXPECT_EQ(count_drinks(), drinks);
        EXPECT_EQ(count_fish(), fish);
    }
    // What this game shows of everybody, and of what they said and drew.
    std::string view(size_t game) {
        std::string seen;
        for (const int peer : (*this)[game].session.get_authenticated_peer_ids())
            seen += format("%d %s %s, ", peer, (*this)[game].session.get_peer_record(peer)->display_name,
                           (*this)[game].avatar(peer)->appearance_snapshot["tail"].text_or("?"));
        return seen + seen_by(game);
    }
    std::vector<std::string> last_lines(size_t game) {
        std::vector<std::string> lines;
        for (const auto& line : get<NetworkChatService>(game).get_history()) lines.push_back(line.body);
        lines.erase(lines.begin(), lines.end() - 10);
        return lines;
    }
    void expect_all_see_the_same() {
        for (size_t i = 1; i < size(); ++i) EXPECT_EQ(view(i), view(0)) << "in game " << i;
    }
};

TEST(Evening, LosesNothingAndLooksTheSameToEverybody) {
    Evening games;
    games.meet();
    games.set_line({.loss = 0.03, .doubling = 0.01, .delay = 0.08, .jitter = 0.02});
    games.service().request_canvas_at_surface(games.grid_at(0, 2));
    games.run(1);
    for (size_t i = 0; i < 3; ++i) games.anglers[i]->go_to({3.4, 2.5, 5.6}, {9.7, 1.7, 1});
    games.lead_to_shop(4);
    for (int hour = 0; hour < 2; ++hour) {
        games.spend(50);
        games.expect_all_is_there();
        games.expect_all_see_the_same();
        for (size_t i = 1; i < games.size(); ++i) EXPECT_EQ(games.last_lines(i), games.last_lines(0));
        const size_t leaver = size_t(1 + hour);
        EXPECT_TRUE(games.run_until([&] { return games.is_at_rest(leaver); }));
        games.join(leaver);
        games.run(1);
        games.expect_all_is_there();
        games.expect_all_see_the_same();
    }
    EXPECT_GT(games.done["caught"], 0);
    EXPECT_GT(games.done["bought"], 0);
    EXPECT_GT(games.done["Gift accepted."], 0);
    for (size_t i = 0; i < games.size(); ++i)
        EXPECT_EQ(games[i].instance.log().count(LogLevel::ERROR), 0u) << "in game " << i;
}

} // namespace
