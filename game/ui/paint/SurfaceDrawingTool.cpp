/*
 * Lets the player paint on the world through shared grids. Input moves a pointer, _aim finds the
 * surface and the open grid under it, and _paint shows new cells at once as wet and puts them into
 * the queue _fresh. on_frame sends the queue to the service in paced bundles, together with
 * changes to guides, so that all arrive in the order they were made. The service's signals then
 * tell what became of it. A stroke keeps to one grid and one color: when the grid or the mode
 * changes, it ends.
 */
#include "game/ui/paint/SurfaceDrawingTool.h"

#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/drawing/Camera.h"
#include "engine/input/InHand.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "game/drawing/GroundCover.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/economy/ArtShopStock.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/drawing/NetworkSurfaceDrawingService.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"

namespace {

constexpr double EDIT_INTERVAL = 0.045;              // seconds between two requests of a held brush
constexpr double RESENDING_SECONDS = 1;              // until a line that has stalled has caught up
constexpr double MOST_ANSWER_SECONDS = 10;           // a host that says nothing for so long is given up
constexpr double PATIENCE_SECONDS = 4;               // what a host refuses he doesn't answer
constexpr float GRID_PREVIEW_SURFACE_OFFSET = 0.03f; // so that the ground doesn't hide it
constexpr float POINTER_EDGE_MARGIN = 2;
constexpr float CANVAS_DEPTH = SurfaceGrid::SURFACE_SAMPLE_DEPTH + 0.05f;

constexpr const char* COVERED =
    "a shared grid already covers this area • press r or the first button to draw";
constexpr const char* CLICK_A_GRID = "click a grid to %s it";

} // namespace

SurfaceDrawingTool::SurfaceDrawingTool(const Collaborators& collaborators) : _with(collaborators) {
    using Self = SurfaceDrawingTool;
    _with.player.bag->contents_changed.connect(this, [this] {
        if (!can_activate()) deactivate();
    });
    _with.player.art_unlocks->unlocks_changed.connect(this, [this](int) {
        // The unlocks decide which colors and sizes can be chosen. The empty status still sends
        // the new state to the HUD.
        _refresh_belongings();
        _say("");
    });
    _with.session.game_over.connect(this, &Self::deactivate);
    _with.service.canvas_placed.connect(this, &Self::_on_canvas_placed);
    _with.service.guide_changed.connect(this, &Self::_on_guide_changed);
    _with.service.undo_finished.connect(this, &Self::_on_undo_finished);
    // What was queued and aimed at belongs to the artwork that is gone, so none of it may be sent
    // or painted on any more.
    _with.service.artwork_cleared.connect(this, [this] {
        _end_stroke();
        _fresh.clear();
        _aimed = nullptr;
    });
}

void SurfaceDrawingTool::on_ready() {
    const auto add_preview = [this](const char* name, const char* material) {
        auto& cover = _with.drawings.add_new<GroundCover>(name);
        cover.set_material(instance().own<Material>(material));
        return &cover;
    };
    _brush_preview.cover = add_preview("MarkerBrushPreview", "drawing/brush");
    _placement_preview.cover = add_preview("MarkerGridPlacementPreview", "drawing/placement");
    _refresh_belongings();
    _say("");
    // Frames go on while the tool is put away, as the queue may still hold cells to send.
    set_frame_enabled(true);
}

void SurfaceDrawingTool::_say(const std::string& status) {
    // Any newer word makes the complaint that _say_asked has prepared pointless.
    _awaited_answer.stop();
    const std::string color_id = get_color_id();
    hud_state_changed.emit({.is_active = _is_active,
                            .mode_name = _mode.is_placing ? "place grid" : "marker",
                            .color_name = SurfaceDrawingPalette::get_display_name(color_id),
                            .color_value = SurfaceDrawingPalette::get_color(color_id),
                            .brush_size = _brush_size,
                            .grid_size = _grid_size,
                            .status = status});
}

// What to do now. Somebody with a controller needs a pointer first.
void SurfaceDrawingTool::_say_how(const char* with_mouse) {
    if (!_has_controller) return _say(with_mouse);
    const ControllerMappingManager& controllers = _with.controllers;
    _say(format("hold %s to point • %s %s",
                controllers.get_button_name(ControllerRoles::ROLE_POINTER_MODIFIER),
                controllers.get_button_name(ControllerRoles::ROLE_RB),
                _mode.is_placing ? "places a shared grid" : "draws"));
}

