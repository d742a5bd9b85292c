/*
 * Turns a button's state into the strength of the ink loop that its child draws. Signals of
 * pointer, focus and press all lead to one function, which works the strength out anew from the
 * current state, so nothing has to be remembered between them. The colours of the writing are set
 * apart from this and depend on the disabled state.
 */
#include "game/ui/components/NotepadInkAction.h"

#include "engine/core/Fields.h"
#include "engine/input/InputEvent.h"
#include "game/ui/components/NotepadInkOutline.h"

void NotepadInkAction::describe(Fields& fields) {
    Button::describe(fields);
    fields.add("ink_color", &NotepadInkAction::_ink_color);
    fields.add("disabled_ink_color", &NotepadInkAction::_disabled_ink_color);
    fields.add("allow_persistent_mark", &NotepadInkAction::set_allow_persistent_mark);
    fields.add("persistent_mark", &NotepadInkAction::set_persistent_mark);
}

void NotepadInkAction::on_ready() {
    Button::on_ready();
    _outline = &require<NotepadInkOutline>("InkOutline");
    for (Signal<>* change :
         {&pointer_entered, &pointer_left, &focus_entered, &focus_left, &held_down, &let_go})
        change->connect(this, &NotepadInkAction::_refresh_mark);
    refresh_ink_state();
}

void NotepadInkAction::set_allow_persistent_mark(bool is_allowed) {
    _allow_persistent_mark = is_allowed;
    // This also wipes a present mark; allowing marks again does not bring it back.
    if (!is_allowed) set_persistent_mark(false);
}

void NotepadInkAction::set_persistent_mark(bool is_marked) {
    // A mark asked for while none is allowed is dropped, not kept for later, so permission has to
    // come first.
    _persistent_mark = is_marked && _allow_persistent_mark;
    _refresh_mark();
}

void NotepadInkAction::refresh_ink_state() {
    const Color& base = is_disabled() ? _disabled_ink_color : _ink_color;
    const Color near = base.darkened(0.08f);
    set_styles({.normal = {{}, base},
                .hover = {{}, near},
                .pressed = {{}, base.darkened(0.16f)},
                .focus = {{}, near},
                .disabled = {{}, _disabled_ink_color}});
    _refresh_mark();
}

// The first state that applies wins: a marked button shows 0.78 at rest, 0.92 when hovered or
// focused and 1 while held. A disabled one shows no loop, even when marked.
float NotepadInkAction::_mark_strength() const {
    if (is_disabled()) return 0;
    if (is_held()) return 1;
    if (is_hovered() || has_focus()) return 0.92f;
    return _persistent_mark ? 0.78f : 0;
}

void NotepadInkAction::_refresh_mark() {
    // A mark can be set before on_ready has found the outline; on_ready then shows it.
    if (_outline) _outline->set_mark_strength(_mark_strength());
}

// The loop shows it already, except around what is disabled.
void NotepadInkAction::draw_focus(Painter& painter) {
    if (is_disabled()) Button::draw_focus(painter);
}

void NotepadInkAction::on_input(InputEvent& event) {
    // A click leaves no loop behind; keys and controllers keep theirs.
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::LEFT && !event.pressed)
        later([this] {
            release_focus();
            _refresh_mark();
        });
    Button::on_input(event);
}
