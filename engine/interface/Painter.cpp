/*
 * Turns a tree of controls into triangles and draws them onto a target. paint() walks the tree,
 * and the controls call back into the shape methods, which append corners in target pixels and
 * open a new batch where texture, shader, clip or blending changes. Nothing reaches the target
 * until _flush() draws the batches in order, so the walk can be thrown away and repeated when the
 * sheet of letters is full. Small shapes take their color from a white dot on that sheet and so
 * share batches with text. Opaque and drawn areas are noted for the caller.
 */
#include "engine/interface/Painter.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/interface/Control.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"

namespace {

constexpr int LETTERS_SIDE = 1024, MOST_LETTERS_SIDE = 4096;
constexpr int STEPS = 4; // places of a letter within a pixel
// The place of the white dot in the sheet, for corners that belong to no picture. The dot must be
// written again whenever the sheet is replaced.
constexpr Vec2 WHITE(0);

Picture white_dot() {
    Picture dot(Vec2i(2));
    std::ranges::fill(dot.pixels(), uint8_t(255));
    return dot;
}

bool covers(const Rect& large, const Rect& small) {
    return large.contains(small.position) && large.end().x >= small.end().x && large.end().y >= small.end().y;
}

} // namespace

Painter::Painter(Window& window)
    : _window(window), _shader(window, "interface"), _plain_shader(window, "interface", {"PLAIN"}),
      _vertices(window, {{2}, {2}, {4, Vertices::BYTES}}), _letters(window, Vec2i(LETTERS_SIDE)) {
    _letters.write({0, 0}, white_dot());
}

Painter::~Painter() = default;

// ---- What controls call

void Painter::_cover(const Rect& on_target) {
    const Rect place = _clip ? overlap(on_target, *_clip) : on_target;
    const Vec2 end = place.end();
    if (place.position.x > 0 || place.position.y > 0 || end.x < _target_size.x || end.y < _target_size.y)
        return _keep_opaque(place);
    _hides_all = true;
    _batches.clear();
    _corners.clear();
}

void Painter::_keep_opaque(const Rect& place) {
    constexpr float LEAST_AREA = 2500;
    // Areas that do not overlap may have negative sizes, and -60 times -60 would pass as 3600.
    // Hence both sides are tested before the product.
    if (place.size.x <= 0 || place.size.y <= 0 || place.size.x * place.size.y < LEAST_AREA) return;
    const auto is_around = [&](const Rect& known) { return covers(known, place); };
    if (std::ranges::none_of(_opaque_parts, is_around)) _opaque_parts.push_back(place);
}

void Painter::fill(const Rect& rect, const Color& color) {
    // A turned rectangle does not fill the upright one around it, so it is not noted as a cover.
    if (_is_upright() && color.a * _opacity >= 1) _cover(_on_whole_pixels(rect));
    const Vec2 corners[] = {
        rect.position, {rect.end().x, rect.position.y}, rect.end(), {rect.position.x, rect.end().y}};
    _triangle_fan(corners, color);
}

