#include "game/ui/settings/DataPage.h"

#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/session/NetworkSession.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PortableDataMigration.h"
#include "game/ui/Dialogs.h"
#include "game/ui/settings/PassphraseDialog.h"

namespace {

constexpr const char* CHANGED = "Data folder changed. Kelpmoor will close safely.";
constexpr const char* BACKUP_ENDING = ".kmidentity";

// In pairs that lie below each other.
constexpr std::array<const char*, 2> ROWS[] = {{"OpenDataFolder", "ChangeDataFolder"},
                                               {"ExportPlayerIdentity", "ImportPlayerIdentity"},
                                               {"ExportHostIdentity", "ImportHostIdentity"},
                                               {"DataBackButton", "DataBackButton"}};

constexpr struct {
    const char *type, *words, *trouble, *import;
} IDENTITIES[] = {{"player", "PlayerWords", "PlayerTrouble", "ImportPlayerIdentity"},
                  {"host", "HostWords", "HostTrouble", "ImportHostIdentity"}};

// Of a path that is too long the end stays, which tells it from others.
std::string fitting(const std::string& path, const Label& label) {
    std::string shown = path;
    for (std::u32string rest = Text::code_points(path);
         !rest.empty() && TextLayout(shown, label.font(), label.font_size()).size().x > label.size().x;
         shown = Text::from_code_points(U'…' + rest))
        rest.erase(0, 1);
    return shown;
}

} // namespace

void DataPage::on_ready() {
    SettingsBubblePage::on_ready();
    when_pressed("OpenDataFolder", [this] { _open_folder(); });
    when_pressed("ChangeDataFolder", [this] { _change_folder(); });
    when_pressed("ExportPlayerIdentity", [this] { _export("player"); });
    when_pressed("ImportPlayerIdentity", [this] { _import("player"); });
    when_pressed("ExportHostIdentity", [this] { _export("host"); });
    when_pressed("ImportHostIdentity", [this] { _import("host"); });
    visibility_changed.connect(this, &DataPage::_judge_identities);
    for (size_t row = 1; row < std::size(ROWS); ++row)
        for (size_t i = 0; i < ROWS[row].size(); ++i) {
            auto &above = require<Button>(ROWS[row - 1][i]), &below = require<Button>(ROWS[row][i]);
            above.set_neighbor(Side::BOTTOM, &below);
            below.set_neighbor(Side::TOP, &above);
        }
}

void DataPage::setup(const Collaborators& collaborators) {
    _with = collaborators;
    _with.backups->operation_finished.connect(this, [this](bool, const std::string& message) {
        answered.emit(message);
        _judge_identities();
    });
    refresh();
}

void DataPage::refresh() {
    if (!_with.data_root) return;
    auto& path = require<Label>("DataFolderPath");
    path.set_text(fitting(_with.data_root->root_path(), path));
    require<Label>("DataStorageMode").set_text("Storage Mode: " + _with.data_root->storage_mode_text());
    auto& change = require<Button>("ChangeDataFolder");
    change.set_tooltip(_why_folder_stays());
    change.set_disabled(!change.tooltip().empty());
}

void DataPage::_judge_identities() {
    if (!is_visible() || !_with.backups) return;
    for (const auto& [type, words, trouble, import] : IDENTITIES) {
        const std::string problem = _with.backups->get_problem(type);
        require<Control>(words).set_visible(problem.empty());
        require<Control>(trouble).set_visible(!problem.empty());
        require<Button>(import).set_tooltip(problem);
    }
}

// ---- The folder

void DataPage::_open_folder() {
    if (!_with.data_root || !_with.data_root->open_folder()) answered.emit("Could not open the data folder.");
}

const char* DataPage::_why_folder_stays() const {
    if (!_with.data_root || _with.data_root->override_active())
        return "The data folder is externally managed.";
    return _with.session->is_session_active() ? "Return to title to change the data folder." : "";
}

void DataPage::_change_folder() {
    if (const std::string why = _why_folder_stays(); !why.empty()) return answered.emit(why);
    Dialogs::pick_path(*this, *_with.fonts,
                       {.folder = Files::Path(_with.data_root->root_path()).parent_path()},
                       [this](const std::string& folder) { _move_to(folder); });
}

