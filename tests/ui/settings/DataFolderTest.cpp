/*
 * Tests where the player's data lies: the dialog that asks for a folder, a chosen folder that has
 * gone missing, and the page that moves data and exports or imports identities. The fixtures build
 * on one another. DataFolderGame points HOME into the test's folder and answers whichever dialog
 * is uppermost; FirstStart adds the setup dialog and counts folder_ready, MissingStick takes a
 * chosen folder away again, and DataPageTest adds identity stores, backups and the page. Tests act
 * through the dialogs, then check messages, paths and files on disk.
 */
#include "engine/interface/FilePicker.h"
#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/save/PlayerDataRoot.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "game/ui/settings/DataPage.h"
#include "tests/network/TestIdentities.h"
#include "tests/ui/KitGame.h"

namespace {

using Path = std::filesystem::path;

// Somebody who answers dialogs. All his documents lie in the test's own folder.
struct DataFolderGame : KitGame {
    // Read before the constructor body changes HOME, so that the destructor can put it back. HOME
    // belongs to the whole process, and later tests would otherwise look for documents in this
    // test's folder. If it was unset, it comes back as an empty string.
    const std::string home_before = ::getenv("HOME") ? ::getenv("HOME") : "";
    const Path documents = path() / "home/Documents";
    PlayerDataRoot& folder = root().add_new<PlayerDataRoot>("Folder");
    InterfaceFontController& fonts = root().add_new<InterfaceFontController>("Fonts");

    DataFolderGame() {
        ::setenv("HOME", (path() / "home").c_str(), 1);
        std::filesystem::create_directories(documents);
    }
    ~DataFolderGame() override { ::setenv("HOME", home_before.c_str(), 1); }

    // The dialog that lies over all others; nullptr when none is open.
    Dialog* dialog() {
        Dialog* uppermost = nullptr;
        // Later layers lie above earlier ones, so the last open dialog in the list is the one that
        // gets the answers.
        for (ControlLayer* layer : interface.layers())
            if (auto* found = dynamic_cast<Dialog*>(layer); found && found->is_open()) uppermost = found;
        return uppermost;
    }
    std::string text() {
        return dialog() ? dialog()->require_at<Label>("Root/Panel/Column/Scroll/Text").text() : "";
    }
    // Presses the visible button with this caption in the uppermost dialog. A failed ASSERT leaves
    // only this helper, not the test that called it. The step at the end lets a following dialog
    // open before the next answer is given.
    void answer(const std::string& caption) {
        Button* wanted = nullptr;
        if (dialog())
            dialog()->for_each<Button>([&](Button& button) {
                if (button.text() == caption && button.is_visible()) wanted = &button;
            });
        ASSERT_TRUE(wanted) << caption << " is no answer to " << text();
        wanted->press();
        step();
    }
    void pick(const Path& chosen) {
        auto* picker = dynamic_cast<FilePicker*>(dialog());
        ASSERT_TRUE(picker);
        // An existing folder is chosen as such. Anything else is taken for a file: "documents/me"
        // sets the folder to "documents" and types "me" as the name, which is how a file that
        // doesn't exist yet can be named.
        if (std::filesystem::is_directory(chosen)) {
            picker->set_folder(chosen);
        } else {
            picker->set_folder(chosen.parent_path());
            picker->set_file_name(chosen.filename().string());
        }
        picker->confirm();
        step();
    }
};

struct FirstStart : DataFolderGame {
    DataFolderSetup& setup = root().add_new<DataFolderSetup>("Setup");
    int starts = 0;

