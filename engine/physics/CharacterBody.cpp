#include "engine/physics/CharacterBody.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/Physics.h"

void CharacterBody::describe(Fields& fields) {
    Collider::describe(fields);
    fields.add("steepest_floor", &CharacterBody::steepest_floor);
    fields.add("step_height", &CharacterBody::step_height);
}

namespace {

constexpr float SNAP = 0.28f;   // how far the ground may fall away under a step
constexpr float HAIR = 0.0005f; // kept free between the body and everything else
constexpr float NEAR = 0.02f;   // ground so close below counts as touched
constexpr int MOST_PUSHES = 24;
constexpr float BALANCE = 0.15f; // how far the middle of a body may stand out over an edge
constexpr float SLIP = 2.5f;     // how fast it slides off beyond, in units per second

struct Triangle {
    Vec3 a, b, c, normal;

    // Of its plane, above or below a point. Not for upright ones.
    float height_at(Vec3 point) const {
        return a.y - ((point.x - a.x) * normal.x + (point.z - a.z) * normal.z) / normal.y;
    }
};

// The nearest point of a triangle.
Vec3 nearest_in(const Triangle& t, Vec3 p) {
    const Vec3 ab = t.b - t.a, ac = t.c - t.a, ap = p - t.a;
    const float d1 = glm::dot(ab, ap), d2 = glm::dot(ac, ap);
    if (d1 <= 0 && d2 <= 0) return t.a;
    const Vec3 bp = p - t.b;
    const float d3 = glm::dot(ab, bp), d4 = glm::dot(ac, bp);
    if (d3 >= 0 && d4 <= d3) return t.b;
    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return t.a + ab * (d1 / (d1 - d3));
    const Vec3 cp = p - t.c;
    const float d5 = glm::dot(ab, cp), d6 = glm::dot(ac, cp);
    if (d6 >= 0 && d5 <= d6) return t.c;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return t.a + ac * (d2 / (d2 - d6));
    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return t.b + (t.c - t.b) * ((d4 - d3) / (d4 - d3 + d5 - d6));
    const float whole = va + vb + vc;
    return t.a + ab * (vb / whole) + ac * (vc / whole);
}

struct Touch {
    Vec3 away{0, 0, 0}; // from the nearest point of the triangle to the body's middle line
    float distance = INFINITY;
    const Triangle* triangle = nullptr;
};

// The upright line in the middle of a capsule, and what is solid around it.
struct Surroundings {
    float radius, half; // the line reaches so far up and down
    float least_floor;  // how far up the normal of a floor points at least
    float least_rest;   // the same for the way from an edge to the body that rests on it
    std::vector<Triangle> triangles;

    static void consider(Touch& best, const Triangle& triangle, Vec3 away) {
        const float distance = glm::length(away);
        if (distance < best.distance) best = {away, distance, &triangle};
    }

    Touch touch(const Triangle& t, Vec3 middle) const {
        const Vec3 low = middle - Vec3(0, half, 0), high = middle + Vec3(0, half, 0);
        Touch best;
        consider(best, t, low - nearest_in(t, low));
        consider(best, t, high - nearest_in(t, high));
        // The nearest point to the line's inside lies on an edge, or the line goes through the triangle.
        if (std::abs(t.normal.y) > 1e-6f) {
            const Vec3 cut(middle.x, std::clamp(t.height_at(middle), low.y, high.y), middle.z);
            consider(best, t, cut - nearest_in(t, cut));
        }
        for (const auto& [from, to] : {std::pair(t.a, t.b), std::pair(t.b, t.c), std::pair(t.c, t.a)}) {
            const Vec3 edge = to - from;
            const float flat = edge.x * edge.x + edge.z * edge.z;
            float part = 0.5f;
            if (flat > 1e-12f)
                part = std::clamp(((middle.x - from.x) * edge.x + (middle.z - from.z) * edge.z) / flat, 0.0f,
                                  1.0f);
            const Vec3 point = from + edge * part;
            const Vec3 beside(middle.x, std::clamp(point.y, low.y, high.y), middle.z);
            consider(best, t, beside - nearest_in(t, beside));
        }
        return best;
    }

    bool is_floor(const Touch& touch) const {
        return std::abs(touch.triangle->normal.y) >= least_floor &&
               touch.away.y >= least_rest * touch.distance;
    }

    // What reaches deepest into the body. Of two that reach equally deep a floor comes first, so that an edge
    // is walked over and not bumped into.
    Touch deepest(Vec3 middle) const {
        Touch best;
        best.distance = radius;
        bool is_best_floor = false;
        for (const Triangle& triangle : triangles) {
            const float top = std::max({triangle.a.y, triangle.b.y, triangle.c.y});
            if (top < middle.y - half - radius) continue;
            const Touch found = touch(triangle, middle);
            if (found.distance > best.distance + HAIR / 4) continue;
            const bool floor = found.distance > 1e-5f && is_floor(found);
            if (found.distance < best.distance - HAIR / 4 || (floor && !is_best_floor)) {
                best = found;
                is_best_floor = floor;
            }
        }
        return best;
    }

    // How far to go in a direction until a point that is now so far away is out of reach.
    float way_out(Vec3 away, Vec3 direction) const {
        const float along = glm::dot(away, direction);
        return -along + std::sqrt(std::max(along * along + radius * radius - glm::dot(away, away), 0.0f)) +
               HAIR;
    }

