#pragma once

#include "engine/interface/Button.h"

class NotepadInkOutline;

// A button that is only handwriting on paper, circled in ink while it is hovered, focused, held or marked.
class NotepadInkAction : public Button {
public:
    static void describe(Fields& fields);

    // Applies the ink anew. Call it after changing the caption, the disabled state or how it takes focus.
    void refresh_ink_state();

    // A mark that stays without anybody near, such as around a favourite. Only where it is allowed.
    bool persistent_mark() const { return _persistent_mark; }
    void set_persistent_mark(bool is_marked);
    void set_allow_persistent_mark(bool is_allowed);

protected:
    void draw_focus(Painter& painter) override;
    void on_ready() override;
    void on_input(InputEvent& event) override;

private:
    void _refresh_mark();
    float _mark_strength() const;

    Color _ink_color{0.19f, 0.16f, 0.12f, 1};
    Color _disabled_ink_color{0.31f, 0.28f, 0.23f, 0.46f};
    bool _allow_persistent_mark = false, _persistent_mark = false;
    NotepadInkOutline* _outline = nullptr;
};
