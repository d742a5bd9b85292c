/*
 * Plays fishing for a whole session: the host judges casts, runs the waiting and the fights and
 * decides how they end, and every game applies what it is told. A cast goes from
 * request_local_cast through _judge_cast and _open into _attempts, is moved on by on_frame, and
 * leaves through _end or, for a catch, through _on_capacity_answered. The host's own player takes
 * the same road, as ask_host then reaches this game itself. On the host _attempts holds
 * everybody's attempt by peer, on a guest only his own with little but its id. The owner must hear
 * of his fish before the public outcome, and an attempt is disposed of only after its end was
 * told.
 */
#include "game/network/fishing/NetworkFishingService.h"

#include "engine/crypto/Crypto.h"
#include "game/collection/CollectionLog.h"
#include "game/fish/FishExperience.h"
#include "game/fish/FishSelector.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/save/PlayerSaveManager.h"

namespace {

using namespace NetworkFishingProtocol;

constexpr double MIN_CAST_INTERVAL = 0.25;           // seconds
constexpr double CAPACITY_RESPONSE_TIMEOUT = 5;      // seconds
constexpr double LEAST_INPUT_INTERVAL = 1.0 / 120;   // seconds; what comes sooner is dropped
// Leaves about 0.022 seconds by which two inputs may move closer together on their way before the
// host drops the second.
constexpr double INPUT_INTERVAL = 0.03;              // at which they are sent, so that none is
constexpr uint64_t CATCH_SEED_MIX = 1597463007;      // the fish isn't drawn from the numbers of its fight
constexpr std::string_view HOLD = "fishing_attempt"; // of the avatars of guests
constexpr const char* UNKNOWN_FISH = "This fish is new to your Kelpmoor. Update to catch it.";

// Drops one item at most, so it has to follow each push_back. The newest are at the back.
template <class T>
void keep_newest(std::deque<T>& items, size_t most) {
    if (items.size() > most) items.pop_front();
}

} // namespace

NetworkFishingService::NetworkFishingService(const Collaborators& collaborators) : _with(collaborators) {
    set_frame_enabled(true);
    _with.session.peer_authenticated.connect(this, &NetworkFishingService::_on_peer_came);
    _with.session.peer_removed.connect(this, &NetworkFishingService::_on_peer_removed);
    _with.session.game_over.connect(this, &NetworkFishingService::_on_game_over);
    _with.avatars.avatar_removed.connect(this, [this](int peer) { _others.remove(peer); });
}

int NetworkFishingService::_own_id() const { return _with.session.get_local_peer_id(); }

// The pointer lasts only as long as the entry. After anything that may end the attempt, look it up
// again.
NetworkFishingAttempt* NetworkFishingService::_find(int peer) {
    const auto found = _attempts.find(peer);
    return found == _attempts.end() ? nullptr : &found->second;
}

// Stands before whatever a player asks of the host: casts, inputs, cancellations and answers about
// the cooler. On a guest it is false, so such calls do nothing there.
bool NetworkFishingService::_is_asked_by_player(int sender) const {
    return _with.session.is_host() && _with.session.is_authenticated_peer(sender);
}

// For the host alone. His own player hears through the same handlers as the guests, so these must
// cope with a host whose _attempts already holds the real attempt.
template <class Record>
void NetworkFishingService::_tell_everybody(const RemoteCall<Record>& call, const Record& record) const {
    call.ask_host(record); // which is this game itself
    call.to_all(record);
}

// ---- The player of this machine

std::string NetworkFishingService::request_local_cast(Vec3 origin, Vec3 target, double charge,
                                                      const CastEvidence& evidence) {
    // The empty string it returns tells the caller that nothing was asked; the reason goes out by
    // the signal.
    const auto refuse = [this](Refusal why) {
        local_cast_rejected.emit(why, text_of(why));
        return std::string();
    };
    // The same test that CastRequest::read makes at the host, so a place that can't be sent is
    // refused at once.
    const bool is_somewhere = to_vector(list_of(origin)) && to_vector(list_of(target));
    if (!_with.session.is_gameplay_session_active() || !is_somewhere) return refuse(Refusal::ENDED);
    // Only the player's own game knows his bag.
    const std::string bait_id = evidence.bait_id.value_or("");
    if (!bait_id.empty() && !_with.owned.bag->owns_item(bait_id)) return refuse(Refusal::NO_BAIT);

    CastRequest request{evidence};
    const std::string id = request.request_id = Crypto::random_id("cast");
    // Set before asking, because on the host the answer may come before ask_host returns, and an
    // answer that isn't awaited is cancelled or ignored. The bait is only noted here; it leaves
    // the bag when the cast is accepted.
    _awaited = {id, bait_id};
    request.session_id = _with.session.get_session_id();
    request.origin = list_of(origin);
    request.target = list_of(target);
    request.charge = charge;
    submit_cast_request.ask_host(Entries<CastRequest>::write(request));
    // Says that the cast was asked for, not that it was accepted.
    return id;
}

