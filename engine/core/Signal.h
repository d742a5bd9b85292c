#pragma once

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Ref.h"

// One listener of one signal. Copies speak of the same connection; losing them does not end it.
class Connection {
public:
    struct Slot {
        bool connected = true;
    };

    Connection() = default;
    explicit Connection(const std::shared_ptr<Slot>& slot) : _slot(slot) {}

    void disconnect() {
        if (const auto slot = _slot.lock()) slot->connected = false;
    }
    bool is_connected() const {
        const auto slot = _slot.lock();
        return slot && slot->connected;
    }

private:
    std::weak_ptr<Slot> _slot;
};

// Tells its listeners at once, in the order in which they connected.
// A listener may connect, disconnect, emit or free anything inside the call: who connects meanwhile hears the
// next one, who disconnects or is freed hears no more. A connection ends with either side.
template <class... Arguments>
class Signal {
public:
    using Function = std::function<void(Arguments...)>;

    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    // Connecting the same method of the same listener again changes nothing.
    // A method may also take none of the arguments.
    template <class Listener, class Class, class... Parameters>
    Connection connect(Listener* listener, void (Class::*method)(Parameters...)) {
        MethodKey key{};
        static_assert(sizeof method <= sizeof key);
        std::memcpy(key.data(), &method, sizeof method);
        if (const Slot* slot = _find(listener->life().get(), key)) return _connection_of(slot);
        Connection connection = connect(listener, Function([listener, method](Arguments... arguments) {
                                            if constexpr (sizeof...(Parameters) == 0)
                                                (listener->*method)();
                                            else
                                                (listener->*method)(arguments...);
                                        }));
        _state->slots.back()->method = key;
        return connection;
    }

    // Lasts as long as the listener.
    Connection connect(const Tracked* listener, Function function) {
        return _add(listener->life(), std::move(function));
    }
    // Lasts until it is disconnected.
    Connection connect(Function function) { return _add(nullptr, std::move(function)); }

    // Ends all connections of a listener.
    void disconnect(const Tracked* listener) {
        if (!_state) return;
        for (const auto& slot : _state->slots)
            if (slot->listener == listener->life()) slot->connected = false;
    }

    void emit(Arguments... arguments) const {
        if (!_state) return;
        const std::shared_ptr<State> state = _state; // a listener may destroy this signal
        ++state->emitting;
        const size_t count = state->slots.size();
        for (size_t i = 0; i < count; ++i) {
            const std::shared_ptr<Slot> slot = state->slots[i];
            if (!slot->hears()) continue;
            slot->function(arguments...);
        }
        if (--state->emitting == 0) state->forget_gone();
    }

    size_t listener_count() const {
        return _state ? std::ranges::count_if(_state->slots, [](const auto& slot) { return slot->hears(); })
                      : 0;
    }

private:
    using MethodKey = std::array<char, 2 * sizeof(void*)>;

    struct Slot : Connection::Slot {
        std::shared_ptr<Tracked::Life> listener;
        Function function;
        MethodKey method{};

        bool is_orphan() const { return listener && !listener->alive; }
        bool hears() const { return connected && (!listener || listener->listening); }
    };
    struct State {
        std::vector<std::shared_ptr<Slot>> slots;
        int emitting = 0;

        void forget_gone() {
            std::erase_if(slots, [](const auto& slot) { return !slot->connected || slot->is_orphan(); });
        }
    };

    Connection _add(std::shared_ptr<Tracked::Life> listener, Function function) {
        if (!_state) _state = std::make_shared<State>();
        // Else one that is seldom emitted would keep all who ever listened.
        if (_state->emitting == 0 && _state->slots.size() == _state->slots.capacity()) _state->forget_gone();
        auto slot = std::make_shared<Slot>();
        slot->listener = std::move(listener);
        slot->function = std::move(function);
        _state->slots.push_back(slot);
        return Connection(slot);
    }

    const Slot* _find(const Tracked::Life* listener, const MethodKey& method) const {
        if (!_state) return nullptr;
        for (const auto& slot : _state->slots)
            if (slot->connected && slot->listener.get() == listener && slot->method == method)
                return slot.get();
        return nullptr;
    }

    Connection _connection_of(const Slot* slot) const {
        for (const auto& other : _state->slots)
            if (other.get() == slot) return Connection(other);
        return {};
    }

    std::shared_ptr<State> _state;
};
