/*
 * Lets several whole games play together by chance and keeps books to show that nothing gets lost
 * or doubled. The handlers connected in sit_down book each confirmed result in owed, owned counts
 * what a player really has, and missing is the difference. Gifts are left out of owed: once watch
 * is called for a player, _look_after runs in every frame and must explain each difference by
 * gifts in his letters. spend drives the play, and the expect methods judge it afterwards, across
 * all games together.
 */
#pragma once

#include <deque>
#include <ranges>
#include <set>

#include "engine/input/Input.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldWeatherService.h"
#include "tests/Luck.h"
#include "tests/network/drawing/DrawingGames.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"

// How much there is of each thing: of these, and of each fish by its id.
using Things = std::map<std::string, int64_t>;
constexpr const char *COINS = "coins", *DRINK = "coffee", *EXPERIENCE = "experience";

// A thing whose count comes to 0 is removed, so balanced books are an empty map and can be
// compared with Things(). The two maps must not be the same one, since entries are erased during
// the loop.
inline void add(Things& to, const Things& more, int64_t times = 1) {
    for (const auto& [thing, count] : more)
        if ((to[thing] += times * count) == 0) to.erase(thing);
}

// A fish counts as one under its catch id, so two of the same species are still two different
// things. A letter without a gift gives an empty map.
inline Things things_in(const LetterGift& gift) {
    if (gift.type == LetterGift::FISH_COIN) return {{COINS, gift.amount}};
    if (gift.type == LetterGift::CONSUMABLE) return {{gift.item_id, gift.quantity}};
    return gift.type == LetterGift::FISH ? Things{{gift.catch_id, 1}} : Things();
}

// Friends on bad lines who do everything at once, as chance will have it.
struct Evening : DrawingGames {
    std::vector<std::unique_ptr<Angler>> anglers;
    std::vector<Things> owed;        // what each player should have, but for gifts
    std::map<std::string, int> done; // how often each thing came about
    Random dice = some_luck(first);