bool NetworkFishingService::has_local_attempt() const { return _own_id() && _attempts.contains(_own_id()); }

// Holding is a state, of which only the latest counts, but presses are counted, so that two
// between two messages aren't merged into one. What can't be sent yet goes out from on_frame.
void NetworkFishingService::submit_local_input(bool held, bool pressed) {
    if (!has_local_attempt()) return;
    _input.is_held = held;
    _input.presses += pressed;
    _input.is_news = true;
    _send_input();
}

// Sends one message at most per INPUT_INTERVAL, with one press at most. Two presses and a release
// within one interval leave presses at 2 and is_held false; three messages follow: held and
// pressed, held and pressed, then neither. After the third there is no news left.
void NetworkFishingService::_send_input() {
    const Attempt* attempt = _find(_own_id());
    if (!attempt || !_input.is_news || _now() < _input.last_sent + INPUT_INTERVAL) return;
    const bool is_press = _input.presses > 0;
    _input.presses -= is_press;
    // A press also holds, so a release that came with it is yet to be told.
    _input.is_news = _input.presses > 0 || (is_press && !_input.is_held);
    _input.last_sent = _now();
    // The number goes up before it is sent and isn't reset for a new attempt. That does no harm,
    // since the host compares it only within one attempt.
    submit_fishing_input.ask_host(
        {attempt->attempt_id, ++_input.sequence, is_press || _input.is_held, is_press});
}

void NetworkFishingService::cancel_local_attempt(const std::string& reason) {
    // Also without an attempt: a cast may still be on its way, and when its acceptance arrives
    // unawaited, _on_cast_accepted cancels it.
    _awaited = {};
    const Attempt* attempt = _find(_own_id());
    if (!attempt || !_with.session.is_gameplay_session_active()) return;
    // The reason reaches the others only from the host; a guest sends just the id, and his attempt
    // ends without a message.
    if (_with.session.is_host())
        cancel_peer_attempt(_own_id(), reason);
    else
        submit_cancel_request.ask_host(attempt->attempt_id);
}

// ---- The host looks at a cast

void NetworkFishingService::_on_cast_requested(int sender, const Value& data) {
    if (!_is_asked_by_player(sender)) return;
    CastRequest request;
    if (const std::string problem = CastRequest::read(request, data); !problem.empty())
        return receive_cast_rejected.answer(sender, Text::first(request.request_id, MAX_ID_LENGTH), problem);

    // A request that comes again gets its first answer again. It is neither judged twice nor does
    // it open a second attempt, and the repeat goes to the sender alone.
    auto& answers = _casters[sender].answers;
    const auto known = std::ranges::find(answers, request.request_id, &Caster::Answer::request_id);
    if (known != answers.end()) {
        const Caster::Answer answer = *known;
        return answer.refusal.empty()
                   ? receive_cast_accepted.answer(sender, answer.acceptance)
                   : receive_cast_rejected.answer(sender, answer.request_id, answer.refusal);
    }

    Attempt attempt;
    // _judge_cast fills the attempt only if it finds no reason to refuse, so _open may take it
    // only when the text is empty.
    Caster::Answer answer{request.request_id, text_of(_judge_cast(sender, request, attempt))};
    if (answer.refusal.empty()) answer.acceptance = _open(sender, std::move(attempt));
    // Noted before the answer goes out, so that a repeat finds it. Acceptances are for everybody,
    // refusals just for the one who asked.
    answers.push_back(answer);
    keep_newest(answers, MAX_LEDGER_ENTRIES_PER_PEER);
    if (answer.refusal.empty())
        _tell_everybody(receive_cast_accepted, answer.acceptance);
    else
        receive_cast_rejected.answer(sender, answer.request_id, answer.refusal);
}

