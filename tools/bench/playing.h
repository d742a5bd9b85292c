#pragma once

// What it costs a host that seven others play with him, and what he sends to each of them.
void measure_playing_together();
