#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

// Words. With wrapping they are broken to its width.
class Label : public Control {
public:
    Label() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    const std::string& text() const { return _text; }
    void set_text(std::string text);
    void set_color(std::optional<Color> color);
    Color color() const { return _color ? *_color : look().text; }
    // A hard one, a pixel to the right and down: for words that stand on no panel.
    void set_shadow(const Color& color);
    // A box behind the words, as wide as these and its margins: for the same.
    void set_ground(const Style& ground);
    void set_alignment(TextAlign across, Align up = Align::BEGIN);
    void set_wraps(bool wraps);
    void set_line_height(float height); // 0: as the font wants it
    void set_indent(float indent);      // of lines that were broken off
    // Takes the room that it gets, such as in a row where it grows, and ends with "…" where that is too
    // little.
    void set_shortens(bool shortens);

    // Shows only the first ones, without breaking the lines anew.
    size_t character_count() const { return _layout().character_count(); }
    int visible_characters() const { return _visible_characters; }
    void set_visible_characters(int count); // -1 for all

protected:
    void draw(Painter& painter) override;
    Vec2 content_minimum_size() const override;
    void on_resized() override;
    std::string own_words() const override { return _text; }

private:
    const TextLayout& _layout() const;

    std::string _text;
    std::optional<Color> _color;
    Color _shadow{0, 0, 0, 0};
    Style _ground;
    TextAlign _across = TextAlign::LEFT;
    Align _up = Align::BEGIN;
    bool _wraps = false, _shortens = false;
    float _line_height = 0, _indent = 0;
    int _visible_characters = -1;

    // What the layout was made for.
    mutable TextLayout _made;
    mutable std::string _made_text;
    mutable float _made_width = -1;
    mutable TextAlign _made_across = TextAlign::LEFT;
};
