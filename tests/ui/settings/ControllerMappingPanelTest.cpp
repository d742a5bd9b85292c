/*
 * Feeds faked controller events to the controller mapping panel and checks the binding that ends
 * up in the manager, the progress line and the input actions that follow. The fixture plugs in one
 * pad, joins manager and panel and opens the panel; tests then pick a role with choose() and
 * answer it with give(). One test maps all twenty roles in a row and plugs the pad in again. The
 * other changes a single role and goes through the ways out of it: cancelling, restoring the
 * defaults and a save that fails.
 */
#include "game/ui/settings/ControllerMappingPanel.h"

#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/StickScrolling.h"
#include "game/ui/UIPalette.h"
#include "tests/ui/KitGame.h"

namespace {

using Roles = ControllerRoles;

// The panel is built as a member before there is a manager, so the constructor has to hand the
// manager over with setup() before it opens the panel.
struct MappingPanelTest : KitGame {
    static constexpr int PAD = 4;
    ControllerMappingManager* manager = nullptr;
    ControllerMappingPanel& panel = add_scene<ControllerMappingPanel>("ui/settings/controller_mapping_panel");

    MappingPanelTest() {
        EXPECT_TRUE(instance.input().load_action_file("input/actions.txt"));
        plug_in();
        manager = &root().add_new<ControllerMappingManager>("Manager");
        panel.setup(*manager);
        panel.open_panel();
        step();
    }
    // Called again after a disconnect. Number, name and guid are the same each time, so it is the
    // same pad that comes back.
    void plug_in() {
        instance.input().connect_controller({.id = PAD, .name = "No Name Pad", .guid = std::string(32, 'a')},
                                            std::vector<double>(6, 0));
    }
    void push(const InputEvent& event) {
        instance.input().push(event);
        step();
    }
    // One press or push of a stick, from rest to rest.
    void give(const ControllerBinding& binding) {
        if (binding.kind == ControllerBinding::Kind::BUTTON) {
            push(InputEvent::controller_press(PAD, binding.number));
            push(InputEvent::controller_press(PAD, binding.number, false));
        } else {
            push(InputEvent::controller_move(PAD, binding.number, binding.direction));
            push(InputEvent::controller_move(PAD, binding.number, 0));
        }
        // The panel wants all inputs released before it listens for the next one, so time passes
        // here with nothing held. Without it the next input could come too early to count.
        run(0.3);
    }
    std::string progress() { return panel.require<Label>("Progress").text(); }
    // The rows stand in the order of ROLE_ORDER, so a role's index there is also its row. A role
    // that isn't in the order would give the index one past the last row.
    Button& binding_of(std::string_view role) {
        const size_t place = size_t(std::ranges::find(Roles::ROLE_ORDER, role) - Roles::ROLE_ORDER);
        return panel.require<Rows>("RoleList").child(place)->require<Button>("Binding");
    }
    void choose(std::string_view role) {
        binding_of(role).press();
        run(0.3);
    }
};

TEST_F(MappingPanelTest, MapsAnUnknownControllerFromNothing) {
    EXPECT_EQ(panel.require<Rows>("RoleList").child_count(), 20u);
    panel.require<Button>("AutoMapButton").press();
    EXPECT_EQ(progress(), "release all controller inputs");
    run(0.3);
    EXPECT_EQ(progress(), "step 1 of 20: " + Roles::get_role_prompt(Roles::ROLE_A));
    // A stick can't answer a question for a button. Step 1 must still be waiting afterwards, or
    // every answer in the loop below would land one role too late.
    for (int i = 0; i < 4; ++i) push(InputEvent::controller_move(PAD, 0, -1)); // no button
    push(InputEvent::controller_move(PAD, 0, 0));
    for (const std::string_view role : Roles::ROLE_ORDER) {
        // With "a" pressed twice, and "x" and "y" on a button that no known pad has.
        const ControllerBinding given = role == Roles::ROLE_B ? ControllerBinding::button(0)
                                        : role == Roles::ROLE_X || role == Roles::ROLE_Y
                                            ? ControllerBinding::button(21)
                                            : Roles::default_bindings().find(role)->second;
        give(given);
    }
    EXPECT_EQ(progress(), "controller mapped successfully");
    EXPECT_TRUE(manager->has_custom_mapping());
    // B was answered with button 0, which A had already taken, and still ends up with a button of
    // its own. X and Y may share button 21 and only get a warning for it.
    EXPECT_EQ(binding_of(Roles::ROLE_B).text(), "B button"); // or nobody would get back
    EXPECT_EQ(binding_of(Roles::ROLE_Y).tooltip(),
              "warning: also assigned to " + Roles::get_role_label(Roles::ROLE_X));
    // A shared button is marked on both sides: the tooltip of Y names X, and X is filled with the
    // danger colour.
    EXPECT_EQ(binding_of(Roles::ROLE_X).styles().normal.box.fill, UIPalette::OCEAN_DANGER);
    EXPECT_EQ(binding_of(Roles::ROLE_X).text(), "button 21");

    // It works at once, and is known when it comes back.
    panel.close_panel();
    instance.input().disconnect_controller(PAD);
    plug_in();
    // Button 21 has a meaning only through the mapping made above, so this press shows that the
    // mapping was applied again when the pad came back.
    push(InputEvent::controller_press(PAD, 21));
    EXPECT_TRUE(instance.input().is_pressed("open_backpack"));
    EXPECT_TRUE(manager->has_custom_mapping());
}

TEST_F(MappingPanelTest, ChangesOneRoleAndLeavesItWhenCancelled) {
    auto& done = panel.require<Control>("DoneButton");
    EXPECT_TRUE(StickScrolling::find_target(&done));
    choose(Roles::ROLE_LT);
    EXPECT_FALSE(StickScrolling::find_target(&done)); // the stick may be what is asked for
    EXPECT_EQ(progress(), "press any button or move any controller axis for virtual mouse modifier");
    give(ControllerBinding::button(1)); // the mapped way back
    EXPECT_EQ(progress(), "controller mapping cancelled");
    choose(Roles::ROLE_LT);
    // Escape ends the question but not the panel.
    press(Key::ESCAPE);
    EXPECT_FALSE(panel.is_capturing());
    EXPECT_TRUE(panel.is_open());
    choose(Roles::ROLE_LT);
    // This way out leaves the progress line empty instead of reporting a cancelled mapping. As
    // none of the three ways stored anything, there are no defaults to restore either.
    panel.request_back();
    EXPECT_EQ(progress(), "");
    EXPECT_FALSE(manager->has_custom_mapping());
    EXPECT_TRUE(panel.require<Button>("RestoreDefaultsButton").is_disabled());

    choose(Roles::ROLE_LT);
    give(ControllerBinding::button(15));
    EXPECT_EQ(progress(), "updated virtual mouse modifier");
    EXPECT_EQ(manager->get_binding(Roles::ROLE_LT), ControllerBinding::button(15));
    panel.require<Button>("RestoreDefaultsButton").press();
    EXPECT_EQ(progress(), "restored the project controller defaults");
    // Each file step fails from here on, so the button is heard but can't be stored, and the panel
    // has to say so.
    instance.files().fails = [](Files::Step, const Files::Path&) { return true; };
    choose(Roles::ROLE_LT);
    give(ControllerBinding::button(15));
    EXPECT_EQ(progress(), "could not save that controller input");
    instance.files().fails = nullptr;
}

} // namespace
