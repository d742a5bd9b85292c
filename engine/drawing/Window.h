#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/core/Signal.h"
#include "engine/drawing/DrawingContext.h"
#include "engine/drawing/Picture.h"

class Instance;
class Renderer;
class Shader;
class Target;
class Texture;
class Window;
struct InputEvent;
union SDL_Event;

// A picture that lies over the world, such as the interface.
class Layer {
public:
    struct Result {
        const Texture* picture = nullptr; // with premultiplied alpha; none while there is nothing to see
        float pixel_size = 1;             // how many pixels of the window each of its pixels covers
        std::vector<Rect> parts = {}; // where there is something to see, in its pixels; empty for everywhere
        std::vector<Rect> opaque_parts = {}; // large ones through which nothing shines, in its pixels
        bool hides_all = false; // nothing shines through it, so the world and the layers below can rest
    };

    virtual ~Layer() = default;
    // Asked once a frame. Whoever answers draws anew only when something changed.
    virtual Result draw(Window& window) = 0;
};

// Where a game is seen, and what people do there. Draws the world and over it the layers, from the lowest up.
class Window : public Tracked {
public:
    // Check is_valid() before anything else.
    Window(Instance& instance, Vec2i size);
    ~Window();

    bool is_valid() const { return _context && _context->is_valid(); }
    Instance& instance() const { return _instance; }
    const std::shared_ptr<DrawingContext>& context() const { return _context; }

    Vec2i size() const { return _size; } // in pixels
    Signal<> size_changed;
    void set_size(Vec2i size);
    void set_title(const std::string& title);
    void set_icon(const Picture& picture);
    bool has_focus() const { return _has_focus; }
    // False while it is minimized or the like. Then nothing is drawn, and the display may rest.
    bool is_shown() const;
    // Takes it away at once, though something may still have to be saved. For that the process has a minute,
    // unless the window comes back.
    void set_leaving(bool is_leaving);
    Signal<bool> leaving_changed;
    double frames_per_second() const; // of the display, or a few for the others while nobody looks
    // Somebody closed the window or asked the process to end. When nobody listens, the game ends.
    Signal<> close_requested;

    // ---- Layers

    // Of two with one height the later one lies above.
    void add_layer(Layer& layer, int height = 0);
    void remove_layer(Layer& layer);

    // ---- Drawing

    void draw();
    Renderer& renderer() { return *_renderer; }
    // What the last frame showed, as a picture.
    Picture picture();

    // ---- Text and pointer

    // While somebody types, keys also arrive as text. The caret tells the input method where to open its
    // list.
    void begin_text_input(const Rect& caret);
    void end_text_input();
    std::string clipboard() const;
    void set_clipboard(const std::string& text);
    void set_pointer_visible(bool is_visible);
    void move_pointer(Vec2 position);
    // While something is dragged that has no end, such as a view that turns, the mouse is followed on where
    // the pointer can't go: it waits at the edge.
    void set_drag_endless(bool is_endless);

    // From the platform: something that happened in this window, or to the whole process.
    void take(const SDL_Event& event);
    void ask_to_close();
    uint32_t id() const;

private:
    struct Placed {
        Layer* layer;
        int height;
    };

    void _draw_world();
    void _hide_what_is_covered();
    void _join(bool is_upside_down);
    void _wait_for_last_picture();
    void _update_size();
    void _rest_text_input();
    Vec2 _to_pixels(float x, float y) const;
    void _push(InputEvent event);
    void _move_mouse(Vec2 position, Vec2 relative, uint32_t held_buttons);
    void _find_hidden_presses(uint32_t reported_buttons, Vec2 position);
    void _turn_wheel(Vec2 by, Vec2 position);

    Instance& _instance;
    void* _window = nullptr; // SDL_Window
    std::shared_ptr<DrawingContext> _context;
    std::unique_ptr<Renderer> _renderer;
    std::unique_ptr<Target> _world; // the game's own stage
    bool _is_world_seen = false;
    std::vector<Placed> _layers;
    std::vector<Layer::Result> _seen; // of the last frame
    // Drivers make a shader anew for each way of drawing, and some remember only the first until the next
    // start. So each way has its own.
    enum class Joined { WORLD, LOWEST_LAYER, LAYER };
    std::map<Joined, Shader> _joining;
    DrawingThing _no_vertices;
    Vec2i _size{0, 0};
    Vec2 _wheel{0, 0};
    uint32_t _held_buttons = 0; // since the window has the keyboard
    int _keyboard_layout = 0;
    bool _has_focus = true, _is_typing = false, _is_drag_endless = false;
    std::optional<Vec2> _waiting_pointer; // at the edge
    void* _last_picture = nullptr;        // GLsync
};
