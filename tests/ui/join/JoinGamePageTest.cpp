/*
 * Works the join page by keyboard against a real saved-server store in a data folder of the test,
 * and checks its texts, focus and join requests. An address goes from the text field through the
 * parser and comes out of join_requested as host and port, or ends as an error in the status line.
 * Saving, editing and deleting go through the store, whose entries feed the list and the details.
 * The fixture has to select the folder before it configures the store, and the store before it
 * sets up the page.
 */
#include "game/ui/join/JoinGamePage.h"

#include "engine/interface/Button.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/TextField.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/SavedServerStore.h"
#include "game/save/PlayerDataRoot.h"
#include "tests/ui/KitGame.h"

namespace {

TEST(JoinGamePage, SaysInWordsHowItWent) {
    // Codes are matched without regard to case or blanks around them, as "timeout " shows.
    for (const auto& [code, wanted] :
         {std::pair("timeout ", "Could not reach the server"), std::pair("SUCCESS", "Connected successfully"),
          std::pair("UNAVAILABLE", "Connection was unsuccessful")})
        EXPECT_EQ(JoinGamePage::format_result_code(code), wanted);
}

struct JoinPageTest : KitGame {
    PlayerDataRoot& folder = root().add_new<PlayerDataRoot>("Folder");
    SavedServerStore& servers = root().add_new<SavedServerStore>("Servers");
    NetworkSession& session = root().add_new<NetworkSession>("Session");
    JoinGamePage& page = add_scene<JoinGamePage>("ui/join/join_game_page");
    std::vector<std::string> requests;

    JoinPageTest() {
        EXPECT_TRUE(folder.select_new_root("", true));
        servers.configure_storage(folder.path_for("saved_servers"), folder);
        // Connected before the page opens, so the list holds each request from the first on.
        // Nothing is joined in truth; a request ends here.
        page.join_requested.connect([this](const std::string& endpoint) { requests.push_back(endpoint); });
        page.setup({.session = &session,
                    .saved_servers = &servers,
                    .server_trust = &root().add_new<ServerTrustStore>("Trust")});
        page.open_page();
        run(0.3);
    }
    // Presses through focus and Enter, as a player without a mouse would, and first makes sure
    // that the button can be seen and used. A failed ASSERT leaves this helper but not the test
    // that called it.
    void press_on(const char* name) {
        auto& button = page.require<Button>(name);
        ASSERT_TRUE(button.is_visible_in_tree() && !button.is_disabled()) << name;
        button.grab_focus();
        press(Key::ENTER);
        run(0.3);
    }
    void type(const char* name, const std::string& text) { page.require<TextField>(name).set_text(text); }
    std::string status() { return page.require<Label>("Status").text(); }
    std::string details() { return page.require<Label>("Details").text(); }
    ItemList& list = page.require<ItemList>("ServerList");
};

TEST_F(JoinPageTest, AsksForWhatWasTyped) {
    EXPECT_TRUE(page.require<TextField>("Address").has_focus());
    // Nothing has been typed yet, so this joins the address the page offers by itself; that is the
    // first of the two equal requests below.
    press(Key::ENTER);
    for (const char* address : {"127.0.0.1", "[::1]", "fe80::1", "", "host:99999"}) {
        type("Address", address);
        press_on("JoinButton");
    }
    // Five addresses bring three requests. A missing port becomes 7777 and a bare IPv6 address
    // gets brackets, without which its colons would run into the port. The empty address and port
    // 99999, above the highest possible 65535, ask for nothing.
    EXPECT_EQ(requests,
              (std::vector<std::string>{"127.0.0.1:7777", "127.0.0.1:7777", "[::1]:7777", "[fe80::1]:7777"}));
    EXPECT_EQ(status(), EndpointParser::parse("host:99999").error_message);
    page.close_page();
    page.open_page();
    // What was typed outlives closing, even when it was wrong, so it can be corrected.
    EXPECT_EQ(page.require<TextField>("Address").text(), "host:99999");

    // He had joined from the list, and the connection was lost.
    press_on("RecentButton");
    page.close_page();
    // An endpoint handed over on opening replaces the old text and must be what the join button
    // uses, although the list of recent servers was in front when the page closed.
    page.open_page("pond.example:7777");
    press_on("JoinButton");
    EXPECT_EQ(requests.back(), "pond.example:7777");
}

TEST_F(JoinPageTest, KeepsServersUnderNames) {
    press_on("SavedButton");
    EXPECT_EQ(details(), "No saved servers yet.");
    press_on("DirectButton");
    type("Address", "Pond.example");
    press_on("SaveButton");
    // The name offered is the host as the parser gives it, in small letters and without the port.
    EXPECT_EQ(page.require<TextField>("NameEdit").text(), "pond.example");
    // A name of blanks is refused, but the naming stays open, so the next name can be typed
    // straight away.
    type("NameEdit", " ");
    press(Key::ENTER);
    EXPECT_EQ(status(), "Could not save. Check the server name and address.");
    type("NameEdit", "The pond");
    press(Key::ENTER);
    EXPECT_EQ(status(), "Saved locally as “The pond”.");
    // Focus has to move to the list with the new entry chosen, or the Enter below would not join
    // it.
    EXPECT_TRUE(list.has_focus());
    EXPECT_EQ(details(), "Name: The pond\nAddress: pond.example:7777\nHost identity: Not verified yet");
    press(Key::ENTER); // joins at once
    EXPECT_EQ(requests, std::vector<std::string>{"pond.example:7777"});

    press_on("DirectButton");
    press_on("SaveButton");
    // The same address is recognised although it was typed with a capital and without a port, and
    // no second entry is made.
    EXPECT_EQ(status(), "Already saved locally as “The pond”.");
    press_on("EditButton");
    type("Address", "pond.example:8000");
    // After Edit the same button changes the entry in place: the name stays and the port goes from
    // 7777 to 8000.
    press_on("SaveButton");
    EXPECT_EQ(status(), "Server updated.");
    // Makes each write fail while other file steps still work. The list must then go on showing
    // what is stored, so no star may appear.
    instance.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::WRITE; };
    press_on("FavoriteButton");
    EXPECT_EQ(status(), "Could not change the local entry.");
    EXPECT_EQ(list.items()[0].text, "The pond  —  pond.example:8000");
    instance.files().fails = nullptr;
    press_on("FavoriteButton");
    // Success clears the message of the failure before it.
    EXPECT_EQ(status(), "");
    EXPECT_EQ(list.items()[0].text, "★ The pond  —  pond.example:8000");

