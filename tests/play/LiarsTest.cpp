/*
 * Eight games spend two evenings together, one with the liar as a guest and one with him as the
 * host, and between them the game's content changes under everybody's saved things. Each round of
 * an evening brings back whoever is missing, then lets all of them fish and do things at random.
 * What a friend ought to have is kept in owed, and lost() is compared with it after each change of
 * content. An evening must be opened before anybody can gather, since open() sets both the host
 * and the liar's tongue. After each go_home() the games are new ones and have been prepared again.
 */
#include <fstream>
#include <regex>

#include "game/fishing/CastingRules.h"
#include "game/main/GameFlow.h"
#include "tests/network/Liar.h"
#include "tests/play/Evening.h"

namespace {

constexpr size_t LIAR = 0, HONEST_HOST = 1, BUYER = 7, PLAYERS = 8;

// The next version of the game. Every fish is heavier and dearer, coffee too; nobody catches gobies any more,
// but guppies.
struct Update {
    TestFolder content;

    Update() {
        // The new content is a folder of links to the real one, so that only what change() touches
        // has to be copied.
        for (const auto& entry : std::filesystem::directory_iterator(Content::find_folder()))
            std::filesystem::create_directory_symlink(entry.path(),
                                                      content / entry.path().filename().string());
        // The four columns before the kind of fish are two pairs, and the first of each pair is
        // raised to the second: 1 2 5 9 becomes 2 2 9 9. The goby's row keeps its spaces and
        // numbers, and gets only another id and name.
        change("fish/species.table", {{R"((\S+)( +)(\S+)( +)\S+( +)(\S+)(  (nibbler|heavy|jumper|runner) ))",
                                       "$03$02$03$04$06$05$06$07"},
                                      {R"(\ngoby_round( +)round goby)", "\nguppy$01guppy"}});
        // The group is written with two digits because more digits follow: $01 and then 35. As
        // $135 it would be read as group 13 and a 5. Coffee goes from 20 to 35.
        change("items/items.table", {{R"((\ncoffee.*?hotbar +)20)", "$0135"}});
    }
    void change(const std::string& table, const std::vector<std::pair<std::string, std::string>>& changes) {
        const std::filesystem::path path = content / table, folder = path.parent_path();
        // The folder must still be a link here, so each folder can be changed once, with all
        // replacements for its table in one call. Removing the link leaves the real folder alone,
        // and the copy takes its place before anything is written.
        const auto original = std::filesystem::read_symlink(folder);
        std::filesystem::remove(folder);
        std::filesystem::copy(original, folder);
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        std::string changed = text.str();
        for (const auto& [from, to] : changes) {
            const std::string before = changed;
            changed = std::regex_replace(changed, std::regex(from), to);
            // A pattern that no longer fits the table would leave the update without its change,
            // and the test would go on without testing it.
            EXPECT_NE(changed, before) << from;
        }
        std::ofstream(path) << changed;
    }
};

// Seven friends and a liar, who is at first one of the guests, and then the host. He plays as all of them do,
// but what he says is no more than often true.
struct EveningWithALiar : Evening {
    // It lives in the tree of the liar's own game. open() sets it for each evening, before
    // gather() asks it for a port.
    Liar* tongue = nullptr; // the liar's

    EveningWithALiar() : Evening(PLAYERS) {
        for (size_t i = 0; i < size(); ++i) prepare(i);
    }
    void prepare(size_t i) {
        NetworkSession& session = (*this)[i].session;
        // Nobody sits there to answer the question, so each game says yes by itself.
        session.server_trust_required.connect(
            [&session](const auto&) { session.resolve_server_trust(true); });
        // A fiftieth of the usual wait: ten seconds become 0.2, so that short rounds still bring
        // fish.
        get<CastingRules>(i).bite_wait_multiplier = 0.02;
        if (i != LIAR) watch(i);
    }
    // Numbers 1 to 7, the honest host and the buyer among them. This holds only as long as the
    // liar is number 0.
    auto friends() { return std::views::iota(LIAR + 1, size()); }

