/*
 * Fills a shape of one colour from a list of points, which code can set directly or a field can
 * give as text with two numbers for each point.
 */
#include "engine/interface/Polygon.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

namespace {

// "0 0 24 0 12 14": across and down for each point.
struct Points {
    std::vector<Vec2> all;
};

// Splits the text into words and reads them again in pairs. An odd count is refused, as the last
// point would lack its second number. The leading :: reaches the general readers, which this
// function's own name hides here.
bool read_field(std::string_view text, Points& points) {
    std::vector<std::string> words;
    if (!::read_field(text, words) || words.size() % 2 != 0) return false;
    for (size_t i = 0; i < words.size(); i += 2)
        if (!::read_field(words[i] + " " + words[i + 1], points.all.emplace_back())) return false;
    return true;
}

} // namespace

void Polygon::describe(Fields& fields) {
    Control::describe(fields);
    fields.add<Polygon, Points>(
        "points", [](Polygon& polygon, const Points& points) { polygon.set_points(points.all); });
    fields.add("color", &Polygon::set_color);
}

void Polygon::set_points(std::vector<Vec2> points) {
    _points = std::move(points);
    redraw();
}

void Polygon::set_color(const Color& color) {
    _color = color;
    redraw();
}

void Polygon::draw(Painter& painter) { painter.polygon(_points, _color); }
