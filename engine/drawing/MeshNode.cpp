/*
 * Lets a scene choose a node's mesh and material, and passes them to the renderer with the node's
 * transform. A mesh comes from a shape's size or from a file, and whichever is set last replaces
 * the one before.
 */
#include "engine/drawing/MeshNode.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Skeleton.h"

void MeshNode::describe(Fields& fields) {
    Visual::describe(fields);
    fields.add<MeshNode, Vec2>("plane",
                               [](MeshNode& node, Vec2 size) { node.set_mesh(Mesh::make_plane(size)); });
    fields.add<MeshNode, Vec3>("box", [](MeshNode& node, Vec3 size) { node.set_mesh(Mesh::make_box(size)); });
    fields.add<MeshNode, float>(
        "sphere", [](MeshNode& node, float radius) { node.set_mesh(Mesh::make_sphere(radius)); });
    fields.add<MeshNode, std::string>("mesh", [](MeshNode& node, const std::string& path) {
        // A path that isn't found leaves the node without a mesh, and the field reports false.
        node.set_mesh(node.game()->content().get<Mesh>(path));
        return node.mesh() != nullptr;
    });
    fields.add<MeshNode, std::string>("material", [](MeshNode& node, const std::string& path) {
        node.set_override_material(node.game()->own<Material>(path));
        return node.override_material() != nullptr;
    });
}

std::shared_ptr<const Material> MeshNode::material(size_t surface) const {
    // The override covers all surfaces, whatever their number.
    if (_override) return _override;
    return _mesh && surface < _mesh->surfaces.size() ? _mesh->surfaces[surface].material : nullptr;
}

void MeshNode::draw(Renderer& renderer) {
    if (!_mesh) return;
    // Only a skinned mesh gets a skeleton. The cast gives null when the parent is something else,
    // so such a mesh must hang directly below its Skeleton.
    renderer.draw_mesh(_mesh, _override, drawn_world_transform(),
                       {transparency(), _mesh->is_skinned ? dynamic_cast<Skeleton*>(parent()) : nullptr,
                        _throws_shadow_now()});
}
