#pragma once

#include "engine/interface/ControlLayer.h"
#include "engine/interface/Focus.h"
#include "engine/interface/Panel.h"

class Button;
class Column;
class Label;
class ScrollArea;

// A window within the window that wants an answer. While it is open, nothing behind it hears anything.
class Dialog : public ControlLayer {
public:
    Dialog();

    Signal<> confirmed;
    Signal<> cancelled;                      // also by Escape
    Signal<const std::string&> other_chosen; // the action of an extra button; the dialog stays open

    void set_title(std::string title);
    void set_text(std::string text);
    void center_text(); // for a question of a few words
    void set_confirm_text(std::string text);
    void set_cancel_text(std::string text); // empty: no such button, and Escape confirms
    Button& add_button(std::string text, std::string action);
    Button& confirm_button() const { return *_confirm; }
    Button& cancel_button() const { return *_cancel; }
    void set_theme(std::shared_ptr<Theme> theme);

    // In the middle of the window, as large as it wants to be or as the window allows.
    // May be called again while it is open, and from within its own answers or those of another one, over
    // which it then lies. Closing gives the focus back.
    void open(Vec2 size);
    void close();
    bool is_open() const { return is_visible(); }
    // How many pixels of the window one of its units covers: more than one on a large display.
    float scale() const;

    // Hides first, then tells.
    void confirm();
    void cancel();

protected:
    // What stands between the text and the buttons.
    Column& content() const { return *_content; }
    Panel& panel() const { return *_panel; }
    // For what leans over its upper edge.
    void keep_free_above(float height);
    void on_ready() override;
    // Asked before it closes with a yes. Whoever still misses something says so and stays open.
    virtual bool can_confirm() { return true; }
    void on_first_input(InputEvent& event) override;
    void on_unused_input(InputEvent& event) override;

private:
    bool _is_uppermost() const; // of all that are open
    void _keep_focus();
    void _place();
    void _center();

    Panel* _panel;
    Label *_title, *_text;
    ScrollArea* _scroll;
    Column* _content;
    Button *_confirm, *_cancel;
    Node* _buttons;
    Focus::Place _focus_before;
    Ref<Control> _focused_inside;
    Vec2 _wanted{480, 240};
    float _free_above = 0;
};
