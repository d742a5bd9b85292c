/*
 * Plays the fishing game without a screen for a given stretch of game time, and keeps count of
 * what was caught, earned, learned and reached on the way. live chooses a water and casts again
 * and again; cast picks a fish, fights it and books the result, and now and then live sells the
 * catch and spends the money. Time passes only through _pass. Chance is drawn from one generator
 * started with the seed, so the order of the draws is part of the result.
 */
#include "tools/tuning/FishingLife.h"

#include "engine/core/Content.h"
#include "game/economy/FishingShopStock.h"
#include "game/fish/FishExperience.h"
#include "game/fish/FishSelector.h"
#include "game/fishing/BiteWait.h"
#include "game/player/Player.h"

FishingLife::FishingLife(Content& content, uint64_t seed, Habits habits)
    : _habits(habits), _rng(seed), _pools{content.get<FishPool>("fish/pools/starter_pond_pool"),
                                          content.get<FishPool>("fish/pools/starter_ocean_pool")},
      _items(content.get<ItemCatalog>("items/items")),
      _shop(content.get<FishBuyerProfile>("economy/buyers/main_fishing_shop")) {
    // Clicks per second become the seconds between two clicks: 4 make 0.25. Zero isn't allowed.
    _controller.configure_accessibility(habits.uses_auto_click, 1 / habits.clicks_per_second);
    bag.setup(_items);
    effects.items = _items;
    sales.setup(cooler, wallet);
    // Splits each change by its sign: +30 adds 30 to earned, -50 adds 50 to spent.
    wallet.balance_changed.connect(
        [this](int64_t, int64_t change) { (change > 0 ? earned : spent) += std::abs(change); });
    clock.begin_session();
}

// Keeps the counted seconds and the world clock in step, as day and night decide which fish bite.
void FishingLife::_pass(double time) {
    seconds += time;
    clock.advance_time(time);
}

// Takes the last bait in the catalog that the bag holds, so the order of the catalog says which is
// best. Null if there is none.
const ItemData* FishingLife::_best_bait() const {
    const ItemData* best = nullptr;
    for (const ItemData& item : _items->items)
        if (item.is_bait() && bag.owns_item(item.item_id)) best = &item;
    return best;
}

FishingContext FishingLife::_look_at(Water water) const {
    FishingContext context;
    context.water_type = water == POND ? WaterType::FRESH_WATER : WaterType::SALT_WATER;
    context.location_tags =
        water == POND ? std::vector<std::string>{"starter_pond"} : std::vector<std::string>{"coast", "ocean"};
    context.is_night = clock.is_night_period();
    context.is_day_night_transition = clock.is_transition();
    if (const ItemData* bait = _best_bait()) context.active_bait_tags = bait->bait_tags;
    return context;
}

FishingLife::Cast FishingLife::cast(Water water) {
    ++casts;
    const FishingContext context = _look_at(water);
    // The bait goes only after _look_at has read its tags, and it is used up even if nothing
    // bites.
    if (const ItemData* bait = _best_bait()) bag.remove_item(bait->item_id);

    FishSelector selector;
    selector.use_deterministic_test_seed = true;
    selector.deterministic_test_seed = _rng.next();
    // Pushed in order of rarity, so that the index is the rarity.
    for (int rarity = 0; rarity < FishData::RARITY_COUNT; ++rarity)
        selector.rarity_weight_multipliers.push_back(effects.get_rarity_weight_multiplier(rarity));
    selector.begin_roll();
    Cast result{selector.create_catch(selector.select_fish(_pools[water].get(), &context, &log))};
    // With 2 seconds per cast, a wait of 10 and a multiplier of 0.8 this takes 10 seconds, with or
    // without a fish.
    _pass(_habits.seconds_per_cast + BiteWait::roll(_rng) * effects.get_bite_time_multiplier());
    if (!result.fish) return result;

    result.is_caught = fight(*result.fish);
    _pass(_habits.seconds_per_catch);
    if (!result.is_caught) {
        ++escapes;
        _note(FIRST_LOST);
        return result;
    }
    // Worked out while the log doesn't know this catch yet; marking it first would make a new find
    // look old.
    result.experience = FishExperience::calculate_for_collection(result.fish.get(), &log);
    caught_value += result.fish->sale_value;
    learned += result.experience;
    cooler.add_catch(result.fish);
    log.mark_quality_discovered(result.fish->fish_id, result.fish->quality);
    experience.award_experience(result.experience);
    if (_has_all(&CollectionLog::has_discovered)) _note(ALL_DISCOVERED);
    if (_has_all(&CollectionLog::has_mastered)) _note(ALL_MASTERED);
    return result;
}

