/*
 * Reads a list of typeface files and picks, for a character, the first of them that can draw it.
 * load() notes all files with their corrections but opens just the first one; face_for() opens the
 * others when its search gets to them. The two libraries' handles belong to the Face, which frees
 * them.
 */
#include "engine/interface/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Text.h"
#include "engine/system/Folders.h"

namespace {

// Lengths from the shaper are in 65536ths of the font size, so 32768 means half of it.
constexpr int UNIT = 65536; // the shaper counts in whole numbers

hb_font_t* shaper_of(const Font::Face& face) { return static_cast<hb_font_t*>(face.shaper); }

} // namespace

Font::~Font() = default;

std::shared_ptr<const Font> Font::load(Content& content, const std::string& path) {
    const std::optional<std::string> list = content.read(path + ".txt");
    if (!list) return nullptr;
    std::shared_ptr<Font> font(new Font());
    for (const std::string& line : Text::split(Text::trim(*list), '\n')) {
        const std::vector<std::string> words = Text::split(line, ' ');
        auto face = std::make_unique<Face>((Folders::of_program() / "fonts" / words[0]).string());
        std::string_view change = "room";
        for (size_t i = 1; i < words.size(); ++i) {
            if (words[i] == "larger" || words[i] == "without") {
                change = words[i];
                continue;
            }
            // The last mode word holds until another one comes: "x 0.1 larger . 1.5 without ;"
            // gives x more room of 0.1, makes the dot 1.5 times as large and leaves ; to a later
            // file.
            Correction& correction = face->corrections[Text::code_points(words[i])[0]];
            if (change == "without")
                correction.is_missing = true;
            else if (++i < words.size())
                read_field(words[i], change == "larger" ? correction.size : correction.more_room);
        }
        font->_faces.push_back(std::move(face));
    }
    if (font->_faces[0]->open()) return font;
    content.log().error("%s.txt: %s can't be opened", path, font->_faces[0]->file);
    return nullptr;
}

bool Font::Face::open() const {
    // One try only. The shaper is set as the last step, so later calls tell by it whether that try
    // went well.
    if (std::exchange(was_tried, true)) return shaper != nullptr;
    FT_Library opened_library = nullptr;
    FT_Face opened = nullptr;
    if (FT_Init_FreeType(&opened_library) != 0) return false;
    // Kept at once, so that the destructor frees it even if the file then can't be opened.
    library = opened_library;
    if (FT_New_Face(opened_library, file.c_str(), 0, &opened) != 0) return false;
    outlines = opened;
    hb_blob_t* blob = hb_blob_create_from_file(file.c_str());
    hb_face_t* face = hb_face_create(blob, 0);
    hb_font_t* made = hb_font_create(face);
    hb_font_set_scale(made, UNIT, UNIT);
    // The font holds on to the face and the face to the blob, so only our own references go here.
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    shaper = made;
    return true;
}

Font::Face::~Face() {
    if (shaper) hb_font_destroy(shaper_of(*this));
    // Before its library, which would take the face along.
    if (outlines) FT_Done_Face(static_cast<FT_Face>(outlines));
    if (library) FT_Done_FreeType(static_cast<FT_Library>(library));
}

size_t Font::face_for(char32_t character) const {
    hb_codepoint_t glyph;
    for (size_t i = 0; i < _faces.size(); ++i)
        if (_faces[i]->open() && !_faces[i]->correction(character).is_missing &&
            hb_font_get_nominal_glyph(shaper_of(*_faces[i]), character, &glyph))
            return i;
    return 0;
}

// Asks for the glyph again, because face_for() returns 0 both for the first typeface and for none.
bool Font::has(char32_t character) const {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(shaper_of(*_faces[face_for(character)]), character, &glyph);
}
