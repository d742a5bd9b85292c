#pragma once

#include "engine/interface/Button.h"

// The tab of a folder. It rises when it is selected, hovered or focused, and sinks away when its screen
// closes.
class OrganizerTab : public Button {
public:
    OrganizerTab();
    static void describe(Fields& fields);

    void set_palette_index(int index); // one of three colours
    int palette_index() const { return _palette_index; }

    void set_selected(bool is_selected, bool animate = true); // tells nobody
    void refresh_state(bool animate = true);
    void animate_entrance(double delay = 0);
    void settle_for_close();
    // How far the tab stands below its highest place.
    float visual_offset() const { return _visual_offset; }

protected:
    void on_ready() override;
    void draw(Painter& painter) override;
    void draw_content(Painter&) override {}
    void draw_focus(Painter& painter) override;

private:
    float _target_offset() const;
    void _set_visual_offset(float offset);
    void _move_to(float offset, double seconds, Curve curve, double delay = 0);
    void _on_toggled(bool is_pressed);
    Color _color() const;
    std::vector<Vec2> _outline(float inset) const;

    int _palette_index = 0;
    float _visual_offset;
    bool _is_selected = false, _is_motion_ready = false;
};
