#include <filesystem>
#include <thread>

#include "engine/input/Input.h"
#include "game/fish/FishCatch.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/items/NetworkFishShowcaseService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/progression/PlayerExperience.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"

namespace {

// Software drivers take a tenth of a second for a new shader. So all are made behind the title, while nobody
// waits: also those that only a rainy night needs, a tree that gives way to the camera, or a menu.
struct FirstSight : testing::Test {
    const TestFolder driver; // it has never seen this game
    const int is_set = setenv("MESA_SHADER_CACHE_DIR", driver.path().c_str(), 1);
    WholeGames games{2, WholeGames::AT_TITLE, 0, Vec2i(1280, 720)};
    Player& player = games[0].player;
    const Visitor visitor{games};
    size_t known = 0;

    void SetUp() override {
        ASSERT_TRUE(games[0].instance.window());
        games.run(200 * Instance::TICK_SECONDS);
        for (size_t i = 0; i < games.size(); ++i) games[i].get<GameFlow>().play_at_once();
        games.run(3); // until the clock on the screen has gone on
        known = count_shaders();
    }
    // How much the driver has written down of those that it made, once it has found the time to.
    size_t count_shaders() const {
        for (std::ptrdiff_t before = -1;;) {
            std::error_code there_is_none;
            const std::filesystem::recursive_directory_iterator files(driver.path(), there_is_none);
            const std::ptrdiff_t count =
                std::ranges::distance(files, std::filesystem::recursive_directory_iterator());
            if (std::exchange(before, count) == count) return size_t(count);
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
        }
    }
    void expect_nothing_new(const std::string& seen) {
        const size_t before = std::exchange(known, count_shaders());
        EXPECT_EQ(known, before) << seen;
    }

    void push(const InputEvent& event) {
        games[0].instance.input().push(event);
        games.run(0.1);
    }
    void press(Key key, double seconds = 0.5) {
        visitor.press(key);
        games.run(seconds);
    }
    void hold(Key key) {
        for (const bool is_held : {true, false}) {
            push(InputEvent::key_press(key, is_held));
            games.run(0.4);
        }
    }
    void open(PlayerMenu::Section section) {
        games[0].get<GameUI>().first<PlayerMenu>()->open_section(section);
        games.run(0.6);
    }
};

TEST_F(FirstSight, OfAnyHourAndWeatherHoldsUpNoFrameOfPlay) {
    using Weather = WorldWeatherService;
    Node3D& view = *player.at<Node3D>("CameraYaw");
    for (const Weather::Weather weather : {Weather::SUNNY, Weather::RAINY, Weather::FOGGY, Weather::SUNNY}) {
        ASSERT_TRUE(games[0].get<Weather>().restore_persistent_state(weather, 900));
        for (double hour = 12; hour < 36; hour += 0.25) {
            games[0].get<WorldTimeService>().set_authoritative_time(WorldTimeService::wrap_hours(hour));
            view.set_yaw(float(hour));
            games.step(0.1);
        }
        expect_nothing_new(Weather::weather_name(weather));
    }
}

TEST_F(FirstSight, OfAllThatAnEveningBringsHoldsUpNoFrameOfPlay) {
    constexpr Vec3 BANK(3.4f, 2.5f, 5.6f), POND(9.7f, 1.7f, 1);
    constexpr int RIGHT_TRIGGER = 5;
    player.reel_speed = 5;
    games[0].get<CastingRules>().withdrawal_rate = 50;
    games[0].get<CastingRules>().bite_wait_multiplier = 0.01;
    Angler angler(games, 0);
    const auto catch_fish = [&] {
        angler.go_to(BANK, POND);
        const auto has_landed = [&] {
            angler.act();
            return !angler.landed.empty() && angler.spot.state == FishingSpot::READY;
        };
        ASSERT_TRUE(games.run_until(has_landed, 200));
        angler.hold(false);
    };
    const std::pair<const char*, std::function<void()>> evening[] = {
        {"a catch", catch_fish},
        {"a fish held up",
         [&] {
             ASSERT_TRUE(player.hotbar->assign_fish(3, angler.landed.at(0)->catch_id));
             player.hotbar->select_slot(3);
             EXPECT_TRUE(games[0].get<NetworkFishShowcaseService>().toggle_selected_fish());
             games.run(0.5);
         }},
        {"a new level",
         [&] {
             player.experience->award_experience(500);
             games.run(2);
         }},
        {"a friend",
         [&] {
             games.meet();
             Angler(games, 1).go_to(BANK + glm::normalize(POND - BANK) * 1.5f, BANK);
         }},
        {"a word",
         [&] {
             games[1].get<NetworkChatService>().send_local_message("Hello!");
             games.run(1);
         }},
        {"an answer",
         [&] {
             press(Key::ENTER);
             push(InputEvent::typed("Hello!"));
             press(Key::ENTER);
         }},
        {"emotes", [&] { hold(key_of('g')); }},
        {"quick actions", [&] { hold(key_of('q')); }},
        {"the cooler", [&] { open(PlayerMenu::COOLER); }},
        {"the bag", [&] { open(PlayerMenu::BAG); }},
        {"the tackle box", [&] { open(PlayerMenu::TACKLE_BOX); }},
        {"the book of fish", [&] { open(PlayerMenu::LOGBOOK); }},
        {"the newspaper", [&] { open(PlayerMenu::TIDEWIRE); }},
        {"a letter",
         [&] {
             games[1].get<NetworkMailService>().send_letter({.recipient_peer_id = 1,
                                                             .greeting_id = "dear",
                                                             .body = "For you!",
                                                             .salutation_id = "love"});
             open(PlayerMenu::MAIL);
             visitor.click(dynamic_cast<Control&>(*visitor.part<Control>("LetterRows").child(0)));
             games.run(0.5);
         }},
        {"the mirror", [&] { open(PlayerMenu::PROFILE); }},
        {"the list of players", [&] { open(PlayerMenu::PLAYERS); }},
        {"the shop",
         [&] {
             press(Key::ESCAPE, 1);
             games.lead_to_shop(1);
             games.run(0.3);
             press(key_of('e'), 1);
             press(Key::ESCAPE, 1);
         }},
        {"the virtual mouse",
         [&] {
             games[0].instance.input().connect_controller({.id = 0, .is_layout_known = true},
                                                          std::vector<double>(6, 0.0));
             for (const double strength : {1, 0}) {
                 push(InputEvent::controller_move(0, RIGHT_TRIGGER, strength));
                 games.run(0.4);
             }
         }},
        {"deep water",
         [&] {
             player.place_at({.position = {0, 1, 60}});
             games.run(5);
         }},
        {"the settings",
         [&] {
             press(Key::F10, 2.5);
             visitor.click("SettingsButton");
             games.run(1);
             press(Key::F10, 1);
         }},
        {"a question",
         [&] {
             press(Key::F10, 2.5);
             visitor.click("ResetProgressButton");
             games.run(2);
         }},
    };
    for (const auto& [name, happen] : evening) {
        happen();
        expect_nothing_new(name);
    }
}

} // namespace