// A host has decided by now, and said so.
void SurfaceDrawingTool::_say_asked(const char* status) {
    // On the host the answer has already been shown by a signal, and this status would cover it.
    if (_with.session.is_host()) return;
    _say(status);
    // Started after _say, which would stop it. It speaks up only if nothing else was said for four
    // seconds.
    _awaited_answer = after(PATIENCE_SECONDS, [this] { _say("the host didn't take it • try again"); });
}

// ---- On and off

bool SurfaceDrawingTool::can_activate() const { return _with.service.can_draw(); }

// Gives the first reason against painting, or nullptr when there is none.
const char* SurfaceDrawingTool::_find_obstacle() const {
    if (!_with.player.bag->owns_item(ArtShopStock::ART_KIT_ITEM_ID))
        return "to paint you need an art kit from the shop.";
    if (!can_activate()) return "nobody can paint on this server.";
    return _with.fishing_spot.can_use_surface_drawing() ? nullptr : "you can't paint while you fish.";
}

void SurfaceDrawingTool::activate() {
    if (_is_active) return;
    if (const char* obstacle = _find_obstacle()) return _with.fishing_spot.status_changed.emit(obstacle);
    // Set before the mode changes, since _aim looks for a surface only while the tool is active.
    // The pointer needs its place before that too.
    _is_active = true;
    _armed = NONE;
    _refresh_belongings();
    // A controller has no mouse position to start from, so the pointer begins in the middle of the
    // window.
    _point_at(_has_controller ? instance().interface().window_size() * 0.5f
                              : instance().input().mouse_position());
    _with.drawings.set_stencil_visible(true);
    _change_mode({.is_placing = true});
    _say_how("click to place a shared grid");
}

void SurfaceDrawingTool::deactivate() {
    if (!_is_active) return;
    // Cleared first, so that the _aim within _change_mode finds nothing and the previews vanish.
    // The queue stays: what has been painted is still sent.
    _is_active = _is_looking_around = false;
    _armed = NONE;
    _with.drawings.set_stencil_visible(false);
    _change_mode({});
    _say("");
}

void SurfaceDrawingTool::on_frame(double) {
    if (_is_active) {
        // Also when the pointer rests, for the camera may have moved under it.
        _aim();
        _paint_to_pointer();
    }
    _show_previews(); // once, however often the pointer has moved
    const double now = instance().clock().seconds();
    // While the line is held up this moves on with each frame, so sending starts again a full
    // second after it is free. Until then the cells wait in the queue.
    if (_with.session.is_held_up()) _next_telling = now + RESENDING_SECONDS;
    if (!_fresh.empty() && now >= _next_telling) _tell_fresh();
}

// ---- What the player owns

void SurfaceDrawingTool::_refresh_belongings() {
    const PlayerArtUnlocks& unlocks = *_with.player.art_unlocks;
    // Read before the list is replaced: in a new list the old index may stand for another color.
    // If the color is no longer there, the first one is taken.
    const std::string color_id = get_color_id();
    _color_ids = SurfaceDrawingPalette::filter_unlocked_ids(unlocks.get_unlocked_color_ids());
    const size_t index = size_t(std::ranges::find(_color_ids, color_id) - _color_ids.begin());
    _color_index = index < _color_ids.size() ? index : 0;
    if (!unlocks.is_brush_size_unlocked(_brush_size)) _brush_size = PlayerArtUnlocks::BASE_BRUSH_SIZE;
    if (!unlocks.is_grid_size_unlocked(_grid_size)) _grid_size = PlayerArtUnlocks::BASE_GRID_SIZE;
}

void SurfaceDrawingTool::_choose_color(size_t index) {
    // Before the eraser is put down, as _disarm brings back the whole mode from before, eraser
    // included.
    _disarm();
    _mode.is_eraser = false;
    // Wraps around, so callers may count past the end: with 8 colors, e from 7 asks for 8 and gets
    // 0, and q from 0 asks for 0 + 7, the last. The list must not be empty.
    _color_index = index % _color_ids.size();
    _end_stroke();
    _say("");
}

