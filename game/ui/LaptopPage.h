#pragma once

#include <functional>

#include "game/ui/menu/MenuPage.h"

class Dialog;

// A page that is read on the laptop. In its scene, "Laptop" is where that stands, and "LaptopContent" what is
// on its screen, measured from the screen's corner.
class LaptopPage : public MenuPage {
public:
    void activate() override;
    void deactivate() override;
    bool has_modal_confirmation() const override;

protected:
    void on_ready() override;

    struct Question {
        std::string text, yes = "confirm", no = "cancel";
    };
    // Lies over everything until it is answered or the page goes.
    void ask(const Question& question, std::function<void()> confirmed, std::function<void()> cancelled = {});

private:
    Dialog* _dialog = nullptr;
    std::function<void()> _confirmed, _cancelled;
};
