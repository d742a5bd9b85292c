/*
 * Turns values into compact bytes and back. Writer picks the shortest of several forms for a value
 * and puts a tag in front; Reader takes the tag off and follows the same layout, so a change to
 * one needs the same change in the other. Both call themselves for what lies inside lists and
 * dictionaries. They share the codec's table of known keys, which go out as numbers, so the two
 * ends must hold the same keys in the same order. Reading takes from the front of the message and
 * gives up at the first thing that doesn't fit.
 */
#include "engine/network/Codec.h"

#include <bit>

#include "engine/core/Text.h"

namespace {

// The first byte of a value: what it is, and for small ones also how much.
enum Tag : uint8_t {
    // These numbers are what is sent, so an entry put in between would change the meaning of those
    // after it.
    NOTHING,
    NO,
    YES,
    INTEGER,
    STEPS,   // a real that is a whole number of 1024ths, as most places in the world are
    REAL_32, // a real that loses nothing in four bytes
    REAL_64,
    TEXT,
    BYTES,
    LIST,
    DICTIONARY,
    RECORDS, // a list of dictionaries with the same keys, which are written once
    // From here on a tag is the start of a range and the count is added to it: a text of 5 bytes
    // begins with 0x25. The ranges must not overlap.
    SHORT_TEXT = 0x20,
    SHORT_LIST = 0x40,
    SHORT_DICTIONARY = 0x50,
    SMALL_INTEGER = 0x80,
};
// Each is the first count that no longer fits. Dictionaries share the one for lists.
constexpr size_t SHORT_TEXT_END = 0x20, SHORT_LIST_END = 0x10, SMALL_INTEGER_END = 0x80;
constexpr double STEPS_IN_ONE = 1024;
// Below this a folded number stays under 2^28, which is four groups of seven bits. With the tag
// that makes five bytes at most, as many as REAL_32 takes.
constexpr double MOST_STEPS = 1 << 27; // more take no fewer bytes than REAL_32
constexpr size_t MOST_RECORD_KEY = 32; // every record gets a copy, so a long key would fill the memory

// Puts the sign into the lowest bit, so that small negative numbers stay short too: 0, -1, 1, -2
// become 0, 1, 2, 3.
uint64_t fold_sign(int64_t value) { return uint64_t(value) << 1 ^ uint64_t(value >> 63); }
int64_t unfold_sign(uint64_t value) { return int64_t(value >> 1 ^ (0 - (value & 1))); }

// The list must not be empty. Keys are compared in order, because records are written as bare
// values that find their key by position. Empty dictionaries are turned down here since the reader
// refuses records without keys.
bool have_same_keys(const List& list) {
    const Dictionary* first = list[0].to_dictionary();
    if (!first || first->empty()) return false;
    if (std::any_of(first->begin(), first->end(),
                    [](const auto& entry) { return entry.key.size() > MOST_RECORD_KEY; }))
        return false;
    return std::ranges::all_of(list, [&](const Value& value) {
        const Dictionary* other = value.to_dictionary();
        return other &&
               std::equal(first->begin(), first->end(), other->begin(), other->end(),
                          [](const Value::Entry& a, const Value::Entry& b) { return a.key == b.key; });
    });
}

} // namespace

Value rounded_for_the_wire(const Value& value) {
    // Gives up precision for length: 0.1 becomes 102/1024, which takes three bytes where the exact
    // one needs nine.
    if (const double* number = value.get_if<double>())
        return std::round(*number * STEPS_IN_ONE) / STEPS_IN_ONE;
    if (const List* list = value.to_list()) {
        List rounded;
        for (const Value& item : *list) rounded.push_back(rounded_for_the_wire(item));
        return rounded;
    }
    if (const Dictionary* dictionary = value.to_dictionary()) {
        Dictionary rounded;
        for (const auto& [key, item] : *dictionary) rounded.set(key, rounded_for_the_wire(item));
        return rounded;
    }
    return value;
}