    // How far below the body there is a floor, at most so far; nothing when there is none. Two looks, because
    // the first place of a long one can lie below the rim that the body rests on, and out of its reach.
    std::optional<float> floor_below(Vec3 middle, float most) const {
        const auto found = _floor_within(middle, most / 2);
        return found ? found : _floor_within(middle, most);
    }

    // The level way from the floor's edge to a body whose middle is beyond it. Zero above a floor.
    Vec3 overhang(Vec3 middle) const {
        const Vec3 low = middle - UP * half;
        Vec3 nearest(0, radius * 2, 0);
        for (const Triangle& triangle : triangles) {
            if (std::abs(triangle.normal.y) < least_floor) continue;
            const Vec3 below(middle.x, triangle.height_at(middle), middle.z);
            const bool is_above = glm::distance(below, nearest_in(triangle, below)) < HAIR;
            if (is_above && below.y < low.y && below.y > low.y - radius - SNAP) return Vec3(0);
            const Vec3 away = low - nearest_in(triangle, low);
            if (glm::length(away) < glm::length(nearest)) nearest = away;
        }
        return {nearest.x, 0, nearest.z};
    }

private:
    // Takes a little less for a floor than deepest() does, or a body at the very rim would hesitate for ever.
    std::optional<float> _floor_within(Vec3 middle, float most) const {
        const float bottom = middle.y - half;
        float height = bottom - most;
        bool is_found = false;
        for (int i = 0; i < MOST_PUSHES; ++i) {
            float next = height;
            const Vec3 low(middle.x, height, middle.z);
            for (const Triangle& triangle : triangles) {
                if (std::abs(triangle.normal.y) < least_floor) continue;
                const Vec3 away = low - nearest_in(triangle, low);
                if (glm::dot(away, away) >= radius * radius) continue;
                const float up = way_out(away, UP);
                if (away.y + up < least_rest * 0.9f * radius || height + up > bottom + NEAR) continue;
                next = std::max(next, height + up);
                is_found = true;
            }
            if (next - height < HAIR * 1.5f) break;
            height = next;
        }
        return is_found ? std::optional(bottom - height) : std::nullopt;
    }
};

} // namespace

void CharacterBody::move(double seconds) {
    // Between slopes that are all too steep a body stands as long as it can't sink, or it could never leave.
    if (std::exchange(_is_wedged, false) && velocity.y == 0) velocity.y = -0.5f;
    CollisionShape* form = shape();
    const Vec3 way = velocity * float(seconds);
    if (!form || !is_in_tree()) return set_world_position(world_position() + way);

    const Vec3 start = form->world_position();
    const float radius = form->shape().radius(), half = std::max(form->shape().size.y / 2 - radius, 0.0f);
    Surroundings around{radius, half, std::cos(glm::radians(steepest_floor)), 1 - step_height / radius, {}};

    std::vector<Vec3> corners;
    const Vec3 reach = Vec3(radius, half + radius + SNAP, radius) + 0.1f;
    instance().physics().find_triangles(glm::min(start, start + way) - reach,
                                        glm::max(start, start + way) + reach,
                                        {.mask = mask, .except = {this}}, corners);
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vec3 normal = glm::cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]);
        const float size = glm::length(normal);
        if (size > 1e-9f)
            around.triangles.push_back({corners[i], corners[i + 1], corners[i + 2], normal / size});
    }

    const bool goes_up = velocity.y > 0, was_on_floor = std::exchange(_is_on_floor, false);
    const int steps = std::max(1, int(std::ceil(glm::length(way) / (radius * 0.4f))));
    Vec3 middle = start;
    for (int step = 0; step < steps; ++step) {
        const Vec3 before = middle;
        middle += velocity * float(seconds / steps);
        int pushes = 0;
        for (; pushes < MOST_PUSHES; ++pushes) {
            const Touch touch = around.deepest(middle);
            if (!touch.triangle) break;
            Vec3 out = touch.distance > 1e-5f ? touch.away / touch.distance : touch.triangle->normal;
            if (!is_floating) {
                if (around.is_floor(touch)) {
                    out = UP;
                } else if (out.y < -0.7f) {
                    out = -UP;
                } else {
                    // A slope too steep to stand on lets the body slide down, but never carries it up.
                    if (out.y > 0 && velocity.y < 0) velocity.y *= 1 - out.y * out.y;
                    const Vec3 flat(out.x, 0, out.z);
                    if (glm::length(flat) > 1e-3f) out = glm::normalize(flat);
                }
            }
            middle += out * around.way_out(touch.away, out);
            velocity -= out * std::min(glm::dot(velocity, out), 0.0f);
        }
        if (pushes < MOST_PUSHES) continue;
        // Wedged in: it stays where it was, unless it was no better off there.
        const Touch old = around.deepest(before);
        if (!old.triangle || old.distance >= around.deepest(middle).distance) middle = before;
        velocity.x = velocity.z = 0;
    }

    if (!is_floating && !goes_up) {
        if (const auto below = around.floor_below(middle, was_on_floor ? SNAP : NEAR)) {
            middle.y -= *below;
            _is_on_floor = true;
            const Vec3 overhang = around.overhang(middle);
            const float far = glm::length(overhang);
            if (far > BALANCE) middle += overhang / far * SLIP * float(seconds);
        }
        _is_wedged = !_is_on_floor && way.y < -0.004f && start.y - middle.y < -way.y * 0.2f;
        _is_on_floor |= _is_wedged;
        if (_is_on_floor) velocity.y = 0;
    }
    set_world_position(world_position() + middle - start);
}