// The cheap questions come first and the draw of the fish last. The attempt is complete only when
// this returns NONE.
Refusal NetworkFishingService::_judge_cast(int peer, const CastRequest& request, Attempt& attempt) {
    if (request.session_id != _with.session.get_session_id()) return Refusal::ENDED;
    std::optional<double>& last_cast = _casters[peer].last_cast;
    // A cast that comes too soon doesn't prolong the wait: of casts at 0, 0.2 and 0.3 seconds the
    // second is refused, and the third passes here, as it is measured from the first. Casts
    // refused further down do count.
    if (last_cast && _now() < *last_cast + MIN_CAST_INTERVAL) return Refusal::ALREADY_FISHING;
    last_cast = _now();
    if (has_peer_attempt(peer)) return Refusal::ALREADY_FISHING;
    // Only what the caster says now. Whether there is room is asked again once the fish is caught.
    if (!request.capacity_available) return Refusal::COOLER_FULL;
    const ItemData* rod = _with.owned.item_catalog->get_item_by_id(request.rod_id);
    if (!rod || rod->category != ItemData::ROD) return Refusal::NO_ROD;
    const Player* avatar = _with.avatars.get_avatar(peer);
    if (!avatar || avatar->is_water_recovery_active()) return Refusal::ENDED;

    const FishingSurfaceSample water = _find_water(*avatar, request);
    if (!water.is_fishable()) return Refusal::NOT_HERE;
    // A bait that is unknown or is none doesn't spoil the cast; it just brings no tags.
    const ItemData* bait = _with.owned.item_catalog->get_item_by_id(request.bait_id.value_or(""));
    if (bait && bait->is_bait()) attempt.bait_tags = bait->bait_tags;
    // The species is drawn at the cast, not at the bite, so that the caster can be told at once
    // that nothing bites here. Its quality and weight follow in _bite.
    attempt.fish = _roll_species(*avatar->item_effects, request, *water.water_region, attempt.bait_tags);
    if (!attempt.fish) return Refusal::NOTHING_BITES;

    const PlayerItemEffects& effects = *avatar->item_effects;
    attempt.owner_peer_id = peer;
    attempt.request_id = request.request_id;
    attempt.origin = avatar->get_cast_origin_position();
    // The water that was found, not the place that was asked for; everybody is shown this one.
    attempt.target = attempt.bobber_position = water.position;
    // The request brings the bare speed and damage, and the host adds the effects that it knows of
    // the avatar. The int cast can't overflow, as read has limited the damage to 100.
    attempt.reel_speed = request.reel_speed * effects.get_reel_multiplier();
    attempt.barrier_damage = int(request.barrier_damage) + effects.get_barrier_bonus();
    attempt.bite_time_remaining = _with.rules.roll_bite_wait_time() * effects.get_bite_time_multiplier();
    return Refusal::NONE;
}

// Where the bobber comes to rest, if somebody who stands there and looks that way can cast so far.
FishingSurfaceSample NetworkFishingService::_find_water(const Player& avatar,
                                                        const CastRequest& request) const {
    // How far the request may differ from what the host sees. If the charge is worth a distance of
    // 8, casts from 6.75 to 9.25 pass, provided that the rules' least and most distance allow them
    // too.
    constexpr float ORIGIN_TOLERANCE = 2.5f, SHORTER = 0.25f, FARTHER = 0.5f, BESIDE_CHARGE = 1.25f;
    // 0.2 is about 78 degrees to either side.
    constexpr float LEAST_FACING = 0.2f; // the cosine of the angle
    const CastingRules& rules = _with.rules;
    // Measured from where the host has the avatar; the origin in the request is only compared with
    // it. Both places were checked by CastRequest::read, so they can be dereferenced.
    const Vec3 origin = avatar.get_cast_origin_position(), target = *to_vector(request.target);
    const Vec3 way = level(target - origin);
    const float least = rules.minimum_cast_distance, most = rules.maximum_cast_distance;
    const float distance = glm::length(way), charged = rules.distance_of(request.charge);
    // The distances are tested before the division by distance. A cast onto the own feet stops
    // there as long as the minimum distance is above SHORTER.
    if (glm::distance(*to_vector(request.origin), origin) > ORIGIN_TOLERANCE || distance < least - SHORTER ||
        distance > most + FARTHER || std::abs(distance - charged) > BESIDE_CHARGE ||
        glm::dot(avatar.get_facing_direction(), way / distance) < LEAST_FACING)
        return {};
    const FishingSurfaceSample water = rules.resolve_fishing_surface(target, origin.y);
    // The path is tested to where the bobber rests, not to the point asked for. An empty sample
    // makes _judge_cast answer NOT_HERE.
    return rules.is_cast_path_clear(origin, water.position) ? water : FishingSurfaceSample();
}

