/*
 * Lays out children in three ways: along one axis, in rows that wrap, and in a table. Each
 * container works out what it needs from the minimum sizes of its children, and arrange_children()
 * then places them within the size it was given. Only what shown_children() returns takes up room
 * or a gap. New gaps and columns are announced with minimum_size_changed(), since they change what
 * is needed.
 */
#include "engine/interface/Stack.h"

#include <numeric>

#include "engine/core/Fields.h"

namespace {

// Where something of a size stands in a room, along one axis.
std::pair<float, float> aligned(Align align, float room, float size) {
    // Gives the position, then the size. In a room of 100, a size of 40 stands at 30 for CENTER
    // and at 60 for END. What is larger than the room starts before it, except with BEGIN.
    if (align == Align::FILL) return {0, room};
    const float spare = room - size;
    return {align == Align::BEGIN ? 0 : align == Align::CENTER ? spare / 2 : spare, size};
}

} // namespace

void Stack::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("gap", &Stack::set_gap);
    fields.add("along", &Stack::_along, {"FILL", "BEGIN", "CENTER", "END"});
}

void Stack::set_gap(float gap) {
    _gap = gap;
    minimum_size_changed();
}

Vec2 Stack::content_minimum_size() const {
    const std::vector<Control*> children = shown_children();
    Vec2 size(0);
    for (const Control* child : children) {
        const Vec2 own = child->minimum_size();
        size[_axis] += own[_axis];
        // Sizes add up along the axis; across it, which is 1 - _axis, the largest counts.
        size[1 - _axis] = std::max(size[1 - _axis], own[1 - _axis]);
    }
    // Gaps stand only between children. Without the test, no children would make the unsigned
    // count wrap around.
    if (!children.empty()) size[_axis] += _gap * float(children.size() - 1);
    return size;
}

void Stack::arrange_children() {
    const std::vector<Control*> children = shown_children();
    float growing = 0;
    for (const Control* child : children) growing += child->grow();
    const float spare = size()[_axis] - content_minimum_size()[_axis];
    // The children move as one block, so only its start is asked for, with a size of 0: CENTER
    // with 60 to spare begins at 30. When something grows, nothing is left to align.
    float place_along =
        growing > 0 ? 0 : aligned(_along == Align::FILL ? Align::BEGIN : _along, spare, 0).first;
    for (Control* child : children) {
        Rect rect;
        const Vec2 own = child->minimum_size();
        rect.position[_axis] = place_along;
        // Shared by weight: of 80 to spare, children that grow by 1 and 3 get 20 and 60. When
        // there is too little room, all keep their minimum and run over the end.
        rect.size[_axis] = own[_axis] + (growing > 0 ? std::max(spare, 0.0f) * child->grow() / growing : 0);
        std::tie(rect.position[1 - _axis], rect.size[1 - _axis]) =
            aligned(child->align(), size()[1 - _axis], own[1 - _axis]);
        place(*child, rect);
        place_along += rect.size[_axis] + _gap;
    }
}

void Flow::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("gap", &Flow::set_gap);
}

void Flow::set_gap(Vec2 gap) {
    _gap = gap;
    minimum_size_changed();
}

Vec2 Flow::content_minimum_size() const {
    float width = 0;
    for (const Control* child : shown_children()) width = std::max(width, child->minimum_size().x);
    // The height depends on the present width, so it is found by the same walk that places the
    // children.
    return {width, _arrange(false)};
}

void Flow::arrange_children() { _arrange(true); }

float Flow::_arrange(bool places) const {
    Vec2 next(0);
    float row_height = 0;
    for (Control* child : shown_children()) {
        Vec2 own = child->minimum_size();
        // The first in a row stays there even if it is too wide, or an empty row would come before
        // it. In a width of 200 with gaps of 8, three children of 90 start at 0 and 98, and the
        // third, which would end at 286, begins a new row.
        if (next.x > 0 && (child->grow() > 0 || next.x + own.x > size().x)) {
            next = {0, next.y + row_height + _gap.y};
            row_height = 0;
        }
        // As wide as the flow, which also sends the next child to a new row.
        if (child->grow() > 0) own.x = std::max(own.x, size().x);
        if (places) place(*child, {next, own});
        next.x += own.x + _gap.x;
        row_height = std::max(row_height, own.y);
    }
    return next.y + row_height;
}

void Grid::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("columns", &Grid::set_columns);
    fields.add("gap", &Grid::set_gap);
}

void Grid::set_columns(int columns) {
    // At least 1, since _measure() divides by it.
    _columns = std::max(columns, 1);
    minimum_size_changed();
}

void Grid::set_gap(Vec2 gap) {
    _gap = gap;
    minimum_size_changed();
}

Grid::Tracks Grid::_measure() const {
    const std::vector<Control*> children = shown_children();
    Tracks tracks;
    tracks.widths.resize(size_t(_columns));
    // Rounded up, so that a last row that is not full counts: 5 children in 2 columns make 3 rows,
    // and none make 0.
    tracks.heights.resize((children.size() + size_t(_columns) - 1) / size_t(_columns));
    for (size_t i = 0; i < children.size(); ++i) {
        const Vec2 own = children[i]->minimum_size();
        float &width = tracks.widths[i % size_t(_columns)], &height = tracks.heights[i / size_t(_columns)];
        width = std::max(width, own.x);
        height = std::max(height, own.y);
    }
    return tracks;
}

Vec2 Grid::content_minimum_size() const {
    const Tracks tracks = _measure();
    const auto sum = [](const std::vector<float>& sizes, float gap) {
        // The sum starts with the gaps. The choice between 0 and a float is a float, so the sizes
        // are not cut to whole numbers. Columns without children count with their gaps too.
        return std::accumulate(sizes.begin(), sizes.end(), sizes.empty() ? 0 : gap * float(sizes.size() - 1));
    };
    return {sum(tracks.widths, _gap.x), sum(tracks.heights, _gap.y)};
}

void Grid::arrange_children() {
    Tracks tracks = _measure();
    // What is spare goes to the columns whose first child grows.
    const std::vector<Control*> children = shown_children();
    float growing = 0;
    for (size_t i = 0; i < std::min(children.size(), size_t(_columns)); ++i) growing += children[i]->grow();
    const float spare = size().x - content_minimum_size().x;
    // The test of `growing` in the condition keeps the division from 0. Columns whose first child
    // does not grow keep the width of their widest child.
    for (size_t i = 0; i < std::min(children.size(), size_t(_columns)) && growing > 0; ++i)
        tracks.widths[i] += spare * children[i]->grow() / growing;
    Vec2 next(0);
    for (size_t i = 0; i < children.size(); ++i) {
        const size_t column = i % size_t(_columns), row = i / size_t(_columns);
        // The row before is complete here, so its height and one gap lead to the next.
        if (column == 0 && row > 0) next = {0, next.y + tracks.heights[row - 1] + _gap.y};
        const Vec2 own = children[i]->minimum_size();
        // The alignment works only up and down; across, a child fills its column.
        const auto [y, height] = aligned(children[i]->align(), tracks.heights[row], own.y);
        place(*children[i], {{next.x, next.y + y}, {tracks.widths[column], height}});
        next.x += tracks.widths[column] + _gap.x;
    }
}
