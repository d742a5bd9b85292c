/*
 * Keeps the saved and the recent servers in two lists that share one file. The first use through
 * _loaded() reads that file, or its backup, and each item has to pass _validated() before it
 * enters a list. Changes are made in memory and then saved, and _tell() emits data_changed only
 * after a successful save. Edits of a list by the player also hand over a copy of it from before
 * the change, in case saving fails.
 */
#include "game/network/session/SavedServerStore.h"

#include "engine/core/Instance.h"
#include "engine/crypto/Crypto.h"

namespace {

using Kind = SavedServerEntry::Kind;

constexpr size_t MOST_CODE_LENGTH = 48;

// The pointer leads into the vector itself, so it holds only until entries are added, erased or
// sorted.
template <class Servers>
auto* find_by_id(Servers& entries, const std::string& entry_id) {
    const auto found = std::ranges::find(entries, entry_id, &SavedServerEntry::entry_id);
    return found == entries.end() ? nullptr : &*found;
}

template <class Servers>
auto* find_by_endpoint(Servers& entries, const ConnectionEndpoint& endpoint) {
    const auto found =
        std::ranges::find(entries, endpoint.normalized_display, &SavedServerEntry::normalized_endpoint);
    return found == entries.end() ? nullptr : &*found;
}

// Latest first, with 0 for never at the end. Being stable, it keeps the earlier order among equal
// times, on which get_saved_entries() relies.
void sort_by_success(std::vector<SavedServerEntry>& entries) {
    std::ranges::stable_sort(entries, std::greater(), &SavedServerEntry::last_success_at_unix);
}

bool is_name(const std::string& trimmed) {
    return !trimmed.empty() && Text::length(trimmed) <= SavedServerStore::MAX_DISPLAY_NAME_LENGTH;
}

} // namespace

// ---- Reading

SavedServerStore& SavedServerStore::_loaded() {
    // The flag is set before _load() runs. A listener that asks for entries on hearing a warning
    // therefore doesn't start a second load, and a failed load isn't repeated.
    if (!std::exchange(_has_loaded, true)) _load();
    return *this;
}

void SavedServerStore::_load() {
    if (!is_configured()) return;
    if (repair_file(Files::Backup::KEEP)) _warn("Recovered saved servers after an interrupted write.");
    if (!has_file()) return;
    std::optional<Dictionary> file = read_file();
    // An empty dictionary counts as unreadable too and leads to the backup.
    if (!file || file->empty()) {
        file = read_backup();
        if (!file || file->empty())
            return _warn("Saved servers could not be read. Direct connection is still available.");
        _warn("Recovered saved servers from the local backup.");
    }
    const Dictionary& whole = *file;
    if (whole["format_version"].to_number() != 1) {
        // The lists are still empty here. Without the block, the next save would put them in place
        // of a file that this code can't read.
        set_write_blocked(true);
        return _warn("Saved servers use a newer format. Direct connection is still available.");
    }
    // The older key is used only when the newer one is absent. content() writes the newer one, so
    // the next save moves the data over.
    const bool has_old_name = whole["saved_entries"].is_null();
    _load_list(whole[has_old_name ? "entries" : "saved_entries"], Kind::SAVED, MAX_SAVED_ENTRIES, _saved);
    _load_list(whole["recent_entries"], Kind::RECENT, MAX_RECENT_ENTRIES, _recent);
    accept_file(); // also when only the backup could be read: the damaged file may go
}

void SavedServerStore::_load_list(const Value& stored, Kind kind, size_t most, Servers& entries) {
    if (stored.is_null()) return;
    if (!stored.to_list()) return _warn("Some saved-server data was unavailable.");
    // The first entry for an address wins, and later ones are dropped without a warning. So is
    // whatever follows once the list is full.
    for (const Value& item : *stored.to_list()) {
        if (entries.size() >= most) return;
        std::optional<SavedServerEntry> entry = _validated(item, kind);
        if (!entry)
            _warn("Some malformed server entries were skipped.");
        else if (!find_by_endpoint(entries, entry->get_endpoint()))
            entries.push_back(std::move(*entry));
    }
}

