#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Node.h"
#include "engine/core/Value.h"
#include "engine/interface/Style.h"
#include "engine/interface/Theme.h"
#include "engine/interface/Transform2D.h"

class Interface;
class ControlLayer;
class Painter;

enum class Side { LEFT, TOP, RIGHT, BOTTOM, NEXT, PREVIOUS };
enum class Align { FILL, BEGIN, CENTER, END };

// A rectangle of the interface. Its place, turn, scale and opacity act on everything inside it, in drawing
// and under the pointer alike. Lengths are in units of the layer, whatever the window's size.
class Control : public Node {
public:
    enum class Pointer {
        STOP,  // takes the pointer; nothing behind sees it
        PASS,  // sees it; what it doesn't use goes on to its parent and to the world
        IGNORE // is not there for the pointer, though its children are
    };

    static void describe(Fields& fields);

    // ---- Place

    // The upper left corner in the parent, before pivot, turn and scale.
    Vec2 position() const { return _position; }
    Vec2 size() const { return _size; }
    Rect rect() const { return {{0, 0}, _size}; }
    void set_position(Vec2 position);
    void set_size(Vec2 size);

    // The parts of the parent's size (0 to 1) from which the four edges keep their distance.
    void set_anchors(Vec2 least, Vec2 most);
    // Where the four edges lie, measured from their anchors.
    void set_offsets(Sides offsets);
    void fill_parent(Sides margins = {});

    // The point that stays where it is when the control turns or grows.
    Vec2 pivot() const { return _pivot.value_or(_size * 0.5f); }
    void set_pivot(Vec2 pivot) { _set(_pivot, std::optional(pivot)); }
    void set_pivot_centered() { _set(_pivot, std::optional<Vec2>()); } // whatever the size
    float rotation() const { return _rotation; }
    void set_rotation(float radians) { _set(_rotation, radians); }
    Vec2 scale() const { return _scale; }
    void set_scale(Vec2 scale) { _set(_scale, scale); }
    float opacity() const { return _opacity; }
    void set_opacity(float opacity) { _set(_opacity, opacity); }

    Transform2D transform() const { return Transform2D::make(_position, _rotation, _scale, pivot()); }
    // What moves it as a whole, such as the opening of a page. Stop it before another one begins.
    Animation motion;
    // To the units of the layer, and to pixels of the window.
    Transform2D layer_transform() const;
    Transform2D window_transform() const;

    // A control is never smaller than this and than what it holds.
    Vec2 minimum_size() const;
    Vec2 own_minimum_size() const { return _minimum_size; }
    void set_minimum_size(Vec2 size);
    // For the container around it: how much of the spare room it takes, and where it stands across.
    float grow() const { return _grow; }
    void set_grow(float grow);
    Align align() const { return _align; }

    // ---- Being seen

    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible);
    bool is_visible_in_tree() const;
    // While it isn't usable, nothing in it can be pressed or take the focus, though all can be seen: a page
    // that is still moving, or one behind a question.
    bool is_usable() const { return _is_usable; }
    void set_usable(bool usable);
    // Siblings with a higher z are drawn later and hit earlier; below 0, also before what their parent holds.
    int z() const { return _z; }
    void set_z(int z) { _set(_z, z); }
    bool clips() const { return _clips; }
    void set_clips(bool clips) { _set(_clips, clips); }
    // Draws this control anew in the next picture.
    void redraw();

    void set_theme(std::shared_ptr<Theme> theme);
    const Theme::Look& look() const;
    const std::shared_ptr<const Font>& font() const;
    float font_size() const { return _font_size > 0 ? _font_size : look().font_size; }
    // From content/, such as fonts/standard.
    void set_font(std::string path);
    void set_font_size(float size);

    // ---- Pointer

    // Until it is told, a plain Control only holds others and ignores the pointer; what is made from it stops
    // it.
    Pointer pointer() const;
    void set_pointer(Pointer mode);
    // Whether a point of its own rectangle belongs to it, for round controls.
    virtual bool has_point(Vec2 point) const { return rect().contains(point); }
    bool is_hovered() const;
    const std::string& tooltip() const { return _tooltip; }
    void set_tooltip(std::string text);
    // What it is called by whoever can't see it: what was said here, or else its words or its tooltip.
    std::string accessible_name() const;
    void set_accessible_name(std::string name) { _accessible_name = std::move(name); }

    // ---- Focus, one for the whole interface

    bool can_focus() const { return _can_focus; }
    void set_can_focus(bool can_focus);
    bool has_focus() const;
    // Does nothing while it is hidden or takes no focus.
    void grab_focus();
    void release_focus();
    // Whether it would get the focus if somebody gave it now.
    bool may_take_focus() const;
    // Where the focus goes in a direction; the control itself means that it stays. One that can't take it
    // hands it on to its own neighbour. Without one, the nearest control in that direction.
    void set_neighbor(Side side, Control* neighbor) { _neighbors[int(side)] = neighbor; }
    Control* neighbor(Side side) const { return _neighbors[int(side)].get(); }
    // Where the focus comes in when what is in here is nearest; without one, at that.
    void set_entrance(Control* entrance) { _entrance = entrance; }
    Control* entrance() const { return _entrance.get(); }
    // Keys lead the focus nowhere else once it is in here; and when what has it goes, the nearest one that is
    // left in here takes it.
    bool keeps_focus() const { return _keeps_focus; }
    void set_keeps_focus(bool keeps_focus) { _keeps_focus = keeps_focus; }

    // ---- Drag and drop: a small dictionary goes from one control to another

    // What is dragged when a drag begins at this point; nothing means no drag. May set the preview.
    virtual std::optional<Value> drag_data(Vec2 /*point*/) { return std::nullopt; }
    virtual bool can_drop(Vec2 /*point*/, const Value& /*data*/) { return false; }
    virtual void drop(Vec2 /*point*/, const Value& /*data*/) {}

    // ---- News

    Signal<> resized;
    Signal<> visibility_changed;
    Signal<> pointer_entered, pointer_left;
    Signal<> focus_entered, focus_left;
    // Before the control itself sees it. Positions are in its own units.
    Signal<InputEvent&> input_received;

