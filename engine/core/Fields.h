#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Node.h"

// Reads one value of a scene file; false when the text is not such a value.
bool read_field(std::string_view text, bool& value);
bool read_field(std::string_view text, int& value);
bool read_field(std::string_view text, int64_t& value);
bool read_field(std::string_view text, float& value);
bool read_field(std::string_view text, double& value);
bool read_field(std::string_view text, std::string& value); // with or without quotes
bool read_field(std::string_view text,
                std::vector<std::string>& value);    // words; quotes keep several together
bool read_field(std::string_view text, Vec2& value); // "10 20"
bool read_field(std::string_view text, Vec2i& value);
bool read_field(std::string_view text, Vec3& value);
bool read_field(std::string_view text, Color& value); // "ffd166", "ffd166cc" or "ffd166*0.8"

// The fields of a class that a scene file may set. A class names them in its describe():
//
//     void SafeRespawnPoint::describe(Fields& fields) {
//         Node3D::describe(fields);
//         fields.add("priority", &SafeRespawnPoint::priority);
//         fields.add("mode", &SafeRespawnPoint::mode, {"LOCAL", "PARENT"});
//     }
class Fields {
public:
    using Setter = std::function<bool(Node&, std::string_view)>;

    template <class Class, class T>
    void add(std::string name, T Class::*member) {
        add<Class, T>(std::move(name), [member](Class& node, T value) { node.*member = std::move(value); });
    }
    template <class Class, class T>
    void add(std::string name, void (Class::*setter)(T)) {
        add<Class, std::decay_t<T>>(std::move(name),
                                    [setter](Class& node, const auto& value) { (node.*setter)(value); });
    }
    // A function (Class&, T), which may answer false when there is no such thing as the value names.
    template <class Class, class T, class Function>
    void add(std::string name, Function function) {
        _setters[std::move(name)] = [function](Node& node, std::string_view text) {
            T value{};
            if (!read_field(text, value)) return false;
            if constexpr (std::is_same_v<std::invoke_result_t<Function, Class&, T>, bool>)
                return function(static_cast<Class&>(node), std::move(value));
            else
                function(static_cast<Class&>(node), std::move(value));
            return true;
        };
    }
    // An enumeration, by the names of its enumerators in their order from 0.
    template <class Class, class Enum>
    void add(std::string name, Enum Class::*member, std::vector<std::string> names) {
        _setters[std::move(name)] = [member, names = std::move(names)](Node& node, std::string_view text) {
            const auto found = std::ranges::find(names, text);
            if (found == names.end()) return false;
            static_cast<Class&>(node).*member = Enum(found - names.begin());
            return true;
        };
    }

    const Setter* find(std::string_view name) const {
        const auto found = _setters.find(name);
        return found == _setters.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string, Setter, std::less<>> _setters;
};

// Every class that scene files may name. Each target has one function that lists its classes.
class ClassRegistry {
public:
    struct Entry {
        std::function<std::unique_ptr<Node>()> make;
        Fields fields;
    };

    template <class T>
    void add(std::string name) {
        Entry& entry = _entries[std::move(name)];
        entry.make = [] { return std::make_unique<T>(); };
        T::describe(entry.fields);
    }

    const Entry* find(std::string_view name) const {
        const auto found = _entries.find(name);
        return found == _entries.end() ? nullptr : &found->second;
    }

private:
    std::map<std::string, Entry, std::less<>> _entries;
};
