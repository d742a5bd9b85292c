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
        node.set_picture(node.game()->content().get<Picture>(path));
        if (!node.picture()) node.game()->log().error("There is no picture %s", path);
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
    if (!_picture) return;
    const Vec2 half = Vec2(_picture->size) * _pixel_size * 0.5f;
    auto material = std::make_shared<Material>();
    material->shader = "flat";
    material->picture = _picture;
    material->is_tiled = false;
    material->is_see_through = material->is_two_sided = true;
    _mesh = std::make_shared<Mesh>();
    Surface& surface = _mesh->surfaces.emplace_back();
    surface.material = material;
    for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
        surface.vertices.push_back(
            {Vec3(corner * half, 0), {0, 0, 1}, {corner.x / 2 + 0.5f, 0.5f - corner.y / 2}});
    surface.indices = {0, 1, 2, 0, 2, 3};
}

void PictureNode::draw(Renderer& renderer) {
    if (_mesh) renderer.draw_mesh(_mesh, nullptr, drawn_world_transform(), {transparency()});
}
