#include "game/ui/GameScreen.h"
#include "game/ui/hud/GameOverlay.h"
#include "game/ui/hud/HotbarUI.h"
#include "tests/ui/hud/HudGame.h"

namespace {

struct TestMenu : GameScreen {
    explicit TestMenu(OverlayGate::Flag kind) : GameScreen("test_menu", kind) {}
    void open(bool is_open) { is_open ? open_menu() : close_menu(); }
};

// Both a screen and an overlay, so one object can be opened like a menu and also be asked about
// input. Its three flags are what the UI gets to see or sets; a test changes them between events.
struct TestOverlay : TestMenu, GameOverlay {
    explicit TestOverlay(OverlayGate::Flag kind = OverlayGate::SCREEN) : TestMenu(kind) {}
    bool is_available = false, owns_pointer = false, takes_input = false;
    std::vector<bool> heard; // whether it could have opened

    void set_available(bool available) override { is_available = available; }
    bool owns_pointer_event(const InputEvent&) const override { return owns_pointer; }
    bool handle_input(InputEvent&, bool can_open) override {
        // The flag is noted before the answer is given, so an event that is taken still counts as
        // heard.
        heard.push_back(can_open);
        return takes_input;
    }
};

struct GameUITest : HudGame {
    Control& ui_stage = part<Control>("CanonicalStage");
    TestMenu &pause = put<TestMenu>("PauseMenu", OverlayGate::PAUSE_MENU),
             &menu = put<TestMenu>("PlayerMenu", OverlayGate::PLAYER_MENU),
             &shop = put<TestMenu>("FishingShop", OverlayGate::SHOP),
             &other = put<TestMenu>("NewScreen", OverlayGate::SCREEN);
    TestOverlay &mouse = put<TestOverlay>("VirtualMouse"),
                &chat = put<TestOverlay>("ChatUI", OverlayGate::CHAT_ENTRY),
                &drawing = put<TestOverlay>("SurfaceDrawingToolbar"),
                &emotes = put<TestOverlay>("EmoteRadialMenu"), &quick = put<TestOverlay>("QuickRadialMenu");
    HotbarUI& hotbar = part<HotbarUI>("Hotbar");
    bool is_pointer_wanted = false, is_pointer_shared = false;

    GameUITest() {
        ui.interactive_pointer_ui_changed.connect([this](bool is_open) { is_pointer_wanted = is_open; });
        ui.passive_pointer_ui_changed.connect([this](bool is_enabled) { is_pointer_shared = is_enabled; });
        play();
    }
    // In the place of the real screen.
    template <class Screen, class... Kind>
    Screen& put(const char* name, Kind... kind) {
        // The real node leaves first, since two nodes of one name would make a lookup by name
        // ambiguous.
        if (Node* real = ui.named(name)) real->parent()->take(*real);
        return ui_stage.add_new<Screen>(name, kind...);
    }

