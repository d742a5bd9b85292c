/*
 * Runs the controller mapping manager inside a whole game: controllers and events go in through
 * Input, and the tests read back which device is active, what each role yields and how the actions
 * are bound. MappingGame holds that game and records what the manager's signals announce. What is
 * stored goes through the private folder, so a second MappingGame on the same TestFolder stands
 * for the next start of the game. Rest positions are given when a controller is connected, and
 * later axis values are measured against them. The last test feeds virtual SDL joysticks instead
 * of pushed events, and these must be updated and pumped before the game sees them.
 */
#include "engine/core/Json.h"
#include "engine/input/Controllers.h"
#include "game/settings/ControllerMappingManager.h"
#include "tests/input/VirtualController.h"
#include "tests/system/FailingSteps.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

using Manager = ControllerMappingManager;
using Binding = ControllerBinding;
using Type = InputEvent::Type;

// Profiles are found by this and not by the device number: a mapping stored while the controller
// was device 1 is found again when it comes back as device 4.
constexpr const char* GUID = "030000005e0400008e02000014010000";

struct MappingGame : TestGame {
    Input& input = instance.input();
    std::string path;
    Manager* manager = nullptr;
    std::vector<std::string> active; // names as announced
    int profile_changes = 0;

    // The order matters. Controllers are plugged in before the manager is added, so it has to find
    // them in Input by itself. The signals are connected after that, so its first choice of a
    // controller is not in active, and both records start with what the test causes.
    explicit MappingGame(const TestFolder& folder, const std::vector<Input::Controller>& controllers = {})
        : TestGame(Instance::Options{.private_folder = folder / "private"}),
          path(folder / "private/controller_mappings.json") {
        EXPECT_TRUE(input.load_action_file("input/actions.txt"));
        for (const Input::Controller& controller : controllers) input.connect_controller(controller);
        manager = &root().add_new<Manager>("ControllerMappingManager");
        manager->active_controller_changed.connect(
            [this](const std::string& name) { active.push_back(name); });
        manager->active_profile_changed.connect([this] { ++profile_changes; });
    }
    Files& files() { return instance.files(); }
    // Each event gets a step of its own, so a caller can check the outcome at once. Events that
    // have to arrive together are pushed into input directly, with one step after the last.
    void press(int device, int button, bool pressed = true) {
        input.push(InputEvent::controller_press(device, button, pressed));
        step();
    }
    void move(int device, int axis, double value) {
        input.push(InputEvent::controller_move(device, axis, value));
        step();
    }
    // The controller's part of an action.
    std::vector<Input::Binding> joy_events(std::string_view action) const {
        // This is a copy, so dropping the keyboard and mouse entries leaves the bindings in Input
        // as they are.
        std::vector<Input::Binding> bindings = input.bindings(action);
        std::erase_if(bindings, [](const auto& binding) {
            return binding.type != Type::CONTROLLER_AXIS && binding.type != Type::CONTROLLER_BUTTON;
        });
        return bindings;
    }
};