    void open(size_t host) {
        host_index = host;
        NetworkSession& session = (*this)[host].session;
        ASSERT_TRUE(session.set_host_open(true));
        // The liar's tongue sits in his own game but is given the session of whoever hosts. Just
        // one of its two flags is set: as a host he lies to his guests, as a guest to the host.
        tongue = &(*this)[LIAR].instance.root().add_new<Liar>("Liar", stack(), session, dice);
        (host == LIAR ? tongue->lies_to_guests : tongue->lies_to_host) = true;
        take_places({host}, BUYER);
        service(host).request_canvas_at_surface(grid_at(0, 2));
    }
    bool is_there(size_t i) {
        // The host is there by definition. A guest must both be playing and be joined, or he
        // counts as missing and gather() fetches him.
        return i == host_index || (get<GameFlow>(i).is_playing() && (*this)[i].session.is_joined_client());
    }
    void gather() {
        std::vector<size_t> newcomers;
        for (size_t i = 0; i < size(); ++i) {
            if (is_there(i)) continue;
            newcomers.push_back(i);
            // With the honest host only the liar himself goes through the tongue's port, and
            // friends 2 to 7 go straight to the host. When the liar hosts, all seven go through
            // it.
            const bool is_lied_to = host_index == LIAR || i == LIAR;
            const int port = is_lied_to ? tongue->port() : (*this)[host_index].session.get_host_port();
            GameFlow& flow = get<GameFlow>(i);
            const std::string door = address_for(i, port);
            flow.is_playing() ? flow.join_from_game(door) : flow.join_from_title(door);
            run_until([&] { return is_there(i); }, 15);
        }
        // Whoever wasn't let in within 15 seconds gets no place now, and is tried again in the
        // next round.
        std::erase_if(newcomers, [this](size_t i) { return !is_there(i); });
        if (!newcomers.empty()) take_places(newcomers, BUYER);
    }
    void spend_among_liars(double seconds) {
        int frame = 0;
        run_until(
            [&] {
                ++frame;
                for (size_t i = 0; i < size(); ++i) {
                    if (!(*this)[i].session.is_gameplay_session_active())
                        continue; // cut off: he sees the title
                    if (i != BUYER) anglers[i]->act();
                    // Each has his turn every 31 frames, four frames apart from his neighbour:
                    // number 7 at frame 3, number 1 at 27, number 0 at 31. As 7 * 4 is less than
                    // 31, no two have the same frame.
                    if ((frame + int(i) * 4) % 31 == 0) do_something(i);
                }
                // Never done, so that the whole time is spent; the condition serves only to do
                // something in each frame.
                return false;
            },
            seconds);
    }
    void spend_evening_at(size_t host, int rounds) {
        open(host);
        for (int round = 0; round < rounds; ++round) {
            gather();
            spend_among_liars(6);
            const std::vector<int> guests = tongue->guests();
            // The one who is cut off comes back with gather() in the next round. After the last
            // round he stays out until all go home.
            if (host == LIAR && !guests.empty()) tongue->cut_off(guests[size_t(chance(int(guests.size())))]);
        }
    }

