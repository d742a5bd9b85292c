/*
 * Builds simple shapes, writes and reads meshes as bytes, and gives out their extent and
 * triangles. The plane and the box share add_quad(), which keeps the winding and the places on the
 * picture alike. to_bytes() and load() must agree on the order and size of each value, so a change
 * to one needs the same change in the other.
 */
#include "engine/drawing/Mesh.h"

#include "engine/core/Content.h"
#include "engine/drawing/Material.h"

namespace {

// Corners go counterclockwise as seen from the side the normal points to, beginning at the
// picture's lower left, which is (0, 1).
void add_quad(Surface& surface, const std::array<Vec3, 4>& corners, Vec3 normal) {
    constexpr Vec2 PLACES[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    const uint32_t first = uint32_t(surface.vertices.size());
    for (size_t i = 0; i < 4; ++i) surface.vertices.push_back({corners[i], normal, PLACES[i]});
    // Two triangles share the diagonal from corner 0 to 2. Adding the first index lets several
    // quads live in one surface.
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) surface.indices.push_back(first + corner);
}

template <class T>
void append(std::string& bytes, const T& value) {
    // Copies the value as it lies in memory, so the machine's byte order goes into the file.
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class T>
bool take(std::string_view& bytes, T& value) {
    // A value that doesn't fit leaves the rest of the bytes untouched.
    if (bytes.size() < sizeof value) return false;
    // Values in the file needn't be aligned for their type, hence a copy instead of a cast.
    std::memcpy(&value, bytes.data(), sizeof value);
    bytes.remove_prefix(sizeof value);
    return true;
}

} // namespace

std::shared_ptr<Mesh> Mesh::make_plane(Vec2 size) {
    auto mesh = std::make_shared<Mesh>();
    mesh->plane = size;
    const Vec2 half = size * 0.5f;
    // A size of 10 by 8 puts the corners at x = -5 and 5, z = -4 and 4.
    add_quad(mesh->surfaces.emplace_back(),
             {Vec3(-half.x, 0, half.y), {half.x, 0, half.y}, {half.x, 0, -half.y}, {-half.x, 0, -half.y}},
             UP);
    return mesh;
}

std::shared_ptr<Mesh> Mesh::make_box(Vec3 size) {
    auto mesh = std::make_shared<Mesh>();
    Surface& surface = mesh->surfaces.emplace_back();
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            Vec3 normal(0), right(0), up(0);
            normal[axis] = side;
            // Flips along with the normal, so that right cross up equals the normal on both sides
            // and the winding faces outwards.
            right[(axis + 1) % 3] = side;
            up[(axis + 2) % 3] = 1;
            // For a size of 2, 4, 6 the +X side has its middle at (1, 0, 0) and reaches 2 along Y
            // and 3 along Z to either side.
            const Vec3 half = size * 0.5f, middle = normal * half;
            add_quad(surface,
                     {middle - (right + up) * half, middle + (right - up) * half,
                      middle + (right + up) * half, middle - (right - up) * half},
                     normal);
        }
    return mesh;
}

std::shared_ptr<Mesh> Mesh::make_sphere(float radius) {
    constexpr uint32_t AROUND = 12, DOWN = 8;
    auto mesh = std::make_shared<Mesh>();
    Surface& surface = mesh->surfaces.emplace_back();
    for (uint32_t row = 0; row <= DOWN; ++row)
        for (uint32_t column = 0; column <= AROUND; ++column) {
            const Vec2 place(float(column) / AROUND, float(row) / DOWN);
            const float turn = place.x * 2 * float(PI), tilt = place.y * float(PI);
            const Vec3 normal(std::sin(tilt) * std::sin(turn), std::cos(tilt),
                              std::sin(tilt) * std::cos(turn));
            surface.vertices.push_back({normal * radius, normal, place});
            // The last row and column only close the quads before them.
            if (row == DOWN || column == AROUND) continue;
            // A row is 13 vertices long: row 1, column 2 is corner 15, with 28 below it.
            const uint32_t corner = row * (AROUND + 1) + column, below = corner + AROUND + 1;
            for (const uint32_t index : {corner, below, below + 1, corner, below + 1, corner + 1})
                surface.indices.push_back(index);
        }
    return mesh;
}

std::string Mesh::to_bytes() const {
    std::string bytes;
    append(bytes, uint32_t(surfaces.size()));
    for (const Surface& surface : surfaces) {
        append(bytes, uint32_t(surface.vertices.size()));
        append(bytes, uint32_t(surface.indices.size()));
        // Normals, colours and bone weights aren't written, so loaded vertices have the defaults
        // of Vertex.
        for (const Vertex& vertex : surface.vertices) {
            append(bytes, vertex.position);
            append(bytes, vertex.texture_place);
        }
        for (const uint32_t index : surface.indices) append(bytes, index);
    }
    return bytes;
}

std::shared_ptr<const Mesh> Mesh::load(Content& content, const std::string& path) {
    const std::optional<std::string> file = content.read(path + ".mesh");
    if (!file) return nullptr;
    std::string_view bytes = *file;
    auto mesh = std::make_shared<Mesh>();
    uint32_t surface_count = 0;
    if (!take(bytes, surface_count)) return nullptr;
    while (surface_count-- > 0) {
        uint32_t vertex_count = 0, index_count = 0;
        if (!take(bytes, vertex_count) || !take(bytes, index_count)) return nullptr;
        constexpr size_t VERTEX_BYTES = sizeof(Vec3) + sizeof(Vec2);
        // Checked before resizing, so that a file cut short ends the load before its vertices are
        // read.
        if (bytes.size() < vertex_count * VERTEX_BYTES + index_count * sizeof(uint32_t)) return nullptr;
        Surface& surface = mesh->surfaces.emplace_back();
        surface.vertices.resize(vertex_count);
        surface.indices.resize(index_count);
        for (Vertex& vertex : surface.vertices) {
            take(bytes, vertex.position);
            take(bytes, vertex.texture_place);
        }
        // Later code such as triangles() looks vertices up by index without a check.
        for (uint32_t& index : surface.indices)
            if (!take(bytes, index) || index >= vertex_count) return nullptr;
    }
    return mesh;
}

Bounds Mesh::bounds() const {
    // Starts inside out, so without vertices is_empty() holds.
    Bounds bounds;
    for (const Surface& surface : surfaces)
        for (const Vertex& vertex : surface.vertices) bounds.add(vertex.position);
    return bounds;
}

std::vector<Vec3> Mesh::triangles() const {
    std::vector<Vec3> corners;
    // Line indices come in pairs and would make false triangles.
    if (is_lines) return corners;
    for (const Surface& surface : surfaces)
        for (const uint32_t index : surface.indices) corners.push_back(surface.vertices[index].position);
    return corners;
}
