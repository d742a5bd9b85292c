#pragma once

#include <vector>

#include "engine/core/Math.h"
#include "engine/drawing/Mesh.h"

// A line on the map, through points at (x, z). A closed one doesn't repeat its first point.
struct ShorelinePath {
    std::vector<Vec2> points;
    bool closed = false;

    float length() const;
    bool operator==(const ShorelinePath&) const = default;
};

// Cuts the ground where it meets the water and lays a flat ribbon along the cut, on which surf can be drawn:
// along the coast in metres, and across it from 0 on land to 1 in the water.
class ShorelineRibbonGenerator {
public:
    static constexpr float WATER_PLANE_EPSILON = 0.001f;
    static constexpr float ENDPOINT_MERGE_TOLERANCE = 0.03f;
    static constexpr float MINIMUM_FRAGMENT_LENGTH = 2.0f;
    static constexpr float SIMPLIFICATION_TOLERANCE = 0.025f;
    static constexpr int SMOOTHING_ITERATIONS = 0;
    static constexpr float RESAMPLE_SPACING = 0.1f;
    static constexpr float RIBBON_WIDTH = 1.35f;
    static constexpr float LAND_INSET = 0.12f;
    static constexpr float SURFACE_OFFSET = 0.018f;

    struct Water {
        float height = 0;
        Rect bounds;                         // only cuts inside it count
        Vec2 reference{0, 0};                // open lines have their water on its side, or away from it
        bool is_inside = true;               // whether closed lines have their water inside
        float simplification_tolerance = -1; // below 0, as the constants above say
        int smoothing_iterations = -1;
        float resample_spacing = -1;
    };
    struct Result {
        std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>(); // without a surface when nothing was cut
        size_t segment_count = 0, loop_count = 0;
        size_t raw_point_count = 0, simplified_point_count = 0, smoothed_point_count = 0, triangle_count = 0;
        std::vector<ShorelinePath> raw_paths, simplified_paths, smoothed_paths;
    };

    // Takes three corners for each triangle of the ground.
    static Result generate(const std::vector<Vec3>& corners, const Water& water);

    // The steps, in their order.
    using Segment = std::pair<Vec2, Vec2>;
    static std::vector<Segment> cut(const std::vector<Vec3>& corners, float height, const Rect& bounds);
    static std::vector<ShorelinePath> stitch(const std::vector<Segment>& segments);
    static ShorelinePath simplify(const ShorelinePath& path, float tolerance);
    static ShorelinePath cut_corners(const ShorelinePath& path, int times);
    static ShorelinePath resample(const ShorelinePath& path, float spacing);
};
