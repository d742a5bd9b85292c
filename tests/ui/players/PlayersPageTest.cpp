/*
 * Shows the players page in networked games and checks what a host and a guest can read there,
 * which buttons they may use and what these do to the session. A Reader puts the page into one
 * game, finds a button by the text of its row, and lets the games run on after each press.
 * Questions are confirmed in a step of their own, so a test can change names, paintings or
 * connections between the question and the answer.
 */
#include "game/ui/players/PlayersPage.h"

#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Dialog.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "tests/network/PeopleGames.h"

namespace {

// The page as one of several players sees it.
struct Reader {
    // The page gets its person's list before it is activated, and then 0.3 seconds to fill. The
    // Reader keeps only references to the games and the page, so the games have to outlive it.
    Reader(PeopleGames& games, size_t game)
        : games(games), page(games[game].instance.root().add_new<ControlLayer>("Layer").add(
                            games[game].instance.make_scene<PlayersPage>("ui/players/players_page"))) {
        page.setup(games.person(game).list);
        page.activate();
        games.run(0.3);
    }
    // All that can be read in the rows.
    std::string list() const {
        // Hidden labels are left out and each text ends with a line break. That is why a list with
        // nothing but its notice can be compared as a whole, such as "No banned identities.\n".
        std::string words;
        page.require<Control>("Everybody").for_each<Label>([&](const Label& label) {
            if (label.is_visible_in_tree()) words += label.text() + "\n";
        });
        return words;
    }
    bool lists(std::string_view words) const { return list().find(words) != std::string::npos; }
    // A button of the row in which this can be read.
    Button& button(std::string_view who, std::string_view name) const {
        // The row is the button's direct parent, and buttons without an Identity label beside them
        // are passed over. The name is that of the node, not the caption. If several rows contain
        // the text the last one wins, so it should fit a single row.
        Button* found = nullptr;
        page.for_each<Button>([&](Button& button) {
            const auto* identity = button.parent()->at<Label>("Identity");
            if (button.name() == name && identity && identity->text().find(who) != std::string::npos)
                found = &button;
        });
        EXPECT_TRUE(found) << who << " has no " << name << " in " << list();
        return *found;
    }
    void press(std::string_view who, std::string_view name) {
        button(who, name).press();
        games.run(0.1);
    }
    void choose(const char* filter) {
        page.require<Button>(filter).press();
        games.run(0.1);
    }
    void confirm() {
        page.require<Dialog>("Question").confirm();
        games.run(0.5);
    }
    std::string status() const { return page.require<Label>("Status").text(); }

