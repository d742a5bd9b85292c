#pragma once

#include <set>
#include <string>

// On while its base is on and nobody holds it off. Whoever needs it off for a while takes a hold under a name
// of his own and lets go of it later, so that reasons which overlap never undo each other.
class HeldSwitch {
public:
    explicit HeldSwitch(bool is_on = true) : _base(is_on) {}

    bool is_on() const { return _base && _holds.empty(); }
    void set_base(bool is_on) { _base = is_on; }
    void hold(std::string_view name) { _holds.emplace(name); }
    void release(std::string_view name) {
        if (const auto found = _holds.find(name); found != _holds.end()) _holds.erase(found);
    }

private:
    bool _base;
    std::set<std::string, std::less<>> _holds;
};
