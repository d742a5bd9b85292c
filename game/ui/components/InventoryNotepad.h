#pragma once

#include "engine/drawing/Picture.h"
#include "engine/interface/Panel.h"
#include "engine/interface/TextLayout.h"

// A sheet of squared paper with a handwritten title, behind whatever is written on it.
class InventoryNotepad : public Panel {
public:
    static constexpr Color INK_COLOR{0.16f, 0.16f, 0.14f, 1};
    static constexpr float CONTENT_MARGIN_LEFT = 18, CONTENT_MARGIN_TOP = 98, CONTENT_MARGIN_RIGHT = 18,
                           CONTENT_MARGIN_BOTTOM = 16;
    static constexpr const char* HANDWRITTEN_FONT = "fonts/handwritten"; // below content/
    static constexpr float NOTEPAD_CANONICAL_OVERSCAN = 1.2f;
    static constexpr Vec2 NOTEPAD_ART_OFFSET{10, 20};

    static void describe(Fields& fields);

    void set_title_text(std::string text);

    // Where the sheet is drawn. It overhangs its host, and nothing of it is left when either has no size.
    Rect get_art_rect() const;
    static Rect get_art_rect_for_host(Vec2 host_size, Vec2 picture_size);

    // Gives a control and all that it holds now the handwriting, and the labels in it the ink.
    static void apply_handwritten_to(Control& root);
    static Style make_layout_style(bool with_content_margins = true);

protected:
    void draw(Painter& painter) override;
    void on_ready() override;

private:
    std::string _title_text = "notes";
    bool _inset_content = true;
    std::shared_ptr<const Picture> _sheet;
    TextLayout _title;
};
