/*
 * Loads the look from a versioned file and saves it back, with the catalog deciding what counts as
 * a valid look. Entering must come first, since loading and saving use the catalog without
 * checking for it.
 */
#include "game/progression/PlayerAppearanceStore.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"

void PlayerAppearanceStore::on_enter() {
    if (_catalog) return;
    _catalog = instance().content().get<CharacterCustomizationCatalog>("characters/options");
    _snapshot = _catalog->default_snapshot();
}

bool PlayerAppearanceStore::load_preferences() {
    if (!is_configured()) return false;
    repair_file(Files::Backup::KEEP);
    if (!has_file()) {
        _snapshot = _catalog->default_snapshot();
        return _is_loaded = true;
    }
    const std::optional<std::string> text = read_text();
    if (!text) {
        refuse_file(UNREADABLE);
        return false;
    }

    const Value file = Json::parse(*text).value_or(nullptr);
    // A missing version counts as 0 and is refused below as unreadable.
    const double version = std::trunc(file["format_version"].to_number().value_or(0));
    if (version > FORMAT_VERSION) {
        // Blocks writing, so that this game doesn't replace a file from a newer one, and returns
        // before the backup is tried.
        set_write_blocked(true);
        refuse_file(NEWER);
        return _is_loaded = false;
    }
    if (version != FORMAT_VERSION || !file["appearance"].to_dictionary()) {
        refuse_file(UNREADABLE);
        return _load_backup();
    }
    _snapshot = _catalog->sanitized_snapshot(file["appearance"]);
    accept_file();
    return _is_loaded = true;
}

bool PlayerAppearanceStore::_load_backup() {
    const Files& files = instance().files();
    const Files::Path backup = Files::backup_of(path());
    // Each step runs only if the one before succeeded, so the backup isn't moved into place until
    // the corrupt file is out of the way.
    return files.exists(backup) && move_corrupt_file_aside() && files.move(backup, path()) &&
           load_preferences();
}

bool PlayerAppearanceStore::save_snapshot(const Value& snapshot, Told finished) {
    if (!_catalog->validate_snapshot(snapshot)) return false;
    // The new look must be in place before saving, because content() writes _snapshot. A failed
    // save puts the old one back.
    const Dictionary before = std::exchange(_snapshot, *snapshot.to_dictionary());
    return save([=, this](bool is_saved) {
        if (!is_saved) _snapshot = before;
        _is_loaded |= is_saved;
        if (finished) finished(is_saved);
    });
}

Value PlayerAppearanceStore::content() const {
    return Dictionary{{"format_version", FORMAT_VERSION}, {"appearance", _snapshot}};
}
