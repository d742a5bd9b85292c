/*
 * Checks how the interface is drawn into a smaller picture that is magnified to fill the window,
 * with a small tree of controls in place of the real one. The tests change the pixel size, the
 * window or the state of play, and read back the picture's size, the places of the stages or the
 * pointer mode. Settings carry on inside a test, so later expectations build on earlier calls.
 */
#include "game/ui/UIPixelationPresenter.h"

#include "game/ui/UIReferencePresentation.h"
#include "tests/ui/KitGame.h"

namespace {

struct Chat : Control, ShownAtScale {
    void set_output_scale(float scale) override { shown_at = scale; }
    // Starts at 0, which no case expects, so a scale that is never passed on shows up.
    float shown_at = 0;
};

struct PresenterTest : KitGame {
    UIPixelationPresenter* presenter;
    Control *ui_root, *canonical_stage, *title_stage;
    Chat* chat;

    PresenterTest() {
        auto made = std::make_unique<UIPixelationPresenter>();
        ui_root = &made->add_new<Control>("UIViewport").add_new<Control>("GameUI").add_new<Control>("UIRoot");
        canonical_stage = &ui_root->add_new<Control>("CanonicalStage");
        title_stage = &ui_root->add_new<Control>("TitleScreen").add_new<Control>("ResponsiveTitleStage");
        chat = &ui_root->add_new<Chat>("ChatUI");
        presenter = &root().add(std::move(made));
    }
};

TEST_F(PresenterTest, FillsEveryWindowWithPixelsOfTheRightSize) {
    struct Case {
        Vec2 window;
        int pixel_size;
        Vec2i picture;
        Vec2 stage;
    };
    // A stage is centred in the room that the root has. For 2560 x 1080 the scale is 1.5, the root
    // is 1706.67 wide, and (1706.67 - 1280) / 2 gives 213.333. The picture keeps the window's
    // shape: at 504 high it is 504 * 2560 / 1080 wide, rounded to 1195.
    const Case cases[] = {
        {{1280, 720}, 3, {896, 504}, {0, 0}},      {{3840, 2160}, 3, {896, 504}, {0, 0}},
        {{640, 480}, 3, {640, 480}, {0, 120}},     {{1024, 768}, 3, {896, 672}, {0, 120}},
        {{1729, 973}, 3, {896, 504}, {0, 0.162f}}, {{2560, 1080}, 3, {1195, 504}, {213.333f, 0}},
        {{1280, 720}, 1, {1280, 720}, {0, 0}},     {{1280, 720}, 5, {512, 288}, {0, 0}},
        {{640, 480}, 5, {512, 384}, {0, 120}},     {{319, 179}, 4, {319, 179}, {1.564f, 0}}};
    for (const Case& wanted : cases) {
        SCOPED_TRACE(format("%d x %d at %d", int(wanted.window.x), int(wanted.window.y), wanted.pixel_size));
        presenter->set_pixel_size(wanted.pixel_size);
        interface.set_window_size(wanted.window);
        EXPECT_EQ(presenter->picture_size(), wanted.picture);
        const float scale = UIReferencePresentation::get_scale(wanted.window);
        // What the root loses in scale the magnification has to give back, or the interface would
        // change its size along with the pixels.
        EXPECT_NEAR(presenter->magnification() * ui_root->scale().x, scale, 1e-4);
        EXPECT_NEAR(glm::distance(ui_root->size() * scale, wanted.window), 0, 0.01);
        for (const Control* stage : {canonical_stage, title_stage}) {
            EXPECT_NEAR(glm::distance(stage->position(), wanted.stage), 0, 0.001);
            EXPECT_EQ(stage->size(), Vec2(1280, 720));
            EXPECT_NEAR(glm::distance(stage->window_transform() * Vec2(0),
                                      UIReferencePresentation::get_offset(wanted.window)),
                        0, 0.01);
        }
        EXPECT_EQ(chat->shown_at, scale);
    }
}

TEST_F(PresenterTest, KeepsItsPictureWhileTheWindowIsMinimized) {
    presenter->set_pixel_size(9); // at most 5
    EXPECT_EQ(presenter->picture_size(), Vec2i(512, 288));
    interface.set_window_size({0, 0});
    EXPECT_EQ(presenter->picture_size(), Vec2i(512, 288));
}

// Nothing is reset between the calls: passive interface overrules active gameplay, and an open
// interactive one overrules both.
TEST_F(PresenterTest, LeavesThePointerToWhoeverNeedsIt) {
    using Pointer = ControlLayer::Pointer;
    EXPECT_EQ(presenter->pointer(), Pointer::STOP); // the title
    presenter->set_gameplay_active(true);
    EXPECT_EQ(presenter->pointer(), Pointer::IGNORE);
    presenter->set_passive_pointer_ui_enabled(true);
    EXPECT_EQ(presenter->pointer(), Pointer::PASS);
    presenter->set_interactive_ui_open(true);
    EXPECT_EQ(presenter->pointer(), Pointer::STOP);
}

} // namespace