bool SurfaceDrawingTool::set_color_id(std::string_view color_id) {
    const auto found = std::ranges::find(_color_ids, color_id);
    if (found == _color_ids.end()) return false;
    _choose_color(size_t(found - _color_ids.begin()));
    return true;
}

bool SurfaceDrawingTool::set_brush_size(int size) {
    // The wheel may ask for 0 or for one more than the largest. A size within the range that isn't
    // unlocked is refused, and the brush stays as it was.
    size = std::clamp(size, 1, PlayerArtUnlocks::BRUSH_SIZES.back());
    if (!_with.player.art_unlocks->is_brush_size_unlocked(size)) return false;
    _brush_size = size;
    _end_stroke();
    _say("");
    return true;
}

bool SurfaceDrawingTool::set_grid_size(int size) {
    if (!_with.player.art_unlocks->is_grid_size_unlocked(size)) return false;
    // The size already chosen counts as success, without another word to the HUD.
    if (std::exchange(_grid_size, size) == size) return true;
    _say("");
    return true;
}

// ---- Grids, marker and eraser

void SurfaceDrawingTool::_change_mode(Mode mode) {
    _mode = mode;
    // The stroke ends before aiming again, because _aim would hold on to its grid while it goes
    // on.
    _end_stroke();
    _aimed = nullptr;
    _aim();
}

// Puts an armed action away and brings back the mode from before it. The answer tells whether
// there was one, so that ui_cancel knows if it has done its work.
bool SurfaceDrawingTool::_disarm() {
    if (std::exchange(_armed, NONE) == NONE) return false;
    _change_mode(_before_armed);
    return true;
}

void SurfaceDrawingTool::set_placement_mode(bool is_placing) {
    if (!_is_active) return;
    _disarm();
    if (_mode.is_placing == is_placing) return _say("");
    // The eraser is kept, so that leaving placement again finds it still in hand.
    _change_mode({is_placing, _mode.is_eraser});
    _say_how(is_placing ? "click place/restore • shift hide • ctrl shift finish • shift scroll zoom"
                        : "click draw • shift click erase • ctrl z undo • shift scroll zoom");
}

void SurfaceDrawingTool::set_eraser_mode(bool is_eraser) {
    if (!_is_active) return;
    _disarm();
    // Taking the eraser ends placing, while putting it down leaves placing as it is.
    _change_mode({_mode.is_placing && !is_eraser, is_eraser});
    _say(is_eraser ? "eraser selected" : "marker selected");
}

bool SurfaceDrawingTool::arm_guide_action(GuideAction action) {
    if (!_is_active || action == NONE) return false;
    // Asking for the armed action once more puts it away.
    if (_armed == action) {
        _disarm();
        _say("");
        return false;
    }
    // Only the first arming remembers the mode. From the marker to hide and then to finish,
    // _disarm still leads back to the marker and not to the placing that arming sets.
    if (_armed == NONE) _before_armed = _mode;
    _armed = action;
    _change_mode({.is_placing = true});
    // Indexed by GuideAction, as are the texts in _guide and _guide_aimed; the order must stay the
    // same in all of them.
    constexpr const char* VERBS[] = {"", "hide", "restore", "finish"};
    _say(format(CLICK_A_GRID, VERBS[action]));
    return true;
}

// ---- Input

bool SurfaceDrawingTool::handle_input(InputEvent& event, bool can_open) {
    using Type = InputEvent::Type;
    // An event that tells nothing about the device leaves the last answer standing.
    _has_controller = has_controller_in_hand(event).value_or(_has_controller);
    // A fresh press that isn't meant for a text. Repeats would switch the tool on and off while
    // the key is held.
    const bool is_press = event.type == Type::KEY && event.pressed && !event.repeated && !event.is_typed;
    // Also let through while the player fishes, so that activate can say why he can't paint.
    if (is_press && event.physical_key == key_of('p') &&
        (_is_active || can_open || _with.fishing_spot.state != FishingSpot::READY)) {
        const bool was_active = _is_active;
        toggle();
        // When the tool was off and stays off, the key is left to others.
        return was_active || _is_active;
    }
    if (!_is_active) return false;
    // Something else has come up that the tool must give way to. The event itself is left for it.
    if (!can_open) {
        deactivate();
        return false;
    }
    // One step back for each press: from an armed action to the mode before it, from placing to
    // the marker, and from there out of the tool.
    if (event.presses("ui_cancel")) {
        if (_disarm())
            _say("");
        else if (_mode.is_placing)
            set_placement_mode(false);
        else
            deactivate();
        return true;
    }
    if (is_press) return _take_key(event);
    if (event.type == Type::MOUSE_BUTTON) return _take_button(event);
    if (event.type == Type::MOUSE_MOTION && !_is_looking_around) {
        _point_at(event.position);
        _aim();
        _paint_to_pointer();
    }
    return false; // controls must notice that the pointer has left them
}

