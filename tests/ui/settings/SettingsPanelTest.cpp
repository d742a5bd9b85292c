/*
 * Works the settings panel by keyboard and checks its values, messages, signals, focus and size.
 * The fixture writes each signal into "heard" as a word, so that a test can compare the whole
 * order of events as one string. Choices on the controls page are staged and reach
 * current_settings() only through the apply button, while those on the display page count at once.
 * open() and press_on() let two seconds pass to give the panel time to settle; the test for
 * hurried input goes without that.
 */
#include "game/ui/settings/SettingsPanel.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "game/settings/PlayerSettingsManager.h"
#include "tests/ui/KitGame.h"

namespace {

struct SettingsPanelTest : KitGame {
    PlayerSettingsManager& settings = root().add_new<PlayerSettingsManager>("Settings");
    SettingsPanel& panel = add_scene<SettingsPanel>("ui/settings/settings_panel");
    std::string heard;

    SettingsPanelTest() {
        settings.load_settings();
        panel.opened.connect([&] { heard += "opened "; });
        panel.closing.connect([&] { heard += "closing "; });
        panel.closed.connect([&] { heard += "closed "; });
        panel.applied.connect([&] { heard += "applied "; });
        panel.panel_visibility_changed.connect(
            [&](bool is_visible) { heard += is_visible ? "on " : "off "; });
        step();
    }
    void open(const char* category = nullptr) {
        panel.open_panel(&settings, SettingsPanel::PresentationMode::TITLE_EMBEDDED);
        run(2);
        if (category) press_on(category);
    }
    BubbleButton& bubble(const char* name) { return panel.require<BubbleButton>(name); }
    // Goes through the focus and a real key instead of pressing the button directly, so a bubble
    // that the keyboard can't reach fails here.
    void press_on(const char* name) {
        bubble(name).grab_focus();
        ASSERT_TRUE(bubble(name).has_focus()) << name;
        press(Key::ENTER);
        run(2);
    }
    // A bubble's text has several lines, and its value stands in the last one.
    std::string last_line(const char* name) { return Text::split(bubble(name).text(), '\n').back(); }
    std::string feedback() { return panel.require<Label>("SettingsFeedback").text(); }
};

TEST_F(SettingsPanelTest, WhatIsStagedWaitsForApplyAndIsDroppedWithoutIt) {
    open("ControlsCategory");
    // The value starts at 0.0050, and one step is 0.0005. Fourteen presses therefore reach the
    // limit of 0.0120, and the other sixteen must not go beyond it.
    for (int i = 0; i < 30; ++i) press(Key::RIGHT); // the mouse has the focus first
    EXPECT_EQ(last_line("MouseValue"), "0.0120");
    press(Key::LEFT);
    press(Key::ENTER); // as the increase bubble
    press(Key::LEFT);
    EXPECT_EQ(last_line("MouseValue"), "0.0115");
    InputEvent held = InputEvent::key_press(Key::RIGHT);
    // A key that is held down sends repeated presses. They must neither change the value further
    // nor move the focus on.
    held.repeated = true;
    instance.input().push(held);
    step();
    EXPECT_EQ(last_line("MouseValue"), "0.0115");
    EXPECT_TRUE(bubble("MouseValue").has_focus());
    press_on("InvertYToggle");
    EXPECT_EQ(last_line("InvertYToggle"), "on");
    press_on("ControlsBackButton");
    press_on("RootBackButton");
    // Leaving without applying ends in "closed". After the apply button further down, "applied" is
    // heard in its place.
    EXPECT_EQ(heard, "on opened closing off closed ");
    EXPECT_FALSE(settings.current_settings().invert_camera_y);

    open("ControlsCategory");
    EXPECT_EQ(last_line("MouseValue"), "0.0050");
    press_on("InvertYToggle");
    press_on("ControlsBackButton");
    press_on("DisplayCategory"); // what holds at once is neither in the way of the rest nor takes it along
    press_on("ChatDock");
    press_on("WorldWtf");
    EXPECT_EQ(settings.current_settings().world_pixel_size, 5);
    EXPECT_TRUE(settings.current_settings().chat_dock_right);
    EXPECT_FALSE(settings.current_settings().invert_camera_y);
    // The world sizes exclude one another, so choosing one has to release the other.
    EXPECT_TRUE(bubble("WorldWtf").is_pressed() && !bubble("WorldRetro").is_pressed());
    press_on("DisplayBackButton");
    heard.clear();
    press_on("ApplySettingsButton");
    EXPECT_EQ(heard, "closing off applied ");
    EXPECT_TRUE(settings.current_settings().invert_camera_y);
    EXPECT_EQ(settings.current_settings().world_pixel_size, 5);
}

TEST_F(SettingsPanelTest, SaysWhatCouldNotBeSavedAndStays) {
    open("DisplayCategory");
    instance.files().fails = [](Files::Step, const Files::Path&) { return true; };
    // Each of these choices is saved on its own as soon as it is made, and each has its own
    // message when that fails.
    for (const auto& [name, message] : {std::pair("UICute", "failed to save pixelation settings."),
                                        std::pair("ChatDock", "failed to save chat dock setting."),
                                        std::pair("ChatMode", "failed to save chat mode setting."),
                                        std::pair("PaintDock", "failed to save paint dock setting.")}) {
        press_on(name);
        EXPECT_EQ(feedback(), message);
    }
    instance.files().fails = nullptr;
    press_on("PaintDock"); // the disk has room again
    EXPECT_EQ(feedback(), "");
    // The press before this one changed the paint dock, and this one changes it back. Everything
    // is at its default again, which the comparison with PlayerSettings() below relies on.
    press_on("PaintDock");
    instance.files().fails = [](Files::Step, const Files::Path&) { return true; };
    press_on("DisplayBackButton");
    press_on("ApplySettingsButton");
    EXPECT_EQ(feedback(), "failed to save settings.");
    EXPECT_EQ(panel.get_active_page_id(), "root");
    instance.files().fails = nullptr;
    // A choice that couldn't be saved must not stay in memory either, or the game would run with
    // settings that are gone after a restart.
    EXPECT_EQ(settings.current_settings(), PlayerSettings());
    open();
    EXPECT_EQ(feedback(), "");
}

TEST_F(SettingsPanelTest, HandsTheFocusToTheResetButtonAndTakesItBack) {
    int requests = 0;
    panel.crisp_reset_focus_requested.connect([&] { ++requests; });
    open("AccessibilityCategory");
    EXPECT_EQ(last_line("IntervalHelp"), "while held.");
    for (int i = 0; i < 3; ++i) press(Key::DOWN); // to the back bubble, and on
    // The reset button isn't part of the panel, which can only ask by signal for the focus to go
    // there. Just one of the three presses may do so, the one that leads past the back bubble.
    EXPECT_EQ(requests, 1);
    interface.set_focused(nullptr);
    panel.focus_back_button();
    EXPECT_TRUE(bubble("AccessibilityBackButton").has_focus());
}

// Ten presses a second, wherever they come.
TEST_F(SettingsPanelTest, HurryNeverLeavesItHalfOpen) {
    for (int i = 0; i < 60; ++i) {
        if (!panel.is_visible()) panel.open_panel(&settings, SettingsPanel::PresentationMode::TITLE_EMBEDDED);
        // Forced closing comes every seventh time, going back every third, and the wait runs
        // through 0, 0.4, 0.8, 1.2 and 1.6 seconds. As 7, 3 and 5 share no factor, they keep
        // meeting in new combinations.
        if (i % 7 == 6) panel.close_panel(true);
        if (i % 3 == 0) panel.handle_back();
        press(Key::ENTER);
        run(i % 5 * 0.4);
        int pages = 0;
        panel.for_each<SettingsBubblePage>([&](SettingsBubblePage& page) { pages += page.is_visible(); });
        // A visible panel without a page would leave the player stuck. Two pages at once are
        // allowed, since one may still be leaving while the next comes in.
        EXPECT_EQ(pages > 0, panel.is_visible()) << i;
        EXPECT_LE(pages, 2) << i;
    }
    panel.close_panel(true);
    open();
    EXPECT_TRUE(bubble("DisplayCategory").has_focus());
}

TEST_F(SettingsPanelTest, FitsItsHost) {
    // The panel is at most 960 by 700, keeps 32 of the host's height free and never gets smaller
    // than 320 by 240. A height of 720 gives 688, and 600 gives 568. In a host of 300 by 200 the
    // smallest size sticks out on all sides, at position -10, -20.
    for (const auto& [host, wanted] :
         {std::pair(Vec2(1280, 720), Vec2(960, 700) - Vec2(0, 12)),
          std::pair(Vec2(1000, 600), Vec2(960, 568)), std::pair(Vec2(300, 200), Vec2(320, 240)),
          std::pair(Vec2(1920, 1080), Vec2(960, 700))}) {
        interface.set_window_size(host);
        step();
        EXPECT_EQ(panel.size(), wanted);
        EXPECT_EQ(panel.position(), (host - wanted) * 0.5f);
    }
}

} // namespace
