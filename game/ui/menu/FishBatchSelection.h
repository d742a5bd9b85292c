#pragma once

#include <set>
#include <string>
#include <vector>

// Which fish of the cooler are selected, and which one is looked at: that of the last click. All by the ids
// of their catches, in the order in which they are shown.
class FishBatchSelection {
public:
    // What isn't shown any more is no longer selected either.
    void set_visible_order(std::vector<std::string> catch_ids);
    // A click selects one alone; with Ctrl it adds or removes it; with Shift it selects all from the last
    // click without Shift up to this one.
    void apply_click(const std::string& catch_id, bool ctrl_pressed, bool shift_pressed);
    void leave_out(const std::string& catch_id) { _selected.erase(catch_id); }
    void clear();

    std::vector<std::string> get_selected_ids() const;
    bool is_selected(const std::string& catch_id) const { return _selected.contains(catch_id); }
    const std::string& get_focused_id() const { return _focused; } // empty for none

private:
    std::vector<std::string> _visible;
    std::set<std::string> _selected;
    std::string _focused, _anchor; // where a range begins
};
