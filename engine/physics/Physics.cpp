/*
 * Answers what a ray, a moving ball, an upright column or a box meets among the forms in the tree,
 * with the help of a Bullet collision world. An Entry ties a CollisionShape and the Collider above
 * it to a Bullet object, whose user pointer leads a search back to them. add() and changed()
 * merely take notes; Bullet learns of it when a query runs _place_all(), which builds and moves
 * what is due. Columns are tested against areas by distance, without Bullet.
 */
#include "engine/physics/Physics.h"

#include <btBulletCollisionCommon.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <numeric>

#include "engine/core/Instance.h"
#include "engine/physics/Area.h"
#include "engine/physics/CharacterBody.h"
#include "engine/physics/CollisionShape.h"

namespace {

btVector3 to_bullet(Vec3 vector) { return {vector.x, vector.y, vector.z}; }
Vec3 from_bullet(const btVector3& vector) { return {vector.x(), vector.y(), vector.z()}; }
btTransform to_bullet(const Transform& place) {
    const Quat& turn = place.rotation;
    return btTransform({turn.x, turn.y, turn.z, turn.w}, to_bullet(place.position));
}

// Sizes are whole extents where Bullet takes halves, and its capsule height leaves out the round
// ends: a size of 0.7 by 1.8 gives radius 0.35 and a middle part of 1.8 - 0.7 = 1.1. A mesh
// without triangles ends up here too and becomes an empty shape.
std::unique_ptr<btCollisionShape> make_convex(const Shape& shape) {
    const btVector3 half = to_bullet(shape.size * 0.5f);
    switch (shape.kind) {
    case Shape::Kind::BOX:
        return std::make_unique<btBoxShape>(half);
    case Shape::Kind::SPHERE:
        return std::make_unique<btSphereShape>(half.x());
    case Shape::Kind::CYLINDER:
        return std::make_unique<btCylinderShape>(half);
    case Shape::Kind::CAPSULE:
        return std::make_unique<btCapsuleShape>(half.x(), shape.size.y - shape.size.x);
    default:
        return std::make_unique<btEmptyShape>();
    }
}

} // namespace

struct Physics::World {
    // Bullet keeps room for thousands of touching pairs. Here a few animals walk; more pairs find theirs too.
    static btDefaultCollisionConstructionInfo few_pairs() {
        btDefaultCollisionConstructionInfo info;
        info.m_defaultMaxPersistentManifoldPoolSize = info.m_defaultMaxCollisionAlgorithmPoolSize = 64;
        return info;
    }
    btDefaultCollisionConfiguration configuration{few_pairs()};
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
};

// Must keep its address, since Bullet's object points back to it. Members are destroyed from the
// last to the first, so the object goes before its shape, and the shape before the triangles it
// reads.
struct Physics::Entry {
    CollisionShape& node;
    Collider& owner;
    bool is_area, is_walker;
    bool is_stale = true;  // built once somebody asks, which the title's first picture needn't wait for
    Transform placed = {}; // its scale is that of the form
    std::vector<Vec3> surface = {};                        // of a simple form, in its own space
    std::shared_ptr<const std::vector<Vec3>> corners = {}; // of a mesh, three for each triangle
    std::vector<int> numbers = {};                         // of these corners
    std::unique_ptr<btTriangleIndexVertexArray> triangles = {};
    std::unique_ptr<btCollisionShape> shape = {};
    btCollisionObject object = {};

    bool is_wanted(const Search& search) const {
        return owner.layer & search.mask && (is_area ? search.areas : search.bodies) &&
               std::ranges::find(search.except, &owner) == search.except.end();
    }
    void build(Vec3 scale) {
        const Shape scaled = node.shape().scaled(scale);
        surface.clear();
        if (scaled.kind == Shape::Kind::TRIANGLES && !scaled.triangles->empty()) {
            corners = scaled.triangles;
            const int count = int(corners->size());
            // Bullet copies neither corners nor numbers but keeps pointers to them, so both stay
            // in the entry. No corner is shared: six of them make two triangles, numbered 0 to 5.
            numbers.resize(corners->size());
            std::iota(numbers.begin(), numbers.end(), 0);
            auto mesh = std::make_unique<btTriangleIndexVertexArray>(
                count / 3, numbers.data(), 3 * int(sizeof(int)), count,
                const_cast<float*>(&corners->front().x), int(sizeof(Vec3)));
            shape = std::make_unique<btBvhTriangleMeshShape>(mesh.get(), true);
            // Comes after the new shape is in place, so that the old shape is gone before the
            // array it was built on.
            triangles = std::move(mesh);
        } else {
            shape = make_convex(scaled);
            triangles.reset();
            if (!is_area && !is_walker) surface = scaled.surface();
        }
        object.setCollisionShape(shape.get());
    }
};