std::optional<SavedServerEntry> SavedServerStore::_validated(const Value& stored, Kind kind) const {
    const std::string* id = stored["entry_id"].to_text();
    if (!id || id->empty() || !stored["host"].to_text()) return std::nullopt;
    SavedServerEntry address;
    // This first reading serves only to check the address. With 0 in place of the default, a
    // missing port doesn't quietly become DEFAULT_PORT.
    address.port = 0;
    address.read(stored);
    const ConnectionEndpoint endpoint = address.get_endpoint();
    if (!endpoint.is_valid()) return std::nullopt;
    if (kind == Kind::SAVED && !is_name(Text::trim(stored["display_name"].text_or("")))) return std::nullopt;
    // A fresh entry supplies what the stored one lacks. Reading over it brings back the stored
    // address fields as well, so the checked endpoint has to be set again last, or duplicates
    // might not be recognized.
    SavedServerEntry entry = _fresh(endpoint, kind);
    entry.read(stored);
    entry.set_endpoint(endpoint);
    return entry;
}

void SavedServerStore::_warn(const char* message) {
    // Only the first message is kept and logged. Later calls emit that first one again, whatever
    // they were given.
    if (_warning.empty()) instance().log().warning("%s", _warning = message);
    recovery_warning_changed.emit(_warning);
}

// ---- Asking

std::vector<SavedServerEntry> SavedServerStore::get_saved_entries() {
    Servers entries = _loaded()._saved;
    // Sorted by the least important key first, as each stable sort keeps the order before it among
    // equals. A favourite never joined (0) thus stands above another server with a success at 500;
    // among equals the name decides, then the id.
    std::ranges::sort(entries, {}, &SavedServerEntry::entry_id);
    std::ranges::stable_sort(entries, &Text::natural_less, &SavedServerEntry::display_name);
    sort_by_success(entries);
    std::ranges::stable_sort(entries, std::greater(), &SavedServerEntry::favorite);
    return entries;
}

std::vector<SavedServerEntry> SavedServerStore::get_recent_entries() {
    Servers entries = _loaded()._recent;
    sort_by_success(entries);
    return entries;
}

std::optional<SavedServerEntry> SavedServerStore::find_saved_by_endpoint(const ConnectionEndpoint& endpoint) {
    const SavedServerEntry* found =
        endpoint.is_valid() ? find_by_endpoint(_loaded()._saved, endpoint) : nullptr;
    return found ? std::optional(*found) : std::nullopt;
}

// ---- Changing

std::optional<SavedServerEntry> SavedServerStore::save_or_update_entry(const std::string& display_name,
                                                                       const ConnectionEndpoint& endpoint,
                                                                       const std::string& entry_id) {
    const std::string name = Text::trim(display_name);
    if (!endpoint.is_valid() || !is_name(name)) return std::nullopt;
    // The & belongs to the first name alone: saved is the list itself, before is a copy of it.
    Servers &saved = _loaded()._saved, before = saved;
    // An id that isn't found is treated like none: a new entry is made, with an id of its own.
    SavedServerEntry* target = entry_id.empty() ? nullptr : find_by_id(saved, entry_id);
    // An entry may keep its own address but not take that of another, which keeps each address
    // unique in the list.
    for (const SavedServerEntry& other : saved)
        if (&other != target && other.normalized_endpoint == endpoint.normalized_display) return std::nullopt;
    if (!target) {
        if (saved.size() >= MAX_SAVED_ENTRIES) return std::nullopt;
        target = &saved.emplace_back(_fresh(endpoint, Kind::SAVED));
    }
    target->display_name = name;
    target->set_endpoint(endpoint);
    target->updated_at_unix = _now();
    // Copied before saving, since putting the old list back could leave target pointing to
    // nothing.
    const SavedServerEntry result = *target;
    return _tell(save_or_restore(saved, std::move(before))) ? std::optional(result) : std::nullopt;
}

bool SavedServerStore::_remove(Servers& entries, const std::string& entry_id) {
    const SavedServerEntry* entry = find_by_id(entries, entry_id);
    if (!entry) return false;
    Servers before = entries;
    // The distance from the first element is the index: for data() + 2 the third entry goes.
    entries.erase(entries.begin() + (entry - entries.data()));
    return _tell(save_or_restore(entries, std::move(before)));
}