// The rows sit on the edges: buttons are good up to 127 and axes up to 9. A takes a button but no
// axis, a trigger takes either, and a stick takes an axis that has a direction, so direction 0 and
// the empty binding are refused.
TEST(ControllerRoles, BindOnlyWhatFitsThem) {
    // As a resting position this is neither below nor above a limit, so a check that merely
    // rejects what is too small or too large would let it pass.
    const double nan = std::nan("");
    for (const auto& [role, binding, is_valid] : std::vector<std::tuple<std::string_view, Binding, bool>>{
             {Manager::ROLE_A, Binding::button(127), true},
             {Manager::ROLE_A, Binding::button(128), false},
             {Manager::ROLE_A, Binding::axis(0, 1), false},
             {Manager::ROLE_LT, Binding::button(15), true},
             {Manager::ROLE_LT, Binding::axis(9, 1, -1), true},
             {Manager::ROLE_LT, Binding::axis(10, 1), false},
             {Manager::ROLE_LT, Binding::axis(5, 1, nan), false},
             {Manager::ROLE_RIGHT_STICK_X, Binding::button(1), false},
             {Manager::ROLE_RIGHT_STICK_X, Binding::axis(2, 0), false},
             {Manager::ROLE_RIGHT_STICK_X, Binding(), false}})
        EXPECT_EQ(Manager::validate_binding(role, binding), is_valid)
            << role << " " << Manager::binding_label(binding);

    EXPECT_EQ(Manager::default_bindings().size(), 20u);
    // Other tests copy this set and change a few entries, then expect it to be accepted, so the
    // defaults have to pass the same check as a player's own bindings.
    for (const auto& [role, binding] : Manager::default_bindings())
        EXPECT_TRUE(Manager::validate_binding(role, binding)) << role;
    // The sign shows the direction, and the escaped bytes are a real minus sign in UTF-8, not a
    // hyphen. Axis 4 has a name, while axis 7 and button 20 have none and are shown by number. An
    // unknown role is labelled with its own id.
    EXPECT_EQ(Manager::binding_label(Binding::axis(4, -1)), "left trigger axis \xE2\x88\x92");
    EXPECT_EQ(Manager::binding_label(Binding::axis(7, 1)), "axis 7 +");
    EXPECT_EQ(Manager::binding_label(Binding::button(20)), "button 20");
    EXPECT_EQ(Manager::binding_label({}), "unmapped");
    EXPECT_EQ(Manager::get_role_label("nose"), "nose");
}

TEST(ControllerMapping, TheControllerThatWasTouchedLastDrivesTheActions) {
    const TestFolder folder;
    // Device 3 is listed first and is active at the start; the spaces around its name are trimmed.
    // Device 5 has neither name nor GUID, so it is called "controller" and its profile key is made
    // from that name.
    MappingGame game(folder, {{.id = 3, .name = " Pad ", .guid = GUID}, {.id = 5, .name = "", .guid = ""}});
    EXPECT_EQ(game.manager->get_active_device_id(), 3);
    EXPECT_EQ(game.manager->get_active_controller_name(), "Pad");
    EXPECT_EQ(game.manager->get_active_profile_key(), GUID);

    game.press(5, 0, false); // a release claims nothing
    game.move(5, 0, 0.12);   // nor does drift
    EXPECT_EQ(game.manager->get_active_device_id(), 3);
    std::vector<int> observed;
    // The handler asks for the active device while the event is still being handled. The 5 it
    // records shows that the switch is done before the signal goes out, so listeners already see
    // the new controller.
    game.manager->controller_input_observed.connect(
        [&](const InputEvent&) { observed.push_back(game.manager->get_active_device_id()); });
    game.move(5, 0, 0.72);
    EXPECT_EQ(observed, std::vector{5});
    EXPECT_EQ(game.active, std::vector<std::string>{"controller"});
    EXPECT_EQ(game.manager->get_active_profile_key(), "name:controller");
    // The bindings of an action name their device, so a switch has to rewrite them. Jump now hears
    // button 0 of device 5 and no longer that of device 3.
    EXPECT_EQ(game.joy_events("jump"),
              (std::vector<Input::Binding>{{.type = Type::CONTROLLER_BUTTON, .number = 0, .device = 5}}));
    EXPECT_TRUE(game.input.is_pressed("move_right")); // the same movement already counts
    game.move(8, 0, 1);                               // never seen before: this may be where it rests
    EXPECT_EQ(game.manager->get_active_device_id(), 5);

    // Device 5 still has its axis at 0.72, but with device 3 active that no longer counts, so
    // move_right is let go without any event from device 5.
    game.press(3, 0);
    EXPECT_EQ(game.manager->get_active_device_id(), 3);
    EXPECT_TRUE(game.input.is_pressed("jump"));
    EXPECT_FALSE(game.input.is_pressed("move_right"));
    // Unplugging the active controller hands over to one that is left. After the last one the id
    // is 0 and A reads 0, so a button that was down when its controller vanished does not stay
    // down.
    game.input.disconnect_controller(3);
    EXPECT_EQ(game.manager->get_active_device_id(), 5);
    game.input.disconnect_controller(5);
    EXPECT_EQ(game.manager->get_active_device_id(), 0);
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_A), 0);
}