std::shared_ptr<const FishData>
NetworkFishingService::_roll_species(const PlayerItemEffects& effects, const CastRequest& request,
                                     const FishableWaterRegion& water,
                                     const std::vector<std::string>& bait_tags) const {
    CollectionLog discovered;
    for (const Value& id : request.discovered_fish_ids) // a newer game may know more of them
        if (_with.owned.fish_catalog->get_fish_by_id(*id.to_text()))
            discovered.mark_discovered(*id.to_text());
    FishSelector selector;
    selector.undiscovered_weight_multiplier = _with.rules.undiscovered_weight_multiplier;
    // One weight for each rarity, in their order, since the place in the list is the rarity.
    for (int rarity = 0; rarity < FishData::RARITY_COUNT; ++rarity)
        selector.rarity_weight_multipliers.push_back(effects.get_rarity_weight_multiplier(rarity));
    selector.begin_roll();
    FishingContext context = _with.rules.build_network_context(water);
    context.active_bait_tags = bait_tags;
    const auto fish = selector.select_fish(water.fish_pool.get(), &context, &discovered);
    // A fish that doesn't belong in this kind of water counts as none, and the caster hears that
    // nothing bites.
    return fish && fish->is_allowed_in_water(water.water_type) ? fish : nullptr;
}

NetworkFishingProtocol::CastAcceptance NetworkFishingService::_open(int peer, Attempt attempt) {
    attempt.attempt_id = Crypto::random_id("attempt");
    // The signals capture the peer and not the attempt, which is moved into _attempts below and
    // may be gone when they fire. They look it up each time.
    auto& controller = add_new<CatchController>(format("Fight%d", peer));
    controller.encounter_updated.connect(this, [this, peer](const FightDisplay& fight) {
        // Once the fight is decided, later updates no longer change what the snapshots show.
        if (Attempt* fighting = _find(peer); fighting && fighting->phase == Attempt::FIGHTING)
            fighting->fight = fight;
    });
    controller.caught.connect(this, [this, peer] { _on_caught(peer); });
    controller.escaped.connect(
        this, [this, peer] { _end(peer, Attempt::ESCAPED, "escape", "The fish got away!"); });
    attempt.controller = &controller;
    // The avatar exists, as _judge_cast has just asked for it. The hold lasts until _dispose
    // releases it under the same name.
    if (peer != _own_id()) _with.avatars.get_avatar(peer)->hold_movement(HOLD);
    // Copied out before the move below, which takes the strings along.
    const CastAcceptance acceptance{attempt.request_id, attempt.attempt_id, peer, attempt.origin,
                                    attempt.target};
    _attempts[peer] = std::move(attempt);
    return acceptance;
}

// ---- The host runs the attempts

void NetworkFishingService::on_frame(double seconds) {
    // Guests need this too, for input that came too soon to be sent at once; all that follows is
    // for the host.
    _send_input();
    if (!_with.session.is_host()) return;
    // The peers are copied because a step may end an attempt and so take it out of _attempts
    // during the loop. For the same reason each step looks its attempt up afresh.
    std::vector<int> peers;
    for (const auto& [peer, attempt] : _attempts) peers.push_back(peer);
    for (const int peer : peers) {
        if (Attempt* attempt = _find(peer); attempt && attempt->phase == Attempt::WAITING_FOR_BITE)
            _wait(*attempt, seconds);
        if (Attempt* attempt = _find(peer);
            attempt && attempt->phase == Attempt::PENDING_CAPACITY && _now() >= attempt->capacity_deadline)
            cancel_peer_attempt(peer, ENDED);
    }
    _snapshot_time += seconds;
    if (_snapshot_time < SNAPSHOT_RATE) return;
    // Keeps the rest but doesn't make up for what was missed: a frame of 0.12 seconds sends one
    // round, not two, and leaves 0.02.
    _snapshot_time = std::fmod(_snapshot_time, SNAPSHOT_RATE);
    _send_snapshots();
}