void DataPage::_move_to(const std::string& folder) {
    const DataFolderResult moved = PortableDataMigration::migrate_active_to(*_with.data_root, folder);
    if (moved.requires_existing_root_decision) return _ask_for_data_set(folder);
    _finish_change(moved.ok, moved.ok                ? CHANGED
                             : moved.message.empty() ? "Could not change the data folder."
                                                     : moved.message);
}

void DataPage::_ask_for_data_set(const std::string& folder) {
    Dialog& question = Dialogs::open(
        *this, {.title = "Existing Kelpmoor data",
                .text = "The selected folder contains different Kelpmoor data.\n\nChoose one complete data "
                        "set. Data will not be merged.",
                .confirm = "Use Selected Data",
                .cancel = "Cancel",
                .size = {620, 340}});
    question.add_button("Replace Selected Data", "replace");
    question.confirmed.connect(this, [this, folder] {
        const bool is_used = _with.data_root->use_existing_root(folder);
        _finish_change(is_used, is_used ? CHANGED : _with.data_root->error_message());
    });
    question.other_chosen.connect(this, [this, folder, &question](const std::string&) {
        question.close();
        question.free();
        const auto replaced = PortableDataMigration::replace_existing_with_active(*_with.data_root, folder);
        _finish_change(replaced.ok,
                       replaced.message.empty() ? "Could not replace selected data." : replaced.message);
    });
}

void DataPage::_finish_change(bool is_changed, const std::string& message) {
    answered.emit(message);
    refresh();
    if (!is_changed) return;
    Dialogs::open(*this, {.title = "Kelpmoor player data", .text = message}).confirmed.connect(this, [this] {
        instance().quit();
    });
}

// ---- Identities

bool DataPage::_may_change_identity() {
    const bool is_playing = _with.session && _with.session->is_session_active();
    if (!_with.backups)
        answered.emit("Identity backup is unavailable.");
    else if (is_playing)
        answered.emit("Return to title to change an identity.");
    return _with.backups && !is_playing;
}

void DataPage::_export(const std::string& identity_type) {
    if (!_may_change_identity()) return;
    const Files::Path suggested = _with.backups->default_export_path(identity_type);
    const auto export_to = [this, identity_type](const std::string& path) {
        auto& dialog = add_new<PassphraseDialog>("PassphraseDialog", true);
        dialog.given.connect(this, [=, this](const std::string& passphrase, const std::string& confirmation) {
            _with.backups->export_backup(identity_type, path, passphrase, confirmation);
        });
    };
    Dialogs::pick_path(*this, *_with.fonts,
                       {.mode = FilePicker::Mode::SAVE_FILE,
                        .folder = suggested.parent_path(),
                        .ending = BACKUP_ENDING,
                        .file_name = suggested.filename().string()},
                       export_to);
}

void DataPage::_import(const std::string& identity_type) {
    if (!_may_change_identity()) return;
    const auto import_from = [this, identity_type](const std::string& path) {
        auto& dialog = add_new<PassphraseDialog>("PassphraseDialog", false);
        dialog.given.connect(this, [=, this](const std::string& passphrase, const std::string&) {
            _import_from(identity_type, path, passphrase);
        });
    };
    Dialogs::pick_path(*this, *_with.fonts,
                       {.mode = FilePicker::Mode::OPEN_FILE,
                        .folder = _with.data_root->identity_backup_directory(),
                        .ending = BACKUP_ENDING},
                       import_from);
}

void DataPage::_import_from(const std::string& identity_type, const std::string& path,
                            const std::string& passphrase) {
    const auto found = _with.backups->import_backup(identity_type, path, passphrase, false);
    if (!found.requires_confirmation) return;
    const auto shown = [](const std::string& fingerprint) {
        return NetworkIdentityCrypto::format_fingerprint(fingerprint);
    };
    Dialogs::Said said{.title = "Replace active identity?",
                       .text = format("Current:\n%s\n\nIncoming:\n%s\n\nOther players will recognize this "
                                      "device as the imported identity.",
                                      shown(found.current_fingerprint), shown(found.incoming_fingerprint)),
                       .confirm = "Review Replacement",
                       .cancel = "Cancel",
                       .size = {620, 360}};
    Dialogs::open(*this, said).confirmed.connect(this, [=, this]() mutable {
        said.text = "Replace the active identity and archive the current key locally?";
        said.confirm = "Replace Identity";
        said.size = {560, 280};
        Dialogs::open(*this, said).confirmed.connect(this, [=, this] {
            _with.backups->import_backup(identity_type, path, passphrase, true);
        });
    });
}
