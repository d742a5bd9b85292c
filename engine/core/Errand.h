#pragma once

#include <future>

#include "engine/core/Instance.h"

// Work that has to wait, such as for a disk, done on a second thread while the game goes on. It has copies of
// all that it needs and touches nothing of the game. What it brings back is taken there, in one of the next
// frames. One errand at a time.
template <class Result>
class Errand {
public:
    // The node must outlive it. A game without a window does the work at once: nobody sees it stand still.
    // So does one for which the system has no thread to spare.
    void start(Node& node, const std::function<Result()>& work, std::function<void(const Result&)> take) {
        finish();
        const bool is_seen = node.instance().window();
        _take = std::move(take);
        _result =
            std::async(is_seen ? std::launch::async | std::launch::deferred : std::launch::deferred, work);
        _look(node);
    }

    // Until what it brings is taken.
    bool is_under_way() const { return _result.valid(); }
    // Waits for the one under way, if any, and takes what it brings.
    void finish() {
        if (_result.valid()) std::exchange(_take, nullptr)(_result.get());
    }

private:
    void _look(Node& node) {
        if (!is_under_way() || _result.wait_for(std::chrono::seconds(0)) != std::future_status::timeout)
            return finish();
        _next_look.stop();
        _next_look = node.after(0, [this, &node] { _look(node); });
    }

    std::future<Result> _result;
    std::function<void(const Result&)> _take;
    Animation _next_look;
};
