/*
 * Builds thin meshes that follow the uneven things below a grid, and shows them. find_pieces moves
 * triangles into cell space and cuts them to a box, Uppermost takes away what lies under something
 * else, and make_ground_skins gathers the rest into one mesh for each thing seen. GroundCover then
 * gives each mesh a node and copies the transparency of the thing below to it in each frame.
 */
#include "game/drawing/GroundCover.h"

#include <numeric>

namespace {

// A flat piece of something below a grid. Its corners lie in cells, and up along the grid's normal.
struct Piece {
    const DrawableSurface* of;
    std::vector<Vec3> corners;
    Vec3 normal; // of its plane, there

    // Solves the plane for its height at a place. With a corner at (0, 0, 0) and the normal (-1,
    // 0, 2), the height at x = 1 is 0 + 1 / 2 = 0.5. An upright plane, whose normal.z is 0, must
    // not get here.
    float height(Vec2 place) const {
        return corners[0].z - glm::dot(Vec2(normal), place - Vec2(corners[0])) / normal.z;
    }
    // The most that its plane reaches within a cell.
    float highest(Vec2 cell) const {
        // From the middle of a cell the plane can rise by half a cell along both axes. For the
        // plane with normal (-1, 0, 2) through (0, 0, 0), cell (0, 0) has 0.25 in its middle and
        // 0.25 more at its edge, so 0.5. This needs a positive normal.z.
        return height(cell + 0.5f) + (std::abs(normal.x) + std::abs(normal.y)) / normal.z * 0.5f;
    }
    // A place is inside when it lies to the left of each edge or on it. That holds for convex
    // outlines that run counterclockwise in cells, which is how triangles with a positive normal.z
    // run, and cutting keeps them so.
    bool covers(Vec2 place) const {
        for (size_t i = 0; i < corners.size(); ++i) {
            const Vec2 here(corners[i]), edge = Vec2(corners[(i + 1) % corners.size()]) - here;
            if (edge.x * (place.y - here.y) < edge.y * (place.x - here.x)) return false;
        }
        return true;
    }
    // Leaves what lies on one side of a level: above it (1) or below (-1), along one axis.
    void cut(int axis, float level, float side) {
        static thread_local std::vector<Vec3> left;
        left.clear();
        for (size_t i = 0; i < corners.size(); ++i) {
            const Vec3 &here = corners[i], &next = corners[(i + 1) % corners.size()];
            const float inside = (here[axis] - level) * side, next_inside = (next[axis] - level) * side;
            if (inside >= 0) left.push_back(here);
            if ((inside > 0 && next_inside < 0) || (inside < 0 && next_inside > 0))
                left.push_back(glm::mix(here, next, inside / (inside - next_inside)));
        }
        // The swap hands the old storage to the next cut, which saves allocating it anew.
        corners.swap(left);
    }
    void cut(const Bounds& box) {
        for (int axis = 0; axis < 3; ++axis) {
            cut(axis, box.least[axis], 1);
            cut(axis, box.most[axis], -1);
        }
    }
    bool is_empty() const { return corners.size() < 3; }
};

std::vector<Piece> find_pieces(const DrawableSurfaces& surfaces, const SurfaceGrid& grid, const Bounds& box) {
    // The grid may be tilted, so the box's eight corners are moved into the world and a straight
    // box is laid around them. That finds too much, which the cut below takes away.
    Bounds around;
    for (const float x : {box.least.x, box.most.x})
        for (const float y : {box.least.y, box.most.y})
            for (const float height : {box.least.z, box.most.z})
                around.add(grid.from_cells({x, y}) + grid.normal * height);

    std::vector<Piece> pieces;
    for (const auto& [of, corners] : surfaces.find_triangles(around)) {
        Piece piece{.of = of};
        for (const Vec3& corner : corners)
            piece.corners.emplace_back(grid.to_cells(corner), glm::dot(corner - grid.origin, grid.normal));
        // This normal is in world space, where the grid judges what it faces. Triangles without
        // area are dropped first, as a zero vector can't be normalized.
        const Vec3 across = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        if (across == Vec3(0) || !grid.faces(glm::normalize(across))) continue;
        // Heights are worked out in cells, so the normal is needed there too. It is taken before
        // the cut, which may leave fewer than three corners.
        piece.normal = glm::cross(piece.corners[1] - piece.corners[0], piece.corners[2] - piece.corners[0]);
        piece.cut(box);
        if (!piece.is_empty()) pieces.push_back(std::move(piece));
    }
    return pieces;
}

// What lies over other things hides them: nobody paints the ground through a bench.
class Uppermost {
public:
    // The parameter hides the member of the same name: the loops read what was handed in, while
    // _add fills the member. The tops must be complete before the first _add, or a piece could be
    // kept that a later one hides.
    Uppermost(const std::vector<Piece>& pieces, const Bounds& box)
        : _first(box.least), _cells(Vec2i(box.most) - _first),
          _tops(size_t(_cells.x * _cells.y), box.least.z) {
        for (const Piece& piece : pieces)
            _for_each_cell(piece,
                           [&](Vec2 cell, float& top) { top = std::max(top, piece.height(cell + 0.5f)); });
        for (const Piece& piece : pieces) _add(piece);
    }
    std::vector<Piece> pieces;

private:
    // The first and the one behind the last of those that it touches.
    std::pair<Vec2i, Vec2i> _cells_of(const Piece& piece) const {
        constexpr float ALMOST = 1e-3f; // where numbers aren't exact
        Bounds around;
        for (const Vec3& corner : piece.corners) around.add(corner);
        // The small margin keeps a piece from claiming a neighbour it merely touches. One from x =
        // 1.9999 to 3.0002 gets begin 2 and end 3, so cell 2 alone.
        return {glm::max(Vec2i(Vec2(around.least) + ALMOST), _first),
                glm::min(Vec2i(glm::ceil(Vec2(around.most) - ALMOST)), _first + _cells)};
    }
    // Those of which it covers the middle, and the one where its own middle lies.
    template <class Visit>
    void _for_each_cell(const Piece& piece, Visit&& visit) {
        const auto [begin, end] = _cells_of(piece);
        // A small piece may cover no cell's middle. Its own middle still gives it a cell to be
        // compared in.
        const Vec2i own(std::accumulate(piece.corners.begin(), piece.corners.end(), Vec3(0)) /
                        float(piece.corners.size()));
        for (int y = begin.y; y < end.y; ++y)
            for (int x = begin.x; x < end.x; ++x)
                if (own == Vec2i(x, y) || piece.covers(Vec2(x, y) + 0.5f))
                    visit(Vec2(x, y), _tops[size_t((y - _first.y) * _cells.x + x - _first.x)]);
    }
    // Halves it until each part is hidden or seen.
    void _add(const Piece& piece) {
        constexpr float THICK = 0.05f; // what lies closer together is one thing
        bool is_hidden = false, is_seen = false;
        _for_each_cell(piece, [&](Vec2 cell, float top) {
            (piece.highest(cell) < top - THICK ? is_hidden : is_seen) = true;
        });
        if (!is_hidden) pieces.push_back(piece);
        if (!is_hidden || !is_seen) return;
        const auto [begin, end] = _cells_of(piece);
        // Cuts across the longer side, on a border between cells. From begin 2 to end 7 the cut is
        // at 4, which leaves cells 2 to 3 and 4 to 6.
        const int axis = end.y - begin.y > end.x - begin.x;
        for (const float side : {-1.0f, 1.0f}) {
            Piece half = piece;
            half.cut(axis, float((begin[axis] + end[axis]) / 2), side);
            if (!half.is_empty()) _add(half);
        }
    }

