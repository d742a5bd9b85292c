/*
 * Works the player menu in a whole game by keyboard, pointer and controller, and checks that the
 * player is never left between menu and play. Tests act through the visitor or call the menu
 * directly, let the games run while it moves, and then read labels, focus and the player's
 * belongings. Catches, bag, wallet and hotbar are shared with the game itself, so a change made
 * there must show on an open page. The fishing spot decides whether the menu may open at all. The
 * shop uses the cooler's controls too, and its test checks that they are handed back.
 */
#include "game/ui/menu/PlayerMenu.h"

#include "engine/interface/Interface.h"
#include "engine/interface/Rows.h"
#include "game/economy/PlayerWallet.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "tests/main/Visitor.h"
#include "tests/TestContent.h"

namespace {

// The references below are taken from the first game, so games has to stay the first member. They
// are used on through returns to the title and new games.
struct PlayerMenuTest : testing::Test {
    WholeGames games;
    Visitor visitor{games};
    Player& player = games[0].player;
    GameUI& ui = games[0].get<GameUI>();
    PlayerMenu& menu = ui.require<PlayerMenu>("PlayerMenu");
    FishingSpot& spot = games[0].get<FishingSpot>();
    Interface& interface = games[0].instance.interface();

    PlayerMenuTest() { games.run(0.1); }

    // Returns the id of the catch, by which tests find, reserve or remove this very fish later.
    std::string add_fish(const char* species, double weight_lb = 2, int quality = FishQuality::BORING) {
        const auto fish = make_catch(player.fish_catalog->get_fish_by_id(species), weight_lb, quality);
        player.inventory->add_catch(fish);
        return fish->catch_id;
    }
    void open(PlayerMenu::Section section) {
        // A failed assertion here leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(menu.open_section(section));
        games.run(0.3);
    }
    std::string text(const char* name) { return visitor.part<Label>(name).text(); }
    // The word "nothing" stands for no focus, so that comparisons need no null check.
    std::string focused() { return interface.focused() ? interface.focused()->name() : "nothing"; }

