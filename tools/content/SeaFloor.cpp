/*
 * Draws the ground of a region from above into a grid of heights and turns that into a grey
 * picture. The island's triangles go straight into the heights, while rocks, lighthouse and islet
 * go into a grid of their own. From that second grid add_rims() takes only where something rises
 * out of the water, and lays a slope around it. It therefore has to run after all meshes are read
 * and before the heights become grey.
 */
#include "tools/content/SeaFloor.h"

#include "engine/drawing/MeshNode.h"

namespace {

constexpr int PIXELS = SeaFloor::PIXELS;
// 128 / 768, a sixth of a unit.
constexpr float PIXEL = SeaFloor::SPAN / PIXELS;

using Heights = std::vector<float>;

// Writes the highest point of each triangle's every pixel.
void add_triangles(const MeshNode& node, Heights& heights) {
    const Transform place = node.world_transform();
    const std::vector<Vec3> corners = node.mesh()->triangles();
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        std::array<Vec3, 3> p;
        for (size_t k = 0; k < 3; ++k) {
            p[k] = place.to_world(corners[i + k]);
            // From the world to pixels, with whole numbers at the pixels' centres: 0 in the world
            // becomes 383.5, between the two middle pixels.
            p[k].x = (p[k].x + SeaFloor::SPAN / 2) / PIXEL - 0.5f;
            p[k].z = (p[k].z + SeaFloor::SPAN / 2) / PIXEL - 0.5f;
        }
        // Twice the area seen from above, with a sign that depends on the winding. Upright
        // triangles have none and would lead to a division by zero.
        const float area = (p[1].x - p[0].x) * (p[2].z - p[0].z) - (p[2].x - p[0].x) * (p[1].z - p[0].z);
        if (std::abs(area) < 1e-6f) continue;
        const Vec3 least = glm::min(p[0], glm::min(p[1], p[2])), most = glm::max(p[0], glm::max(p[1], p[2]));
        // Visits only centres inside the triangle's box and the map: from 2.3 to 5.8 these are 3,
        // 4 and 5.
        for (int z = std::max(int(std::ceil(least.z)), 0); z <= std::min(int(most.z), PIXELS - 1); ++z)
            for (int x = std::max(int(std::ceil(least.x)), 0); x <= std::min(int(most.x), PIXELS - 1); ++x) {
                // b and c are the weights of the second and third corner. Dividing by the signed
                // area makes them positive inside for either winding.
                const float b =
                    ((float(x) - p[0].x) * (p[2].z - p[0].z) - (p[2].x - p[0].x) * (float(z) - p[0].z)) /
                    area;
                const float c =
                    ((p[1].x - p[0].x) * (float(z) - p[0].z) - (float(x) - p[0].x) * (p[1].z - p[0].z)) /
                    area;
                if (b < 0 || c < 0 || b + c > 1) continue;
                float& height = heights[size_t(z) * PIXELS + size_t(x)];
                height = std::max(height, p[0].y + b * (p[1].y - p[0].y) + c * (p[2].y - p[0].y));
            }
    }
}

// Lets the ground fall away slowly from rocks that stand in the sea.
void add_rims(const Heights& rocks, Heights& heights) {
    constexpr float SLOPE = 1.1f;
    // About 21 pixels. The square's corners lie some 4.95 units away, where the rim would be at
    // -5.4, below LOWEST, so they change nothing.
    constexpr int REACH = int(3.5f / PIXEL);
    for (int z = 0; z < PIXELS; ++z)
        for (int x = 0; x < PIXELS; ++x) {
            // Water lies at height 0. Pixels without a rock still hold LOWEST and are passed over
            // here too.
            if (rocks[size_t(z) * PIXELS + size_t(x)] < 0) continue;
            for (int dz = -REACH; dz <= REACH; ++dz)
                for (int dx = -REACH; dx <= REACH; ++dx) {
                    if (x + dx < 0 || z + dz < 0 || x + dx >= PIXELS || z + dz >= PIXELS) continue;
                    // A rock's own pixel gets 0, not its height. A pixel 3 across and 4 down is 5
                    // away, which gives 5 / 6 * 1.1, about 0.92 below the water.
                    const float rim = -std::hypot(float(dx), float(dz)) * PIXEL * SLOPE;
                    float& height = heights[size_t(z + dz) * PIXELS + size_t(x + dx)];
                    height = std::max(height, rim);
                }
        }
}

} // namespace

Picture SeaFloor::make(Node& region) {
    Heights heights(size_t(PIXELS) * PIXELS, LOWEST), rocks = heights;
    region.for_each<MeshNode>([&](MeshNode& node) {
        if (!node.mesh() || !node.is_visible_in_tree()) return;
        // The name decides where a mesh goes, and any other name is left out, so renaming a node
        // in the scene changes the map.
        const std::string& name = node.name();
        if (name == "starter_island")
            add_triangles(node, heights);
        else if (name.starts_with("sea_rock") || name == "lighthouse" || name == "islet")
            add_triangles(node, rocks);
    });
    add_rims(rocks, heights);
    Picture map(Vec2i(PIXELS, PIXELS));
    for (size_t i = 0; i < heights.size(); ++i) {
        // Height 0 gives 4.4 / 6.4 = 0.6875 and so a grey of 175. Heights beyond the two ends are
        // clamped.
        const float part = std::clamp((heights[i] - LOWEST) / (HIGHEST - LOWEST), 0.0f, 1.0f);
        std::fill_n(&map.pixels()[i * 4], 3, uint8_t(part * 255 + 0.5f));
        map.pixels()[i * 4 + 3] = 255;
    }
    return map;
}
