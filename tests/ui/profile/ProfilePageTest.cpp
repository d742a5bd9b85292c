/*
 * Edits a player's profile on its page and follows the change from draft to saved profile to what
 * the other players see. An Editor puts the page into one game and works it by typing, pressing
 * buttons and picking choices. Much depends on timing: name checks and applied changes travel to
 * the host and back, and tests slow the line to act while an answer is still under way. The last
 * tests cover the choices themselves, the page inside the whole menu and the size of the preview's
 * pixel grid.
 */
#include "game/ui/profile/ProfilePage.h"

#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Dialog.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/Slider.h"
#include "engine/interface/TextField.h"
#include "game/progression/PlayerExperience.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/players/PlayersPage.h"
#include "game/ui/profile/ProfileChoices.h"
#include "game/ui/profile/ProfilePreview.h"
#include "game/ui/TypewriterReveal.h"
#include "tests/network/PeopleGames.h"
#include "tests/WholeGames.h"

namespace {

// Somebody with the page before him.
struct Editor {
    // The profiles belong to the person and the reveal to the Editor, while experience,
    // controllers and settings are made anew below the root. All are handed over before the page
    // is activated, which then gets 0.3 seconds to settle.
    Editor(PeopleGames& games, size_t game)
        : games(games), person(games.person(game)), instance(games[game].instance),
          page(instance.root().add_new<ControlLayer>("Layer").add(
              instance.make_scene<ProfilePage>("ui/profile/profile_page"))) {
        Node& root = instance.root();
        page.setup({.profiles = &person.profiles,
                    .experience = &root.add_new<PlayerExperience>("Experience"),
                    .reveal = &reveal,
                    .controllers = &root.add_new<ControllerMappingManager>("Controllers"),
                    .settings = &root.add_new<PlayerSettingsManager>("Settings")});
        page.activate();
        games.run(0.3);
    }
    // Replaces the whole name, as the old one is selected first. The text goes to whatever has the
    // focus, so the field must take it before. Only one step passes, which lets a test see the
    // status before a name check is answered.
    void type(const std::string& text) {
        auto& name = page.require<TextField>("DisplayName");
        name.grab_focus();
        name.select_all();
        instance.input().push(InputEvent::typed(text));
        games.step();
    }
    // Lets 0.2 seconds pass after the press. Tests that have to act before any time has gone by
    // press the button on the page directly.
    void press(const char* name) {
        page.require<Button>(name).press();
        games.run(0.2);
    }
    // A choice or a suggestion that can be seen, by its caption or its tooltip.
    Button* choice(std::string_view caption) const {
        // Stays null when nothing visible fits, which tests use to show that a choice is hidden.
        Button* found = nullptr;
        page.for_each<Button>([&](Button& button) {
            if (button.is_visible_in_tree() && (button.text() == caption || button.tooltip() == caption))
                found = &button;
        });
        return found;
    }
    void choose(std::string_view caption) {
        Button* found = choice(caption);
        // A failure here ends only this helper, and the test continues without the choice.
        ASSERT_TRUE(found) << caption;
        found->press();
        games.run(0.2);
    }
    bool can(const char* name) const { return !page.require<Button>(name).is_disabled(); }
    std::string status() const { return page.require<Label>("Status").text(); }
    bool asks(std::string_view words) const {
        // One label with exactly these words is enough, but the page must also have the question
        // open.
        bool is_asked = false;
        page.require<Dialog>("Question").for_each<Label>([&](const Label& label) {
            is_asked |= label.text() == words;
        });
        return page.has_modal_confirmation() && is_asked;
    }