    // Whatever has happened, the player either plays or uses the menu, and nothing hangs in between.
    void expect_whole() {
        games.run(0.5);
        const bool is_open = menu.is_visible();
        EXPECT_FALSE(menu.is_moving());
        // Movement, camera and the right to open the menu belong to the game, the focus to the
        // menu. Each of them must agree with whether it is open.
        EXPECT_EQ(player.is_movement_enabled(), !is_open);
        EXPECT_EQ(player.is_camera_input_enabled(), !is_open);
        EXPECT_EQ(spot.can_open_player_menu(), !is_open);
        EXPECT_EQ(interface.focused() != nullptr, is_open);
        // Relies on the order of the sections: the hotbar stays up to and including the bag and is
        // hidden on the pages after it.
        const bool has_hotbar = !is_open || menu.current_section() <= PlayerMenu::BAG;
        EXPECT_EQ(visitor.part<Control>("Hotbar").is_visible(), has_hotbar);
        EXPECT_TRUE(!has_hotbar || visitor.part<Control>("Hotbar").opacity() == 1);
        // An open menu has been checked by now. A closed one must also prove that it can still be
        // opened, used and closed by Escape, which leaves it closed for the next round.
        if (is_open) return;
        open(PlayerMenu::BAG);
        EXPECT_EQ(focused(), "BagSubTab");
        visitor.click("EquipmentFilter");
        visitor.press(Key::ESCAPE);
        games.run(0.3);
        EXPECT_FALSE(menu.is_visible());
    }
};

// Crosses six moments in the life of the menu with seven interruptions, 42 rounds in the same
// game. One fish is enough for all, since the sale is asked about but never confirmed.
TEST_F(PlayerMenuTest, StaysWholeWhateverInterruptsIt) {
    add_fish("bluegill");
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"a bite", [&] { spot.bite_activated.emit(); }},
        {"the water", [&] { ui.close_screens(); }},
        {"Escape", [&] { visitor.press(Key::ESCAPE); }},
        {"Tab", [&] { visitor.press(Key::TAB); }},
        {"another page", [&] { menu.open_section(PlayerMenu::TACKLE_BOX); }},
        {"the cross", [&] { visitor.part<Button>("CloseButton").press(); }},
        {"all at once",
         [&] {
             // Contradictory orders without any time between them, so that each meets a movement
             // the one before has only begun.
             menu.leave_menu();
             menu.open_section(PlayerMenu::BAG);
             spot.bite_activated.emit();
             menu.open_menu();
             menu.turn_page(1);
         }},
    };
    const std::pair<const char*, std::function<void()>> moments[] = {
        {"it comes", [&] { menu.open_section(PlayerMenu::COOLER); }},
        {"it rests", [&] { open(PlayerMenu::COOLER); }},
        {"it turns a page",
         [&] {
             // The menu rests first, and then the page is turned with no time to finish, so the
             // interruption falls into the turn.
             open(PlayerMenu::COOLER);
             menu.show_section(PlayerMenu::BAG);
         }},
        {"it goes",
         [&] {
             // Here the interruption comes while the menu is already on its way out.
             open(PlayerMenu::COOLER);
             menu.leave_menu();
         }},
        {"it asks",
         [&] {
             // Ends with the question of the sale still open.
             open(PlayerMenu::COOLER);
             visitor.click("CoolerFishSprite");
             visitor.click("SellBubble");
         }},
        {"something is dragged",
         [&] {
             open(PlayerMenu::COOLER);
             const Control& fish = visitor.part<Control>("CoolerFishSprite");
             // A point inside the fish, carried into window coordinates.
             const Vec2 place = fish.window_transform() * Vec2(36, 36);
             Input& input = games[0].instance.input();
             input.push(InputEvent::mouse_press(MouseButton::LEFT, place));
             // The last argument tells which buttons are held during the move. Without the left
             // one it would not be a drag, and the distance is enough to begin one.
             input.push(InputEvent::mouse_move(place + Vec2(60, 30), {60, 30}, 1 << int(MouseButton::LEFT)));
             games.run(0.05);
             ASSERT_TRUE(interface.is_dragging());
         }},
    };
    for (const auto& [moment, begin] : moments)
        for (const auto& [interruption, interrupt] : interruptions) {
            SCOPED_TRACE(format("%s while %s", interruption, moment));
            begin();
            interrupt();
            // No release of the button was pushed, so a drag that outlived the interruption is
            // ended here, before the next round.
            interface.cancel_drag();
            games.run(0.5);
            // Even before the menu is closed by hand, something has the focus exactly when the
            // menu is visible.
            EXPECT_EQ(focused() == "nothing", !menu.is_visible());
            // Some interruptions leave the menu open. Closing it makes expect_whole take its
            // longer way and open it afresh.
            menu.close_menu();
            expect_whole();
        }
}

TEST_F(PlayerMenuTest, OpensAndClosesAtOnceHoweverFastOnePresses) {
    for (int i = 0; i < 21; ++i) {
        // Every third press is b and the others are Tab, with Escape after rounds 0, 5, 10, 15 and
        // 20. Where this ends does not matter, only that it is a whole state.
        visitor.press(i % 3 ? Key::TAB : key_of('b'));
        if (i % 5 == 0) visitor.press(Key::ESCAPE);
    }
    expect_whole();
}

TEST_F(PlayerMenuTest, StaysAsItOpenedWhileTabIsHeld) {
    InputEvent tab = InputEvent::key_press(Key::TAB);
    for (int i = 0; i < 30; ++i) {
        games[0].instance.input().push(tab);
        games.run(0.04);
        // Only the first event is a real press; the 29 after it are repeats, over 1.2 seconds in
        // all. If repeats counted, the menu would open and close in turn.
        tab.repeated = true;
    }
    EXPECT_TRUE(menu.is_visible());
    EXPECT_EQ(focused(), "CoolerSubTab");
}