// All that it held is let go when it is unplugged, also triggers that rest far from the middle.
TEST(ControllerMapping, AControllerThatIsGoneIsNotTakenForTouched) {
    const TestFolder folder;
    MappingGame game(folder, {{.id = 3, .name = "Box", .guid = ""}, {.id = 5, .name = "Pad", .guid = GUID}});
    // Connects device 3 again, now with resting positions: axes 2 and 5 stand at -1. If they are
    // let go to 0 on unplugging, that is a move of a full 1, more than the 0.72 that is enough to
    // claim a controller in the test above.
    game.input.connect_controller({.id = 3, .name = "Box", .guid = ""}, {0, 0, -1, 0, 0, -1});
    game.run(0.1);
    game.input.disconnect_controller(3);
    // Gives events left over from the unplugging time to arrive, since one of them could make
    // device 3 active again.
    game.run(0.1);
    EXPECT_EQ(game.manager->get_active_device_id(), 5);
    EXPECT_EQ(game.manager->get_active_controller_name(), "Pad");
}

TEST(ControllerMapping, DefaultsPlayTheSameWithAndWithoutAStoredProfile) {
    const TestFolder folder;
    MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
    std::map<std::string, std::vector<Input::Binding>> before;
    for (const std::string& action : game.input.actions()) before[action] = game.input.bindings(action);
    EXPECT_FALSE(game.manager->has_custom_mapping());
    // A stored profile counts as custom even if it equals the defaults, so has_custom_mapping
    // tells whether there is a profile and not whether anything differs.
    ASSERT_TRUE(game.manager->replace_active_bindings(Manager::default_bindings()));
    EXPECT_TRUE(game.manager->has_custom_mapping());
    for (const std::string& action : game.input.actions()) {
        const std::vector<Input::Binding> now = game.input.bindings(action);
        // The order within an action does not matter, but a binding that is missing, added or
        // doubled fails here.
        EXPECT_TRUE(std::ranges::is_permutation(now, before[action])) << action;
    }

    // Lifts each default button by 32, so 0 becomes 32, still within the limit of 127. A
    // controller button below 32 that is left in an action then did not come from its role, which
    // means the manager does not know that action. Axes are not moved and pass unchecked.
    ControllerBindings elsewhere = Manager::default_bindings();
    for (auto& [role, binding] : elsewhere)
        if (binding.kind == Binding::Kind::BUTTON) binding.number += 32;
    ASSERT_TRUE(game.manager->replace_active_bindings(elsewhere));
    for (const std::string& action : game.input.actions())
        for (const Input::Binding& binding : game.joy_events(action))
            EXPECT_TRUE(binding.type == Type::CONTROLLER_AXIS || binding.number >= 32)
                << action << " lacks its row in ControllerMappingManager.cpp";
}

TEST(ControllerMapping, AnActionFollowsItsNewBindingAndKeepsItsKeys) {
    const TestFolder folder;
    {
        // The block ends this game before the next one reads the folder, so the second game has
        // nothing but the stored file to go by.
        MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
        ASSERT_TRUE(game.manager->set_binding(Manager::ROLE_A, Binding::button(2)));
        // A stick that counts the other way round, bound by moving it left.
        ASSERT_TRUE(game.manager->set_binding(Manager::ROLE_LEFT_STICK_X, Binding::axis(6, 1)));
        EXPECT_FALSE(game.manager->set_binding("nose", Binding::button(2)));
        // Two changes were accepted. The unknown role was refused and announced nothing.
        EXPECT_EQ(game.profile_changes, 2);
    }
    MappingGame game(folder, {{.id = 4, .name = "Pad", .guid = GUID}});
    ControllerBindings expected = Manager::default_bindings();
    expected.find(Manager::ROLE_A)->second = Binding::button(2);
    expected.find(Manager::ROLE_LEFT_STICK_X)->second = Binding::axis(6, 1);
    EXPECT_EQ(game.manager->get_active_bindings(), expected);
    game.press(4, 0);
    EXPECT_FALSE(game.input.is_pressed("jump"));
    game.press(4, 2);
    EXPECT_TRUE(game.input.is_pressed("jump"));
    // Now the space bar and button 2 both hold jump. Letting the button go leaves it pressed by
    // the key, which shows that a new binding replaces the controller's part of an action and not
    // the keyboard's.
    game.input.push(InputEvent::key_press(Key::SPACE));
    game.press(4, 2, false);
    EXPECT_TRUE(game.input.is_pressed("jump"));
    // The direction stored for a stick names the side that counts as negative. It is 1 here, so
    // axis 6 at 1 gives -1, which is left.
    game.move(4, 6, 1);
    EXPECT_TRUE(game.input.is_pressed("move_left"));
    EXPECT_EQ(game.manager->get_role_axis(Manager::ROLE_LEFT_STICK_X), -1);

    // Axis 6 is still pushed over, but it is no longer bound to the stick, so move_left has to end
    // with the reset itself and not with the next event.
    ASSERT_TRUE(game.manager->reset_active_profile());
    EXPECT_FALSE(game.manager->has_custom_mapping());
    EXPECT_FALSE(game.input.is_pressed("move_left"));
    // One more game reads the folder to show that the reset also reached the stored profile.
    EXPECT_EQ(MappingGame(folder, {{.id = 1, .name = "Pad", .guid = GUID}}).manager->get_active_bindings(),
              Manager::default_bindings());
}

