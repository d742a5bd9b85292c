/*
 * Shows a picture on a flat mesh sized by its pixels. Both setters end in _build(), so they may
 * come in either order, and draw() only hands over what was built.
 */
#include "engine/drawing/PictureNode.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/Renderer.h"

void PictureNode::describe(Fields& fields) {
    Visual::describe(fields);
    fields.add("pixel_size", &PictureNode::set_pixel_size);
    fields.add<PictureNode, std::string>("picture", [](PictureNode& node, const std::string& path) {
        // Looks the picture up through the node's game, and reports false when there is none.
        node.set_picture(node.game()->content().get<Picture>(path));
        return node.picture() != nullptr;
    });
}

void PictureNode::set_picture(std::shared_ptr<const Picture> picture) {
    _picture = std::move(picture);
    _build();
}

void PictureNode::set_pixel_size(float size) {
    _pixel_size = size;
    _build();
}

void PictureNode::_build() {
    _mesh = nullptr;
    // Without a picture there is no mesh, and draw() does nothing.
    if (!_picture) return;
    auto material = std::make_shared<Material>();
    material->shader = "flat";
    material->picture = _picture;
    material->is_tiled = false;
    material->is_see_through = material->is_two_sided = true;
    // 200 x 100 pixels at 0.01 become 2 x 1 in the world.
    const auto mesh = Mesh::make_screen(Vec2(_picture->size) * _pixel_size);
    mesh->surfaces[0].material = material;
    _mesh = mesh;
}

void PictureNode::draw(Renderer& renderer) {
    // No material is given here, as the surface carries its own.
    if (_mesh) renderer.draw_mesh(_mesh, nullptr, drawn_world_transform(), {transparency()});
}