    // The liar's friends have the same of each other as if he weren't there.
    void expect_friends_agree() {
        // What is still on its way gets a second to arrive before anything is compared.
        run(1);
        for (const size_t i : friends()) {
            EXPECT_EQ(view(i), view(HONEST_HOST)) << i;
            EXPECT_EQ(last_lines(i), last_lines(HONEST_HOST)) << i;
            for (const auto& letter : get<NetworkMailService>(i).get_local_letters()) {
                const int from = letter.sender_peer_id, to = letter.recipient_peer_id;
                for (const size_t other : friends()) {
                    const int peer = (*this)[other].session.get_local_peer_id();
                    const auto copy = get<NetworkMailService>(other).get_letter(letter.mail_id);
                    // A letter is known to its two ends and to no other friend: one from peer 3 to
                    // peer 5 must be missing everywhere else. The ends are compared by peer id,
                    // which need not be the number of the game.
                    EXPECT_EQ(copy.has_value(), peer == from || peer == to) << i << " and " << other;
                    EXPECT_TRUE(!copy || (copy->state == letter.state && copy->body == letter.body));
                }
            }
        }
    }
    // Everybody leaves, closes his window, and plays alone the next day.
    void go_home(const std::filesystem::path& content) {
        for (size_t i = 0; i < size(); ++i) {
            // About half of them leave properly; for the others the window closes in the middle of
            // the evening.
            if (chance(2)) get<GameFlow>(i).return_to_title();
            anglers[i].reset();
            end(i);
        }
        // The content changes only when all eight games have ended, and before the first of them
        // begins again.
        update(content);
        for (size_t i = 0; i < size(); ++i) {
            begin(i);
            sit_down(i);
            prepare(i);
        }
    }
    // At home they walk, sell all that they have, and each lands another fish.
    void expect_friends_are_free() {
        for (const size_t i : friends()) {
            // Each is now alone and so his own host.
            host_index = i;
            take_places({i}, LIAR);
            const Vec3 place = player(i).world_position();
            anglers[i]->walk(0.2);
            EXPECT_GT(glm::distance(player(i).world_position(), place), 0.2f) << i;
            std::vector<std::string> catches;
            for (const auto& fish : player(i).inventory->get_all_catches()) catches.push_back(fish->catch_id);
            sell(i, catches);
            EXPECT_TRUE(player(i).inventory->get_all_catches().empty()) << i;
        }
        const auto has_landed = [this](size_t i) {
            anglers[i]->act();
            return !anglers[i]->landed.empty();
        };
        // Counting goes through all friends in every frame, and that is what makes each of them
        // act. A test that stopped at the first one without a fish would leave the others standing
        // idle.
        EXPECT_TRUE(
            run_until([&] { return std::ranges::count_if(friends(), has_landed) == friends().size(); }, 90));
    }
};

// Longer by hand, with MINUTES=60 before the program's name.
TEST(Evening, WithALiarAndAnUpdateNobodyLosesOrGainsAnything) {
    const char* const wanted = getenv("MINUTES");
    // Five rounds of six seconds are half a minute, and there are two evenings, so 60 gives 300
    // rounds each and about an hour of play in all. Zero or a word that isn't a number still gives
    // one round.
    const int rounds = wanted ? std::max(std::atoi(wanted) * 5, 1) : 2;
    EveningWithALiar games;
    games.spend_evening_at(HONEST_HOST, rounds);
    games.expect_friends_agree();

    // It has to last while games are played from its folder, so it is made here and not inside a
    // call.
    const Update update;
    games.go_home(update.content.path());
    std::vector<Things> gobies(games.size());
    for (const size_t i : games.friends()) {
        gobies[i] = games.lost(i);
        // The goby is no longer in the tables, so it is all that may be missing after the update,
        // and one of each.
        for (const auto& [thing, count] : gobies[i])
            EXPECT_TRUE(thing.starts_with("goby_round:") && count == 1) << i << ": " << count << " " << thing;
        // They are struck from what he is owed, so that the second evening begins with even
        // accounts and must end with nothing lost.
        add(games.owed[i], gobies[i], -1);
    }
    games.spend_evening_at(LIAR, rounds);

    games.go_home(update.content.path());
    for (const size_t i : games.friends()) EXPECT_EQ(games.lost(i), Things()) << i;
    games.expect_friends_are_free();
    // Somebody's other machine has yet to be updated: there the gobies are still what they were.
    games.go_home(Content::find_folder());
    for (const size_t i : games.friends()) {
        // With the old tables the gobies must be back, so they are owed again. Now it is the
        // guppies of the second evening that this machine doesn't know.
        add(games.owed[i], gobies[i]);
        for (const auto& [thing, count] : games.lost(i)) EXPECT_TRUE(thing.starts_with("guppy:")) << thing;
    }
    for (const auto& [what, count] : games.done) std::printf("%5d %s\n", count, what.c_str());
}

} // namespace