// Holding while nothing has bitten pulls the bobber in, and the time to the bite runs on
// meanwhile. Both _end and _bite may dispose of the attempt, so nothing may touch it after them.
void NetworkFishingService::_wait(Attempt& attempt, double seconds) {
    if (attempt.input_held && !_reel_in(attempt, seconds))
        return _end(attempt.owner_peer_id, Attempt::CANCELLED, "withdrawal", "");
    attempt.bite_time_remaining -= seconds;
    if (attempt.bite_time_remaining <= 0) _bite(attempt);
}

// Along the line of the cast. False when the bobber is back or runs aground.
bool NetworkFishingService::_reel_in(Attempt& attempt, double seconds) {
    const CastingRules& rules = _with.rules;
    const Vec3 way = level(attempt.target - attempt.origin);
    // The way to go, which stops short of the angler. With a cast of 10, a cancel distance of 2
    // and a rate of 2 a second, 8 remain, progress grows by 0.25 a second, and the bobber is back
    // after 4 seconds.
    const float length = glm::length(way) - rules.withdrawal_cancel_distance;
    // The bobber lies within the cancel distance already. This also keeps the division below from
    // a length of zero.
    if (length <= 0) return false;
    attempt.withdrawal_progress =
        std::min(attempt.withdrawal_progress + rules.withdrawal_rate * seconds / length, 1.0);
    const Vec3 end = attempt.target - glm::normalize(way) * length;
    // The next place is reckoned from the target and the progress, not added to the last place, so
    // small shifts by the surface don't add up.
    const FishingSurfaceSample next = rules.resolve_safe_withdrawal_surface(
        attempt.bobber_position, glm::mix(attempt.target, end, float(attempt.withdrawal_progress)),
        end - attempt.bobber_position);
    if (!next.is_fishable()) return false;
    attempt.bobber_position = next.position;
    return attempt.withdrawal_progress < 1;
}

void NetworkFishingService::_bite(Attempt& attempt) {
    // One seed for the fight and, mixed, for the fish. In spite of its name, the selector's test
    // seed is what makes it draw from this number.
    const uint64_t seed = secure_random_seed();
    FishSelector selector;
    selector.use_deterministic_test_seed = true;
    selector.deterministic_test_seed = seed ^ CATCH_SEED_MIX;
    selector.begin_roll();
    attempt.fish_catch = selector.create_catch(attempt.fish, attempt.bait_tags);
    if (!attempt.fish_catch || !attempt.fish_catch->is_valid())
        return cancel_peer_attempt(attempt.owner_peer_id, ENDED);

    // Before the fight starts, because updates are taken only in this phase, and one sent at the
    // start would be lost.
    attempt.phase = Attempt::FIGHTING;
    attempt.controller->start_authoritative_encounter(
        attempt.fish->catch_profile.get(), attempt.reel_speed, attempt.barrier_damage, seed,
        attempt.fish_catch->quality, attempt.fish->rarity,
        attempt.fish->get_weight_percentile(attempt.fish_catch->weight_lb));
    _tell_everybody(receive_bite_started, {attempt.attempt_id, attempt.owner_peer_id});
}

void NetworkFishingService::_on_input(int sender, const FishingInput& input) {
    if (!_is_asked_by_player(sender)) return;
    std::optional<double>& last_input = _casters[sender].last_input;
    // Counted for each sender before his attempt is looked at, so input for an attempt that is
    // over counts too. What is dropped here doesn't push the time on.
    if (last_input && _now() < *last_input + LEAST_INPUT_INTERVAL) return;
    last_input = _now();
    Attempt* attempt = _find(sender);
    // Only a higher sequence is taken: after 7, another 7 or a late 5 changes nothing.
    if (!attempt || input.attempt_id != attempt->attempt_id || input.sequence <= attempt->last_input_sequence)
        return;
    attempt->last_input_sequence = input.sequence;
    // Kept in every phase, since _wait reads it to reel in. A press means something only in a
    // fight.
    attempt->input_held = input.held;
    if (attempt->phase != Attempt::FIGHTING) return;
    attempt->controller->set_reel_input(input.held);
    if (input.pressed) attempt->controller->handle_primary_pressed();
}

