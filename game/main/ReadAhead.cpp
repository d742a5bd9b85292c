/*
 * Loads models, pictures and the character options on a thread of its own, dropping the results,
 * so that the work of reading them is done early.
 */
#include "game/main/ReadAhead.h"

#include "engine/core/Platform.h"
#include "engine/core/Text.h"
#include "engine/drawing/ModelFile.h"
#include "engine/drawing/Picture.h"
#include "game/player/CharacterCustomizationCatalog.h"

namespace {

void read(Content& content) {
    for (const Text::Line& line : Text::lines(content.read("main/read_ahead.txt").value_or("")))
        if (content.has(line.text + ".glb"))
            content.get<ModelFile>(line.text);
        else if (!content.get<Picture>(line.text))
            content.log().error("main/read_ahead.txt:%d: there is no %s", line.number, line.text);
    constexpr std::string_view PROPS = "art/exported/environment/props";
    for (const std::string& name : content.list(PROPS, ".glb"))
        content.get<ModelFile>(format("%s/%s", PROPS, name));
    content.get<CharacterCustomizationCatalog>("characters/options");
}

} // namespace

std::future<void> read_ahead(Platform& platform) {
    // The future's destructor waits for the thread, so the caller has to keep it, and the platform
    // must outlive it.
    return std::async(std::launch::async, [&platform] { read(platform.content()); });
}
