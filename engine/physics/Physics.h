#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/Shape.h"

class Area;
class Collider;
class CollisionShape;
class Instance;

// What a question about the world is about.
struct PhysicsSearch {
    uint32_t mask = 1; // the layers to look on
    bool bodies = true, areas = false;
    std::vector<const Collider*> except = {};
    bool fronts_only = false; // rays pass through triangles from behind
};

// What stands where in the world of one game, for those who have to know: rays, paths and walking animals.
//
// Bodies that walk are found where they are now, however they came there. What stands still is looked at
// again once a tick.
class Physics {
public:
    using Search = PhysicsSearch;
    struct Hit {
        Collider* node;
        Vec3 point, normal;
        float part; // of the way, from 0 to 1
    };

    explicit Physics(Instance& instance);
    ~Physics();

    // The first thing on a straight way. What the way begins inside of is not on it.
    std::optional<Hit> ray(Vec3 from, Vec3 to, const Search& search = {});
    // The same for a ball that is moved along.
    std::optional<Hit> ball(Vec3 from, Vec3 to, float radius, const Search& search = {});
    // The areas that an upright column touches.
    std::vector<Area*> areas_in_column(Vec3 middle, float radius, float height, uint32_t mask,
                                       size_t most = 64);
    // The triangles of all solid bodies in a part of the world and a little around it, three corners each. If
    // asked, also whose each triangle is.
    void find_triangles(Vec3 least, Vec3 most, const Search& search, std::vector<Vec3>& triangles,
                        std::vector<const Collider*>* owners = nullptr);

    // Whether a body that walks is in an area now.
    bool is_inside(const Collider& body, const Area& area) const;
    // The bodies that walk, in the order in which they came.
    const std::vector<CollisionShape*>& walkers() const { return _walkers; }

private:
    friend class CollisionShape;
    struct Entry;
    struct World;

    void add(CollisionShape& shape);
    void remove(CollisionShape& shape);
    void changed(CollisionShape& shape);
    void _place_all(uint32_t mask);
    void _place(Entry& entry);

    Instance& _instance;
    std::unique_ptr<World> _world;
    std::vector<std::unique_ptr<Entry>> _entries;
    std::vector<CollisionShape*> _walkers;
    int64_t _placed_in_tick = -1;
};