void Painter::box(const Rect& rect, const Style& style) {
    // Upright boxes are drawn in whole pixels, so that a border is equally wide on all sides.
    const Transform2D transform = _transform;
    const bool is_upright = _is_upright();
    const float unit = is_upright ? transform.size() : 1;
    // Turns a length into whole pixels, at least one: at a scale of 1.5 a border of 1 becomes 2.
    // In a turned box it stays in units, for the transform to scale later.
    const auto length = [&](float units) {
        return is_upright && units > 0 ? std::max(std::round(units * unit), 1.0f) : units;
    };
    const Rect outer = is_upright ? _on_whole_pixels(rect) : rect;
    // outer is now in target pixels, and with the old transform it would be scaled twice. The end
    // of the method puts the transform back.
    if (is_upright) _transform = {};

    const Vec2 half = outer.size * 0.5f;
    Radii radii;
    float longest = 0;
    for (size_t i = 0; i < radii.size(); ++i) {
        const float wanted = style.corner_radius.radii[i] * unit;
        // A radius that reaches the longer half makes an ellipse, a smaller one is held to the
        // shorter half. In a box of 200 by 40, a radius of 30 becomes 20 and gives round ends,
        // while 100 becomes 100 by 20.
        radii[i] = wanted >= std::max(half.x, half.y) ? half : Vec2(std::min({wanted, half.x, half.y}));
        longest = std::max({longest, radii[i].x, radii[i].y});
    }
    const float width = style.border.a > 0 ? std::min({length(style.border_width), half.x, half.y}) : 0;
    if (is_upright && style.fill.a * _opacity >= 1) {
        // Round corners leave a rectangle between them that nearly touches their curves.
        const float inset = std::ceil(width + longest * 0.3f);
        _cover({outer.position + Vec2(inset), outer.size - Vec2(2 * inset)});
    }
    const float pixels = longest * _transform.size();
    // A corner of 20 pixels gets 10 steps, one of 4 pixels gets 3, and one under a pixel gets a
    // single point.
    const int steps = pixels < 1 ? 0 : std::clamp(int(pixels / 2), 3, 24);
    if (style.shadow.a > 0) {
        // A shadow is a flat shape, not a blur.
        const float size = length(style.shadow_size);
        const Vec2 offset(std::round(style.shadow_offset.x * unit), std::round(style.shadow_offset.y * unit));
        // The radii grow with the shape, so its curves stay parallel to those of the box.
        _triangle_fan(
            _rounded({outer.position + offset - Vec2(size), outer.size + Vec2(2 * size)}, radii, size, steps),
            style.shadow);
    }
    const std::vector<Vec2> inner =
        _rounded({outer.position + Vec2(width), outer.size - Vec2(2 * width)}, radii, -width, steps);
    // Both outlines come from the same steps and so have equally many points, as _ring() requires.
    // The fill covers just the inner one, so a translucent border does not show it beneath.
    if (width > 0) _ring(_rounded(outer, radii, 0, steps), inner, style.border);
    _triangle_fan(inner, style.fill);
    _transform = transform;
}

void Painter::ring(const Rect& rect, const Style& around, const Color& color) {
    constexpr float GAP = 2;
    const float inset = around.border_width + GAP;
    Style style;
    style.border = color;
    style.border_width = 2;
    style.corner_radius = around.corner_radius;
    for (float& radius : style.corner_radius.radii)
        radius = std::max(std::min({radius, rect.size.x / 2, rect.size.y / 2}) - inset, 0.0f);
    box({rect.position + Vec2(inset), rect.size - Vec2(2 * inset)}, style);
}

void Painter::polygon(std::span<const Vec2> points, const Color& color) { _triangle_fan(points, color); }

void Painter::circle(Vec2 center, float radius, const Color& color) {
    ellipse({center - Vec2(radius), Vec2(2 * radius)}, color);
}

void Painter::ellipse(const Rect& rect, const Color& color) {
    // About one point for a pixel of the longer side, so that large ellipses stay round and small
    // ones stay cheap.
    const int count = std::clamp(int(std::max(rect.size.x, rect.size.y) * _transform.size()), 12, 96);
    std::vector<Vec2> points(count);
    for (int i = 0; i < count; ++i) {
        const float angle = float(i) / float(count) * float(2 * PI);
        points[size_t(i)] = rect.center() + rect.size * 0.5f * Vec2(std::cos(angle), std::sin(angle));
    }
    _triangle_fan(points, color);
}

