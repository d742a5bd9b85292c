#pragma once

#include "game/save/PortableStore.h"

// A store of records about others, each under a key, in the order in which they came.
class RecordStore : public PortableStore {
public:
    // Reads the file now, and not when it is first needed. False when there is one that can't be used.
    bool load();

protected:
    // The file is read when they are first asked for.
    Dictionary& records();
    Value content() const override;

    // Empty for what is no record of this store.
    virtual std::string key_of(const Value& record) const = 0;
    // Puts right what an older game left out.
    virtual void complete(Dictionary& /*record*/) const {}
    // Whether a file without a list of records is one of ours all the same.
    virtual bool may_lack_records() const { return true; }

    int64_t now_unix() const;

private:
    Dictionary _records;
};

// Copies of these records, sorted as people sort names.
std::vector<Dictionary> sorted_by_name(std::vector<Dictionary> records);
