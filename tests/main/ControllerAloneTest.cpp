#include "game/settings/ControllerMappingManager.h"
#include "game/ui/settings/ControllerMappingPanel.h"
#include "tests/main/Visitor.h"

namespace {

// Somebody with a controller and nothing else, who knows what each of its buttons does.
struct ControllerAlone : testing::Test {
    WholeGames games{1, WholeGames::AT_TITLE};
    Visitor visitor{games};
    Random random;

    ControllerAlone() { plug_in(); }
    void plug_in() {
        games[0].instance.input().connect_controller(
            {.id = 0, .name = "Pad", .guid = std::string(32, 'a'), .is_layout_known = true},
            std::vector<double>(6, 0));
        games.run(0.1);
    }
    ControllerMappingManager& mapping() { return games[0].get<ControllerMappingManager>(); }

    void push(const InputEvent& event) {
        games[0].instance.input().push(event);
        games.run(0.05);
    }
    void use(const Input::Binding& binding) {
        if (binding.type == InputEvent::Type::CONTROLLER_BUTTON) return visitor.press_button(binding.number);
        push(InputEvent::controller_move(0, binding.number, binding.direction));
        push(InputEvent::controller_move(0, binding.number, 0));
    }
    void act(const char* action) {
        for (const Input::Binding& binding : games[0].instance.input().bindings(action))
            if (binding.type == InputEvent::Type::CONTROLLER_BUTTON ||
                binding.type == InputEvent::Type::CONTROLLER_AXIS)
                return use(binding);
        FAIL() << "nothing on the controller does " << action;
    }
    // Wherever the arrows lead, until it is found.
    void choose(const char* name) {
        constexpr const char* ARROWS[] = {"ui_down", "ui_right", "ui_up", "ui_left"};
        for (int i = 0; i < 300 && !visitor.part<Control>(name).has_focus(); ++i)
            act(ARROWS[random.integer(0, 3)]);
        ASSERT_TRUE(visitor.part<Control>(name).has_focus()) << name;
        act("ui_accept");
        visitor.wait();
    }
    void press_anything() {
        if (random.integer(0, 2) > 0) return visitor.press_button(random.integer(0, 14));
        use({.type = InputEvent::Type::CONTROLLER_AXIS,
             .number = int(random.integer(0, 5)),
             .direction = random.integer(0, 1) ? 1 : -1});
    }
    void open_mapping(bool in_game = false) {
        if (in_game) {
            visitor.flow().play_at_once();
            games.run(0.5);
            act("open_system_menu");
        } else {
            visitor.press_button(2);
        }
        visitor.wait();
        for (const char* name : {"SettingsButton", "ControlsCategory", "ControllerMapping"}) choose(name);
        ASSERT_TRUE(visitor.part<ControllerMappingPanel>("ControllerMappingPanel").is_open());
    }
};

TEST_F(ControllerAlone, IsNeverLockedOutWhateverItIsMappedTo) {
    for (int round = 0; round < 6; ++round) {
        SCOPED_TRACE(round);
        random.set_seed(uint64_t(round) + 1);
        open_mapping();
        auto& panel = visitor.part<ControllerMappingPanel>("ControllerMappingPanel");
        // Everything at once, or one thing after another; whatever comes into his hands.
        if (round % 2 == 0) panel.require<Button>("AutoMapButton").press();
        for (int i = 0; i < 200 && panel.is_open(); ++i) {
            if (round % 2 == 1 && !panel.is_capturing()) {
                std::vector<Button*> rows;
                panel.for_each<Button>([&](Button& button) {
                    if (button.name() == "Binding") rows.push_back(&button);
                });
                rows[size_t(random.integer(0, int(rows.size()) - 1))]->press();
            }
            games.run(0.3);
            press_anything();
        }
        games.restart(0);
        plug_in();
        open_mapping(round % 3 == 0);
        if (mapping().has_custom_mapping()) choose("RestoreDefaultsButton");
        EXPECT_FALSE(mapping().has_custom_mapping());
        games.restart(0);
        plug_in();
    }
}

} // namespace