class Codec::Writer {
public:
    Writer(const Codec& codec, Bytes& out) : _codec(codec), _out(out) {}

    void write(const Value& value) {
        value.visit([this](const auto& inside) { _write(inside); });
    }

private:
    void _write(std::monostate) { _out.push_back(NOTHING); }
    void _write(bool value) { _out.push_back(value ? YES : NO); }

    void _write(int64_t value) {
        // 5 becomes the single byte 0x85, while 300 takes the tag and two more bytes.
        if (value >= 0 && value < int64_t(SMALL_INTEGER_END))
            return _out.push_back(uint8_t(SMALL_INTEGER + value));
        _out.push_back(INTEGER);
        _number(fold_sign(value));
    }

    void _write(double value) {
        const double steps = value * STEPS_IN_ONE;
        // Negative zero is kept out, as an integer would lose its sign. Not-a-number fails this
        // test and the next one, since it equals nothing, and so goes out with its full eight
        // bytes.
        if (std::abs(steps) < MOST_STEPS && std::trunc(steps) == steps &&
            !(steps == 0 && std::signbit(steps))) {
            _out.push_back(STEPS);
            _number(fold_sign(int64_t(steps)));
        } else if (const float narrow = float(value); double(narrow) == value) {
            _out.push_back(REAL_32);
            _fixed(std::bit_cast<uint32_t>(narrow));
        } else {
            _out.push_back(REAL_64);
            _fixed(std::bit_cast<uint64_t>(value));
        }
    }

    void _write(const std::string& text) {
        _counted(text.size(), SHORT_TEXT, SHORT_TEXT_END, TEXT);
        _out.insert(_out.end(), text.begin(), text.end());
    }

    void _write(const Bytes& bytes) {
        _out.push_back(BYTES);
        _number(bytes.size());
        _out.insert(_out.end(), bytes.begin(), bytes.end());
    }

    void _write(const List& list) {
        // A single dictionary names its keys once in either form, so there is nothing to gain.
        if (list.size() > 1 && have_same_keys(list)) return _records(list);
        _counted(list.size(), SHORT_LIST, SHORT_LIST_END, LIST);
        for (const Value& value : list) write(value);
    }

    void _write(const Dictionary& dictionary) {
        _counted(dictionary.size(), SHORT_DICTIONARY, SHORT_LIST_END, DICTIONARY);
        for (const Value::Entry& entry : dictionary) {
            _key(entry.key);
            write(entry.value);
        }
    }

    // The counts of records and of keys, then the keys, then the values record by record. Ten
    // records with three keys take three keys and thirty values.
    void _records(const List& list) {
        const Dictionary& first = *list[0].to_dictionary();
        _out.push_back(RECORDS);
        _number(list.size());
        _number(first.size());
        for (const Value::Entry& entry : first) _key(entry.key);
        for (const Value& record : list)
            for (const Value::Entry& entry : *record.to_dictionary()) write(entry.value);
    }

    // An odd number names a known key, an even one is the length of the text that follows, both doubled.
    void _key(const std::string& key) {
        // Known key 3 is written as 7. An unknown one of 5 bytes is written as 10, followed by its
        // text.
        if (const auto known = _codec._key_numbers.find(key); known != _codec._key_numbers.end())
            return _number(known->second * 2 + 1);
        _number(key.size() * 2);
        _out.insert(_out.end(), key.begin(), key.end());
    }

    void _counted(size_t count, Tag short_tag, size_t short_end, Tag tag) {
        if (count < short_end) return _out.push_back(uint8_t(short_tag + count));
        _out.push_back(tag);
        _number(count);
    }

    // Seven bits a byte, the lowest first.
    void _number(uint64_t number) {
        // The top bit says that more follows. 300 becomes 0xac 0x02: its lowest seven bits with
        // that bit set, then the remaining 2.
        for (; number >= 0x80; number >>= 7) _out.push_back(uint8_t(number | 0x80));
        _out.push_back(uint8_t(number));
    }