TEST_F(PlayerMenuTest, ListensToItsKeysExceptWhileItMayNotOpen) {
    // Presses and releases a letter and tells the section shown afterwards, or -1 if the menu is
    // closed.
    const auto press = [&](char key) {
        for (const bool is_pressed : {true, false}) {
            InputEvent event = InputEvent::key_press(key_of(key), is_pressed);
            // The event carries the key's place on the keyboard as well as its letter, as a real
            // press does.
            event.physical_key = key_of(key);
            games[0].instance.input().push(event);
        }
        games.run(0.3);
        return menu.is_visible() ? int(menu.current_section()) : -1;
    };
    EXPECT_EQ(press('v'), PlayerMenu::TACKLE_BOX);
    EXPECT_EQ(press('v'), -1);
    EXPECT_EQ(press('i'), PlayerMenu::TACKLE_BOX); // the last one
    visitor.click("BagSubTab");
    games.run(0.2);
    // The key of a section closes the menu only on its own page. From the bag it turns to the
    // tackle box, whereas i closes whatever page is open.
    EXPECT_EQ(press('v'), PlayerMenu::TACKLE_BOX);
    EXPECT_EQ(press('i'), -1);
    // Set by hand, without a cast. While he aims, neither the keys nor a direct call may open the
    // menu.
    spot.state = FishingSpot::AIMING_CAST;
    EXPECT_EQ(press('v'), -1);
    EXPECT_FALSE(menu.open_section(PlayerMenu::BAG));
    spot.state = FishingSpot::READY;
    // The refused call for the bag may not have changed the remembered section, so b comes back to
    // the tackle box.
    EXPECT_EQ(press('b'), PlayerMenu::TACKLE_BOX);
}

TEST_F(PlayerMenuTest, SortsStarsAndSellsFish) {
    // The three weights differ, so the weight label tells which fish is selected. They are added
    // in this order, which makes carp the newest.
    const std::string bass = add_fish("bass", 3), bluegill = add_fish("bluegill", 0.5, FishQuality::AVERAGE),
                      carp = add_fish("carp", 6);
    open(PlayerMenu::COOLER);
    EXPECT_EQ(text("CoolerDetailName"), "select a fish");
    EXPECT_TRUE(visitor.part<Button>("SellBubble").is_disabled());
    visitor.click("CoolerFishSprite"); // the newest comes first
    EXPECT_EQ(text("CoolerDetailName"), player.inventory->get_catch(carp)->fish->display_name);
    EXPECT_EQ(text("CoolerWeightValue"), "6.00");
    EXPECT_EQ(text("CoolerOfferLabel"), "pelican offer");
    // Turned round, the oldest comes first: the bass of 3 pounds instead of the carp of 6.
    visitor.click("CoolerSortDirection");
    games.run(0.5); // until they have swum to their places
    visitor.click("CoolerFishSprite");
    EXPECT_EQ(text("CoolerWeightValue"), "3.00");

    // It stays chosen while he looks at the game, but not while he looks at something else.
    const auto leave_for = [&](PlayerMenu::Section section) {
        menu.leave_menu();
        games.run(0.3);
        open(section);
    };
    leave_for(PlayerMenu::COOLER);
    EXPECT_EQ(text("CoolerSelectedCountValue"), "1");
    leave_for(PlayerMenu::BAG);
    leave_for(PlayerMenu::COOLER);
    EXPECT_EQ(text("CoolerSelectedCountValue"), "0");
    // The order is still reversed, so this is the bass again, and the star and the reservation
    // below concern it.
    visitor.click("CoolerFishSprite");

    visitor.click("FavoriteBubble");
    EXPECT_TRUE(player.inventory->get_catch(bass)->is_favorited);
    EXPECT_EQ(text("SaleUnavailable"),
              "favorited fish cannot be sold. remove them from the selection first.");
    EXPECT_TRUE(visitor.part<Button>("SellBubble").is_disabled());
    visitor.click("FavoriteBubble");
    // Reserved as if it were enclosed in a letter. A fish promised elsewhere may not be sold, and
    // the button has to follow the reservation both ways.
    ASSERT_TRUE(player.reservations->reserve("letter", LetterGift::caught(bass, {})));
    EXPECT_TRUE(visitor.part<Button>("SellBubble").is_disabled());
    player.reservations->release("letter"); // it was declined
    EXPECT_FALSE(visitor.part<Button>("SellBubble").is_disabled());
    visitor.press(Key::DOWN);
    EXPECT_EQ(focused(), "FavoriteBubble"); // keys go on where the pointer was
    // The question begins on its refusal, so a hasty second press sells nothing. Escape closes the
    // question alone and brings the focus back to where it came from.
    visitor.click("SellBubble");
    EXPECT_EQ(focused(), "CancelSaleButton");
    visitor.press(Key::ESCAPE);
    EXPECT_TRUE(menu.is_visible());
    EXPECT_EQ(focused(), "SellBubble");

    visitor.click("SellBubble");
    player.inventory->remove_catches_by_ids({carp}); // that another one goes is no matter
    EXPECT_TRUE(visitor.part<Control>("SaleConfirmation").is_visible());
    // Now the fish in question itself goes. The question must close and say why, as there is
    // nothing left to confirm.
    player.inventory->remove_catches_by_ids({bass});
    EXPECT_FALSE(visitor.part<Control>("SaleConfirmation").is_visible());
    EXPECT_EQ(text("TransactionFeedback"), "fish no longer exists.");

    games.run(0.5);
    visitor.click("CoolerFishSprite");
    // Read before the sale, because the label changes with it. The wallet was empty, so the
    // balance afterwards must be exactly this offer.
    const std::string offer = text("CoolerCombinedOfferValue");
    visitor.click("SellBubble");
    visitor.click("ConfirmSaleButton");
    EXPECT_FALSE(player.inventory->get_catch(bluegill));
    EXPECT_EQ(format("$%d", player.wallet->get_balance()), offer);
    EXPECT_EQ(text("TransactionFeedback"), format("Sale complete. %s received.", offer));
    // The sold fish had been the last one, and still the focus has to find a place.
    EXPECT_NE(focused(), "nothing");
}

