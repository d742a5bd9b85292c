#pragma once

#include <future>
#include <thread>

#include "engine/crypto/SigningKey.h"

// Makes a key on a thread of its own, beginning now. Nobody waits until the key is needed.
class KeyMaker {
public:
    explicit KeyMaker(int bits) {
        std::promise<std::optional<PrivateKey>> made;
        _key = made.get_future();
        _thread = std::jthread([bits, made = std::move(made)](std::stop_token stop) mutable {
            made.set_value(PrivateKey::make(bits, stop));
        });
    }

    // Once; waits when the key isn't ready yet. Nothing when it could not be made.
    std::optional<PrivateKey> take() { return _key.get(); }

private:
    std::future<std::optional<PrivateKey>> _key;
    std::jthread _thread; // gives up when nobody wants the key any more
};
