/*
 * Makes every scene and loads every material below the content folder, with all needed classes
 * registered beforehand. What goes wrong on the way is gathered in two logs, and each of their
 * lines becomes a failure at the end, so one run tells of all mistakes.
 */
#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Material.h"
#include "tests/TestGame.h"
#include "tools/content/ShorelineRibbonBaker.h"
#include "tools/gallery/Gallery.h"

#include "WishingWell.h" // the second example of ARCHITECTURE.md

namespace {

// Whoever edits a file below content/ learns here what he has mistyped.
TEST(GameClasses, EverySceneAndMaterialNamesOnlyWhatThereIs) {
    TestGame game;
    Content& content = game.instance.content();
    ClassRegistry& classes = game.instance.classes();
    add_game_classes(classes);
    add_gallery_classes(classes);
    classes.add<WellScreen>("WellScreen");
    classes.add<ShorelineRibbonBaker>("ShorelineRibbonBaker");
    classes.add<ShorelineRibbonConfig>("ShorelineRibbonConfig");
    size_t scenes = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(content.folder())) {
        const std::filesystem::path file = entry.path().lexically_relative(content.folder());
        // Scenes and materials are asked for without folder and ending: main/main.scene becomes
        // "main/main".
        const std::string path = std::filesystem::path(file).replace_extension();
        if (file.extension() == ".scene") {
            game.instance.make_scene(path);
            ++scenes;
        } else if (file.extension() == ".material") {
            const auto material = content.get<Material>(path);
            EXPECT_TRUE(content.has("shaders/" + material->shader + ".glsl")) << path;
        }
    }
    // A wrong or empty folder would otherwise pass, since the loop would find nothing to complain
    // of.
    EXPECT_GT(scenes, 10u);
    for (const Log* log : {&game.instance.log(), &content.log()})
        for (const Log::Line& line : log->lines()) ADD_FAILURE() << line.text;
}

} // namespace
