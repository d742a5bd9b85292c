/*
 * Runs whole games and reads the Tidewire page in the player's menu as its player would see it.
 * Laptop opens the menu at that section and turns rows, labels and forecast slots into plain text,
 * so that tests can compare strings. One test sets the host's clock and compares the forecasts of
 * host and guest. Another claims payments by key, controller and mouse, also while saving fails or
 * the page is switched off, and the last one ends the job session and checks what the page says
 * then.
 */
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/economy/PlayerWallet.h"
#include "game/jobs/PlayerJobService.h"
#include "game/player/Player.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/tidewire/TheTidewirePage.h"
#include "game/ui/tidewire/WeatherForecast.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

// What one player has open in his menu.
struct Laptop {
    // The order matters, as the page is looked up in the menu. All of these refer into the game,
    // which has to outlive the Laptop.
    WholeGame& game;
    PlayerJobService& jobs = game.get<PlayerJobService>();
    PlayerMenu& menu = game.get<GameUI>().require<PlayerMenu>();
    TheTidewirePage& page = menu.require<TheTidewirePage>("TheTidewirePage");

    explicit Laptop(WholeGame& game) : game(game) { EXPECT_TRUE(menu.open_section(PlayerMenu::TIDEWIRE)); }
    std::string text(std::string_view label) { return page.require<Label>(label).text(); }
    // The words of every row, one line each.
    std::string rows(std::string_view list, std::initializer_list<const char*> names) {
        std::string all;
        for (Node* row : page.require<Rows>(list).children()) {
            // Each name is looked for as a label first, which adds a space after its text, and
            // otherwise has to be a button, which adds none. A payment becomes "job a $10  •  0 xp
            // claim".
            for (const char* name : names)
                if (const auto* label = row->find<Label>(name))
                    all += label->text() + " ";
                else
                    all += row->require<Button>(name).text();
            all += "\n";
        }
        return all;
    }
    std::string forecast() {
        std::string all;
        // One line for each slot, such as "8am clear", with the weather taken from the icon's
        // tooltip. Without slots the text is empty.
        for (Node* slot : page.require<Cells>("Slots").children())
            all +=
                slot->require<Label>("Hour").text() + " " + slot->require<Control>("Icon").tooltip() + "\n";
        return all;
    }
    // Works on its own copy of the event: after the press has been pushed, the copy is turned into
    // the matching release. No time passes in between or afterwards, so the caller has to run the
    // game.
    void press(InputEvent event) {
        game.instance.input().push(event);
        event.pressed = false;
        event.value = 0;
        game.instance.input().push(event);
    }
};

TEST(Tidewire, ForecastIsRightOnHostAndGuest) {
    WholeGames games(2);
    games.meet();
    Laptop host(games[0]), guest(games[1]);
    const auto& weather = games[0].get<WorldWeatherService>();
    auto& time = games[0].get<WorldTimeService>();
    // Slots begin at even hours and last two. 9.99 and 10.0 lie on either side of such a border,
    // and from 21.0 the four slots reach past midnight. The last hour, 7.5, falls into the 6am
    // slot, and the list of hours below is checked against it.
    for (const double hour : {8.0, 9.99, 10.0, 21.0, 7.5}) {
        time.set_authoritative_time(hour);
        games.run(1);
        EXPECT_EQ(host.forecast(), guest.forecast()) << hour;
        const std::string now = weather.get_weather() == WorldWeatherService::SUNNY
                                    ? "clear"
                                    : WorldWeatherService::weather_name(weather.get_weather());
        // The first slot is the current one, so the words after its hour have to begin with the
        // weather that the host has now. A find() that returns 0 means just that.
        EXPECT_EQ(host.forecast().substr(host.forecast().find(' ') + 1).find(now + "\n"), 0u) << hour;
        EXPECT_EQ(games[1].get<WorldWeatherService>().get_weather(), weather.get_weather());
        EXPECT_EQ(host.text("RefreshTime").find("daily jobs refresh in "), 0u);
    }
    std::string hours;
    for (const std::string& slot : Text::split(guest.forecast(), '\n'))
        hours += slot.substr(0, slot.find(' ')) + " ";
    // The forecast ends with a line break, so an empty last piece would add no more than a space,
    // which trim() removes.
    EXPECT_EQ(Text::trim(hours), "6am 8am 10am 12pm");
    // Minutes are shown only when there are some, and hour 24 counts as midnight.
    EXPECT_EQ(WeatherForecast::compact_time(20.5), "8:30pm");
    EXPECT_EQ(WeatherForecast::compact_time(24), "12am");
}

