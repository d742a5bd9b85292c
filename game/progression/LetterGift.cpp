/*
 * Describes how a gift is written to and read from a record. Keys that belong to another type are
 * written as null, and on reading anything but null there is refused. The readers look at the
 * gift's type, so that has to be filled before them.
 */
#include "game/progression/LetterGift.h"

#include "game/fish/FishCatch.h"

// A record holds what belongs to its type, and nothing of the others.
void LetterGift::describe(Entries<LetterGift>& entries) {
    entries.add("type", &LetterGift::type);
    const auto add_for = [&](Type type, const char* key, auto member) {
        entries.add(
            key, [=](const LetterGift& gift) { return gift.type == type ? to_value(gift.*member) : Value(); },
            [=](LetterGift& gift, const Value& value, Integers integers) {
                return gift.type == type ? from_value(value, gift.*member, integers) : value.is_null();
            });
    };
    add_for(FISH_COIN, "amount", &LetterGift::amount);
    add_for(FISH, "catch_id", &LetterGift::catch_id);
    entries.add(
        "catch", [](const LetterGift& gift) { return gift.type == FISH ? Value(gift.fish) : Value(); },
        [](LetterGift& gift, const Value& value, Integers) {
            if (gift.type != FISH) return value.is_null();
            // The catch is reduced to its network part first; a value that isn't a dictionary
            // still makes the record fail.
            gift.fish = FishCatch::network_part_of(value);
            return value.to_dictionary() != nullptr;
        });
    add_for(CONSUMABLE, "item_id", &LetterGift::item_id);
    add_for(CONSUMABLE, "quantity", &LetterGift::quantity);
    // The longer of the two ids decides, so one comparison limits both.
    entries.must([](const LetterGift& gift) {
        return std::max(gift.catch_id.size(), gift.item_id.size()) <= FishCatch::MAX_NETWORK_ID_LENGTH;
    });
}
