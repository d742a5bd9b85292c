/*
 * A letter with a gift of money goes from one of two connected games to the other, and the whole
 * exchange is worked through the screens, once for each kind of input. Everything funnels down to
 * press(), which pushes an event into one player's game and then steps both games, so that what he
 * did can reach his friend. Above it, use() brings a control into play by click or by focus, and
 * choose() and write() build on that for lists and fields. The test itself reads as a list of what
 * the two of them do, and checks letters and wallets at the end of each part.
 */
#include "engine/core/Random.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Interface.h"
#include "engine/interface/TextField.h"
#include "game/economy/PlayerWallet.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/player/Player.h"
#include "game/ui/mail/MailPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "tests/main/Visitor.h"

namespace {

// MOUSE clicks on the middle of a control; the other two have no pointer and must move the focus
// to it.
enum class Hand { MOUSE, KEYS, CONTROLLER };

// Two friends at a slow machine who write to each other, each with one hand.
struct LettersByHand : testing::TestWithParam<Hand> {
    WholeGames games{2};
    Random random;

    LettersByHand() {
        games.run(0.5);
        games.meet();
        // Only the writer, who is number 1, gets money: 30, of which he gives away 5.
        games[1].player.wallet->credit(30);
    }
    void wait(double seconds = 0.2) {
        constexpr double FRAME = 0.1;
        // Time passes in coarse steps of a tenth of a second, so the usual 0.2 seconds are two
        // frames.
        for (double left = seconds; left > 0; left -= FRAME) games.step(FRAME);
    }
    // Both parts in one frame, as they come from whoever is faster than the machine.
    void press(size_t who, InputEvent event) {
        for (const bool is_pressed : {true, false}) {
            event.pressed = is_pressed;
            games[who].instance.input().push(event);
        }
        wait();
    }
    void press_key(size_t who, Key key, int button) {
        // Whatever isn't KEYS becomes a controller button here. With the mouse nobody gets this
        // far, because use() and write() return before they press a key.
        press(who, GetParam() == Hand::KEYS ? InputEvent::key_press(key)
                                            : InputEvent::controller_press(0, button));
    }
    MailPage& page(size_t who) { return *games[who].get<GameUI>().first<MailPage>(); }
    template <class T = Control>
    T& part(size_t who, std::string_view name) {
        // Several controls may bear one name. A hidden one is kept only until another is found, so
        // the result is the first visible one, or the last of the name if all are hidden. At least
        // one must exist.
        T* found = nullptr;
        games[who].get<GameUI>().for_each<T>([&](T& control) {
            if (control.name() == name && (!found || !found->is_visible_in_tree())) found = &control;
        });
        return *found;
    }
    void use(size_t who, std::string_view name) { use(who, part(who, name)); }
    void use(size_t who, Control& control) {
        ASSERT_TRUE(control.is_visible_in_tree()) << control.name();
        if (GetParam() == Hand::MOUSE) {
            const Vec2 middle = control.window_transform() * (control.size() * 0.5f);
            return press(who, InputEvent::mouse_press(MouseButton::LEFT, middle));
        }
        constexpr std::pair<Key, int> ARROWS[] = {
            {Key::UP, 11}, {Key::DOWN, 12}, {Key::LEFT, 13}, {Key::RIGHT, 14}};
        // He wanders at random with the arrows until the focus happens to be on the control. So
        // the test needs no knowledge of the layout, only that every control it uses can be
        // reached within 400 steps.
        for (int i = 0; i < 400 && !control.has_focus(); ++i) {
            const auto& [key, button] = ARROWS[random.integer(0, 3)];
            press_key(who, key, button);
        }
        ASSERT_TRUE(control.has_focus()) << control.name();
        // With keys, a text area that has the focus can be typed into at once and gets no Enter,
        // and the body must be exactly "5" later. Buttons, lists and other fields do get it.
        if (!dynamic_cast<TextArea*>(&control) || GetParam() == Hand::CONTROLLER)
            press_key(who, Key::ENTER, 0);
    }
    void choose(size_t who, std::string_view list, std::string_view item) {
        // The list goes first: use() insists that the item can be seen.
        use(who, list);
        use(who, item);
    }
    void write(size_t who, std::string_view field) {
        use(who, field);
        if (GetParam() != Hand::CONTROLLER) {
            games[who].instance.input().push(InputEvent::typed("5"));
            return wait();
        }
        press_key(who, Key::UP, 11); // to the digits of the letters on the screen
        // Four steps to the right must end on the 5, since the controller has to write the same
        // text as the keyboard does.
        for (int i = 0; i < 4; ++i) press_key(who, Key::RIGHT, 14);
        press_key(who, Key::ENTER, 0);
        press_key(who, Key::ESCAPE, 1);
    }
    void open_mail(size_t who) {
        games[who].get<GameUI>().first<PlayerMenu>()->open_section(PlayerMenu::MAIL);
        wait(1);
    }
};

TEST_P(LettersByHand, AreWrittenTakenAndThrownAway) {
    constexpr size_t FRIEND = 0, WRITER = 1;
    open_mail(WRITER);
    use(WRITER, "SendMailButton");
    choose(WRITER, "Recipient", part<DropDown>(WRITER, "Recipient").items()[1]);
    write(WRITER, "LetterBody");
    choose(WRITER, "GiftKind", "Fish coin");
    write(WRITER, "GiftAmount");
    use(WRITER, "SendLetterButton");
    wait(1);
    EXPECT_FALSE(page(WRITER).is_composing_letter());

    open_mail(FRIEND);
    const auto letters = games[FRIEND].get<NetworkMailService>().get_local_letters();
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].body, "5");
    use(FRIEND, dynamic_cast<Control&>(*part(FRIEND, "LetterRows").child(0)));
    use(FRIEND, "AcceptGiftButton");
    wait(1);
    // The friend had nothing and has the 5 of the gift; the writer has 30 - 5 = 25 left.
    EXPECT_EQ(games[FRIEND].player.wallet->get_balance(), 5);
    EXPECT_EQ(games[WRITER].player.wallet->get_balance(), 25);
    use(FRIEND, "ArchiveButton");
    use(FRIEND, "ArchiveSwitch");
    // After the switch the letter has to be picked from the rows again before it can be deleted.
    use(FRIEND, dynamic_cast<Control&>(*part(FRIEND, "LetterRows").child(0)));
    use(FRIEND, "DeleteButton");
    EXPECT_TRUE(games[FRIEND].get<NetworkMailService>().get_local_letters(true).empty());
}

INSTANTIATE_TEST_SUITE_P(EachHand, LettersByHand, testing::Values(Hand::MOUSE, Hand::KEYS, Hand::CONTROLLER));

} // namespace