void NetworkFishingService::_send_snapshots() {
    List snapshots;
    for (const auto& [peer, attempt] : _attempts) {
        // Phases after FIGHTING are sent as FIGHTING, so while the cooler is asked about, the
        // others see the fight go on. The acknowledged sequence is the last input that was taken.
        const FishingSnapshot snapshot{attempt.fight,
                                       attempt.attempt_id,
                                       peer,
                                       std::min(attempt.phase, Attempt::FIGHTING),
                                       attempt.last_input_sequence,
                                       attempt.bobber_position};
        snapshots.push_back(rounded_for_the_wire(to_value(snapshot)));
    }
    // All attempts travel in one list, and nothing is sent while nobody fishes.
    if (!snapshots.empty()) _tell_everybody(receive_fishing_snapshots, Value(snapshots));
}

// ---- The host ends them

void NetworkFishingService::cancel_peer_attempt(int peer, const std::string& reason) {
    // Does nothing on a guest, so handlers that run on every machine may call it.
    if (_with.session.is_host()) _end(peer, Attempt::CANCELLED, "cancelled", reason);
}

void NetworkFishingService::_on_cancel_requested(int sender, const std::string& attempt_id) {
    const Attempt* attempt = _is_asked_by_player(sender) ? _find(sender) : nullptr;
    // The id must fit, or a late cancellation of the last cast would end the next one.
    if (attempt && attempt->attempt_id == attempt_id) cancel_peer_attempt(sender, "");
}

void NetworkFishingService::_end(int peer, Attempt::Phase phase, const std::string& outcome,
                                 const std::string& message) {
    // The one way out for all but a catch. A second call finds no attempt and does nothing. It
    // tells before it disposes: the host's own player hears through _on_public_outcome, which
    // ignores an attempt that isn't in _attempts any more.
    Attempt* attempt = _find(peer);
    if (!attempt) return;
    attempt->phase = phase;
    _tell_everybody(receive_public_outcome,
                    {attempt->attempt_id, peer, outcome, Text::first(message, MAX_MESSAGE_LENGTH)});
    _dispose(peer);
}

// Winning the fight doesn't yet give the fish: its owner is first asked for room. If he doesn't
// answer within CAPACITY_RESPONSE_TIMEOUT, on_frame cancels the attempt.
void NetworkFishingService::_on_caught(int peer) {
    Attempt* attempt = _find(peer);
    if (!attempt || attempt->phase != Attempt::FIGHTING) return;
    attempt->phase = Attempt::PENDING_CAPACITY;
    attempt->capacity_nonce = Crypto::random_id("capacity");
    attempt->capacity_deadline = _now() + CAPACITY_RESPONSE_TIMEOUT;
    receive_capacity_probe.answer(
        peer, {attempt->attempt_id, attempt->capacity_nonce, attempt->fish_catch->catch_id});
}

void NetworkFishingService::_on_capacity_answered(int sender, const std::string& attempt_id,
                                                  const std::string& nonce, bool can_accept) {
    Attempt* attempt = _is_asked_by_player(sender) ? _find(sender) : nullptr;
    // Phase, attempt and nonce must all fit, so an answer that is late, repeated or meant for
    // another question does nothing.
    if (!attempt || attempt->phase != Attempt::PENDING_CAPACITY || attempt->attempt_id != attempt_id ||
        attempt->capacity_nonce != nonce)
        return;
    if (!can_accept) return cancel_peer_attempt(sender, COOLER_FULL);

    attempt->phase = Attempt::CAUGHT;
    const Dictionary fish_catch = attempt->fish_catch->to_network_dict();
    const PublicOutcome outcome{attempt->attempt_id, sender, "catch", "", fish_catch};
    // Before the public outcome, by which the owner judges whether he got the fish: if his attempt
    // is still open and unkept then, he takes it as lost.
    receive_target_outcome.answer(sender,
                                  {Crypto::random_id("result"), attempt->request_id, attempt->attempt_id,
                                   _with.session.get_session_id(), sender, TargetOutcome::CATCH, fish_catch});
    _tell_everybody(receive_public_outcome, outcome);
    _dispose(sender);
}

void NetworkFishingService::_dispose(int peer) {
    const auto attempt = _attempts.extract(peer); // first, or the reset would still be shown
    if (!attempt) return;
    // By now the attempt is out of _attempts, so whatever the reset emits finds none. The avatar
    // below may be gone already if its player left.
    if (CatchController* controller = attempt.mapped().controller.get()) {
        controller->reset();
        controller->free();
    }
    if (Player* avatar = _with.avatars.get_avatar(peer)) avatar->release_movement(HOLD);
}

// ---- Everybody hears of it

