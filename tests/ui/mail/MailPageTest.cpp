/*
 * Writes, reads, answers and archives letters between two connected games and checks what the mail
 * page shows on the way. The fixture opens the host's mail section; most tests then work it by
 * controller presses, while the guest sends through his mail service directly. Sending and
 * accepting go over the session, so results are awaited with run_until on the status line or the
 * letter list. Drafts and pending letters live longer than a single view of the page, and the
 * later tests check when they are kept and when they must be let go.
 */
#include "game/ui/mail/MailPage.h"

#include "engine/input/Input.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"
#include "game/main/GameFlow.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/menu/PlayerMenu.h"
#include "tests/WholeGames.h"

namespace {

// Somebody at his letters, and a guest who writes to him.
struct MailPageTest : testing::Test {
    WholeGames games{2};
    Instance& instance = games[0].instance;
    Player &guest = games[1].player, &player = games[0].player;
    // The page that part and status look into. It is the host's at first, and the last test turns
    // it to the guest's.
    MailPage* page = nullptr;

    MailPageTest() {
        games.meet();
        games.run(0.3);
        PlayerMenu& menu = games[0].get<GameUI>().require<PlayerMenu>("PlayerMenu");
        EXPECT_TRUE(menu.open_section(PlayerMenu::MAIL));
        page = menu.first<MailPage>();
        games.run(0.5);
        games.step();
    }
    template <class T = Button>
    T& part(const char* name) {
        // The control must exist with this name and type, because the result is dereferenced as it
        // is. Of several, the last one found counts.
        T* found = nullptr;
        page->for_each<T>([&](T& control) {
            if (control.name() == name) found = &control;
        });
        return *found;
    }
    std::string status() { return part<Label>("Status").text(); }
    // With a controller alone.
    void press_button(int button) {
        // Press and release are queued together and handled within the one step below.
        for (const bool is_pressed : {true, false})
            instance.input().push(InputEvent::controller_press(0, button, is_pressed));
        games.step();
    }
    void press(const char* name) {
        // Grabbing the focus must succeed first, since button 0 goes to whatever has it.
        part(name).grab_focus();
        EXPECT_TRUE(part(name).has_focus()) << name;
        press_button(0);
    }
    // The next but so many of a list.
    void choose(const char* name, int steps) {
        constexpr int DOWN = 12;
        // The first press opens the list, the downs move from the selected entry, and the last
        // press takes the one reached.
        press(name);
        while (steps-- > 0) press_button(DOWN);
        press_button(0);
    }
};

TEST_F(MailPageTest, AControllerWritesALetterWithAGift) {
    // More than the gift of 13 coins needs.
    player.wallet->credit(30);
    press("SendMailButton");
    EXPECT_TRUE(page->is_composing_letter());
    // There is neither a recipient nor a word in it yet.
    EXPECT_TRUE(part("SendLetterButton").is_disabled());
    choose("Greeting", 2);
    choose("Recipient", 1);
    EXPECT_EQ(part("Recipient").tooltip().size(), 24u) << "who is it, of all with this name?";
    part<TextArea>("LetterBody").grab_focus();
    // The first press opens the keyboard on the screen, the second types with the key focused
    // there, and button 1 is to leave it again.
    press_button(0); // letters on the screen
    EXPECT_TRUE(instance.interface().is_keyboard_shown());
    press_button(0);
    press_button(1);
    EXPECT_FALSE(part<TextArea>("LetterBody").text().empty());
    EXPECT_FALSE(part("SendLetterButton").is_disabled());

    choose("GiftKind", 1);
    EXPECT_TRUE(part("SendLetterButton").is_disabled()); // nothing is no gift
    auto& amount = part<TextField>("GiftAmount");
    amount.grab_focus();
    // The amount takes digits only: "1", "a" and "2" leave 12, and the button for more makes 13 of
    // it.
    for (const char* key : {"1", "a", "2"}) instance.input().push(InputEvent::typed(key));
    games.step();
    EXPECT_EQ(amount.text(), "12");
    press("MoreButton");
    EXPECT_EQ(part<Label>("GiftSummary").text(), "13 fish coin");
    // The digit waits in the queue until the step, by which time the amount has the focus.
    // Whatever becomes of the number, the letter must still go out.
    instance.input().push(InputEvent::typed("9"));
    amount.grab_focus();
    games.step();
    press("SendLetterButton");
    ASSERT_TRUE(games.run_until([&] { return status() == "Letter sent."; }));
    EXPECT_FALSE(page->is_composing_letter());
    const auto letters = [this] { return games[1].get<NetworkMailService>().get_local_letters(); };
    ASSERT_TRUE(games.run_until([&] { return letters().size() == 1; }));
    // Two steps down the list of greetings, as chosen above.
    EXPECT_EQ(letters()[0].greeting_id, "hey");
}

TEST_F(MailPageTest, AControllerReadsALetterAndTakesItsGift) {
    guest.wallet->credit(20);
    // Sent past the page, with the guest's whole balance as the gift.
    games[1].get<NetworkMailService>().send_letter({.recipient_peer_id = NetworkPeer::HOST,
                                                    .greeting_id = "dear",
                                                    .body = "\n\n for coffee",
                                                    .salutation_id = "good_luck_have_fun",
                                                    .attachment = LetterGift::coins(20)});
    auto& rows = part<Control>("LetterRows");
    ASSERT_TRUE(games.run_until([&] { return rows.child_count() == 1; }));
    // The row leaves out the line breaks and the space at the start of the body, while the opened
    // letter below keeps them.
    EXPECT_EQ(
        dynamic_cast<Button&>(*rows.child(0)).text(),
        format("new · %s  · gift enclosed — %s", Text::embedded("Player"), Text::embedded("for coffee")));
    EXPECT_TRUE(page->focus_initial());
    press_button(0);
    // The body's own two line breaks follow the two after the greeting, which makes four in a row.
    EXPECT_EQ(part<Label>("LetterText").text(),
              "Dear Player,\n\n\n\n for coffee\n\nGood Luck Have Fun,\nPlayer");
    // A letter cannot be deleted while its gift is undecided. Once it is accepted, the button is
    // free.
    EXPECT_TRUE(part("AcceptGiftButton").has_focus() && part("DeleteButton").is_disabled());

    press_button(0);
    ASSERT_TRUE(games.run_until([&] { return status() == "Gift accepted."; }));
    EXPECT_EQ(player.wallet->get_balance(), 20);
    EXPECT_EQ(part<Label>("GiftText").text(), "Gift accepted.\n\n20 fish coin");
    EXPECT_FALSE(part("AcceptGiftButton").is_visible() || part("DeleteButton").is_disabled());
    // Archiving takes the letter out of the mailbox, and the switch then shows it as the one row
    // of the archive.
    press("ArchiveButton");
    EXPECT_EQ(status(), "Letter archived.");
    EXPECT_EQ(part<Label>("EmptyMailbox").text(), "No letters yet.");
    press("ArchiveSwitch");
    EXPECT_EQ(rows.child_count(), 1u);
    // Nothing is open that Escape could close here, so the page must leave the key to the menu.
    EXPECT_FALSE(page->consume_escape());

    // The next game begins without a trace of this one.
    games[0].get<GameFlow>().return_to_title();
    games.run(0.5);
    games[0].get<GameFlow>().continue_game();
    EXPECT_EQ(status(), "");
    EXPECT_EQ(part<Label>("EmptyMailbox").text(), "No letters yet.");
}

TEST_F(MailPageTest, WhoeverDeclinesAGiftKeepsTheLetter) {
    guest.wallet->credit(20);
    games[1].get<NetworkMailService>().send_letter({.recipient_peer_id = NetworkPeer::HOST,
                                                    .greeting_id = "dear",
                                                    .body = "for coffee",
                                                    .salutation_id = "love",
                                                    .attachment = LetterGift::coins(20)});
    ASSERT_TRUE(games.run_until([&] { return part<Control>("LetterRows").child_count() == 1; }));
    EXPECT_TRUE(page->focus_initial());
    press_button(0);
    press("DeclineGiftButton");
    games.run(0.5);
    EXPECT_EQ(part<Label>("GiftText").text(), "Gift declined.");
    // The declined gift's button is done with, so this press goes wherever the focus went. That
    // may not be a place where it deletes the letter.
    press_button(0); // once more, in his haste
    EXPECT_EQ(part<Control>("LetterRows").child_count(), 1u);
}

// What somebody writes is only lost when he says so.
TEST_F(MailPageTest, TheEndOfAnotherMatterLeavesTheLetterOpen) {
    press("SendMailButton");
    part<TextArea>("LetterBody").set_text("long words");
    // A success, but of a gift and not of this letter. Only the end of its own sending may close
    // what is being written.
    games[0].get<NetworkMailService>().operation_finished.emit(true, "Gift accepted.");
    EXPECT_TRUE(page->is_composing_letter());
    choose("Recipient", 1);
    // Opens the list again and leaves it open, so that the guest vanishes from it while it is
    // shown.
    press("Recipient");
    EXPECT_TRUE(part<DropDown>("Recipient").is_open());
    games[1].session.disconnect_session();
    ASSERT_TRUE(games.run_until([&] { return status() == "That player is no longer connected."; }));
    EXPECT_FALSE(part<DropDown>("Recipient").is_open()); // or a press on his name would mean another
    EXPECT_EQ(part<TextArea>("LetterBody").text(), "long words");
    // The first Escape closes the letter and is used up by that, so the menu does not close along
    // with it.
    EXPECT_TRUE(page->consume_escape());
    EXPECT_FALSE(page->is_composing_letter());
}

TEST_F(MailPageTest, ALetterIsKeptUntilItIsSent) {
    constexpr int OPEN_BACKPACK = 2, RIGHT_SHOULDER = 10;
    auto& menu = games[0].get<GameUI>().require<PlayerMenu>("PlayerMenu");
    auto& body = part<TextArea>("LetterBody");
    press("SendMailButton");
    choose("Recipient", 1);
    choose("Salutation", 2);
    body.grab_focus();
    // Queued only; the loop below runs the games and brings it into the body, which has the focus.
    instance.input().push(InputEvent::typed("long words"));
    // Tab closes the menu elsewhere, but in a letter it has to go round the fields. Fifteen
    // presses are to try them with the draft still open.
    for (int i = 0; i < 15; ++i) {
        instance.input().push(InputEvent::key_press(Key::TAB));
        instance.input().push(InputEvent::key_press(Key::TAB, false));
        games.run(0.2);
        ASSERT_TRUE(page->is_composing_letter()) << i;
    }
    // Both buttons lead away from the mail page with the letter unfinished. Writing again must
    // bring back the same words.
    for (const int away : {OPEN_BACKPACK, RIGHT_SHOULDER}) {
        press_button(away);
        games.run(0.5);
        EXPECT_FALSE(page->is_visible_in_tree());
        menu.open_section(PlayerMenu::MAIL);
        games.run(0.5);
        press("SendMailButton");
        EXPECT_EQ(body.text(), "long words");
    }
    press("SendLetterButton");
    ASSERT_TRUE(games.run_until([&] { return status() == "Letter sent."; }));
    // Once sent, the draft is gone: a new letter begins empty, with the recipient back at the
    // first entry.
    press("SendMailButton");
    EXPECT_EQ(body.text(), "");
    EXPECT_EQ(part<DropDown>("Recipient").selected(), 0);
    const auto letters = games[0].get<NetworkMailService>().get_local_letters();
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].salutation_id, "cheers");
}

TEST_F(MailPageTest, ALetterThatIsLostWithItsSessionHoldsUpNoOther) {
    PlayerMenu& menu = games[1].get<GameUI>().require<PlayerMenu>("PlayerMenu");
    // From here on part works on the guest's page. The controller helpers still push into the
    // host's game, so the controls are pressed and set directly.
    page = menu.first<MailPage>();
    const auto write = [&] {
        games.run(0.3);
        ASSERT_TRUE(menu.open_section(PlayerMenu::MAIL));
        games.run(0.5);
        part("SendMailButton").press();
        part<DropDown>("Recipient").select(1);
        part<TextArea>("LetterBody").set_text("hello");
        // The signal tells the page that the text has changed; with a recipient and words the
        // letter may be sent.
        part<TextArea>("LetterBody").text_changed.emit();
        EXPECT_FALSE(part("SendLetterButton").is_disabled());
    };
    write();
    // No time runs between sending and joining anew, so the answer to this letter is still
    // outstanding when its session ends. The button is locked until then, and the second write
    // checks that it is free again.
    part("SendLetterButton").press();
    EXPECT_TRUE(part("SendLetterButton").is_disabled());
    games.join(1);
    write();
}

} // namespace
