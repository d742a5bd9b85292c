#pragma once

#include <optional>

#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

enum class Key : int;

// A place to type in: with selection, clipboard, undo and input methods, in any script. On several lines.
class TextArea : public Control {
public:
    TextArea() : TextArea(true) {}
    static void describe(Fields& fields);

    Signal<> text_changed; // by a person
    Signal<> submitted;    // Enter in a field of one line

    const std::string& text() const { return _text; }
    void set_text(std::string text); // tells nobody
    void set_placeholder(std::string text);
    void set_most_characters(int count); // 0 for as many as one likes
    void set_editable(bool editable);

    size_t caret() const { return _caret; }
    void set_caret(size_t character);
    void select_all();
    std::string selected_text() const;
    void clear();

    const FieldStyles& styles() const { return _styles ? *_styles : look().field; }
    void set_styles(const FieldStyles& styles);

protected:
    explicit TextArea(bool has_lines);
    void draw(Painter& painter) override;
    void on_ready() override;
    void on_resized() override { _keep_caret_in_view(); }
    void on_input(InputEvent& event) override;
    void on_press_cancelled() override { _is_selecting = false; }
    bool types_with(const InputEvent& key) const override;
    bool follows_pointer() const override { return true; }
    Vec2 content_minimum_size() const override;
    std::string own_words() const override { return _placeholder; }
    // What is shown in place of each character; nothing for the character itself.
    virtual std::string shown_text() const { return _text; }

private:
    struct Memory {
        std::string text;
        size_t caret;
    };

    bool _take_key(const InputEvent& event);
    bool _take_shortcut(const InputEvent& event);
    void _select_word(size_t place);
    void _move(size_t to, bool selects);
    void _write(std::string_view text);
    void _replace_selection(std::string_view text);
    void _delete(size_t from, size_t to);
    bool _scroll(float by);
    void _remember();
    void _restore(std::vector<Memory>& from, std::vector<Memory>& to);
    size_t _next_character(size_t from, int way) const;
    size_t _next_word(size_t from, int way) const;
    Rect _room() const;
    const TextLayout& _layout() const;
    void _keep_caret_in_view();
    void _tell_input_method();
    Rect _caret_on_window() const;
    Rect _writes_at() const; // on the window

    const bool _has_lines;
    std::string _text, _placeholder, _composed;
    size_t _caret = 0, _anchor = 0; // what lies between them is selected
    int _most_characters = 0;
    bool _is_editable = true, _is_selecting = false, _is_caret_shown = true;
    Vec2 _offset{0, 0};
    std::vector<Memory> _undo, _redo;
    std::optional<FieldStyles> _styles;
    Key _last_pressed{}; // since it has the focus
    Animation _blinking;
    mutable TextLayout _made;
    mutable std::string _made_text;
    mutable float _made_width = -1;
};

// On one line.
class TextField : public TextArea {
public:
    TextField() : TextArea(false) {}
    static void describe(Fields& fields);

    void set_secret(bool is_secret); // shows dots

protected:
    std::string shown_text() const override;

private:
    bool _is_secret = false;
};
