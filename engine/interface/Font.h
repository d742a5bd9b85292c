#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

class Content;

// A typeface, with others behind it that lend the characters it lacks. Each is opened only when one of its
// characters is needed. Lengths are for a font size of 1.
class Font {
public:
    // By a list of files such as content/fonts/standard.txt. The files themselves lie beside the program.
    // After a file may stand characters that it spaces badly, each with the room that it takes more or less.
    // Small signs that can't be told apart in coarse pixels are mended behind two words: after "larger" each
    // has how many times as large it becomes; after "without" stand those that a later file draws better.
    static std::shared_ptr<const Font> load(Content& content, const std::string& path);
    ~Font();

    // Which of the typefaces draws a character; the first one when none has it.
    size_t face_for(char32_t character) const;
    bool has(char32_t character) const;

    struct Correction {
        float more_room = 0, size = 1;
        bool is_missing = false;
    };
    struct Face;
    const Face& face(size_t index) const { return *_faces[index]; }

    // One for all typefaces, so that a word in another script moves nothing. The small letters stand in the
    // middle of their line, the baseline so much below it.
    static constexpr float LINE_HEIGHT = 1.18f, MIDDLE_TO_BASELINE = 0.26f;

private:
    Font() = default;

    std::vector<std::unique_ptr<Face>> _faces;
};

// One file of a typeface, as the two libraries see it.
struct Font::Face {
    explicit Face(std::string file) : file(std::move(file)) {}
    ~Face();
    // False when the file is missing or broken.
    bool open() const;
    Correction correction(char32_t character) const {
        const auto found = corrections.find(character);
        return found == corrections.end() ? Correction() : found->second;
    }

    const std::string file;
    std::map<char32_t, Correction> corrections;
    mutable void *shaper = nullptr, *library = nullptr, *outlines = nullptr; // hb_font_t, FT_Library, FT_Face
    mutable bool was_tried = false;
};
