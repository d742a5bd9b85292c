#pragma once

#include "game/network/session/ConnectionFailure.h"
#include "game/network/session/SavedServerEntry.h"
#include "game/save/PortableStore.h"

// The servers that the player has saved, and those that he joined lately. However damaged its file is,
// joining by address always works.
class SavedServerStore : public PortableStore {
public:
    static constexpr size_t MAX_SAVED_ENTRIES = 100, MAX_RECENT_ENTRIES = 20, MAX_DISPLAY_NAME_LENGTH = 80;

    Signal<> data_changed;
    Signal<const std::string&> recovery_warning_changed;

    // Favourites first, then the latest joined.
    std::vector<SavedServerEntry> get_saved_entries();
    std::vector<SavedServerEntry> get_recent_entries();
    std::optional<SavedServerEntry> find_saved_by_endpoint(const ConnectionEndpoint& endpoint);

    // Nothing when it can't be saved: a bad name or address, an address that is there already, or too many.
    std::optional<SavedServerEntry> save_or_update_entry(const std::string& display_name,
                                                         const ConnectionEndpoint& endpoint,
                                                         const std::string& entry_id = {});
    bool remove_saved_entry(const std::string& entry_id) { return _remove(_loaded()._saved, entry_id); }
    bool remove_recent_entry(const std::string& entry_id) { return _remove(_loaded()._recent, entry_id); }
    bool set_favorite(const std::string& entry_id, bool favorite);

    bool record_successful_connection(const ConnectionEndpoint& endpoint, int64_t observed_max_players,
                                      const std::string& server_name = {}, int64_t protocol_version = 0,
                                      int64_t player_count = 0);
    // What of a failure is recorded.
    static const char* connection_result_code(ConnectionFailure::Cause cause);
    bool record_connection_failure(const ConnectionEndpoint& endpoint, const std::string& result_code);

    // The first thing that went wrong while reading; empty when nothing did.
    std::string get_recovery_warning() { return _loaded()._warning; }

private:
    using Servers = std::vector<SavedServerEntry>;

    SavedServerStore& _loaded();
    void _load();
    void _load_list(const Value& stored, SavedServerEntry::Kind kind, size_t most, Servers& entries);
    std::optional<SavedServerEntry> _validated(const Value& stored, SavedServerEntry::Kind kind) const;
    void _warn(const char* message);
    SavedServerEntry _fresh(const ConnectionEndpoint& endpoint, SavedServerEntry::Kind kind) const;
    bool _remove(Servers& entries, const std::string& entry_id);
    bool _tell(bool is_saved);
    int64_t _now() const;
    Value content() const override;

    Servers _saved, _recent;
    std::string _warning;
    bool _has_loaded = false;
};
