/*
 * Walks through the folders of the disk and settles on one path, a folder or a file depending on
 * the mode. Buttons, the address field and the list all lead to _enter(), which reads a folder and
 * refills _entries, the list and the address together. A yes goes through can_confirm(), which
 * works out _chosen or says what is wrong and keeps the dialog open; path_chosen then passes
 * _chosen on. Places in the list are places in _entries, so the two must change together.
 */
#include "engine/interface/FilePicker.h"

#include <system_error>

#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"
#include "engine/interface/TextField.h"
#include "engine/system/Folders.h"

namespace {

using Path = std::filesystem::path;

// For display only: the text may differ from the real name, so a path made from it may not lead
// back to the same file.
std::string shown(const Path& path) { return Text::valid_utf8(path.string()); }

// "fish/../boats/" as "boats".
Path tidy(const Path& path) {
    const Path normal = path.lexically_normal();
    // A slash at the end leaves an empty file name, and the parent is then the same folder without
    // the slash. A root such as "/" is its own parent and stays.
    return normal.has_filename() ? normal : normal.parent_path();
}

bool is_folder(const Path& path) {
    // With an error code, a path that can't be examined counts as no folder instead of throwing.
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

bool is_there(const Path& path) {
    std::error_code error;
    return std::filesystem::exists(path, error);
}

Button& add_place(Control& row, const char* text) {
    auto& button = row.add_new<Button>(text);
    button.set_text(text);
    return button;
}

} // namespace

FilePicker::FilePicker() {
    content().set_grow(1);
    content().set_visible(true);
    auto& places = content().add_new<Flow>("Places");
    // At the root this enters the root again, since that is its own parent.
    add_place(places, "Up").pressed.connect(this, [this] { _enter_or_say(_folder.parent_path()); });
    if (!Folders::documents().empty())
        add_place(places, "Documents").pressed.connect(this, [this] { _enter_or_say(Folders::documents()); });
    add_place(places, "Computer").pressed.connect(this, [this] { _enter_or_say(_folder.root_path()); });
    add_place(places, "New folder").pressed.connect(this, [this] {
        _new_row->set_visible(!_new_row->is_visible());
    });

    _new_row = &content().add_new<Row>("NewFolder");
    _new_row->set_visible(false);
    _new_name = &_new_row->add_new<TextField>("Name");
    _new_name->set_grow(1);
    _new_name->set_text("new folder");
    _new_name->submitted.connect(this, &FilePicker::_make_folder);
    add_place(*_new_row, "Make").pressed.connect(this, &FilePicker::_make_folder);

    _address = &content().add_new<TextField>("Address");
    _address->submitted.connect(this, [this] { _enter_or_say(_address->text()); });
    auto& scroll = content().add_new<ScrollArea>("Scroll");
    scroll.set_grow(1);
    _list = &scroll.add_new<ItemList>("List");
    _list->selected_changed.connect(this, [this](int index) { _pick(index, false); });
    _list->chosen.connect(this, [this](int index) { _pick(index, true); });
    _name = &content().add_new<TextField>("FileName");
    _name->set_placeholder("File name");
    _name->submitted.connect(this, &Dialog::confirm);
    _message = &content().add_new<Label>("Message");
    _message->set_wraps(true);
    _message->set_visible(false);
    set_cancel_text("Cancel");
    // Comes last because it needs _name to exist. _folder is still empty, so nothing is read from
    // the disk yet.
    set_mode(Mode::CHOOSE_FOLDER);
}

void FilePicker::on_ready() {
    Dialog::on_ready();
    confirmed.connect(this, [this] { path_chosen.emit(Path(_chosen)); });
    // Only when nobody has chosen a starting folder before.
    if (_folder.empty()) set_folder(Folders::documents());
}

void FilePicker::set_mode(Mode mode) {
    // Both tables are indexed by Mode and must keep its order.
    constexpr const char* TITLES[] = {"Choose a folder", "Open a file", "Save a file"};
    constexpr const char* ANSWERS[] = {"Choose this folder", "Open", "Save"};
    _mode = mode;
    set_title(TITLES[int(mode)]);
    set_confirm_text(ANSWERS[int(mode)]);
    _name->set_visible(mode != Mode::CHOOSE_FOLDER);
    // Which entries are shown depends on the mode, so the folder is read again.
    if (!_folder.empty()) _enter(_folder);
}

void FilePicker::set_ending(std::string ending) {
    _ending = std::move(ending);
    if (!_folder.empty()) _enter(_folder);
}

void FilePicker::set_folder(const Path& folder) {
    // With "/data/maps/old" missing, "/data/maps" is tried next, then "/data". The root ends the
    // search even if it can't be read, and _folder then keeps its value.
    Path nearest = tidy(std::filesystem::absolute(folder.empty() ? "/" : folder));
    while (!_enter(nearest) && nearest != nearest.root_path()) nearest = nearest.parent_path();
}

void FilePicker::set_file_name(std::string name) { _name->set_text(std::move(name)); }

bool FilePicker::_enter(const Path& folder) {
    std::error_code error;
    // Opened before anything is cleared, so a failure leaves the list and _folder untouched. An
    // error further on only ends the reading, and what was found until then is shown.
    std::filesystem::directory_iterator entry(folder, error);
    if (error) return false;
    _entries.clear();
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        const Path name = entry->path().filename();
        const bool folder_inside = is_folder(entry->path());
        const bool is_wanted =
            folder_inside || (_mode != Mode::CHOOSE_FOLDER && name.string().ends_with(_ending));
        if (is_wanted && !name.string().starts_with('.')) _entries.push_back({name, folder_inside});
    }
    // Folders come first. Sorting has to happen before the items are built, as _pick() looks up an
    // entry by its place in the list.
    std::ranges::sort(_entries, [](const Entry& a, const Entry& b) {
        return a.is_folder != b.is_folder ? a.is_folder
                                          : Text::natural_less(a.name.string(), b.name.string());
    });