void Painter::line(std::span<const Vec2> points, float width, const Color& color) {
    if (points.size() < 2) return;
    _use(&_letters);
    // Half a pixel on each side runs out to nothing. A line thinner than a pixel is fainter instead.
    const float pixels = width * _transform.size(), half = std::max(pixels, 1.0f) / 2;
    const auto full = _premultiplied(color.with_alpha(color.a * std::min(pixels, 1.0f)));
    constexpr std::array<uint8_t, 4> CLEAR{};
    std::vector<Vec2> places, normals;
    // Places are moved to target pixels first, so that the soft edge is a pixel wide at any scale.
    // Points that nearly coincide are dropped, as they have no direction between them.
    for (const Vec2 point : points)
        if (const Vec2 place = _transform * point;
            places.empty() || glm::distance(places.back(), place) > 0.01f)
            places.push_back(place);
    for (size_t i = 0; i < places.size(); ++i) {
        // The direction runs from the neighbor before to the one after, so two segments share the
        // normal where they meet and leave no gap. At the ends it is that of the one segment.
        const Vec2 along = places[std::min(i + 1, places.size() - 1)] - places[i > 0 ? i - 1 : 0];
        const float length = glm::length(along);
        // The length is 0 where a line turns straight back by the same distance, and dividing by
        // it would spoil the corners.
        normals.push_back(length > 0 ? Vec2(-along.y, along.x) / length : Vec2(0, 1));
    }
    // Three strips: clear to full, full, full to clear. A width of 4 gives -2.5, -1.5, 1.5 and
    // 2.5; at a width of 1 the middle strip is empty.
    const float offsets[] = {-half - 0.5f, -half + 0.5f, half - 0.5f, half + 0.5f};
    for (size_t i = 0; i + 1 < places.size(); ++i)
        for (int strip = 0; strip < 3; ++strip) {
            const auto& first = strip == 0 ? CLEAR : full;
            const auto& second = strip == 2 ? CLEAR : full;
            const Vec2 a = places[i] + normals[i] * offsets[strip],
                       b = places[i + 1] + normals[i + 1] * offsets[strip];
            const Vec2 c = places[i + 1] + normals[i + 1] * offsets[strip + 1],
                       d = places[i] + normals[i] * offsets[strip + 1];
            _corner(a, WHITE, first), _corner(b, WHITE, first), _corner(c, WHITE, second);
            _corner(a, WHITE, first), _corner(c, WHITE, second), _corner(d, WHITE, second);
        }
}

void Painter::picture(const std::shared_ptr<const Picture>& picture, const Rect& rect, const Color& tint,
                      const Rect& part, Texture::Look look) {
    if (!picture) return;
    const Kept& kept = _texture_of(picture, look);
    _texture(kept.texture, rect, tint, part, kept.is_opaque && tint.a * _opacity >= 1);
}

void Painter::texture(const Texture& texture, const Rect& rect, const Color& tint, const Rect& part) {
    // The pixels of a foreign texture are not examined, so it counts as translucent and hides
    // nothing.
    _texture(texture, rect, tint, part, false);
}

void Painter::_texture(const Texture& texture, const Rect& rect, const Color& tint, const Rect& part,
                       bool is_opaque) {
    if (is_opaque && _is_upright()) _cover(_place_of_picture(rect));
    _use(&texture, is_opaque);
    const Vec2 size = texture.size();
    // A part without a size reaches to the far end of the texture. A part of 32 by 32 at (32, 0)
    // in a texture of 64 by 64 runs from (0.5, 0) to (1, 0.5).
    _rectangle(rect, part.position / size, part.size == Vec2(0) ? Vec2(1) : part.end() / size, tint);
}

void Painter::text(const TextLayout& text, Vec2 at, const Color& color, size_t end, size_t first) {
    const float size = _transform.size(), pixels = text.font_size() * size;
    if (!text.font() || pixels < 1) return;
    _use(&_letters);
    const auto tint = _premultiplied(color);
    // Letters that are turned are drawn upright and their rectangles turned.
    const bool is_upright = _is_upright() && std::abs(_transform.x.x - _transform.y.y) < 0.05f * size;
    for (const TextLayout::Glyph& glyph : _seen_glyphs(text, at)) {
        if (glyph.character < first || glyph.character >= end) continue;
        const Vec2 pen = _transform * (at + glyph.position);
        // The baseline lies on a whole pixel; across, a letter may begin at any quarter.
        const float left = is_upright ? std::floor(pen.x * STEPS + 0.5f) / STEPS : 0;
        const int step = is_upright ? int((left - std::floor(left)) * STEPS) : 0;
        const Letter* letter = _letter(text.font()->face(glyph.face), glyph.index, pixels * glyph.size, step);
        // The sheet is full. The rest of the text can be left out, since paint() starts the walk
        // again after making room.
        if (!letter) return;
        const Vec2 bearing = letter->bearing, letter_size = letter->size;
        const Vec2 least = Vec2(letter->place) / Vec2(_letters.size()),
                   most = least + letter_size / Vec2(_letters.size());
        // The axes lose their scale here, because the letter was already made in target pixels.
        const Vec2 x = is_upright ? Vec2(1, 0) : _transform.x / size,
                   y = is_upright ? Vec2(0, 1) : _transform.y / size;
        const Vec2 start = is_upright ? Vec2(std::floor(left), std::round(pen.y)) : pen;
        const Vec2 a = start + x * bearing.x + y * bearing.y, b = a + x * letter_size.x,
                   c = b + y * letter_size.y, d = a + y * letter_size.y;
        _corner(a, least, tint), _corner(b, {most.x, least.y}, tint), _corner(c, most, tint);
        _corner(a, least, tint), _corner(c, most, tint), _corner(d, {least.x, most.y}, tint);
    }
}

