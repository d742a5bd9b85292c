#pragma once

// What it costs to draw the island at noon with eight animals in view, in a window of 1280x720.
void measure_frames();
// From the start of a process to its first finished picture, the second time.
void measure_start(const char* program);
// Answers measure_start() from the new process.
int draw_first_picture();
