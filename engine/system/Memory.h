#pragma once

// How the operating system hands out memory.
namespace Memory {

// Keeps what was freed for the next use. Else the driver's vertices, tens of megabytes, are given back and
// fetched again in every frame, which may double its time. And takes it in large pages: the first touch of
// each small one costs as much as drawing a hundred triangles, and a start touches 28,000.
void keep_what_is_freed();

} // namespace Memory
