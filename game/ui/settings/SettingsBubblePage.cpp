#include "game/ui/settings/SettingsBubblePage.h"

#include "engine/core/Fields.h"

void SettingsBubblePage::describe(Fields& fields) {
    BubblePage::describe(fields);
    fields.add("focus_order", &SettingsBubblePage::_focus_order);
    fields.add("initial_focus", &SettingsBubblePage::_initial_focus);
    fields.add("back_focus", &SettingsBubblePage::_back_focus);
}

void SettingsBubblePage::on_ready() {
    BubblePage::on_ready();
    std::vector<BubbleButton*> bubbles, in_order;
    cluster().for_each<BubbleButton>([&](BubbleButton& bubble) { bubbles.push_back(&bubble); });
    cluster().configure(bubbles);
    for (BubbleButton* bubble : bubbles) bubble->set_can_focus(false);
    for (const std::string& name : _focus_order) in_order.push_back(&require<BubbleButton>(name));
    _set_focus_order(in_order.empty() ? bubbles : in_order);
}

void SettingsBubblePage::_set_focus_order(const std::vector<BubbleButton*>& bubbles) {
    for (size_t i = 0; i < bubbles.size(); ++i) {
        BubbleButton* before = i > 0 ? bubbles[i - 1] : nullptr;
        BubbleButton* after = i + 1 < bubbles.size() ? bubbles[i + 1] : nullptr;
        bubbles[i]->set_can_focus(true);
        for (const Side side : {Side::LEFT, Side::TOP}) bubbles[i]->set_neighbor(side, before);
        for (const Side side : {Side::RIGHT, Side::BOTTOM}) bubbles[i]->set_neighbor(side, after);
    }
}

void SettingsBubblePage::_focus(const std::string& name) {
    if (auto* control = find<Control>(name)) control->grab_focus();
}
