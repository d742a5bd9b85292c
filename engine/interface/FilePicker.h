#pragma once

#include "engine/interface/Dialog.h"

class ItemList;
class TextField;

// Lets a player find a folder or a file anywhere on the computer, with the pointer, the keyboard or a
// controller.
class FilePicker : public Dialog {
public:
    using Path = std::filesystem::path;
    enum class Mode { CHOOSE_FOLDER, OPEN_FILE, SAVE_FILE };

    FilePicker();

    Signal<const Path&> path_chosen; // once it has closed

    void set_mode(Mode mode);
    // Shows only files that end so, such as ".kmidentity", and saves with that ending.
    void set_ending(std::string ending);
    // Where it starts. When there is no such folder, in the nearest one above it.
    void set_folder(const Path& folder);
    const Path& folder() const { return _folder; }
    void set_file_name(std::string name);

protected:
    void on_ready() override;
    bool can_confirm() override;

private:
    struct Entry {
        Path name;
        bool is_folder;
    };

    // False when the folder can't be read; then the picker stays where it is.
    bool _enter(const Path& folder);
    void _show_address(const Path& path);
    void _enter_or_say(const Path& folder);
    void _pick(int index, bool is_final);
    bool _choose_folder();
    void _make_folder();
    void _say(std::string text);

    Mode _mode = Mode::CHOOSE_FOLDER;
    std::string _ending;
    Path _folder, _chosen;
    std::vector<Entry> _entries;
    ItemList* _list;
    TextField *_address, *_name, *_new_name;
    Control* _new_row;
    Label* _message;
};
