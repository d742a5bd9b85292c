/*
 * Holds the table of gestures, which is static so that pointers into it stay valid; looking up a
 * pose without an entry, such as standing, gives null.
 */
#include "game/player/Pose.h"

#include "game/player/Player.h"

std::span<const Gesture> all_gestures() {
    static const Gesture GESTURES[] = {
        {Pose::SITTING,
         "Sit",
         {Player::CHARACTER_IDLE_SIT_ANIMATION, "idle_sit_loop", "sitting", "idle_loop_sit"},
         {Player::CHARACTER_IDLE_SIT_SHOW_ANIMATION, "idle_sit_show_loop",
          Player::CHARACTER_IDLE_SIT_ANIMATION, "idle_sit_loop", "idle_loop_sit"}}};
    return GESTURES;
}

const Gesture* find_gesture(Pose pose) {
    const auto found = std::ranges::find(all_gestures(), pose, &Gesture::pose);
    return found == all_gestures().end() ? nullptr : &*found;
}
