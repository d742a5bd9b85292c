/*
 * Finds the character bodies that overlap an area and turns the changes between ticks into
 * signals. Physics supplies the walking shapes, and has_inside() narrows them down by layer and
 * form, so a query is fresh at any time. on_tick() compares such an answer with the remembered
 * _inside, which the queries themselves never read.
 */
#include "engine/physics/Area.h"

#include "engine/core/Instance.h"
#include "engine/physics/CharacterBody.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/Physics.h"

Area::Area() { set_tick_enabled(true); }

bool Area::has_inside(const CharacterBody& body) const {
    return is_in_tree() && body.is_in_tree() && body.layer & mask &&
           instance().physics().is_inside(body, *this);
}

std::vector<CharacterBody*> Area::overlapping_bodies() const {
    std::vector<CharacterBody*> result;
    if (!mask || !is_in_tree()) return result;
    for (const CollisionShape* shape : instance().physics().walkers()) {
        auto* body = dynamic_cast<CharacterBody*>(shape->parent());
        if (body && has_inside(*body)) result.push_back(body);
    }
    return result;
}

void Area::on_tick(double) {
    if (!mask) return;
    const std::vector<CharacterBody*> now = overlapping_bodies();
    const std::vector<Ref<CharacterBody>> before = _inside;
    std::erase_if(_inside, [&](const Ref<CharacterBody>& body) {
        return !body || std::ranges::find(now, body.get()) == now.end();
    });
    std::vector<Ref<CharacterBody>> entered;
    for (CharacterBody* body : now)
        if (std::ranges::find(before, body, &Ref<CharacterBody>::get) == before.end())
            entered.emplace_back(body);
    // _inside is complete before the first signal goes out, and the loops below run over local
    // lists, so a handler can't disturb them.
    _inside.insert(_inside.end(), entered.begin(), entered.end());
    for (const Ref<CharacterBody>& body : before)
        if (body && std::ranges::find(now, body.get()) == now.end()) body_left.emit(*body);
    for (const Ref<CharacterBody>& body : entered)
        if (body) body_entered.emit(*body);
}