    PeopleGames& games;
    Person& person;
    Instance& instance;
    TypewriterReveal reveal;
    ProfilePage& page;
};

TEST(ProfilePage, OthersSeeTheNewLookAMomentAfterItWasApplied) {
    PeopleGames games(2);
    games.meet();
    // With loss and delay on the line the time of an answer isn't fixed, so the test waits for a
    // state with run_until instead of a set time.
    games.set_line({.loss = 0.05, .delay = 0.1});
    for (const size_t changing : {0, 1}) {
        Editor editor(games, changing);
        EXPECT_FALSE(editor.can("Apply") || editor.can("Revert"));
        editor.choose("tail");
        editor.choose("fox");
        editor.choose("voice");
        editor.choose("rapid");
        EXPECT_TRUE(editor.can("Apply") && editor.can("Revert"));
        // The draft's voice doesn't reach the reveal yet: it stays at 28 characters a second until
        // the profile is saved, and then goes to 40.
        EXPECT_EQ(editor.reveal.get_characters_per_second(), 28);
        editor.press("Apply");
        ASSERT_TRUE(games.run_until([&] { return editor.status() == "Profile saved."; }));
        EXPECT_FALSE(editor.can("Apply") || editor.can("Revert"));
        EXPECT_EQ(editor.reveal.get_characters_per_second(), 40);
        const auto is_seen = [&] {
            // Looks from the other game: with changing = 1 it is game 0, the host, which looks up
            // peer 2. With changing = 0 the guest looks up peer 1.
            return games[1 - changing]
                       .session.get_peer_record(int(changing) + 1)
                       ->appearance_snapshot["tail"] == "fox";
        };
        // Waited for separately, since the page may report the save before the new look has
        // arrived at the other game.
        EXPECT_TRUE(games.run_until(is_seen));
    }
}

TEST(ProfilePage, SettlesATakenNameKindly) {
    PeopleGames games(2);
    games.meet();
    Editor editor(games, 1);
    // Blanks around a name don't count, so three of them make an empty name, and " Player 2 "
    // below equals the saved one and leaves nothing to apply.
    editor.type("   ");
    EXPECT_EQ(editor.status(), "Use 1–24 plain-text characters.");
    editor.type(" Player 2 "); // his own, with blanks
    EXPECT_FALSE(editor.can("Apply"));
    // Upper and lower case are the same here, so this collides with the host's "Player 1". The
    // answer is still open after 0.3 seconds and there after 0.8.
    editor.type("player 1");
    EXPECT_EQ(editor.status(), "Checking this game…");
    games.run(0.3);
    EXPECT_EQ(editor.status(), "Checking this game…"); // he may go on typing
    games.run(0.5);
    EXPECT_EQ(editor.status(), "That name is already in use in this game.");
    // A suggestion goes into the field and is reported as available within the 0.2 seconds
    // choose() runs, sooner than a typed name gets its answer.
    editor.choose("player 1 3");
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "player 1 3");
    EXPECT_EQ(editor.status(), "Name is available in this game.");
    EXPECT_FALSE(editor.choice("use anyway"));

    // Who applies at once gets the same answer, and may insist.
    editor.type("PLAYER 1");
    editor.press("Apply");
    EXPECT_EQ(editor.status(), "That name is already in use in this game.");
    EXPECT_TRUE(editor.can("Apply"));
    for (const char* category : {"size", "voice", "head"}) {
        editor.choose(category);
        const Button& anyway = *editor.choice("use anyway");
        // The middle of the button in window coordinates. The control found there is the one a
        // mouse would hit, so this fails if the choices of a category cover the button.
        const Vec2 middle = anyway.window_transform() * (anyway.size() * 0.5f);
        EXPECT_EQ(editor.instance.interface().control_at(middle), &anyway) << category;
    }
    editor.choose("use anyway");
    // The permission is for one apply, and the name then reaches the host's record as it was
    // typed, in capitals.
    EXPECT_EQ(editor.status(), "Duplicate name allowed for this apply.");
    editor.press("Apply");
    EXPECT_EQ(editor.status(), "Profile saved.");
    EXPECT_EQ(games[0].session.get_peer_record(2)->display_name, "PLAYER 1");
}

TEST(ProfilePage, KeepsWhatIsEditedWhileTheHostThinks) {
    PeopleGames games(2);
    games.meet();
    // Slow enough for the next edits to fall between the apply and its answer.
    games.set_line({.delay = 0.3});
    Editor editor(games, 1);
    editor.type("Ann");
    editor.page.require<Button>("Apply").press();
    editor.type("Anna");
    EXPECT_FALSE(editor.can("Apply")); // or the game would stand still until the first change is on the disk
    ASSERT_TRUE(games.run_until([&] { return editor.status() == "Profile saved."; }, 3));
    // The answer belongs to the "Ann" that was sent. The later "Anna" stays in the field as a new
    // draft, which is why Apply can be used again.
    EXPECT_EQ(editor.person.profiles.get_persisted_name(), "Ann");
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Anna");
    EXPECT_TRUE(editor.can("Apply"));

    // What he took back was on its way already, and holds.
    editor.page.require<Button>("Apply").press();
    editor.page.require<Button>("Revert").press();
    ASSERT_TRUE(games.run_until([&] { return editor.status() == "Profile saved."; }, 3));
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Anna");
    EXPECT_FALSE(editor.can("Apply"));
}

