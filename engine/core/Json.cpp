/*
 * Turns JSON text into a Value and back. For reading, the nlohmann parser reports events to
 * Builder, which keeps a stack of open lists and dictionaries; one that closes becomes an item of
 * the one around it. For writing, Writer walks the Value recursively and appends to a single
 * string, with or without indentation. The functions at the end wrap these two and report failure
 * by an empty optional.
 */
#include "engine/core/Json.h"

#include <cmath>

#include <nlohmann/json.hpp>

#include "engine/core/Text.h"

namespace {

// Builds values from the parser's events. Counting depth here keeps hostile nesting from ever being built.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    explicit Builder(int depth) : _most_depth(depth) {}

    // Set once the outermost value is complete.
    std::optional<Value> result;

    bool null() override { return _put(nullptr); }
    bool boolean(bool value) override { return _put(value); }
    bool number_integer(number_integer_t value) override { return _put(int64_t(value)); }
    bool number_unsigned(number_unsigned_t value) override {
        // Integers are signed here, so 9223372036854775807 stays an integer while
        // 9223372036854775808 becomes a real and may lose digits.
        return value <= uint64_t(INT64_MAX) ? _put(int64_t(value)) : _put(double(value));
    }
    bool number_float(number_float_t value, const string_t&) override { return _put(value); }
    bool string(string_t& value) override { return _put(std::move(value)); }
    // Returning false from an event stops the parser, and parse() then gives nothing.
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return _open(true); }
    // The key waits in its level until the value is complete. A nested value opens levels of its
    // own above, so the key is not overwritten meanwhile.
    bool key(string_t& value) override {
        _open_ones.back().key = std::move(value);
        return true;
    }
    bool end_object() override {
        // The level must be off the stack before _put(), or the finished dictionary would be put
        // into itself instead of the level around it.
        Level level = std::move(_open_ones.back());
        _open_ones.pop_back();
        return _put(Dictionary(std::move(level.entries)));
    }
    bool start_array(size_t) override { return _open(false); }
    bool end_array() override {
        Level level = std::move(_open_ones.back());
        _open_ones.pop_back();
        return _put(std::move(level.items));
    }
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override {
        return false;
    }

private:
    struct Level {
        bool is_dictionary;
        std::string key;
        std::vector<Value::Entry> entries;
        List items;
    };

    bool _open(bool is_dictionary) {
        // The check comes before the push: with a depth of 64, sixty-four brackets may be open at
        // once and the sixty-fifth ends the parsing.
        if (int(_open_ones.size()) >= _most_depth) return false;
        _open_ones.push_back({is_dictionary, {}, {}, {}});
        return true;
    }

    bool _put(Value value) {
        // With nothing open this is the outermost value, be it a lone number or a whole
        // dictionary.
        if (_open_ones.empty()) {
            result = std::move(value);
            return true;
        }
        Level& level = _open_ones.back();
        if (level.is_dictionary)
            level.entries.push_back({std::move(level.key), std::move(value)});
        else
            level.items.push_back(std::move(value));
        return true;
    }

    int _most_depth;
    std::vector<Level> _open_ones;
};

// Appends one value to out. The _write() overloads are chosen by the type that visit() finds
// inside, and lists and dictionaries come back to write() for what they hold.
class Writer {
public:
    Writer(bool indented, Json::Keys keys) : _indented(indented), _keys(keys) {}

    std::string out;

    void write(const Value& value) {
        value.visit([this](const auto& inside) { _write(inside); });
    }

private:
    void _write(std::monostate) { out += "null"; }
    void _write(bool value) { out += value ? "true" : "false"; }
    void _write(int64_t value) { out += std::to_string(value); }
    void _write(double value) {
        // JSON has no way to write infinity or NaN, so these become null and do not read back as
        // reals.
        if (!std::isfinite(value)) return _write(std::monostate());
        char digits[32];
        // Without a precision, to_chars gives the shortest digits that read back as the same
        // double, at most 24 characters, so the buffer suffices.
        const char* end = std::to_chars(digits, digits + sizeof digits, value).ptr;
        const std::string_view text(digits, end - digits);
        out += text;
        // 3.0 comes out as "3" and would read back as an integer, so it becomes "3.0". A text such
        // as "1e+30" already reads as a real.
        if (text.find_first_of(".e") == text.npos) out += ".0";
    }
    // Bytes become a quoted hex text and read back as text, not as bytes.
    void _write(const Bytes& value) { _write(Text::to_hex(value)); }