void SurfaceDrawingTool::_point_at(Vec2 place) {
    // Keeps the pointer 2 inside the window: at a width of 1280 it can go from 2 to 1278.
    _pointer = glm::clamp(place, Vec2(POINTER_EDGE_MARGIN),
                          instance().interface().window_size() - POINTER_EDGE_MARGIN);
}

bool SurfaceDrawingTool::_take_key(const InputEvent& event) {
    const Key key = event.physical_key;
    // Without ctrl, z falls through to the end and is left to others. While placing, q and e are
    // taken as well but choose no color.
    if (key == key_of('z') && event.ctrl)
        undo_last_stroke();
    else if (key == key_of('r'))
        set_placement_mode(!_mode.is_placing);
    else if (key != key_of('q') && key != key_of('e'))
        return false;
    else if (!_mode.is_placing)
        _choose_color(_color_index + (key == key_of('e') ? 1 : _color_ids.size() - 1));
    return true;
}

bool SurfaceDrawingTool::_take_button(const InputEvent& event) {
    _point_at(event.position);
    _aim();
    switch (event.button) {
    case MouseButton::WHEEL_UP:
    case MouseButton::WHEEL_DOWN:
        if (event.shift) return false; // zooms
        if (event.pressed && !_mode.is_placing)
            set_brush_size(_brush_size + (event.button == MouseButton::WHEEL_UP ? 1 : -1));
        return true;
    case MouseButton::LEFT:
        // Letting go is taken only if it ended a stroke; otherwise the press belonged to something
        // else.
        if (!event.pressed) return _end_stroke();
        // The marker paints or, with shift, erases. In placement an armed action goes before the
        // shift keys, and a plain click places or restores. The second press of a double click
        // does nothing, so that it can't act twice.
        if (!_mode.is_placing)
            _begin_stroke(event.shift || _mode.is_eraser);
        else if (event.is_double_click) // or by the one that took out the art kit
            return true;
        else if (_armed != NONE)
            _guide(_armed);
        else if (event.shift)
            _guide(event.ctrl ? FINALIZE : HIDE);
        else
            _place();
        return true;
    case MouseButton::RIGHT:
        _is_looking_around = event.pressed;
        // Turning the camera would otherwise drag the line along. The button itself is passed on,
        // and until it is let go, motion no longer moves the pointer.
        _end_stroke();
        return false;
    default:
        return false;
    }
}

// ---- Aiming

void SurfaceDrawingTool::_aim() {
    const Camera* camera = _with.player.get_gameplay_camera();
    _aim_hit.reset();
    if (_is_active && camera && camera->is_current()) {
        const Vec3 eye = camera->drawn_world_transform().position;
        const Vec3 way = camera->ray_direction(_pointer) * NetworkSurfaceDrawingService::MAX_DRAW_DISTANCE;
        _aim_hit = _with.drawings.surfaces().look(eye, way);
    }
    SurfaceDrawingCanvas* aimed = nullptr;
    for (SurfaceDrawingCanvas* canvas : _with.drawings.canvases()) {
        if (!_aim_hit || canvas->is_finalized()) continue;
        const SurfaceGrid& grid = canvas->grid();
        const Vec3& point = _aim_hit->point;
        // A stroke goes on across the sides of what stands in its way.
        const bool goes_on = canvas == _aimed.get() && !_stroke_id.empty();
        if ((grid.faces(_aim_hit->normal) || goes_on) && grid.contains_world_point(point, CANVAS_DEPTH) &&
            (!aimed || grid.distance_from_plane(point) < aimed->grid().distance_from_plane(point)))
            aimed = canvas;
    }
    if (_aimed != aimed) {
        // The line is drawn out to the border while _aimed still names the old grid; cells beyond
        // it are skipped in _paint. Only then does the stroke end and the new grid take over.
        if (_aimed && _aim_hit && !_aimed->grid().cell_at_world_point(_aim_hit->point))
            _paint_to_pointer(); // up to the edge
        _end_stroke();
        _aimed = aimed;
    }
}