TEST_F(PlayerMenuTest, BaitGetsOnTheHookWhereOneLooksForIt) {
    player.bag->add_item("shrimp", 3);
    visitor.click("ActiveBaitButton");
    games.run(0.3);
    ASSERT_TRUE(menu.is_visible());
    EXPECT_EQ(menu.current_section(), PlayerMenu::TACKLE_BOX);

    // Half the size is the centre in the control's own coordinates; the transform takes it to the
    // window.
    const auto middle = [](const Control& control) {
        return control.window_transform() * (control.size() * 0.5f);
    };
    const Vec2 bait = middle(*visitor.part<Tiles>("TackleItemList").first<Button>()),
               hook = middle(visitor.part<Control>("Hook"));
    Input& input = games[0].instance.input();
    input.push(InputEvent::mouse_press(MouseButton::LEFT, bait));
    // The first short move turns the press into a drag, the second carries it to the hook, where
    // the release drops it.
    for (const Vec2 place : {bait + 20.0f, hook})
        input.push(InputEvent::mouse_move(place, {20, 20}, 1 << int(MouseButton::LEFT)));
    input.push(InputEvent::mouse_press(MouseButton::LEFT, hook, false));
    games.run(0.1);
    EXPECT_EQ(player.active_bait_id, "shrimp");
    visitor.click("Hook"); // tells of it, and takes it off
    EXPECT_EQ(text("TackleDetailText").find("shrimp"), 0u);
    // The bait is off after this press, and the next one puts the same bait back.
    visitor.click("Hook");
    EXPECT_EQ(player.active_bait_id, "");
    visitor.click("Hook");
    EXPECT_EQ(player.active_bait_id, "shrimp");
}

TEST_F(PlayerMenuTest, ForgetsTheLastGame) {
    add_fish("bass");
    player.bag->add_item("snails", 1);
    open(PlayerMenu::TACKLE_BOX);
    // Chosen through the signal of the list with the id of the bait, so no tile has to be found on
    // the screen.
    visitor.part<Tiles>("TackleItemList").pressed.emit("snails", visitor.part<Button>("BaitFilter"));
    EXPECT_EQ(text("TackleDetailText").find("snails"), 0u);
    ASSERT_TRUE(menu.show_section(PlayerMenu::COOLER));
    games.run(0.5);
    visitor.click("CoolerFishSprite");
    EXPECT_EQ(text("CoolerSelectedCountValue"), "1");
    // Leaves a message on the page of jobs, which the new game at the end must not show any more.
    games[0].get<PlayerJobService>().status_changed.emit("job complete");
    menu.leave_menu();
    games.run(0.3);

    visitor.flow().return_to_title();
    // The same game goes on: its fish is still there, but the selection of before is not.
    visitor.flow().continue_game();
    open(PlayerMenu::COOLER);
    EXPECT_EQ(player.inventory->get_all_catches().size(), 1u);
    EXPECT_EQ(text("CoolerSelectedCountValue"), "0");
    visitor.flow().return_to_title();
    // A new game, so the details of the bait and the message about the job must both be gone.
    visitor.flow().start_new_game();
    open(PlayerMenu::TACKLE_BOX);
    EXPECT_EQ(text("TackleDetailText"), "Select bait for details.");
    ASSERT_TRUE(menu.show_section(PlayerMenu::TIDEWIRE));
    EXPECT_EQ(menu.require<Control>("TheTidewirePage").require<Label>("Status").text(), "");
}

