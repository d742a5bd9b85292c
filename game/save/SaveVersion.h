#pragma once

#include "engine/core/Value.h"

// The version of the player save that this game writes. It reads all from 1 on.
constexpr int SAVE_VERSION = 7;

// A save of an earlier version as this version would have written it; empty when that can't be done.
Dictionary migrate_save(Dictionary save, int64_t from_version);
