#pragma once

#include "game/player/CharacterCustomizationCatalog.h"
#include "game/save/PortableStore.h"

// What the player of this machine looks like, from one game to the next.
class PlayerAppearanceStore : public PortableStore {
public:
    static constexpr int FORMAT_VERSION = 1;

    // True when a usable look is in place: that of the file, or the default one when there is no file.
    bool load_preferences();
    bool is_loaded() const { return _is_loaded; }

    const Dictionary& get_snapshot() const { return _snapshot; }
    // When it can't be saved, the old look stays. False when that is clear already.
    bool save_snapshot(const Value& snapshot, Told finished = {});

protected:
    void on_enter() override;

private:
    bool _load_backup();
    Value content() const override;

    std::shared_ptr<const CharacterCustomizationCatalog> _catalog;
    Dictionary _snapshot;
    bool _is_loaded = false;
};
