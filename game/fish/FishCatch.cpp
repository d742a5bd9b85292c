/*
 * Gives a catch its id, size and worth, and turns it into records and back. Both readers share
 * read_catch, which refuses a record with unsound fields. The save reader then appraises the catch
 * and restores its number and favorite mark, while the network reader leaves weight and sale value
 * as they were sent. A new catch needs ensure_identity before it can pass is_valid.
 */
#include "game/fish/FishCatch.h"

#include <chrono>

#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"

namespace {

// What both forms hold.
std::shared_ptr<FishCatch> read_catch(const Value& data, std::shared_ptr<const FishData> fish) {
    const auto weight = data["weight_lb"].to_number(), scale = data["display_scale"].to_number();
    const auto quality = data["quality"].to_whole_number(FishQuality::BORING, FishQuality::SHINY);
    const auto sale_value = data["sale_value"].to_whole_number(0, FishCatch::MAX_SAFE_SALE_VALUE);
    if (!fish || data["catch_id"].is_null() || !weight || !quality || !sale_value) return nullptr;
    if (!scale || *scale <= 0 || *scale > FishCatch::MAX_SAFE_DISPLAY_SCALE) return nullptr;

    auto made = std::make_shared<FishCatch>();
    made->fish_id = Json::text_of(data["fish_id"]);
    made->catch_id = Json::text_of(data["catch_id"]);
    made->weight_lb = *weight;
    // The record's own scale must be in range but isn't taken over. Size follows from weight, so a
    // record can't make a light fish look large.
    made->display_scale = fish->get_display_scale_for_weight(*weight);
    made->quality = int(*quality);
    made->sale_value = *sale_value;
    // The species is moved only now, because the scale above still needs it.
    made->fish = std::move(fish);
    // Catches what wasn't tested above: a weight of zero or less, an empty id, or a species other
    // than the one the record names.
    return made->is_valid() ? made : nullptr;
}

} // namespace

void FishCatch::ensure_identity() {
    if (!catch_id.empty()) return;
    std::string suffix = Text::to_hex(secure_random_bytes(16));
    // Without random bytes the id is made of the wall clock, a steady clock and the object's
    // address, and then doesn't end in 32 hex digits.
    if (suffix.empty()) {
        using namespace std::chrono;
        const auto now = duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
        suffix =
            format("%d:%d:%d", int64_t(std::time(nullptr)), int64_t(now), reinterpret_cast<intptr_t>(this));
    }
    // fish_id must be set before this, since FishPool refuses a received catch whose id doesn't
    // begin with its species.
    catch_id = fish_id + ":" + suffix;
}

void FishCatch::appraise() {
    // The weight is clamped first because size and worth are both worked out from it. For a
    // species of 0.5 to 1 lb, a weight of 1.4 becomes 1. The species must be set.
    weight_lb = std::clamp(weight_lb, fish->get_minimum_weight(), fish->get_maximum_weight());
    display_scale = fish->get_display_scale_for_weight(weight_lb);
    sale_value = FishQuality::apply_sale_value(fish->get_sale_value_for_weight(weight_lb), quality);
}

bool FishCatch::is_valid() const {
    return fish && fish_id == fish->id && !fish_id.empty() && !catch_id.empty() && catch_sequence >= 0 &&
           catch_sequence < MAX_SAFE_SEQUENCE && weight_lb > 0 && weight_lb <= MAX_SAFE_WEIGHT_LB &&
           display_scale > 0 && display_scale <= MAX_SAFE_DISPLAY_SCALE && FishQuality::is_valid(quality) &&
           sale_value >= 0 && sale_value <= MAX_SAFE_SALE_VALUE;
}

Dictionary FishCatch::to_save_dict() const {
    return {{"catch_id", catch_id},     {"catch_sequence", catch_sequence}, {"fish_id", fish_id},
            {"weight_lb", weight_lb},   {"display_scale", display_scale},   {"quality", quality},
            {"sale_value", sale_value}, {"is_favorited", is_favorited}};
}

Dictionary FishCatch::to_network_dict() const {
    Dictionary data = to_save_dict();
    data.erase("catch_sequence");
    return data;
}

Dictionary FishCatch::network_part_of(const Value& data) {
    Dictionary part;
    // The keys come from an empty catch, so a field added to the network form is let through here
    // as well. A value stays if it is a number, a boolean or a text within the length limit;
    // whether it suits its key is left to from_network_dict.
    for (const Value::Entry& entry : FishCatch().to_network_dict()) {
        const Value& value = data[entry.key];
        if (value.to_number() || value.to_boolean() || Text::has_length(value, 0, MAX_NETWORK_ID_LENGTH))
            part.set(entry.key, value);
    }
    return part;
}

std::shared_ptr<FishCatch> FishCatch::from_save_dict(const Value& data,
                                                     std::shared_ptr<const FishData> resolved_fish) {
    // A saved catch must have a number from 1 up. is_valid also accepts 0, because a catch from
    // the network has none yet.
    const auto sequence = data["catch_sequence"].to_whole_number(1, MAX_SAFE_SEQUENCE - 1);
    const auto favorited = data["is_favorited"].to_boolean();
    if (!sequence || !favorited || !data["catch_id"].to_text() || !data["fish_id"].to_text()) return nullptr;
    const std::shared_ptr<FishCatch> made = read_catch(data, std::move(resolved_fish));
    if (!made) return nullptr;
    made->appraise();
    made->catch_sequence = *sequence;
    made->is_favorited = *favorited;
    return made;
}

std::shared_ptr<FishCatch> FishCatch::from_network_dict(const Value& data,
                                                        std::shared_ptr<const FishData> resolved_fish) {
    // The favorite mark is in the record but isn't read, so the catch arrives unmarked and with
    // number 0.
    const std::shared_ptr<FishCatch> made = read_catch(data, std::move(resolved_fish));
    // Only here is the length of the id limited; a saved catch may have a longer one.
    return made && Text::length(made->catch_id) <= MAX_NETWORK_ID_LENGTH ? made : nullptr;
}
