#pragma once

#include "engine/core/Errand.h"
#include "game/settings/PlayerSettings.h"

// Keeps the player's settings in a file of this device and tells everybody when they change.
class PlayerSettingsManager : public Node {
public:
    // Reads the file; without a usable one the defaults hold. Always announces what holds now.
    // True when the file was sound or there was none.
    bool load_settings();

    const PlayerSettings& current_settings() const { return _current_settings; }
    // After every load and every applied change.
    Signal<const PlayerSettings&> settings_changed;

    // False when the settings are out of their limits or could not be saved; the old ones then hold.
    bool apply_settings(PlayerSettings settings);
    bool apply_pixelation(int world_pixel_size, int ui_pixel_size);

    // Remembers what the chat looks like, to be saved later.
    void update_chat_preferences(const std::string& draft, bool collapsed);
    // While the game goes on.
    void save_chat_preferences();

    bool save_now();
    // True also when there was nothing to save.
    bool save_if_dirty();

protected:
    void on_leave() override { save_if_dirty(); }

private:
    std::string _path() const;
    bool _fall_back(const char* warning);

    PlayerSettings _current_settings;
    bool _is_dirty = false;
    Errand<bool> _writing;
};
