/*
 * Gives the stage a smaller picture while somebody plays. WorldPixelationPostprocess derives a
 * grid from its pixel size and the seen size of the stage, and its ScreenGrid child sets or clears
 * the picture size. Both setters and a resized window lead to _refresh, which does nothing before
 * on_enter has made the grid.
 */
#include "game/world/WorldPixelationPostprocess.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"

void ScreenGrid::set_visible(bool visible) {
    _is_visible = visible;
    _apply();
}

void ScreenGrid::set_logical_grid_size(Vec2 size) {
    _size = size;
    _apply();
}

void ScreenGrid::_apply() {
    const bool is_on = _is_visible && _size.x >= 1 && _size.y >= 1;
    // A grid of less than one pixel either way counts as off, and no value takes the fixed size
    // away.
    instance().stage().set_picture_size(is_on ? std::optional(Vec2i(_size)) : std::nullopt);
}

void WorldPixelationPostprocess::on_enter() {
    if (!_grid) _grid = &add_new<ScreenGrid>("ScreenGrid");
    if (Window* window = instance().window())
        window->size_changed.connect(this, &WorldPixelationPostprocess::_refresh);
}

void WorldPixelationPostprocess::on_ready() { _refresh(); }

void WorldPixelationPostprocess::set_pixel_size(int size) {
    _pixel_size =
        std::clamp(size, PlayerSettings::MIN_WORLD_PIXEL_SIZE, PlayerSettings::MAX_WORLD_PIXEL_SIZE);
    _refresh();
}

void WorldPixelationPostprocess::set_gameplay_active(bool active) {
    _is_gameplay_active = active;
    _refresh();
}

Vec2i WorldPixelationPostprocess::get_grid_size() const {
    return PlayerSettings::get_world_grid_size(_pixel_size, instance().stage().seen_size());
}

void WorldPixelationPostprocess::_refresh() {
    if (!_grid) return;
    const bool is_on = _is_gameplay_active && _pixel_size != 1;
    // The size goes first, so that showing the grid does not apply an outdated one.
    if (is_on) _grid->set_logical_grid_size(get_grid_size());
    _grid->set_visible(is_on);
}
