/*
 * Works a file picker by keys, clicks and direct calls, and checks which folder it stands in, what
 * it lists and which paths it gives out. A test gets a folder on disk named after itself, with
 * folders and files made afresh and removed at the end. Chosen paths are kept relative to that
 * folder, so the expected ones do not depend on where it lies.
 */
#include "engine/interface/FilePicker.h"

#include <fstream>

#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/TextField.h"
#include "tests/TestGame.h"

namespace {

struct FilePickerTest : testing::Test, TestGame {
    std::filesystem::path folder = std::filesystem::path(testing::TempDir()) /
                                   testing::UnitTest::GetInstance()->current_test_info()->name();
    FilePicker& picker = root().add_new<FilePicker>("picker");
    std::vector<std::string> chosen;

    FilePickerTest() {
        // Whatever a broken-off run left behind goes first, or it would turn up in the lists.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder / "boats" / "old");
        for (const char* name : {"rod.key", "bait.key", "notes.txt", ".hidden.key"})
            std::ofstream(folder / name) << name;
        std::string error;
        EXPECT_TRUE(instance.input().load_actions(
            "ui_up: key Up\nui_down: key Down\nui_accept: key Enter\nui_focus_next: key Tab\n"
            "ui_cancel: key Escape, button 1\nui_focus_prev:\nui_left:\nui_right:",
            error));
        picker.path_chosen.connect(
            [this](const auto& path) { chosen.push_back(path.lexically_relative(folder).string()); });
    }
    ~FilePickerTest() override { std::filesystem::remove_all(folder); }

    void open(FilePicker::Mode mode) {
        picker.set_mode(mode);
        picker.set_ending(".key");
        // Neither this folder nor its parent exists, so the picker has to climb until it finds one
        // that does.
        picker.set_folder(folder / "gone" / "for good");
        picker.open({700, 500});
        step();
    }
    std::string seen() {
        std::string names;
        for (const ItemList::Item& item : picker.first<ItemList>()->items()) names += item.text + " ";
        return names;
    }
    void press(Key key) {
        instance.input().push(InputEvent::key_press(key));
        instance.input().push(InputEvent::key_press(key, false));
        step();
    }
};

TEST_F(FilePickerTest, FindsAFolderByKeysAlone) {
    open(FilePicker::Mode::CHOOSE_FOLDER);
    EXPECT_EQ(picker.folder(), folder); // the nearest one that there is
    // Files are left out when a folder is to be chosen.
    EXPECT_EQ(seen(), "boats ");
    press(Key::UP); // from the button to the list
    press(Key::ENTER);
    EXPECT_EQ(seen(), "old ");
    press(Key::DOWN); // past its end, back to the button
    press(Key::ENTER);
    // The folder that was entered is the one chosen, boats, and not the old that it lists.
    EXPECT_EQ(chosen, std::vector<std::string>{"boats"});
    EXPECT_FALSE(picker.is_open());
}

TEST_F(FilePickerTest, ChoosesTheFolderThatItsAddressNames) {
    open(FilePicker::Mode::CHOOSE_FOLDER);
    const auto& list = *picker.first<ItemList>();
    // The middle of the first line in window coordinates. It is worked out once and still holds
    // later, as the picker is opened again at the same size.
    const Vec2 on_first_line = list.window_transform() * Vec2(20, list.line_height() / 2);
    const auto click_first = [&] {
        for (const bool pressed : {true, false})
            instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, on_first_line, pressed));
        step();
    };
    click_first();
    picker.confirm(); // clicked, but not entered
    picker.open({700, 500});
    // Choosing a line enters its folder, so after this the first line of the list is old.
    list.chosen.emit(0);
    click_first(); // it was marked already when he came in
    EXPECT_EQ(picker.require<TextField>("Address").text(), (folder / "boats" / "old").string());
    picker.require<Button>("Up").press();
    auto& address = picker.require<TextField>("Address");
    // There is no such folder, so confirming must leave the picker open and add nothing to what
    // was chosen.
    address.set_text((folder / "boats" / "sunk").string());
    picker.confirm();
    EXPECT_TRUE(picker.is_open());
    // The slash at the end must not find its way into the chosen path, which is expected as
    // boats/old.
    address.set_text((folder / "boats" / "old").string() + "/");
    picker.confirm();
    EXPECT_EQ(chosen, (std::vector<std::string>{"boats", "boats/old"}));
    picker.open({700, 500});
    address.submitted.emit();
    picker.require<Button>("Up").press();
    // One step up ends in boats, so the picker stood in boats/old after the address was submitted.
    EXPECT_EQ(picker.folder(), folder / "boats");
}

TEST_F(FilePickerTest, OpensOnlyAFileThatIsThere) {
    open(FilePicker::Mode::OPEN_FILE);
    // Folders come first, then the files with the wanted ending in order of name. notes.txt has
    // another ending, and .hidden.key stays out although its ending fits.
    EXPECT_EQ(seen(), "boats bait.key rod.key ");
    picker.first<ItemList>()->select(0);
    picker.confirm(); // which opens the folder
    EXPECT_EQ(seen(), "old ");
    picker.set_folder(folder);
    picker.set_file_name("lost.key");
    picker.confirm();
    EXPECT_TRUE(picker.is_open());
    // Lines count from 0, so 2 is rod.key, after boats and bait.key.
    picker.first<ItemList>()->chosen.emit(2);
    EXPECT_EQ(chosen, std::vector<std::string>{"rod.key"});
}

TEST_F(FilePickerTest, ReplacesNoFileAndStaysInItsFolder) {
    open(FilePicker::Mode::SAVE_FILE);
    // An empty name stands for no file, and the other two lead into another folder.
    for (const char* name : {"", "../outside", "boats/inside"}) {
        picker.set_file_name(name);
        picker.confirm();
        EXPECT_TRUE(picker.is_open()) << name;
    }
    picker.set_file_name("bait"); // bait.key is there
    // The ending is added before the check, so bait runs into bait.key. Confirming a second time
    // must not count as leave to replace it.
    for (int i = 0; i < 2; ++i) picker.confirm();
    EXPECT_TRUE(chosen.empty());
    picker.set_file_name("new");
    picker.confirm();
    EXPECT_EQ(chosen, std::vector<std::string>{"new.key"});
    picker.open({700, 500});
    // The fixture binds button 1 to ui_cancel, which must close the picker without choosing
    // anything.
    instance.input().push(InputEvent::controller_press(0, 1));
    step();
    EXPECT_FALSE(picker.is_open());
    EXPECT_EQ(chosen.size(), 1u);
}

} // namespace
