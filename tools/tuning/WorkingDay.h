#pragma once

#include "tools/tuning/FishingLife.h"

// Lets somebody work all day at the jobs that a host has hung up at eight in the morning, and tells which he
// hasn't done by the next morning. His first board is that of a new game.
std::vector<std::string> work_for_a_day(Content& content, FishingLife& life, const std::string& best_bait,
                                        bool is_first_day);
