/*
 * Lets a guest join a host, both as whole games, and checks what he brings along, what he takes
 * home and what he is told when it fails. The fixture opens the host, learns his address and
 * answers the guest's question of trust, so a test can begin with join() or go through the menus.
 * Losing the host, being kicked, leaving and changing games are mixed with failing or missing
 * saves, and a restart shows what really reached the disk. The last test compares the text of the
 * menu pages between games to find anything that was carried over.
 */
#include "engine/interface/TextField.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/SavedServerStore.h"
#include "game/player/Player.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/save/PlayerDataRoot.h"
#include "game/ui/menu/MenuPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/MenuBackdrop.h"
#include "tests/main/Visitor.h"

namespace {

struct JoiningTest : testing::Test {
    WholeGames games{2, WholeGames::AT_TITLE};
    Visitor host{games, 0}, guest{games, 1};
    std::string address;

    // The order matters: the host must play before he can be opened, and his port is asked for
    // after that.
    JoiningTest() {
        host.flow().play_at_once();
        EXPECT_TRUE(games[0].session.set_host_open(true));
        address = games.address_for(1, games[0].session.get_host_port());
        trust();
    }
    // Says yes whenever the guest's session asks whether to trust a server. The lambda may outlive
    // this call, since it captures the session behind the local reference and not the reference
    // itself.
    void trust() {
        NetworkSession& session = games[1].session;
        session.server_trust_required.connect(&session,
                                              [&](const auto&) { session.resolve_server_trust(true); });
    }
    // True once the guest plays, false when that hasn't happened within the time. A refused join
    // is therefore tested with this as well.
    bool join() {
        guest.flow().join_from_title(address);
        return games.run_until([&] { return guest.is_playing(); }, 15);
    }
    // Kicks the peer listed last, who is the guest, as nobody else joins here. The kick goes by
    // his fingerprint, and the wait lets his own game notice it before the test goes on.
    void kick() {
        NetworkSession& hosted = games[0].session;
        const int peer = hosted.get_authenticated_peer_ids().back();
        games[0].get<NetworkPlayerListService>().kick(hosted.get_peer_record(peer)->identity_fingerprint);
        EXPECT_TRUE(games.run_until([&] { return !guest.is_playing(); }, 15));
    }
    // The code that the guest's list of servers keeps for the last attempt. The server must have
    // been saved there before, because the entry found is used without a check.
    std::string result_of(const std::string& server) {
        return games[1]
            .get<SavedServerStore>()
            .find_saved_by_endpoint(EndpointParser::parse(server))
            ->last_result_code;
    }
};

TEST_F(JoiningTest, BringsHisOwnThingsAndTakesThemHomeWhenTheHostIsGone) {
    const std::string save = games[1].get<PlayerDataRoot>().path_for("player_save");
    ASSERT_TRUE(Files().write(save, "rubbish")); // put aside, or nothing could be saved in its place
    auto& servers = games[1].get<SavedServerStore>();
    ASSERT_TRUE(servers.save_or_update_entry("pond", EndpointParser::parse(address)));
    ASSERT_TRUE(join());
    EXPECT_EQ(result_of(address), "SUCCESS");
    games.run(1);
    games[1].player.wallet->credit(7);
    // The 7 coins were credited just now, so they have to be saved by the loss of the host itself.
    games.end(0); // before it is saved
    ASSERT_TRUE(games.run_until([&] { return !guest.is_playing(); }, 15));
    EXPECT_TRUE(guest.part<Control>("JoinGamePage").is_visible_in_tree());
    // He was running, and had just begun to say goodbye.
    InputEvent held = InputEvent::key_press(key_of('w'));
    held.repeated = true;
    held.text = "w";
    for (const InputEvent& late : {held, InputEvent::typed("bye")}) games[1].instance.input().push(late);
    guest.press(Key::ENTER);
    EXPECT_EQ(guest.part<TextField>("Address").text(), address);
    EXPECT_EQ(guest.part<Label>("Status").text(), "The server connection was lost.");
    // The balance now has to come from the disk, and thus from a save written where the rubbish
    // lay.
    games.restart(1);
    guest.flow().continue_game();
    EXPECT_EQ(games[1].player.wallet->get_balance(), 7);
}

TEST_F(JoiningTest, KeepsWhatNeverFoundRoomOnTheDisk) {
    games[1].spoil_saves(true);
    ASSERT_TRUE(join());
    games[1].player.wallet->credit(7);
    games.run(1);
    kick();
    // There is room again, but no save with the 7 coins was written. The second join has to take
    // them from memory.
    games[1].spoil_saves(false);
    ASSERT_TRUE(join());
    EXPECT_EQ(games[1].player.wallet->get_balance(), 7);

    games[1].spoil_saves(true);
    games[1].player.wallet->credit(3);
    games.end(0);
    ASSERT_TRUE(games.run_until([&] { return !guest.is_playing(); }, 15));
    // Room must be back before the restart, so that the 7 and the 3 coins can be written together
    // and read again as 10.
    games[1].spoil_saves(false);
    games.restart(1); // from the title
    guest.flow().continue_game();
    EXPECT_EQ(games[1].player.wallet->get_balance(), 10);
}

// The opposite of the test before: there was room for the save here, so its absence means that it
// was deleted, and the 7 coins still in memory must not bring it back. Both ways out of a game are
// tried, by his own wish and by a kick.
TEST_F(JoiningTest, BringsNothingThatWasDeletedOnAnotherDevice) {
    ASSERT_TRUE(join());
    for (const bool is_kicked : {false, true}) {
        games[1].player.wallet->credit(7);
        is_kicked ? kick() : guest.flow().return_to_title();
        ASSERT_TRUE(Files().remove(games[1].get<PlayerDataRoot>().path_for("player_save")));
        ASSERT_TRUE(join());
        EXPECT_EQ(games[1].player.wallet->get_balance(), 0);
    }
}

TEST_F(JoiningTest, BearsImpatienceOnASlowLine) {
    // Enter is pressed up to eight times, 0.9 seconds apart, while each message is delayed by 0.3.
    // A press during a running attempt must not keep it from succeeding.
    games.set_line({.delay = 0.3});
    guest.enter_menu();
    guest.click("JoinGameButton");
    guest.wait();
    guest.part<TextField>("Address").set_text(address);
    for (int second = 0; second < 8 && !guest.is_playing(); ++second) {
        guest.press(Key::ENTER);
        games.run(0.9);
    }
    EXPECT_TRUE(guest.is_playing());
}

TEST_F(JoiningTest, KeepsASaveThatItCannotRead) {
    const std::string save = games[1].get<PlayerDataRoot>().path_for("player_save");
    // This is valid JSON with a version the game doesn't know. Unlike the rubbish above, it isn't
    // put aside to make room for a new save: the join is refused, the session ends inactive and
    // the bytes stay the same.
    ASSERT_TRUE(Files().write(save, R"({"save_version": 99})"));
    EXPECT_FALSE(join());
    EXPECT_EQ(guest.feedback(), "Your local progression could not be prepared.");
    EXPECT_EQ(games[1].session.state, NetworkSession::INACTIVE);
    EXPECT_EQ(Files().read(save), R"({"save_version": 99})");
}

TEST_F(JoiningTest, FailsWithAWordAndLeavesEverythingUsable) {
    auto& servers = games[1].get<SavedServerStore>();
    // Saved first, because result_of() needs an entry to read the code from.
    ASSERT_TRUE(servers.save_or_update_entry("nobody", EndpointParser::parse("127.0.0.1:9")));
    guest.flow().join_from_title("127.0.0.1:9");
    ASSERT_TRUE(games.run_until([&] { return !guest.feedback().empty(); }, 15));
    EXPECT_EQ(result_of("127.0.0.1:9"), "TIMEOUT");
    guest.flow().join_from_title("[::"); // which isn't the fault of the server before
    EXPECT_EQ(result_of("127.0.0.1:9"), "TIMEOUT");

    ASSERT_TRUE(servers.save_or_update_entry("pond", EndpointParser::parse(address)));
    // The host counts as a player himself, so a limit of 1 leaves no place for the guest and 2
    // leaves one.
    games[0].session.session_max_players = 1;
    guest.flow().join_from_title(address);
    ASSERT_TRUE(games.run_until([&] { return result_of(address) == "SERVER_FULL"; }, 15));
    EXPECT_EQ(guest.part<Label>("Status").text(), "Server is full.");
    games[0].session.session_max_players = 2;

    // While somebody still waits for an answer, he may begin a game of his own.
    guest.flow().join_from_title(address);
    // Begun without any run in between, so the attempt to join is still open. The two seconds that
    // follow give a late answer time to arrive, and he must still be the host of his own game.
    guest.flow().start_new_game();
    EXPECT_TRUE(guest.is_playing());
    games.run(2);
    EXPECT_TRUE(games[1].session.is_host());

    // From a running game into one that isn't there.
    games[1].player.wallet->credit(7);
    guest.flow().join_from_game("127.0.0.1:9");
    const auto& word = guest.part<Label>("StatusLabel");
    // Looks first and then runs a second, so the word is checked at 0 to 6 seconds and has to
    // stand as long as the attempt lasts.
    for (int second = 0; second < 7; ++second, games.run(1))
        EXPECT_EQ(word.text(), "joining another game...") << second;
    ASSERT_TRUE(games.run_until([&] { return !guest.is_playing(); }, 15));
    guest.flow().continue_game();
    // The word must not stay on the screen of the game he goes back to.
    EXPECT_EQ(word.text(), "");
    EXPECT_EQ(games[1].player.wallet->get_balance(), 7);
    // Such a name fails at once, without any time passing. The message shows port 7777, as none
    // was given.
    guest.flow().join_from_game("no..such.host");
    EXPECT_EQ(guest.part<Label>("Status").text(), "Unable to connect to no..such.host:7777.");
    guest.flow().continue_game();
    // Started in his own game, where it would last far longer than the change to the host takes.
    games[1].player.item_effects->activate_authoritative("coffee", 600);
    guest.flow().join_from_game(address);
    EXPECT_TRUE(games.run_until([&] { return games[1].session.is_joined_client(); }, 15));
    EXPECT_FALSE(games[1].player.item_effects->is_active("coffee")); // of which the new host knows nothing
}

// Whatever somebody has pressed in the first. Only his looks, and how he sorts his fish, stay his own.
TEST_F(JoiningTest, EveryGameBeginsAsIfThereHadBeenNoneBefore) {
    auto& menu = guest.part<PlayerMenu>("PlayerMenu");
    // Opens each section in turn and gives it a second to fill before it is visited. The menu is
    // closed after every visit, so the next one opens it anew.
    const auto visit_pages = [&](const std::function<void(PlayerMenu::Section)>& visit) {
        for (size_t i = 0; i < PlayerMenu::SECTIONS.size(); ++i) {
            menu.open_section(PlayerMenu::Section(i));
            games.run(1);
            visit(PlayerMenu::Section(i));
            menu.close_menu();
        }
    };
    // Writes down what a player would see: the page that opens by itself, then the visible buttons
    // with their pressed state and the visible labels. The first page is noted before the visits,
    // which open sections themselves. Ping is left out, as it changes from one moment to the next.
    const auto read_pages = [&] {
        menu.open_menu();
        std::string seen = format("opens with %s\n", menu.current_page().name());
        menu.close_menu();
        visit_pages([&](PlayerMenu::Section section) {
            const auto note = [&](const Control& control, const std::string& text) {
                if (control.is_visible_in_tree() && control.name() != "Ping")
                    seen += format("%s: %s\n", control.name(), text);
            };
            menu.current_page().for_each<Button>([&](const Button& button) {
                note(button, button.text() + (button.is_pressed() ? ", pressed" : ""));
            });
            if (section == PlayerMenu::TIDEWIRE) return; // every game has other jobs
            menu.current_page().for_each<Label>([&](const Label& label) { note(label, label.text()); });
        });
        return seen;
    };
    // Gives him coins and items, so that more buttons can be pressed, and then presses what it
    // finds on the pages.
    const auto use_everything = [&] {
        games[1].player.wallet->credit(500);
        for (const char* item : {"coffee", "art_kit", "worms"}) games[1].player.bag->add_item(item, 3);
        visit_pages([&](PlayerMenu::Section section) {
            // Gathered before the first press, because a press may change the page under the walk.
            // For the same reason each button is looked at again before its turn. The profile and
            // the sort direction are passed over, as they are meant to stay his own.
            std::vector<Ref<Button>> buttons;
            menu.current_page().for_each<Button>([&](Button& button) { buttons.emplace_back(&button); });
            for (const Ref<Button>& button : buttons) {
                if (section == PlayerMenu::PROFILE || !button || !button->is_visible_in_tree() ||
                    button->is_disabled() || button->name() == "CoolerSortDirection")
                    continue;
                button->press();
                games.run(0.2);
            }
        });
    };
    ASSERT_TRUE(join()); // or the host would be a stranger only once
    games.run(0.5);
    guest.flow().return_to_title();
    guest.flow().start_new_game();
    const std::string first = read_pages();

    use_everything();
    // Shows that the presses left traces at all; without this, the equal pages below would prove
    // nothing.
    EXPECT_NE(read_pages(), first);
    // Left open on purpose: the way to the title has to close the menu and take its backdrop
    // along.
    menu.open_menu();
    guest.flow().return_to_title();
    games.run(0.3);
    EXPECT_FALSE(games[1].main.require<MenuBackdrop>("PlayerMenuBackdrop").is_visible());
    guest.flow().start_new_game();
    EXPECT_EQ(read_pages(), first);

    // From one host straight to another, and then as everybody comes.
    use_everything();
    guest.flow().join_from_game(address);
    ASSERT_TRUE(games.run_until([&] { return games[1].session.is_joined_client(); }, 15));
    // The guest counts as joined before the host has seen all of him, so the pages are read once
    // his rod is known there too.
    EXPECT_TRUE(
        games.run_until([&] { return games[0].sees(games[1].session.get_local_peer_id(), "FishingRod"); }));
    const std::string straight = read_pages();
    guest.flow().return_to_title();
    ASSERT_TRUE(join());
    // A guest who comes straight from his used game must see the same as one who comes from the
    // title.
    EXPECT_EQ(read_pages(), straight);
}

} // namespace