// Whoever wants A and B the other way round begins with one of them.
TEST(ControllerMapping, WhatLeadsThroughMenusNeverSharesAnInput) {
    const TestFolder folder;
    using Wanted = std::map<std::string_view, int>;
    // Looks at the listed roles and compares numbers alone, not kind or direction.
    const auto expect = [&](const Manager& manager, const Wanted& wanted) {
        for (const auto& [role, number] : wanted) EXPECT_EQ(manager.get_binding(role).number, number) << role;
    };
    ControllerBindings stored = Manager::default_bindings();
    {
        MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
        // The rows build on one another, and a role that takes an input gives its old one in
        // exchange. At first a is 0, b is 1 and start is 6. Giving 0 to b leaves a with 1. Giving
        // 0 to start takes it from b, which gets 6. Giving 1 to dpad_up takes it from a, which
        // gets 11. The sticks trade their axes in the same way.
        for (const auto& [role, binding, wanted] : std::vector<std::tuple<std::string_view, Binding, Wanted>>{
                 {"b", Binding::button(0), {{"a", 1}, {"b", 0}, {"start", 6}}},
                 {"start", Binding::button(0), {{"a", 1}, {"b", 6}, {"start", 0}}},
                 {"dpad_up", Binding::button(1), {{"a", 11}, {"b", 6}, {"dpad_up", 1}}},
                 {"left_stick_x", Binding::axis(1, 1), {{"left_stick_x", 1}, {"left_stick_y", 0}}}}) {
            ASSERT_TRUE(game.manager->set_binding(role, binding));
            expect(*game.manager, wanted);
        }
        // A whole set can clash in many places at once: a already has button 0, and six more roles
        // now ask for it. The set is still accepted and sorted out. Then a keeps 0, while b, start
        // and dpad_left go back to 1, 6 and 13, and left_stick_y to axis 1.
        for (const char* role : {"b", "start", "dpad_left", "x", "select", "lt"})
            stored.find(role)->second = Binding::button(0);
        stored.find("left_stick_y")->second = Binding::axis(0, 1);
        ASSERT_TRUE(game.manager->replace_active_bindings(stored));
    }
    MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
    expect(*game.manager, {{"a", 0}, {"b", 1}, {"start", 6}, {"dpad_left", 13}, {"left_stick_y", 1}});
    // x, select and lt asked for button 0 too. Pressing it must accept in a menu without also
    // opening the backpack or the chat, or holding the pointer modifier.
    game.press(1, 0);
    EXPECT_TRUE(game.input.is_pressed("ui_accept"));
    for (const char* action : {"open_backpack", "open_chat"}) EXPECT_FALSE(game.input.is_pressed(action));
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_POINTER_MODIFIER), 0);
}

