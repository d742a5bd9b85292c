#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

using Bytes = std::vector<uint8_t>;

// What crosses files and the wire. Whole numbers and reals are different things, as are text and bytes.
// Reading never fails loudly: a reader answers with nothing when the value is of another type.
class Value {
public:
    using List = std::vector<Value>;
    struct Entry;

    // Keys in the order in which they were added.
    class Dictionary {
    public:
        Dictionary();
        Dictionary(std::initializer_list<Entry> entries);
        // Takes many entries at once; of two with one key the later one stays.
        explicit Dictionary(std::vector<Entry> entries);
        Dictionary(const Dictionary&);
        Dictionary(Dictionary&&) noexcept;
        Dictionary& operator=(const Dictionary&);
        Dictionary& operator=(Dictionary&&) noexcept;
        ~Dictionary();

        const Value* find(std::string_view key) const;
        Value* find(std::string_view key);
        bool has(std::string_view key) const { return find(key) != nullptr; }
        // An empty value when there is none.
        const Value& operator[](std::string_view key) const;
        // Adds the entry, or changes it where it stands.
        Value& set(std::string_view key, Value value);
        bool erase(std::string_view key);

        size_t size() const;
        bool empty() const { return size() == 0; }
        const Entry* begin() const;
        const Entry* end() const;
        bool operator==(const Dictionary&) const;

    private:
        std::vector<Entry> _entries;
    };

    Value() = default;
    Value(std::nullptr_t) {}
    Value(bool value) : _data(value) {}
    Value(int value) : _data(int64_t(value)) {}
    Value(int64_t value) : _data(value) {}
    Value(uint32_t value) : _data(int64_t(value)) {}
    Value(size_t value) : _data(int64_t(value)) {}
    Value(double value) : _data(value) {}
    Value(float value) : _data(double(value)) {}
    Value(const char* value) : _data(std::string(value)) {}
    Value(std::string_view value) : _data(std::string(value)) {}
    Value(std::string value) : _data(std::move(value)) {}
    Value(Bytes value) : _data(std::move(value)) {}
    Value(List value) : _data(std::move(value)) {}
    Value(Dictionary value) : _data(std::move(value)) {}
    template <class T>
    Value(const T*) = delete; // else a pointer would quietly become true

    bool is_null() const { return _data.index() == 0; }

    std::optional<bool> to_boolean() const;
    // Strict: 3.0 is no integer.
    std::optional<int64_t> to_integer() const;
    // Lenient: 3.0 counts as 3, as does what rounding made of it.
    std::optional<int64_t> to_whole_number(int64_t least = INT64_MIN, int64_t most = INT64_MAX) const;
    // An integer or a real, but always finite.
    std::optional<double> to_number() const;
    const std::string* to_text() const { return std::get_if<std::string>(&_data); }
    const Bytes* to_bytes() const { return std::get_if<Bytes>(&_data); }
    const List* to_list() const { return std::get_if<List>(&_data); }
    const Dictionary* to_dictionary() const { return std::get_if<Dictionary>(&_data); }
    List* to_list() { return std::get_if<List>(&_data); }
    Dictionary* to_dictionary() { return std::get_if<Dictionary>(&_data); }

    // Strict, for any of the types that a value can have.
    template <class T>
    const T* get_if() const {
        return std::get_if<T>(&_data);
    }

    std::string text_or(std::string_view otherwise) const;

    // An entry of a dictionary, or an empty value.
    const Value& operator[](std::string_view key) const;

    bool operator==(const Value&) const;
    // As ==, but 8 and 8.0 are equal at any depth.
    bool equals_by_number(const Value& other) const;

    // Calls the visitor with what is inside.
    template <class Visitor>
    decltype(auto) visit(Visitor&& visitor) const {
        return std::visit(std::forward<Visitor>(visitor), _data);
    }

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, Bytes, List, Dictionary> _data;
};

struct Value::Entry {
    std::string key;
    Value value;
    bool operator==(const Entry&) const = default;
};

using Dictionary = Value::Dictionary;
using List = Value::List;