TEST(ProfilePage, GoesOnFromWhatIsOnItsWayWhenOpenedAgain) {
    PeopleGames games(2);
    games.meet();
    games.set_line({.delay = 0.3});
    Editor editor(games, 1);
    // No game time passes between closing and opening, so the change is still under way when the
    // page comes back.
    const auto reopen = [&] {
        editor.page.deactivate();
        editor.page.activate();
    };
    editor.type(" Ann ");
    editor.page.require<Button>("Apply").press();
    reopen();
    // The page starts from the name that was sent, already without its blanks, and not from the
    // one still saved.
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Ann");
    editor.choose("tail");
    editor.choose("fox");
    EXPECT_FALSE(editor.can("Apply")); // a second change would wait for the first, and the game with it
    ASSERT_TRUE(games.run_until([&] { return editor.can("Apply"); }, 3));
    editor.page.require<Button>("Apply").press();
    // Revert is disabled once the draft equals what is saved. Name and tail must both have
    // arrived, so the second change didn't undo the first.
    ASSERT_TRUE(games.run_until([&] { return !editor.can("Revert"); }, 3));
    EXPECT_EQ(editor.person.profiles.get_persisted_name(), "Ann");
    EXPECT_EQ(editor.person.profiles.get_persisted_appearance()["tail"], "fox");

    // A host who has gone answers no more.
    editor.type("Anna");
    editor.page.require<Button>("Apply").press();
    reopen();
    // The answer to "Anna" can't come any more. Opened again, the page falls back to the saved
    // "Ann", and Apply must not stay locked by the change that was lost.
    games[1].session.disconnect_session();
    games.run(0.5);
    reopen();
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Ann");
    editor.type("Anna");
    EXPECT_TRUE(editor.can("Apply"));
}

TEST(ProfilePage, HearsNothingOfANameThatWasTakenBack) {
    PeopleGames games(2);
    games.meet();
    games.set_line({.delay = 0.3});
    Editor editor(games, 1);
    editor.type("player 1");
    games.run(0.5); // the question is on its way
    editor.press("Revert");
    // Time enough for the answer to arrive. It concerns a name no longer in the field, so it may
    // set neither the status nor the offer to use it anyway.
    games.run(1);
    EXPECT_EQ(editor.status(), "");
    EXPECT_FALSE(editor.choice("use anyway"));
    editor.type("Ann");
    games.run(0.5);
    // The answer about "Ann" is still to come and must not replace the complaint about the empty
    // name.
    editor.type(" ");
    games.run(1);
    EXPECT_EQ(editor.status(), "Use 1–24 plain-text characters.");
}

TEST(ProfilePage, LosesNoChangesWithoutAsking) {
    PeopleGames games(1);
    games.open_host();
    Editor editor(games, 0);
    // False means that nothing is unsaved and the page may close at once. With changes it returns
    // true and opens the question instead.
    EXPECT_FALSE(editor.page.request_close_confirmation());
    editor.type("Ann");
    EXPECT_TRUE(editor.page.consume_escape()); // leaves the field
    EXPECT_FALSE(editor.page.has_modal_confirmation());
    // With the field left, the next Escape is about the page itself and brings the question.
    // Cancelling it gives the focus back to the field.
    EXPECT_TRUE(editor.page.consume_escape());
    EXPECT_TRUE(editor.asks("Discard unsaved profile changes?"));
    editor.page.require<Dialog>("Question").cancel();
    EXPECT_TRUE(editor.page.require<TextField>("DisplayName").has_focus());

    editor.choose("ears");
    editor.choose("bear");
    editor.press("Defaults");
    EXPECT_TRUE(editor.asks("Reset the profile draft to defaults?"));
    editor.page.require<Dialog>("Question").confirm();
    EXPECT_FALSE(editor.choice("bear")->is_pressed());
    // Defaults touch the look but not the name, which stays as edited until the whole draft is
    // discarded below.
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Ann");

    EXPECT_TRUE(editor.page.request_close_confirmation());
    editor.page.require<Dialog>("Question").confirm();
    EXPECT_EQ(editor.page.require<TextField>("DisplayName").text(), "Player 1");
    EXPECT_FALSE(editor.page.request_close_confirmation());
    editor.page.require<TextField>("DisplayName").release_focus();
    // With no focus in the field and nothing unsaved the page doesn't use the key, so it is left
    // to others.
    EXPECT_FALSE(editor.page.consume_escape());
}

