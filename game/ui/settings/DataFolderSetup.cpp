#include "game/ui/settings/DataFolderSetup.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/Stack.h"
#include "engine/system/Folders.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PortableDataMigration.h"
#include "game/ui/Dialogs.h"

DataFolderSetup::DataFolderSetup() {
    set_title("Kelpmoor player data");
    set_cancel_text("Quit");
    _choose = &add_button("Choose Another Folder", "choose");
    _keep = &add_button("Keep Current Location", "current");
    // What most will take has a row to itself.
    confirm_button().set_grow(1);
    confirm_button().set_minimum_size({0, 52});
    confirm_button().set_font_size(22);
    for (Button* other : {_choose, _keep}) other->set_minimum_size({226, 44});
    cancel_button().set_minimum_size({120, 44});
    _default_folder = &content().add_new<Label>("DefaultFolder");
    _default_folder->set_wraps(true);
}

void DataFolderSetup::on_ready() {
    Dialog::on_ready();
    confirmed.connect(this, &DataFolderSetup::_use_default);
    cancelled.connect(this, [this] { instance().quit(); });
    other_chosen.connect(this, [this](const std::string& action) {
        action == "choose" ? _choose_another() : _keep_current();
    });

    auto& edge = panel().add_new<Control>("Edge");
    edge.set_pointer(Control::Pointer::IGNORE);
    _newcomer = &edge.add_new<PictureBox>("Newcomer");
    _newcomer->set_picture(instance().content().get<Picture>("ui/assets/peeking/newcomer"));
    _newcomer->set_anchors({0.5f, 0}, {0.5f, 0});
    for (Signal<>* change : {&panel().resized, &instance().interface().window_resized})
        change->connect(this, &DataFolderSetup::_seat_newcomer);
}

void DataFolderSetup::_seat_newcomer() {
    constexpr float ABOVE_EDGE = 70; // of the picture's pixels
    const float spare = instance().interface().window_size().y / scale() - panel().size().y;
    const float pixel = spare < 2 * ABOVE_EDGE ? 1 : 2;
    const Vec2 size = Vec2(_newcomer->picture()->size) * pixel;
    const float top = -panel().style().margins.top - ABOVE_EDGE * pixel;
    _newcomer->set_offsets({-size.x / 2, top, size.x / 2, top + size.y});
    keep_free_above(ABOVE_EDGE * pixel);
}

void DataFolderSetup::setup(PlayerDataRoot& data_root, InterfaceFontController& fonts) {
    _data_root = &data_root;
    _fonts = &fonts;
}

void DataFolderSetup::ask() {
    const std::string suggested = _data_root->default_visible_path();
    const bool has_older_files = PortableDataMigration::legacy_files_present(*_data_root);
    std::string text = has_older_files ? "Move your existing Kelpmoor data to an easy-to-find folder."
                                       : "Choose where Kelpmoor stores your player data.";
    text += "\n\n" + (suggested.empty() ? "Choose a folder" : suggested) +
            "\n\nYou can choose a Syncthing folder.";
    // Whoever named the folder from outside can only name another one there.
    const bool only_quits = _data_root->override_active();
    const bool has_trouble = !_data_root->error_message().empty(),
               is_missing = !_data_root->missing_path().empty();
    const std::string current = is_missing ? _data_root->missing_path() : _data_root->app_data_path();
    if (has_trouble) {
        text = "Your Kelpmoor data folder is unavailable.\n\n" + _data_root->error_message();
        if (is_missing)
            text += format("\nIt should be at %s. Bring it back, or %s.", current,
                           only_quits ? "start the game with another folder" : "choose where it is now");
    }
    set_confirm_text(only_quits          ? "Quit"
                     : suggested.empty() ? "Keep Current Location"
                     : has_older_files   ? "Move to Documents/KELPMOOR"
                                         : "Use This Folder");
    _choose->set_visible(!only_quits);
    _keep->set_visible(!only_quits && !suggested.empty());
    set_cancel_text(only_quits ? "" : "Quit");
    set_text(std::move(text));
    _default_folder->set_text(suggested.empty() ? current : suggested);
    _keep->set_tooltip(current);
    content().set_visible((has_trouble || suggested.empty()) && !only_quits);

    // All keys walk around through all answers.
    std::vector<Control*> answers{&confirm_button(), _choose, _keep, &cancel_button()};
    std::erase_if(answers, [](const Control* answer) { return !answer->is_visible(); });
    for (size_t i = 0; i < answers.size(); ++i) {
        Control* next = answers[(i + 1) % answers.size()];
        for (const Side side : {Side::RIGHT, Side::BOTTOM}) answers[i]->set_neighbor(side, next);
        for (const Side side : {Side::LEFT, Side::TOP}) next->set_neighbor(side, answers[i]);
    }
    _open(has_trouble ? 400 : 360); // so that all of it can be read in a small window too
}