bool FishingLife::fight(const FishCatch& fish) {
    constexpr double STEP = 1.0 / 30;
    _controller.start_authoritative_encounter(
        fish.fish->catch_profile.get(),
        Player::BASE_REEL_SPEED * rod.get_reel_speed_multiplier() * effects.get_reel_multiplier(),
        rod.get_barrier_damage() + effects.get_barrier_bonus(), _rng.next(), fish.quality, fish.fish->rarity,
        fish.fish->get_weight_percentile(fish.weight_lb));
    // The time from which the player acts again; each reaction pushes it back.
    double time = 0, ready = _habits.seconds_to_notice;
    for (bool is_clicking = false; _controller.is_fighting(); time += STEP) {
        const bool is_blocked = _controller.state == CatchController::BLOCKED_BY_BARRIER;
        // When a barrier comes or goes, the player lets go of the reel and needs a moment to
        // change over. With auto click this never happens, and the reel is simply held.
        if (is_blocked != is_clicking && !_habits.uses_auto_click) {
            is_clicking = is_blocked;
            ready = time + _habits.seconds_to_change;
            _controller.set_reel_input(false);
        }
        if (time >= ready && is_clicking) {
            _controller.handle_primary_pressed();
            // Added to the due time and not to the current one, so that rounding to steps doesn't
            // add up: at 8 clicks per second the gaps are 3 or 4 steps and 3.75 on average. More
            // than one click per step isn't possible.
            ready += 1 / _habits.clicks_per_second;
        } else if (time >= ready) {
            _controller.set_reel_input(true);
        }
        _controller.advance(STEP);
    }
    // The fight is booked in one piece, so the world clock stands still while it lasts.
    _pass(time);
    return _controller.state == CatchController::CAUGHT;
}

void FishingLife::sell_everything() {
    std::vector<std::string> ids;
    // The ids are copied first, as selling changes the cooler.
    for (const auto& fish : cooler.get_all_catches()) ids.push_back(fish->catch_id);
    sales.sell_batch(ids, _shop.get());
    _pass(_habits.seconds_per_sale);
}

// Buys the cheapest thing on offer and returns its name, or an empty one if it can't be bought;
// nothing dearer is tried instead.
std::string FishingLife::buy_next_upgrade() {
    struct Offer {
        std::string name;
        int64_t price;
        std::function<bool()> purchase;
    };
    std::vector<Offer> offers{
        {format("reel speed %d", rod.get_reel_speed_level() + 1), rod.get_next_reel_speed_cost(),
         [&] { return rod.purchase_reel_speed(&wallet); }},
        {format("barrier power %d", rod.get_barrier_power_level() + 1), rod.get_next_barrier_power_cost(),
         [&] { return rod.purchase_barrier_power(&wallet); }},
        {format("cooler %d", capacity.get_level() + 1), capacity.get_next_cost(),
         [&] { return capacity.purchase(&wallet); }},
    };
    for (const ItemData& bait : _items->items)
        if (bait.unlock_price >= 0 && !bag.is_bait_unlocked(bait.item_id))
            offers.push_back({bait.item_id, bait.unlock_price, [&] {
                                  return wallet.debit(bait.unlock_price) &&
                                         bag.add_item(bait.item_id, bait.max_stack);
                              }});
    // A negative price means that there is no further level.
    std::erase_if(offers, [](const Offer& offer) { return offer.price < 0; });
    // At equal prices the earlier offer wins, so reel speed goes before barrier power.
    const auto cheapest = std::ranges::min_element(offers, {}, &Offer::price);
    if (cheapest == offers.end() || !wallet.can_afford(cheapest->price) || !cheapest->purchase()) return "";
    reached[cheapest->name] = seconds;
    return cheapest->name;
}