bool SavedServerStore::set_favorite(const std::string& entry_id, bool favorite) {
    SavedServerEntry* entry = find_by_id(_loaded()._saved, entry_id);
    if (!entry) return false;
    // The copy has to come before the assignments, or it would already hold the new values.
    Servers before = _saved;
    entry->favorite = favorite;
    entry->updated_at_unix = _now();
    return _tell(save_or_restore(_saved, std::move(before)));
}

bool SavedServerStore::record_successful_connection(const ConnectionEndpoint& endpoint,
                                                    int64_t observed_max_players,
                                                    const std::string& server_name, int64_t protocol_version,
                                                    int64_t player_count) {
    if (!endpoint.is_valid()) return false;
    Servers& recent = _loaded()._recent;
    SavedServerEntry* latest = find_by_endpoint(recent, endpoint);
    // Put in front, so that the stable sort below leaves it ahead of entries with a success in the
    // same second.
    if (!latest) latest = &*recent.insert(recent.begin(), _fresh(endpoint, Kind::RECENT));
    // A host may call itself anything; the file must not grow by it.
    const std::string name = Text::first(server_name, MAX_DISPLAY_NAME_LENGTH);
    latest->display_name = name.empty() ? endpoint.normalized_display : name;
    // A saved entry for the same address gets the result too, but its display_name stays, being
    // the player's own choice.
    for (SavedServerEntry* entry : {latest, find_by_endpoint(_saved, endpoint)}) {
        if (!entry) continue;
        entry->last_success_at_unix = entry->updated_at_unix = _now();
        entry->last_result_code = "SUCCESS";
        entry->last_observed_server_name = name;
        entry->last_observed_protocol_version = std::max<int64_t>(0, protocol_version);
        entry->last_observed_player_count = std::max<int64_t>(0, player_count);
        entry->last_observed_max_players = std::max<int64_t>(0, observed_max_players);
    }
    // Sorting before cutting makes the oldest successes fall off. From here on latest may point to
    // a different entry.
    sort_by_success(recent);
    if (recent.size() > MAX_RECENT_ENTRIES) recent.resize(MAX_RECENT_ENTRIES);
    return _tell(save({}));
}

const char* SavedServerStore::connection_result_code(ConnectionFailure::Cause cause) {
    switch (cause) {
    case ConnectionFailure::PROTOCOL_MISMATCH:
        return "PROTOCOL_MISMATCH";
    case ConnectionFailure::SERVER_FULL:
        return "SERVER_FULL";
    case ConnectionFailure::CANCELLED:
        return "CANCELLED";
    case ConnectionFailure::TIMEOUT:
        return "TIMEOUT";
    default:
        return "UNAVAILABLE";
    }
}

bool SavedServerStore::record_connection_failure(const ConnectionEndpoint& endpoint,
                                                 const std::string& result_code) {
    if (!endpoint.is_valid()) return false;
    SavedServerEntry* entry = find_by_endpoint(_loaded()._saved, endpoint);
    // Failures are noted only for saved servers. For another address there is nothing to write,
    // which counts as success and emits nothing.
    if (!entry) return true;
    entry->last_result_code = Text::first(result_code, MOST_CODE_LENGTH);
    entry->updated_at_unix = _now();
    return _tell(save({}));
}

SavedServerEntry SavedServerStore::_fresh(const ConnectionEndpoint& endpoint, Kind kind) const {
    SavedServerEntry entry;
    entry.kind = kind;
    entry.entry_id = Crypto::random_id();
    entry.display_name = endpoint.host;
    entry.set_endpoint(endpoint);
    entry.created_at_unix = entry.updated_at_unix = _now();
    return entry;
}

int64_t SavedServerStore::_now() const { return instance().clock().unix_seconds(); }

bool SavedServerStore::_tell(bool is_saved) {
    if (is_saved) data_changed.emit();
    return is_saved;
}

Value SavedServerStore::content() const {
    // _load() accepts just this format_version, so the two have to change together.
    return Dictionary{
        {"format_version", 1}, {"saved_entries", to_value(_saved)}, {"recent_entries", to_value(_recent)}};
}
