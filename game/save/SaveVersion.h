#pragma once

// The version of the player save that this game writes. It reads all from 1 on.
constexpr int SAVE_VERSION = 7;
