/*
 * Turns the solid, still meshes of a world into bodies on a layer of their own, and answers rays
 * and box searches against them. The constructor just gathers a list of surfaces. Each call of
 * read_next then makes a body from one of them, so until it returns false the searches miss what
 * is still waiting.
 */
#include "game/drawing/DrawableSurfaces.h"

#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/CollisionShape.h"
#include "game/world/Layers.h"

DrawableSurfaces::DrawableSurfaces(Node& world) : _physics(world.instance().physics()) {
    world.for_each<MeshNode>([&](MeshNode& node) {
        // What is small or moves throws no shadow.
        if (!node.mesh() || !node.is_visible() || !node.throws_shadow || node.mesh()->is_skinned ||
            node.mesh()->plane)
            return;
        for (size_t i = 0; i < node.mesh()->surfaces.size(); ++i) {
            const auto material = node.material(i);
            const bool is_light = material && (material->is_see_through || material->get("glow").x > 0);
            if (!node.mesh()->surfaces[i].indices.empty() && !is_light) _unread.emplace_back(&node, i);
        }
    });
}

bool DrawableSurfaces::read_next() {
    if (_unread.empty()) return false;
    // Taken out of the list before use, from the back, where removal moves no other entry.
    const auto [node, number] = std::move(_unread.back());
    _unread.pop_back();
    // The node may have gone since the list was made. The answer is still true, as others may be
    // waiting.
    if (!node) return true;
    const Surface& surface = node->mesh()->surfaces[number];
    std::vector<Vec3> triangles;
    triangles.reserve(surface.indices.size());
    // The shape takes three points for each triangle, so corners shared through indices are
    // written out again.
    for (const uint32_t corner : surface.indices) triangles.push_back(surface.vertices[corner].position);
    auto& body = node->add_new<DrawableSurface>("Drawable");
    body.layer = Layers::DRAWABLE;
    body.seen = node;
    // The first corner speaks for the whole surface. It exists because surfaces without indices
    // never enter the list.
    body.stiffness = surface.vertices[surface.indices[0]].color[3];
    body.add_new<CollisionShape>("Shape").set_shape(Shape::mesh(std::move(triangles)));
    _all.push_back(&body);
    return true;
}

bool DrawableSurfaces::_is_below_water(Vec3 point) const {
    return !_physics.areas_in_column(point, 0, 0, Layers::WATER, 1).empty();
}

// The length of the way is also the reach, as the ray ends at eye + way. If the nearest hit lies
// below water the answer is empty, and nothing further along is tried.
std::optional<Physics::Hit> DrawableSurfaces::look(Vec3 eye, Vec3 way) const {
    constexpr float MOSTLY_GONE = 0.5f;
    Physics::Search search{.mask = Layers::DRAWABLE, .fronts_only = true};
    for (const DrawableSurface* surface : _all)
        if (surface->seen->transparency() > MOSTLY_GONE) search.except.push_back(surface);
    const auto hit = _physics.ray(eye, eye + way, search);
    return hit && !_is_below_water(hit->point) ? hit : std::nullopt;
}

std::optional<Physics::Hit> DrawableSurfaces::find(const SurfaceGrid& grid, Vec3 point) const {
    // The ray starts half a normal above the point and ends half a normal below it, so uneven
    // ground on either side of the plane is met.
    const Vec3 depth = grid.normal * 0.5f;
    const auto hit =
        _physics.ray(point + depth, point - depth, {.mask = Layers::DRAWABLE, .fronts_only = true});
    return hit && grid.faces(hit->normal) && !_is_below_water(hit->point) ? hit : std::nullopt;
}

std::vector<DrawableSurfaces::Triangle> DrawableSurfaces::find_triangles(const Bounds& part) const {
    std::vector<Vec3> corners;
    std::vector<const Collider*> owners;
    _physics.find_triangles(part.least, part.most, {.mask = Layers::DRAWABLE}, corners, &owners);
    std::vector<Triangle> result;
    // Owner i has corners 3i to 3i + 2, so owner 2 has 6, 7 and 8. The cast relies on this layer
    // holding DrawableSurface bodies and no others.
    for (size_t i = 0; i < owners.size(); ++i)
        result.push_back({static_cast<const DrawableSurface*>(owners[i]),
                          {corners[3 * i], corners[3 * i + 1], corners[3 * i + 2]}});
    return result;
}
