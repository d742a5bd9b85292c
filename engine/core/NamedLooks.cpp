/*
 * Loads named looks from a record and replaces each known $name outside quotes by its look.
 */
#include "engine/core/NamedLooks.h"

#include "engine/core/Content.h"
#include "engine/core/Text.h"

std::shared_ptr<const NamedLooks> NamedLooks::load(Content& content, const std::string& path) {
    auto looks = std::make_shared<NamedLooks>();
    // A record that cannot be read counts as empty.
    const std::string text = content.read(path + ".record").value_or("");
    for (const auto& [number, indent, line] : Text::lines(text)) {
        const size_t equals = line.find('=');
        if (equals == line.npos)
            content.log().error("%s.record:%d: is no \"name = look\"", path, number);
        else
            looks->_looks[Text::trim(line.substr(0, equals))] =
                looks->_put_into(Text::trim(line.substr(equals + 1)));
    }
    return looks;
}

std::string NamedLooks::put_into(std::string_view text, Content& content) {
    return content.get<NamedLooks>("ui/looks")->_put_into(text);
}

std::string NamedLooks::_put_into(std::string_view text) const {
    std::string result;
    bool quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        result += c;
        if (c == '\n') quoted = false;
        if (c == '"' && (i == 0 || text[i - 1] != '\\')) quoted = !quoted;
        if (c != '$' || quoted) continue;
        // Takes the longest possible name: $card_2 asks for card_2, not for card.
        const size_t end =
            std::min(text.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_", i + 1), text.size());
        const auto look = _looks.find(text.substr(i + 1, end - i - 1));
        if (look == _looks.end()) continue;
        // Removes the $ already copied. The look put in is not searched for names again.
        result.pop_back();
        result += look->second;
        i = end - 1;
    }
    return result;
}