    FirstStart() {
        setup.setup(folder, fonts);
        // Connected before the question is asked, so that no start goes uncounted.
        setup.folder_ready.connect([this] { ++starts; });
        // No folder has been chosen yet, so there is nothing to resolve and the dialog has to ask.
        EXPECT_FALSE(folder.resolve());
        setup.ask();
        step();
    }
    // That of the foremost one, where the text doesn't name it.
    std::string folder_of_button() {
        const Label* shown = nullptr;
        setup.for_each<Label>([&](Label& label) {
            if (label.name() == "DefaultFolder" && label.is_visible_in_tree()) shown = &label;
        });
        return shown ? shown->text() : "";
    }
};

TEST_F(FirstStart, SuggestsAFolderThatOneFinds) {
    EXPECT_EQ(text(), "Choose where Kelpmoor stores your player data.\n\n" +
                          (documents / "KELPMOOR").string() + "\n\nYou can choose a Syncthing folder.");
    // The focus begins on the suggested folder and is back there after four steps, so Enter
    // accepts the suggestion.
    for (int i = 0; i < 4; ++i) press(Key::DOWN); // once around
    press(Key::ENTER);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(folder.root_path(), (documents / "KELPMOOR").string());
    EXPECT_FALSE(dialog());
}

TEST_F(FirstStart, WithoutDocumentsKeepsTheDataWhereItIs) {
    // The suggestion depends on the documents folder, so the question is asked once more after
    // that folder is gone.
    std::filesystem::remove(documents);
    setup.ask();
    EXPECT_NE(text().find("Choose a folder"), std::string::npos);
    answer("Keep Current Location");
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(folder.mode(), PlayerDataRoot::Mode::APP_DATA);
}

TEST_F(FirstStart, TakesNoFolderThatHoldsOtherThings) {
    // The letter makes the documents folder neither empty nor a data folder, which are the two
    // kinds that would be accepted.
    Files().write(documents / "letter.txt", "dear aunt");
    answer("Choose Another Folder");
    // Escape closes only the picker and leads back to the question. On the question itself it
    // would end the game.
    press(Key::ESCAPE);
    EXPECT_EQ(dialog(), &setup);
    answer("Choose Another Folder");
    pick(documents);
    EXPECT_EQ(text(), "Choose an empty folder or an existing Kelpmoor data folder.");
    // The refusal starts nothing and still offers the subfolder. That one can be used, as the
    // letter lies beside it and not in it.
    EXPECT_EQ(folder_of_button(), (documents / "KELPMOOR").string());
    EXPECT_EQ(starts, 0);
    answer("Use This Folder");
    EXPECT_EQ(starts, 1);
    EXPECT_TRUE(std::filesystem::exists(documents / "letter.txt"));
}

TEST_F(FirstStart, EndsTheGameWhenNothingIsChosen) {
    press(Key::ESCAPE);
    EXPECT_FALSE(instance.is_running());
    EXPECT_EQ(starts, 0);
}

// A data folder on a stick that has been pulled out: it is chosen first and then renamed away, so
// the choice is remembered while resolve() finds nothing in its place.
struct MissingStick : FirstStart {
    const Path stick = path() / "stick", pocket = path() / "pocket";

    MissingStick() {
        EXPECT_TRUE(folder.select_new_root(stick.string()));
        std::filesystem::rename(stick, pocket);
        EXPECT_FALSE(folder.resolve());
        setup.ask();
        run(1.5); // and looks for it in his pockets
    }
};

TEST_F(MissingStick, IsTakenWhenItCameInWhileSomebodyWasAsked) {
    EXPECT_NE(text().find("It should be at " + stick.string()), std::string::npos);
    EXPECT_EQ(folder_of_button(), (documents / "KELPMOOR").string());
    // The stick is back before the answer is given. The remembered place then wins, and the folder
    // that the button names isn't even created.
    std::filesystem::rename(pocket, stick);
    press(Key::ENTER);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(folder.root_path(), stick.string());
    EXPECT_FALSE(std::filesystem::exists(documents / "KELPMOOR"));
}

TEST_F(MissingStick, KeepsItsPlaceUntilItIsBack) {
    // The round with documents has to come first, because the second one removes them. In both,
    // neither a hasty Enter nor keeping the location may start the game or create a folder in
    // either place. A fresh empty folder there would look as if all data had been lost.
    for (const bool has_documents : {true, false}) {
        if (!has_documents) std::filesystem::remove(documents), setup.ask();
        press(Key::ENTER); // in a hurry
        answer("Keep Current Location");
        EXPECT_EQ(starts, 0);
        EXPECT_NE(text().find(stick.string()), std::string::npos);
        EXPECT_FALSE(std::filesystem::exists(stick) || std::filesystem::exists(folder.app_data_path()));
    }
    // With the stick back, the same answer that was refused twice now starts the game.
    std::filesystem::rename(pocket, stick);
    answer("Keep Current Location");
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(folder.root_path(), stick.string());
}

TEST_F(MissingStick, IsLeftForTheFolderThatTheButtonNames) {
    // What lay there before he had a stick is long out of date.
    Files().write(instance.private_folder() / "player_save.json", R"({"save_version": 7})");
    setup.ask();
    answer("Use This Folder");
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(folder.root_path(), (documents / "KELPMOOR").string());
    // A change of folder can take a save along, as the data page test shows. This old one must
    // stay behind, or it would pass for the save that is on the stick.
    EXPECT_FALSE(Files().exists(folder.path_for("player_save")));
}

// Only whoever started the game so can name another one.
TEST_F(DataFolderGame, AFolderNamedFromOutsideThatIsGoneLeavesOnlyQuitting) {
    // The folder is named by a start argument, so this needs a second game of its own. Only that
    // one is stepped, and only that one has to end.
    TestGame named(Instance::Options{.arguments = {"--data-dir", (path() / "gone").string()},
                                     .private_folder = path() / "private"});
    auto& data_root = named.root().add_new<PlayerDataRoot>("Folder");
    auto& setup = named.root().add_new<DataFolderSetup>("Setup");
    setup.setup(data_root, fonts);
    EXPECT_FALSE(data_root.resolve());
    setup.ask();
    named.step();
    int answers = 0;
    // Adds one for each visible button. A single one may be left, as no folder chosen in the
    // dialog could replace the one named at the start.
    setup.for_each<Button>([&](Button& button) { answers += button.is_visible(); });
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(setup.confirm_button().text(), "Quit");
    setup.confirm();
    EXPECT_FALSE(named.instance.is_running());
}

struct DataPageTest : DataFolderGame {
    PlayerIdentityStore& player = root().add_new<PlayerIdentityStore>("Player");
    HostIdentityStore& host = root().add_new<HostIdentityStore>("Host");
    IdentityBackupService& backups = root().add_new<IdentityBackupService>("Backups", folder, player, host);
    NetworkSession& session = root().add_new<NetworkSession>("Session");
    DataPage* page = nullptr;
    std::string said;

