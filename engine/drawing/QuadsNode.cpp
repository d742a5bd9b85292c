/*
 * Puts all quads into a single surface, so that one call draws them together. Each set_quads()
 * replaces the ones before; an empty span leaves none.
 */
#include "engine/drawing/QuadsNode.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"

void QuadsNode::set_quads(std::span<const Quad> quads) {
    _mesh->surfaces.resize(1);
    Surface& surface = _mesh->surfaces[0];
    surface.vertices.clear();
    surface.indices.clear();
    for (const Quad& quad : quads) {
        const uint32_t first = uint32_t(surface.vertices.size());
        // right and up must be neither zero nor parallel, or there is no normal.
        const Vec3 normal = glm::normalize(glm::cross(quad.right, quad.up));
        // Halved, since right and up span the whole quad. The upper edge gets texture height 0.
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
            surface.vertices.push_back({quad.center + (quad.right * corner.x + quad.up * corner.y) * 0.5f,
                                        normal,
                                        {corner.x / 2 + 0.5f, 0.5f - corner.y / 2}});
        // The second quad starts at 4: 4, 5, 6 and 4, 6, 7.
        for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) surface.indices.push_back(first + corner);
    }
    _mesh->changed();
}

QuadsNode::QuadsNode() : _material(std::make_shared<Material>()) {
    _material->shader = "flat";
    _material->is_two_sided = true;
}

void QuadsNode::draw(Renderer& renderer) {
    renderer.draw_mesh(_mesh, _material, drawn_world_transform(), {transparency()});
}
