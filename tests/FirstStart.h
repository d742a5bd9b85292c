#pragma once

#include "engine/core/Instance.h"
#include "game/save/PlayerDataRoot.h"

// As its player did when he was asked at the first start where his data shall live. Before the game is made.
inline void choose_data_folder(Instance& instance) {
    auto& folder = instance.root().add_new<PlayerDataRoot>("FirstStart");
    if (!folder.resolve()) folder.select_new_root("", true);
    instance.root().take(folder);
}
