#pragma once

#include "engine/drawing/MeshNode.h"
#include "game/drawing/DrawableSurfaces.h"

// A skin over one thing that lies below some cells of a grid. It has that thing's own triangles, cut at the
// edges, and so is exactly as fine as the ground is uneven. Its places on a picture count cells.
struct GroundSkin {
    Ref<const Visual> below;
    std::shared_ptr<Mesh> mesh;
};

// One for each thing there. Slopes that the grid doesn't face and drops stay bare.
std::vector<GroundSkin> make_ground_skins(const DrawableSurfaces& surfaces, const SurfaceGrid& grid,
                                          Vec2i first_cell, Vec2i cells, float lift);

// Shows such skins, all with one material. Each thins out with what it lies on.
class GroundCover : public Node3D {
public:
    const std::shared_ptr<Material>& material() const { return _material; }
    void set_material(std::shared_ptr<Material> material) { _material = std::move(material); }
    void lay(const std::vector<GroundSkin>& skins);

protected:
    void on_frame(double seconds) override;

private:
    struct Part {
        Ref<const Visual> below;
        MeshNode* node;
    };
    std::shared_ptr<Material> _material;
    std::vector<Part> _parts;
};
