#include "game/main/ReadAhead.h"

#include "engine/core/Content.h"
#include "engine/core/Text.h"
#include "engine/drawing/ModelFile.h"
#include "engine/drawing/Picture.h"
#include "game/player/CharacterCustomizationCatalog.h"

void read_ahead(Content& content) {
    for (const Text::Line& line : Text::lines(content.read("main/read_ahead.txt").value_or("")))
        if (content.has(line.text + ".glb"))
            content.get<ModelFile>(line.text);
        else if (!content.get<Picture>(line.text))
            content.log().error("main/read_ahead.txt:%d: there is no %s", line.number, line.text);
    content.get<CharacterCustomizationCatalog>("characters/options");
}
