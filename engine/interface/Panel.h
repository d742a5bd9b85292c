#pragma once

#include <optional>

#include "engine/interface/Control.h"

// A box that keeps its children inside its margins, each as large as the room.
class Panel : public Control {
public:
    static void describe(Fields& fields);

    // Its own look; without one, the theme's.
    const Style& style() const { return _style ? *_style : look().panel; }
    void set_style(const Style& style);

protected:
    void draw(Painter& painter) override;
    Vec2 content_minimum_size() const override;
    bool arranges_children() const override { return true; }
    void arrange_children() override;

private:
    std::optional<Style> _style;
};
