/*
 * Checks the overlay with the reset button: how it fades, when it takes the focus, which keys it
 * answers and where it stands. Opening the settings shows it and closing them fades it out, so
 * each test first opens them and then asks for the focus.
 */
#include "game/ui/PixelationResetOverlay.h"

#include "engine/interface/Button.h"
#include "tests/ui/KitGame.h"

namespace {

struct ResetOverlayTest : KitGame {
    PixelationResetOverlay& overlay =
        root().add(instance.make_scene<PixelationResetOverlay>("ui/pixelation_reset_overlay"));
    Control& presentation = overlay.require<Control>("ResetPresentationRoot");
    Button& button = overlay.require<Button>("ResetPixelationButton");
};

TEST_F(ResetOverlayTest, FadesFromWhereItStandsAndHidesOnlyAtTheEnd) {
    // Asking for the focus before the settings are open has no effect.
    overlay.focus_reset_button();
    EXPECT_FALSE(button.has_focus());
    overlay.set_settings_open(true);
    run(0.4);
    const float reached = presentation.opacity();
    EXPECT_GT(reached, 0.5f);
    overlay.focus_reset_button();
    EXPECT_TRUE(button.has_focus());
    // Closing in the middle of the fade drops the focus at once, but the opacity goes on from the
    // value reached, without a jump.
    overlay.set_settings_open(false);
    EXPECT_FALSE(button.has_focus());
    step();
    EXPECT_NEAR(presentation.opacity(), reached, 0.01);
    run(0.5);
    EXPECT_TRUE(overlay.is_visible());
    run(0.1);
    EXPECT_FALSE(overlay.is_visible());
}

TEST_F(ResetOverlayTest, IsLeftUpwardsAndPressedDown) {
    std::string heard;
    overlay.reset_requested.connect([&] { heard += "reset "; });
    overlay.return_to_settings_requested.connect([&] { heard += "back "; });
    overlay.set_settings_open(true);
    overlay.focus_reset_button();
    press(Key::ENTER);
    // Up asks to go back to the settings; Down is not answered.
    press(Key::UP);
    press(Key::DOWN);
    EXPECT_EQ(heard, "reset back ");
    // In the lower right corner of the stage, sharp in any window.
    for (const Vec2 window : {Vec2(1280, 720), Vec2(2560, 1080), Vec2(640, 480)}) {
        interface.set_window_size(window);
        // The stage keeps its proportions and is centred, with a margin of 16 that scales too. For
        // 2560x1080 the scale is 1.5, and the corner lies at (2216, 1056).
        const float scale = std::min(window.x / 1280, window.y / 720);
        const Vec2 corner = window * 0.5f + Vec2(1280, 720) * scale * 0.5f - Vec2(16 * scale);
        EXPECT_NEAR(glm::distance(presentation.window_transform() * presentation.size(), corner), 0, 0.01);
    }
}

} // namespace
