/*
 * Checks the player settings from the arithmetic of render sizes to the file that keeps them.
 * SettingsGame runs the manager in a private folder of the test's own and records what it
 * announces, so the current settings, the last announcement and the file can be compared. A second
 * SettingsGame on the same folder that calls load_settings stands for the next start of the game.
 * Some writing waits until the game ends, so several tests close a block before they look at the
 * file.
 */
#include "engine/core/Json.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

struct SettingsGame : TestGame {
    std::vector<PlayerSettings> announced;
    PlayerSettingsManager& manager;
    std::string path;

    // The base is built first, so root() can be used to add the manager. The signal is connected
    // last, so announced starts empty.
    explicit SettingsGame(const TestFolder& folder)
        : TestGame(Instance::Options{.private_folder = folder / "private"}),
          manager(root().add_new<PlayerSettingsManager>("PlayerSettingsManager")),
          path(folder / "private/player_settings.json") {
        manager.settings_changed.connect(
            [this](const PlayerSettings& settings) { announced.push_back(settings); });
    }
    Files& files() { return instance.files(); }
};

TEST(PlayerSettings, RenderHeightsFollowTheDisplay) {
    // The width follows from the height and the shape of the display: 96 * 1920 / 1080 = 170.67,
    // rounded to 171. Size 9 gives the same as 5, and a display without any area still gives one
    // pixel each way, never zero.
    const auto world = PlayerSettings::get_world_grid_size;
    EXPECT_EQ(world(3, {1920, 1080}), Vec2i(640, 360));
    EXPECT_EQ(world(3, {640, 480}), Vec2i(320, 240));
    EXPECT_EQ(world(5, {1920, 1080}), Vec2i(171, 96));
    EXPECT_EQ(world(9, {1920, 1080}), Vec2i(171, 96));
    EXPECT_EQ(world(1, {1280, 720}), Vec2i(1280, 720));
    EXPECT_EQ(world(2, {100, 50}), Vec2i(100, 50));
    EXPECT_EQ(world(0, {0, -5}), Vec2i(1, 1));
    // The height moves in steps and not smoothly: 504 serves displays from 720 down to 560 lines,
    // and one line less drops it to 336.
    const auto interface = PlayerSettings::get_ui_render_height;
    EXPECT_EQ(interface(3, 720), 504);
    EXPECT_EQ(interface(3, 560), 504);
    EXPECT_EQ(interface(3, 559), 336);
}

TEST(PlayerSettingsManager, ReadsBackWhatItWrote) {
    const TestFolder folder;
    PlayerSettings settings;
    settings.auto_click_enabled = settings.invert_camera_y = settings.chat_dock_right =
        settings.chat_mobile_mode = true;
    settings.paint_dock_right = false;
    settings.auto_click_interval = 0.1;
    settings.mouse_camera_sensitivity = 0.0115;
    settings.controller_camera_sensitivity = 5;
    settings.world_pixel_size = 1;
    settings.ui_pixel_size = 5;
    {
        SettingsGame game(folder);
        // A missing file is no failure: loading succeeds, announces the defaults once and writes
        // nothing.
        EXPECT_TRUE(game.manager.load_settings());
        EXPECT_EQ(game.announced, std::vector{PlayerSettings()});
        EXPECT_FALSE(game.files().exists(game.path));
        EXPECT_TRUE(game.manager.apply_settings(settings));
        EXPECT_EQ(game.announced.back(), settings);
        game.manager.update_chat_preferences("not yet s\xC3\xA9nt", true); // written when the game ends
        // One announcement from loading and one from applying. Chat preferences change without
        // any, and are stored when the block ends.
        EXPECT_EQ(game.announced.size(), 2u);
    }
    settings.chat_draft = "not yet s\xC3\xA9nt";
    settings.chat_collapsed = true;
    SettingsGame game(folder);
    EXPECT_TRUE(game.manager.load_settings());
    EXPECT_EQ(game.manager.current_settings(), settings);
    EXPECT_TRUE(game.manager.apply_settings(game.manager.current_settings())); // its own, unchanged
    EXPECT_EQ(game.manager.current_settings(), settings);
    // 0 and 9 are drawn into the range from 1 to 5, and 1 and 5 are what the settings already
    // hold.
    EXPECT_TRUE(game.manager.apply_pixelation(0, 9));
    EXPECT_EQ(game.manager.current_settings(), settings);
}

