#include "game/progression/LetterGift.h"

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
    add_for(FISH, "catch", &LetterGift::fish);
    add_for(CONSUMABLE, "item_id", &LetterGift::item_id);
    add_for(CONSUMABLE, "quantity", &LetterGift::quantity);
}