// Needs a hit, and with it the camera. The preview and the click both ask here, so a grid is
// requested just where it was shown. The player's right hand side is what it is turned by.
SurfaceDrawingPlacement::Result SurfaceDrawingTool::_resolve_placement() const {
    const Vec3 right = _with.player.get_gameplay_camera()->world_transform().rotation * Vec3(1, 0, 0);
    return SurfaceDrawingPlacement::resolve(_aim_hit->point, _aim_hit->normal, right,
                                            _with.drawings.get_grids(), _grid_size);
}

void SurfaceDrawingTool::_show_previews() {
    const bool places = _mode.is_placing && _aim_hit;
    _placement_preview.cover->set_visible(places);
    if (places) {
        const auto [grid, snapped] = _resolve_placement();
        _placement_preview.lay(_with.drawings.surfaces(), grid, {0, 0}, Vec2i(grid.size),
                               GRID_PREVIEW_SURFACE_OFFSET);
        _placement_preview.cover->material()->color =
            snapped ? Color{0.34f, 1, 0.72f, 0.88f} : Color{0.46f, 0.91f, 0.95f, 0.72f};
    }

    const auto center =
        _aimed && _aim_hit ? _aimed->grid().cell_at_world_point(_aim_hit->point) : std::nullopt;
    _brush_preview.cover->set_visible(!_mode.is_placing && center);
    if (_mode.is_placing || !center) return;
    const SurfaceGrid& grid = _aimed->grid();
    // The part of the brush that lies on the grid: a brush of 4 whose corner is at -1 covers 0 to
    // 2, three cells wide.
    const Vec2i first = glm::max(_brush_corner(*center), Vec2i(0)),
                end = glm::min(_brush_corner(*center) + _brush_size, Vec2i(grid.size));
    _brush_preview.lay(_with.drawings.surfaces(), grid, first, end - first, _aimed->lift() * 2);
}

void SurfaceDrawingTool::Preview::lay(const DrawableSurfaces& surfaces, const SurfaceGrid& grid,
                                      Vec2i first_cell, Vec2i cells, float lift) {
    const Place place{grid.origin, grid.normal, grid.tangent, grid.size, first_cell, cells};
    // Called each frame, but the skins are made anew only when the grid or the cells have changed.
    if (std::exchange(laid, place) == place) return;
    cover->lay(make_ground_skins(surfaces, grid, first_cell, cells, lift));
    cover->material()->set("size", float(grid.size));
}

// ---- Grids

void SurfaceDrawingTool::_place() {
    if (!_aim_hit) return _say("aim at a solid surface before placing a grid");
    // A click on a hidden grid brings it back instead of placing another one over it.
    if (_aimed) {
        if (_aimed->is_guide_visible()) return _say(COVERED);
        return _guide_aimed(RESTORE);
    }
    const auto [grid, snapped] = _resolve_placement();
    // The pointer may be beside a grid while the new one would still reach into it. Finished grids
    // don't count and may be covered.
    for (const SurfaceDrawingCanvas* canvas : _with.drawings.canvases())
        if (!canvas->is_finalized() && grid.overlaps(canvas->grid())) return _say(COVERED);
    if (const char* crowding = _find_crowding()) return _say(crowding);
    if (_with.service.request_canvas_at_surface(grid))
        _say_asked(snapped ? "placing snapped shared grid..." : "placing shared grid...");
}

// Why no more grid has a place, and what helps.
const char* SurfaceDrawingTool::_find_crowding() const {
    // Asked for the size chosen, as a smaller grid may still find room.
    switch (_with.drawings.get_crowding(_grid_size)) {
    case SurfaceDrawings::Crowding::NONE:
        return nullptr;
    case SurfaceDrawings::Crowding::MANY_OPEN:
        return "too many open grids • finish one first";
    case SurfaceDrawings::Crowding::TOO_LARGE:
        return "no room for a grid so large • choose a smaller one";
    case SurfaceDrawings::Crowding::FULL:
        break;
    }
    return _with.session.is_host() ? "no room for more grids • reset the paint on the players page"
                                   : "no room for more grids • the host can reset the paint";
}

