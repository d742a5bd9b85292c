/*
 * Plays the game with nothing but a simulated controller, to show that no mapping locks its owner
 * out of the settings and that a notice can be answered in the middle of a capture. The fixture
 * asks the input for its current bindings before each action, so it finds its way under whatever
 * mapping is in force. The controller is connected to the running instance, so plug_in has to
 * follow each restart before anything is pressed.
 */
#include "game/save/PlayerDataRoot.h"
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
        // Back to the middle, or the stick would stay pushed and the next move would be no new
        // one.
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
        // A random walk, as the way to a control isn't known here. It gives up after 300 arrows,
        // and the assertion below then names what was not found.
        for (int i = 0; i < 300 && !visitor.part<Control>(name).has_focus(); ++i)
            act(ARROWS[random.integer(0, 3)]);
        ASSERT_TRUE(visitor.part<Control>(name).has_focus()) << name;
        act("ui_accept");
        visitor.wait();
    }
    void open_mapping(bool in_game = false) {
        if (in_game) {
            visitor.flow().play_at_once();
            games.run(0.5);
            act("open_system_menu");
        } else {
            // Pressed by its number, not through a binding, unlike the steps that follow.
            visitor.press_button(2);
        }
        visitor.wait();
        for (const char* name : {"SettingsButton", "ControlsCategory", "ControllerMapping"}) choose(name);
        ASSERT_TRUE(visitor.part<ControllerMappingPanel>("ControllerMappingPanel").is_open());
    }
};

TEST_F(ControllerAlone, IsNeverLockedOutWhateverItIsMappedTo) {
    for (int round = 0; round < 8; ++round) {
        SCOPED_TRACE(round);
        random.set_seed(uint64_t(round) + 1);
        open_mapping();
        auto& panel = visitor.part<ControllerMappingPanel>("ControllerMappingPanel");
        std::vector<Button*> rows;
        panel.for_each<Button>([&](Button& button) {
            if (button.name() == "Binding") rows.push_back(&button);
        });
        // All roles at once, or one after another, and all with the same few buttons and one stick.
        const int first = int(random.integer(2, 14)), buttons = round / 2;
        for (int i = 0; i < 120; ++i) {
            // Even rounds map all roles in one go, odd ones take the rows in turn. Nothing new is
            // started while a capture still waits for input.
            if (!panel.is_capturing())
                (round % 2 == 0 ? panel.require<Button>("AutoMapButton") : *rows[size_t(i) % rows.size()])
                    .press();
            games.run(0.3);
            // Each seventh press is button 0, the others lie between 1 and first. The remainder
            // keeps them above 0: with first = 2 and a draw of 3 it is 2 - 3 % 2 = 1.
            visitor.press_button(i % 7 == 0 ? 0 : first - int(random.integer(0, buttons)) % first);
            use({.type = InputEvent::Type::CONTROLLER_AXIS,
                 .number = int(random.integer(0, 1)),
                 .direction = -1});
        }
        games.restart(0);
        plug_in();
        ASSERT_TRUE(mapping().has_custom_mapping());
        // Rounds 0, 3 and 6 go through the system menu of a running game, the others through the
        // title.
        open_mapping(round % 3 == 0);
        choose("RestoreDefaultsButton");
        EXPECT_FALSE(mapping().has_custom_mapping());
        games.restart(0);
        plug_in();
    }
}

TEST_F(ControllerAlone, AnswersANoticeThatComesWhileItIsMapped) {
    open_mapping();
    choose("AutoMapButton");
    const auto& panel = visitor.part<ControllerMappingPanel>("ControllerMappingPanel");
    ASSERT_TRUE(panel.is_capturing());
    // Emitted by hand, so no second save is needed. Button 0 must then reach the notice instead of
    // becoming part of the mapping.
    games[0].get<PlayerDataRoot>().sync_conflict_found.emit("two saves");
    games.run(1);
    visitor.press_button(0);
    EXPECT_TRUE(visitor.part<Control>("DoneButton").has_focus());
    EXPECT_FALSE(panel.is_capturing());
}

} // namespace
