#pragma once

#include "engine/core/Node.h"
#include "game/settings/PlayerSettings.h"

// Draws the world of a stage in fewer and larger pixels while it is visible.
class ScreenGrid : public Node {
public:
    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible);
    Vec2 logical_grid_size() const { return _size; }
    void set_logical_grid_size(Vec2 size);

private:
    void _apply();

    Vec2 _size{0, 0};
    bool _is_visible = false;
};

// Makes the world look like big pixels while somebody plays. The interface has pixels of its own.
class WorldPixelationPostprocess : public Node {
public:
    void set_pixel_size(int size);
    void set_gameplay_active(bool active);
    // For the size of the pixels and of the window.
    Vec2i get_grid_size() const;

protected:
    void on_enter() override;
    void on_ready() override;

private:
    void _refresh();

    int _pixel_size = PlayerSettings::DEFAULT_WORLD_PIXEL_SIZE;
    bool _is_gameplay_active = false;
    Ref<ScreenGrid> _grid;
};