    explicit Evening(int count, size_t first = 0)
        : DrawingGames(count, first), anglers(size()), owed(size()) {
        for (size_t i = 0; i < size(); ++i) {
            player(i).cooler_capacity->restore_level(PlayerCoolerCapacity::MAX_LEVEL);
            player(i).wallet->credit(500);
            player(i).bag->add_item(DRINK, 5);
            for (int fish = 0; fish < 12; ++fish) {
                const auto species = player(i).fish_catalog->get_fish_by_id(fish % 3 ? "bass" : "goby_round");
                player(i).inventory->add_catch(make_catch(species, species->get_minimum_weight(), fish % 5));
            }
            dress(i); // a name that several have is a matter for a dialog
            sit_down(i);
            // Taken last, when the starting goods are all there; otherwise they would look like
            // something he got for nothing.
            owed[i] = owned(i);
        }
    }
    // Before a game that has just begun.
    void sit_down(size_t i) {
        // The angler and the handlers hang on the player and services of the game that stands
        // there now, so a game that takes its place needs them anew. owed is left as it is: what
        // he had before must still be there.
        anglers[i] = std::make_unique<Angler>(*this, i);
        // Only noted here, not booked. The catch that follows books it and sets it back to 0,
        // while a job brings its own number and clears this one, or the next fish would be
        // credited with it.
        player(i).experience->experience_awarded.connect(
            [this, i](const PlayerExperience::Award& award) { _learned[i] = award.amount; });
        get<NetworkFishingService>(i).local_cast_accepted.connect(
            [this, i](const auto&...) { _has_cast[i] = true; });
        get<NetworkFishingService>(i).local_catch_received.connect([this, i](const auto& fish) {
            ++done["caught"];
            // Each fish needs an accepted cast of its own since the last one; a catch that is
            // delivered twice fails here.
            EXPECT_TRUE(std::exchange(_has_cast[i], false)) << "player " << i;
            add(owed[i], {{fish->catch_id, 1}, {EXPERIENCE, std::exchange(_learned[i], 0)}});
        });
        get<NetworkSaleService>(i).local_sale_finished.connect([this, i](const FishSaleOutcome& sale) {
            ++done[sale.accepted ? "sold" : "not sold: " + sale.message];
            int64_t worth = 0;
            // The books follow the ids in the result, not the accepted flag. A result that names
            // no fish has a worth of 0, so its payout must be 0 too.
            for (const std::string& id : sale.catch_ids) {
                worth += _worth[id];
                add(owed[i], {{id, -1}});
            }
            EXPECT_EQ(sale.payout, worth) << "player " << i;
            add(owed[i], {{COINS, worth}});
        });
        get<NetworkShopService>(i).local_purchase_finished.connect([this, i](const auto& purchase) {
            ++done[purchase.accepted ? "bought" : "not bought: " + purchase.message];
            if (!purchase.accepted) return;
            const int64_t price = player(i).item_catalog->get_item_by_id(DRINK)->price;
            // At a price of 3, two drinks would book 6 coins less and two drinks more.
            add(owed[i], {{COINS, -price * purchase.quantity}, {DRINK, purchase.quantity}});
        });
        get<NetworkItemUseService>(i).local_item_use_finished.connect(
            [this, i](bool success, const std::string& message) {
                ++done[message];
                add(owed[i], {{DRINK, -int(success)}});
            });
        get<PlayerJobService>(i).reward_claimed.connect([this, i](const PlayerJobService::Reward& reward) {
            ++done["paid for a job"];
            add(owed[i], {{COINS, reward.fish_coin}, {EXPERIENCE, reward.experience}});
            _learned[i] = 0; // by no fish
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
    // Gives 0 to choices - 1, so chance(4) is true three times out of four. It needs at least one
    // choice, which is why callers look for empty lists first.
    int chance(int choices) { return int(dice.integer(0, choices - 1)); }

    // A gift on its way is still its giver's.
    Things owned(size_t i) {
        Things things{{COINS, player(i).wallet->get_balance()},
                      {DRINK, player(i).bag->get_quantity(DRINK)},
                      {EXPERIENCE, player(i).experience->get_total_experience()}};
        // Counted rather than set to 1, so a fish that is in the inventory twice shows up as one
        // too many.
        for (const auto& caught : player(i).inventory->get_all_catches()) ++things[caught->catch_id];
        // Somebody with 500 coins who sends 50 has 450 in his wallet and 50 here, so his sum
        // changes only when the gift is settled.
        for (const SentGift& gift : player(i).reservations->get_sent_gifts())
            add(things, things_in(gift.attachment));
        return things;
    }
    // What he should have and hasn't. What he has too much of counts below 0.
    Things missing(size_t i) {
        Things things = owed[i];
        add(things, owned(i), -1);
        return things;
    }
    // Of all of them, whoever has given what to whom.
    Things missing() {
        // A gift cancels out in the sum: 50 coins from one to another are 50 missing here and -50
        // there. What remains was lost or made from nothing.
        Things things;
        for (size_t i = 0; i < size(); ++i) add(things, missing(i));
        return things;
    }

    // From now on, in every frame: whatever comes or goes without his doing is a gift, and each only once.
    void watch(size_t i) {
        // As a node in the player's own game it runs with that game's frames and goes when the
        // game goes. Being local to a member function, it may call the private _look_after.
        struct Watcher : Node {
            Evening& evening;
            size_t player;
            Watcher(Evening& evening, size_t player) : evening(evening), player(player) {
                set_frame_enabled(true);
            }
            void on_frame(double) override { evening._look_after(player); }
        };
        (*this)[i].instance.root().add_new<Watcher>("Watcher", *this, i);
        NetworkMailService& mail = get<NetworkMailService>(i);
        mail.mailbox_changed.connect([this, i, &mail] {
            for (const NetworkMailProtocol::Letter& letter : mail.get_local_letters()) {
                // The whole mailbox is read again at each change, so the set of known ids makes
                // each gift count once, however often its letter changes state.
                if (!letter.has_gift() || !_known_letters[i].insert(letter.mail_id).second) continue;
                for (const auto& [thing, amount] : things_in(letter.attachment)) {
                    auto& gifts = _gifts[i][thing];
                    // The sign is that of lost: 50 coins are +50 for the giver, who will have
                    // less, and -50 for the one who gets them.
                    gifts.push_back(mail.is_local_recipient(letter) ? -amount : amount);
                    if (gifts.size() > 30) gifts.pop_front(); // settled long ago
                }
            }
        });
    }
    // What he should have and hasn't, also when it was given.
    Things lost(size_t i) {
        Things things = missing(i);
        // Takes off what earlier frames have already explained, so only a new change is left.
        add(things, _given_away[i], -1);
        return things;
    }

    // Where they can fish, and one where he can buy.
    void take_places(const std::vector<size_t>& who, size_t buyer) {
        const WholeGame& host = (*this)[host_index];
        const Vec3 shop = get<TestWorld>(0).get_fishing_shop()->world_position(), bank{3.4, 2.5, 5.6};
        const auto press = [&](bool is_held) {
            for (const size_t i : who)
                (*this)[i].instance.input().push(InputEvent::key_press(key_of('w'), is_held));
            run(0.4);
        };
        // All of them are placed before the games run on, so they share one wait instead of each
        // having his own.
        for (const size_t i : who) {
            const Vec3 place = i == buyer ? shop : bank;
            const int peer = player(i).get_network_peer_id();
            if (Player* avatar = host.avatar(peer)) avatar->place_at({.position = place});
            host.session.publish_authoritative_teleport(peer);
            player(i).place_at({.position = place});
        }
        run(0.5);
        for (const size_t i : who) anglers[i]->look_at({9.7, 1.7, 1});
        // A short walk towards the water, with the key down for 0.4 s and then up for as long.
        press(true);
        press(false);
    }

    LetterGift choose_gift(size_t from) {
        const auto& catches = player(from).inventory->get_all_catches();
        const int kind = chance(4);
        if (kind == LetterGift::FISH_COIN) return LetterGift::coins(1 + chance(200));
        if (kind == LetterGift::CONSUMABLE) return LetterGift::items(DRINK, 1 + chance(3));
        // When the dice ask for a fish and he has none, the letter goes without a gift.
        if (kind == LetterGift::NONE || catches.empty()) return {};
        const auto& caught = catches[size_t(chance(int(catches.size())))];
        return LetterGift::caught(caught->catch_id, caught->to_network_dict());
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
        for (const NetworkMailProtocol::Letter& letter : mail.get_local_letters()) {
            // Passes over the letters he wrote himself and those that are settled. Three of four
            // gifts are accepted, the others declined.
            if (!mail.is_local_recipient(letter) || !NetworkMailProtocol::is_open(letter.state)) continue;
            mail.mark_read(letter.mail_id);
            if (!letter.has_gift()) continue;
            chance(4) ? mail.accept_gift(letter.mail_id) : mail.decline_gift(letter.mail_id);
        }
    }
    void sell(size_t seller, const std::vector<std::string>& catch_ids) {
        const auto buyer =
            (*this)[seller].instance.content().get<FishBuyerProfile>("economy/buyers/pelicans");
        // The price is noted fish by fish before the request, because the result is checked
        // against it when it comes. Two fish at 12 and 7 must pay 19 together.
        for (const std::string& id : catch_ids)
            _worth[id] = player(seller).fish_sale_service->preview_batch({id}, buyer.get()).payout;
        get<NetworkSaleService>(seller).request_local_sale(catch_ids);
    }
    void sell(size_t seller) {
        const auto& catches = player(seller).inventory->get_all_catches();
        if (!catches.empty()) sell(seller, {catches[size_t(chance(int(catches.size())))]->catch_id});
    }
    void draw(size_t painter) {
        if (drawings(painter).canvases().empty()) return;
        Edits edits;
        // Six random cells go under one stroke id; after one stroke in five he asks to undo his
        // last.
        for (int i = 0; i < 6; ++i) edits.push_back({chance(16), chance(16), chance(5) ? "coral" : ""});
        paint(painter, edits, service(painter).make_stroke_id());
        if (chance(5) == 0) service(painter).request_undo_last_stroke();
    }
    void dress(size_t who) {
        Dictionary look = get<NetworkProfileService>(who).get_persisted_appearance();
        look.set("tail", std::array{"fox", "cat", "gator"}[size_t(chance(3))]);
        // Each player has ten numbers to himself, so two never get the same name: with first = 0,
        // player 2 is somewhere from 20 to 29.
        get<NetworkProfileService>(who).apply_profile(
            format("Friend %d", (first + who) * 10 + size_t(chance(10))), look, true);
    }
    void claim_jobs(size_t who) {
        auto& jobs = get<PlayerJobService>(who);
        const auto claim = [&](const std::string& id) {
            // A refused claim is fine and isn't noted. One that succeeds must be the first for its
            // id, since insert reports false for an id that is already there.
            EXPECT_TRUE(!jobs.claim(id) || _paid[who].insert(id).second) << id << " has paid twice";
        };
        // A copy, so that claiming may change the service's own list while the loop goes on.
        const auto rewards = jobs.get_pending_rewards();
        for (const auto& reward : rewards) claim(reward.claim_id);
        for (const auto& job : jobs.get_lifetime_jobs()) claim(job.id); // as far as it is done
    }
    void do_something(size_t who) {
        switch (chance(9)) {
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
        case 7:
            return claim_jobs(who);
        default:
            return dress(who);
        }
    }
    void spend(double seconds) {
        int frame = 0;
        // The condition never holds, so the games run for the full time.
        run_until(
            [&] {
                for (size_t i = 0; i < size(); ++i) {
                    // The fourth player doesn't fish but does everything else.
                    if (i != 3) anglers[i]->act();
                    // The counter goes up once per player in each frame, not once per frame. With
                    // four players the 61st count falls to player 0 and the 122nd to player 1, so
                    // the turn passes round, about one deed every 15 frames.
                    if (++frame % 61 == 0) do_something(i);
                }
                return false;
            },
            seconds);
    }
    // Whether nothing is on its way to anybody or from him.
    bool is_at_rest(size_t who) {
        // Looks both ways: at gifts he has sent that are still reserved, and at letters whose
        // acceptance hasn't been confirmed.
        const auto& letters = get<NetworkMailService>(who).get_local_letters();
        return player(who).reservations->get_sent_gifts().empty() &&
               std::ranges::none_of(letters, [](const NetworkMailProtocol::Letter& letter) {
                   return letter.state == NetworkMailProtocol::ACCEPTANCE_PENDING;
               });
    }
    void expect_all_is_there() {
        // Time for results on their way to arrive and be booked. Gifts that are still open do no
        // harm, since owned counts them with their giver.
        run(2);
        EXPECT_EQ(missing(), Things());
    }
    // What this game shows of everybody, and of what they said and drew.
    std::string view(size_t game) {
        // All in one string, so a failed comparison prints both views in full. Each peer the
        // session names must have a record and an avatar in this game, and the order of the peers
        // counts too.
        std::string seen;
        for (const int peer : (*this)[game].session.get_authenticated_peer_ids())
            seen += format("%d %s %s, ", peer, (*this)[game].session.get_peer_record(peer)->display_name,
                           (*this)[game].avatar(peer)->appearance_snapshot["tail"].text_or("?"));
        return seen + WorldWeatherService::weather_name(get<WorldWeatherService>(game).get_weather()) + ": " +
               seen_by(game);
    }
    std::vector<std::string> last_lines(size_t game) {
        std::vector<std::string> lines;
        for (const auto& line : get<NetworkChatService>(game).get_history()) lines.push_back(line.body);
        // Keeps the last ten at most: of 25 lines the first 15 go, of four none.
        lines.erase(lines.begin(), lines.end() - std::min<ptrdiff_t>(std::ssize(lines), 10));
        return lines;
    }
    void expect_all_see_the_same() {
        for (size_t i = 1; i < size(); ++i) EXPECT_EQ(view(i), view(0)) << "in game " << i;
    }

private:
    // Looks for the fewest gifts that add up to the change, at most seven for each thing. With
    // gifts of -10, 50 and -20, a change of -30 fails with one and is found with two. A result
    // must be booked in owed, and a letter known, by the frame in which the goods move, or the
    // change stays unexplained.
    void _look_after(size_t i) {
        const Things change = lost(i);
        if (change.empty()) return;
        for (const auto& [thing, amount] : change) {
            constexpr int MOST_AT_ONCE = 8;
            int count = 1;
            while (count < MOST_AT_ONCE && !_explain(amount, _gifts[i][thing], count)) ++count;
            EXPECT_LT(count, MOST_AT_ONCE) << "player " << i << ": " << amount << " " << thing;
        }
        // Noted even when no explanation was found, so one loss is reported once and not again in
        // every later frame.
        add(_given_away[i], change);
    }
    // Whether so many gifts make up the change. What has come may go back once, when its giver has left.
    static bool _explain(int64_t change, std::deque<int64_t>& gifts, int count, size_t from = 0) {
        if (count == 0) return change == 0;
        for (size_t i = from; i < gifts.size(); ++i) {
            // The search goes on behind i, so no gift is used twice in one sum, and a 0 marks one
            // that is used up.
            if (gifts[i] == 0 || !_explain(change - gifts[i], gifts, count - 1, i + 1)) continue;
            // Reached only when the whole rest fits, so a failed search leaves the list untouched.
            // A gift given, +50, becomes 0 and is done; one received, -50, becomes +50 and can
            // explain its return once, after which it is 0 as well.
            gifts[i] = std::max<int64_t>(-gifts[i], 0);
            return true;
        }
        return false;
    }

    std::map<size_t, bool> _has_cast;      // since his last fish
    std::map<size_t, int64_t> _learned;    // from the last fish or job
    std::map<std::string, int64_t> _worth; // of each fish that somebody wants to sell, in his own game
    // How much less he has of a thing when the gift in a letter comes or goes.
    std::map<size_t, std::map<std::string, std::deque<int64_t>>> _gifts;
    std::map<size_t, Things> _given_away; // but for what he was given
    // Kept by player and not by game, so a letter or a reward that comes up again after a new
    // start is still recognised.
    std::map<size_t, std::set<std::string>> _known_letters, _paid;
};
