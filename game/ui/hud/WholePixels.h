#pragma once

#include "engine/interface/Control.h"

// A length or place inside a control, rounded to whole pixels of the interface, so that what moves slowly is
// drawn again only when somebody can tell.
template <class T>
T on_whole_pixels(const Node* inside, T length) {
    const auto* control = dynamic_cast<const Control*>(inside);
    const float pixels = control ? std::max(control->layer_transform().size(), 1e-3f) : 1;
    return glm::round(length * pixels) / pixels;
}