    _folder = folder;
    _show_address(folder);
    std::vector<ItemList::Item> items;
    for (const Entry& known : _entries)
        items.push_back({shown(known.name), known.is_folder ? "folder" : "", nullptr});
    _list->set_items(std::move(items));
    if (_list->has_focus()) _list->select(0);
    // Clears the old message, so whoever has something to say about the new folder must do it
    // after entering.
    _say("");
    return true;
}

void FilePicker::_show_address(const Path& path) {
    _address->set_text(shown(path));
    _address->set_caret(std::string::npos); // of a long one the end tells more
}

void FilePicker::_enter_or_say(const Path& folder) {
    // An absolute path replaces _folder, a relative one continues it: from "/data/maps",
    // "../music" leads to "/data/music" and "/tmp" to "/tmp". The whole path is built before
    // _enter() clears _entries, so callers may pass a name from there.
    const Path whole = tidy(_folder / folder);
    if (!_enter(whole)) _say(is_folder(whole) ? "This folder can't be opened." : "There is no such folder.");
}

void FilePicker::_pick(int index, bool is_final) {
    const Entry entry = _entries[size_t(index)];
    if (entry.is_folder) {
        // A click points one out; keys only pass it on their way.
        if (is_final)
            _enter_or_say(entry.name);
        else if (_mode == Mode::CHOOSE_FOLDER && !instance().interface().is_led_by_keys())
            _show_address(_folder / entry.name);
        return;
    }
    // Walking past a file doesn't take the name that somebody gave to a new one.
    if (is_final || _mode == Mode::OPEN_FILE) _name->set_text(shown(entry.name));
    // When saving, a final pick only fills in the name; the answer still has to be given
    // separately.
    if (is_final && _mode == Mode::OPEN_FILE) confirm();
}

void FilePicker::_make_folder() {
    const Path name = _new_name->text();
    std::error_code error;
    // A name with a slash is refused, so the folder lands directly in this one. create_directory()
    // also returns false for a folder that exists already, which gets the same message.
    if (name.empty() || name.has_parent_path() || !std::filesystem::create_directory(_folder / name, error))
        return _say("This folder can't be made here.");
    _new_row->set_visible(false);
    _enter_or_say(name);
}

// The one that the address names, as somebody typed or clicked it.
bool FilePicker::_choose_folder() {
    const std::string& address = _address->text();
    // An unchanged address means _folder itself, whose real name the shown text may not reproduce.
    _chosen = address == shown(_folder) ? _folder : tidy(_folder / address);
    // A name that isn't text in this program's sense is known in the list as it is.
    for (const Entry& entry : _entries)
        if (address == shown(_folder / entry.name)) _chosen = _folder / entry.name;
    if (!is_folder(_chosen)) _say("There is no such folder.");
    return is_folder(_chosen);
}

// Leaves its result in _chosen, which the handler of confirmed passes on after a yes.
bool FilePicker::can_confirm() {
    if (_mode == Mode::CHOOSE_FOLDER) return _choose_folder();
    Path name = _name->text();
    if (const int marked = _list->selected();
        name.empty() && marked >= 0 && _entries[size_t(marked)].is_folder) {
        // Without a file name, a yes on a marked folder means going into it, and the dialog stays
        // open.
        _enter_or_say(_entries[size_t(marked)].name);
        return false;
    }
    if (name.empty() || name.has_parent_path()) {
        _say("Please give the file a name.");
        return false;
    }
    // Added before the checks below, so they see the final name: with the ending ".map", "island"
    // becomes "island.map", while "island.map" stays as it is.
    if (_mode == Mode::SAVE_FILE && !name.string().ends_with(_ending)) name += _ending;
    _chosen = _folder / name;
    // A name that isn't text in this program's sense was picked from the list and is known there as it is.
    for (const Entry& entry : _entries)
        if (!entry.is_folder && shown(entry.name) == name.string()) _chosen = _folder / entry.name;

    // An existing file or folder is refused here, not offered for replacement.
    if (_mode == Mode::SAVE_FILE && is_there(_chosen)) {
        _say("A file with this name exists already. Choose another name.");
        return false;
    }
    if (_mode == Mode::OPEN_FILE && (is_folder(_chosen) || !is_there(_chosen))) {
        _say("There is no such file.");
        return false;
    }
    return true;
}

void FilePicker::_say(std::string text) {
    // Asks for emptiness before the text is moved away; an empty message takes its label out of
    // sight.
    _message->set_visible(!text.empty());
    _message->set_text(std::move(text));
}
