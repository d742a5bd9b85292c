#include "game/ui/title/Rehearsal.h"

#include "engine/interface/Painter.h"

namespace {

// To a driver, pictures differ by which of their sides are powers of two.
constexpr struct {
    Vec2i picture;
    const char* shader = "";
    bool is_opaque = false;
} WAYS[] = {{{2, 2}, "pattern"},
            {{2, 2}, "pattern", true},
            {{2, 2}, "silhouette"},
            {{2, 3}, "silhouette"},
            {{3, 2}, "silhouette"},
            {{3, 3}, "silhouette"},
            {{2, 3}},
            {{3, 2}},
            {{3, 3}}};

} // namespace

void Rehearsal::on_frame(double) {
    if (!is_visible_in_tree()) return;
    if (_frame++ > std::size(WAYS)) return free();
    redraw();
}

void Rehearsal::draw(Painter& painter) {
    constexpr Rect ASIDE{{-3000, -3000}, {2900, 2900}};
    if (_frame < 2) return; // the title comes first
    const auto& [size, shader, is_opaque] = WAYS[_frame - 2];
    const auto picture = std::make_shared<Picture>(size);
    if (*shader) return painter.shaded(ASIDE, shader, {}, picture, is_opaque);
    painter.picture(picture, ASIDE);
    for (const float alpha : {0.5f, 1.0f}) painter.fill(ASIDE, Color().with_alpha(alpha));
    if (!_mirror) {
        _mirror = std::make_unique<Target>(painter.window(), Vec2i(3), Target::Depth::WITH_DEPTH);
        // So begins a layer of which only a part has changed, such as the clock.
        Target(painter.window(), Vec2i(3)).begin({}, Rect{{0, 0}, {1, 1}});
    }
    painter.texture(_mirror->texture(), ASIDE);
}