namespace {

// Lets one of Bullet's searches see only what was asked for.
template <class Result, class Entry>
struct Wanted : Result {
    Wanted(const btVector3& from, const btVector3& to, const Physics::Search& search)
        : Result(from, to), search(search) {}
    // Replaces Bullet's own test of groups and masks, which is why _place() can add objects with
    // all bits set.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return static_cast<const Entry*>(
                   static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer())
            ->is_wanted(search);
    }
    const Physics::Search& search;
};

} // namespace

Physics::Physics(Instance& instance) : _instance(instance), _world(std::make_unique<World>()) {}
Physics::~Physics() = default;

void Physics::add(CollisionShape& shape) {
    // The owner is the nearest Collider above, with other nodes allowed in between. A shape
    // without one gets no entry, so the searches don't find it.
    Node* above = shape.parent();
    while (above && !dynamic_cast<Collider*>(above)) above = above->parent();
    if (!above) return;
    Collider& owner = static_cast<Collider&>(*above);
    const bool is_walker = dynamic_cast<CharacterBody*>(above);
    Entry& entry =
        *_entries.emplace_back(new Entry{shape, owner, dynamic_cast<Area*>(above) != nullptr, is_walker});
    if (is_walker) _walkers.push_back(&shape);
    entry.object.setUserPointer(&entry);
    entry.placed = shape.world_transform();
    // Makes the next query look at forms other than walkers again, even in a tick that has already
    // placed them.
    _placed_in_tick = -1;
}

void Physics::remove(CollisionShape& shape) {
    std::erase(_walkers, &shape);
    const auto found = std::ranges::find(_entries, &shape, [](const auto& entry) { return &entry->node; });
    if (found == _entries.end()) return;
    // Bullet holds a bare pointer to the object and must let go of it before the entry is freed.
    _world->world.removeCollisionObject(&(*found)->object);
    _entries.erase(found);
}

void Physics::changed(CollisionShape& shape) {
    const auto found = std::ranges::find(_entries, &shape, [](const auto& entry) { return &entry->node; });
    if (found == _entries.end()) return;
    (*found)->is_stale = true;
    _placed_in_tick = -1;
}

// Moving or turning costs just a new transform and box. The form is rebuilt when it is stale or
// the scale differs, because Bullet's transform carries no scale.
void Physics::_place(Entry& entry) {
    const Transform place = entry.node.world_transform();
    if (place == entry.placed && !entry.is_stale) return;
    if (std::exchange(entry.is_stale, false) || place.scale != entry.placed.scale) entry.build(place.scale);
    entry.placed = place;
    entry.object.setWorldTransform(to_bullet(place));
    // Without a handle the object isn't in the world yet. It is added here at its first placing,
    // once build() has given it a shape.
    if (entry.object.getBroadphaseHandle())
        _world->world.updateSingleAabb(&entry.object);
    else
        _world->world.addCollisionObject(&entry.object, -1, -1);
}

// Walkers are checked in each query whose mask includes their layer, so moves within a tick count.
// The rest is checked by the first query of a tick: in tick 7 the exchange gives back 6, then 7,
// and the second query skips it. A mask of 0 leaves walkers out.
void Physics::_place_all(uint32_t mask) {
    const bool is_new_tick = std::exchange(_placed_in_tick, _instance.tick_count()) != _instance.tick_count();
    for (const auto& entry : _entries)
        if (entry->is_walker ? (entry->owner.layer & mask) != 0 : is_new_tick) _place(*entry);
}

std::optional<Physics::Hit> Physics::ray(Vec3 from, Vec3 to, const Search& search) {
    if (from == to) return {};
    _place_all(search.mask);
    Wanted<btCollisionWorld::ClosestRayResultCallback, Entry> result(to_bullet(from), to_bullet(to), search);
    if (search.fronts_only) result.m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
    _world->world.rayTest(to_bullet(from), to_bullet(to), result);
    if (!result.hasHit()) return {};
    return Hit{&static_cast<Entry*>(result.m_collisionObject->getUserPointer())->owner,
               glm::mix(from, to, result.m_closestHitFraction),
               from_bullet(result.m_hitNormalWorld.normalized()), result.m_closestHitFraction};
}

std::optional<Physics::Hit> Physics::ball(Vec3 from, Vec3 to, float radius, const Search& search) {
    if (from == to) return {};
    _place_all(search.mask);
    Wanted<btCollisionWorld::ClosestConvexResultCallback, Entry> result(to_bullet(from), to_bullet(to),
                                                                        search);
    const btSphereShape ball(radius);
    _world->world.convexSweepTest(&ball, to_bullet(Transform{from}), to_bullet(Transform{to}), result);
    if (!result.hasHit()) return {};
    // The position is where the ball touches, not its middle, which lies at the fraction of the
    // way.
    return Hit{&static_cast<Entry*>(result.m_hitCollisionObject->getUserPointer())->owner,
               from_bullet(result.m_hitPointWorld), from_bullet(result.m_hitNormalWorld),
               result.m_closestHitFraction};
}

