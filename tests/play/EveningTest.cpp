#include <fstream>
#include <ranges>
#include <set>
#include <sys/prctl.h>
#include <sys/wait.h>

#include "engine/core/Json.h"
#include "game/economy/FishSaleOutcome.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/GameFlow.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/network/drawing/DrawingGames.h"
#include "tests/play/Angler.h"
#include "tests/ResidentMemory.h"

namespace {

namespace Mail = NetworkMailProtocol;

constexpr const char *COINS = "coins", *DRINK = "coffee";

// How many there are of coins, of drinks, and of each fish by its id.
using Things = std::map<std::string, int64_t>;

// Friends on bad lines who do everything at once, as chance will have it.
struct Evening : DrawingGames {
    std::vector<std::unique_ptr<Angler>> anglers;
    Things owed;                     // what there should be, of all of them
    std::set<std::string> seen;      // fish that have been in a cooler
    std::map<std::string, int> done; // how often each thing came about
    Random dice{first + 1};

    explicit Evening(int count, size_t first = 0) : DrawingGames(count, first), anglers(size()) {
        for (size_t i = 0; i < size(); ++i) {
            player(i).cooler_capacity->restore_level(PlayerCoolerCapacity::MAX_LEVEL);
            player(i).wallet->credit(500);
            player(i).bag->add_item(DRINK, 5);
            dress(i); // a name that several have is a matter for a dialog
            sit_down(i);
        }
        for (const auto& [thing, count] : missing()) owed[thing] = -count;
    }
    // Before a game that has just begun.
    void sit_down(size_t i) {
        anglers[i] = std::make_unique<Angler>(*this, i);
        player(i).inventory->catches_changed.connect([this, i] {
            for (const auto& fish : player(i).inventory->get_all_catches()) {
                if (!seen.insert(fish->catch_id).second || is_gift(i, fish->catch_id)) continue;
                ++done["caught"];
                ++owed[fish->catch_id];
            }
        });
        get<NetworkSaleService>(i).local_sale_finished.connect([this](const FishSaleOutcome& sale) {
            ++done[sale.accepted ? "sold" : "not sold: " + sale.message];
            owed[COINS] += sale.payout;
            for (const std::string& id : sale.catch_ids) --owed[id];
        });
        get<NetworkShopService>(i).local_purchase_finished.connect([this](const auto& purchase) {
            ++done[purchase.accepted ? "bought" : "not bought: " + purchase.message];
            if (!purchase.accepted) return;
            owed[COINS] -= purchase.total_cost;
            owed[DRINK] += purchase.quantity;
        });
        get<NetworkItemUseService>(i).local_item_use_finished.connect(
            [this](bool success, const std::string& message) {
                ++done[message];
                owed[DRINK] -= success;
            });
        get<PlayerJobService>(i).reward_claimed.connect([this](const PlayerJobService::Reward& reward) {
            ++done["paid for a job"];
            owed[COINS] += reward.fish_coin;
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
    int chance(int choices) { return int(dice.integer(0, choices - 1)); }

    bool is_gift(size_t to, const std::string& catch_id) {
        return std::ranges::any_of(
            get<NetworkMailService>(to).get_local_letters(),
            [&](const Mail::Letter& letter) { return letter.attachment.catch_id == catch_id; });
    }
    // What there should be and isn't. What there is too much of counts below 0.
    Things missing() {
        Things things = owed;
        for (size_t i = 0; i < size(); ++i) {
            things[COINS] -= player(i).wallet->get_balance();
            things[DRINK] -= player(i).bag->get_quantity(DRINK);
            for (const auto& caught : player(i).inventory->get_all_catches()) --things[caught->catch_id];
        }
        std::erase_if(things, [](const auto& thing) { return thing.second == 0; });
        return things;
    }

    LetterGift choose_gift(size_t from) {
        const auto& catches = player(from).inventory->get_all_catches();
        const int kind = chance(4);
        if (kind == LetterGift::FISH_COIN) return LetterGift::coins(1 + chance(200));
        if (kind == LetterGift::CONSUMABLE) return LetterGift::items(DRINK, 1 + chance(3));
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
        for (const Mail::Letter& letter : mail.get_local_letters()) {
            if (!mail.is_local_recipient(letter) || !Mail::is_open(letter.state)) continue;
            mail.mark_read(letter.mail_id);
            if (!letter.has_gift()) continue;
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
        get<NetworkProfileService>(who).apply_profile(
            format("Friend %d", (first + who) * 10 + size_t(chance(10))), look, true);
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
        EXPECT_EQ(missing(), Things());
    }
    // What this game shows of everybody, and of what they said and drew.
    std::string view(size_t game) {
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
        lines.erase(lines.begin(), lines.end() - 10);
        return lines;
    }
    void expect_all_see_the_same() {
        for (size_t i = 1; i < size(); ++i) EXPECT_EQ(view(i), view(0)) << "in game " << i;
    }
};

TEST(Evening, LosesNothingAndLooksTheSameToEverybody) {
    Evening games(4);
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

// ---- Each on a machine of his own

constexpr size_t NEIGHBOURS = 8;

// One of eight who play in processes of their own, in real time. The first is the host. They find each other
// by what lies in a folder.
struct Neighbour : Evening {
    const TestFolder& table;

    Neighbour(const TestFolder& table, size_t number) : Evening(1, number), table(table) {
        keep_real_time();
        set_line({.loss = 0.02, .doubling = 0.01, .delay = 0.03, .jitter = 0.02});
        if (is_host()) {
            EXPECT_TRUE(session().set_host_open(true));
            service().request_canvas_at_surface(grid_at(0, 2));
            std::ofstream(table / "port") << session().get_host_port();
        }
        get<CastingRules>(0).bite_wait_multiplier = 0.1;
        listen();
        wait_for_all("at home");
    }
    void listen() {
        session().server_trust_required.connect(
            [this](const auto&) { session().resolve_server_trust(true); });
        get<NetworkChatService>(0).message_received.connect([this](const auto& message) {
            if (is_host() && message.body == "Kick me!")
                done["kicked"] += get<NetworkPlayerListService>(0).kick(message.sender_fingerprint);
        });
    }

    bool is_host() const { return first == 0; }
    NetworkSession& session() { return (*this)[0].session; }
    bool is_here() { return get<GameFlow>(0).is_playing() && (is_host() || session().is_joined_client()); }
    void come() {
        run(0.5); // until the host has heard that he left
        make_room();
        int port = 0;
        std::ifstream(table / "port") >> port;
        GameFlow& flow = get<GameFlow>(0);
        const std::string door = address_for(0, port);
        flow.is_playing() ? flow.join_from_game(door) : flow.join_from_title(door);
        run_until([this] { return is_here(); }, 20);
    }
    // Whoever ends the game while the disk is full loses what it can't take.
    void make_room() { (*this)[0].spoil_saves(false); }
    void close_window_and_begin_again() {
        make_room();
        anglers.clear();
        anglers.resize(1);
        restart(0);
        sit_down(0);
        listen();
    }
    // Reads his letters meanwhile, as others wait for his answers.
    void wait_for_all(const std::string& moment) {
        std::ofstream(table / format("%s %d", moment, first));
        const auto is_there = [&](size_t who) {
            return std::filesystem::exists(table / format("%s %d", moment, who));
        };
        const auto are_all_there = [&] {
            if (chance(60) == 0) open_letters(0);
            return std::ranges::all_of(std::views::iota(size_t(0), NEIGHBOURS), is_there);
        };
        EXPECT_TRUE(run_until(are_all_there, 120)) << moment;
    }
    // Whether his gifts are answered too.
    bool is_at_ease() {
        return is_at_rest(0) && std::ranges::none_of(get<NetworkMailService>(0).get_local_letters(),
                                                     [](const Mail::Letter& letter) {
                                                         return letter.has_gift() &&
                                                                Mail::is_open(letter.state);
                                                     });
    }

    bool come_to_ease() {
        const auto is_ready = [this] {
            if (chance(60) == 0) open_letters(0);
            return is_at_ease();
        };
        return run_until(is_ready, 30);
    }

    void leave() {
        if (is_host() || !come_to_ease()) return;
        const int manner = chance(3);
        ++done["left"];
        if (manner == 0) return get<GameFlow>(0).return_to_title();
        if (manner == 1) return close_window_and_begin_again();
        get<NetworkChatService>(0).send_local_message("Kick me!");
        run_until([this] { return !is_here(); }, 5);
    }
    void claim_jobs() {
        auto& jobs = get<PlayerJobService>(0);
        const auto rewards = jobs.get_pending_rewards();
        for (const auto& reward : rewards) jobs.claim(reward.claim_id);
        for (const auto& job : jobs.get_lifetime_jobs()) jobs.claim(job.id); // as far as it is done
    }
    void go_somewhere() {
        Angler& angler = *anglers[0];
        const auto is_free = [&] { return angler.spot.state == FishingSpot::READY || (angler.act(), false); };
        if (!run_until(is_free, 60)) return;
        if (player(0).is_sitting()) player(0).toggle_sitting();
        const Vec3 shop = get<TestWorld>(0).get_fishing_shop()->world_position();
        const std::pair<Vec3, Vec3> places[] = {
            {{3.4, 2.5, 5.6}, {9.7, 1.7, 1}}, {{4, 0.8, 18.5}, {5, 0, 30}}, {shop, shop}};
        const auto& [place, view] = places[chance(3)];
        done["walked"] += angler.walk_to(place);
        angler.look_at(view);
        angler.walk(0.4);
    }
    void live(double seconds) {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + std::chrono::duration<double>(seconds);
        while (Clock::now() < end) {
            if (!is_here()) {
                come();
                go_somewhere();
            }
            run_until([this] { return anglers[0]->act(), false; }, 1 + chance(5));
            switch (chance(16)) {
            case 0:
                leave();
                break;
            case 1:
                (*this)[0].spoil_saves(chance(2));
                break;
            case 2:
                claim_jobs();
                break;
            case 3:
                player(0).toggle_sitting();
                break;
            case 4:
            case 5:
                go_somewhere();
                break;
            default:
                do_something(0);
            }
        }
    }

    // What he has to say at the end, once he has closed the game and looked at what it has kept.
    Dictionary play(double minutes) {
        const double beginning = std::min(minutes * 30, 120.0);
        live(beginning);
        const double memory = resident_memory();
        live(minutes * 60 - beginning);
        make_room();
        if (!is_here()) come();
        wait_for_all("tired");
        EXPECT_TRUE(come_to_ease());
        wait_for_all("at ease");
        run(2);
        Dictionary report{{"island", view(0)},
                          {"hour", get<WorldTimeService>(0).get_time_hours()},
                          {"memory", List{memory, resident_memory()}}};
        wait_for_all("ready to go");
        for (const Log::Line& line : (*this)[0].instance.log().lines())
            EXPECT_NE(line.level, LogLevel::ERROR) << line.text;
        close_window_and_begin_again();
        for (const auto& [name, things] :
             {std::pair("missing", missing()), std::pair("done", Things(done.begin(), done.end()))}) {
            Dictionary counts;
            for (const auto& [thing, count] : things) counts.set(thing, count);
            report.set(name, counts);
        }
        return report;
    }
};

// Longer by hand, with MINUTES=60 before the program's name.
TEST(Evening, OfEightMachinesLosesNothing) {
    const char* const wanted = getenv("MINUTES");
    const double minutes = wanted ? std::atof(wanted) : 0.25;
    const TestFolder table;
    std::vector<pid_t> neighbours;
    for (size_t number = 0; number < NEIGHBOURS; ++number) {
        neighbours.push_back(fork());
        if (neighbours.back() != 0) continue;
        prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody plays on when the test is stopped
        const std::string report = Json::write_compact(Neighbour(table, number).play(minutes));
        std::ofstream(table / format("report %d", number)) << report;
        _exit(HasFailure());
    }
    Things missing, done;
    std::string island;
    double hour = 0;
    for (size_t number = 0; number < NEIGHBOURS; ++number) {
        SCOPED_TRACE(number);
        int status = 0;
        waitpid(neighbours[number], &status, 0);
        EXPECT_EQ(status, 0);
        std::string text;
        std::getline(std::ifstream(table / format("report %d", number)), text);
        const auto said = Json::parse_dictionary(text);
        ASSERT_TRUE(said) << "ended without a word";
        const Dictionary& report = *said;
        for (const auto& [thing, count] : *report["missing"].to_dictionary())
            missing[thing] += count.to_integer().value_or(0);
        for (const auto& [thing, count] : *report["done"].to_dictionary())
            done[thing] += count.to_integer().value_or(0);
        if (number == 0) {
            island = report["island"].text_or("");
            hour = report["hour"].to_number().value_or(0);
        }
        EXPECT_EQ(report["island"].text_or(""), island);
        EXPECT_NEAR(report["hour"].to_number().value_or(0), hour, 0.1);
        const List& memory = *report["memory"].to_list();
        std::printf("%d: %s MB\n", int(number), Json::write_compact(memory).c_str());
        if (minutes > 2) {
            EXPECT_LT(*memory[1].to_number(), *memory[0].to_number() + 5);
        }
    }
    std::erase_if(missing, [](const auto& thing) { return thing.second == 0; });
    EXPECT_EQ(missing, Things());
    for (const auto& [what, count] : done) std::printf("%5d %s\n", int(count), what.c_str());
}

} // namespace