TEST(ControllerMapping, AxesCountFromWhereTheyRest) {
    const TestFolder folder;
    MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
    // The list gives the position of each axis at the moment of connecting, which is taken as its
    // rest: axis 2 a little off the middle at 0.2, and axis 5 at -1 like a trigger that is let go.
    game.input.connect_controller({.id = 2, .name = "Old pad", .guid = "x"}, {0, 0, 0.2, 0, 0, -1});
    game.step();
    // This event is only translated and never pushed, so the axis itself stays at rest for the
    // neutral check further down. The binding takes over the rest of device 2 and becomes axis 5,
    // direction 1, rest -1.
    InputEvent squeeze = InputEvent::controller_move(2, 5, 1);
    const Binding trigger = game.manager->binding_from_event(Manager::ROLE_LT, squeeze);
    EXPECT_EQ(trigger, Binding::axis(5, 1, -1));
    EXPECT_EQ(game.manager->binding_from_event(Manager::ROLE_LT, InputEvent::controller_press(2, 15)),
              Binding::button(15));
    EXPECT_EQ(
        game.manager->binding_from_event(Manager::ROLE_RIGHT_STICK_X, InputEvent::controller_press(2, 15)),
        Binding());
    // From its rest at 0.2 the axis has gone just 0.54, which is too little to bind it. An input
    // that is too weak or does not fit the role gives the empty binding.
    EXPECT_EQ(game.manager->binding_from_event(Manager::ROLE_RIGHT_STICK_X,
                                               InputEvent::controller_move(2, 2, 0.74)),
              Binding());
    EXPECT_EQ(game.manager->binding_from_event(Manager::ROLE_A, squeeze), Binding());

    // Neutral means at rest, not at 0: axis 5 at -1 is neutral, and the same axis at 0 is not.
    EXPECT_TRUE(game.manager->are_capture_inputs_neutral(2));
    game.move(2, 5, 0); // half squeezed, which also makes this controller the active one
    EXPECT_FALSE(game.manager->are_capture_inputs_neutral());
    ASSERT_TRUE(game.manager->set_binding(Manager::ROLE_LT, trigger));
    // The strength is the share of the way from rest to the end: (0 + 1) / (1 + 1) = 0.5.
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_LT), 0.5);
    // An event matches a role from half of the way on: 0 is just half, while -0.1 gives 0.45 and
    // is too little. event_uses_role asks merely whether the input belongs to the role, however
    // weak it is, but the event must come from the active device, so device 1 fails.
    EXPECT_TRUE(game.manager->event_matches_role(InputEvent::controller_move(2, 5, 0), Manager::ROLE_LT));
    EXPECT_FALSE(game.manager->event_matches_role(InputEvent::controller_move(2, 5, -0.1), Manager::ROLE_LT));
    EXPECT_TRUE(game.manager->event_uses_role(InputEvent::controller_move(2, 5, -0.1), Manager::ROLE_LT));
    EXPECT_FALSE(game.manager->event_uses_role(InputEvent::controller_move(1, 5, 1), Manager::ROLE_LT));

    // With its rest at 0.2 the axis has 1.2 to go on one side and 0.8 on the other, and each side
    // is scaled by its own length. So -0.4 gives -0.6 / 1.2 = -0.5, and 0.6 gives 0.4 / 0.8 = 0.5,
    // and both ends are reached in full.
    ASSERT_TRUE(game.manager->set_binding(Manager::ROLE_RIGHT_STICK_X, Binding::axis(2, -1, 0.2)));
    for (const auto& [value, position] :
         std::map<double, double>{{-1, -1}, {-0.4, -0.5}, {0.2, 0}, {0.6, 0.5}, {1, 1}}) {
        game.move(2, 2, value);
        EXPECT_NEAR(game.manager->get_role_axis(Manager::ROLE_RIGHT_STICK_X), position, 1e-9) << value;
    }
    game.press(2, 9);
    EXPECT_EQ(game.manager->get_pressed_capture_button(), 9);
}

// Else the camera would turn for ever as soon as somebody plugs a throttle or pedals in.
TEST(ControllerMapping, AnUnknownControllerAtRestMovesNothing) {
    const TestFolder folder;
    MappingGame game(folder);
    // Axes 2, 3 and 5 rest at one end of their range. Read without regard to rest, they would look
    // like sticks and triggers pushed all the way.
    game.input.connect_controller({.id = 2, .name = "Throttle", .guid = "x"}, {0, 0, -1, 1, 0, -1});
    game.run(0.1);
    // The first round has no profile. Binding A at its end stores one, so the second round asks
    // the same of bindings that come from a profile.
    for (const bool is_mapped : {false, true}) {
        for (const auto role : {Manager::ROLE_RIGHT_STICK_X, Manager::ROLE_RIGHT_STICK_Y})
            EXPECT_EQ(game.manager->get_role_axis(role), 0) << role << is_mapped;
        EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_LT), 0) << is_mapped;
        EXPECT_TRUE(game.manager->set_binding(Manager::ROLE_A, Binding::button(3)));
    }
    game.move(2, 5, 1);
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_LT), 1);
}

