/*
 * Reads a material from lines of the form name = value. Known names fill the material's own
 * members, and the others become shader parameters of four numbers. A name given twice keeps its
 * later value.
 */
#include "engine/drawing/Material.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Text.h"
#include "engine/drawing/Picture.h"

namespace {

// One to four numbers, or a colour as six hex digits.
Vec4 read_parameter(const std::string& text) {
    Color color;
    // Tried before the numbers, so a text that reads as a colour fills all four components, alpha
    // included.
    if (read_field(text, color)) return {color.r, color.g, color.b, color.a};
    Vec4 value(0);
    int i = 0;
    // The place moves on only after a word was read, and words beyond the fourth are ignored. "0.5
    // 2" gives 0.5, 2, 0, 0.
    for (const std::string& word : Text::split(text, ' '))
        if (i < 4 && read_field(word, value[i])) ++i;
    return value;
}

} // namespace

std::shared_ptr<const Material> Material::load(Content& content, const std::string& path) {
    const std::optional<std::string> text = content.read(path + ".material");
    if (!text) return nullptr;
    auto material = std::make_shared<Material>();
    // A missing picture is logged but doesn't stop the load; the material then has none.
    const auto picture = [&](const std::string& name) {
        const auto found = content.get<Picture>(name);
        if (!found) content.log().error("%s.material: There is no picture %s", path, name);
        return found;
    };
    for (const auto& [number, indent, line] : Text::lines(*text)) {
        const size_t equals = line.find('=');
        // Blank lines and others without an equals sign are skipped.
        if (equals == line.npos) continue;
        const std::string name = Text::trim(line.substr(0, equals)),
                          value = Text::trim(line.substr(equals + 1));
        // A new setting needs a branch here, otherwise its value lands among the parameters.
        if (name == "shader")
            material->shader = value;
        else if (name == "color")
            read_field(value, material->color);
        else if (name == "picture")
            material->picture = picture(value);
        else if (name == "detail")
            material->detail = picture(value);
        else if (name == "heights")
            read_field(value, material->has_heights);
        else if (name == "tiled")
            read_field(value, material->is_tiled);
        else if (name == "see_through")
            read_field(value, material->is_see_through);
        else if (name == "two_sided")
            read_field(value, material->is_two_sided);
        else
            material->parameters[name] = read_parameter(value);
    }
    return material;
}
