#include "game/settings/PlayerSettingsManager.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"

namespace {

constexpr int SETTINGS_VERSION = 1;

bool is_boolean_if_present(const Value& section, std::string_view key) {
    const Dictionary* entries = section.to_dictionary();
    return !entries || !entries->has(key) || section[key].to_boolean();
}

bool has_valid_types(const Value& accessibility, const Value& camera, const Value& presentation) {
    if (!accessibility["auto_click_enabled"].to_boolean() || !camera["invert_vertical"].to_boolean())
        return false;
    const Dictionary* presented = presentation.to_dictionary();
    if (presented && presented->has("chat_draft") && !presentation["chat_draft"].to_text()) return false;
    return is_boolean_if_present(accessibility, "use_readable_interface_font") &&
           std::ranges::all_of(
               std::array{"chat_collapsed", "chat_dock_right", "chat_mobile_mode", "paint_dock_right"},
               [&](const char* key) { return is_boolean_if_present(presentation, key); });
}

int pixel_size(const Value& value, int otherwise, int least, int most) {
    return int(std::clamp<int64_t>(value.to_whole_number().value_or(otherwise), least, most));
}

PlayerSettings read(const Value& accessibility, const Value& camera, const Value& presentation) {
    using Settings = PlayerSettings;
    constexpr double MISSING = -1; // which no setting allows
    Settings read;
    read.auto_click_enabled = *accessibility["auto_click_enabled"].to_boolean();
    read.auto_click_interval = accessibility["auto_click_interval"].to_number().value_or(MISSING);
    read.mouse_camera_sensitivity = camera["mouse_sensitivity"].to_number().value_or(MISSING);
    read.controller_camera_sensitivity = camera["controller_sensitivity"].to_number().value_or(MISSING);
    read.invert_camera_y = *camera["invert_vertical"].to_boolean();
    read.chat_draft =
        Text::first(presentation["chat_draft"].text_or(""), Settings::MAX_CHAT_DRAFT_CHARACTERS);
    read.chat_collapsed = presentation["chat_collapsed"].to_boolean().value_or(read.chat_collapsed);
    read.chat_dock_right = presentation["chat_dock_right"].to_boolean().value_or(read.chat_dock_right);
    read.chat_mobile_mode = presentation["chat_mobile_mode"].to_boolean().value_or(read.chat_mobile_mode);
    read.paint_dock_right = presentation["paint_dock_right"].to_boolean().value_or(read.paint_dock_right);
    read.world_pixel_size = pixel_size(presentation["world_pixel_size"], Settings::DEFAULT_WORLD_PIXEL_SIZE,
                                       Settings::MIN_WORLD_PIXEL_SIZE, Settings::MAX_WORLD_PIXEL_SIZE);
    read.ui_pixel_size = pixel_size(presentation["ui_pixel_size"], Settings::DEFAULT_UI_PIXEL_SIZE,
                                    Settings::MIN_UI_PIXEL_SIZE, Settings::MAX_UI_PIXEL_SIZE);
    return read;
}

Value write(const PlayerSettings& settings) {
    Dictionary presentation{
        {"world_pixel_size", settings.world_pixel_size}, {"ui_pixel_size", settings.ui_pixel_size},
        {"chat_collapsed", settings.chat_collapsed},     {"chat_dock_right", settings.chat_dock_right},
        {"chat_mobile_mode", settings.chat_mobile_mode}, {"paint_dock_right", settings.paint_dock_right}};
    if (!settings.chat_draft.empty()) presentation.set("chat_draft", settings.chat_draft);
    return Dictionary{
        {"settings_version", SETTINGS_VERSION},
        {"accessibility", Dictionary{{"auto_click_enabled", settings.auto_click_enabled},
                                     {"auto_click_interval", settings.auto_click_interval},
                                     {"use_readable_interface_font", true}}},
        {"camera", Dictionary{{"mouse_sensitivity", settings.mouse_camera_sensitivity},
                              {"controller_sensitivity", settings.controller_camera_sensitivity},
                              {"invert_vertical", settings.invert_camera_y}}},
        {"presentation", std::move(presentation)}};
}

} // namespace

std::string PlayerSettingsManager::_path() const {
    return (instance().private_folder() / "player_settings.json").string();
}

bool PlayerSettingsManager::load_settings() {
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
    const Value &accessibility = whole["accessibility"], &camera = whole["camera"],
                &presentation = whole["presentation"];
    if (!accessibility.to_dictionary() || !camera.to_dictionary())
        return _fall_back("Player settings structure is invalid.");
    if (!has_valid_types(accessibility, camera, presentation))
        return _fall_back("Player settings values are invalid.");
    const PlayerSettings settings = read(accessibility, camera, presentation);
    if (!settings.is_valid()) return _fall_back("Player settings values are invalid.");
    _current_settings = settings;
    _is_dirty = false;
    settings_changed.emit(_current_settings);
    return true;
}

bool PlayerSettingsManager::_fall_back(const char* warning) {
    if (warning) instance().log().warning(warning);
    _current_settings = PlayerSettings();
    _is_dirty = false;
    settings_changed.emit(_current_settings);
    return false;
}

bool PlayerSettingsManager::apply_settings(PlayerSettings settings) {
    if (!settings.is_valid()) return false;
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
    settings.world_pixel_size =
        std::clamp(world_pixel_size, Settings::MIN_WORLD_PIXEL_SIZE, Settings::MAX_WORLD_PIXEL_SIZE);
    settings.ui_pixel_size =
        std::clamp(ui_pixel_size, Settings::MIN_UI_PIXEL_SIZE, Settings::MAX_UI_PIXEL_SIZE);
    return apply_settings(std::move(settings));
}

void PlayerSettingsManager::update_chat_preferences(const std::string& draft, bool collapsed) {
    const std::string kept = Text::first(draft, PlayerSettings::MAX_CHAT_DRAFT_CHARACTERS);
    if (kept == _current_settings.chat_draft && collapsed == _current_settings.chat_collapsed) return;
    _current_settings.chat_draft = kept;
    _current_settings.chat_collapsed = collapsed;
    _is_dirty = true;
}

bool PlayerSettingsManager::save_now() {
    if (!_current_settings.is_valid()) return false;
    if (!instance().files().replace(_path(), Json::write(write(_current_settings)))) return false;
    _is_dirty = false;
    return true;
}
