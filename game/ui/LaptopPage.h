#pragma once

#include <functional>

#include "game/ui/menu/MenuPage.h"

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
