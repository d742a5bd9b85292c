#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Value.h"
#include "engine/drawing/Picture.h"

// What animals can look like. A look is a dictionary of exactly eight entries: an option for each category,
// and the size. Eyes, noses and mouths are whatever pictures of them the game finds; two installations may
// differ.
class CharacterCustomizationCatalog {
public:
    struct Option {
        std::string id, label;
        std::optional<Color> color; // of fur
        std::string picture;        // the file that shows a part of the face
    };
    // Options that are variants of one.
    struct OptionGroup {
        std::string id;
        std::vector<Option> options;
    };

    static constexpr std::string_view SCALE_CATEGORY_ID = "scale";
    static constexpr std::array<std::string_view, 8> CATEGORY_IDS{"species", "scale", "fur_pattern", "ears",
                                                                  "eyes",    "nose",  "mouth",       "tail"};
    static constexpr std::array<std::string_view, 8> CATEGORY_LABELS{"head", "size", "fur color", "ears",
                                                                     "eyes", "nose", "mouth",     "tail"};
    static constexpr double MIN_CHARACTER_SCALE = 0.5, MAX_CHARACTER_SCALE = 1.5;
    static constexpr double DEFAULT_CHARACTER_SCALE = 1.0, CHARACTER_SCALE_STEP = 0.05;

    static constexpr std::string_view PATH = "characters/options";
    // Reads the tables at this path and the pictures of faces.
    static std::shared_ptr<const CharacterCustomizationCatalog> load(Content& content,
                                                                     const std::string& path);

    // Empty for the size and for what is no category.
    const std::vector<Option>& options_for(std::string_view category_id) const;
    // For parts of the face: their options by family, in the order in which the families first appear.
    std::vector<OptionGroup> feature_option_groups(std::string_view category_id) const;
    bool is_valid_option(std::string_view category_id, std::string_view option_id) const;
    Color option_color(std::string_view category_id, std::string_view option_id) const;
    // Read when it is first seen.
    std::shared_ptr<const Picture> texture_for(std::string_view category_id,
                                               std::string_view option_id) const;

    Dictionary default_snapshot() const;
    // Strict, for what other players send.
    bool validate_snapshot(const Value& snapshot) const;
    // Lenient: whatever comes in, a sound look comes out.
    Dictionary sanitized_snapshot(const Value& snapshot) const;

    static std::string category_label(std::string_view category_id);
    // Earlier games wrote other names for some options.
    static std::string_view canonical_option_id(std::string_view category_id, std::string_view option_id);

    // Any value as a size: a multiple of 0.05 from 0.5 to 1.5.
    static double character_scale(const Value& value);
    static bool is_valid_character_scale(const Value& value);
    static int character_scale_percent(const Value& value);

private:
    const Option* _find(std::string_view category_id, std::string_view option_id) const;

    const Content* _content = nullptr;
    std::map<std::string, std::vector<Option>, std::less<>> _options;
    mutable std::map<std::string, std::shared_ptr<const Picture>> _seen; // by file
};
