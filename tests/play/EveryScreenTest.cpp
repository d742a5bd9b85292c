/*
 * Opens the game's menus, rings and tools at many moments of play and checks that they show up
 * just when they may, go away again and leave the player free to walk, look and fish. Two tables
 * drive most of it: MOMENTS says how to get into and out of a moment, SCREENS how to open and
 * close a screen. Somebody joins one player's game, input and angler, and his shown() names what
 * lies over the game, so a single string tells the outcome. A round has to end where the next
 * begins, with him free on the bank of the pond.
 */
#include "engine/drawing/Camera.h"
#include "engine/interface/Dialog.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Interface.h"
#include "engine/interface/TextField.h"
#include "game/economy/ArtShopStock.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/menu/MenuPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/paint/SurfaceDrawingTool.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/rings/RadialMenu.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/shop/FishingShop.h"
#include "game/ui/VirtualMouse.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"

namespace {

constexpr Vec3 BANK{3.4f, 2.5f, 5.6f}, POND{9.7f, 1.7f, 1}, DEEP_SEA{0, 1, 60};
constexpr int RIGHT_TRIGGER = 5;

// Somebody on the bank of the pond who tries every key at every moment.
struct Somebody {
    // The order of the members matters: visitor and angler are made from games and index, and
    // player and spot are taken from the angler. The games have to outlive him.
    WholeGames& games;
    size_t index = 0;
    Visitor visitor{games, index};
    Angler angler{games, index};
    Player& player = angler.player;
    FishingSpot& spot = angler.spot;
    Input& input = games[index].instance.input();
    WaterRecoveryController& rescue = games[index].get<WaterRecoveryController>();

    Somebody(WholeGames& games, size_t index = 0) : games(games), index(index) {
        input.connect_controller({.id = 0, .is_layout_known = true}, std::vector<double>(6, 0.0));
        player.bag->add_item(ArtShopStock::ART_KIT_ITEM_ID);
        player.reel_speed = 5;
        games[index].get<CastingRules>().withdrawal_rate = 50;
        angler.charge = 0.3;
        angler.go_to(BANK, POND);
    }

    void hold(char key, bool is_held) {
        // What is pushed takes effect while the game runs, hence the short run after it.
        input.push(InputEvent::key_press(key_of(key), is_held));
        games.run(0.05);
    }
    void pull_trigger(double strength) {
        input.push(InputEvent::controller_move(0, RIGHT_TRIGGER, strength));
        games.run(0.05);
    }
    void fish_until(FishingSpot::FishingState state) {
        // Empties his catches, as he may land a fish in many rounds, but goes on with the count so
        // that a new catch doesn't take an old number.
        player.inventory->replace_all_catches({}, player.inventory->get_next_catch_sequence());
        // 99 keeps the fish away while he is meant to wait, and 0.01 brings them almost at once
        // when another state is wanted. It is set in game 0, the host's, even if he is a guest.
        games[0].get<CastingRules>().bite_wait_multiplier =
            state == FishingSpot::WAITING_FOR_BITE ? 99 : 0.01;
        // Looks before it acts, so he stops in the wanted state instead of acting himself past it.
        const auto has_come = [&] {
            if (spot.state == state) return true;
            angler.act();
            return false;
        };
        ASSERT_TRUE(games.run_until(has_come, 60)) << "stays in " << spot.state;
        // While he aims the button stays down, as letting go would cast.
        if (state != FishingSpot::AIMING_CAST) angler.hold(false);
    }

