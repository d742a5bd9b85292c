/*
 * Loads, changes and saves the settings, with a dirty flag for what the file may not hold yet.
 * Loading ends with the file's values or the defaults, and announces either. apply_settings()
 * waits for its write and takes the change back if that fails, while chat preferences only set the
 * flag and wait for a later save.
 */
#include "game/settings/PlayerSettingsManager.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"

namespace {

constexpr int SETTINGS_VERSION = 1;

} // namespace

std::string PlayerSettingsManager::_path() const {
    return (instance().private_folder() / "player_settings.json").string();
}

bool PlayerSettingsManager::load_settings() {
    // A write still under way has to end first, or older content could be read back.
    _writing.finish();
    const Files& files = instance().files();
    files.repair(_path());
    if (!files.exists(_path())) {
        _fall_back(nullptr);
        return true;
    }
    const std::optional<std::string> text = files.read(_path());
    if (!text) return _fall_back("Unable to open player settings; using defaults.");
    const std::optional<Dictionary> file = Json::parse_dictionary(*text);
    if (!file) return _fall_back("Player settings JSON is malformed.");
    const Dictionary& whole = *file;
    if (whole["settings_version"].to_whole_number() != SETTINGS_VERSION)
        return _fall_back("Player settings version is unsupported.");
    if (!whole["accessibility"].to_dictionary() || !whole["camera"].to_dictionary())
        return _fall_back("Player settings structure is invalid.");
    const std::optional<PlayerSettings> settings = Entries<PlayerSettings>::read(whole);
    if (!settings) return _fall_back("Player settings values are invalid.");
    _current_settings = *settings;
    _is_dirty = false;
    settings_changed.emit(_current_settings);
    return true;
}

// Returns false so that load_settings() can leave with it; for a missing file, which is no
// failure, the caller returns true instead.
bool PlayerSettingsManager::_fall_back(const char* warning) {
    if (warning) instance().log().warning(warning);
    _current_settings = PlayerSettings();
    _is_dirty = false;
    settings_changed.emit(_current_settings);
    return false;
}

bool PlayerSettingsManager::apply_settings(PlayerSettings settings) {
    if (!settings.is_valid()) return false;
    // Saving writes whatever is current, so the new settings go in first. After a failure the old
    // ones return but the flag stays set, and the next save writes them again.
    PlayerSettings before = std::exchange(_current_settings, std::move(settings));
    _is_dirty = true;
    if (!save_now()) {
        _current_settings = std::move(before);
        return false;
    }
    settings_changed.emit(_current_settings);
    return true;
}

bool PlayerSettingsManager::apply_pixelation(int world_pixel_size, int ui_pixel_size) {
    using Settings = PlayerSettings;
    Settings settings = _current_settings;
    // Clamped here because apply_settings() refuses what is out of range: 9 becomes 5 instead of
    // failing.
    settings.world_pixel_size =
        std::clamp(world_pixel_size, Settings::MIN_WORLD_PIXEL_SIZE, Settings::MAX_WORLD_PIXEL_SIZE);
    settings.ui_pixel_size =
        std::clamp(ui_pixel_size, Settings::MIN_UI_PIXEL_SIZE, Settings::MAX_UI_PIXEL_SIZE);
    return apply_settings(std::move(settings));
}

void PlayerSettingsManager::update_chat_preferences(const std::string& draft, bool collapsed) {
    // A longer draft would fail is_valid() and keep all settings from being saved.
    const std::string kept = Text::first(draft, PlayerSettings::MAX_CHAT_DRAFT_CHARACTERS);
    if (kept == _current_settings.chat_draft && collapsed == _current_settings.chat_collapsed) return;
    _current_settings.chat_draft = kept;
    _current_settings.chat_collapsed = collapsed;
    _is_dirty = true;
}

bool PlayerSettingsManager::save_now() {
    _is_dirty = true;
    return save_if_dirty();
}

bool PlayerSettingsManager::save_if_dirty() {
    // With an earlier write finished, the call below starts its own at once instead of putting it
    // off. The second finish waits for that one, so that the flag tells how it went.
    _writing.finish();
    save_chat_preferences();
    _writing.finish();
    return !_is_dirty;
}

void PlayerSettingsManager::save_chat_preferences() {
    if (_writing.is_under_way()) {
        after(0, [this] { save_chat_preferences(); });
        return;
    }
    if (!_is_dirty || !_current_settings.is_valid()) return;
    // Cleared before the write starts, so that a change made meanwhile sets it again. The callback
    // can only set the flag, never clear it, and so keeps such a change.
    _is_dirty = false;
    Dictionary whole = Entries<PlayerSettings>::write(_current_settings);
    whole.set("settings_version", SETTINGS_VERSION);
    const auto write = [files = instance().files(), path = _path(), text = Json::write(whole)] {
        return files.replace(path, text);
    };
    _writing.start(*this, write, [this](bool is_written) { _is_dirty |= !is_written; });
}
