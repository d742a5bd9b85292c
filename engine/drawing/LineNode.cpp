/*
 * Turns points into a line mesh and draws it with a flat material of the node's own. Both ways of
 * giving points end in set_segments(), which refills the single surface.
 */
#include "engine/drawing/LineNode.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"

void LineNode::describe(Fields& fields) {
    Visual::describe(fields);
    fields.add("color", &LineNode::color);
}

void LineNode::set_points(std::span<const Vec3> points) {
    std::vector<Vec3> segments;
    // Points a, b, c become the pairs a b and b c. Fewer than two points give no pairs, which is
    // how clear() empties the mesh.
    for (size_t i = 1; i < points.size(); ++i) segments.insert(segments.end(), {points[i - 1], points[i]});
    set_segments(segments);
}

void LineNode::set_segments(std::span<const Vec3> points) {
    _mesh->is_lines = true;
    _mesh->surfaces.resize(1);
    Surface& surface = _mesh->surfaces[0];
    surface.vertices.clear();
    surface.indices.clear();
    for (const Vec3& point : points) {
        // Taken before the vertex is added, so it is that vertex's own index.
        surface.indices.push_back(uint32_t(surface.vertices.size()));
        surface.vertices.push_back({.position = point});
    }
    _mesh->changed();
}

void LineNode::draw(Renderer& renderer) {
    // Set at each draw, so a new colour needs no further call.
    _material->shader = "flat";
    _material->color = color;
    _material->is_see_through = color.a < 1;
    renderer.draw_mesh(_mesh, _material, drawn_world_transform(), {transparency()});
}
