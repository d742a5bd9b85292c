#pragma once

#include <memory>

#include "engine/core/Signal.h"
#include "engine/interface/Style.h"

class Content;
class Font;

// What the controls below one node look like where they say nothing of their own. Shared: a change shows at
// once wherever the theme is used.
class Theme : public Tracked {
public:
    struct Look {
        std::shared_ptr<const Font> font;
        float font_size = 18;
        Color text;
        ButtonStyles button;
        FieldStyles field;
        Style panel, dialog, tooltip, progress_trough, progress_fill;
        Color tooltip_text;

        // From a record below content/, such as ui/theme.
        static std::shared_ptr<const Look> load(Content& content, const std::string& path);
    };

    explicit Theme(Look look) : _look(std::move(look)) {}

    const Look& look() const { return _look; }
    void set_look(Look look) {
        _look = std::move(look);
        changed.emit();
    }

    Signal<> changed;

private:
    Look _look;
};