void NetworkFishingService::_on_cast_accepted(int, const CastAcceptance& acceptance) {
    if (acceptance.owner_peer_id != _own_id())
        return _others.show_cast(acceptance.owner_peer_id, acceptance.origin, acceptance.target);
    // The player has turned away meanwhile.
    if (!_is_awaited(acceptance.request_id)) return submit_cancel_request.ask_host(acceptance.attempt_id);
    // A guest notes just the id. The host has had the full attempt since _open, and this would
    // wipe it out.
    if (!_with.session.is_host()) {
        _attempts[_own_id()] = {};
        _attempts[_own_id()].attempt_id = acceptance.attempt_id;
    }
    // Paid only now, so a refused cast costs no bait.
    if (!_awaited.bait_id.empty()) _with.owned.bag->remove_item(_awaited.bait_id);
    _awaited = {};
    _input.presses = 0; // meant for the last fish
    _input.is_news = false;
    local_cast_accepted.emit(acceptance.attempt_id, acceptance.target);
}

void NetworkFishingService::_on_cast_rejected(int, const std::string& request_id,
                                              const std::string& message) {
    // A refusal of a cast that was given up or replaced is of no interest. The text goes along
    // with the Refusal because it is all there is to show for OTHER.
    if (!_is_awaited(request_id)) return;
    _awaited = {};
    local_cast_rejected.emit(refusal_in(message), Text::visible(message, MAX_MESSAGE_LENGTH));
}

void NetworkFishingService::_on_bite(int, const BiteNotice& notice) {
    if (notice.owner_peer_id == _own_id())
        local_bite_started.emit(notice.attempt_id);
    else
        _others.show_bite(notice.owner_peer_id);
}

// One that is unsound doesn't hide the others.
void NetworkFishingService::_on_snapshots(int, const Value& snapshots) {
    if (!snapshots.to_list()) return;
    for (const Value& data : *snapshots.to_list()) {
        // Applies the limits of FishingSnapshot::describe, including that the barrier lists match.
        // Of the others' snapshots only the bobber is used.
        const auto snapshot = Entries<FishingSnapshot>::read(data);
        if (!snapshot) continue;
        if (snapshot->owner_peer_id == _own_id())
            local_snapshot_received.emit(*snapshot);
        else
            _others.update_bobber(snapshot->owner_peer_id, snapshot->bobber_position);
    }
}

void NetworkFishingService::_on_public_outcome(int, const PublicOutcome& outcome) {
    if (outcome.owner_peer_id != _own_id()) return _show_outcome(outcome);
    const Attempt* own = _find(_own_id());
    // If the fish was kept there is nothing left to tell: a guest has erased his attempt by then,
    // while the host's is still there and marked with is_kept.
    if (!own || own->attempt_id != outcome.attempt_id || own->is_kept) return;
    // The host leaves this to _dispose, which still needs the controller.
    if (!_with.session.is_host()) _attempts.erase(_own_id());
    if (outcome.outcome != "catch")
        return local_attempt_ended.emit(outcome.outcome, Text::visible(outcome.message, MAX_MESSAGE_LENGTH));
    // The fish came before this, and could not be taken.
    const Value caught = to_value(outcome.fish_catch);
    const std::string species = caught["fish_id"].text_or("");
    // Works out afterwards why the fish wasn't taken. A full cooler is named first, then a species
    // that this game doesn't know; whatever else it was is just an ended attempt.
    const bool is_full = !_has_room_for(caught["catch_id"].text_or("")),
               is_new = !species.empty() && !_with.owned.fish_catalog->get_fish_by_id(species);
    local_attempt_ended.emit("cancelled", is_full ? COOLER_FULL : is_new ? UNKNOWN_FISH : ENDED);
}

void NetworkFishingService::_show_outcome(const PublicOutcome& outcome) {
    // A cancelled cast vanishes at once. After an escape or a withdrawal the line comes back
    // empty, after a catch with the fish on it.
    if (outcome.outcome == "cancelled") return _others.remove(outcome.owner_peer_id);
    _others.play_return(outcome.owner_peer_id,
                        outcome.fish_catch ? _read_catch(*outcome.fish_catch) : nullptr);
}

std::shared_ptr<FishCatch> NetworkFishingService::_read_catch(const Dictionary& data) const {
    return FishCatch::from_network_dict(
        data, _with.owned.fish_catalog->get_fish_by_id(data["fish_id"].text_or("")));
}

