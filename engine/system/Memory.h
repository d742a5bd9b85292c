#pragma once

// How the operating system hands out memory.
namespace Memory {

// Keeps what was freed for the next use. Else the driver's vertices, tens of megabytes, are given back and
// fetched again in every frame, which may double its time. And takes it in large pages: the first touch of
// each small one costs as much as drawing a hundred triangles, and a start touches 28,000.
void keep_what_is_freed();
// Gives all of that back after all. For the moments when much was freed that nobody will need soon, such as
// the end of a game: what is fetched again later comes in small pages wherever something else lies between.
void give_back_what_is_free();

} // namespace Memory
