/*
 * Keeps the selected ids as a set and gives them out in the order shown. set_visible_order has to
 * come before a click can find its fish.
 */
#include "game/ui/menu/FishBatchSelection.h"

#include <algorithm>

void FishBatchSelection::set_visible_order(std::vector<std::string> catch_ids) {
    _visible = std::move(catch_ids);
    const auto is_gone = [this](const std::string& id) {
        return std::ranges::find(_visible, id) == _visible.end();
    };
    std::erase_if(_selected, is_gone);
    if (is_gone(_focused)) _focused.clear();
    if (is_gone(_anchor)) _anchor.clear();
}

void FishBatchSelection::apply_click(const std::string& catch_id, bool ctrl_pressed, bool shift_pressed) {
    const auto clicked = std::ranges::find(_visible, catch_id);
    if (clicked == _visible.end()) return;
    _focused = catch_id;

    // Asked before the set is cleared or changed, since Ctrl takes out what was in.
    const bool was_selected = is_selected(catch_id);
    if (!ctrl_pressed) _selected.clear();
    if (!shift_pressed || _anchor.empty()) {
        _anchor = catch_id;
        if (ctrl_pressed && was_selected)
            _selected.erase(catch_id);
        else
            _selected.insert(catch_id);
        return;
    }
    // The anchor is still shown, or set_visible_order would have emptied it. With A B C D shown
    // and the anchor at D, Shift on B selects B, C and D; the anchor stays for the next range.
    const auto [first, last] = std::minmax({clicked, std::ranges::find(_visible, _anchor)});
    _selected.insert(first, last + 1);
}

void FishBatchSelection::clear() {
    _selected.clear();
    _focused.clear();
    _anchor.clear();
}

std::vector<std::string> FishBatchSelection::get_selected_ids() const {
    std::vector<std::string> ids;
    std::ranges::copy_if(_visible, std::back_inserter(ids),
                         [this](const auto& id) { return is_selected(id); });
    return ids;
}