    void _write(const std::string& value) {
        out += '"';
        for (const char c : Text::valid_utf8(value)) {
            switch (c) {
            case '"':
                out += "\\\"";
                break;
            case '\\':
                out += "\\\\";
                break;
            case '\n':
                out += "\\n";
                break;
            case '\t':
                out += "\\t";
                break;
            case '\r':
                out += "\\r";
                break;
            default:
                if (static_cast<unsigned char>(c) < 0x20)
                    out += format("\\u%04x", int(c));
                else
                    out += c;
            }
        }
        out += '"';
    }

    void _write(const List& list) {
        _block('[', ']', list.size(), [&](size_t i) { write(list[i]); });
    }

    void _write(const Dictionary& dictionary) {
        // Sorting pointers leaves the dictionary itself in its order and copies no entries.
        std::vector<const Value::Entry*> entries;
        for (const Value::Entry& entry : dictionary) entries.push_back(&entry);
        // Keys compare byte by byte, so "B" comes before "a". Dictionaries with equal entries then
        // give the same text whatever order these were added in.
        if (_keys == Json::Keys::SORTED)
            std::ranges::sort(entries, {},
                              [](const Value::Entry* entry) -> const std::string& { return entry->key; });
        _block('{', '}', entries.size(), [&](size_t i) {
            _write(entries[i]->key);
            out += _indented ? ": " : ":";
            write(entries[i]->value);
        });
    }

    // Shared by lists and dictionaries. Commas go before all items but the first, and the depth
    // falls again before the closing bracket, so that it lines up with the line that opened it.
    template <class WriteItem>
    void _block(char open, char close, size_t count, WriteItem write_item) {
        out += open;
        ++_depth;
        for (size_t i = 0; i < count; ++i) {
            if (i > 0) out += ',';
            _new_line();
            write_item(i);
        }
        --_depth;
        // An empty block stays on one line, as [] or {}.
        if (count > 0) _new_line();
        out += close;
    }

    void _new_line() {
        if (_indented) out.append("\n").append(_depth, '\t');
    }

    bool _indented;
    Json::Keys _keys;
    int _depth = 0;
};

} // namespace

namespace Json {

std::optional<Value> parse(std::string_view text, const Limits& limits) {
    // Checked before the parser sees anything, so an overlong text costs no work.
    if (text.size() > limits.bytes) return std::nullopt;
    Builder builder(limits.depth);
    // The parser is strict by default: anything but white space after the value makes the whole
    // text fail.
    if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return std::nullopt;
    return std::move(builder.result);
}

std::optional<Dictionary> parse_dictionary(std::string_view text, const Limits& limits) {
    std::optional<Value> value = parse(text, limits);
    Dictionary* dictionary = value ? value->to_dictionary() : nullptr;
    // The pointer leads into value, so the dictionary is moved out before value goes.
    return dictionary ? std::optional(std::move(*dictionary)) : std::nullopt;
}

std::string write(const Value& value, Keys keys) {
    Writer writer(true, keys);
    writer.write(value);
    // A member is not moved on return by itself, so this saves a copy of the whole text.
    return std::move(writer.out);
}

std::string write_compact(const Value& value, Keys keys) {
    Writer writer(false, keys);
    writer.write(value);
    return std::move(writer.out);
}

std::string text_of(const Value& value) {
    // A lone text comes without quotes and escapes, but texts inside a list or dictionary keep
    // theirs.
    const std::string* text = value.to_text();
    return text ? *text : write_compact(value);
}

} // namespace Json
