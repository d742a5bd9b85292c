#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/fish/FishCatch.h"

class Content;

// The species of one water, or all that there are. Pools share their species.
struct FishPool {
    std::vector<std::shared_ptr<const FishData>> candidates; // a place may be empty

    // The first with this id, or none.
    std::shared_ptr<const FishData> get_fish_by_id(std::string_view fish_id) const;

    // A fish that another machine gives, as heavy and as dear as it can be by the tables of this one.
    std::shared_ptr<FishCatch> take_catch(const Value& record) const;
    // A fish as its owner tells of it to others; nothing when nobody could have caught it.
    std::shared_ptr<FishCatch> read_catch(const Value& record) const;

    // Those of all species that live in "fish/pools/POOL".
    static std::shared_ptr<const FishPool> load(Content& content, const std::string& path);
};