    DataPageTest() {
        // The data starts out in the app data folder, the mode that a cancelled change has to
        // leave as it was.
        EXPECT_TRUE(folder.select_new_root("", true));
        // Identity 0 belongs to this device. A test that needs a second device installs identity 1
        // in its place.
        TestIdentities::install(instance, "player_identity", 0);
        page = &add_scene<Control>("ui/settings/settings_panel").require<DataPage>("DataPage");
        page->answered.connect([this](const std::string& message) { said = message; });
        page->setup({.data_root = &folder, .backups = &backups, .session = &session, .fonts = &fonts});
    }
    void press_on(const char* name) {
        page->require<Button>(name).press();
        step();
    }
    // Both fields are found in the order of the tree. An import hides the second one, and
    // submitting the first is enough; an export shows it, and the confirmation has to be typed and
    // submitted as well.
    void type_passphrase(const std::string& passphrase, const std::string& confirmation = "") {
        ASSERT_TRUE(dialog());
        std::vector<TextField*> fields;
        dialog()->for_each<TextField>([&](TextField& field) { fields.push_back(&field); });
        ASSERT_EQ(fields.size(), 2u);
        fields[0]->set_text(passphrase);
        fields[0]->submitted.emit();
        if (fields[1]->is_visible()) { // for a new one
            fields[1]->set_text(confirmation);
            fields[1]->submitted.emit();
        }
        step();
    }
};

TEST_F(DataPageTest, MovesTheDataAndSaysWhyNot) {
    ASSERT_TRUE(Files().write(folder.path_for("player_save"), R"({"save_version": 7})"));
    // Three places for three outcomes: "busy" holds a foreign file and is refused, "other" is
    // already a data folder and raises the question whose data should stay, and "empty" simply
    // takes the data over.
    const Path busy = documents / "busy", empty = documents / "empty", other = documents / "other";
    for (const Path& place : {busy, empty}) std::filesystem::create_directories(place);
    Files().write(busy / "letter.txt", "dear aunt");
    ASSERT_TRUE(folder.create_unbound_root(other.string()).ok);

    press_on("ChangeDataFolder");
    pick(busy);
    EXPECT_EQ(said, "Choose an empty folder or a Kelpmoor subfolder.");
    press_on("ChangeDataFolder");
    pick(other);
    std::string answers;
    // Joins the captions in the order of the tree, so a missing, additional or misplaced answer
    // fails the comparison. The comma at the end comes from the last button.
    dialog()->for_each<Button>([&](Button& button) { answers += button.text() + ", "; });
    EXPECT_EQ(answers, "Use Selected Data, Replace Selected Data, Cancel, ");
    answer("Cancel");
    EXPECT_TRUE(instance.is_running());
    EXPECT_EQ(folder.mode(), PlayerDataRoot::Mode::APP_DATA);

    press_on("ChangeDataFolder");
    pick(empty);
    EXPECT_EQ(said, "Data folder changed. Kelpmoor will close safely.");
    EXPECT_EQ(folder.root_path(), empty.string());
    // The save arrives in the "player" subfolder with its content unchanged.
    EXPECT_EQ(Files().read(empty / "player/player_save.json"), R"({"save_version": 7})");
    EXPECT_TRUE(instance.is_running()); // until he has read it
    EXPECT_EQ(text(), said);
    answer("OK");
    EXPECT_FALSE(instance.is_running());
}

TEST_F(DataPageTest, LeadsKeysThroughAllOfItAndKeepsTheEndOfALongPath) {
    // Nobody has opened the settings panel around the page here, so it is made visible by hand
    // before keys can lead through it.
    dynamic_cast<Control&>(*page->parent()).set_visible(true);
    page->show_page();
    // The way down goes from one export button to the next and then to the back button. The import
    // buttons aren't on it.
    for (const char* name : {"ExportPlayerIdentity", "ExportHostIdentity", "DataBackButton"}) {
        press(Key::DOWN);
        EXPECT_TRUE(page->require<Control>(name).has_focus()) << name;
    }
    // A folder name of 60 letters makes the path too long for its label. The front is cut off,
    // because the end is what tells one folder from another.
    const Path deep = documents / std::string(60, 'a') / "which one";
    std::filesystem::create_directories(deep);
    ASSERT_TRUE(folder.select_new_root(deep.string()));
    page->refresh();
    EXPECT_TRUE(page->require<Label>("DataFolderPath").text().ends_with("/which one"));
    EXPECT_TRUE(page->require<Label>("DataFolderPath").text().starts_with("…"));
}

TEST_F(DataPageTest, TellsOfADamagedIdentityUntilItsBackupIsImported) {
    const Path file = documents / "me.kmidentity";
    // The backup has to be made while the identity is still whole, before the next line overwrites
    // its file.
    ASSERT_TRUE(backups.export_backup("player", file.string(), "a long passphrase", "a long passphrase"));
    ASSERT_TRUE(Files().write(path() / "player_identity.json", "rubbish"));
    // The first store read its identity before the file was damaged and would notice nothing. A
    // new one reads the file as a restarted game would, and needs a backup service and a page set
    // up on top of it.
    auto& after_restart = root().add_new<PlayerIdentityStore>("AfterRestart");
    auto& its_backups = root().add_new<IdentityBackupService>("ItsBackups", folder, after_restart, host);
    page->setup({.data_root = &folder, .backups = &its_backups, .session = &session, .fonts = &fonts});
    dynamic_cast<Control&>(*page->parent()).set_visible(true);
    page->show_page();
    EXPECT_TRUE(page->require<Control>("PlayerTrouble").is_visible());
    EXPECT_FALSE(page->require<Control>("HostTrouble").is_visible());
    EXPECT_NE(page->require<Control>("ImportPlayerIdentity").tooltip(), "");
    press_on("ImportPlayerIdentity");
    pick(file);
    type_passphrase("a long passphrase");
    answer("Review Replacement");
    answer("Replace Identity");
    EXPECT_EQ(said, "Identity imported. Restart Kelpmoor before multiplayer.");
    EXPECT_FALSE(page->require<Control>("PlayerTrouble").is_visible());
}

TEST_F(DataPageTest, CarriesAnIdentityToAnotherDevice) {
    const Path file = documents / "me.kmidentity";
    press_on("ExportPlayerIdentity");
    pick(documents / "me"); // the ending comes by itself
    // The two have 17 and 18 characters, so both are long enough for the limit of 12. Only the
    // difference between them is the reason for refusing, and no file may be left behind.
    type_passphrase("a long passphrase", "another passphrase");
    EXPECT_EQ(said, "Passphrases must match and contain at least 12 characters.");
    EXPECT_FALSE(std::filesystem::exists(file));
    press_on("ExportPlayerIdentity");
    pick(documents / "me");
    type_passphrase("a long passphrase", "a long passphrase");
    EXPECT_EQ(said, "Encrypted identity backup created.");

    TestIdentities::install(instance, "player_identity", 1); // the other device
    // The store still holds the identity it had before and takes up the new one only by loading
    // it.
    ASSERT_TRUE(player.load_existing());
    const auto import_with = [&](const char* button, const char* passphrase) {
        press_on(button);
        pick(file);
        type_passphrase(passphrase);
    };
    import_with("ImportPlayerIdentity", "a wrong passphrase");
    EXPECT_EQ(said, "Could not open this identity backup.");
    // The passphrase is right this time, but a player's backup is no host's identity. The message
    // is the same as for a wrong passphrase.
    import_with("ImportHostIdentity", "a long passphrase");
    EXPECT_EQ(said, "Could not open this identity backup.");
    import_with("ImportPlayerIdentity", "a long passphrase");
    answer("Review Replacement");
    answer("Cancel");
    // Up to the last answer the import changes nothing, so cancelling at the second question
    // leaves identity 1 in use.
    EXPECT_EQ(player.fingerprint, TestIdentities::fingerprint(1));
    import_with("ImportPlayerIdentity", "a long passphrase");
    answer("Review Replacement");
    answer("Replace Identity");
    EXPECT_EQ(said, "Identity imported. Restart Kelpmoor before multiplayer.");
    EXPECT_EQ(player.fingerprint, TestIdentities::fingerprint(0));
    // Identity 0 is back by now, so the same file leads to a message at once, without a question
    // about replacing.
    import_with("ImportPlayerIdentity", "a long passphrase");
    EXPECT_EQ(said, "This identity is already active.");
    EXPECT_FALSE(dialog());
}

} // namespace
