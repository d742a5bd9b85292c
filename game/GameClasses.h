#pragma once

class ClassRegistry;

// Names every class of the game that a scene may use.
void add_game_classes(ClassRegistry& classes);
