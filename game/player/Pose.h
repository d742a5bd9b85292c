#pragma once

#include <span>

#include "engine/core/Entries.h"

// What an animal does in one place, until it jumps. The numbers go over the wire, so new ones come at the
// end.
enum class Pose : int { STANDING, SITTING };

// A pose that players choose.
struct Gesture {
    Pose pose;
    std::string_view name; // of its bubble in the ring of emotes
    // The animal makes the first of these that it knows; of the others, while it holds a fish up.
    std::vector<std::string_view> clips, clips_with_fish;
};
std::span<const Gesture> all_gestures();
const Gesture* find_gesture(Pose pose);

// Writes a pose into a record between machines. Older games know nothing but sitting; what a newer one knows
// besides is standing here.
template <class Record>
void add_pose(Entries<Record>& entries, Pose Record::*pose) {
    entries.add(
        "sitting", [pose](const Record& record) { return record.*pose == Pose::SITTING; },
        [pose](Record& record, const Value& value, Integers) {
            const bool* is_sitting = value.get_if<bool>();
            if (is_sitting) record.*pose = *is_sitting ? Pose::SITTING : Pose::STANDING;
            return is_sitting != nullptr;
        });
    entries.may_lack();
    entries.add(
        "pose",
        [pose](const Record& record) {
            return record.*pose > Pose::SITTING ? to_value(record.*pose) : Value();
        },
        [pose](Record& record, const Value& value, Integers integers) {
            Pose read;
            if (!from_value(value, read, integers)) return false;
            if (find_gesture(read)) record.*pose = read;
            return true;
        });
    entries.may_lack();
}
