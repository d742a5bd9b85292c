#pragma once

#include <deque>

#include "engine/core/Random.h"
#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"

// What somebody picks up among honest games, and then tells others: real ids and real records, in messages
// that nobody meant. It needs no list of calls.
class Gossip {
public:
    explicit Gossip(Random& random) : _random(random) {}

    void overhear(Call call, const Value& word) {
        _remember(_said[call], word);
        _learn(word);
    }
    // What is always so in the game that is to believe it.
    void insist(const std::string& key, std::deque<Value> values) { _facts[key] = std::move(values); }

    // The same, but for one thing that was said elsewhere.
    List mix_up(List words) {
        Dictionary* record = words.empty() ? nullptr : words[0].to_dictionary();
        if (!record || record->size() == 0) return words;
        const std::string key = (record->begin() + _random.integer(0, int64_t(record->size()) - 1))->key;
        record->set(key, _pick(_known[key]));
        return words;
    }
    List words_for(Call call, const RemoteCallBase& answers) {
        List words = answers.blank();
        for (Value& word : words) word = _fill(word);
        const auto& said = _said[call];
        if (!said.empty() && !words.empty() && _random.integer(0, 1)) words[0] = _retell(_pick(said));
        return words;
    }

private:
    void _remember(std::deque<Value>& known, const Value& value) {
        constexpr size_t MOST = 4;
        known.push_back(value);
        if (known.size() > MOST) known.pop_front();
    }
    void _learn(const Value& value) {
        if (const List* list = value.to_list())
            for (const Value& item : *list) _learn(item);
        const Dictionary* record = value.to_dictionary();
        if (!record) return;
        _remember(_records, value);
        for (const Value::Entry& entry : *record) {
            _remember(_known[entry.key], entry.value);
            if (entry.key.ends_with("_id")) _remember(_ids, entry.value);
            _learn(entry.value);
        }
    }
    const Value& _pick(const std::deque<Value>& from) {
        static const Value NOTHING;
        return from.empty() ? NOTHING : from[size_t(_random.integer(0, std::ssize(from) - 1))];
    }
    Value _retell(Value value) {
        if (List* list = value.to_list())
            for (Value& item : *list) item = _retell(item);
        if (const Dictionary* record = value.to_dictionary()) {
            Dictionary told;
            for (const Value::Entry& entry : *record) {
                const auto fact = _facts.find(entry.key);
                told.set(entry.key, fact == _facts.end() ? _retell(entry.value) : _pick(fact->second));
            }
            return told;
        }
        return value;
    }
    Value _fill(const Value& blank) {
        if (const Dictionary* record = blank.to_dictionary()) {
            Dictionary filled;
            for (const Value::Entry& entry : *record) {
                const auto known = _known.find(entry.key);
                filled.set(entry.key, known != _known.end() && _random.integer(0, 7) ? _pick(known->second)
                                                                                     : _fill(entry.value));
            }
            return _retell(filled);
        }
        if (blank.to_text()) return _pick(_ids);
        if (blank.to_integer()) return _random.integer(0, 8);
        if (blank.is_null() || blank.to_list()) return _retell(List{_pick(_records), _pick(_records)});
        return blank;
    }

    Random& _random;
    std::map<Call, std::deque<Value>> _said;
    std::map<std::string, std::deque<Value>> _known, _facts; // by key
    std::deque<Value> _records, _ids;
};
