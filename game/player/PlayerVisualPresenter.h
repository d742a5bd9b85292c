#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "engine/core/Value.h"

class CharacterCustomizationCatalog;
class Instance;
class Node;
class Node3D;
class Skeleton;

// Dresses an animal: players, the shopkeeper and the one on the profile page.
namespace PlayerVisualPresenter {

constexpr std::array<std::string_view, 6> EAR_MESH_NAMES{"ears_antlers_round", "ears_bear",
                                                         "ears_bunny",         "ears_pointy_long",
                                                         "ears_pointy_short",  "ears_pointy_wide"};
constexpr std::array<std::string_view, 6> TAIL_MESH_NAMES{"tails_bear", "tails_bunny", "tails_cat",
                                                          "tails_fox",  "tails_gator", "tails_pointy"};

// What animals can look like, as this game's content has it.
const CharacterCustomizationCatalog& catalog(Instance& game);

// Gives the rig below a node a look. One that the catalog refuses changes nothing.
void apply_appearance(Node3D& visuals, const Value& snapshot);
// An avatar's visuals alone, to be looked at elsewhere.
std::unique_ptr<Node3D> instantiate_visuals(Instance& game);
// How wide the picture of a part of the face ("eyes", "nose" or "mouth") is for its height.
double feature_uv_aspect(Instance& game, std::string_view feature_name);

// The bones below a node; none when it has none.
Skeleton* find_skeleton(Node& visuals);

} // namespace PlayerVisualPresenter