void Painter::shaded(const Rect& rect, const std::string& shader, std::function<void(Shader&)> set_parameters,
                     const std::shared_ptr<const Picture>& picture, bool is_opaque, const Color& tint) {
    // A shape that fades with its control hides nothing, whatever the caller says.
    is_opaque &= _opacity >= 1;
    if (is_opaque && _is_upright()) _cover(_place_of_picture(rect));
    const Texture& texture = picture ? _texture_of(picture, Texture::Look::PIXELS).texture : _letters;
    // Custom shapes get a batch of their own, as the parameters belong to this one. _use() does
    // not add to it either, since it joins only batches without a shader name.
    _batches.push_back({&texture, is_opaque, _clip, _corners.size(), shader, std::move(set_parameters),
                        rect.size * _transform.size()});
    _rectangle(rect, {0, 0}, {1, 1}, tint);
}

// A clip can only narrow the one in force; _paint() brings the wider one back. A turned rectangle
// clips by the upright one around it.
void Painter::clip(const Rect& rect) {
    const Rect place = _transform.around(rect);
    _clip = _clip ? overlap(*_clip, place) : place;
}

Rect Painter::visible_part() const {
    // The result is in the units of the control that is being drawn. Under a turn it may be larger
    // than what is really seen, never smaller.
    return _transform.inverse().around(_clip.value_or(Rect{{0, 0}, _target_size}));
}

bool Painter::_is_seen(const Control& control) const {
    const Rect& extent = control._extent();
    const Rect seen =
        overlap(visible_part(), {extent.position - Vec2(OVERHANG), extent.size + Vec2(2 * OVERHANG)});
    return seen.size.x > 0 && seen.size.y > 0;
}

std::span<const TextLayout::Glyph> Painter::_seen_glyphs(const TextLayout& text, Vec2 at) const {
    // Some letters are higher than their line.
    const Rect seen = visible_part();
    const float height = text.line_height(), count = float(text.lines().size());
    const auto line_at = [&](float y) { return size_t(std::clamp((y - at.y) / height, 0.0f, count)); };
    const size_t first = line_at(seen.position.y - height), end = line_at(seen.end().y + 2 * height);
    if (first >= end) return {};
    const size_t first_glyph = text.lines()[first].first_glyph;
    return std::span(text.glyphs()).subspan(first_glyph, text.lines()[end - 1].end_glyph - first_glyph);
}

// ---- Shapes

bool Painter::_is_upright() const {
    return std::abs(_transform.x.y) < 1e-4f && _transform.x.x > 0 && _transform.y.y > 0;
}

Rect Painter::_on_whole_pixels(const Rect& rect) const {
    const Rect exact = _transform.around(rect);
    // Edges are rounded, not sizes, so two rectangles that share an edge still meet without a gap:
    // 10.4 to 20.6 becomes 10 to 21.
    const Vec2 least = glm::floor(exact.position + 0.5f), most = glm::floor(exact.end() + 0.5f);
    return {least, most - least};
}

