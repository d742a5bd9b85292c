#pragma once

#include <optional>

#include "engine/interface/Control.h"

// How far something has come, from 0 to 100.
class ProgressBar : public Control {
public:
    ProgressBar() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    float value() const { return _value; }
    void set_value(float value);
    void set_styles(const Style& trough, const Style& fill);

protected:
    void draw(Painter& painter) override;

private:
    float _value = 0;
    std::optional<Style> _trough, _fill;
    Color _shine{0, 0, 0, 0}; // a line of light along what is done
};
