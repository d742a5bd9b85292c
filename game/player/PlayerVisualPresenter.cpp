/*
 * Turns an appearance record into scale, visible meshes and materials on a rig. Applying a look
 * checks the record against the catalog before it touches anything, then picks head, face, ears
 * and tail by mesh name, and colors and textures them last. A mesh that the skeleton lacks is
 * skipped. The visuals can also be cut out of a fresh player scene, which is how the face parts
 * get measured without an avatar in play.
 */
#include "game/player/PlayerVisualPresenter.h"

#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Skeleton.h"
#include "game/player/CharacterCustomizationCatalog.h"

namespace {

constexpr std::array<std::string_view, 2> HEADS{"head_pointy", "head_round"};
constexpr std::array<std::string_view, 3> FEATURES{"eyes", "mouth", "nose"};

void show(Skeleton& skeleton, std::string_view name, bool is_visible) {
    if (auto* mesh = skeleton.at<Node3D>(name)) mesh->set_visible(is_visible);
}

// A mesh's own material, made from the one that all animals share.
Material* own_material(Skeleton& skeleton, std::string_view name) {
    auto* mesh = skeleton.at<MeshNode>(name);
    if (!mesh || !mesh->material()) return nullptr;
    // The copy is made once for each mesh. Later calls find the override and change it in place,
    // so dressing one animal leaves the shared material, and thereby the others, as they were.
    if (!mesh->override_material())
        mesh->set_override_material(std::make_shared<Material>(*mesh->material()));
    return mesh->override_material().get();
}

} // namespace

const CharacterCustomizationCatalog& PlayerVisualPresenter::catalog(Instance& game) {
    return *game.content().get<CharacterCustomizationCatalog>(CharacterCustomizationCatalog::PATH);
}

Skeleton* PlayerVisualPresenter::find_skeleton(Node& visuals) { return visuals.first<Skeleton>(); }

void PlayerVisualPresenter::apply_appearance(Node3D& visuals, const Value& snapshot) {
    using Catalog = CharacterCustomizationCatalog;
    // The catalog comes from the game's content, so visuals that belong to no game can't be
    // dressed.
    if (!visuals.game()) return;
    const Catalog& options = catalog(*visuals.game());
    if (!options.validate_snapshot(snapshot)) return;
    // Set before the skeleton is looked up, so visuals without bones still get their size.
    visuals.set_scale(Vec3(float(Catalog::character_scale(snapshot[Catalog::SCALE_CATEGORY_ID]))));
    Skeleton* skeleton = find_skeleton(visuals);
    if (!skeleton) return;
    const auto chosen = [&](std::string_view category) {
        // The text is read without a check, so this may only run once the catalog has accepted the
        // record.
        return std::string(Catalog::canonical_option_id(category, *snapshot[category].to_text()));
    };

    // Every species but "pointy" gets the round head.
    const std::string_view head = chosen("species") == "pointy" ? "head_pointy" : "head_round";
    for (const std::string_view name : HEADS) {
        show(*skeleton, name, name == head);
        // With the round head chosen, "eyes" shows "head_round_eyes" if the option has a picture,
        // and "head_pointy_eyes" stays hidden. An option without a picture hides that part of the
        // face.
        for (const std::string_view feature : FEATURES)
            show(*skeleton, format("%s_%s", name, feature),
                 name == head && options.texture_for(feature, chosen(feature)));
    }
    for (const std::string_view name : EAR_MESH_NAMES)
        show(*skeleton, name, name == "ears_" + chosen("ears"));
    // The tail "cat" shows "tails_cat" and hides the other five; an option that matches no name
    // leaves the animal without a tail.
    for (const std::string_view name : TAIL_MESH_NAMES)
        show(*skeleton, name, name == "tails_" + chosen("tail"));

    const Color fur = options.option_color("fur_pattern", chosen("fur_pattern"));
    const auto color = [&](std::string_view name) {
        if (Material* material = own_material(*skeleton, name)) material->color = fur;
    };
    // Both heads are colored, and below all ears and tails, whether they are visible or not.
    for (const std::string_view name : {"body_arms", "body_main", "head_pointy", "head_round"}) color(name);
    std::ranges::for_each(EAR_MESH_NAMES, color);
    std::ranges::for_each(TAIL_MESH_NAMES, color);

    for (const std::string_view feature : FEATURES) {
        const auto picture = options.texture_for(feature, chosen(feature));
        for (const std::string_view name : HEADS) {
            // Without a picture the material stays as it was, which doesn't show because the mesh
            // was hidden above.
            Material* material = picture ? own_material(*skeleton, format("%s_%s", name, feature)) : nullptr;
            if (!material) continue;
            material->is_see_through = material->is_smooth = true;
            material->color = {};
            material->picture = picture;
        }
    }
}

std::unique_ptr<Node3D> PlayerVisualPresenter::instantiate_visuals(Instance& game) {
    const std::unique_ptr<Node> avatar = game.make_scene("player/player");
    auto* visuals = avatar->find<Node3D>("Visuals");
    if (!visuals) return nullptr;
    visuals->set_name("PlayerVisuals");
    // The visuals are taken from their parent and handed to the caller, because the rest of the
    // avatar is destroyed at the end of this function.
    return std::unique_ptr<Node3D>(static_cast<Node3D*>(visuals->parent()->take(*visuals).release()));
}

double PlayerVisualPresenter::feature_uv_aspect(Instance& game, std::string_view feature_name) {
    const std::unique_ptr<Node3D> visuals = instantiate_visuals(game);
    Skeleton* skeleton = visuals ? find_skeleton(*visuals) : nullptr;
    double sum = 0;
    int count = 0;
    for (const std::string_view head : HEADS) {
        const auto* node = skeleton ? skeleton->at<MeshNode>(format("%s_%s", head, feature_name)) : nullptr;
        if (!node || !node->mesh() || node->mesh()->surfaces.empty()) continue;
        Bounds area;
        for (const Vertex& vertex : node->mesh()->surfaces[0].vertices)
            area.add(Vec3(vertex.texture_place, 0));
        // A nearly flat area would give a huge ratio or divide by zero, so it isn't counted.
        if (area.is_empty() || area.size().y <= 0.001f) continue;
        sum += double(area.size().x / area.size().y);
        ++count;
    }
    // With nothing measured the answer is 1, a square.
    return std::clamp(count ? sum / count : 1.0, 0.35, 2.5);
}