TEST(ControllerMapping, TakesTheSoundProfilesOfAFileAndLeavesItAsItIs) {
    // Builds a complete profile from the defaults and then overwrites one role, so a case is wrong
    // in just that place. An empty role changes nothing.
    const auto profile = [](const char* role, const Value& binding) {
        Dictionary bindings;
        for (const auto& [id, standard] : Manager::default_bindings()) bindings.set(id, standard.to_value());
        if (*role) bindings.set(role, binding);
        return Dictionary{{"bindings", bindings}};
    };
    const auto file = [](const Value& version, const Value& profiles) {
        return Json::write(Dictionary{{"format_version", version}, {"profiles", profiles}});
    };
    // 5.0 instead of 5 on purpose: a whole number written as a fraction must still be taken as
    // button 5.
    const Value good = Dictionary{{GUID, profile("a", Dictionary{{"kind", "button"}, {"button", 5.0}})}};
    // The good profile stays in the file beside the bad one, so these cases show that one bad
    // profile costs neither its neighbour nor the file.
    const auto spoiled = [&](const char* role, const Value& binding) {
        Dictionary profiles = *good.to_dictionary();
        profiles.set("other", profile(role, binding));
        return file(1, profiles);
    };
    // Spaces after the JSON value change nothing in it, so this fills the file up to exactly
    // 1048576 bytes. The next case adds one more and is refused.
    std::string longest = file(1, good);
    longest.resize(1 << 20, ' ');
    // Loading a file and finding a profile are separate results: a file without profiles loads but
    // has none. No warning text means that no warning may appear, even where the file is refused,
    // as with the list of profiles.
    struct Case {
        const char* what;
        std::string text;
        bool is_loaded, has_profile;
        const char* warning = nullptr;
    };
    for (const Case& c :
         {Case{"good", file(1.0, good), true, true}, Case{"as long as it may be", longest, true, true},
          Case{"longer", longest + " ", false, false, "Controller mappings are too large; using defaults."},
          Case{"cut off", file(1, good).substr(0, 200), false, false,
               "Controller mappings are malformed; using defaults."},
          Case{"newer", file(2, good), false, false,
               "Controller mapping version is unsupported; using defaults."},
          Case{"no profiles", R"({"format_version": 1})", true, false},
          Case{"a list of profiles", file(1, List{good}), false, false},
          Case{"one without a stick", spoiled("right_stick_y", Dictionary{{"kind", "button"}, {"button", 1}}),
               true, true},
          Case{"one with a huge number", spoiled("a", Dictionary{{"kind", "button"}, {"button", 1e300}}),
               true, true},
          Case{"one with no direction", spoiled("left_stick_x", Dictionary{{"kind", "axis"}, {"axis", 0}}),
               true, true},
          Case{"one with a word for a binding", spoiled("b", "button"), true, true}}) {
        const TestFolder folder;
        MappingGame game(folder);
        // The manager was built before this file existed, so load_profiles has to be called by
        // hand below.
        game.files().make_folder(folder / "private");
        game.files().write(game.path, c.text);
        EXPECT_EQ(game.manager->load_profiles(), c.is_loaded) << c.what;
        EXPECT_EQ(game.instance.log().count(LogLevel::WARNING), c.warning ? 1u : 0u) << c.what;
        if (c.warning) {
            EXPECT_TRUE(game.instance.log().has(LogLevel::WARNING, c.warning)) << c.what;
        }
        // "other" is also the key of the spoiled profile, so this asks for that very one: it must
        // have been dropped whole, not taken in part.
        game.input.connect_controller({.id = 1, .name = "Other", .guid = "other"});
        EXPECT_FALSE(game.manager->has_custom_mapping()) << c.what;
        game.input.disconnect_controller(1);
        game.input.connect_controller({.id = 1, .name = "Pad", .guid = GUID});
        EXPECT_EQ(game.manager->has_custom_mapping(), c.has_profile) << c.what;
        EXPECT_EQ(game.manager->get_binding("a"), Binding::button(c.has_profile ? 5 : 0)) << c.what;
        EXPECT_EQ(game.files().read(game.path), c.text) << c.what;
    }
}

