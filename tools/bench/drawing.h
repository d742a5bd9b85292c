#pragma once

// What it costs to draw the island at noon with eight animals in view, in a window of 1280x720.
void measure_frames();
