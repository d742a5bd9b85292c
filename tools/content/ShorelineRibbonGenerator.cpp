#include "tools/content/ShorelineRibbonGenerator.h"

#include <set>

namespace {

using Generator = ShorelineRibbonGenerator;
using Points = std::vector<Vec2>;

constexpr float NEARLY = Generator::WATER_PLANE_EPSILON;

float cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// ---- Simplifying

float distance_to_chord(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float squared = glm::dot(way, way);
    if (squared <= NEARLY) return glm::distance(point, from);
    return glm::distance(point, from + way * std::clamp(glm::dot(point - from, way) / squared, 0.0f, 1.0f));
}

// Keeps the ends, and of the points between them those that lie off the straight way.
Points simplify_open(const Points& points, float tolerance) {
    if (points.size() <= 2) return points;
    size_t farthest = 0;
    float most = -1;
    for (size_t i = 1; i + 1 < points.size(); ++i) {
        const float distance = distance_to_chord(points[i], points.front(), points.back());
        if (distance > most) most = distance, farthest = i;
    }
    if (most <= tolerance) return {points.front(), points.back()};
    const auto middle = points.begin() + std::ptrdiff_t(farthest);
    Points result = simplify_open(Points(points.begin(), middle + 1), tolerance);
    const Points rest = simplify_open(Points(middle, points.end()), tolerance);
    result.insert(result.end(), rest.begin() + 1, rest.end());
    return result;
}

std::pair<size_t, size_t> farthest_pair(const Points& points) {
    std::pair<size_t, size_t> best(0, 1);
    float most = 0;
    for (size_t a = 0; a < points.size(); ++a)
        for (size_t b = a + 1; b < points.size(); ++b) {
            const Vec2 way = points[b] - points[a];
            if (glm::dot(way, way) > most) most = glm::dot(way, way), best = {a, b};
        }
    return best;
}

// ---- The ribbon

Vec2 direction(Vec2 from, Vec2 to) {
    const float length = glm::distance(from, to);
    return length > 1e-5f ? (to - from) / length : Vec2(0);
}

Vec2 left_of(Vec2 way) { return {-way.y, way.x}; }
bool is_zero(Vec2 way) { return glm::dot(way, way) < 1e-10f; }

// On which side of a closed path the water lies: 1 for the left of the way round.
float water_side(const ShorelinePath& path, bool water_is_inside) {
    double area = 0;
    for (size_t i = 0; i < path.points.size(); ++i)
        area += cross(path.points[i], path.points[(i + 1) % path.points.size()]);
    return (area >= 0) == water_is_inside ? 1.0f : -1.0f;
}

void add_ribbon(const ShorelinePath& path, const Generator::Water& water, Surface& surface) {
    const Points& points = path.points;
    const size_t count = points.size();
    const uint32_t first = uint32_t(surface.vertices.size());
    const float side = path.closed ? water_side(path, water.is_inside) : 1;
    float along = 0;
    for (size_t i = 0; i < count; ++i) {
        const Vec2 before = path.closed ? points[(i + count - 1) % count] : points[i == 0 ? 0 : i - 1];
        const Vec2 after = path.closed ? points[(i + 1) % count] : points[std::min(i + 1, count - 1)];
        Vec2 incoming = direction(before, points[i]), outgoing = direction(points[i], after);
        if (is_zero(incoming)) incoming = outgoing;
        if (is_zero(outgoing)) outgoing = incoming;
        Vec2 normal = left_of(incoming) + left_of(outgoing);
        if (is_zero(normal)) normal = left_of(outgoing);
        normal = is_zero(normal) ? normal : glm::normalize(normal);
        if (path.closed)
            normal *= side;
        else if (const float towards = glm::dot(normal, direction(points[i], water.reference));
                 water.is_inside ? towards < 0 : towards > 0)
            normal = -normal;

        // Bends are made wider, so that the ribbon keeps its width; sharp ones only so far.
        const float wider =
            std::min(1 / std::max(std::abs(glm::dot(normal, left_of(outgoing))), 0.55f), 1.65f);
        const Vec2 land = points[i] - normal * Generator::LAND_INSET * wider;
        const Vec2 sea = points[i] + normal * (Generator::RIBBON_WIDTH - Generator::LAND_INSET) * wider;
        if (i > 0) along += glm::distance(points[i - 1], points[i]);
        const float height = water.height + Generator::SURFACE_OFFSET;
        surface.vertices.push_back(
            {.position = {land.x, height, land.y}, .normal = UP, .texture_place = {along, 0}});
        surface.vertices.push_back(
            {.position = {sea.x, height, sea.y}, .normal = UP, .texture_place = {along, 1}});
    }
    for (size_t i = 0; i + (path.closed ? 0 : 1) < count; ++i) {
        const uint32_t a = first + uint32_t(i) * 2, b = a + 1, c = first + uint32_t((i + 1) % count) * 2,
                       d = c + 1;
        surface.indices.insert(surface.indices.end(), {a, c, b, b, c, d});
    }
}

} // namespace

