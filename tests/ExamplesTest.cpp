/*
 * Plays the wishing well in two joined games, each with a well and a screen of its own. The
 * guest's button has to bring him one coin, and a further wish has to leave his balance at 1.
 */
#include "engine/core/Fields.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "tests/WholeGames.h"

#include "WishingWell.h" // the second example of ARCHITECTURE.md

namespace {

TEST(Examples, AGuestWishesForACoin) {
    WholeGames games(2);
    games.meet();
    std::vector<WellScreen*> screens;
    for (size_t i = 0; i < games.size(); ++i) {
        const GameParts parts(games[i].main);
        auto& well = parts.add<WishingWell>(parts.session, parts.saves, parts.player);
        games[i].instance.classes().add<WellScreen>("WellScreen");
        auto& layer = games[i].main.add_new<ControlLayer>("layer");
        screens.push_back(&layer.add(games[i].instance.make_scene<WellScreen>("gallery/well")));
        screens[i]->setup(parts, well);
    }
    Player& guest = games[1].player;
    screens[1]->open_menu();
    EXPECT_FALSE(guest.is_movement_enabled());
    screens[1]->require<Button>().press();
    // The coin needn't be there right after the press, so the games are stepped until it is.
    EXPECT_TRUE(games.run_until([&] { return guest.wallet->get_balance() == 1; }));
    EXPECT_EQ(screens[1]->require<Label>().text(), "Something glitters.");
    games[1].main.require<WishingWell>().wish(5);
    // Half a second gives a second coin time to come, if one were granted.
    games.run(0.5);
    EXPECT_EQ(guest.wallet->get_balance(), 1);
    screens[1]->close_menu();
    EXPECT_EQ(games[1].instance.interface().focused(), nullptr);
}

} // namespace
