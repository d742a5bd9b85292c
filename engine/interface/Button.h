#pragma once

#include "engine/drawing/Picture.h"
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

// Something to press: with the pointer, or with ui_accept while it has the focus.
class Button : public Control {
public:
    Button() { set_can_focus(true); }
    static void describe(Fields& fields);

    Signal<> pressed;
    Signal<bool> toggled;
    Signal<> held_down, let_go;

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    void set_text_alignment(TextAlign across);
    // Whether the button grows with its caption.
    void set_fits_text(bool fits);
    // Takes the width that it gets, and ends its caption with "…" where that is too little.
    void set_shortens(bool shortens);
    const std::shared_ptr<const Picture>& icon() const { return _icon; }
    void set_icon(std::shared_ptr<const Picture> icon);
    void set_icon_width(float width); // 0 for the icon's own

    bool is_disabled() const { return _is_disabled; }
    void set_disabled(bool disabled);
    bool is_toggle() const { return _is_toggle; }
    void set_toggle(bool is_toggle) { _is_toggle = is_toggle; }
    bool is_pressed() const { return _is_pressed; } // the state of a toggle
    void set_pressed(bool is_pressed);
    void set_pressed_quietly(bool is_pressed); // tells nobody
    bool is_held() const { return _is_held; }
    // As if a person had pressed it.
    void press();

    const ButtonStyles& styles() const { return _styles ? *_styles : look().button; }
    void set_styles(const ButtonStyles& styles);

protected:
    void draw(Painter& painter) override;
    void draw_content(Painter& painter) override;
    void draw_focus(Painter& painter) override;
    void on_enter() override;
    void on_input(InputEvent& event) override;
    void on_press_cancelled() override { _set_held(false); }
    Vec2 content_minimum_size() const override;
    std::string own_words() const override { return _text; }
    const StateStyle& state_style() const;
    // What it keeps free behind its caption, for a sign.
    virtual float room_for_sign() const { return 0; }

private:
    void _set_held(bool held);
    const TextLayout& _layout() const;
    Vec2 _icon_size() const;
    float _icon_room() const; // with the gap before the caption

    std::string _text, _icon_path;
    std::shared_ptr<const Picture> _icon;
    std::optional<ButtonStyles> _styles;
    TextAlign _across = TextAlign::CENTER;
    float _icon_width = 0;
    bool _fits_text = true, _shortens = false;
    bool _is_disabled = false, _is_toggle = false, _is_pressed = false, _is_held = false;
    mutable TextLayout _made;
    mutable std::string _made_text;
    mutable float _made_width = -1;
};
