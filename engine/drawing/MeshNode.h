#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Visual.h"

// Shows a mesh. A skinned one is a direct child of its Skeleton and follows the bones.
class MeshNode : public Visual {
public:
    // In scenes: `plane = 10 8`, `box = 1 1 1`, `sphere = 0.5` or `mesh = world/regions/ocean_shoreline`, and
    // `material = world/materials/stylized_water`.
    static void describe(Fields& fields);

    const std::shared_ptr<const Mesh>& mesh() const { return _mesh; }
    void set_mesh(std::shared_ptr<const Mesh> mesh) { _mesh = std::move(mesh); }

    // Takes the place of what the surfaces bring themselves; none gives them back their own.
    const std::shared_ptr<Material>& override_material() const { return _override; }
    void set_override_material(std::shared_ptr<Material> material) { _override = std::move(material); }
    // The override, or that surface's own material; none when there is neither.
    std::shared_ptr<const Material> material(size_t surface = 0) const;

protected:
    void draw(Renderer& renderer) override;

private:
    std::shared_ptr<const Mesh> _mesh;
    std::shared_ptr<Material> _override;
};
