/*
 * Plays whole evenings of several linked games over lines that lose, double and delay, then checks
 * that no thing has vanished and that the games agree on what they show. The first test drives
 * four games in one process. The second forks eight processes with one game each, which share a
 * folder: the host leaves its port there, marker files make them wait for one another, and JSON
 * reports go back to the parent. The parent adds up the reports and holds each island and hour
 * against the host's.
 */
#include <fstream>
#include <sys/prctl.h>
#include <sys/wait.h>

#include "engine/core/Json.h"
#include "game/fishing/CastingRules.h"
#include "game/main/GameFlow.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldTimeService.h"
#include "tests/play/Evening.h"
#include "tests/ResidentMemory.h"

namespace {

namespace Mail = NetworkMailProtocol;

TEST(Evening, LosesNothingAndLooksTheSameToEverybody) {
    Evening games(4);
    games.meet();
    games.set_line({.loss = 0.03, .doubling = 0.01, .delay = 0.08, .jitter = 0.02});
    games.service().request_canvas_at_surface(games.grid_at(0, 2));
    games.run(1);
    for (size_t i = 0; i < 3; ++i) games.anglers[i]->go_to({3.4, 2.5, 5.6}, {9.7, 1.7, 1});
    games.lead_to_shop(4);
    for (int hour = 0; hour < 2; ++hour) {
        for (const TestLine::Way way : {TestLine::TO_HOST, TestLine::TO_CLIENT, TestLine::BOTH}) {
            TestLine& stalled = games.line(size_t(1 + games.chance(3)));
            stalled.set_cut(way);
            games.spend(1 + games.chance(7));
            stalled.set_cut(false);
            games.spend(12);
        }
        games.expect_all_is_there();
        games.expect_all_see_the_same();
        for (size_t i = 1; i < games.size(); ++i) EXPECT_EQ(games.last_lines(i), games.last_lines(0));
        // Game 1 joins anew in the first round and game 2 in the second, once they are at rest.
        const size_t leaver = size_t(1 + hour);
        EXPECT_TRUE(games.run_until([&] { return games.is_at_rest(leaver); }));
        games.join(leaver);
        games.run(1);
        games.expect_all_is_there();
        games.expect_all_see_the_same();
    }
    // An evening in which nobody caught, bought or gave anything would pass the checks above
    // without proving much.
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

    // The order matters: the host writes its port before it puts down its marker in
    // wait_for_all(), so whoever gets past that wait finds the port complete. The stream is a
    // temporary and closes at the end of its statement.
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
    // Connects to the session and the chat of the present game, so it has to be called again after
    // restart(0). Only the host acts on "Kick me!", and he counts it by what kick() returns.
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
        // Room first, so that the closing game can save. The old angler goes before restart(0)
        // replaces the game he plays in, and listen() comes last because it needs the new session.
        make_room();
        anglers.clear();
        anglers.resize(1);
        restart(0);
        sit_down(0);
        listen();
    }
    // Reads his letters meanwhile, as others wait for his answers.
    void wait_for_all(const std::string& moment) {
        // An empty file such as "tired 3" says that neighbour 3 has got here. The files stay, so
        // each moment needs a name of its own, or a later wait would end at once.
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
        // He has to open his letters while he waits, about once in 60 checks, or a gift sent to
        // him would stay unanswered and keep him from being at ease.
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
        // The host's listen() waits for these very words and kicks him. If that doesn't happen in
        // time, he simply plays on.
        get<NetworkChatService>(0).send_local_message("Kick me!");
        run_until([this] { return !is_here(); }, 5);
    }
    void go_somewhere() {
        Angler& angler = *anglers[0];
        // While a cast is still going on, each check lets him act once and answers false, so he
        // fishes to the end before he walks off.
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
            // Of the sixteen draws, 0 to 5 pick something special and the ten from 6 to 15 fall to
            // do_something(0). Going somewhere has two draws, 3 and 4.
            switch (chance(16)) {
            case 0:
                leave();
                break;
            case 1:
                (*this)[0].spoil_saves(chance(2));
                break;
            case 2:
                player(0).toggle_sitting();
                break;
            case 5:
                if (is_host()) break;
                line(0).set_cut(true);
                run_until([this] { return anglers[0]->act(), false; }, 1 + chance(5));
                line(0).set_cut(false);
                ++done["stalled"];
                break;
            case 3:
            case 4:
                go_somewhere();
                break;
            default:
                do_something(0);
            }
        }
    }

    // What he has to say at the end, once he has closed the game and looked at what it has kept.
    Dictionary play(double minutes) {
        // Two halves: with the default of 0.25 minutes each lasts 0.25 * 30 = 7.5 seconds.
        live(minutes * 30);
        const double memory = resident_memory(); // by now he has seen and read most things once
        live(minutes * 30);
        make_room();
        if (!is_here()) come();
        // Three waits in a row: from "tired" on nobody starts anything new, by "at ease" the gifts
        // are to be settled, and until "ready to go" nobody closes his game, so the host is still
        // there while the others look at the island.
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
        // fork() gives 0 in the child, which plays, reports and ends below, while the parent goes
        // on to the next number.
        neighbours.push_back(fork());
        if (neighbours.back() != 0) continue;
        prctl(PR_SET_PDEATHSIG, SIGKILL); // nobody plays on when the test is stopped
        const std::string report = Json::write_compact(Neighbour(table, number).play(minutes));
        std::ofstream(table / format("report %d", number)) << report;
        // Ends the child here, without destructors for what it copied from its parent, such as
        // table, and without going back into the loop. A failed check makes the exit code 1, which
        // the parent notices.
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
        // Adds up over everybody, so one who has a thing too few and another who has one too many
        // cancel out: -1 + 1 = 0, and erase_if drops it.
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
        // Growth is judged only in longer runs, where the first reading comes after more than a
        // minute: with 60 minutes, after half an hour.
        if (minutes > 2) {
            EXPECT_LT(*memory[1].to_number(), *memory[0].to_number() + 5);
        }
    }
    std::erase_if(missing, [](const auto& thing) { return thing.second == 0; });
    EXPECT_EQ(missing, Things());
    for (const auto& [what, count] : done) std::printf("%5d %s\n", int(count), what.c_str());
}

} // namespace