float ShorelinePath::length() const {
    float sum = closed && points.size() > 2 ? glm::distance(points.back(), points.front()) : 0;
    for (size_t i = 1; i < points.size(); ++i) sum += glm::distance(points[i - 1], points[i]);
    return sum;
}

std::vector<Generator::Segment> Generator::cut(const std::vector<Vec3>& corners, float height,
                                               const Rect& bounds) {
    std::vector<Segment> segments;
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        Points hits;
        for (size_t k = 0; k < 3; ++k) {
            const Vec3 from = corners[i + k], to = corners[i + (k + 1) % 3];
            const float above = from.y - height, above_after = to.y - height;
            const bool begins_there = std::abs(above) <= NEARLY, ends_there = std::abs(above_after) <= NEARLY;
            if (begins_there && ends_there) continue;
            if (above * above_after >= 0 && !begins_there && !ends_there) continue;
            const float part = std::abs(above - above_after) <= NEARLY ? 0 : above / (above - above_after);
            const Vec3 point = from + (to - from) * std::clamp(part, 0.0f, 1.0f);
            const Vec2 hit(point.x, point.z);
            const bool is_new =
                std::ranges::none_of(hits, [&](Vec2 other) { return glm::distance(other, hit) <= NEARLY; });
            if (bounds.contains(hit) && is_new) hits.push_back(hit);
        }
        if (hits.size() == 2) segments.emplace_back(hits[0], hits[1]);
    }
    return segments;
}

std::vector<ShorelinePath> Generator::stitch(const std::vector<Segment>& segments) {
    using Key = std::pair<int64_t, int64_t>;
    struct Joint {
        Key key;
        Vec2 place;
        std::vector<size_t> neighbours;
    };
    std::vector<Joint> joints;
    std::map<Key, size_t> known;
    std::set<std::pair<size_t, size_t>> open; // edges that nobody has walked yet
    const auto edge = [](size_t a, size_t b) { return std::pair(std::min(a, b), std::max(a, b)); };
    const auto key_of = [](Vec2 point) {
        return Key(round_to_integer(point.x / ENDPOINT_MERGE_TOLERANCE),
                   round_to_integer(point.y / ENDPOINT_MERGE_TOLERANCE));
    };
    const auto joint_at = [&](Vec2 point) {
        const auto [found, is_new] = known.emplace(key_of(point), joints.size());
        if (is_new) joints.push_back({found->first, point, {}});
        joints[found->second].place = point;
        return found->second;
    };
    for (const auto& [from, to] : segments) {
        if (key_of(from) == key_of(to)) continue;
        const size_t a = joint_at(from), b = joint_at(to);
        if (!open.insert(edge(a, b)).second) continue;
        joints[a].neighbours.push_back(b);
        joints[b].neighbours.push_back(a);
    }

    const auto next_of = [&](size_t joint) {
        return std::ranges::find_if(joints[joint].neighbours,
                                    [&](size_t other) { return open.contains(edge(joint, other)); });
    };
    std::vector<ShorelinePath> paths;
    const auto walk_from = [&](size_t start) {
        while (next_of(start) != joints[start].neighbours.end()) {
            ShorelinePath path;
            for (size_t at = start;;) {
                path.points.push_back(joints[at].place);
                const auto next = next_of(at);
                if (next == joints[at].neighbours.end()) break;
                open.erase(edge(at, *next));
                at = *next;
                path.closed = at == start;
                if (path.closed) break;
            }
            if (path.points.size() >= 2) paths.push_back(std::move(path));
        }
    };
    // Ends and forks first, so that open lines are walked from end to end.
    for (const bool are_plain : {false, true})
        for (size_t joint = 0; joint < joints.size(); ++joint)
            if ((joints[joint].neighbours.size() == 2) == are_plain) walk_from(joint);
    return paths;
}

