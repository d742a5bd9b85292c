#pragma once

#include <string>

class Node;

// Fills a scene that the gallery shows by its path with something to look at. A page under work gets a few
// lines in Samples.cpp; a scene without any is shown as its file stands.
void show_sample(const std::string& path, Node& scene);
