#pragma once

#include <span>

#include "engine/core/Math.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Visual.h"

// Lines that are one pixel wide however far away they are.
class LineNode : public Visual {
public:
    static void describe(Fields& fields);

    Color color;

    // One line through all these points, in the node's own space.
    void set_points(std::span<const Vec3> points);
    // Lines between each two of these points.
    void set_segments(std::span<const Vec3> points);
    void clear() { set_points({}); }

protected:
    void draw(Renderer& renderer) override;

private:
    std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
    std::shared_ptr<Material> _material = std::make_shared<Material>();
};