    // The first letter of each overlay that may be open; a capital when it could open now.
    std::string allowed() {
        // A key press is sent because can_open is told only along with input. Each overlay must
        // hear it, as back() needs a non-empty list, so this may not be called while one of them
        // takes input or owns the pointer.
        std::string letters;
        instance.input().push(InputEvent::key_press(Key::F5));
        step();
        for (const auto& [overlay, letter] :
             {std::pair(&mouse, 'm'), std::pair(&chat, 'c'), std::pair(&drawing, 'd'),
              std::pair(&emotes, 'e'), std::pair(&quick, 'q')}) {
            // A capital wins over availability. With the mouse available but not openable and the
            // chat openable, the result is "mC"; an overlay that is neither leaves no letter at
            // all.
            if (overlay->heard.back())
                letters += char(std::toupper(letter));
            else if (overlay->is_available)
                letters += letter;
        }
        return letters;
    }
    bool takes_drags() { return part<Control>("Slot1").pointer() == Control::Pointer::STOP; }
};

TEST_F(GameUITest, WhatIsOpenDecidesWhatElseMayOpen) {
    EXPECT_EQ(allowed(), "MCDEQ");
    struct Case {
        const char* what;
        std::function<void(bool)> open;
        const char* allowed;
        bool wants_pointer;
    };
    const auto overlay = [](TestOverlay& opened) { return [&](bool is) { opened.open_changed.emit(is); }; };
    for (const Case& wanted : {
             Case{"pause", [&](bool is) { pause.open(is); }, "m", true},
             Case{"player menu", [&](bool is) { menu.open(is); }, "", true},
             Case{"shop", [&](bool is) { shop.open(is); }, "m", true},
             Case{"any other screen", [&](bool is) { other.open(is); }, "m", true},
             Case{"chat entry", [&](bool is) { chat.open(is); }, "mC", true},
             Case{"showcase", [&](bool is) { fishing_spot.showcase_changed.emit({.visible = is}); }, "mC",
                  false},
             Case{"virtual pointer", overlay(mouse), "MCD", false},
             Case{"emote ring", overlay(emotes), "mCDE", false},
             Case{"quick ring", overlay(quick), "mCDQ", false},
             Case{"title", [&](bool is) { ui.set_gameplay_ui_enabled(!is); }, "", false},
         }) {
        // Each case starts from and returns to the full "MCDEQ", so a case that leaves something
        // behind fails in its own trace and not in the next one.
        SCOPED_TRACE(wanted.what);
        wanted.open(true);
        EXPECT_EQ(allowed(), wanted.allowed);
        EXPECT_EQ(is_pointer_wanted, wanted.wants_pointer);
        // The passive pointer goes with the chat being able to open: on for "mC" or "MCD", off for
        // "m" or an empty result.
        EXPECT_EQ(is_pointer_shared, allowed().find('C') != std::string::npos);
        wanted.open(false);
        EXPECT_EQ(allowed(), "MCDEQ");
    }
    // A fight is no screen: the toolbar stays available but may not open, hence the small d, while
    // chat and both rings still may.
    fishing_spot.state = FishingSpot::FIGHTING;
    EXPECT_EQ(allowed(), "mCdEQ");
}

TEST_F(GameUITest, EscapeClosesAnyScreenTheOneInFrontFirst) {
    // With nothing open the key is not consumed, so the caller can still use it for something
    // else.
    EXPECT_FALSE(ui.consume_escape());
    shop.open(true);
    other.open(true);
    EXPECT_TRUE(ui.consume_escape());
    EXPECT_TRUE(shop.is_open() && !other.is_open());
    EXPECT_EQ(allowed(), "m");
    EXPECT_TRUE(ui.consume_escape());
    EXPECT_EQ(allowed(), "MCDEQ");
}

TEST_F(GameUITest, StickTurnsNoCameraWhileItChoosesInARing) {
    for (TestOverlay* ring : {&emotes, &quick}) {
        ring->open_changed.emit(true);
        EXPECT_FALSE(player.is_camera_input_enabled());
        ring->open_changed.emit(false);
        EXPECT_TRUE(player.is_camera_input_enabled());
    }
}

TEST_F(GameUITest, FirstOverlayThatWantsAnEventKeepsIt) {
    // Lists the overlays in the order in which they are asked, which is not the order of
    // allowed(). The x key moves the hotbar selection when it gets through, so an unchanged slot
    // means that the event was taken on the way.
    const auto heard = [&] {
        for (TestOverlay* overlay : {&mouse, &chat, &emotes, &drawing, &quick}) overlay->heard.clear();
        const int before = player.hotbar->get_selected_slot();
        press(key_of('x'));
        std::string all;
        for (TestOverlay* overlay : {&mouse, &chat, &emotes, &drawing, &quick})
            all += overlay->heard.empty() ? '-' : 'x';
        return all + (player.hotbar->get_selected_slot() == before ? " taken" : " free");
    };
    EXPECT_EQ(heard(), "xxxxx free");
    drawing.takes_input = true;
    EXPECT_EQ(heard(), "xxxx- taken");
    // The ring stops the round before it is asked itself, so it and those behind it show "-". The
    // toolbar would still take input but is not reached, and the key gets through to the hotbar.
    emotes.owns_pointer = true; // and its controls are still to see it
    EXPECT_EQ(heard(), "xx--- free");
}

TEST_F(GameUITest, HotbarStandsInPlayAndOnTheMenuPagesThatUseIt) {
    // Measured in the window, so that a move of any parent counts as well as one of the bar
    // itself.
    const auto corner = [&] { return part<Control>("BubbleField").window_transform() * Vec2(0); };
    const auto expect_at = [&](Vec2 place) { EXPECT_LT(glm::distance(corner(), place), 0.1f); };
    EXPECT_TRUE(hotbar.is_visible());
    expect_at({403, 652.8f});

    ui.inventory_hotbar_context_changed(true);
    menu.open(true);
    // The bar jumps 176 to the left and 90 up at once; only its opacity takes time, and drags wait
    // for the end of that fade.
    expect_at({227, 562.8f});
    EXPECT_FALSE(takes_drags());
    run(0.1);
    EXPECT_LT(hotbar.opacity(), 1);
    run(0.1);
    EXPECT_TRUE(takes_drags());

    ui.inventory_hotbar_context_changed(true); // from the cooler to the bag
    // Telling the same context twice must not start the fade again, or drags would drop out
    // between two pages that both use the bar.
    EXPECT_TRUE(takes_drags());
    ui.inventory_hotbar_context_changed(false); // to the logbook
    EXPECT_FALSE(takes_drags());
    run(0.15);
    EXPECT_FALSE(hotbar.is_visible());
    ui.inventory_hotbar_context_changed(true);
    run(0.15);
    EXPECT_TRUE(takes_drags());

    ui.menu_exit_started();
    // Drags end as soon as the exit starts, ahead of the menu's own closing, so nothing can be
    // picked up from a bar about to move.
    EXPECT_FALSE(takes_drags());
    run(0.05);
    menu.open(false);
    EXPECT_EQ(hotbar.opacity(), 1);
    EXPECT_TRUE(hotbar.is_visible());
    EXPECT_FALSE(takes_drags());
    expect_at({403, 652.8f});
    // Long enough for any fade begun in the menu to end; its end must not turn drags on during
    // play.
    run(0.5);
    EXPECT_FALSE(takes_drags());

    menu.open(true); // on the logbook
    // The context last told was true, yet the bar hides: leaving the menu has to drop it, and a
    // page must ask for the bar anew.
    EXPECT_FALSE(hotbar.is_visible());
    menu.open(false);
    for (TestMenu* screen : {&pause, &shop}) {
        screen->open(true);
        EXPECT_FALSE(hotbar.is_visible());
        screen->open(false);
        EXPECT_TRUE(hotbar.is_visible());
    }
    ui.set_gameplay_ui_enabled(false);
    EXPECT_FALSE(hotbar.is_visible());
}

} // namespace