// ---- The one who caught it takes it

bool NetworkFishingService::_has_room_for(const std::string& catch_id) const {
    // A fish that is in there already needs no new place. With a capacity of 20, a cooler of 19
    // has room, and one of 20 only for a fish that it holds.
    const FishInventory& cooler = *_with.owned.inventory;
    return cooler.contains_catch_id(catch_id) ||
           int(cooler.get_all_catches().size()) < _with.owned.cooler_capacity->get_capacity();
}

void NetworkFishingService::_on_capacity_probe(int, const CapacityProbe& probe) {
    submit_capacity_response.ask_host(probe.attempt_id, probe.capacity_nonce, _has_room_for(probe.catch_id));
}

void NetworkFishingService::_on_target_outcome(int, const TargetOutcome& outcome) {
    if (outcome.owner_peer_id != _own_id() || outcome.session_id != _with.session.get_session_id()) return;
    const auto fish_catch = _with.owned.fish_catalog->take_catch(outcome.fish_catch);
    if (!fish_catch) return;
    // A result that comes again is only acknowledged again; the fish and its experience aren't
    // given twice.
    if (std::ranges::find(_received_results, outcome.result_id) == _received_results.end()) {
        // Whatever a host says, nobody lands a fish without a cast.
        if (Attempt* own = _find(_own_id()); !own || own->attempt_id != outcome.attempt_id) return;
        // No acknowledgement here: the fish isn't kept, and the public outcome that follows tells
        // the player why.
        if (!_has_room_for(fish_catch->catch_id)) return;
        _keep(fish_catch);
        _received_results.push_back(outcome.result_id);
        keep_newest(_received_results, MAX_LEDGER_ENTRIES_PER_PEER);
        // For the host, whose attempt stays until _dispose and would otherwise be reported as lost
        // by the public outcome. A guest's is erased right after, before the catch is announced.
        if (Attempt* own = _find(_own_id())) own->is_kept = true;
        if (!_with.session.is_host()) _attempts.erase(_own_id());
        local_catch_received.emit(fish_catch);
        _with.saves.begin_saving(); // with the jobs for which it counts; if it can't, the next save takes it
    }
    acknowledge_fishing_result.ask_host(outcome.result_id, fish_catch->catch_id);
}

void NetworkFishingService::_keep(const std::shared_ptr<FishCatch>& fish_catch) {
    const Belongings& owned = _with.owned;
    // Also spares the experience, which would otherwise be earned a second time for the same fish.
    if (owned.inventory->contains_catch_id(fish_catch->catch_id)) return;
    // Before the log is marked, as it looks at the log, which would then already know this fish.
    const int64_t learned = FishExperience::calculate_for_collection(fish_catch.get(), owned.collection_log);
    owned.inventory->add_catch(fish_catch);
    owned.collection_log->mark_quality_discovered(fish_catch->fish_id, fish_catch->quality);
    owned.experience->award_experience(learned);
}

// ---- Those who come and leave

// He sees the lines that are out already.
void NetworkFishingService::_on_peer_came(int peer, const std::string&) {
    for (const auto& [owner, attempt] : _attempts) {
        // The bobber's present place is sent as the target, because it may have been reeled in
        // since the cast. The bite has to follow the cast that it belongs to.
        receive_cast_accepted.to(
            peer, {attempt.request_id, attempt.attempt_id, owner, attempt.origin, attempt.bobber_position});
        if (attempt.phase != Attempt::WAITING_FOR_BITE)
            receive_bite_started.to(peer, {attempt.attempt_id, owner});
    }
}

void NetworkFishingService::_on_peer_removed(int peer) {
    // The others are told while the attempt is still known. With the caster's entry go his
    // remembered answers and times, so he starts afresh if he returns.
    cancel_peer_attempt(peer, ENDED);
    _casters.erase(peer);
}

void NetworkFishingService::_on_game_over() {
    // Nobody is told any more, so the fights are freed without an outcome. This must precede the
    // clear, which drops the only list of them; a guest's attempt has no controller.
    for (const auto& [peer, attempt] : _attempts)
        if (attempt.controller) attempt.controller->free();
    _attempts.clear();
    _casters.clear();
    _others.clear();
    _received_results.clear();
    _awaited = {};
    // The input sequence starts over as well, which fits because no attempt is left that remembers
    // a higher one.
    _input = {};
    _snapshot_time = 0;
}
