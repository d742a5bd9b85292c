#pragma once

// How the operating system hands out memory.
namespace Memory {

// Keeps what was freed for the next use. Else the driver's vertices, tens of megabytes, are given back and
// fetched again in every frame, which may double its time.
void keep_what_is_freed();

} // namespace Memory