    PeopleGames& games;
    PlayersPage& page;
};

TEST(PlayersPage, TellsAHostAndAGuestWhatConcernsThem) {
    PeopleGames games(3);
    games.meet();
    Wall wall;
    games.person(0).list.set_surface_drawing_service(wall);
    // Games count from 0 and the names from 1: the host in game 0 is "Player 1" and the guest in
    // game 2 is "Player 3". Each finds the four buttons of his own row disabled.
    const Reader host(games, 0), guest(games, 2);
    EXPECT_EQ(host.page.require<Label>("ConnectedCount").text(), "3 / 8 connected");
    EXPECT_TRUE(host.lists("  [host, You] · ") && host.lists("Local") && host.lists(" ms"));
    EXPECT_TRUE(guest.lists("  [You] · ") && guest.lists("—"));
    for (const char* name : {"Mute", "Block", "Kick", "Ban"}) {
        EXPECT_TRUE(host.button("Player 1", name).is_disabled());
        EXPECT_FALSE(host.button("Player 2", name).is_disabled());
        EXPECT_TRUE(guest.button("Player 3", name).is_disabled());
        // Tells the names apart by their letters: Kick begins with K, and Ban has an a in second
        // place. Mute and Block match neither, so a guest may use them on others.
        const bool is_hosts_right = name[0] == 'K' || name[1] == 'a';
        EXPECT_EQ(guest.button("Player 2", name).is_disabled(), is_hosts_right);
    }
    EXPECT_TRUE(host.lists("session artwork · 0 layers · 0 painted pixels"));
    EXPECT_TRUE(host.page.require<Button>("ResetArtwork").is_disabled());
    EXPECT_FALSE(guest.lists("session artwork"));
    EXPECT_FALSE(guest.page.require<Button>("BannedFilter").is_visible());
}

TEST(PlayersPage, MutesAtOnceAndBlocksUntilUnblocked) {
    PeopleGames games(2);
    games.meet();
    Reader reader(games, 1);
    reader.choose("RelationshipsFilter");
    EXPECT_EQ(reader.list(), "No muted or blocked identities.\n");
    reader.choose("PlayersFilter");
    reader.press("Player 1", "Mute");
    // Muting asks nothing and changes just the caption; the node is still called Mute, so the same
    // name finds it again.
    EXPECT_EQ(reader.button("Player 1", "Mute").text(), "unmute");
    reader.press("Player 1", "Block");
    EXPECT_TRUE(reader.page.has_modal_confirmation());
    EXPECT_TRUE(reader.lists("Player 1")); // not yet
    reader.confirm();
    EXPECT_FALSE(reader.lists("Player 1"));
    reader.choose("RelationshipsFilter");
    EXPECT_TRUE(reader.lists("    Blocked"));
    // The mute from before does not outlast the block: there is nothing to unmute here, and after
    // Unblock the list is empty.
    EXPECT_TRUE(reader.button("Player 1", "Unmute").is_disabled());
    reader.press("Player 1", "Unblock");
    EXPECT_EQ(reader.list(), "No muted or blocked identities.\n");
}

// He paints, and changes his name, and comes back, all without pause.
TEST(PlayersPage, RemovesAPestWhoDoesHisWorst) {
    PeopleGames games(2);
    games.meet();
    Wall wall;
    games.person(0).list.set_surface_drawing_service(wall);
    Reader host(games, 0);
    NetworkSession& pest = games[1].session;
    const auto is_here = [&] { return games[0].session.get_player_count() == 2; };

    // The address is kept to show that painting updates the row's text without building a new
    // button. A button replaced between press and release would lose the click.
    const Button* kick = &host.button("Player 2", "Kick");
    wall.paint(5);
    EXPECT_EQ(kick, &host.button("Player 2", "Kick")); // a click on it doesn't get lost
    EXPECT_TRUE(host.lists("session artwork · 2 layers · 5 painted pixels"));
    host.press("Player 2", "Kick");
    // Names can be changed and shared, so the question has to show the identity in its short and
    // in its full form.
    const std::string question = host.page.require<Dialog>("Question").require<Label>("Text").text();
    const std::string& identity = pest.get_local_identity_fingerprint();
    for (const std::string& told : {NetworkIdentityCrypto::compact_suffix(identity),
                                    NetworkIdentityCrypto::format_fingerprint(identity)})
        EXPECT_NE(question.find(told), question.npos) << "which of all who are called " << question;
    // The name changes while the question is open. The answer must still hit the person it was
    // asked about.
    pest.update_local_display_name("Innocent");
    games.run(0.2);
    wall.paint(6);
    host.confirm();
    EXPECT_EQ(host.status(), "Player removed.");
    EXPECT_FALSE(is_here());

    pest.reset_failure();
    // Someone kicked may come back, whereas after the ban below the same call has to fail.
    ASSERT_TRUE(games.join(1));
    host.press("Innocent", "Ban");
    // He leaves and returns while the question about the ban is open. The ban has to follow his
    // identity, as the connection it was asked about has ended.
    pest.disconnect_session();
    games.run(0.3);
    ASSERT_TRUE(games.join(1)); // as another peer
    host.confirm();
    EXPECT_EQ(host.status(), "Player banned.");
    pest.reset_failure();
    EXPECT_FALSE(games.join(1));
    EXPECT_FALSE(is_here());

    host.choose("BannedFilter");
    EXPECT_TRUE(host.lists("Innocent")) << host.list();
    EXPECT_TRUE(host.lists("    banned 20"));
    host.press("Innocent", "Unban");
    // Lifting a ban waits for a confirmation too.
    host.confirm();
    EXPECT_EQ(host.list(), "No banned identities.\n");
    pest.reset_failure();
    EXPECT_TRUE(games.join(1));
}

TEST(PlayersPage, TakesItsQuestionAlongWhenItGoes) {
    PeopleGames games(2);
    games.meet();
    Reader host(games, 0);
    host.press("Player 2", "Kick");
    host.page.deactivate(); // a fish has bitten
    EXPECT_FALSE(host.page.has_modal_confirmation());
    // Time enough for a kick to take effect, had the question been answered by the closing of the
    // page.
    games.run(0.5);
    EXPECT_EQ(games[0].session.get_player_count(), 2);
}

TEST(PlayersPage, LeadsKeysFromEachTabIntoItsListAndBack) {
    PeopleGames games(2);
    games.meet();
    Reader host(games, 0);
    // Puts a row into the relationships list as well, so that Down has somewhere to go from both
    // tabs.
    host.press("Player 2", "Mute");
    const Interface& interface = games[0].instance.interface();
    const auto press = [&](Key key) {
        // Press and release go through the game's input rather than straight to a button, since
        // the way the focus moves is what is tested.
        for (const bool is_pressed : {true, false})
            games[0].instance.input().push(InputEvent::key_press(key, is_pressed));
        games.run(0.1);
    };
    for (const char* filter : {"PlayersFilter", "RelationshipsFilter"}) {
        host.choose(filter);
        auto& tab = host.page.require<Button>(filter);
        tab.grab_focus();
        press(Key::DOWN);
        EXPECT_TRUE(interface.focused()->is_inside(host.page.require<Control>("Everybody"))) << filter;
        press(Key::UP);
        EXPECT_EQ(interface.focused(), &tab);
    }
}

} // namespace
