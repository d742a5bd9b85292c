#pragma once

#include "game/fish/FishCatch.h"
#include "game/progression/LetterGift.h"

struct FishPool;

// A gift that has left its giver and may not have arrived yet. It is saved with what he owns: whatever ends
// the game meanwhile, he has it back.
struct SentGift {
    std::string transfer_id; // of its letter
    LetterGift attachment{};
    std::shared_ptr<FishCatch> fish; // the very one, if it was a fish
    bool comes_back = false;

    bool operator==(const SentGift&) const = default;
    Dictionary to_save_dict() const;
    static std::optional<SentGift> from_save_dict(const Value& data, const FishPool& species);
};