    press_on("DeleteButton");
    press(Key::ENTER); // the cancel bubble has the focus
    EXPECT_EQ(servers.get_saved_entries().size(), 1u);
    EXPECT_TRUE(page.require<Button>("DeleteButton").has_focus());
    press_on("DeleteButton");
    // Deleting takes a deliberate step away from the cancel bubble, so pressing Enter twice by
    // mistake loses nothing.
    press(Key::LEFT);
    press(Key::ENTER);
    EXPECT_EQ(status(), "Removed from saved servers.");
    EXPECT_TRUE(servers.get_saved_entries().empty());
    // The button that had the focus has no entry left to act on, so the focus goes back to the
    // list.
    EXPECT_TRUE(list.has_focus());
}

// The longest name, in a game that shows how many play.
TEST_F(JoinPageTest, SaysNothingOverTheNumberOfPlayers) {
    session.state = NetworkSession::OPEN_HOST;
    // Set up a second time, now as in a running game with an open host, because that is when the
    // number of players is shown beside the status.
    page.setup({.session = &session, .saved_servers = &servers, .gameplay_context = true});
    std::string name;
    while (name.size() < SavedServerStore::MAX_DISPLAY_NAME_LENGTH) name += "our pond ";
    // The loop adds whole phrases and may overshoot, so the name is cut to one below the limit.
    name.resize(SavedServerStore::MAX_DISPLAY_NAME_LENGTH - 1);
    // Saved past the page, so that pressing Save brings the message that repeats the whole name.
    servers.save_or_update_entry(name, EndpointParser::parse("pond.example"));
    type("Address", "pond.example");
    press_on("DirectButton");
    press_on("SaveButton");
    EXPECT_EQ(status(), format("Already saved locally as “%s”.", name));
    const Label &said = page.require<Label>("Status"), &players = page.require<Label>("SessionSummary");
    ASSERT_TRUE(players.is_visible_in_tree());
    // The right edge of the summary less its least width is where its text needs room; the status
    // has to end before that. The next check keeps a wrapped message within its place in height.
    EXPECT_LT(on_window(said).end().x, on_window(players).end().x - players.minimum_size().x);
    EXPECT_LE(said.size().y, page.require<Control>("StatusPlace").size().y);
}

TEST_F(JoinPageTest, ShowsWhatWasLastSeenOfAServer) {
    ASSERT_TRUE(
        servers.record_successful_connection(EndpointParser::parse("pond.example"), 8, "Clover", 1, 3));
    press_on("RecentButton");
    // Of the recorded numbers 8 is the room and 3 those who play, shown as "3 / 8".
    EXPECT_EQ(list.items()[0].text, "Clover  —  pond.example:7777  —  3 / 8 players");
    // Stops at the first digits of the time, so the result does not hang on when the test runs.
    EXPECT_NE(details().find("Server name: Clover\nPlayers: 3 / 8\nLast connected: 20"), std::string::npos);
    press_on("SaveButton");
    // A server seen before offers the name it gave itself and not its host.
    EXPECT_EQ(page.require<TextField>("NameEdit").text(), "Clover");
    page.require<Button>("BackButton").press(); // only out of the naming
    EXPECT_TRUE(page.require<Control>("Servers").is_visible());
    servers.remove_recent_entry(servers.get_recent_entries()[0].entry_id); // on the other page
    // The entry was removed in the store and not by a button, so the page has to follow the
    // store's changes.
    EXPECT_EQ(details(), "No recent connections yet.");

    // A host may call his game whatever he likes, and buttons lie below.
    const std::string many_words = "WWWWWWWWWWW WWWWWWWWWWW WWWWWWWWWWW WWWWWWWWWWW WWWWWWWWWWW WWWWWWWWWWW";
    const auto far = EndpointParser::parse("one-of-many.machines-of-a-university.in-a-far.country.example");
    ASSERT_TRUE(servers.record_successful_connection(far, 8, many_words, 1, 3));
    press_on("RecentButton");
    // The card keeps its height however long the name and address are; the text scrolls inside it
    // and does not push the buttons down.
    EXPECT_EQ(page.require<Control>("DetailsCard").size().y, 240);
    press(Key::RIGHT);
    for (int i = 0; i < 9; ++i) press(Key::DOWN);
    const auto& scroll = page.require<ScrollArea>("DetailsScroll");
    EXPECT_GT(scroll.offset(), 0);
    // Right moves from the list into the details, and nine presses of Down must reach the very
    // end, so the last line can be read without a mouse.
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
}

} // namespace