    // All that lies over the game now.
    std::string shown() const {
        // The names have to match those in SCREENS, since the tests compare the two. Several are
        // joined in the order below, as in "chat and paint tool", so one screen too many fails a
        // check as surely as one too few. Settings and the join page lie in the pause menu and are
        // named in its place.
        GameUI& ui = games[index].get<GameUI>();
        const auto& menu = ui.require<PlayerMenu>("PlayerMenu");
        const auto& pause = ui.require<PauseMenu>("PauseMenu");
        std::string all;
        const auto add = [&](bool is_shown, std::string_view name) {
            if (is_shown) all += (all.empty() ? "" : " and ") + std::string(name);
        };
        add(menu.is_visible(), PlayerMenu::SECTIONS[size_t(menu.current_section())].page);
        if (pause.is_visible()) {
            const bool has_settings = pause.require<SettingsPanel>("SettingsPanel").is_visible();
            const bool is_joining = pause.require<JoinGamePage>("JoinGamePage").is_visible();
            add(true, has_settings ? "settings" : is_joining ? "join page" : "pause menu");
        }
        add(ui.require<FishingShop>("FishingShop").is_visible(), "shop");
        add(ui.require<ChatUI>("ChatUI").is_open(), "chat");
        add(ui.require<RadialMenu>("EmoteRadialMenu").is_open(), "emote ring");
        add(ui.require<RadialMenu>("QuickRadialMenu").is_open(), "quick ring");
        add(games[index].get<SurfaceDrawingTool>().is_active(), "paint tool");
        add(ui.require<VirtualMouse>("VirtualMouse").is_active(), "virtual mouse");
        return all;
    }

