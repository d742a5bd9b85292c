/*
 * Plays joining between whole games through their screens and checks what the players are asked or
 * warned of. A guest types an address, answers the dialogs that notice_in reads from his game, and
 * either plays or stays on the join page. What his stores keep from one joining decides what the
 * next one asks. Joining takes time on both machines, so the games run until a notice or the play
 * appears.
 */
#include "engine/interface/TextField.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/SavedServerStore.h"
#include "game/ui/Notices.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"

namespace {

constexpr Vec3 BANK{3.4f, 2.5f, 5.6f}, POND{9.7f, 1.7f, 1};

// What a game tells or asks its player at the moment.
std::string notice_in(const WholeGame& game) {
    // Stays empty while no dialog is open, which the tests take to mean that nothing is asked. If
    // several were open, the last one visited would count.
    std::string text;
    game.get<Notices>().for_each<Dialog>([&](Dialog& dialog) {
        if (dialog.is_open()) text = dialog.require_at<Label>("Root/Panel/Column/Scroll/Text").text();
    });
    return text;
}

// Two people on two machines, who use nothing but what they see.
TEST(Meeting, LeadsThroughTheJoinPageAndAsksWhomToTrust) {
    WholeGames games(2, WholeGames::AT_TITLE);
    const Visitor host{games, 0}, guest{games, 1};
    host.flow().play_at_once();
    host.press(Key::ESCAPE);
    host.wait();
    host.click("JoinGameButton");
    host.wait();
    host.click("OpenCloseButton");
    ASSERT_TRUE(games[0].session.is_open_host());

    const std::string address = games.address_for(1, games[0].session.get_host_port());
    const auto dialog_text = [&] { return notice_in(games[1]); };
    // Whoever presses on in his impatience, or holds the key, has not answered yet.
    const auto press_on = [&] {
        const std::string question = dialog_text();
        // Twelve presses right upon the question must leave it standing, Escape included.
        for (int i = 0; i < 4; ++i)
            for (const Key key : {Key::ENTER, Key::SPACE, Key::ESCAPE}) guest.press(key);
        games.run(1);
        InputEvent held = InputEvent::key_press(Key::ENTER);
        // Marked as a repeat, as a key still held down sends it, and released below so that the
        // next Enter counts as a new press.
        held.repeated = true;
        games[1].instance.input().push(held);
        games.run(0.1);
        EXPECT_EQ(dialog_text(), question);
        games[1].instance.input().push(InputEvent::key_press(Key::ENTER, false));
    };
    const auto ask_to_join = [&] {
        guest.enter_menu();
        guest.click("JoinGameButton");
        guest.wait();
        guest.part<TextField>("Address").set_text(address);
        guest.press(Key::ENTER);
        ASSERT_TRUE(games.run_until([&] { return !dialog_text().empty(); }, 15));
        press_on();
    };
    ask_to_join();
    EXPECT_EQ(dialog_text().find("First time connecting to this server.\n\n" + address), 0u);
    guest.press(Key::ESCAPE); // trusts nobody
    EXPECT_EQ(games[1].session.state, NetworkSession::INACTIVE);
    EXPECT_EQ(dialog_text(), "");
    guest.part<TextField>("Address").grab_focus();
    guest.press(Key::ENTER);
    ASSERT_TRUE(games.run_until([&] { return !dialog_text().empty(); }, 15));
    press_on();
    guest.press(Key::ENTER);
    ASSERT_TRUE(games.run_until([&] { return guest.is_playing(); }, 15));
    EXPECT_EQ(games[1].get<SavedServerStore>().get_recent_entries().size(), 1u);

    // Another host than before answers there: two questions.
    guest.flow().return_to_title();
    // Overwrites the identity saved when he joined, so that the host's own no longer matches the
    // pin for this address.
    ASSERT_TRUE(games[1].get<ServerTrustStore>().trust(EndpointParser::parse(address), std::string(64, 'a')));
    ask_to_join();
    EXPECT_EQ(dialog_text().find("Server identity changed."), 0u);
    guest.press(Key::ENTER);
    // The first Enter only leads to a second question, which has to sit out the impatient presses
    // as well.
    EXPECT_EQ(dialog_text().find("Replace the saved server identity pin?"), 0u);
    press_on();
    guest.press(Key::ENTER);
    EXPECT_TRUE(games.run_until([&] { return guest.is_playing(); }, 15));
}

TEST(Meeting, WarnsOfAStrangerWithTheNameOfAFriend) {
    WholeGames games(6);
    // Three of the six share a name: 3 comes first and is the friend, 4 and 5 are the strangers.
    for (const size_t otter : {3, 4, 5})
        ASSERT_TRUE(games[otter].get<NetworkProfilePreferences>().set_display_name("Otter"));
    ASSERT_TRUE(games[0].session.set_host_open(true));
    for (const size_t guest : {1, 2, 3}) { // the first two never chose a name
        games.join(guest);
        games.run(0.2);
        for (size_t i = 0; i <= guest; ++i) EXPECT_EQ(notice_in(games[i]), "");
    }
    Angler host(games, 0);
    host.go_to(BANK, POND);
    host.hold(true); // his cast comes first
    games.join(4);
    ASSERT_EQ(host.spot.state, FishingSpot::AIMING_CAST);
    EXPECT_EQ(notice_in(games[0]), "");
    Visitor{games}.press(Key::ESCAPE);
    games.run(0.5);
    EXPECT_EQ(notice_in(games[0]).find("New identity using a familiar name."), 0u);
    games.run(0.5);
    Visitor{games}.press(Key::ENTER);
    ASSERT_EQ(notice_in(games[0]), "");

    // Nobody is warned of him after the game.
    host.hold(false);
    host.hold(true);
    // Joins during the aim, so his warning is still held back when the host leaves for the title,
    // and has to be dropped there.
    games.join(5);
    ASSERT_EQ(host.spot.state, FishingSpot::AIMING_CAST);
    Visitor{games}.flow().return_to_title();
    games.run(0.5);
    EXPECT_EQ(notice_in(games[0]), "");
}

} // namespace