TEST_F(PlayerMenuTest, IsUsedWithAControllerAlone) {
    constexpr int A = 0, B = 1, X = 2, LB = 9, RB = 10, UP = 11, DOWN = 12, LEFT = 13, RIGHT = 14;
    // Connected before the first press, as controller 0, from which the button events below come.
    games[0].instance.input().connect_controller({.id = 0, .is_layout_known = true});
    // Press and release are separate here, so that other buttons can be pressed while this one is
    // held.
    const auto hold = [&](int button, bool is_held) {
        games[0].instance.input().push(InputEvent::controller_press(0, button, is_held));
        games.run(0.05);
    };
    const auto go = [&](std::initializer_list<int> buttons) {
        for (const int button : buttons) visitor.press_button(button);
    };
    // Tries one way after another, as people do.
    const auto seek = [&](const char* name, std::initializer_list<int> ways) {
        // The focus is looked at before every press, so the search stops on arrival and does not
        // run past it. After 20 rounds it gives up, and the check below fails with the place
        // reached.
        for (int i = 0; i < 20 && focused() != name; ++i)
            for (const int way : ways)
                if (focused() != name) go({way});
        EXPECT_EQ(focused(), name);
    };
    // Weights from 1.0 to 1.4 pounds. The last one is the newest, so it comes first and shows 1.40
    // below.
    for (int i = 0; i < 5; ++i) add_fish("bluegill", 1 + i * 0.1);
    player.bag->add_item("snack");
    player.bag->add_item("shrimp");

    // Who opens it by a key goes on with the mouse.
    visitor.press(Key::TAB);
    games.run(0.3);
    // The hint speaks of clicking after a key and of pressing after a controller button, so it
    // follows the device last used.
    EXPECT_TRUE(text("CoolerSelectionEmpty").starts_with("click the fish"));
    visitor.press(Key::TAB);
    games.run(0.3);
    go({X});
    games.run(0.3);
    EXPECT_TRUE(text("CoolerSelectionEmpty").starts_with("press a fish"));
    ASSERT_EQ(focused(), "CoolerSubTab");
    for (int i = 0; i < 9; ++i) { // the first fish is to stay, wherever it has swum
        // Pressed twice it goes onto the hotbar and away again, but not when he only looks at it once more.
        go({DOWN, A});
        if (i % 2) go({A});
        go({UP});
        // Odd rounds press twice, and (i + 1) / 2 counts them so far. Round 1 gives 1, the fish is
        // on the hotbar; round 2 still gives 1; round 3 gives 2 and it is off again. After round 8
        // it is 4, so the slot ends up empty.
        EXPECT_EQ(player.hotbar->get_assignment_kind(1),
                  (i + 1) / 2 % 2 ? PlayerHotbar::FISH : PlayerHotbar::EMPTY);
        EXPECT_EQ(text("CoolerWeightValue"), "1.40");
        games.run(0.7);
    }
    go({DOWN});
    seek("FavoriteBubble", {DOWN, LEFT});
    go({A});
    // The newest catch stands last in the inventory. It is the one that was first on the page and
    // has now got its star.
    const auto starred = player.inventory->get_all_catches().back();
    EXPECT_TRUE(starred->is_favorited);

    // Sorted the other way round, the others come first.
    seek("CoolerSortDirection", {UP, RIGHT});
    go({A});
    seek("CoolerFishSprite", {LEFT});
    // More steps left than there can be fish in the way, so that the selection begins at the first
    // one.
    go({LEFT, LEFT, LEFT, LEFT, LEFT, A});
    games.run(0.6);
    const auto on_hotbar = player.hotbar->get_fish_slots();
    // Moving with the button held adds each fish passed: one and three more make four, and the
    // starred fifth is left out. Such a sweep may not put anything on the hotbar.
    hold(A, true);
    go({RIGHT, RIGHT, RIGHT});
    hold(A, false);
    EXPECT_EQ(text("CoolerSelectedCountValue"), "4");
    EXPECT_EQ(player.hotbar->get_fish_slots(), on_hotbar);
    seek("SellBubble", {DOWN, RIGHT});
    // Opens the question, goes from the refusal to the confirmation and presses it.
    go({A, RIGHT, A});
    EXPECT_EQ(player.inventory->get_all_catches(), FishInventory::Catches{starred});
    EXPECT_GT(player.wallet->get_balance(), 0);
    EXPECT_EQ(focused(), "CoolerFishSprite"); // the next one, which he may want to keep
    EXPECT_TRUE(visitor.part<Control>("CoolerSelectionEmpty").is_visible());

    // A bait onto the hook.
    EXPECT_TRUE(menu.show_section(PlayerMenu::TACKLE_BOX));
    games.run(0.2);
    // A fixed path over the page, which breaks if its controls change places.
    go({DOWN, DOWN, LEFT, LEFT, A, DOWN, A});
    EXPECT_EQ(player.active_bait_id, "shrimp");

    // A snack onto the hotbar, and into the mouth.
    go({UP, UP, UP});
    EXPECT_TRUE(menu.show_section(PlayerMenu::BAG));
    games.run(0.2);
    visitor.part<Button>("ConsumablesFilter").grab_focus();
    go({A, DOWN, A});
    EXPECT_EQ(text("BagSpriteDetailName"), "snack");
    go({A}); // once more, to look at it
    EXPECT_EQ(player.hotbar->get_item_id(1), "snack");
    go({B});
    games.run(0.3);
    EXPECT_FALSE(menu.is_visible());
    // Back in the game the same button moves along the hotbar to the snack's slot, and the held
    // button then eats it.
    go({RIGHT});
    hold(RB, true);
    hold(RB, false);
    games.run(0.2);
    EXPECT_FALSE(player.bag->owns_item("snack"));

    go({UP}); // the ring of emotes begins with a seat
    EXPECT_TRUE(player.is_sitting());
    go({DOWN});
    games.run(0.3);
    // A closed menu is counted as the players' page, so that the check fails unless it is really
    // open at the cooler.
    EXPECT_EQ(menu.is_visible() ? menu.current_section() : PlayerMenu::PLAYERS, PlayerMenu::COOLER);
    go({LB});
    games.run(0.2);
    expect_whole();
}