void FishingLife::buy_bait() {
    // Goes from the last unlocked bait to the first and stops at one that is full or has just been
    // bought; one that is too dear leads to the one before it.
    for (int64_t place = int64_t(bag.get_unlocked_bait_ids().size()); place-- > 0;) {
        const std::string id = bag.get_unlocked_bait_ids()[size_t(place)];
        const ItemData& bait = *_items->get_item_by_id(id);
        const int64_t quantity = FishingShopStock::get_purchase_quantity(bait, bag.get_quantity(id));
        const int64_t cost = FishingShopStock::get_purchase_cost(bait, quantity, true);
        if (quantity == 0 || (wallet.debit(cost) && bag.add_item(id, quantity))) return;
    }
}

// Uses the same signs as buy_next_upgrade: a negative cost has no next level, and bait with a
// negative price isn't for sale.
bool FishingLife::is_fully_equipped() const {
    return rod.get_next_reel_speed_cost() < 0 && rod.get_next_barrier_power_cost() < 0 &&
           capacity.get_next_cost() < 0 && std::ranges::all_of(_items->items, [this](const ItemData& item) {
               return item.unlock_price < 0 || bag.is_bait_unlocked(item.item_id);
           });
}

bool FishingLife::_has_all(Known known) const {
    return std::ranges::all_of(_pools, [&](const auto& pool) {
        return std::ranges::all_of(pool->candidates,
                                   [&](const auto& fish) { return (log.*known)(fish->id); });
    });
}

bool FishingLife::bites_now(const FishData& fish, Water water) const {
    const FishingContext context = _look_at(water);
    return !fish.availability || fish.availability->is_available(&context);
}

FishingLife::Water FishingLife::_choose_water() const {
    // Looks for undiscovered fish until all are found, then for those not mastered.
    const Known known =
        reached.contains(ALL_DISCOVERED) ? &CollectionLog::has_mastered : &CollectionLog::has_discovered;
    const auto count_wanted = [&](Water water) {
        return std::ranges::count_if(pool(water).candidates, [&](const auto& fish) {
            return !(log.*known)(fish->id) && bites_now(*fish, water);
        });
    };
    const auto in_pond = count_wanted(POND), at_sea = count_wanted(SEA);
    // With 3 wanted fish in the pond and 1 at sea it is the pond. A tie, also at none each,
    // alternates with the number of casts.
    return in_pond == at_sea ? Water(casts % 2) : in_pond > at_sea ? POND : SEA;
}

void FishingLife::live(double time) {
    // The end is checked only between rounds, so the last one may run past it.
    for (const double end = seconds + time; seconds < end;) {
        cast(_choose_water());
        const int64_t worth = wallet.get_balance() + cooler.get_total_sale_value();
        const bool is_full = int(cooler.get_all_catches().size()) >= capacity.get_capacity();
        // Besides a full cooler, two things are worth a trip: bait when there is none, and the
        // first reel upgrade.
        const bool can_buy_bait = !_best_bait() && worth >= 10,
                   can_buy_first_upgrade = rod.get_reel_speed_level() == 0 && worth >= 50;
        if (!is_full && !can_buy_bait && !can_buy_first_upgrade) continue;
        // Selling comes first to have the money; upgrades are bought until none can be had, and
        // bait gets what is left.
        sell_everything();
        while (!buy_next_upgrade().empty()) {
        }
        buy_bait();
    }
}