void DataFolderSetup::_open(float height) {
    open({640, height});
    // Nobody begins anew by habit because he forgot his stick.
    if (!_data_root->missing_path().empty() && _keep->is_visible()) _keep->grab_focus();
}

// ---- Answers

void DataFolderSetup::_use_default() {
    if (_data_root->override_active()) return instance().quit();
    const std::string suggested = _data_root->default_visible_path();
    if (suggested.empty()) return _keep_current();
    // The stick with his data may have come in since he was asked.
    if (!_data_root->missing_path().empty() && _data_root->resolve()) return _finish(true, "");
    _activate(suggested);
}

void DataFolderSetup::_keep_current() {
    const std::string missing = _data_root->missing_path(), app_data = _data_root->app_data_path();
    if (missing.empty()) return _activate(app_data, true);
    if (_data_root->resolve()) return _finish(true, "");
    if (PlayerDataRoot::holds_data(instance().files(), missing))
        return _activate(missing, missing == app_data);
    _finish(false, "There is no player data in " + missing + " yet.\n\nConnect its disk and try again.");
}

void DataFolderSetup::_choose_another() {
    const Files::Path suggested = _data_root->default_visible_path();
    close();
    Dialogs::pick_path(
        *this, *_fonts, {.folder = suggested.empty() ? Folders::documents() : suggested.parent_path()},
        [this](const std::string& path) { _activate(path); }, [this] { ask(); });
}

void DataFolderSetup::_activate(const std::string& path, bool app_data) {
    if (!PortableDataMigration::legacy_files_present(*_data_root))
        return _finish(_data_root->select_new_root(path, app_data), _data_root->error_message());
    const DataFolderResult moved = app_data ? PortableDataMigration::adopt_legacy_app_data(*_data_root)
                                            : PortableDataMigration::migrate_legacy_to(*_data_root, path);
    if (moved.requires_existing_root_decision) return _ask_for_data_set(path);
    _finish(moved.ok, moved.message);
}

void DataFolderSetup::_ask_for_data_set(const std::string& path) {
    Dialog& question = Dialogs::open(
        *this, {.title = "Existing Kelpmoor data",
                .text = "This folder already contains Kelpmoor player data.\n\nChoose which complete data "
                        "set to use. Data is never merged automatically.",
                .confirm = "Use Data Already in Selected Folder",
                .cancel = "Cancel",
                .size = {680, 360}});
    question.add_button("Replace with This Device's Data", "replace");
    question.confirmed.connect(
        this, [this, path] { _finish(_data_root->use_existing_root(path), _data_root->error_message()); });
    question.other_chosen.connect(this, [this, path, &question](const std::string&) {
        question.close();
        question.free();
        const auto replaced = PortableDataMigration::replace_existing_with_legacy(*_data_root, path);
        _finish(replaced.ok, replaced.message);
    });
    question.cancelled.connect(this, [this] { ask(); });
}

void DataFolderSetup::_finish(bool is_ready, const std::string& message) {
    if (is_ready) {
        close();
        return folder_ready.emit();
    }
    set_text(message.empty() ? "Migration failed." : message);
    content().set_visible(true);
    _open(300);
}
