#pragma once

// What it costs to draw the island at noon with eight animals in view, in a window of 1280x720.
void measure_frames();
// The same at every hour for a machine with a single core. To be called last, because it changes how windows
// are drawn.
void measure_one_core();