protected:
    // Answers the button of that name in here.
    void when_pressed(std::string_view button, std::function<void()> answer);

    // Behind the children, and between those with a z below 0 and the others. What stands out of its
    // rectangle by more than Painter::OVERHANG may be missing where the rectangle is out of sight.
    virtual void draw(Painter&) {}
    virtual void draw_content(Painter&) {}
    // Over everything inside, while it has the focus and somebody walks by keys: they must see where they
    // are.
    virtual void draw_focus(Painter& painter);
    virtual void on_input(InputEvent&) {}
    // What had the focus inside has left this key unused.
    virtual void on_key_inside(InputEvent&) {}
    // Whether a key writes into it, so that nobody else may take it for a shortcut.
    virtual bool types_with(const InputEvent& /*key*/) const { return false; }
    // Whether it follows the pointer while it is pressed, as a slider does. Where it doesn't, that moves the
    // list that it is in.
    virtual bool follows_pointer() const { return false; }
    virtual void on_resized() {}
    // A press that began here will not end here: it became a drag, or the control was hidden.
    virtual void on_press_cancelled() {}
    // Reaches every control when any drag ends, dropped or not.
    virtual void on_drag_ended(bool /*dropped*/) {}
    // What its own content needs.
    virtual Vec2 content_minimum_size() const { return {0, 0}; }
    virtual std::string own_words() const { return {}; }
    // A container puts its children into place. Others leave them at their anchors.
    virtual bool arranges_children() const { return false; }
    virtual void arrange_children() {}
    void on_enter() override;
    void on_leave() override;
    void on_child_added(Node& child) override;
    void on_child_removed(Node& child) override;

    // Call when what content_minimum_size() says may have changed.
    void minimum_size_changed();
    // For new words or the like inside the same rectangle: lays out anew only what needs another size, and
    // else draws nothing but this place.
    void content_changed();
    // For containers: places a child without touching its anchors.
    static void place(Control& child, Rect rect);
    std::vector<Control*> shown_children() const; // in the order of drawing
    Interface& interface() const;

private:
    friend class Interface;
    friend class Painter;

    template <class T>
    void _set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        redraw();
    }
    Vec2 _parent_size() const;
    void _apply_anchors();
    void _set_rect(Vec2 position, Vec2 size);
    void _request_arrangement();
    void _look_changed();
    // Around itself and everything inside it, in its own units.
    const Rect& _extent() const;

    Vec2 _position{0, 0}, _size{0, 0};
    Vec2 _anchor_least{0, 0}, _anchor_most{0, 0};
    Sides _offsets;
    Vec2 _minimum_size{0, 0};
    std::optional<Vec2> _pivot = Vec2(0, 0); // none for the middle
    Vec2 _scale{1, 1};
    float _rotation = 0, _opacity = 1, _grow = 0;
    int _z = 0;
    Align _align = Align::FILL;
    std::optional<Pointer> _pointer;
    bool _is_visible = true, _clips = false, _can_focus = false, _is_usable = true, _keeps_focus = false,
         _needs_arrangement = false;
    std::shared_ptr<Theme> _theme;
    std::shared_ptr<const Font> _font;
    std::string _font_path, _theme_path; // looked up on entering
    float _font_size = 0;
    std::string _tooltip, _accessible_name;
    std::array<Ref<Control>, 6> _neighbors;
    Ref<Control> _entrance;

    // Measured once, until something in it changes.
    mutable std::optional<Vec2> _known_minimum_size;
    mutable std::optional<Rect> _known_extent;
};