Rect Painter::_place_of_picture(const Rect& rect) const {
    const Rect exact = _transform.around(rect);
    // Here the size is rounded by itself, so that a picture is equally large wherever it lies.
    // From 3.3 to 13.7 it is 10 wide, where rounded edges would make 11. It never vanishes below a
    // pixel.
    return {glm::round(exact.position), glm::max(glm::round(exact.size), Vec2(1))};
}

void Painter::_rectangle(const Rect& rect, Vec2 least, Vec2 most, const Color& tint) {
    const bool is_upright = _is_upright();
    // This is the place that the callers pass to _cover(), so the noted area matches what is
    // drawn.
    const Rect place = is_upright ? _place_of_picture(rect) : rect;
    const Transform2D transform = is_upright ? Transform2D() : _transform;
    const auto color = _premultiplied(tint);
    const Vec2 a = place.position, c = place.end();
    _corner(transform * a, least, color), _corner(transform * Vec2(c.x, a.y), {most.x, least.y}, color),
        _corner(transform * c, most, color);
    _corner(transform * a, least, color), _corner(transform * c, most, color),
        _corner(transform * Vec2(a.x, c.y), {least.x, most.y}, color);
}

std::array<uint8_t, 4> Painter::_premultiplied(const Color& color) const {
    // The opacity of the control enters here. Full red at half opacity becomes 128, 0, 0, 128, as
    // the blending in _flush() expects.
    const float alpha = std::clamp(color.a * _opacity, 0.0f, 1.0f);
    const auto byte = [](float value) { return uint8_t(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)); };
    return {byte(color.r * alpha), byte(color.g * alpha), byte(color.b * alpha), byte(alpha)};
}

void Painter::_use(const Texture* texture, bool is_opaque) {
    // Just the last batch can be continued. Joining an earlier one would draw this shape beneath
    // those that came between.
    const Batch* last = _batches.empty() ? nullptr : &_batches.back();
    if (last && last->texture == texture && last->is_opaque == is_opaque && last->shader.empty() &&
        last->clip == _clip)
        return;
    _batches.push_back({texture, is_opaque, _clip, _corners.size(), {}, {}});
}

void Painter::_corner(Vec2 on_target, Vec2 texture_place, const std::array<uint8_t, 4>& color) {
    _corners.push_back({on_target, texture_place, {color[0], color[1], color[2], color[3]}});
}

// The triangles meet in the mean of the points, so the whole outline must be in plain sight from
// there, as in a convex shape. Fewer than three points draw nothing.
void Painter::_triangle_fan(std::span<const Vec2> points, const Color& color) {
    if (points.size() < 3 || color.a <= 0) return;
    const auto tint = _premultiplied(color);
    Vec2 middle(0), least(INFINITY), most(-INFINITY);
    for (const Vec2 point : points) {
        middle += point / float(points.size());
        least = glm::min(least, _transform * point);
        most = glm::max(most, _transform * point);
    }
    middle = _transform * middle;
    // Small shapes are drawn together with the letters beside them. A large one is worth a turn of its own,
    // in which each pixel costs half.
    constexpr float LARGE = 100 * 100;
    // A shape of 90 by 90 goes to the sheet, one of 200 by 60 gets a batch without a texture, and
    // without blending if it is opaque.
    if ((most.x - least.x) * (most.y - least.y) < LARGE)
        _use(&_letters);
    else
        _use(nullptr, tint[3] == 255);
    // Starting at the last point closes the outline.
    Vec2 before = _transform * points.back();
    for (const Vec2 point : points) {
        const Vec2 place = _transform * point;
        _corner(middle, WHITE, tint), _corner(before, WHITE, tint), _corner(place, WHITE, tint);
        before = place;
    }
}

// Both outlines must have equally many points, paired by index. The last pair is joined to the
// first.
void Painter::_ring(std::span<const Vec2> outer, std::span<const Vec2> inner, const Color& color) {
    _use(&_letters);
    const auto tint = _premultiplied(color);
    for (size_t i = 0; i < outer.size(); ++i) {
        const size_t next = (i + 1) % outer.size();
        const Vec2 a = _transform * outer[i], b = _transform * outer[next], c = _transform * inner[next],
                   d = _transform * inner[i];
        _corner(a, WHITE, tint), _corner(b, WHITE, tint), _corner(c, WHITE, tint);
        _corner(a, WHITE, tint), _corner(c, WHITE, tint), _corner(d, WHITE, tint);
    }
}

