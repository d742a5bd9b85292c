#pragma once

#include <span>

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Visual.h"

// Thousands of flat quads in one go, such as the cells of a painting. Seen from both sides.
class QuadsNode : public Visual {
public:
    struct Quad {
        Vec3 center{0, 0, 0}, right{1, 0, 0}, up{0, 1, 0}; // right and up reach from edge to edge
    };

    QuadsNode();

    // "flat" in white, unless somebody changes it.
    const std::shared_ptr<Material>& material() const { return _material; }
    void set_material(std::shared_ptr<Material> material) { _material = std::move(material); }

    void set_quads(std::span<const Quad> quads);

protected:
    void draw(Renderer& renderer) override;

private:
    std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
    std::shared_ptr<Material> _material;
};
