#pragma once

#include <string>

#include "engine/core/Math.h"
#include "engine/core/Value.h"
#include "game/player/Belongings.h"

class Control;

// What lies in a letter, for people.
struct ShownGift {
    std::string text;        // "average Catfish Channel — 3.2 lb"
    std::string picture;     // a path; empty when there is none
    Color color{0, 0, 0, 0}; // behind a fish: how good it is

    ShownGift(const Value& attachment, const Belongings& own);
    // Into a scene's GiftPicture, and its GiftDisc if it has one.
    void show_picture(Control& in) const;
};
