/*
 * Plays drawing through whole games and checks what the service grants, refuses and passes on to
 * the other players. Single games cover the rules of one canvas and the limits of a session; games
 * that meet cover what a host takes from guests, a lossy line, a late joiner and a kicked player.
 * Most tests ask through the service, let the games run where an answer must travel, and then
 * compare counts or the text of seen_by. The last test needs no game and feeds records straight to
 * their readers.
 */
#include "engine/drawing/Picture.h"
#include "engine/physics/CollisionShape.h"
#include "game/drawing/GroundCover.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/world/NoticeBoard.h"
#include "tests/network/drawing/DrawingGames.h"

namespace {

// What a host's player asks for is decided inside the call.
TEST(SurfaceDrawing, AGridIsPaintedHiddenAndFinished) {
    DrawingGames games;
    auto& service = games.service();
    // Collects each announcement of canvas and cell totals, so that a request which changes
    // nothing can be told by the entry it does not add.
    std::vector<std::pair<int, int>> counts;
    service.session_artwork_changed.connect(
        [&](int canvases, int cells) { counts.emplace_back(canvases, cells); });

    ASSERT_TRUE(service.request_canvas_at_surface(games.grid_at(0, 2)));
    const std::string canvas_id = games.canvas().canvas_id(), session_id = games[0].session.get_session_id();
    EXPECT_EQ(canvas_id, session_id.substr(0, 16) + "-1");
    EXPECT_TRUE(games.paint(0, {{8, 8, "ocean_teal"}, {9, 8, "coral"}}, "a"));
    // The request is granted although neither cell changes: 8,8 has this colour and 3,3 was never
    // painted. That is why the revision stays at 1 and no third pair of counts appears.
    EXPECT_TRUE(games.paint(0, {{8, 8, "ocean_teal"}, {3, 3, ""}}, "b")); // as it is already
    EXPECT_EQ(games.canvas().state().revision, 1);
    EXPECT_EQ(games.seen_by(0), "guided 8,8:ocean_teal by 0 9,8:coral by 0; ");
    EXPECT_EQ(counts, (std::vector<std::pair<int, int>>{{1, 0}, {1, 2}}));

    // Hiding twice counts once, which brings the revision from 1 to 2.
    service.request_guide_visibility(canvas_id, false);
    service.request_guide_visibility(canvas_id, false);
    EXPECT_EQ(games.canvas().state().revision, 2);
    service.request_guide_visibility(canvas_id, true);
    // The last argument finishes the canvas. From then on neither showing the guide nor painting
    // has an effect, so the leaf at 1,1 is missing from the text below.
    service.request_guide_visibility(canvas_id, false, true);
    service.request_guide_visibility(canvas_id, true);
    games.paint(0, {{1, 1, "leaf"}}, "c");
    EXPECT_EQ(games.seen_by(0), "finished 8,8:ocean_teal by 0 9,8:coral by 0; ");

    EXPECT_TRUE(service.clear_session_artwork());
    EXPECT_EQ(counts.back(), std::pair(0, 0));
    // Numbering starts again once the session is cleared, so the new canvas gets the same id as
    // the first one had.
    service.request_canvas_at_surface(games.grid_at(0, 2));
    EXPECT_EQ(games.canvas().canvas_id(), session_id.substr(0, 16) + "-1");
    games[0].session.disconnect_session();
    EXPECT_EQ(service.get_canvas_count(), 0);
}

TEST(SurfaceDrawing, PaintReplacesWhatLiesUnderItUntilItIsTakenBack) {
    DrawingGames games;
    auto& service = games.service();
    const SurfaceGrid place = games.grid_at(0, 2);
    service.request_canvas_at_surface(place);
    DrawingGames::Edits block;
    for (int i = 0; i < 16; ++i) block.push_back({i % 4, i / 4, "leaf"});
    // Paints two blocks of 4 by 4 side by side. The first pass paints x 0 to 3 and then moves the
    // block to 4 to 7; the second paints there and moves it back. That makes 32 cells under one
    // stroke id.
    for (int corner : {0, 4}) {
        games.paint(0, block, "old");
        for (auto& edit : block) edit.x = edit.x % 4 + 4 - corner;
    }
    service.request_canvas_at_surface(place);
    EXPECT_EQ(service.get_canvas_count(), 1); // an unfinished one is in the way
    service.request_guide_visibility(games.canvas().canvas_id(), false, true);
    const std::string finished = games.seen_by(0);
    service.request_canvas_at_surface(place);
    ASSERT_EQ(service.get_canvas_count(), 2);

    // The coral cell lies on the second canvas, straight over a leaf of the first. The leaf is
    // taken away, so the total stays at 31 + 1 = 32.
    games.paint(0, {{2, 2, "coral"}}, "new", 1);
    EXPECT_EQ(games.canvas().cell({2, 2}).color, 0);
    EXPECT_EQ(service.get_painted_cell_count(), 32);
    // Undo has to do both halves: remove the coral and put the leaf back on the finished canvas. A
    // second undo finds nothing, so the old stroke on the finished canvas stays.
    EXPECT_TRUE(service.request_undo_last_stroke());
    EXPECT_EQ(games.seen_by(0), finished + "guided; ");
    EXPECT_FALSE(service.request_undo_last_stroke());
}

TEST(SurfaceDrawing, TheWorldIsReadInSmallPiecesBeforeAnybodyPaints) {
    DrawingGames games;
    const auto count_triangles = [&] {
        // Three corners make a triangle, and the sum runs over the surfaces as they stand at this
        // moment, so it grows while the world is being read.
        size_t corners = 0;
        games[0].main.for_each<DrawableSurface>(
            [&](DrawableSurface& surface) { corners += surface.shape()->shape().triangles->size(); });
        return corners / 3;
    };
    size_t read = 0, most_at_once = 0;
    for (int frame = 0; frame < 200; ++frame) {
        games.step();
        // The exchange stores the new total and hands back the last one, so the difference is what
        // this single frame has read.
        const size_t before = std::exchange(read, count_triangles());
        most_at_once = std::max(most_at_once, read - before);
    }
    EXPECT_GT(read, 10'000u);
    EXPECT_LT(most_at_once, 3'000u); // of which a thousand take a millisecond
    games.service().request_canvas_at_surface(games.grid_at(0, 2));
    EXPECT_EQ(games.service().get_canvas_count(), 1);
    // Asking for a canvas reads nothing further: the surfaces were complete before anybody asked.
    EXPECT_EQ(count_triangles(), read);
}

TEST(SurfaceDrawing, ABoardHasTwoSides) {
    DrawingGames games;
    const Transform board = games[0].main.first<NoticeBoard>()->world_transform();
    // Looks at the board from 2 in front and 2 behind. The look goes half as far again as the
    // middle, from z = 2 to z = -1, so it surely passes through the board's plane. The first grid
    // is unfinished when the second is asked for, yet does not stand in its way, because it faces
    // the other side.
    for (const float side : {2.0f, -2.0f}) {
        const Vec3 eye = board.to_world({0, 1, side}), middle = board.to_world({0, 0.9f, 0});
        const auto hit = games.drawings().surfaces().look(eye, (middle - eye) * 1.5f);
        ASSERT_TRUE(hit);
        games.service().request_canvas_at_surface(*SurfaceGrid::make(
            hit->point, hit->normal, SurfaceGrid::lay_into_surface({1, 0, 0}, hit->normal), 16));
    }
    EXPECT_EQ(games.service().get_canvas_count(), 2);
}

// What one player may ask of the host, and what not.
TEST(SurfaceDrawing, AHostRefusesWhatAPlayerMayNot) {
    DrawingGames games(2);
    games.meet();
    auto& host = games.service();
    Player& guest = games[1].player;
    // Success is judged by the host's own count, after 0.3 seconds for the request to arrive.
    // Asking the guest's service alone would not show what the host decided.
    const auto guest_asks = [&](const SurfaceGrid& grid) {
        const int before = host.get_canvas_count();
        games.service(1).request_canvas_at_surface(grid);
        games.run(0.3);
        return host.get_canvas_count() > before;
    };
    EXPECT_TRUE(guest_asks(games.grid_at(0, 2)));
    // Half a unit beside the first grid is too close, as the two would overlap and the first is
    // not finished.
    EXPECT_FALSE(guest_asks(games.grid_at(0.5f, 2)));
    EXPECT_TRUE(guest_asks(games.grid_at(0, 4, 32)));
    // The next grids start from good ground and are spoiled in one respect each: lifted 2 into the
    // air, moved 19 away, or turned to face down.
    SurfaceGrid in_the_air = games.grid_at(3, 2);
    in_the_air.origin += UP * 2.0f;
    EXPECT_FALSE(guest_asks(in_the_air));
    SurfaceGrid far_away = games.grid_at(0, 2);
    far_away.origin.x += 19;
    EXPECT_FALSE(guest_asks(far_away));
    SurfaceGrid from_below = games.grid_at(3, 2);
    from_below.normal = -from_below.normal;
    EXPECT_FALSE(guest_asks(from_below));
    EXPECT_FALSE(guest_asks(games.grid_at(0, 14.5f))); // on the floor of the sea

    // He says what he owns, and the host keeps to that.
    guest.art_unlocks->restore_mask(0);
    // A grid of 32 was granted above while he had his unlocks. Without them the large grid and the
    // coral are both refused.
    EXPECT_FALSE(guest_asks(games.grid_at(-3, 2, 32)));
    games.paint(1, {{0, 0, "coral"}}, "a");
    games.run(0.3);
    EXPECT_EQ(host.get_painted_cell_count(), 0);
    // Without the kit even a grid of 16 is refused, and his own service already knows that he
    // cannot draw.
    guest.bag->remove_item("art_kit");
    EXPECT_FALSE(games.service(1).can_draw());
    EXPECT_FALSE(guest_asks(games.grid_at(-3, 2)));

    EXPECT_FALSE(games.service(1).clear_session_artwork());
    EXPECT_TRUE(host.clear_session_artwork());
    games.run(0.3);
    EXPECT_EQ(games.seen_by(1), "");
}

TEST(SurfaceDrawing, ThereIsRoomForSoMuchAndNoMore) {
    DrawingGames games;
    auto& service = games.service();
    const auto lay_grids = [&](int most, int grid_size) {
        const int before = service.get_canvas_count();
        // Neighbours are kept 0.1 apart so that a refusal comes from a limit and not from an
        // overlap. Thirty grids lie in five rows of six, from column -3 to 2; a single grid lies
        // at 0,0.
        const float apart = float(grid_size) * SurfaceGrid::CELL_SIZE + 0.1f;
        const int across = std::min(most, 6);
        for (int i = 0; i < most; ++i) {
            service.request_canvas_at_surface(
                games.grid_at(float(i % across - across / 2) * apart, float(i / across) * apart, grid_size));
            games.run(0.05);
        }
        return service.get_canvas_count() - before;
    };
    EXPECT_EQ(lay_grids(30, 16), int(SurfaceDrawingProtocol::MAX_ACTIVE_CANVASES));
    const auto finish_all = [&] {
        for (const SurfaceDrawingCanvas* canvas : games.drawings().canvases()) {
            service.request_guide_visibility(canvas->canvas_id(), false, true);
            games.run(0.05);
        }
    };
    finish_all();
    // Finished canvases no longer count as active, so more fit, even in the same places. Only 24
    // of the 30 are granted this time, and after finishing those not even one: the session also
    // limits canvases altogether.
    EXPECT_EQ(lay_grids(30, 16), 24);
    finish_all();
    EXPECT_EQ(lay_grids(1, 16), 0);
    service.clear_session_artwork();
    // Here cells run out instead of canvases. A grid of 128 has 16,384 cells, so three make
    // 49,152, the most a session holds, and a fourth grid of only 16 is refused.
    EXPECT_EQ(lay_grids(1, 128), 1);
    finish_all();
    EXPECT_EQ(lay_grids(1, 128), 1);
    finish_all();
    EXPECT_EQ(lay_grids(1, 128), 1);
    finish_all();
    EXPECT_EQ(lay_grids(1, 16), 0);
}

// Over a bad line, while everybody paints: two players, and a third who joins in the middle.
TEST(SurfaceDrawing, EverybodySeesTheSame) {
    DrawingGames games(3);
    games.meet();
    games[2].session.disconnect_session();
    games.set_line({.loss = 0.05, .delay = 0.15});
    games.service().request_canvas_at_surface(games.grid_at(0, 2));
    games.service().request_canvas_at_surface(games.grid_at(2, 2));
    ASSERT_TRUE(games.run_until([&] { return games.service(1).get_canvas_count() == 2; }));

    // Each row is a request of its own, but all sixteen share a stroke id, so that one undo can
    // take back the whole canvas of 256 cells.
    const auto paint_rows = [&](size_t game, const char* color, const char* stroke, size_t number) {
        for (int row = 0; row < 16; ++row) {
            DrawingGames::Edits edits;
            for (int x = 0; x < 16; ++x) edits.push_back({x, row, color});
            games.paint(game, edits, stroke, number);
            games.run(0.045);
        }
    };
    paint_rows(0, "coral", "a", 0);
    paint_rows(1, "blue", "b", 0);
    games.join(2);
    games.equip(2);
    paint_rows(1, "leaf", "c", 1);
    // The host's cell lands on top of the guest's leaves. The guest's undo must remove his own
    // stroke and leave this cell alone, though it was painted later.
    games.paint(0, {{5, 5, "sunny"}}, "d", 1);
    games.service(1).request_undo_last_stroke();
    games.paint(0, {{7, 7, "violet"}}, "e", 0);
    games.service(1).request_guide_visibility(games.canvas(1, 0).canvas_id(), false);
    games.service().request_guide_visibility(games.canvas(0, 1).canvas_id(), false, true);
    games.run(3);
    games.run_until([&] { // a line that loses much may take longer
        return games.seen_by(1) == games.seen_by(0) && games.seen_by(2) == games.seen_by(0);
    });
    const std::string seen = games.seen_by(0);
    EXPECT_TRUE(seen.starts_with("hidden 0,0:blue by 1 ")) << seen;
    EXPECT_TRUE(seen.ends_with("; finished 5,5:sunny by 0; ")) << seen;
    // The first canvas is full with 256 cells, since violet only replaced a blue one, and the
    // second has just the sunny cell.
    EXPECT_EQ(games.service().get_painted_cell_count(), 257);
    EXPECT_EQ(games.seen_by(1), seen);
    EXPECT_EQ(games.seen_by(2), seen);
}

// A newcomer sees the fullest island within seconds, and nobody waits for that.
TEST(SurfaceDrawing, ANewcomerSeesEverything) {
    DrawingGames games(2);
    auto& host = games.service();
    games[0].player.set_movement_enabled(false);
    const std::string& author = games[0].session.get_local_identity_fingerprint();
    for (int grid = 0; grid < 3; ++grid) {
        host.request_canvas_at_surface(games.grid_at(0, 0, 128));
        // The canvas is filled directly and not through the service, whose painting would empty
        // the cells of the finished canvases beneath. All three lie in the same place and must
        // stay full.
        auto& canvas = *games.drawings().canvases().back();
        for (int part = 0; part < 8; ++part) {
            SurfaceDrawingProtocol::CanvasUpdate update{.revision = canvas.state().revision + 1};
            // Each part covers 16 rows of 128 cells, and eight parts fill the grid. In part 3, i =
            // 300 is cell 44,50 with colour 8. Colours run from 1 to 8, so no cell counts as
            // empty.
            for (int i = 0; i < 2048; ++i)
                update.edits.add({{i % 128, part * 16 + i / 128}, 1 + (i + part) % 8, author});
            ASSERT_TRUE(canvas.apply_update(update));
        }
        host.request_guide_visibility(canvas.canvas_id(), false, true);
    }
    ASSERT_EQ(host.get_painted_cell_count(), SurfaceDrawingProtocol::MAX_SESSION_GRID_CELLS);
    games.set_line({.loss = 0.05, .delay = 0.05});
    games.meet();
    EXPECT_TRUE(games.run_until([&] { return games.service(1).get_painted_cell_count() == 49152; }, 5));
    EXPECT_EQ(games.seen_by(1), games.seen_by(0));
}

TEST(SurfaceDrawing, AVandalIsStoppedWhileHePaints) {
    DrawingGames games(3);
    games.meet();
    auto& host = games.service();
    host.request_canvas_at_surface(games.grid_at(0, 2));
    games.run(0.3);
    const std::string vandal = games[2].session.get_local_identity_fingerprint();
    auto& list = games[0].get<NetworkPlayerListService>();
    int rebuilt = 0;
    list.entries_changed.connect([&] { ++rebuilt; });
    // Each request names a different cell, so the painted cells count the requests that were
    // granted. Two hundred are sent in about two seconds, and the host takes only some of them.
    for (int i = 0; i < 200; ++i) { // many more than anybody can paint
        games.paint(2, {{i % 16, i / 16, "coral"}}, "a");
        games.run(0.01);
    }
    games.run(0.5);
    EXPECT_GT(host.get_painted_cell_count(), 60);
    EXPECT_LT(host.get_painted_cell_count(), 160);
    // The player list must not be rebuilt for each painted cell.
    EXPECT_EQ(rebuilt, 0);

    // Who blocks him sees his work no more, and again when he changes his mind.
    const auto& pixels = *games.canvas(1).require<GroundCover>("Pixels").material()->picture;
    auto& relationships = games[1].get<PlayerRelationshipStore>();
    for (const bool is_blocked : {true, false}) {
        relationships.set_blocked(vandal, "Pest", is_blocked);
        EXPECT_EQ(pixels.at(0, 0)[3], is_blocked ? 0 : 255);
    }

    EXPECT_TRUE(list.kick(vandal));
    games.run(0.5);
    EXPECT_GT(host.get_painted_cell_count(), 60); // his work stays until somebody removes it
    EXPECT_TRUE(list.reset_session_artwork());
    games.run(0.3);
    EXPECT_EQ(games.seen_by(1), "");
}

TEST(SurfaceDrawing, OnlySoundRecordsAreTaken) {
    using namespace SurfaceDrawingProtocol;
    const Dictionary canvas = Entries<CanvasRequest>::write([] {
        CanvasRequest request;
        request.request_id = "canvas-1-1";
        request.session_id = "s";
        request.normal = UP;
        request.tangent = {1, 0, 0};
        return request;
    }());
    const Dictionary edit{{"request_id", "edit-1-1"},
                          {"session_id", "s"},
                          {"canvas_id", "c"},
                          {"stroke_id", "stroke-1-1"},
                          {"brush_size", 1},
                          {"edits", List{Dictionary{{"x", 0}, {"y", 0}, {"color_id", "ocean_teal"}}}}};
    const Dictionary guide{{"request_id", "guide-1-1"},
                           {"session_id", "s"},
                           {"canvas_id", "c"},
                           {"guide_visible", false},
                           {"finalized", true}};
    const Bytes cell{3, 4, 1, 0};
    const Dictionary update{{"session_id", "s"},
                            {"canvas_id", "c"},
                            {"revision", 1},
                            {"edits", Dictionary{{"authors", List{std::string(64, 'a')}}, {"cells", cell}}}};
    // The reader is chosen by the sound record and not by the data under test, so a spoiled entry
    // cannot lead to another reader.
    const auto is_sound = [](const Value& data, const Dictionary& like) {
        if (like.has("width")) return Entries<CanvasRequest>::read(data).has_value();
        if (like.has("stroke_id")) return Entries<EditRequest>::read(data).has_value();
        if (like.has("finalized")) return Entries<GuideRequest>::read(data).has_value();
        return Entries<CanvasUpdate>::read(data).has_value();
    };
    for (const Dictionary* sound : {&canvas, &edit, &guide, &update}) EXPECT_TRUE(is_sound(*sound, *sound));

    struct Fault {
        const Dictionary& record;
        const char* key;
        Value value;
    };
    const auto cell_edit = [](int x, const char* color) {
        return Dictionary{{"x", x}, {"y", 0}, {"color_id", color}};
    };
    const auto cells = [](std::string author, Bytes bytes) {
        return Dictionary{{"authors", List{std::move(author)}}, {"cells", std::move(bytes)}};
    };
    // Each entry replaces a single value, so the refusal can only come from that one. Numbers of
    // the wrong kind are not converted: 16.0 is no width and 0 is no false. A height of 32 is
    // refused beside an unchanged width, and x = 128 lies just past the largest grid, whose cells
    // end at 127.
    for (const auto& [record, key, value] : {
             Fault{canvas, "origin", List{0.0, INFINITY, 0.0}},
             Fault{canvas, "origin", List{0.0, 10001.0, 0.0}},
             Fault{canvas, "height", 32},
             Fault{canvas, "width", 16.0},
             Fault{canvas, "cell_size", 0.08},
             Fault{canvas, "request_id", ""},
             Fault{edit, "edits", List{}},
             Fault{edit, "edits", List(17, cell_edit(0, "coral"))},
             Fault{edit, "edits", List{cell_edit(128, "coral")}},
             Fault{edit, "edits", List{cell_edit(0, "mud")}},
             Fault{edit, "brush_size", 5},
             Fault{guide, "guide_visible", 0},
             Fault{update, "edits", cells("nobody", cell)},
             Fault{update, "edits", cells(std::string(64, 'a'), {3, 4, 1, 1})},
             Fault{update, "edits", cells(std::string(64, 'a'), {3, 4, 9, 0})},
             Fault{update, "edits", cells(std::string(64, 'a'), {3, 4, 1})},
         }) {
        Dictionary spoiled = record;
        spoiled.set(key, value);
        EXPECT_FALSE(is_sound(spoiled, record)) << key;
    }

    // No host lets paint hang in the air.
    CanvasState state{.layer = 48};
    state.session_id = state.canvas_id = "s";
    state.normal = UP;
    state.creator_fingerprint = std::string(64, 'a');
    EXPECT_TRUE(Entries<CanvasState>::read(Entries<CanvasState>::write(state)));
    state.layer = 10000;
    EXPECT_FALSE(Entries<CanvasState>::read(Entries<CanvasState>::write(state)));

    // A quick stroke is longer than older hosts read, and comes out whole.
    EditRequest stroke;
    stroke.request_id = stroke.session_id = stroke.canvas_id = stroke.stroke_id = "s";
    // Sixty-four edits are the most that are read; the one added further down makes the whole
    // request unreadable. Edit 40 is checked as a sample from the middle: x = 40, y = 127 - 40 =
    // 87.
    for (int i = 0; i < 64; ++i) stroke.edits.push_back({i, 127 - i, "coral"});
    const auto read = Entries<EditRequest>::read(Entries<EditRequest>::write(stroke));
    ASSERT_TRUE(read && read->edits.size() == 64);
    EXPECT_EQ(std::tuple(read->edits[40].x, read->edits[40].y, read->edits[40].color_id),
              std::tuple(40, 87, "coral"));
    stroke.edits.push_back({0, 0, "coral"});
    EXPECT_FALSE(Entries<EditRequest>::read(Entries<EditRequest>::write(stroke)));
}

} // namespace