TEST(ControllerMapping, NothingChangesWhenTheFileCannotBeWritten) {
    const TestFolder folder;
    MappingGame game(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
    // Puts a back on button 0 before the change is tried, so that work has something to change.
    const auto prepare = [&] {
        ASSERT_TRUE(game.manager->replace_active_bindings(Manager::default_bindings()));
    };
    bool is_stored = false;
    const auto work = [&] {
        // Reset here and not in prepare, which changes the profile itself and would be counted
        // too.
        game.profile_changes = 0;
        is_stored = game.manager->set_binding(Manager::ROLE_A, Binding::button(2));
    };
    // Saving may succeed or fail, but the binding, the action, the number of announcements and the
    // file have to agree on which it was: button 2 with one announcement, or button 0 with none.
    fail_each_step(game.files(), prepare, work, [&](int step) {
        const Binding holds = Binding::button(is_stored ? 2 : 0);
        EXPECT_EQ(game.manager->get_binding("a"), holds) << "step " << step;
        EXPECT_EQ(game.joy_events("jump")[0].number, holds.number) << "step " << step;
        EXPECT_EQ(game.profile_changes, is_stored ? 1 : 0);
        MappingGame next(folder, {{.id = 1, .name = "Pad", .guid = GUID}});
        EXPECT_EQ(next.manager->get_binding("a"), holds) << "step " << step;
    });
    // Without this, a save that never works would satisfy the checks above.
    EXPECT_TRUE(is_stored);
}

TEST(ControllerMapping, KnowsHandheldsThatThePlatformDoesNot) {
    const TestFolder folder;
    MappingGame game(folder);
    std::vector<std::string> layouts;
    game.input.controller_layout_found.connect([&](const std::string& layout) { layouts.push_back(layout); });
    ASSERT_TRUE(
        game.manager->set_binding("a", Binding::button(3))); // mapped while nobody knew the controller
    // One layout is expected from four controllers. The second handheld has the same GUID as the
    // first, the third comes with a layout that is already known, and the last is no handheld. The
    // space after the first name is trimmed before it is compared.
    game.input.connect_controller({.id = 1, .name = "muOS-Keys ", .guid = GUID});
    game.input.connect_controller({.id = 2, .name = "muOS-Keys", .guid = GUID});
    game.input.connect_controller(
        {.id = 3, .name = "Deeplay-keys", .guid = "known", .is_layout_known = true});
    game.input.connect_controller({.id = 4, .name = "ordinary controller", .guid = "other"});
    ASSERT_EQ(layouts.size(), 1u);
    EXPECT_TRUE(layouts[0].starts_with(std::string(GUID) + ",muOS-Keys,a:b4,"));
    EXPECT_EQ(game.manager->get_active_profile_key(), std::string(GUID) + ":muos-v3");
    // Button 3 was bound when no controller was connected, and the mapping now holds under the key
    // of the handheld.
    EXPECT_EQ(game.manager->get_binding("a"), Binding::button(3));
}

// The same with what SDL tells of controllers that really are plugged in.
TEST(ControllerMapping, PlaysWithAHandheldAndAPadThatIsPluggedIn) {
    const TestFolder folder;
    MappingGame game(folder);
    game.platform.controllers().add_listener(game.input);
    // The order matters: SDL first takes over what was set on the virtual joysticks, pumping then
    // passes it on to the listener, and the step lets the game act on it.
    const auto update = [&] {
        SDL_JoystickUpdate();
        game.platform.pump();
        game.step();
    };
    VirtualController handheld("muOS-Keys", SDL_JOYSTICK_TYPE_UNKNOWN, 4, 16, 1);
    update();
    EXPECT_EQ(game.manager->get_active_controller_name(), "muOS-Keys");
    EXPECT_TRUE(game.manager->get_active_profile_key().ends_with(":muos-v3"));
    SDL_JoystickSetVirtualButton(handheld.stick(), 4, SDL_PRESSED);
    SDL_JoystickSetVirtualButton(handheld.stick(), 13, SDL_PRESSED);
    SDL_JoystickSetVirtualHat(handheld.stick(), 0, SDL_HAT_LEFT);
    SDL_JoystickSetVirtualAxis(handheld.stick(), 1, -32768);
    update();
    for (const char* action : {"jump", "hotbar_previous", "ui_left", "move_forward"})
        EXPECT_TRUE(game.input.is_pressed(action)) << action;
    EXPECT_FALSE(game.input.is_pressed("interact"));
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_CAMERA_ZOOM), 1);

    VirtualController pad("Pad", SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                          SDL_CONTROLLER_BUTTON_MAX, 0);
    update();
    // Plugging a controller in does not make it active. The pad has to be touched first, which the
    // stick does next.
    EXPECT_EQ(game.manager->get_active_device_id(), handheld.id);
    SDL_JoystickSetVirtualAxis(pad.stick(), SDL_CONTROLLER_AXIS_RIGHTX, 16384);
    update();
    EXPECT_EQ(game.manager->get_active_controller_name(), "Pad");
    // 16384 is exactly half of 32768 but slightly more than half of 32767, so the tolerance takes
    // either scale. Jump ends although the handheld still holds its button down.
    EXPECT_NEAR(game.manager->get_role_axis(Manager::ROLE_RIGHT_STICK_X), 0.5, 1e-4);
    EXPECT_FALSE(game.input.is_pressed("jump"));
    ASSERT_TRUE(game.manager->set_binding(Manager::ROLE_A, Binding::button(SDL_CONTROLLER_BUTTON_Y)));
    SDL_JoystickSetVirtualButton(pad.stick(), SDL_CONTROLLER_BUTTON_Y, SDL_PRESSED);
    update();
    EXPECT_TRUE(game.input.is_pressed("jump"));

    pad.unplug();
    update();
    EXPECT_EQ(game.manager->get_active_device_id(), handheld.id);
    // Y was bound to A in the pad's profile, so the handheld still has its default. The number is
    // that of the layout and not of the device: A is 0 although its button on the handheld is 4.
    EXPECT_EQ(game.manager->get_binding(Manager::ROLE_A), Binding::button(0));
    handheld.unplug();
    update();
    EXPECT_EQ(game.manager->get_active_profile_key(), "name:controller");

    // What nobody knows plays as most such pads do, and is called what its player calls it.
    VirtualController cheap("USB pad", SDL_JOYSTICK_TYPE_UNKNOWN, 4, 12, 1);
    update();
    SDL_JoystickSetVirtualHat(cheap.stick(), 0, SDL_HAT_DOWN);
    for (const int button : {2, 5, 6, 7, 8}) SDL_JoystickSetVirtualButton(cheap.stick(), button, SDL_PRESSED);
    update();
    for (const char* action : {"ui_accept", "ui_down", "fish_primary", "open_chat"})
        EXPECT_TRUE(game.input.is_pressed(action)) << action;
    for (const char* action : {"ui_cancel", "ui_left", "ui_right"})
        EXPECT_FALSE(game.input.is_pressed(action)) << action;
    EXPECT_EQ(game.manager->get_role_strength(Manager::ROLE_POINTER_MODIFIER), 1);
    EXPECT_EQ(game.manager->get_button_name(Manager::ROLE_SELECT), "back / select");
    // Older mappings of such a pad knew its buttons by other numbers.
    EXPECT_TRUE(game.manager->get_active_profile_key().ends_with(":guessed-v1"));
    // Turns the four face buttons round, so that y lands on number 0, which belongs to a by
    // default. The name asked for is still Y.
    ControllerBindings shown = Manager::default_bindings();
    for (const auto& [role, number] : std::map<const char*, int>{{"a", 1}, {"b", 2}, {"x", 3}, {"y", 0}})
        shown.find(role)->second = Binding::button(number);
    ASSERT_TRUE(game.manager->replace_active_bindings(shown));
    EXPECT_EQ(game.manager->get_button_name(Manager::ROLE_Y), "Y");
    cheap.unplug();
    update();
    // Undoes add_listener while the game and its input still exist.
    game.platform.controllers().remove_listener(game.input);
}

} // namespace