    template <class T>
    void _fixed(T bits) {
        // Shifting puts the lowest byte first whatever the order in the machine's memory.
        for (size_t i = 0; i < sizeof bits; ++i) _out.push_back(uint8_t(bits >> 8 * i));
    }

    const Codec& _codec;
    Bytes& _out;
};

// Every count is checked against what is left of the message and of the limits before anything is made for
// it. No value takes less than a byte, so a short message never builds much, however its lists are nested.
class Codec::Reader {
public:
    Reader(const Codec& codec, std::span<const uint8_t> bytes, const Limits& limits)
        : _codec(codec), _bytes(bytes), _values_left(std::min(limits.values, bytes.size())),
          _most_depth(limits.depth) {}

    bool is_at_end() const { return _bytes.empty(); }

    // Leaves the value as it was when it fails, since lists and dictionaries are built aside and
    // put in when complete. The depth is that of the value itself, 0 for the outermost.
    bool read(Value& value, int depth = 0) {
        if (_bytes.empty()) return false;
        const uint8_t tag = _bytes[0];
        _bytes = _bytes.subspan(1);
        // The ranges are sorted out before the switch, which knows just the tags that stand for
        // themselves. A byte in neither is refused.
        if (tag >= SMALL_INTEGER) return _put(value, int64_t(tag - SMALL_INTEGER));
        if (tag >= SHORT_TEXT && tag < SHORT_TEXT + SHORT_TEXT_END) return _text(value, tag - SHORT_TEXT);
        if (tag >= SHORT_LIST && tag < SHORT_LIST + SHORT_LIST_END)
            return _list(value, tag - SHORT_LIST, depth);
        if (tag >= SHORT_DICTIONARY && tag < SHORT_DICTIONARY + SHORT_LIST_END)
            return _dictionary(value, tag - SHORT_DICTIONARY, depth);

        uint64_t number = 0;
        switch (tag) {
        case NOTHING:
            return _put(value, nullptr);
        case NO:
            return _put(value, false);
        case YES:
            return _put(value, true);
        case INTEGER:
            return _number(number) && _put(value, unfold_sign(number));
        case STEPS:
            return _number(number) && _put(value, double(unfold_sign(number)) / STEPS_IN_ONE);
        case REAL_32:
            return _fixed(number, 4) && _put(value, double(std::bit_cast<float>(uint32_t(number))));
        case REAL_64:
            return _fixed(number, 8) && _put(value, std::bit_cast<double>(number));
        case TEXT:
            return _number(number) && _text(value, number);
        case BYTES:
            return _number(number) && _byte_list(value, number);
        case LIST:
            return _number(number) && _list(value, number, depth);
        case DICTIONARY:
            return _number(number) && _dictionary(value, number, depth);
        case RECORDS:
            return _number(number) && _records(value, number, depth);
        default:
            return false;
        }
    }

private:
    template <class T>
    static bool _put(Value& value, T inside) {
        value = Value(std::move(inside));
        return true;
    }

    bool _has(uint64_t count) const { return count <= _bytes.size(); }

    // What is taken from the allowance is not given back, so it holds for the message as a whole
    // and not for each list.
    bool _may_build(uint64_t count) {
        if (!_has(count) || count > _values_left) return false;
        _values_left -= count;
        return true;
    }

    // The caller must have made sure that so many bytes are left.
    std::span<const uint8_t> _take(size_t count) {
        const auto taken = _bytes.first(count);
        _bytes = _bytes.subspan(count);
        return taken;
    }

    bool _raw_text(std::string& text, uint64_t length) {
        if (!_has(length)) return false;
        const auto bytes = _take(length);
        text.assign(bytes.begin(), bytes.end());
        // Text that isn't valid fails the whole message; arbitrary data has to travel as BYTES.
        return Text::is_valid_utf8(text);
    }

    bool _text(Value& value, uint64_t length) {
        std::string text;
        return _raw_text(text, length) && _put(value, std::move(text));
    }