namespace {

// Whether an upright column with round ends comes within its radius of a form.
bool touches(const Shape& shape, const Transform& place, Vec3 low, Vec3 high, float radius) {
    // The distance falls and rises only once along the way, so the nearest place lies between any two thirds.
    const Quat back = glm::inverse(place.rotation);
    // In the form's own space the column may lean, but lengths stay the same. The scale must
    // already be in the shape, as it isn't taken from the place.
    const Vec3 from = back * (low - place.position), to = back * (high - place.position);
    const auto distance = [&](float part) { return shape.distance_to(glm::mix(from, to, part)); };
    const float length = glm::distance(from, to);
    float begin = 0, end = 1;
    for (int i = 0; i < 40 && begin < end; ++i) {
        const float first = begin + (end - begin) / 3, second = end - (end - begin) / 3;
        const float first_distance = distance(first), second_distance = distance(second);
        const float nearest = std::min(first_distance, second_distance);
        if (nearest <= radius) return true;
        // No place in the range is further than a third of it from a probed one, and the distance
        // changes by no more than the way gone. With a range 3 long, a nearest distance of 1.5
        // can't fall below 0.5, too far for a radius of 0.3.
        if (nearest - (end - begin) / 3 * length > radius) return false; // too far for all places between
        (first_distance < second_distance ? end : begin) = first_distance < second_distance ? second : first;
    }
    return std::min(distance(0), distance(1)) <= radius;
}

} // namespace

std::vector<Area*> Physics::areas_in_column(Vec3 middle, float radius, float height, uint32_t mask,
                                            size_t most) {
    _place_all(0);
    // The height is that of the middle line; the round ends come on top. Height 2 with radius 0.5
    // reaches 3 from top to bottom.
    const Vec3 half(0, height / 2, 0);
    std::vector<Area*> result;
    for (const auto& entry : _entries) {
        if (!entry->is_area || !(entry->owner.layer & mask) || result.size() >= most) continue;
        Area* area = static_cast<Area*>(&entry->owner);
        // An area with several shapes is listed once, however many of them the column touches.
        if (touches(entry->node.shape().scaled(entry->placed.scale), entry->placed, middle - half,
                    middle + half, radius) &&
            std::ranges::find(result, area) == result.end())
            result.push_back(area);
    }
    return result;
}

bool Physics::is_inside(const Collider& body, const Area& area) const {
    for (const CollisionShape* walker : _walkers) {
        if (!walker->is_inside(body)) continue;
        // Positions come from the nodes and not from the last placing, so a move within the tick
        // counts at once.
        const Transform place = walker->world_transform();
        // Half the line between the centres of the round ends: 1.8 / 2 - 0.35 = 0.55. A form no
        // taller than its round ends shrinks to a point.
        const Vec3 half(0, std::max(walker->shape().size.y / 2 - walker->shape().radius(), 0.0f), 0);
        for (const auto& entry : _entries)
            if (&entry->owner == &area &&
                touches(entry->node.shape().scaled(entry->placed.scale), entry->node.world_transform(),
                        place.position - half, place.position + half, walker->shape().radius()))
                return true;
    }
    return false;
}

void Physics::find_triangles(Vec3 least, Vec3 most, const Search& search, std::vector<Vec3>& triangles,
                             std::vector<const Collider*>* owners) {
    _place_all(0);
    struct Visitor : btBroadphaseAabbCallback, btTriangleCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            const btCollisionObject& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
            entry = static_cast<const Entry*>(object.getUserPointer());
            if (entry->is_area || entry->is_walker || !entry->is_wanted(*search)) return true;
            if (entry->triangles) {
                btVector3 low, high;
                // The box is turned into the mesh's space and grows to enclose its turned self, so
                // triangles somewhat outside the asked box can come along.
                btTransformAabb(least, most, 0, object.getWorldTransform().inverse(), low, high);
                static_cast<btBvhTriangleMeshShape&>(*entry->shape).processAllTriangles(this, low, high);
            }
            // Simple forms give their whole surface, uncut by the box. For a mesh this list is
            // empty.
            for (const Vec3 corner : entry->surface) add(corner);
            // resize() fills new places alone, so triangles already there keep their owners: going
            // from 12 to 24, the last 12 get this one. Both lists are appended to and must match
            // in length at the start.
            if (owners) owners->resize(out->size() / 3, &entry->owner);
            return true;
        }
        void processTriangle(btVector3* corners, int, int) override {
            for (int i = 0; i < 3; ++i) add(from_bullet(corners[i]));
        }
        // Corners arrive already scaled by build(), so turning and moving them is enough.
        void add(Vec3 corner) { out->push_back(entry->placed.position + entry->placed.rotation * corner); }

        const Entry* entry;
        const Search* search;
        std::vector<Vec3>* out;
        std::vector<const Collider*>* owners;
        btVector3 least, most;
    } visitor;
    visitor.search = &search;
    visitor.out = &triangles;
    visitor.owners = owners;
    visitor.least = to_bullet(least);
    visitor.most = to_bullet(most);
    _world->broadphase.aabbTest(visitor.least, visitor.most, visitor);
}