void SurfaceDrawingTool::_guide(GuideAction action) {
    constexpr const char* NOTHING_AIMED[] = {"", "aim at a placed grid before removing its guide",
                                             "aim at a hidden grid before restoring its guide",
                                             "aim at an active grid before finishing it"};
    // One click uses up the armed action, even if it meets no grid. _disarm aims anew, which is
    // why _aimed is looked at only afterwards.
    if (_disarm()) _say("");
    if (_aimed)
        _guide_aimed(action);
    else
        _say(NOTHING_AIMED[action]);
}

void SurfaceDrawingTool::_guide_aimed(GuideAction action) {
    const bool is_visible = _aimed->is_guide_visible();
    // Finishing passes both tests, as it may be done to a grid whether its guide is shown or
    // hidden.
    if (action == HIDE && !is_visible) return _say("this grid guide is hidden • click to restore");
    if (action == RESTORE && is_visible) return _say("this grid guide is already visible");
    constexpr const char* ASKED[] = {"", "hiding grid guide...", "restoring grid guide...",
                                     "finishing grid • artwork remains shared..."};
    // Joins the end of the queue, behind the cells painted before it, and so can't overtake them.
    _fresh.push_back({.canvas_id = _aimed->canvas_id(), .guide = action}); // a finished grid takes no more
    _say_asked(ASKED[action]);
}

// ---- Painting

void SurfaceDrawingTool::_begin_stroke(bool erases) {
    _end_stroke();
    // The stroke needs its id and color before the first dab, for _paint_to_pointer does nothing
    // without a stroke. That dab is set even if the pointer never moves.
    _stroke_id = _with.service.make_stroke_id();
    _stroke_color_id = erases ? "" : get_color_id();
    if (!_aimed) _say(format(CLICK_A_GRID, "paint"));
    _paint_to_pointer();
}

bool SurfaceDrawingTool::_end_stroke() {
    // Otherwise the next stroke would begin with a line from the end of this one.
    _last_center.reset();
    return !std::exchange(_stroke_id, {}).empty();
}

// However fast the pointer goes, the line has no gaps.
void SurfaceDrawingTool::_paint_to_pointer() {
    if (_stroke_id.empty() || !_aimed || !_aim_hit) return;
    const Vec2i to(glm::floor(_aimed->grid().to_cells(_aim_hit->point)));
    if (_last_center == to) return;
    // A new stroke has no last center and starts at its goal, which gives one dab.
    const Vec2i from = _last_center.value_or(to), way = to - from;
    // As many steps as the longer side has cells. From (2, 3) to (5, 4) there are three: (3, 3),
    // (4, 4) and (5, 4). The start was painted the last time.
    const int steps = std::max({std::abs(way.x), std::abs(way.y), 1});
    for (int step = 1; step <= steps; ++step)
        _paint(from + Vec2i(glm::round(Vec2(way) * (float(step) / float(steps)))));
}

void SurfaceDrawingTool::_paint(Vec2i center) {
    const Vec2i corner = _brush_corner(center);
    const SurfaceGrid& grid = _aimed->grid();
    const int color = SurfaceDrawingPalette::get_number(_stroke_color_id);
    const std::string& artist = _with.session.get_local_identity_fingerprint();
    const size_t before = _fresh.size();
    bool lacks_ground = false;
    for (int y = corner.y; y < corner.y + _brush_size; ++y)
        for (int x = corner.x; x < corner.x + _brush_size; ++x) {
            const Vec2i cell(x, y);
            // Cells off the grid, and those that already have this color from this artist, needn't
            // be sent.
            if (!grid.has_cell(cell) || _aimed->is_painted(cell, color, artist)) continue;
            if (!_with.drawings.surfaces().find(grid, grid.get_cell_world_position(cell))) {
                lacks_ground = true;
                continue;
            }
            _fresh.push_back({_aimed->canvas_id(), _stroke_id, {x, y, _stroke_color_id}});
            // Shown before the host has answered, so that the brush doesn't lag behind.
            _aimed->show_wet(cell, color);
        }
    // Only when the whole dab brought nothing new. A brush that hangs partly over an edge paints
    // what it can and says nothing.
    if (lacks_ground && _fresh.size() == before) _say("no solid surface under this cell • paint beside it");
    _last_center = center;
}

