#pragma once

#include <deque>

#include "engine/core/Node.h"
#include "engine/physics/Physics.h"
#include "game/drawing/SurfaceDrawingPlacement.h"
#include "game/drawing/SurfaceDrawingProtocol.h"
#include "game/player/Belongings.h"

class ControllerMappingManager;
class GroundCover;
class DrawableSurfaces;
class FishingSpot;
class NetworkSession;
class NetworkSurfaceDrawingService;
class Player;
class SurfaceDrawingCanvas;
class SurfaceDrawings;
struct InputEvent;

// What this machine's player does with the art kit: he lays grids on the ground and paints their cells. He
// sees his paint at once; the host hears of it as fast as it listens.
class SurfaceDrawingTool : public Node {
public:
    enum GuideAction { NONE, HIDE, RESTORE, FINALIZE };

    struct Collaborators {
        Player& player;
        NetworkSession& session;
        NetworkSurfaceDrawingService& service;
        SurfaceDrawings& drawings;
        const ControllerMappingManager& controllers;
        FishingSpot& fishing_spot;
    };
    explicit SurfaceDrawingTool(const Collaborators& collaborators);

    // ---- On and off

    bool can_activate() const;
    bool is_active() const { return _is_active; }
    void activate(); // or tells him what he misses
    void deactivate();
    void toggle() { _is_active ? deactivate() : activate(); }
    // Whether the event was for painting. Where it may not be open, it closes.
    bool handle_input(InputEvent& event, bool can_open);
    // A button is held down for it, and its release is to reach it wherever the pointer is then.
    bool is_held() const { return !_stroke_id.empty() || _is_looking_around; }

    // ---- What the toolbar sets. False when the player doesn't own it.

    bool is_placement_mode() const { return _mode.is_placing; } // else the marker is out
    void set_placement_mode(bool is_placing);
    std::string get_color_id() const { return _color_ids[_color_index]; }
    bool set_color_id(std::string_view color_id);
    bool is_eraser_mode() const { return _mode.is_eraser; }
    void set_eraser_mode(bool is_eraser);
    int get_brush_size() const { return _brush_size; }
    bool set_brush_size(int size);
    int get_grid_size() const { return _grid_size; }
    bool set_grid_size(int size);
    // For the next click on a grid. Arming it again calls it off.
    bool arm_guide_action(GuideAction action);
    GuideAction get_armed_guide_action() const { return _armed; }
    void undo_last_stroke();

    struct HudState {
        bool is_active;
        std::string mode_name, color_name;
        Color color_value;
        int brush_size, grid_size;
        std::string status; // a word on what is going on; empty when there is none
    };
    Signal<const HudState&> hud_state_changed;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    // A cell that was painted here, or what is to become of a grid, and is still to be told.
    struct Fresh {
        std::string canvas_id, stroke_id;
        SurfaceDrawingProtocol::CellEdit edit{};
        GuideAction guide = NONE;
    };
    struct Mode {
        bool is_placing = false, is_eraser = false;
    };

    // Some cells of a grid that are shown on the ground.
    struct Preview {
        struct Place {
            Vec3 origin, normal, tangent;
            int grid_size;
            Vec2i first_cell, cells;
            bool operator==(const Place&) const = default;
        };
        void lay(const DrawableSurfaces& surfaces, const SurfaceGrid& grid, Vec2i first_cell, Vec2i cells,
                 float lift);

        GroundCover* cover = nullptr;
        std::optional<Place> laid{};
    };

    // What keeps him from painting now.
    const char* _find_obstacle() const;
    void _say(const std::string& status);
    void _say_how(const char* with_mouse);
    void _say_asked(const char* status);
    void _refresh_belongings();
    void _choose_color(size_t index);
    void _change_mode(Mode mode);
    bool _disarm(); // back to what was before
    bool _take_key(const InputEvent& event);
    bool _take_button(const InputEvent& event);

    void _point_at(Vec2 place);
    void _aim();
    void _show_previews();
    SurfaceDrawingPlacement::Result _resolve_placement() const;

    void _place();
    const char* _find_crowding() const;
    void _guide(GuideAction action);
    void _guide_aimed(GuideAction action);

    void _begin_stroke(bool erases);
    bool _end_stroke(); // false when there was none
    void _paint_to_pointer();
    void _paint(Vec2i center);
    Vec2i _brush_corner(Vec2i center) const { return center - (_brush_size - 1) / 2; }
    void _tell_fresh();

    void _on_canvas_placed(const SurfaceDrawingCanvas& canvas);
    void _on_guide_changed(const SurfaceDrawingCanvas& canvas);
    void _on_undo_finished(int restored_count);

    Collaborators _with;
    bool _is_active = false, _has_controller = false;
    Mode _mode;
    int _brush_size = 1, _grid_size = SurfaceDrawingProtocol::DEFAULT_GRID_SIZE;
    std::vector<std::string> _color_ids{""};
    size_t _color_index = 0;
    GuideAction _armed = NONE;
    Mode _before_armed;
    bool _is_looking_around = false;

    Vec2 _pointer{0, 0}; // in pixels of the window
    std::optional<Physics::Hit> _aim_hit;
    Ref<SurfaceDrawingCanvas> _aimed; // never a finished one

    std::string _stroke_id; // empty without one
    std::string _stroke_color_id;
    std::optional<Vec2i> _last_center;
    std::deque<Fresh> _fresh;
    double _next_telling = 0;

    Animation _awaited_answer;
    Preview _brush_preview, _placement_preview;
};
