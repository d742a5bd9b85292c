/*
 * Builds a laptop with a screen, moves the scene's content onto that screen, and asks yes-or-no
 * questions in one dialog that is used again. on_ready makes the laptop and the dialog, so it has
 * to run before the page is activated, left or asks. ask() stores both answers and opens the
 * dialog, whose signals then run the chosen one.
 */
#include "game/ui/LaptopPage.h"

#include "engine/interface/Button.h"
#include "engine/interface/Dialog.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "game/ui/UtilityPageStyle.h"

void LaptopPage::on_ready() {
    const Rect place = UtilityPageStyle::LAPTOP_RECT;
    _laptop = &add_new<Control>("Laptop");
    _laptop->set_position(place.position);
    _laptop->set_size(place.size);
    require<Control>("LaptopContent")
        .move_to(UtilityPageStyle::build_laptop_screen(*_laptop, {{0, 0}, place.size}));
    _dialog = &add_new<Dialog>("Question");
    _dialog->center_text();
    for (Button* answer : {&_dialog->confirm_button(), &_dialog->cancel_button()})
        answer->set_minimum_size({230, 44});
    // The answer leaves its member before it runs, so it may itself ask() the next question
    // without losing that one's answers. It must not be empty, since calling an empty
    // std::function throws; the one for cancelling may be.
    _dialog->confirmed.connect(this, [this] { std::exchange(_confirmed, {})(); });
    _dialog->cancelled.connect(this, [this] {
        if (const auto answer = std::exchange(_cancelled, {})) answer();
    });
}

void LaptopPage::activate() { UtilityPageStyle::animate_in(*_laptop); }

// Left open, a question would lie over the game, perhaps over a fight.
void LaptopPage::deactivate() { _dialog->close(); }

void LaptopPage::lead_keys(const std::vector<Button*>& tabs, Button& chosen) {
    auto& list = require<ScrollArea>("List");
    Button* first = nullptr;
    const std::function<void(Node&)> lead = [&](Node& part) {
        const auto* control = dynamic_cast<Control*>(&part);
        if (control && !control->is_visible()) return;
        if (auto* button = dynamic_cast<Button*>(&part); button && button->can_focus()) {
            if (!first) first = button;
            // Buttons under the same parent as the first one lead up to the chosen tab; for the
            // others an earlier link is cleared.
            button->set_neighbor(Side::TOP, button->parent() == first->parent() ? &chosen : nullptr);
        }
        for (Node* child : part.children()) lead(*child);
    };
    lead(list);
    list.set_can_focus(!first && list.most_offset() > 0);
    for (Button* tab : tabs) tab->set_neighbor(Side::BOTTOM, first ? static_cast<Control*>(first) : &list);
}

void LaptopPage::say(const std::string& status) { require<Label>("Status").set_text(status); }

bool LaptopPage::has_modal_confirmation() const { return _dialog->is_open(); }

void LaptopPage::ask(const Question& question, std::function<void()> confirmed,
                     std::function<void()> cancelled) {
    _confirmed = std::move(confirmed);
    _cancelled = std::move(cancelled);
    _dialog->set_text(question.text);
    _dialog->set_confirm_text(question.yes);
    _dialog->set_cancel_text(question.no);
    _dialog->open({520, 220});
    _dialog->cancel_button().grab_focus(); // whoever presses twice has changed nothing
}