// Sends one bundle and sets the time for the next. The queue must not be empty.
void SurfaceDrawingTool::_tell_fresh() {
    _next_telling = instance().clock().seconds() + EDIT_INTERVAL;
    // Copies, as the entry they come from is taken off the queue below while they are still
    // needed.
    const auto [canvas_id, stroke_id, _, guide] = _fresh.front();
    if (guide != NONE) {
        _fresh.pop_front();
        _with.service.request_guide_visibility(canvas_id, guide == RESTORE, guide == FINALIZE);
        return;
    }
    std::vector<SurfaceDrawingProtocol::CellEdit> edits;
    const size_t most = _with.service.most_cell_edits();
    // A bundle holds cells of one stroke on one grid, and no more than the service takes. With a
    // limit of 40, 100 cells go out as 40, 40 and 20, at least 0.045 seconds apart. A guide change
    // carries no stroke id and so ends the bundle too.
    while (!_fresh.empty() && edits.size() < most && _fresh.front().canvas_id == canvas_id &&
           _fresh.front().stroke_id == stroke_id) {
        edits.push_back(_fresh.front().edit);
        _fresh.pop_front();
    }
    _with.service.request_cell_edits(canvas_id, edits, _brush_size, stroke_id);
    // The grid may be gone by now. On the host there is nobody to wait for.
    if (SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(canvas_id))
        for (const auto& [x, y, color_id] : edits)
            canvas->await_answer({x, y}, SurfaceDrawingPalette::get_number(color_id),
                                 _with.session.is_host() ? 0 : MOST_ANSWER_SECONDS);
}

void SurfaceDrawingTool::undo_last_stroke() {
    // The button may still be held, and what follows must not go on with the stroke being undone.
    _end_stroke();
    // What the host hasn't heard of yet it needn't hear of.
    const std::string newest = _fresh.empty() ? "" : _fresh.back().stroke_id;
    // Taken from the back, down to where another stroke or a guide change begins. The wet cells
    // vanish with their entries.
    for (; !newest.empty() && !_fresh.empty() && _fresh.back().stroke_id == newest; _fresh.pop_back())
        if (SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(_fresh.back().canvas_id))
            canvas->wipe_wet({_fresh.back().edit.x, _fresh.back().edit.y});
    // If no part of that stroke was sent, it is undone already. If the service knows it as the
    // last one, some of it has gone out, and the host must take that back.
    if (!newest.empty() && newest != _with.service.get_last_stroke_id()) return _on_undo_finished(1);
    if (!_with.service.request_undo_last_stroke()) return _say("nothing to undo");
    _say_asked("undoing last stroke...");
}

// ---- What became of it

void SurfaceDrawingTool::_on_canvas_placed(const SurfaceDrawingCanvas& canvas) {
    if (_with.session.is_host())
        _say("shared grid placed • everyone can draw here");
    else if (_is_active &&
             canvas.state().creator_fingerprint == _with.session.get_local_identity_fingerprint())
        _say("shared grid placed • move and click to place another");
}

void SurfaceDrawingTool::_on_guide_changed(const SurfaceDrawingCanvas& canvas) {
    const bool is_host = _with.session.is_host();
    if (!is_host && !_is_active) return;
    // Asked first, for a finished grid is to be called finished whatever its guide looks like.
    if (canvas.is_finalized())
        _say(is_host ? "grid finalized • artwork remains editable through new grids"
                     : "grid finalized • new grids may overlap its artwork");
    else if (canvas.is_guide_visible())
        _say("grid guide restored");
    else
        _say(is_host ? "grid guide hidden" : "grid guide hidden • pixels now meet edge-to-edge");
}

void SurfaceDrawingTool::_on_undo_finished(int restored_count) {
    // Nothing restored means that the stroke could not be taken back, which is not the same as
    // having none to undo.
    _say(restored_count > 0 ? "last stroke undone" : "last stroke changed elsewhere and could not be undone");
}