    Vec2i _first, _cells;
    std::vector<float> _tops;
};

} // namespace

std::vector<GroundSkin> make_ground_skins(const DrawableSurfaces& surfaces, const SurfaceGrid& grid,
                                          Vec2i first_cell, Vec2i cells, float lift) {
    constexpr float DEPTH = SurfaceGrid::SURFACE_SAMPLE_DEPTH;
    const Bounds box{Vec3(first_cell, -DEPTH), Vec3(first_cell + cells, DEPTH)};
    std::vector<GroundSkin> skins;
    for (const Piece& piece : Uppermost(find_pieces(surfaces, grid, box), box).pieces) {
        // The bodies made from several surfaces of one node share what is seen, so their pieces
        // end up in one skin.
        auto skin = std::ranges::find(skins, piece.of->seen, &GroundSkin::below);
        if (skin == skins.end()) {
            skin = skins.insert(skin, {piece.of->seen, std::make_shared<Mesh>()});
            skin->mesh->surfaces.emplace_back();
        }
        Surface& surface = skin->mesh->surfaces[0];
        const uint32_t first = uint32_t(surface.vertices.size());
        for (const Vec3& corner : piece.corners)
            surface.vertices.push_back(
                {.position = grid.from_cells(Vec2(corner)) + grid.normal * (corner.z + lift),
                 .normal = grid.normal,
                 .texture_place = Vec2(corner),
                 .color = {255, 255, 255, piece.of->stiffness}});
        // A cut piece is convex, so a fan from its first corner fills it. Five corners give 0 1 2,
        // 0 2 3 and 0 3 4.
        for (uint32_t corner = 2; corner < piece.corners.size(); ++corner)
            surface.indices.insert(surface.indices.end(), {first, first + corner - 1, first + corner});
    }
    return skins;
}

// Replaces the earlier skins. The material has to be set before, since the new nodes take it here.
void GroundCover::lay(const std::vector<GroundSkin>& skins) {
    for (const Part& part : std::exchange(_parts, {})) part.node->free();
    for (const GroundSkin& skin : skins) {
        auto& node = add_new<MeshNode>("Skin");
        node.throws_shadow = false;
        node.set_mesh(skin.mesh);
        node.set_override_material(_material);
        _parts.push_back({skin.below, &node});
    }
    // Sets the transparency at once, so that a skin over something thinned out doesn't first show
    // at full strength.
    on_frame(0);
    set_frame_enabled(true);
}

void GroundCover::on_frame(double) {
    for (const Part& part : _parts)
        if (part.below) part.node->set_transparency(part.below->transparency());
}