    bool _byte_list(Value& value, uint64_t length) {
        if (!_has(length)) return false;
        const auto bytes = _take(length);
        return _put(value, Bytes(bytes.begin(), bytes.end()));
    }

    bool _list(Value& value, uint64_t count, int depth) {
        // With a most depth of 1 a list may hold plain values but no further list. The check must
        // come before the list is made, as the count is whatever the message says.
        if (depth >= _most_depth || !_may_build(count)) return false;
        List list(count);
        for (Value& item : list)
            if (!read(item, depth + 1)) return false;
        return _put(value, std::move(list));
    }

    bool _dictionary(Value& value, uint64_t count, int depth) {
        if (depth >= _most_depth || !_may_build(count)) return false;
        std::vector<Value::Entry> entries(count);
        for (Value::Entry& entry : entries)
            if (!_key(entry.key) || !read(entry.value, depth + 1)) return false;
        return _put(value, Dictionary(std::move(entries)));
    }

    bool _records(Value& value, uint64_t count, int depth) {
        uint64_t key_count;
        // Records are two levels at once, the list and the dictionaries in it, hence one more than
        // for a list. No keys would mean a division by zero below.
        if (depth + 1 >= _most_depth || !_number(key_count) || key_count == 0 || !_has(key_count))
            return false;
        std::vector<std::string> keys(key_count);
        for (std::string& key : keys)
            if (!_key(key) || key.size() > MOST_RECORD_KEY) return false;
        // Divided rather than multiplied, as the product could overflow. With 100 bytes left and 3
        // keys there can be 33 records at most. Only then is it multiplied.
        if (count > _bytes.size() / key_count || !_may_build(count * key_count)) return false;
        List list(count);
        for (Value& record : list) {
            std::vector<Value::Entry> entries(key_count);
            for (size_t i = 0; i < key_count; ++i) {
                entries[i].key = keys[i];
                if (!read(entries[i].value, depth + 2)) return false;
            }
            record = Dictionary(std::move(entries));
        }
        return _put(value, std::move(list));
    }

    bool _key(std::string& key) {
        uint64_t number;
        if (!_number(number)) return false;
        if (number % 2 == 0) return _raw_text(key, number / 2);
        // The number comes from the message, so it may lie beyond the keys known here.
        if (number / 2 >= _codec._keys.size()) return false;
        key = _codec._keys[number / 2];
        return true;
    }

    bool _number(uint64_t& number) {
        number = 0;
        // Ten bytes at most, enough for 64 bits. It fails when the message ends early or the tenth
        // byte still announces another.
        for (int shift = 0; shift < 64 && !_bytes.empty(); shift += 7) {
            const uint8_t byte = _take(1)[0];
            number |= uint64_t(byte & 0x7f) << shift;
            if (byte < 0x80) return true;
        }
        return false;
    }

    bool _fixed(uint64_t& bits, size_t size) {
        if (!_has(size)) return false;
        const auto bytes = _take(size);
        bits = 0;
        // Widened before the shift, because a byte would otherwise be shifted as an int, which is
        // too narrow for the upper ones.
        for (size_t i = 0; i < size; ++i) bits |= uint64_t(bytes[i]) << 8 * i;
        return true;
    }

    const Codec& _codec;
    std::span<const uint8_t> _bytes;
    size_t _values_left;
    int _most_depth;
};

Codec::Codec(std::vector<std::string> known_keys) : _keys(std::move(known_keys)) {
    // The position in the list is the number that is sent for a key.
    for (size_t i = 0; i < _keys.size(); ++i) _key_numbers.emplace(_keys[i], i);
}

// Adds to what the buffer already holds.
void Codec::write(const Value& value, Bytes& out) const { Writer(*this, out).write(value); }

std::optional<Value> Codec::read(std::span<const uint8_t> bytes, const Limits& limits) const {
    Reader reader(*this, bytes, limits);
    std::optional<Value> value(std::in_place);
    // Bytes left over after the value make the message invalid too.
    if (!reader.read(*value) || !reader.is_at_end()) return std::nullopt;
    return value;
}
