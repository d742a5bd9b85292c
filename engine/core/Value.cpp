/*
 * Keeps named values in a plain vector and reads them without demanding that they exist: a missing
 * key or a value of another kind gives a default Value, nothing, or what the caller offers
 * instead. Dictionary searches its entries one by one, and the [] operators of both classes let a
 * chain of keys run through absent parts. Pointers and references to entries hold only until
 * entries are next added or erased.
 */
#include "engine/core/Value.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Math.h"

Dictionary::Dictionary() = default;
// Takes the entries as given, without looking for doubles, so each key may stand only once.
Dictionary::Dictionary(std::initializer_list<Entry> entries) : _entries(entries) {}
Dictionary::Dictionary(const Dictionary&) = default;
Dictionary::Dictionary(Dictionary&&) noexcept = default;
Dictionary& Dictionary::operator=(const Dictionary&) = default;
Dictionary& Dictionary::operator=(Dictionary&&) noexcept = default;
Dictionary::~Dictionary() = default;

// The last of several entries with one key wins and keeps its own place: a=1, b=2, a=3 becomes
// b=2, a=3.
Dictionary::Dictionary(std::vector<Entry> entries) : _entries(std::move(entries)) {
    // Sorting finds doubles quickly, however many entries a stranger sends.
    std::vector<size_t> order(_entries.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = i;
    // Must be stable: equal keys then stay in order of index, so that all but the last of them are
    // marked below.
    std::stable_sort(order.begin(), order.end(),
                     [&](size_t a, size_t b) { return _entries[a].key < _entries[b].key; });
    std::vector<bool> replaced(_entries.size());
    bool any = false;
    for (size_t i = 1; i < order.size(); ++i)
        if (_entries[order[i - 1]].key == _entries[order[i]].key) any = replaced[order[i - 1]] = true;
    if (!any) return;
    size_t kept = 0;
    for (size_t i = 0; i < _entries.size(); ++i) {
        if (replaced[i]) continue;
        // Avoids moving an entry onto itself, which could empty it.
        if (kept != i) _entries[kept] = std::move(_entries[i]);
        ++kept;
    }
    _entries.resize(kept);
}

const Value* Dictionary::find(std::string_view key) const {
    for (const Entry& entry : _entries)
        if (entry.key == key) return &entry.value;
    return nullptr;
}

Value* Dictionary::find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).find(key)); }

const Value& Dictionary::operator[](std::string_view key) const {
    static const Value nothing;
    const Value* found = find(key);
    return found ? *found : nothing;
}

// A known key keeps its place. The value is a parameter of its own, so it may be copied from this
// same dictionary even if the vector grows.
Value& Dictionary::set(std::string_view key, Value value) {
    if (Value* found = find(key)) return *found = std::move(value);
    return _entries.emplace_back(Entry{std::string(key), std::move(value)}).value;
}

bool Dictionary::erase(std::string_view key) {
    return std::erase_if(_entries, [&](const Entry& entry) { return entry.key == key; }) > 0;
}

size_t Dictionary::size() const { return _entries.size(); }
const Value::Entry* Dictionary::begin() const { return _entries.data(); }
const Value::Entry* Dictionary::end() const { return _entries.data() + _entries.size(); }

// Order does not count. With unique keys, equal sizes make one direction enough.
bool Dictionary::operator==(const Dictionary& other) const {
    return size() == other.size() && std::ranges::all_of(_entries, [&](const Entry& entry) {
               const Value* value = other.find(entry.key);
               return value && *value == entry.value;
           });
}

std::optional<bool> Value::to_boolean() const {
    const bool* value = std::get_if<bool>(&_data);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<int64_t> Value::to_integer() const {
    const int64_t* value = std::get_if<int64_t>(&_data);
    return value ? std::optional(*value) : std::nullopt;
}

std::optional<int64_t> Value::to_whole_number(int64_t least, int64_t most) const {
    if (const int64_t* value = std::get_if<int64_t>(&_data))
        return *value >= least && *value <= most ? std::optional(*value) : std::nullopt;
    const double* real = std::get_if<double>(&_data);
    // Written so that NaN fails too. The last test matters when most is the largest int64_t: as a
    // double that rounds up to 2^63, which no longer fits.
    if (!real || !(*real >= double(least) && *real <= double(most) && *real < 0x1p63)) return std::nullopt;
    // The limits were tested before rounding: from 0 to 10, -0.0000001 is refused although it is
    // near 0.
    if (!is_about(*real, std::round(*real))) return std::nullopt;
    return round_to_integer(*real);
}

std::optional<double> Value::to_number() const {
    if (const int64_t* value = std::get_if<int64_t>(&_data)) return static_cast<double>(*value);
    const double* value = std::get_if<double>(&_data);
    return value && std::isfinite(*value) ? std::optional(*value) : std::nullopt;
}

std::string Value::text_or(std::string_view otherwise) const {
    const std::string* text = to_text();
    return text ? *text : std::string(otherwise);
}

const Value& Value::operator[](std::string_view key) const {
    static const Dictionary nothing;
    const Dictionary* dictionary = to_dictionary();
    return (dictionary ? *dictionary : nothing)[key];
}

// An integer 1 and a real 1.0 differ here, being stored as different kinds.
bool Value::operator==(const Value& other) const { return _data == other._data; }

bool Value::equals_by_number(const Value& other) const {
    if (const List* list = to_list()) {
        const List* others = other.to_list();
        return others && std::equal(list->begin(), list->end(), others->begin(), others->end(),
                                    [](const Value& a, const Value& b) { return a.equals_by_number(b); });
    }
    if (const Dictionary* dictionary = to_dictionary()) {
        const Dictionary* others = other.to_dictionary();
        return others && dictionary->size() == others->size() &&
               std::all_of(dictionary->begin(), dictionary->end(), [&](const Entry& entry) {
                   const Value* value = others->find(entry.key);
                   return value && entry.value.equals_by_number(*value);
               });
    }
    // Integers and finite reals meet as doubles, so 1 equals 1.0. If either side is anything else,
    // NaN and infinity included, == decides.
    const auto number = to_number(), others_number = other.to_number();
    return number && others_number ? *number == *others_number : *this == other;
}
