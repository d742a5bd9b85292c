/*
 * What one press or click does is followed through whole games: with an item or a fish in the
 * hand, with a second click right after the first, and with a shopkeeper in view or behind. The
 * first test plays as the guest and looks at the host's game as well, because a result counts only
 * when the other side has it too. The other two need a single game.
 */
#include "engine/input/Input.h"
#include "engine/interface/Label.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/FishingPanel.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/hud/ShopPrompt.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"

namespace {

TEST(Trade, OnePressDrinksWhatIsInTheHandOrHoldsUpTheFish) {
    WholeGames games(2);
    games.meet();
    Angler guest(games, 1);
    Player& player = guest.player;
    // The button is down for a tenth of a second, and the half second after it leaves time for the
    // host's answer to come back.
    const auto press_with = [&](int slot) {
        player.hotbar->select_slot(slot);
        games.run(0.1);
        guest.hold(true);
        games.run(0.1);
        guest.hold(false);
        games.run(0.5);
    };
    player.bag->add_item("coffee");
    player.hotbar->assign_item(1, "coffee");
    press_with(1);
    EXPECT_EQ(std::ranges::count(guest.heard, "Used coffee."), 1);
    // Seen from the host, who knows the guest as number 2.
    EXPECT_TRUE(games[0].avatar(2)->item_effects->is_active("coffee"));
    EXPECT_FALSE(player.bag->owns_item("coffee"));

    // He reads so also when he has his rod in his hand again before the host has answered.
    player.bag->add_item("snack");
    player.hotbar->assign_item(1, "snack");
    player.hotbar->select_slot(1);
    games.run(0.1);
    // The line is now slower than his hand: he is back at the rod after 0.05 seconds, while the
    // answer takes at least 0.15.
    games.set_line({.delay = 0.15});
    guest.hold(true);
    games.run(0.05);
    guest.hold(false);
    player.hotbar->select_slot(0);
    games.run(1);
    EXPECT_EQ(games[1].main.first<FishingPanel>()->require<Label>("StatusLabel").text(), "Used snack.");

    const auto caught = make_catch(player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    player.inventory->add_catch(caught);
    player.hotbar->assign_fish(2, caught->catch_id);
    press_with(2);
    EXPECT_TRUE(games[0].sees(2, "HeldFishDisplay"));
    // The same press again takes the fish down.
    press_with(2);
    EXPECT_FALSE(games[0].sees(2, "HeldFishDisplay"));
    press_with(8); // with empty hands
    EXPECT_EQ(std::ranges::count(guest.heard, "to fish, take your rod in hand."), 1);
}

TEST(Trade, ADoubleClickIsOne) {
    WholeGames games;
    Player& player = games[0].player;
    const auto caught = make_catch(player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    player.inventory->add_catch(caught);
    player.bag->add_item("coffee", 3);
    player.hotbar->assign_item(1, "coffee");
    player.hotbar->assign_fish(2, caught->catch_id);
    const auto click_twice = [&](Vec2 place) {
        // Both clicks are complete, with press and release, and only the second is marked as a
        // double click, as a real mouse would report them.
        for (const bool is_second : {false, true}) {
            InputEvent press = InputEvent::mouse_press(MouseButton::LEFT, place);
            press.is_double_click = is_second;
            games[0].instance.input().push(press);
            games.run(0.05);
            games[0].instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, place, false));
            games.run(0.05);
        }
    };
    for (const int slot : {1, 2}) {
        player.hotbar->select_slot(slot);
        games.run(0.5);
        click_twice({640, 300});
    }
    // Three less one. Had the second click counted, there would be one coffee left, and the fish
    // below would have been put down again.
    EXPECT_EQ(player.bag->get_quantity("coffee"), 2);
    EXPECT_TRUE(games[0].sees(1, "HeldFishDisplay"));

    // With the rod in hand, a click that got through to the world could begin a cast, and the last
    // check would notice.
    player.hotbar->select_slot(0); // the rod
    games.lead_to_shop(1);
    games.run(0.5);
    auto& shop = games[0].get<GameUI>().require<GameScreen>("FishingShop");
    shop.open_menu();
    const auto& close = shop.require<Control>("CloseButton");
    // The first click closes the shop, so the second falls on the place where the button was.
    click_twice(close.window_transform() * (close.size() * 0.5f));
    EXPECT_FALSE(shop.is_open());
    EXPECT_EQ(games[0].get<FishingSpot>().state, FishingSpot::READY);
}

TEST(Trade, TheShopkeeperCallsWhoeverSeesHim) {
    WholeGames games;
    Player& player = games[0].player;
    // He is placed once and only his view turns after that, so the angle alone decides.
    player.place_at({{-5.9f, 2.1f, 2.8f}}); // before his counter
    const auto calls_towards = [&](float degrees) {
        player.require<Node3D>("CameraYaw").set_yaw(glm::radians(degrees));
        games.run(2);
        return games[0].main.first<ShopPrompt>()->is_visible();
    };
    EXPECT_TRUE(calls_towards(36));
    // Exactly half a turn from 36 degrees.
    EXPECT_FALSE(calls_towards(216)); // through his shop
    // Once more, to see that the call comes back after it has gone.
    EXPECT_TRUE(calls_towards(36));
}

} // namespace