TEST(Tidewire, PaysWhoeverClaimsWithWhateverHeHas) {
    WholeGames games(1);
    games.meet();
    Laptop laptop(games[0]);
    games.run(0.5);
    List payments;
    // Four equal payments of 10 coins let the balance tell how many have been claimed.
    for (const char* id : {"a", "b", "c", "d"})
        payments.push_back(Dictionary{{"claim_id", format("old/%s", id)},
                                      {"source_plan_id", "old"},
                                      {"source_job_id", id},
                                      {"title", format("job %s", id)},
                                      {"fish_coin", 10},
                                      {"experience", 0}});
    // Starts from what the service itself would save and replaces only two entries, so that the
    // rest is fit to be restored.
    Dictionary saved = laptop.jobs.to_save_data();
    saved.set("pending_rewards", payments);
    saved.set("statistics", Dictionary{{"fish_caught", 120}, {"fish_sold", 3}});
    ASSERT_TRUE(laptop.jobs.restore_from_save_data(saved));
    const auto press = [&](const InputEvent& event) {
        laptop.press(event);
        games.run(0.1);
    };
    const auto coins = [&] { return games[0].player.wallet->get_balance(); };
    // A point inside the first row's button. It is worked out anew for each click, because the
    // rows move up when a payment has gone.
    const auto claim = [&] {
        return laptop.page.require<Rows>("Payments").child(0)->require<Button>("Claim").window_transform() *
               Vec2(20);
    };
    const int64_t before = coins();

    // Two steps to the right and Enter open the payments, and Down goes on to the first claim.
    for (const Key key : {Key::RIGHT, Key::RIGHT, Key::ENTER, Key::DOWN}) press(InputEvent::key_press(key));
    EXPECT_EQ(laptop.rows("Payments", {"Title", "Reward", "Claim"}),
              "job a $10  •  0 xp claim\njob b $10  •  0 xp claim\njob c $10  •  0 xp claim\n"
              "job d $10  •  0 xp claim\n");
    // A payment that can't be saved must not be paid out and has to stay claimable. The balance
    // after the next attempt shows both: it is up by 10, not by 20.
    games[0].spoil_saves(true);
    press(InputEvent::key_press(Key::ENTER));
    EXPECT_EQ(laptop.text("Status"), "payment could not be completed");
    games[0].spoil_saves(false);
    games.run(1); // until the notice has gone
    press(InputEvent::key_press(Key::ENTER));
    EXPECT_EQ(coins(), before + 10);
    EXPECT_EQ(laptop.text("Status"), "payment received — $10 and 0 xp");
    press(InputEvent::controller_press(0, 0)); // the next one has come to its place
    EXPECT_EQ(coins(), before + 20);
    // While the page is switched off, a click on the very same button pays nothing.
    laptop.page.set_usable(false);
    press(InputEvent::mouse_press(MouseButton::LEFT, claim()));
    EXPECT_EQ(coins(), before + 20);
    laptop.page.set_usable(true);
    press(InputEvent::mouse_press(MouseButton::LEFT, claim()));
    EXPECT_EQ(coins(), before + 30);
    press(InputEvent::mouse_press(MouseButton::LEFT, claim()));
    EXPECT_EQ(laptop.text("Nothing"), "no completed payments waiting");

    laptop.page.require<Button>("LifetimeTab").press();
    // The 120 fish caught are shown as no more than the goal of 100, and that job can be claimed;
    // 3 of 50 sold can't yet. These two lines have 16 and 15 characters, hence the 31.
    EXPECT_EQ(laptop.rows("Jobs", {"Count", "Claim"}).substr(0, 31), "100 / 100 claim\n3 / 50 working\n");
    laptop.page.focus_initial();
    press(InputEvent::controller_press(0, 12));
    press(InputEvent::controller_press(0, 0));
    // The four payments make 40, and the finished lifetime job adds 150.
    EXPECT_EQ(coins(), before + 40 + 150);
    EXPECT_TRUE(laptop.page.require<Button>("LifetimeTab").has_focus()); // or two would look open
    laptop.menu.close_menu();
    EXPECT_EQ(laptop.text("Status"), "");
}

// Whoever has joined knows no jobs before the host has told him.
TEST(Tidewire, SaysWhenThereIsNothing) {
    WholeGames games(1);
    games.meet();
    Laptop laptop(games[0]);
    EXPECT_EQ(laptop.page.require<Rows>("Jobs").child_count(), 4u);
    // Ending the session takes the jobs away from a game that had four of them, and the page has
    // to follow at once, without any time passing. The forecast is emptied too instead of showing
    // old slots.
    laptop.jobs.end_progression_session();
    EXPECT_EQ(laptop.text("Nothing"), "no daily jobs available");
    EXPECT_EQ(laptop.forecast(), "");
    EXPECT_TRUE(laptop.page.require<Control>("Unavailable").is_visible());
}

} // namespace