ShorelinePath Generator::simplify(const ShorelinePath& path, float tolerance) {
    const Points& points = path.points;
    if (points.size() <= (path.closed ? 4u : 2u)) return path;
    if (!path.closed) return {simplify_open(points, tolerance), false};
    // A ring is cut where it is longest, and each half simplified.
    const auto [a, b] = farthest_pair(points);
    const auto from = points.begin() + std::ptrdiff_t(a), to = points.begin() + std::ptrdiff_t(b);
    Points back(to, points.end());
    back.insert(back.end(), points.begin(), from + 1);
    Points ring = simplify_open(Points(from, to + 1), tolerance);
    ring.pop_back();
    const Points rest = simplify_open(back, tolerance);
    ring.insert(ring.end(), rest.begin(), rest.end() - 1);
    return ring.size() < 4 ? path : ShorelinePath{std::move(ring), true};
}

ShorelinePath Generator::cut_corners(const ShorelinePath& path, int times) {
    ShorelinePath result = path;
    for (int i = 0; i < times; ++i) {
        const Points points = std::exchange(result.points, {});
        if (!path.closed) result.points.push_back(points.front());
        for (size_t k = 0; k + (path.closed ? 0 : 1) < points.size(); ++k) {
            const Vec2 from = points[k], to = points[(k + 1) % points.size()];
            result.points.push_back(glm::mix(from, to, 0.25f));
            result.points.push_back(glm::mix(from, to, 0.75f));
        }
        if (!path.closed) result.points.push_back(points.back());
    }
    return result;
}

ShorelinePath Generator::resample(const ShorelinePath& path, float spacing) {
    const float length = path.length();
    if (spacing <= 0 || length <= spacing) return path;
    const int64_t count = std::max<int64_t>(round_to_integer(length / spacing), path.closed ? 3 : 2);
    const float step = length / float(path.closed ? count : count - 1);
    ShorelinePath result{{}, path.closed};
    const size_t edges = path.points.size() - (path.closed ? 0 : 1);
    size_t edge = 0;
    float before = 0; // the way to where this edge begins
    for (int64_t k = 0; k < count; ++k) {
        const float way = step * float(k);
        while (true) {
            const Vec2 from = path.points[edge], to = path.points[(edge + 1) % path.points.size()];
            const float own = glm::distance(from, to);
            if (before + own >= way || edge + 1 == edges) {
                result.points.push_back(
                    glm::mix(from, to, own <= NEARLY ? 0 : std::clamp((way - before) / own, 0.0f, 1.0f)));
                break;
            }
            before += own;
            ++edge;
        }
    }
    return result;
}

Generator::Result Generator::generate(const std::vector<Vec3>& corners, const Water& water) {
    const float tolerance =
        water.simplification_tolerance >= 0 ? water.simplification_tolerance : SIMPLIFICATION_TOLERANCE;
    const int smoothing = water.smoothing_iterations >= 0 ? water.smoothing_iterations : SMOOTHING_ITERATIONS;
    const float spacing = water.resample_spacing >= 0 ? water.resample_spacing : RESAMPLE_SPACING;

    Result result;
    const std::vector<Segment> segments = cut(corners, water.height, water.bounds);
    result.segment_count = segments.size();
    result.raw_paths = stitch(segments);
    Surface ribbon;
    for (const ShorelinePath& path : result.raw_paths) {
        if (path.length() < MINIMUM_FRAGMENT_LENGTH) continue;
        const ShorelinePath& simple = result.simplified_paths.emplace_back(simplify(path, tolerance));
        ShorelinePath smooth = resample(cut_corners(simple, smoothing), spacing);
        if (smooth.points.size() < (path.closed ? 3u : 2u)) continue;
        result.raw_point_count += path.points.size();
        result.simplified_point_count += simple.points.size();
        result.smoothed_point_count += smooth.points.size();
        add_ribbon(smooth, water, ribbon);
        result.smoothed_paths.push_back(std::move(smooth));
    }
    result.loop_count = result.smoothed_paths.size();
    result.triangle_count = ribbon.indices.size() / 3;
    if (!ribbon.indices.empty()) result.mesh->surfaces.push_back(std::move(ribbon));
    return result;
}
