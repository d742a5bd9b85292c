/*
 * Plays the painting tool and its toolbar as a person would: mouse, key and controller events are
 * pushed in, a few frames run, and the tests read back what happened. Three views of the outcome
 * are compared: the tool's status words, the pixels on the player's own screen, and the cells
 * counted by the service of each instance. The tests start from a game seen from above, mostly lay
 * a grid first, then paint, and let time pass before they look at anything that must cross the
 * network. The later tests join two or three instances and spoil or cut the line between them.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/input/Input.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/drawing/GroundCover.h"
#include "game/fishing/FishingSpot.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/player/Player.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/Dialogs.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/paint/SurfaceDrawingToolbar.h"
#include "tests/main/Visitor.h"
#include "tests/network/drawing/DrawingGames.h"

namespace {

// Somebody who paints with mouse and keyboard.
struct Painter : DrawingGames {
    // With one instance there is nobody to join, so meet() runs only from two upwards. The view is
    // tilted last, since that already sends events through the tool and needs the game running.
    explicit Painter(size_t game = 0, int count = 1) : DrawingGames(count), own(game) {
        if (count > 1) meet();
        // Empty words are dropped, so status holds the last message that said something, even
        // after the tool has cleared it. A message from an earlier step therefore stays until
        // another replaces it.
        tool.hud_state_changed.connect([this](const SurfaceDrawingTool::HudState& state) {
            if (!state.status.empty()) status = state.status;
        });
        look_down();
    }

    // Drags 150 down with the right button held and lets go again, so that the ground comes into
    // view. The mask in the move tells which buttons are down during it; the half second lets the
    // camera settle.
    void look_down() {
        push(InputEvent::mouse_press(MouseButton::RIGHT, {600, 300}));
        push(InputEvent::mouse_move({600, 300}, {0, 150}, 1 << int(MouseButton::RIGHT)));
        push(InputEvent::mouse_press(MouseButton::RIGHT, {600, 300}, false));
        run(0.5);
    }
    void push(InputEvent event) {
        // Only the first instance gets its events through the whole input path. A guest's go
        // straight to the tool and reach no other control, which is why tests that play a guest
        // choose sizes by calling the tool and not by clicking on the toolbar.
        if (own == 0) return (*this)[own].instance.input().push(std::move(event));
        // A guest of these games was never asked whether he trusts the host, and the question stays in the
        // way of his keys.
        tool.handle_input(event, true);
    }
    // Down, up and one frame. Ctrl is set on the press alone.
    void press(Key key, bool with_ctrl = false) {
        InputEvent event = InputEvent::key_press(key);
        event.ctrl = with_ctrl;
        push(event);
        push(InputEvent::key_press(key, false));
        step();
    }
    void press(char key, bool with_ctrl = false) { press(key_of(key), with_ctrl); }
    void mouse(Vec2 place, bool is_pressed, MouseButton button = MouseButton::LEFT) {
        push(InputEvent::mouse_press(button, place, is_pressed));
        step();
    }
    void click(Vec2 place) { mouse(place, true), mouse(place, false); }
    void click(const char* control) {
        // Takes the control's rectangle through its transform to the window, so the click lands in
        // its middle wherever the toolbar is docked.
        const auto& button = toolbar.require<Control>(control);
        click(button.window_transform().around(button.rect()).center());
    }
    // Where a cell is seen; the ground is not as flat as the grid.
    Vec2 cell(int x, int y) {
        // A ray runs along the grid's normal from 0.45 above the flat cell to 0.45 beneath it, and
        // the point it hits is projected to the window. Where it hits nothing the flat position
        // has to do.
        const SurfaceGrid& grid = canvas(own).grid();
        const Vec3 flat = grid.get_cell_world_position({x, y}), up = grid.normal * 0.45f;
        const auto ground = (*this)[own].instance.physics().ray(flat + up, flat - up);
        return (*this)[own].player.get_gameplay_camera()->project(ground ? ground->point : flat);
    }
    // Beside the animal.
    void lay_grid() {
        // The first key takes the tool out in placement mode, the click asks for a grid, and the
        // last key changes to the marker. A guest's grid comes by way of the host, hence the wait.
        // Sizes must be set before this call, as the new grid takes them from the tool.
        press('p');
        click({830, 480});
        ASSERT_TRUE(run_until([&] { return service(own).get_canvas_count() == 1; }));
        press('r');
    }
    bool is_shown() { return toolbar.is_visible_in_tree(); }
    // What this player sees, which may run ahead of the cells his service counts. The fourth
    // channel of a pixel tells whether the cell shows paint.
    const Picture& pixels() { return *canvas(own).require<GroundCover>("Pixels").material()->picture; }

    // The order matters: the two references below are looked up in the instance that own names, so
    // own has to be initialized first.
    size_t own;
    SurfaceDrawingTool& tool = (*this)[own].get<SurfaceDrawingTool>();
    SurfaceDrawingToolbar& toolbar = (*this)[own].get<GameUI>().require<SurfaceDrawingToolbar>();
    std::string status;
};

// Goes through what keeps the tool away or puts it away: no art kit, fishing, a lost kit, the key
// itself, an open menu and a closed session.
TEST(SurfaceDrawingTool, IsOutOnlyWhileNothingIsInItsWay) {
    Painter game;
    Player& player = game[0].player;
    const Label& word = game[0].get<GameUI>().require<Control>("FishingPanel").require<Label>("StatusLabel");
    player.bag->remove_item("art_kit");
    game.press('p');
    EXPECT_FALSE(game.is_shown());
    EXPECT_EQ(word.text(), "to paint you need an art kit from the shop.");
    player.bag->add_item("art_kit");
    auto& spot = game[0].get<FishingSpot>();
    spot.state = FishingSpot::WAITING_FOR_BITE;
    // The key and the direct call must be refused alike, with the same words.
    for (const bool by_key : {true, false}) {
        by_key ? game.press('p') : game.tool.toggle();
        EXPECT_FALSE(game.is_shown());
        EXPECT_EQ(word.text(), "you can't paint while you fish.");
        spot.status_changed.emit("");
    }
    spot.state = FishingSpot::READY;
    game.press('p');
    EXPECT_TRUE(game.is_shown());
    EXPECT_TRUE(game.tool.is_placement_mode());
    // Losing the kit puts the tool away without any key, and getting it back doesn't take it out
    // again. That shows in the next press, which opens the toolbar; had it come back by itself,
    // the press would have closed it.
    player.bag->remove_item("art_kit");
    EXPECT_FALSE(game.is_shown());
    player.bag->add_item("art_kit");

    game.press('p');
    EXPECT_EQ(game.toolbar.require<Label>("Status").text(), "click to place a shared grid");
    game.press('p');
    EXPECT_FALSE(game.is_shown());

    game.press('p');
    // An open menu hides the tool and also swallows the key. Closing the menu leaves the tool away
    // until the key is pressed once more.
    game[0].get<GameUI>().require<GameScreen>("PauseMenu").open_menu();
    EXPECT_FALSE(game.is_shown());
    game.press('p');
    EXPECT_FALSE(game.is_shown());
    game[0].get<GameUI>().require<GameScreen>("PauseMenu").close_menu();

    // One step back at a time.
    game.press('p');
    game.click("HideGuideButton");
    EXPECT_EQ(game.tool.get_armed_guide_action(), SurfaceDrawingTool::HIDE);
    // Each name is what should be left after one more press. The first Escape drops only the armed
    // action, the second leaves placement mode for the marker, the third puts the tool away.
    for (const char* left : {"place grid", "marker", "nothing"}) {
        game.press(Key::ESCAPE);
        EXPECT_EQ(game.tool.get_armed_guide_action(), SurfaceDrawingTool::NONE);
        EXPECT_EQ(!game.tool.is_active()          ? "nothing"
                  : game.tool.is_placement_mode() ? "place grid"
                                                  : "marker",
                  std::string(left));
    }
    game.press('p');
    game[0].session.disconnect_session();
    EXPECT_FALSE(game.is_shown());
}

// The tool stays in placement mode through the first half, so a click that slipped past a dialog,
// the chat or the ring would lay a grid. The count of 0 further down proves that none did.
TEST(SurfaceDrawingTool, LeavesWhatLiesOverItToThePointer) {
    Painter game;
    game.press('p');
    // The Ref empties when the dialog goes, so a false notice means that the click reached its
    // button.
    const Ref<Dialog> notice = &Dialogs::open(game[0].main, {.text = "Rain is coming."});
    game.run(0.1);
    const Button& answer = notice->confirm_button();
    game.click(answer.window_transform().around(answer.rect()).center());
    EXPECT_FALSE(notice);

    // The chat at the side, a ring, and the bait.
    const Visitor visitor{game};
    game[0].get<NetworkChatService>().broadcast_system_message("It rains.");
    visitor.click("ChatCollapseButton");
    EXPECT_TRUE(visitor.part<ChatUI>("ChatUI").is_collapsed());
    // Only the press is sent, without a release, so that the ring stays up for the click on one of
    // its entries.
    game.push(InputEvent::key_press(key_of('g')));
    visitor.click("Sit");
    EXPECT_TRUE(game[0].player.is_sitting());
    EXPECT_TRUE(game.tool.is_active());
    EXPECT_EQ(game.service().get_canvas_count(), 0);

    // A stroke that began beside the bait goes on beneath it.
    const Vec2 bait = on_window(visitor.part<Control>("ActiveBaitButton")).center(),
               beside = bait - Vec2(60, 0);
    game.click(beside);
    game.press('r');
    game.mouse(beside, true);
    // The delta is zero in the moves of these strokes: the tool goes by the place of the pointer,
    // not by how far it has moved.
    game.push(InputEvent::mouse_move(bait, {0, 0}));
    game.mouse(bait, false);
    game.run(0.5);
    EXPECT_GT(game.service().get_painted_cell_count(), 1);
    // With no stroke under way the same button takes the click again.
    visitor.click("ActiveBaitButton");
    EXPECT_TRUE(visitor.part<GameScreen>("PlayerMenu").is_open());
}

// The cell under the pointer is the one that fills, and a quick hand leaves no gaps.
TEST(SurfaceDrawingTool, PaintsWhereThePointerGoes) {
    Painter game;
    game.lay_grid();
    // The number of the color in the cell, where 0 is a cell without paint.
    const auto color = [&](int x, int y) { return int(game.canvas().cell({x, y}).color); };
    // Six single cells along a diagonal, from (0, 15) over (3, 12) to (15, 0). None of them lies
    // in row 2, which the stroke below fills, so the two can be counted apart.
    for (int at = 0; at < 16; at += 3) {
        game.click(game.cell(at, 15 - at));
        game.run(0.1);
        EXPECT_EQ(color(at, 15 - at), 1) << at;
    }
    game.press('e');
    game.mouse(game.cell(1, 2), true);
    // One move carries the pointer over 13 cells at once; those between must be filled in by the
    // tool.
    game.push(InputEvent::mouse_move(game.cell(14, 2), {0, 0}));
    game.step();
    game.mouse(game.cell(14, 2), false);
    game.run(0.5);
    for (int x = 1; x < 15; ++x) EXPECT_EQ(color(x, 2), 2) << x;

    // Takes back the 14 cells of the row and leaves the 6 clicked before. The second undo finds
    // nothing although those clicks painted too, so undo doesn't reach further back than the last
    // stroke.
    game.press('z', true);
    EXPECT_EQ(game.status, "last stroke undone");
    EXPECT_EQ(game.service().get_painted_cell_count(), 6);
    game.press('z', true);
    EXPECT_EQ(game.status, "nothing to undo");

    // Away from the grid a stroke ends, and begins again only with the next press.
    game.mouse(game.cell(8, 8), true);
    // Cell 40 lies far outside a grid of 16. The way there fills row 8 from 8 to 15, and coming
    // back to (8, 12) with the button still down paints nothing.
    for (const Vec2 place : {game.cell(40, 8), game.cell(8, 12)}) {
        game.push(InputEvent::mouse_move(place, {0, 0}));
        game.step();
    }
    game.run(0.5);
    for (int x = 8; x < 16; ++x) EXPECT_EQ(color(x, 8), 2) << x;
    EXPECT_EQ(color(8, 12), 0);

    game.click(game.cell(40, 8));
    EXPECT_EQ(game.status, "click a grid to paint it");

    // Whoever heard a press hears its release too, wherever that is.
    const auto& undo = game.toolbar.require<Button>("UndoButton");
    const Vec2 on_toolbar = undo.window_transform().around(undo.rect()).center();
    // Ends the stroke above first. Then one press begins on the grid and is released on the
    // toolbar, and another the other way round. If either release went to whatever lies under the
    // pointer, the tool would paint on to (12, 1) or the button would stay held.
    game.mouse(game.cell(4, 4), false);
    game.mouse(game.cell(4, 4), true);
    game.mouse(on_toolbar, false);
    game.push(InputEvent::mouse_move(game.cell(12, 1), {0, 0}));
    game.run(0.5);
    EXPECT_EQ(color(4, 4), 2);
    EXPECT_EQ(color(12, 1), 0);
    game.mouse(on_toolbar, true);
    EXPECT_TRUE(undo.is_held());
    game.mouse(game.cell(4, 4), false);
    EXPECT_FALSE(undo.is_held());
}

// Past a lamp, whose post the grid doesn't cover.
TEST(SurfaceDrawingTool, AStrokeGoesOnAcrossWhatStandsOnTheGrid) {
    Painter game;
    Player& player = game[0].player;
    const Vec3 foot(2, 2, 14.4f); // of a lamp
    player.place_at({.position = foot + Vec3(0, 0.5f, 3)});
    game.run(1);
    // A place beside the lamp's foot, slightly above the ground, as seen in the window.
    const auto at = [&](float east) {
        return player.get_gameplay_camera()->project(foot + Vec3(east, 0.1f, 0));
    };
    game.tool.set_grid_size(32);
    game.press('p');
    game.click(at(0.5f));
    ASSERT_EQ(game.service().get_canvas_count(), 1);
    game.press('r');
    game.mouse(at(-0.4f), true);
    // About 65 small steps from one side of the post to the other, each with its own frame, so
    // that the pointer really rests on the post for some of them.
    for (float east = -0.4f; east < 0.9f; east += 0.02f) {
        game.push(InputEvent::mouse_move(at(east), {0, 0}));
        game.step();
    }
    game.run(0.2);
    // A lower bound, because how many cells the post hides depends on the view.
    EXPECT_GE(game.service().get_painted_cell_count(), 14);
}

// Whoever takes the art kit out by a double click hasn't chosen a place yet.
TEST(SurfaceDrawingTool, ASecondClickPlacesNoGrid) {
    Painter game;
    game.press('p');
    // The same place where a plain click lays a grid in other tests; only the double click flag
    // differs.
    InputEvent second = InputEvent::mouse_press(MouseButton::LEFT, {830, 480});
    second.is_double_click = true;
    game.push(second);
    game.mouse({830, 480}, false);
    EXPECT_EQ(game.service().get_canvas_count(), 0);
}

TEST(SurfaceDrawingTool, WaterIsNoSurface) {
    Painter game;
    Player& player = game[0].player;
    const Vec3 sea(23, 0, 9); // beside the jetty
    player.place_at({.position = {23, 1, 5}, .rotation = yaw_rotation(float(PI))});
    game.run(0.5);
    game.press('p');
    // A point behind the camera has no sensible place in the window, so the click would prove
    // nothing.
    ASSERT_FALSE(player.get_gameplay_camera()->is_behind(sea));
    game.click(player.get_gameplay_camera()->project(sea));
    EXPECT_EQ(game.status, "aim at a solid surface before placing a grid");
    EXPECT_EQ(game.service().get_canvas_count(), 0);
}

// At the edge of the jetty a cell may be more air than board.
TEST(SurfaceDrawingTool, SaysWhyACellTakesNoPaint) {
    Painter game;
    Player& player = game[0].player;
    player.place_at({.position = {23, 1, 5}, .rotation = yaw_rotation(float(PI))});
    game.run(0.5);
    const auto seen = [&](Vec3 place) { return player.get_gameplay_camera()->project(place); };
    game.press('p');
    // Feels its way from the water towards the player, a tenth at a time, until a click finds
    // board. The first grid laid this way lies close to the edge, where the next part needs it.
    // The lower bound ends the search if no click succeeds.
    for (float south = 9; game.service().get_canvas_count() == 0 && south > 4; south -= 0.1f)
        game.click(seen({23, 0.5f, south}));
    ASSERT_EQ(game.service().get_canvas_count(), 1);
    game.press('r');

    const SurfaceGrid& grid = game.canvas().grid();
    const DrawableSurfaces& surfaces = game.drawings().surfaces();
    // Looks row by row for a cell whose center has nothing solid beneath it while one of its
    // corners has. Clicking on that corner hits the ground and still means a cell that takes no
    // paint. The search ends once the tool has said so.
    for (int i = 0; i < grid.size * grid.size && game.status.find("no solid") == std::string::npos; ++i) {
        const Vec2i cell(i % grid.size, i / grid.size);
        if (surfaces.find(grid, grid.get_cell_world_position(cell))) continue;
        // Corners lie a tenth inside the cell, so that the click can't fall to a neighbor: cell
        // (3, 5) is tried at (3.1, 5.1), (3.9, 5.1), (3.1, 5.9) and (3.9, 5.9).
        for (const Vec2 corner : {Vec2(0.1f), Vec2(0.9f, 0.1f), Vec2(0.1f, 0.9f), Vec2(0.9f)})
            if (const auto ground = surfaces.find(grid, grid.from_cells(Vec2(cell) + corner)))
                game.click(seen(ground->point));
    }
    EXPECT_EQ(game.status, "no solid surface under this cell • paint beside it");
}

TEST(SurfaceDrawingTool, PaintsWithAControllerToo) {
    Painter game;
    // Axes and buttons by their number in the controller's known layout.
    constexpr int POINTER_TRIGGER = 5, STICK_ACROSS = 2, RIGHT_BUMPER = 10, CROSS_UP = 11, A = 0;
    const Vec2 middle(640, 360); // where the controller's pointer begins
    game[0].instance.input().connect_controller({.id = 0, .name = "Pad", .is_layout_known = true});
    game.press('p');
    game.click(middle);
    game.press('r');

    // Starts from 2, so that one step up in the opened list and a confirmation must end at 1.
    // Every button is also released, each with a frame of its own.
    game.tool.set_brush_size(2);
    game.click("BrushOption");
    for (const int button : {CROSS_UP, A})
        for (const bool is_pressed : {true, false}) {
            game.push(InputEvent::controller_press(0, button, is_pressed));
            game.step();
        }
    EXPECT_EQ(game.tool.get_brush_size(), 1);

    // The trigger stays pulled from here on. The bumper then holds the stroke while the stick
    // pushes the pointer to the right for a tenth of a second.
    game.push(InputEvent::controller_move(0, POINTER_TRIGGER, 1));
    game.step();
    game.push(InputEvent::controller_press(0, RIGHT_BUMPER));
    game.push(InputEvent::controller_move(0, STICK_ACROSS, 1));
    game.run(0.1);
    game.push(InputEvent::controller_press(0, RIGHT_BUMPER, false));
    game.run(0.5);
    EXPECT_GT(game.service().get_painted_cell_count(), 5);
}

// A guest sees his own paint before the host has heard of it.
TEST(SurfaceDrawingTool, PaintIsSeenAtOnceAndTakenBackWhenRefused) {
    Painter game(1, 2);
    game.lay_grid();
    ASSERT_EQ(game.service(1).get_canvas_count(), 1);
    const Picture& pixels = game.pixels();
    // The line turns bad only after the grid is there, so the delay concerns the paint alone.
    game.set_line({.loss = 0.05, .delay = 0.15});
    game.click(game.cell(4, 4));
    // Two frames after the press the pixel is opaque, while the guest's service, which waits for
    // the host, still counts nothing.
    EXPECT_EQ(pixels.at(4, 4)[3], 255);
    EXPECT_EQ(game.service(1).get_painted_cell_count(), 0);
    EXPECT_TRUE(game.run_until([&] { return game.service(1).get_painted_cell_count() == 1; }));
    EXPECT_EQ(game.seen_by(0), game.seen_by(1));

    // The host finishes the grid, and the news is still on its way when the guest clicks. His cell
    // shows at once, is refused on arrival and must be blank again within the second.
    game.service(0).request_guide_visibility(game.canvas(0).canvas_id(), false, true);
    game.click(game.cell(6, 6)); // he hasn't heard that it is finished
    EXPECT_EQ(pixels.at(6, 6)[3], 255);
    game.run(1);
    EXPECT_EQ(pixels.at(6, 6)[3], 0);
}

// However quickly somebody scribbles, on a host or over a bad line: nothing that he has painted goes blank
// again, and the others see it grow all the time.
TEST(SurfaceDrawingTool, AQuickHandLosesNothing) {
    // Played once by the host and once by a guest. The third instance only watches.
    for (const size_t own : {0, 1}) {
        Painter game(own, 3);
        game.set_line({.loss = 0.05, .delay = 0.04});
        game.tool.set_grid_size(64);
        game.tool.set_brush_size(4);
        game.lay_grid();
        const Picture& pixels = game.pixels();
        const auto& seen_by_other = game.drawings(2);
        game.mouse(game.cell(6, 12), true);
        int painted = 0, blank_again = 0, seen = 0;
        double still = 0, longest_still = 0;
        for (int frame = 0; frame < 360; ++frame) {
            // Counts 0 to 11 and is folded in the middle, eight cells a step: 3 gives column 30, 6
            // gives 54, and 9 gives 30 again. The row sinks by one every 13 frames, from 12 to 39,
            // so that fresh cells are crossed all the time.
            const int across = frame % 12; // to and fro, five times a second
            game.push(InputEvent::mouse_move(
                game.cell(6 + (across < 6 ? across : 12 - across) * 8, 12 + frame / 13), {0, 0}));
            game.step();
            int now = 0;
            // Counts the whole picture each frame. A total below that of the frame before means
            // that something already shown has gone blank.
            for (int i = 0; i < 64 * 64; ++i) now += pixels.at(i % 64, i / 64)[3] > 0;
            blank_again += now < painted;
            painted = now;
            still =
                std::exchange(seen, seen_by_other.get_painted_cell_count()) == seen ? still + 1 / 60.0 : 0;
            longest_still = std::max(longest_still, still);
        }
        game.mouse(game.cell(6, 39), false);
        EXPECT_GT(painted, 1200);
        EXPECT_EQ(blank_again, 0);
        EXPECT_LT(longest_still, 1.2);
        // The host's own service has the paint as soon as he sees it. A guest's may still be
        // waiting for confirmation, so nothing is asked of it here.
        EXPECT_TRUE(own == 1 || game.service().get_painted_cell_count() == painted);
        EXPECT_TRUE(game.run_until([&] { return seen_by_other.get_painted_cell_count() >= painted; }, 1.5));
        EXPECT_EQ(game.seen_by(2), game.seen_by(0));
    }
}

// He paints on, and finishes the grid before the host has heard of it.
TEST(SurfaceDrawingTool, AStalledLineLosesNothing) {
    // Nine games: each direction of the line and both together, for a short, a middling and a long
    // silence.
    for (const TestLine::Way way : {TestLine::TO_HOST, TestLine::TO_CLIENT, TestLine::BOTH})
        for (const double seconds : {0.7, 4.0, 8.0}) {
            SCOPED_TRACE(format("%d for %g s", int(way), seconds));
            Painter game(1, 2);
            game.tool.set_grid_size(32);
            game.lay_grid();
            // Cut only once the grid is known on both sides; everything painted from here on meets
            // the broken line.
            game.line(1).set_cut(way);
            game.mouse(game.cell(8, 8), true);
            int frame = 0;
            for (double left = seconds; left > 0; left -= 2 * Instance::TICK_SECONDS) {
                // Winds down the grid like a snake, 16 cells to a row. Frame 15 is at column 23 of
                // row 8, frame 16 at column 23 of row 9, and from there it runs back, so no jump
                // fills cells between.
                const int x = ++frame % 16, y = frame / 16;
                game.push(InputEvent::mouse_move(game.cell(8 + (y % 2 ? 15 - x : x), 8 + y), {0, 0}));
                game.run(2 * Instance::TICK_SECONDS);
            }
            game.mouse(game.cell(8, 8), false);
            const auto& pixels = game.pixels();
            int painted = 0;
            for (int i = 0; i < 32 * 32; ++i) painted += pixels.at(i % 32, i / 32)[3] > 0;
            EXPECT_GT(painted, frame * 3 / 4);
            // Finishing is asked for while the line is still cut. Paint that reached the host
            // after it would be refused, so the equal count at the end shows that the strokes were
            // taken first.
            game.tool.arm_guide_action(SurfaceDrawingTool::FINALIZE);
            game.click(game.cell(12, 12));
            game.line(1).set_cut(false);
            EXPECT_TRUE(game.run_until([&] { return game.canvas().is_finalized(); }));
            EXPECT_EQ(game.service().get_painted_cell_count(), painted);
        }
}

// Before it asks a host, who would say nothing.
TEST(SurfaceDrawingTool, SaysWhatIsFullAndWhatHelps) {
    for (const size_t own : {0, 1}) {
        Painter game(own, 2);
        auto& host = game.service(0);
        // Asks the host's service directly, in rows of five, 1.3 apart: number 7 goes to (-5.6,
        // -1.7). Finishing goes to the newest canvas, so it must follow its own request at once.
        // The short run lets a guest learn of each grid.
        const auto fill = [&](int count, int grid_size, bool finishes) {
            for (int i = 0; i < count; ++i) {
                host.request_canvas_at_surface(
                    game.grid_at(float(-3 - i % 5 * 1.3), float(i / 5 * 1.3 - 3), grid_size));
                if (finishes)
                    host.request_guide_visibility(game.drawings(0).canvases().back()->canvas_id(), false,
                                                  true);
                game.run(0.1);
            }
        };
        const auto expect_said = [&](const char* words) {
            game.click({830, 480});
            EXPECT_EQ(game.status, words) << own;
        };
        game.tool.set_grid_size(128);
        game.press('p');
        // The two large grids and the small one hold 36864 cells. Another of 128 would make it
        // 53248 and is turned down, yet three more of 64 still fit. With those, at 49152, a
        // smaller size is no longer the advice.
        fill(2, 128, true);
        fill(1, 64, true);
        expect_said("no room for a grid so large • choose a smaller one");
        fill(3, 64, true);
        expect_said(own == 0 ? "no room for more grids • reset the paint on the players page"
                             : "no room for more grids • the host can reset the paint");
        host.clear_session_artwork();
        game.tool.set_grid_size(16);
        // These hold just 6144 cells together, so it isn't the room that runs out but the number
        // of grids left unfinished.
        fill(24, 16, false);
        expect_said("too many open grids • finish one first");
        if (own == 0) continue;
        host.clear_session_artwork();
        game.run(0.5);
        // The guest sees free room and does ask this time. With the line cut no answer comes, and
        // within five seconds he gives up waiting.
        game.line(1).set_cut(true);
        expect_said("placing shared grid...");
        game.run(5);
        EXPECT_EQ(game.status, "the host didn't take it • try again");
    }
}

// Arms an action from the toolbar, carries it out by a click on the grid, and checks which mode is
// left afterwards.
TEST(SurfaceDrawingTool, TheToolbarWorksWithGrids) {
    Painter game;
    game.lay_grid();
    const auto guide = [&] { return game.seen_by(0); };
    game.click("EraserButton");
    // An armed action sets the eraser aside without forgetting it: after the grid is hidden the
    // eraser is back.
    game.click("HideGuideButton");
    EXPECT_EQ(game.status, "click a grid to hide it");
    EXPECT_FALSE(game.tool.is_eraser_mode());
    game.click(game.cell(8, 8));
    EXPECT_EQ(guide(), "hidden; ");
    EXPECT_EQ(game.toolbar.require<Label>("Status").text(), "grid guide hidden");
    EXPECT_TRUE(game.tool.is_eraser_mode());
    EXPECT_FALSE(game.tool.is_placement_mode());
    // A second click on the same button disarms it, so only the third leaves the action armed for
    // the grid.
    game.click("RestoreGuideButton");
    game.click("RestoreGuideButton");
    EXPECT_EQ(game.tool.get_armed_guide_action(), SurfaceDrawingTool::NONE);
    game.click("RestoreGuideButton");
    game.click(game.cell(8, 8));
    EXPECT_EQ(guide(), "guided; ");
    game.click("ModeButton");
    game.click(game.cell(8, 8));
    EXPECT_EQ(game.status, "a shared grid already covers this area • press r or the first button to draw");
    game.click("FinalizeGuideButton");
    game.click(game.cell(8, 8));
    EXPECT_EQ(guide(), "finished; ");
    game.click("CloseButton");
    EXPECT_FALSE(game.is_shown());
}

TEST(SurfaceDrawingToolbar, OffersWhatThePlayerOwns) {
    Painter game;
    PlayerArtUnlocks& unlocks = *game[0].player.art_unlocks;
    game.press('p');
    EXPECT_TRUE(game.tool.set_grid_size(128));
    EXPECT_TRUE(game.tool.set_brush_size(4));
    EXPECT_TRUE(game.tool.set_color_id("coral"));
    EXPECT_EQ(game.toolbar.require<DropDown>("GridOption").text(), "128×");
    // Takes every unlock away while unlocked things are chosen. Size, brush and color must fall
    // back to what everybody has, and the rest be barred both in the toolbar and in the tool's
    // setters.
    unlocks.restore_mask(0);
    EXPECT_EQ(game.toolbar.require<DropDown>("GridOption").text(), "16×");
    EXPECT_EQ(game.toolbar.require<DropDown>("BrushOption").text(), "1×");
    EXPECT_EQ(game.tool.get_color_id(), "chalk_white");
    EXPECT_TRUE(game.toolbar.require<Button>("ocean_teal").is_disabled());
    EXPECT_FALSE(game.toolbar.require<Button>("chalk_white").is_disabled());
    EXPECT_FALSE(game.tool.set_brush_size(2));
    // The 3x brush is unlocked but 2x isn't. The wheel goes one size at a time and doesn't skip
    // the gap, while the size can still be set directly.
    for (const char* id : {"marker_ocean_teal", "brush_3x"}) unlocks.unlock_product(id);
    game.click("ocean_teal");
    EXPECT_EQ(game.tool.get_color_id(), "ocean_teal");
    game.press('r');
    game.mouse({600, 500}, true, MouseButton::WHEEL_UP);
    EXPECT_EQ(game.tool.get_brush_size(), 1); // the next one is locked
    EXPECT_TRUE(game.tool.set_brush_size(3));

    // The world behind the toolbar's corner is free.
    for (const bool right : {true, false}) {
        // Docking changes the layout, so a frame has to pass before the corner is read.
        game.toolbar.set_dock_right(right);
        game.step();
        const Vec2 corner = game.toolbar.window_transform() * Vec2(0);
        const auto owns = [&](Vec2 place) {
            return game.toolbar.owns_pointer_event(InputEvent::mouse_move(corner + place, {0, 0}));
        };
        EXPECT_EQ(corner, Vec2(right ? 700 : 0, 0));
        // The toolbar takes the pointer along its top and down its outer side. Those two places
        // mirror each other, 23 from the edge of a width of 580, and the area between them is left
        // to the world.
        EXPECT_TRUE(owns({200, 24}));
        EXPECT_TRUE(owns({right ? 557 : 23, 200}));
        EXPECT_FALSE(owns({200, 180}));
    }
}

} // namespace
