#pragma once

#include <functional>

#include "game/ui/menu/MenuPage.h"

class Button;
class Dialog;

// A page that is read on the laptop. Its scene brings what is on the screen as "LaptopContent", measured from
// the screen's corner, and in it the line "Status".
class LaptopPage : public MenuPage {
public:
    void activate() override;
    void deactivate() override;
    bool has_modal_confirmation() const override;

protected:
    void on_ready() override;

    // The buttons of "List" stand far to the right of the tabs. Leads keys from these to the uppermost row
    // and back to the chosen tab; to the list itself when it has no buttons and is still longer than its
    // place.
    void lead_keys(const std::vector<Button*>& tabs, Button& chosen);
    // How what the player did has ended, or that it has only begun.
    void say(const std::string& status);

    struct Question {
        std::string text, yes = "confirm", no = "cancel";
    };
    // Lies over everything until it is answered or the page goes.
    void ask(const Question& question, std::function<void()> confirmed, std::function<void()> cancelled = {});

private:
    Control* _laptop = nullptr;
    Dialog* _dialog = nullptr;
    std::function<void()> _confirmed, _cancelled;
};