// Or the next press would close it, or open somebody's letters.
TEST_F(PlayerMenuTest, KeysLeadUpFromThingsToTheTabOfTheirPage) {
    // Enough fish that some lie below others; even from the lower ones, up has to lead to the tab.
    for (int i = 0; i < 9; ++i) add_fish("bluegill");
    for (const char* item : {"snack", "coffee", "energy_drink"}) player.bag->add_item(item);
    // Gathers the controls first and presses afterwards, so the walk through the tree is over
    // before anything changes. A set keeps one name for many equal ways, and a single stray
    // control shows as an additional one.
    const auto ways_up = [&](std::set<std::string> names) {
        std::vector<Control*> controls;
        menu.for_each<Control>([&](Control& control) {
            // Names that are not on the present page, or cannot take the focus there, drop out. So
            // one list can serve several pages.
            if (names.contains(control.name()) && control.may_take_focus()) controls.push_back(&control);
        });
        std::set<std::string> ways;
        for (Control* control : controls) {
            control->grab_focus();
            visitor.press(Key::UP);
            ways.insert(focused());
        }
        return ways;
    };
    using Ways = std::set<std::string>;
    open(PlayerMenu::COOLER);
    EXPECT_EQ(ways_up({"CoolerFishSprite", "CoolerSortOption", "CoolerSortDirection"}), Ways{"CoolerSubTab"});
    visitor.click("CoolerFishSprite");
    visitor.part<Button>("SellBubble").grab_focus();
    visitor.press(Key::RIGHT);
    EXPECT_EQ(focused(), "CloseButton");
    ASSERT_TRUE(menu.show_section(PlayerMenu::BAG));
    games.run(0.2);
    visitor.click("ConsumablesFilter");
    // Items lead either to the tab or to the filter above them, and the filters in turn lead to
    // the tab.
    EXPECT_EQ(ways_up({"BagItemSprite"}), (Ways{"BagSubTab", "EquipmentFilter"}));
    EXPECT_EQ(ways_up({"EquipmentFilter", "ConsumablesFilter"}), Ways{"BagSubTab"});
    for (const auto& [section, tab] :
         {std::pair(PlayerMenu::MAIL, "MailTab"), {PlayerMenu::TIDEWIRE, "TheTidewireTab"}}) {
        ASSERT_TRUE(menu.show_section(section));
        games.run(0.2);
        // The four names belong to two different pages; on each, those that can be focused must
        // lead to its own tab.
        EXPECT_EQ(ways_up({"ArchiveSwitch", "SendMailButton", "DailyTab", "PaymentsTab"}), Ways{tab});
    }
}

