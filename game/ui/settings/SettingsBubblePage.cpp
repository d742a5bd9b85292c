#include "game/ui/settings/SettingsBubblePage.h"

#include "engine/core/Fields.h"

void SettingsBubblePage::describe(Fields& fields) {
    BubblePage::describe(fields);
    fields.add("initial_focus", &SettingsBubblePage::_initial_focus);
    fields.add("back_focus", &SettingsBubblePage::_back_focus);
}

void SettingsBubblePage::on_ready() {
    BubblePage::on_ready();
    std::vector<BubbleButton*> bubbles;
    cluster().for_each<BubbleButton>([&](BubbleButton& bubble) { bubbles.push_back(&bubble); });
    cluster().configure(bubbles);
    std::erase_if(bubbles, [](const BubbleButton* bubble) { return !bubble->can_focus(); });
    for (size_t i = 0; i < bubbles.size(); ++i) {
        BubbleButton* before = i > 0 ? bubbles[i - 1] : nullptr;
        BubbleButton* after = i + 1 < bubbles.size() ? bubbles[i + 1] : nullptr;
        for (const Side side : {Side::LEFT, Side::TOP}) bubbles[i]->set_neighbor(side, before);
        for (const Side side : {Side::RIGHT, Side::BOTTOM}) bubbles[i]->set_neighbor(side, after);
    }
}

void SettingsBubblePage::_focus(const std::string& name) {
    if (auto* control = find<Control>(name)) control->grab_focus();
}