TEST(ProfilePage, ShowsEveryKindOfChoice) {
    PeopleGames games(1);
    games.open_host();
    Editor editor(games, 0);
    editor.choose("size");
    const auto& choices = editor.page.require<ProfileChoices>("Choices");
    choices.require<Slider>("CharacterScaleSlider").set_value(1.17);
    // The size goes in coarser steps than the value set: 1.17 is shown as 115%, not 117%.
    EXPECT_EQ(choices.require<Label>("SizeValue").text(), "115%");
    editor.choose("fur color");
    EXPECT_TRUE(editor.choice("white")->is_pressed());

    // A drawer opens with its first one, shows the others of its kind, and gives way to another.
    editor.choose("eyes");
    EXPECT_FALSE(editor.choice("dots lashes"));
    editor.choose("dots (show variants)");
    // The caption turns from show to hide while the drawer is open, so the same button is found by
    // another text afterwards.
    ASSERT_TRUE(editor.choice("dots (hide variants)"));
    EXPECT_TRUE(editor.choice("dots (hide variants)")->is_pressed());
    editor.choose("dots lashes");
    EXPECT_TRUE(editor.choice("dots lashes")->is_pressed());
    EXPECT_TRUE(editor.choice("dots lashes")->require<PictureBox>("Picture").picture());
    editor.choose("googly (show variants)");
    EXPECT_FALSE(editor.choice("dots lashes"));
    editor.choose("googly (hide variants)");
    EXPECT_FALSE(editor.choice("googly crossed"));
}

TEST(ProfilePage, StandsInTheMenuAndKeepsThePlayerThereWhileSomethingIsUnsaved) {
    WholeGames games(2);
    games.meet();
    auto& menu = games[1].get<GameUI>().require<PlayerMenu>("PlayerMenu");
    ASSERT_TRUE(menu.open_section(PlayerMenu::PROFILE));
    games.run(0.5);
    auto& page = menu.require<ProfilePage>("ProfilePage");
    // Emitted as if a pattern had been picked, which leaves the profile with an unsaved change.
    page.require<ProfileChoices>("Choices").chosen.emit("fur_pattern", "orange");
    // The menu refuses to change the section and the page asks first. Once the change is saved,
    // the same call succeeds.
    EXPECT_FALSE(menu.show_section(PlayerMenu::PLAYERS));
    EXPECT_TRUE(page.has_modal_confirmation());
    page.require<Dialog>("Question").cancel();
    // Both are still called Player, so he has to insist.
    page.require<Button>("Apply").press();
    games.run(0.5);
    page.for_each<Button>([](Button& button) {
        if (button.text() == "use anyway") button.press();
    });
    page.require<Button>("Apply").press();
    games.run(0.5);
    EXPECT_EQ(games[0].session.get_peer_record(2)->appearance_snapshot["fur_pattern"], "orange");
    EXPECT_TRUE(menu.show_section(PlayerMenu::PLAYERS));
    games.run(0.5);
    EXPECT_TRUE(menu.require<PlayersPage>("PlayersPage").is_visible_in_tree());
}

TEST(ProfilePage, PreviewIsAsCoarseAsTheWorld) {
    const auto grid = &ProfilePreview::calculate_pixelated_grid_size;
    // The preview of 260 by 330 is halved here. With {640, 480} it is divided by 4, where 330 / 4
    // = 82.5 becomes 83. A last argument of 1 leaves the size as it is.
    EXPECT_EQ(grid({260, 330}, {1280, 720}, 3), Vec2i(130, 165));
    EXPECT_EQ(grid({260, 330}, {640, 480}, 3), Vec2i(65, 83));
    EXPECT_EQ(grid({260, 330}, {1280, 720}, 1), Vec2i(260, 330));
}

} // namespace
