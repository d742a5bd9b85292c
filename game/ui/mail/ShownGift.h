#pragma once

#include <string>

#include "engine/core/Math.h"
#include "game/player/Belongings.h"
#include "game/progression/LetterGift.h"

class Control;

// What lies in a letter, for people.
struct ShownGift {
    std::string text;        // "average channel catfish — 3.2 lb"
    std::string picture;     // a path; empty when there is none
    Color color{0, 0, 0, 0}; // behind a fish: how good it is

    ShownGift(const LetterGift& gift, const Belongings& own);
    // Into a scene's GiftPicture, and its GiftDisc if it has one.
    void show_picture(Control& in) const;
};