    void expect_free() {
        EXPECT_EQ(shown(), "");
        const Control* focused = games[index].instance.interface().focused();
        // The message is put together only on failure, so the name isn't asked of a null pointer.
        EXPECT_FALSE(focused) << focused->name();
        EXPECT_TRUE(spot.can_open_player_menu());
        if (player.is_sitting()) visitor.press(Key::SPACE);
        const Vec3 here = player.position();
        angler.walk(0.2);
        EXPECT_GT(glm::distance(here, player.position()), 0.2f);
        // (640, 360) is the middle of a window of 1280 by 720. A drag of 200 to the side with the
        // right button has to turn the view there.
        const Vec3 view = player.get_gameplay_camera()->ray_direction({640, 360});
        input.push(InputEvent::mouse_press(MouseButton::RIGHT, {640, 300}));
        input.push(InputEvent::mouse_move({640, 300}, {200, 0}));
        input.push(InputEvent::mouse_press(MouseButton::RIGHT, {640, 300}, false));
        games.run(0.1);
        EXPECT_GT(glm::distance(view, player.get_gameplay_camera()->ray_direction({640, 360})), 0.1f);
        Log& log = games[index].instance.log();
        for (const Log::Line& line : log.lines()) EXPECT_NE(line.level, LogLevel::ERROR) << line.text;
        // Cleared so that an error counts against the round that caused it and not against later
        // ones.
        log.clear();
    }
};

// What he is doing when he wants to see something else.
struct Moment {
    const char* name;
    // end has to cope with a moment that is already over, since a screen such as the pause menu
    // may have ended the fishing. Hence the checks before a key is pressed.
    std::function<void(Somebody&)> begin, end;
};
void press_escape(Somebody& he) { he.visitor.press(Key::ESCAPE); }
void give_up(Somebody& he) {
    if (he.spot.state != FishingSpot::READY) press_escape(he);
}
Moment fishing(const char* name, FishingSpot::FishingState state) {
    return {name, [state](Somebody& he) { he.fish_until(state); }, give_up};
}
const Moment MOMENTS[] = {
    {"walking", [](Somebody& he) { he.hold('s', true); }, [](Somebody& he) { he.hold('s', false); }},
    {"sitting", [](Somebody& he) { he.player.toggle_sitting(); },
     [](Somebody& he) {
         if (he.player.is_sitting()) he.visitor.press(Key::SPACE);
     }},
    fishing("aiming", FishingSpot::AIMING_CAST),
    {"waiting for a bite", [](Somebody& he) { he.fish_until(FishingSpot::WAITING_FOR_BITE); },
     [](Somebody& he) {
         // He holds the button until the spot leaves this state. If a screen has ended the wait
         // already, the condition is true at once. The test lets go of the button afterwards.
         he.angler.hold(true);
         he.games.run_until([&] { return he.spot.state != FishingSpot::WAITING_FOR_BITE; });
     }},
    fishing("fighting", FishingSpot::FIGHTING),
    fishing("showing a fish", FishingSpot::SHOWING_CATCH),
    {"in the water",
     [](Somebody& he) {
         he.player.place_at({.position = DEEP_SEA});
         EXPECT_TRUE(he.games.run_until([&] { return he.rescue.is_recovery_active(); }));
     },
     [](Somebody& he) { EXPECT_TRUE(he.games.run_until([&] { return !he.rescue.is_recovery_active(); })); }},
    {"typing", [](Somebody& he) { he.visitor.press(key_of('t')); },
     [](Somebody& he) {
         if (!he.shown().empty()) press_escape(he);
     }},
};
// One bit for each entry of MOMENTS, in the same order, as the test asks for screen.moments >> i &
// 1. WAITING is 8 = 1 << 3, and "waiting for a bite" is entry 3. Whoever adds or moves a moment
// has to change both.
enum Moments : unsigned {
    WALKING = 1,
    SITTING = 2,
    AIMING = 4,
    WAITING = 8,
    FIGHTING = 16,
    SHOWING = 32,
    IN_WATER = 64,
    TYPING = 128,
    AT_EASE = WALKING | SITTING,
};

// At a moment outside its mask, trying to open a screen must change nothing. HELD_OPEN lasts as
// long as a key or trigger is held, so Escape isn't tried on it. ENDS_FISHING is excused from
// leaving the fishing as it was.
struct Screen {
    const char* name;
    unsigned moments; // when it may be opened
    std::function<void(Somebody&)> open;
    std::function<void(Somebody&)> close = press_escape;           // its own way
    enum Manner { PLAIN, HELD_OPEN, ENDS_FISHING } manner = PLAIN; // the last as Escape does
};
std::function<void(Somebody&)> key(Key key) {
    return [key](Somebody& he) { he.visitor.press(key); };
}
std::function<void(Somebody&)> hold(char key, bool is_held) {
    return [=](Somebody& he) { he.hold(key, is_held); };
}
// By the key of a menu, and then with the mouse.
std::function<void(Somebody&)> click(Key key, const char* menu, const char* button) {
    return [=](Somebody& he) {
        he.visitor.press(key);
        // At a moment that doesn't let the menu open there is nothing to click, and the try ends
        // with the key alone.
        if (!he.games[he.index].get<GameUI>().require<Control>(menu).is_visible()) return;
        he.games.run(2.5);
        he.visitor.click(button);
    };
}
Screen page(size_t section) {
    // Sections of the inventory share one bubble, so they may need two clicks, first on
    // InventoryTab and then on their own tab. For the others bubble is the same pointer as tab,
    // and the second click falls away.
    const auto [name, tab] = PlayerMenu::SECTIONS[section];
    const char* bubble =
        PlayerMenu::is_inventory_section(PlayerMenu::Section(section)) ? "InventoryTab" : tab;
    return {name, AT_EASE | WAITING,
            [=](Somebody& he) {
                click(Key::TAB, "PlayerMenu", bubble)(he);
                he.games.run(0.5);
                if (tab != bubble && he.shown().ends_with("Page")) he.visitor.click(tab);
            },
            key(Key::TAB)};
}
const Screen OTHERS[] = {
    {"pause menu", AT_EASE | WAITING, key(Key::F10), key(Key::F10), Screen::ENDS_FISHING},
    {"settings", AT_EASE | WAITING, click(Key::F10, "PauseMenu", "SettingsButton"), key(Key::F10),
     Screen::ENDS_FISHING},
    {"join page", AT_EASE | WAITING, click(Key::F10, "PauseMenu", "JoinGameButton"), key(Key::F10),
     Screen::ENDS_FISHING},
    {"shop", AT_EASE,
     [](Somebody& he) {
         // Over the title or during a rescue he isn't led anywhere and just presses the key, which
         // must then open nothing.
         if (he.visitor.is_playing() && !he.rescue.is_recovery_active())
             he.games.lead_to_shop(he.player.get_network_peer_id());
         he.games.run(0.3);
         he.visitor.press(key_of('e'));
     }},
    {"chat", AT_EASE | AIMING | WAITING | FIGHTING | SHOWING | IN_WATER | TYPING, key(Key::ENTER)},
    {"emote ring", AT_EASE | AIMING | WAITING | FIGHTING | IN_WATER, hold('g', true), hold('g', false),
     Screen::HELD_OPEN},
    {"quick ring", AT_EASE | AIMING | WAITING | FIGHTING | IN_WATER, hold('q', true),
     [](Somebody& he) {
         he.hold('q', false); // which opens the cooler
         if (he.shown() != "") he.visitor.press(Key::TAB);
     },
     Screen::HELD_OPEN},
    {"paint tool", AT_EASE, key(key_of('p')), key(key_of('p'))},
    {"virtual mouse", AT_EASE | WAITING, [](Somebody& he) { he.pull_trigger(1); },
     [](Somebody& he) { he.pull_trigger(0); }, Screen::HELD_OPEN},
};

// Filled at start-up in the order of the file, so it has to stand below OTHERS, whose entries it
// copies.
const std::vector<Screen> SCREENS = [] {
    std::vector<Screen> all;
    for (size_t section = 0; section < PlayerMenu::SECTIONS.size(); ++section) all.push_back(page(section));
    all.insert(all.end(), std::begin(OTHERS), std::end(OTHERS));
    return all;
}();

// Half of the time by Escape.
void close(Somebody& he, const Screen& screen, bool by_escape) {
    // Up to six tries, as one press may close just one of several layers. Each try waits up to a
    // second for the rest to go. With nothing shown it does nothing.
    for (int presses = 0; presses < 6 && !he.shown().empty(); ++presses) {
        if (by_escape && screen.manner != Screen::HELD_OPEN)
            press_escape(he);
        else
            screen.close(he);
        he.games.run_until([&] { return he.shown().empty(); }, 1);
    }
}

// Also one that only just came into the scene.
TEST(EveryScreen, HoldsItsPlayerUntilEscape) {
    WholeGames games;
    Visitor visitor{games};
    const Player& player = games[0].player;
    games[0].get<GameUI>().for_each<GameScreen>([&](GameScreen& screen) {
        screen.open_menu();
        visitor.wait();
        EXPECT_TRUE(screen.is_open()) << screen.name();
        EXPECT_FALSE(player.is_movement_enabled()) << screen.name() << " lacks its setup_game()";
        visitor.press(Key::ESCAPE);
        visitor.wait();
        EXPECT_FALSE(screen.is_open()) << screen.name();
        EXPECT_TRUE(player.is_movement_enabled()) << screen.name();
    });
}

TEST(EveryScreen, OpensAndClosesAtEveryMomentAndLeavesItsPlayerFree) {
    WholeGames games;
    Somebody he(games);
    for (size_t i = 0; i < std::size(MOMENTS); ++i)
        for (const Screen& screen : SCREENS) {
            const Moment& moment = MOMENTS[i];
            SCOPED_TRACE(format("%s, %s", screen.name, moment.name));
            moment.begin(he);
            // Both are taken in the middle of the moment. A screen that may not open has to leave
            // them untouched, and one that opens has to give the fishing back as it was, unless it
            // ENDS_FISHING.
            const std::string before = he.shown();
            const auto state = he.spot.state;
            screen.open(he);
            games.run(0.6);
            // The shop has AT_EASE = 3. For sitting, entry 1, 3 >> 1 & 1 is 1 and it opens. For
            // aiming, entry 2, 3 >> 2 & 1 is 0 and nothing may change.
            const bool opens = screen.moments >> i & 1;
            EXPECT_EQ(he.shown(), opens ? screen.name : before);
            if (opens) close(he, screen, i % 2 == 1);
            EXPECT_EQ(he.shown(), opens ? "" : before);
            EXPECT_TRUE(he.spot.state == state || screen.manner == Screen::ENDS_FISHING) << he.spot.state;
            moment.end(he);
            // A screen that didn't open wasn't closed either, so its key or trigger may still be
            // down, which would spoil the next round.
            he.angler.hold(false);
            he.input.release_all(); // also keys that were in vain
            he.pull_trigger(0);
            EXPECT_TRUE(games.run_until([&] { return he.spot.state == FishingSpot::READY; }))
                << he.spot.state;
            games.run(0.5);
            he.expect_free();
            he.angler.go_to(BANK, POND);
        }
}

TEST(EveryScreen, GoesWithTheGameWhenTheServerIsLost) {
    WholeGames games(2);
    games.meet();
    Somebody guest(games, 1);
    for (const Screen& screen : SCREENS) {
        SCOPED_TRACE(screen.name);
        screen.open(guest);
        games.run(0.3);
        EXPECT_EQ(guest.shown(), screen.name);
        // The host goes while the guest's screen is open, and it has to vanish with the game
        // instead of staying over the title.
        games[0].session.disconnect_session();
        EXPECT_TRUE(games.run_until([&] { return !guest.visitor.is_playing(); }, 15));
        EXPECT_EQ(guest.shown(), "");
        guest.input.release_all();
        guest.pull_trigger(0);
        screen.open(guest); // in vain, over the title
        games.run(0.3);
        EXPECT_EQ(guest.shown(), "");
        guest.input.release_all();
        guest.pull_trigger(0);

        // The guest plays on without the host and must be free there too. Then the host opens on
        // his first port again and they meet, so the next screen starts from a joined game.
        guest.visitor.flow().continue_game();
        games.run(0.5);
        guest.expect_free();
        ASSERT_TRUE(games[0].session.start_private_host(games[0].session.first_host_port, 100));
        games.meet();
        guest.angler.go_to(BANK, POND);
    }
}

// In its middle and near its corners. What is scrolled away isn't meant.
void expect_all_within_reach(const WholeGame& game) {
    game.get<GameUI>().for_each<Control>([&](Control& control) {
        const auto* button = dynamic_cast<const Button*>(&control);
        const bool is_used = button ? !button->is_disabled() : control.can_focus();
        if (!is_used || !control.is_visible_in_tree() || control.pointer() == Control::Pointer::IGNORE)
            return;
        // In a control of 100 by 40 these are (50, 20), (30, 12), (70, 28), (30, 28) and (70, 12).
        for (const Vec2 part : {Vec2(0.5f), Vec2(0.3f), Vec2(0.7f), Vec2(0.3f, 0.7f), Vec2(0.7f, 0.3f)}) {
            const Vec2 place = control.size() * part, point = control.window_transform() * place;
            bool is_meant = control.has_point(place);
            // Goes from the control up through what holds it. A point counts only if each of them
            // is usable and none that clips cuts it off.
            for (const Control* around = &control; around; around = control_above(*around))
                is_meant &= around->is_usable() && (!around->clips() || on_window(*around).contains(point));
            const Control* met = game.instance.interface().control_at(point);
            EXPECT_TRUE(!is_meant || (met && met->is_inside(control)))
                << control.name() << " lies under " << (met ? met->name() : "nothing");
        }
    });
}

// Whatever has been pressed before. As a guest who wants a taken name, which leads to more to press.
TEST(EveryScreen, LetsThePointerReachAllThatIsSeen) {
    WholeGames games(2);
    games.meet();
    Somebody guest(games, 1);
    Interface& interface = games[1].instance.interface();
    games[1].get<NetworkChatService>().broadcast_system_message("It rains.");
    auto& settings = games[1].get<PlayerSettingsManager>();
    PlayerSettings wish = settings.current_settings();
    wish.chat_dock_right = true; // where it's crowded
    settings.apply_settings(wish);

    // Bubbles take their time.
    const auto wait = [&](const Screen& screen) {
        games.run(screen.manner == Screen::ENDS_FISHING ? 3 : 0.5);
    };
    const auto open = [&](const Screen& screen) {
        games[1].get<GameUI>().close_screens(); // and asks nothing
        close(guest, screen, true);
        screen.open(guest);
        wait(screen);
        EXPECT_EQ(guest.shown(), screen.name);
        auto& name = guest.visitor.part<TextField>("DisplayName");
        if (!name.is_visible_in_tree()) return;
        // Peer 1 is the host, so this name is taken. The signal is sent by hand, as typing would
        // send it.
        name.set_text(games[0].session.get_peer_record(1)->display_name);
        name.text_changed.emit();
        games.run(1);
    };
    // An open question covers the rest, so the reach of what lies below isn't checked meanwhile.
    const auto is_asked = [&] {
        return std::ranges::any_of(interface.layers(), [](const ControlLayer* layer) {
            return layer->is_visible() && dynamic_cast<const Dialog*>(layer);
        });
    };
    // They count as pressed from the start, so they are left alone. Quitting, for one, would end
    // the game under test.
    std::set<std::string> pressed{"QuitButton quit", "ConfirmButton ", "OpenDataFolder open folder",
                                  "ApplySettingsButton apply"};
    // Finds the first button whose middle the pointer reaches and whose name and first line of
    // text are new. It is pressed only after the walk, as a press may change the tree that is
    // being walked. An empty answer ends the loop below.
    const auto press_another = [&] {
        Button* next = nullptr;
        std::string words;
        games[1].get<GameUI>().for_each<Button>([&](Button& button) {
            const Control* met = interface.control_at(on_window(button).center());
            if (next || !met || !met->is_inside(button) || button.is_disabled() ||
                dynamic_cast<DropDown*>(&button))
                return;
            words = button.name() + " " + button.text().substr(0, button.text().find('\n'));
            if (pressed.insert(words).second) next = &button;
        });
        if (next) next->press();
        return next ? words : "";
    };
    for (const Screen& screen : SCREENS) {
        if (screen.manner == Screen::HELD_OPEN) continue; // nobody presses there
        open(screen);
        // The first go, "opening", checks the screen before anything is pressed. The set is shared
        // by the screens, so a button seen on two of them with the same words is pressed once.
        for (std::string last = "opening"; !last.empty(); last = press_another()) {
            SCOPED_TRACE(format("%s, after %s", screen.name, last));
            wait(screen);
            for (const Vec2 window : {Vec2(800, 600), Vec2(1280, 720)}) {
                interface.set_window_size(window);
                games.run(0.05);
                if (!is_asked()) expect_all_within_reach(games[1]);
            }
            // A question gets Escape for an answer, at most four times. If a press has led away
            // from the screen, it is opened anew for the next button.
            for (int i = 0; i < 4 && is_asked(); ++i) guest.visitor.press(Key::ESCAPE);
            if (guest.shown() != screen.name) open(screen);
        }
    }
}

// Else Space would press it again instead of jumping.
TEST(EveryScreen, NothingBesideTheGameKeepsTheFocusAfterAClick) {
    WholeGames games;
    Somebody he(games);
    const Interface& interface = games[0].instance.interface();
    he.visitor.press(key_of('p'));
    // Gathered before the presses, and only those whose middle isn't covered, so that each press
    // below lands on the control it is meant for.
    std::vector<Control*> focusable;
    games[0].get<GameUI>().for_each<Control>([&](Control& control) {
        const Vec2 middle = control.window_transform() * (control.size() * 0.5f);
        if (control.may_take_focus() && interface.control_at(middle) == &control)
            focusable.push_back(&control);
    });
    EXPECT_GT(focusable.size(), 2u);
    for (const Control* control : focusable) {
        const Vec2 middle = control->window_transform() * (control->size() * 0.5f), beside(640, 300);
        // Pressed on the control but released beside it, so that it gets the press without a full
        // click and the paint tool stays as it is.
        he.input.push(InputEvent::mouse_press(MouseButton::LEFT, middle));
        he.input.push(InputEvent::mouse_move(beside, beside - middle));
        he.input.push(InputEvent::mouse_press(MouseButton::LEFT, beside, false));
        games.run(0.05);
        EXPECT_FALSE(interface.focused()) << control->name();
    }
    // Here the focus does stay after a full click, and Escape has to take it back.
    he.visitor.click("BrushOption");
    EXPECT_TRUE(interface.focused());
    he.visitor.press(Key::ESCAPE);
    EXPECT_FALSE(interface.focused());
}

} // namespace