TEST(PlayerSettingsManager, TakesAFileOrLeavesItAsItIs) {
    const Value good =
        Dictionary{{"settings_version", 1.0},
                   {"accessibility", Dictionary{{"auto_click_enabled", true}, {"auto_click_interval", 0.3}}},
                   {"camera", Dictionary{{"mouse_sensitivity", 0.002},
                                         {"controller_sensitivity", 1},
                                         {"invert_vertical", false}}}};
    // With a key, changes one entry and starts an empty section if there is none. With an empty
    // key, replaces the whole section, so with("camera", "", List()) puts a list where a
    // dictionary belongs.
    const auto with = [&](const char* section, const char* key, const Value& value) {
        Dictionary changed = *good.to_dictionary();
        Dictionary entries = good[section].to_dictionary() ? *good[section].to_dictionary() : Dictionary();
        entries.set(key, value);
        changed.set(section, *key ? Value(entries) : value);
        return Json::write(changed);
    };
    struct Case {
        std::string file;
        const char* warning;
        // Unless a case says otherwise, the defaults must hold, which is what a refused file
        // leaves behind.
        std::function<bool(const PlayerSettings&)> holds = [](const PlayerSettings& read) {
            return read == PlayerSettings();
        };
    };
    const char* malformed = "Player settings JSON is malformed.";
    const char* version = "Player settings version is unsupported.";
    const char* structure = "Player settings structure is invalid.";
    const char* values = "Player settings values are invalid.";
    using S = const PlayerSettings&;
    // Pixel sizes are forgiven: 9 and 0 become 5 and 1, while 2.5 and 1e300 are no usable whole
    // numbers and give 3. A draft that is too long is cut to 256. A wrong type for a chat value,
    // or a bad value under camera or accessibility, refuses the whole file.
    for (const Case& c : {
             Case{Json::write(good), nullptr,
                  [](S s) {
                      return s.auto_click_interval == 0.3 && s.ui_pixel_size == 3 && s.paint_dock_right;
                  }},
             Case{with("presentation", "world_pixel_size", 9), nullptr,
                  [](S s) { return s.world_pixel_size == 5; }},
             Case{with("presentation", "world_pixel_size", 0), nullptr,
                  [](S s) { return s.world_pixel_size == 1; }},
             Case{with("presentation", "world_pixel_size", 2.5), nullptr,
                  [](S s) { return s.world_pixel_size == 3; }},
             Case{with("presentation", "world_pixel_size", 4.0), nullptr,
                  [](S s) { return s.world_pixel_size == 4; }},
             Case{with("presentation", "world_pixel_size", 1e300), nullptr,
                  [](S s) { return s.world_pixel_size == 3; }},
             Case{with("presentation", "chat_draft", std::string(300, 'x')), nullptr,
                  [](S s) { return s.chat_draft.size() == 256; }},
             Case{with("presentation", "", 5), nullptr,
                  [](S s) { return s.chat_draft.empty() && s.auto_click_enabled; }},
             Case{Json::write(good).substr(0, 90), malformed},
             Case{"[]", malformed},
             Case{std::string(1000, '['), malformed},
             Case{with("settings_version", "", 2), version},
             Case{with("settings_version", "", "1"), version},
             Case{with("camera", "", List()), structure},
             Case{with("accessibility", "auto_click_interval", 0.6), values},
             Case{with("accessibility", "auto_click_enabled", 1), values},
             Case{with("accessibility", "use_readable_interface_font", "yes"), values},
             Case{with("camera", "mouse_sensitivity", nullptr), values},
             Case{with("presentation", "chat_draft", 5), values},
             Case{with("presentation", "chat_collapsed", 0), values},
         }) {
        const TestFolder folder;
        {
            SettingsGame game(folder);
            game.files().make_folder(folder / "private");
            game.files().write(game.path, c.file);
            EXPECT_EQ(game.manager.load_settings(), c.warning == nullptr) << c.file;
            // A refused file is announced as well, so listeners get the defaults.
            EXPECT_EQ(game.announced.size(), 1u);
            EXPECT_TRUE(c.holds(game.manager.current_settings())) << c.file;
            EXPECT_EQ(game.instance.log().count(LogLevel::WARNING), c.warning ? 1u : 0u);
            if (c.warning) {
                EXPECT_TRUE(game.instance.log().has(LogLevel::WARNING, c.warning)) << c.file;
            }
        }
        // Read with a Files of its own once the game is gone, because ending it can write
        // settings. Even values that were clamped or cut must not be written back.
        EXPECT_EQ(Files().read(folder / "private/player_settings.json"),
                  c.file); // also after the game has ended
    }
}

TEST(PlayerSettingsManager, KeepsTheOldSettingsWhenTheNewOnesAreWrongOrCannotBeSaved) {
    const TestFolder folder;
    SettingsGame game(folder);
    PlayerSettings before, wanted;
    before.invert_camera_y = true;
    // One more than the 256 that loading keeps. Applying refuses such a draft instead of cutting
    // it, and it is put right before the next value is spoiled, so each refusal has one cause.
    wanted.chat_draft = std::string(257, 'x');
    ASSERT_TRUE(game.manager.apply_settings(before));
    EXPECT_FALSE(game.manager.apply_settings(wanted));
    wanted.chat_draft = "x";
    wanted.mouse_camera_sensitivity = std::nan("");
    EXPECT_FALSE(game.manager.apply_settings(wanted));
    wanted.mouse_camera_sensitivity = 0.01;

    bool applied = false;
    const auto prepare = [&] { ASSERT_TRUE(game.manager.apply_settings(before)); };
    const auto work = [&] { applied = game.manager.apply_settings(wanted); };
    // Whether or not the save got through, the current settings, the last announcement and what
    // the next game loads must be the same: all new or all old.
    fail_each_step(game.files(), prepare, work, [&](int step) {
        const PlayerSettings& holds = applied ? wanted : before;
        EXPECT_EQ(game.manager.current_settings(), holds) << "step " << step;
        EXPECT_EQ(game.announced.back(), holds) << "step " << step;
        SettingsGame next(folder);
        EXPECT_TRUE(next.manager.load_settings());
        EXPECT_EQ(next.manager.current_settings(), holds) << "step " << step;
    });
    // Makes sure that saving worked in the end, so the new settings were checked too.
    EXPECT_TRUE(applied);
}

} // namespace
