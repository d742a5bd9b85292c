#pragma once

#include <algorithm>
#include <functional>
#include <limits>
#include <map>
#include <type_traits>

#include "engine/core/Text.h"
#include "engine/core/VectorValue.h"

// A record that crosses files or the wire tells once what it is made of. From it follow how it is written,
// how it is read, and what is refused:
//
//     struct Sale {
//         std::string buyer_id;
//         int64_t payout = 0;
//         std::optional<bool> is_favorite; // may lack
//
//         static void describe(Entries<Sale>& entries) {
//             entries.add("buyer_id", &Sale::buyer_id, 1, 96); // characters
//             entries.add("payout", &Sale::payout, 0);         // at least
//             entries.add("is_favorite", &Sale::is_favorite);
//         }
//     };
//
// Remote calls carry such records as they are. "camera/speed" is the entry "speed" in the section "camera".
template <class T>
class Entries;
template <class T>
concept DescribedRecord = requires(Entries<T>& entries) {
    T::describe(entries);
};

// Files that people or other programs have touched may say 3.0 for 3; messages may not.
enum class Integers { STRICT, LENIENT };

template <class T>
concept Countable = requires(const T& value) {
    value.size();
};
template <class T>
concept Scalar = std::is_arithmetic_v<T> || std::is_enum_v<T>;

// For rules: whether no two items of a list have the same key.
template <class Items, class Key = std::identity>
bool all_differ(const Items& items, Key key = {}) {
    std::vector<std::decay_t<decltype(std::invoke(key, *std::begin(items)))>> keys;
    for (const auto& item : items) keys.push_back(std::invoke(key, item));
    std::ranges::sort(keys);
    return std::ranges::adjacent_find(keys) == keys.end();
}

// ---- Between values and what code works with

template <class T>
bool from_value(const Value& value, T& out, Integers integers = Integers::STRICT) {
    if constexpr (DescribedRecord<T>) {
        return Entries<T>::read_into(out, value, integers);
    } else if constexpr (std::is_same_v<T, Value>) {
        out = value;
        return true;
    } else if constexpr (std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3>) {
        const std::optional<T> vector = to_vector<T>(value);
        out = vector.value_or(T(0));
        return vector.has_value();
    } else if constexpr (std::is_floating_point_v<T>) {
        const std::optional<double> number = value.to_number();
        out = T(number.value_or(0));
        return number.has_value();
    } else if constexpr (Scalar<T> && !std::is_same_v<T, bool>) {
        // Others may say any number, and an enum without a type can't hold just any.
        static_assert(
            !std::is_enum_v<T> || requires { T{0}; }, "write enum Kind : int");
        const std::optional<int64_t> number =
            integers == Integers::STRICT ? value.to_integer() : value.to_whole_number();
        out = T(number.value_or(0));
        return number && int64_t(out) == *number;
    } else {
        const T* inside = value.get_if<T>();
        if (inside) out = *inside;
        return inside;
    }
}
template <class T>
bool from_value(const Value& value, std::optional<T>& out, Integers integers = Integers::STRICT) {
    out.reset();
    return value.is_null() || from_value(value, out.emplace(), integers);
}
// What is a value by itself, such as bytes, is no list of things.
template <class T>
concept Listed = !std::is_same_v<T, Value> && !std::is_same_v<T, uint8_t>;
template <Listed T>
bool from_value(const Value& value, std::vector<T>& out, Integers integers = Integers::STRICT) {
    const List* list = value.to_list();
    out.clear();
    const auto read = [&](const Value& item) { return from_value(item, out.emplace_back(), integers); };
    return list && std::ranges::all_of(*list, read);
}

template <class T, class Less>
bool from_value(const Value& value, std::map<std::string, T, Less>& out,
                Integers integers = Integers::STRICT) {
    const Dictionary* entries = value.to_dictionary();
    out.clear();
    return entries && std::all_of(entries->begin(), entries->end(), [&](const Value::Entry& entry) {
               return from_value(entry.value, out[entry.key], integers);
           });
}

template <class T>
Value to_value(const T& from) {
    if constexpr (DescribedRecord<T>)
        return Entries<T>::write(from);
    else if constexpr (std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3>)
        return list_of(from);
    else if constexpr (std::is_enum_v<T>)
        return int64_t(from);
    else
        return from;
}
template <class T>
Value to_value(const std::optional<T>& from) {
    return from ? to_value(*from) : Value();
}
template <Listed T>
Value to_value(const std::vector<T>& from) {
    List list;
    for (const T& item : from) list.push_back(to_value(item));
    return list;
}

