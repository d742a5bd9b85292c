#include "game/GameClasses.h"

#include "engine/core/Fields.h"

void add_game_classes(ClassRegistry&) {}