// Gives four corners of steps + 1 points, starting at the upper left. A rounded radius changes by
// more, down to 0 at the least; a square corner stays square, also in a shadow that grows.
std::vector<Vec2> Painter::_rounded(const Rect& rect, const Radii& radii, float more, int steps) const {
    constexpr Vec2 PLACES[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    std::vector<Vec2> points;
    for (size_t corner = 0; corner < radii.size(); ++corner) {
        const bool is_square = radii[corner] == Vec2(0);
        const Vec2 radius = is_square ? Vec2(0) : glm::max(radii[corner] + Vec2(more), Vec2(0));
        const Vec2 center = rect.position + radius + (rect.size - 2.0f * radius) * PLACES[corner];
        for (int i = 0; i <= steps; ++i) {
            // The first corner runs from two quarter turns to three, which is from left to up, as
            // y points down. Without steps the divisor 1 avoids a division by zero.
            const float turns = float(corner + 2) + float(i) / float(std::max(steps, 1));
            const float angle = turns * float(PI / 2);
            points.push_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
        }
    }
    return points;
}

// ---- Letters and pictures

const Painter::Letter* Painter::_letter(const Font::Face& face, uint32_t glyph, float pixels, int step) {
    constexpr float QUARTERS = 4; // sizes in between look the same
    // A size of 13.1 becomes 52 quarters, and the letter is made at exactly 13. Texts of nearly
    // the same size thus share their letters.
    const LetterKey key{&face, glyph, int(std::lround(pixels * QUARTERS)), step};
    if (const auto found = _known_letters.find(key); found != _known_letters.end()) return &found->second;

    const FT_Face outlines = static_cast<FT_Face>(face.outlines);
    // FreeType counts in 64ths of a point, and at 72 dots per inch a point is a pixel.
    FT_Set_Char_Size(outlines, 0, FT_F26Dot6(float(key.size) / QUARTERS * 64), 72, 72);
    // Without hinting: at these sizes it swallows the dots of i and !.
    if (FT_Load_Glyph(outlines, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
        return &(_known_letters[key] = {});
    // The outline has to move before it is rendered. Step 2 of 4 is 32 of 64 units, half a pixel.
    FT_Outline_Translate(&outlines->glyph->outline, 64 * step / STEPS, 0);
    if (FT_Render_Glyph(outlines->glyph, FT_RENDER_MODE_NORMAL) != 0) return &(_known_letters[key] = {});

    const FT_Bitmap& bitmap = outlines->glyph->bitmap;
    const Vec2i size(bitmap.width, bitmap.rows);
    const int side = _letters.size().x;
    if (size.x == 0 || size.x + 2 > side) return &(_known_letters[key] = {});
    // Letters fill rows from left to right with a pixel between them. A new row begins below the
    // highest letter of the last, so the width is settled before the height is tested.
    if (_next_letter.x + size.x + 1 > side) {
        _next_letter = {1, _next_letter.y + _row_height + 1};
        _row_height = 0;
    }
    if (_next_letter.y + size.y + 1 > side) {
        _letters_are_full = true;
        return nullptr;
    }
    Picture letter(size);
    // The coverage goes into all four channels, which is premultiplied white that the tint can
    // color. Rows are found by pitch, which may be more than the width.
    for (int y = 0; y < size.y; ++y)
        for (int x = 0; x < size.x; ++x) std::fill_n(letter.at(x, y), 4, bitmap.buffer[y * bitmap.pitch + x]);
    _letters.write(_next_letter, letter);
    // FreeType measures the top upwards from the baseline, while y points down here.
    const Letter made{_next_letter, size, {outlines->glyph->bitmap_left, -outlines->glyph->bitmap_top}};
    _next_letter.x += size.x + 1;
    _row_height = std::max(_row_height, size.y);
    return &(_known_letters[key] = made);
}

const Painter::Kept& Painter::_texture_of(const std::shared_ptr<const Picture>& picture, Texture::Look look) {
    const std::pair key(picture.get(), look);
    const auto found = _textures.find(key);
    // A new picture may lie at the address of one that is gone. The expired reference tells them
    // apart.
    if (found != _textures.end() && !found->second.picture.expired()) return found->second;
    // This also removes an expired entry under the same key, which would otherwise keep emplace
    // from storing the new one.
    std::erase_if(_textures, [](const auto& kept) { return kept.second.picture.expired(); });
    Picture premultiplied = *picture;
    picture->pack();
    bool is_opaque = true;
    std::vector<uint8_t>& pixels = premultiplied.pixels();
    for (size_t i = 0; i < pixels.size(); i += 4) {
        const uint8_t opacity = pixels[i + 3];
        if (opacity == 255) continue;
        is_opaque = false;
        // Adding 127 rounds to the nearest value. A single pixel below 255 makes the whole picture
        // translucent.
        for (size_t j = i; j < i + 3; ++j) pixels[j] = uint8_t((pixels[j] * opacity + 127) / 255);
    }
    return _textures.emplace(key, Kept{picture, Texture(_window, premultiplied, look), is_opaque})
        .first->second;
}

// Batches point to these textures, so they must not be forgotten between the walk and _flush().
void Painter::forget_pictures() { _textures.clear(); }

// ---- A whole layer

void Painter::paint(ControlLayer& layer, Target& target, Painted& painted, const std::optional<Rect>& part) {
    // The first walk uses the sheet as it is. If that overflows, the letters are forgotten and the
    // walk is repeated; further overflows double the sheet, from 1024 to 2048 and 4096. If even
    // that is too small, the letters that found no room stay missing.
    for (bool has_made_room = false;; has_made_room = true) {
        _corners.clear();
        _batches.clear();
        _clip = part;
        _target_size = target.size();
        _hides_all = false;
        _opaque_parts.clear();
        for (const Rect& known : painted.opaque_parts)
            if (part && !covers(*part, known)) _opaque_parts.push_back(known);
        for (Node* child : layer.children())
            if (auto* control = dynamic_cast<Control*>(child)) _paint(*control, {}, 1);
        if (!std::exchange(_letters_are_full, false)) break;
        // Letters of old sizes make room for those that are needed now. Where these are too many, the sheet
        // grows.
        if (has_made_room) {
            if (_letters.size().x == MOST_LETTERS_SIDE) break;
            _letters = Texture(_window, _letters.size() * 2);
            _letters.write({0, 0}, white_dot());
        }
        // The known places belong to the old order of the sheet. The new one starts at 3, past the
        // white dot and a gap of one pixel.
        _known_letters.clear();
        _next_letter = {3, 1};
        _row_height = 0;
    }
    _flush(target, part);
    // A full paint starts the record afresh. A partial one keeps the marked cells and the last
    // hides_all, and can add cells but clear none.
    if (!part) painted = {.hides_all = _hides_all};
    painted.opaque_parts = _opaque_parts;
    _find_drawn_parts(painted);
}

// Most of a picture is empty while somebody plays, and joining it with the world costs time for each pixel.
void Painter::_find_drawn_parts(Painted& painted) const {
    constexpr float CELL = 64;
    // A target of 200 by 100 has 4 by 2 cells, the last ones reaching past its edges.
    const Vec2i cells = glm::ceil(_target_size / CELL);
    std::vector<uint8_t>& is_drawn = painted.cells;
    is_drawn.resize(size_t(cells.x * cells.y));
    for (size_t i = 0; i < _corners.size(); i += 3) {
        const Vec2 &a = _corners[i].place, &b = _corners[i + 1].place, &c = _corners[i + 2].place;
        // The rectangle around a triangle is marked, which may be too much but never too little.
        // From 70 to 130 these are cells 1 and 2.
        const Vec2i first = glm::max(Vec2i(glm::floor(glm::min(glm::min(a, b), c) / CELL)), Vec2i(0));
        const Vec2i end = glm::min(Vec2i(glm::ceil(glm::max(glm::max(a, b), c) / CELL)), cells);
        for (int y = first.y; y < end.y; ++y)
            for (int x = first.x; x < end.x; ++x) is_drawn[size_t(y * cells.x + x)] = true;
    }
    // Cells in a row are one part, and so are equal ones below each other.
    std::vector<Rect>& parts = painted.parts;
    parts.clear();
    for (int y = 0; y < cells.y; ++y)
        for (int x = 0; x < cells.x; ++x) {
            // The inner loop stops at an empty cell or the edge, and the step of the outer loop
            // then passes over it.
            const int first = x;
            while (x < cells.x && is_drawn[size_t(y * cells.x + x)]) ++x;
            if (x == first) continue;
            const Rect part{Vec2(first, y) * CELL, Vec2(x - first, 1) * CELL};
            // Exact comparison works because the edges are whole multiples of 64.
            const auto above = std::ranges::find_if(parts, [&](const Rect& other) {
                return other.position.x == part.position.x && other.size.x == part.size.x &&
                       other.end().y == part.position.y;
            });
            if (above == parts.end())
                parts.push_back(part);
            else
                above->size.y += CELL;
        }
    // Cut only after joining, which compares whole cells. In a target of 200, a part from 128 to
    // 256 is cut to a width of 72.
    for (Rect& part : parts) part.size = glm::min(part.size, _target_size - part.position);
}

void Painter::_paint(Control& control, const Transform2D& above, float opacity) {
    // Opacities multiply down the tree: a half within a half is a quarter. At 0 the children are
    // skipped as well.
    opacity *= control.opacity();
    if (!control.is_visible() || opacity <= 0) return;
    const std::optional<Rect> clip = _clip;
    const Transform2D transform = _transform = above * control.transform();
    // The children are skipped with their parent, so its extent decides for them too.
    if (!_is_seen(control)) return;
    if (control.clips()) this->clip(control.rect());
    // draw() may change the transform or clip, and painting children changes the opacity too. The
    // control's own state is therefore set again before each of its turns.
    const auto use_own = [&, own_clip = _clip] {
        _transform = transform;
        _opacity = opacity;
        _clip = own_clip;
    };
    use_own();
    control.draw(*this);
    use_own();
    const std::vector<Control*> children = control.shown_children();
    // The split relies on the children with negative z coming first. These lie beneath
    // draw_content(), the others above it.
    const auto first_above =
        std::ranges::find_if(children, [](const Control* child) { return child->z() >= 0; });
    for (auto child = children.begin(); child != first_above; ++child) _paint(**child, transform, opacity);
    use_own();
    control.draw_content(*this);
    use_own();
    for (auto child = first_above; child != children.end(); ++child) _paint(**child, transform, opacity);
    if (control.has_focus() && control.interface().is_led_by_keys()) {
        use_own();
        control.draw_focus(*this);
    }
    // Siblings must not inherit the clip of this control.
    _clip = clip;
}

void Painter::_flush(Target& target, const std::optional<Rect>& part) {
    target.begin({0, 0, 0, 0}, part);
    _vertices.write(_corners);
    for (size_t i = 0; i < _batches.size(); ++i) {
        const Batch& batch = _batches[i];
        // A batch ends where the next begins, so the batches must stay in the order of their
        // corners.
        const size_t end = i + 1 < _batches.size() ? _batches[i + 1].first : _corners.size();
        Shader* shader = batch.texture ? &_shader : &_plain_shader;
        if (!batch.shader.empty())
            shader = &_shaders.try_emplace(batch.shader, _window, batch.shader).first->second;
        shader->use();
        shader->set("target_size", Vec2(target.size()));
        if (batch.texture) shader->set("picture", *batch.texture, 0);
        shader->set("size", batch.size);
        // These come after the common parameters and can replace them.
        if (batch.set_parameters) batch.set_parameters(*shader);
        set_blend(batch.is_opaque ? Blend::NONE : Blend::PREMULTIPLIED);
        set_clip(batch.clip);
        _vertices.draw(Vertices::TRIANGLES, batch.first, end - batch.first);
    }
    // The clip of the last batch would otherwise stay in force for whatever is drawn next.
    set_clip(std::nullopt);
}