TEST_F(PlayerMenuTest, ShopSellsAndBuysFromTheOwnCooler) {
    add_fish("bass", 3);
    add_fish("carp", 6);
    // Enough for one reel at 50 but not for the cooler at 75.
    player.wallet->credit(60);
    games.lead_to_shop(1);
    games.run(0.2);
    visitor.press(key_of('e'));
    ASSERT_TRUE(ui.require<Control>("FishingShop").is_visible());
    EXPECT_EQ(focused(), "BuyModeButton");
    EXPECT_TRUE(visitor.part<Button>("CoolerPurchase").is_disabled()); // costs 75
    // The first press buys and leaves 10 coins. The other nineteen may change neither the level
    // nor the balance nor the message.
    for (int i = 0; i < 20; ++i) visitor.part<Button>("ReelPurchase").press();
    EXPECT_EQ(player.fishing_upgrades->get_reel_speed_level(), 1);
    EXPECT_EQ(player.wallet->get_balance(), 10);
    EXPECT_EQ(text("Feedback"), "Purchase complete. $50 spent.");

    visitor.click("SellModeButton");
    EXPECT_EQ(focused(), "CoolerSortOption");
    visitor.part<Control>("CoolerFishSprite").grab_focus();
    visitor.press(Key::UP);
    EXPECT_EQ(focused(), "CoolerSortOption");
    // The shop is open, so the menu may not come up over it.
    EXPECT_FALSE(menu.open_section(PlayerMenu::BAG));
    visitor.click("CoolerFishSprite");
    EXPECT_EQ(text("CoolerOfferLabel"), "shop offer");
    EXPECT_EQ(visitor.part<Control>("CoolerFishSprite").tooltip(), "boring carp"); // there is no hotbar
    visitor.click("SellBubble");
    EXPECT_TRUE(visitor.part<Button>("BackToShopButton").is_disabled()); // behind the question
    visitor.press(Key::ESCAPE);
    EXPECT_FALSE(visitor.part<Button>("BackToShopButton").is_disabled());
    EXPECT_TRUE(visitor.part<Control>("FishField").is_visible_in_tree());
    // The carp is still selected after the refusal. It is sold now, and the bass remains as the
    // one catch.
    visitor.click("SellBubble");
    visitor.click("ConfirmSaleButton");
    EXPECT_EQ(player.inventory->get_all_catches().size(), 1u);
    EXPECT_GT(player.wallet->get_balance(), 10);

    // With no question open, Escape goes back from selling to buying and does not yet leave the
    // shop.
    visitor.press(Key::ESCAPE);
    EXPECT_TRUE(visitor.part<Control>("ReelCard").is_visible_in_tree());
    EXPECT_EQ(focused(), "BuyModeButton"); // or two pages would look open
    EXPECT_EQ(text("Feedback"), "");       // he knows by now what he bought
    EXPECT_EQ(text("WalletLabel"), format("wallet: $%d", player.wallet->get_balance()));
    // Left on the selling page on purpose, so that the shop has to close itself from there when he
    // is suddenly far away.
    visitor.click("SellModeButton");
    player.place_at({.position = {0, 2, 0}}); // somebody pulls him away
    games.run(0.5);
    EXPECT_FALSE(ui.require<Control>("FishingShop").is_visible());
    expect_whole();
    open(PlayerMenu::COOLER);
    // The menu must have its cooler back, with the pelican's offer in place of the shop's.
    visitor.click("CoolerFishSprite");
    EXPECT_EQ(text("CoolerOfferLabel"), "pelican offer");
}

} // namespace
