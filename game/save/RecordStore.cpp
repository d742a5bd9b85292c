/*
 * Holds records in memory under their keys and turns them into the JSON list of the store's file
 * and back. The first records() call reads the file; later ones return the same dictionary, and
 * content() supplies it to each save.
 */
#include "game/save/RecordStore.h"

#include "engine/core/Instance.h"

bool RecordStore::load() {
    records();
    return !is_file_refused();
}

Dictionary& RecordStore::records() {
    const std::optional<Dictionary> file = load_once();
    if (!file) return _records;
    const List* list = (*file)["records"].to_list();
    if (!list && !may_lack_records()) {
        refuse_file(UNREADABLE);
        return _records;
    }
    if (list)
        for (const Value& record : *list) {
            // Entries that are no dictionary or have no key are skipped, so the next save drops
            // them from the file.
            const std::string key = record.to_dictionary() ? key_of(record) : std::string();
            if (key.empty()) continue;
            Dictionary whole = *record.to_dictionary();
            complete(whole);
            _records.set(key, std::move(whole));
        }
    accept_file();
    return _records;
}

// This doesn't load: records() must have run before a save, or the list is empty.
Value RecordStore::content() const {
    List list;
    for (const Value::Entry& record : _records) list.push_back(record.value);
    return Dictionary{{"format_version", 1}, {"records", std::move(list)}};
}

int64_t RecordStore::now_unix() const { return instance().clock().unix_seconds(); }

std::vector<Dictionary> sorted_by_name(std::vector<Dictionary> records) {
    const auto name = [](const Dictionary& record) { return record["last_known_display_name"].text_or(""); };
    std::ranges::stable_sort(records, &Text::natural_less, name);
    return records;
}