template <class T, class Less>
Value to_value(const std::map<std::string, T, Less>& from) {
    Dictionary entries;
    for (const auto& [key, item] : from) entries.set(key, to_value(item));
    return entries;
}

template <class T>
class Entries {
public:
    static Dictionary write(const T& record) {
        Dictionary data;
        for (const Entry& entry : _all()._entries)
            if (Value value = entry.get(record); !value.is_null())
                _section(data, entry.section).set(entry.key, std::move(value));
        return data;
    }
    // Nothing unless everything in it is sound.
    static std::optional<T> read(const Value& data, Integers integers = Integers::STRICT) {
        std::optional<T> record(std::in_place);
        if (!read_into(*record, data, integers)) record.reset();
        return record;
    }
    // Takes over each entry that is sound, and tells whether all were.
    static bool read_into(T& record, const Value& data, Integers integers = Integers::STRICT) {
        bool is_sound = data.to_dictionary();
        for (const Entry& entry : _all()._entries) {
            const Value& value = entry.section.empty() ? data[entry.key] : data[entry.section][entry.key];
            if (!entry.may_lack || !value.is_null()) is_sound &= entry.set(record, value, integers);
        }
        return is_sound && std::ranges::all_of(_all()._rules, [&](const Rule& rule) { return rule(record); });
    }

    // ---- For describe()

    // Texts have a length in characters, lists a number of items.
    template <class Of, Countable M>
    void add(std::string key, M Of::*member, size_t least = 0, size_t most = 4096) {
        _add(std::move(key), member, [=](const M& value) {
            size_t count = value.size();
            if constexpr (std::is_same_v<M, std::string>) count = Text::length(value);
            return count >= least && count <= most;
        });
    }
    template <class Of, Scalar M>
    void add(std::string key, M Of::*member, std::type_identity_t<M> least = _lowest<M>(),
             std::type_identity_t<M> most = _highest<M>()) {
        _add(std::move(key), member, [=](const M& value) { return value >= least && value <= most; });
    }
    template <class Of, class M>
    void add(std::string key, M Of::*member) requires(!Countable<M> && !Scalar<M>) {
        _add(std::move(key), member, [](const M&) { return true; });
    }
    // What is written in a way of its own.
    using Get = std::function<Value(const T&)>;
    using Set = std::function<bool(T&, const Value&, Integers)>;
    void add(std::string key, Get get, Set set) {
        const size_t slash = key.find('/');
        const bool is_in_section = slash != key.npos;
        _entries.push_back({is_in_section ? key.substr(0, slash) : "",
                            is_in_section ? key.substr(slash + 1) : std::move(key), std::move(get),
                            std::move(set)});
    }
    // The one added last keeps what it has when nothing is said of it.
    void may_lack() { _entries.back().may_lack = true; }
    // What must be so of the record as a whole.
    using Rule = std::function<bool(const T&)>;
    void must(Rule rule) { _rules.push_back(std::move(rule)); }

private:
    struct Entry {
        std::string section, key;
        Get get;
        Set set;
        bool may_lack = false;
    };

    template <class Of, class M, class Check>
    void _add(std::string key, M Of::*member, Check is_allowed) {
        add(
            std::move(key), [member](const T& record) { return to_value(record.*member); },
            [member, is_allowed](T& record, const Value& value, Integers integers) {
                M read{};
                if (!from_value(value, read, integers) || !is_allowed(read)) return false;
                record.*member = std::move(read);
                return true;
            });
    }
    static Dictionary& _section(Dictionary& data, const std::string& name) {
        if (name.empty()) return data;
        Value* section = data.find(name);
        return *(section ? *section : data.set(name, Dictionary())).to_dictionary();
    }
    template <class M>
    static constexpr M _lowest() {
        if constexpr (std::is_enum_v<M>)
            return M(0);
        else
            return std::numeric_limits<M>::lowest();
    }
    template <class M>
    static constexpr M _highest() {
        if constexpr (std::is_enum_v<M>)
            return M(std::numeric_limits<std::underlying_type_t<M>>::max());
        else
            return std::numeric_limits<M>::max();
    }
    static const Entries& _all() {
        static const Entries all = [] {
            Entries entries;
            T::describe(entries);
            return entries;
        }();
        return all;
    }

    std::vector<Entry> _entries;
    std::vector<Rule> _rules;
};
