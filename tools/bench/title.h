#pragma once

// From the start of a process to the first finished picture of the title, the second time.
void measure_start(const char* program);
// Answers measure_start() from the new process.
int draw_first_picture();
// A frame of the title while everything on it moves.
void measure_title();
