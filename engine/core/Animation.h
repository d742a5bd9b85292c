#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "engine/core/Math.h"

class Tracked;

enum class Curve {
    LINEAR,
    SINE_IN,
    SINE_OUT,
    SINE_IN_OUT,
    QUADRATIC_IN,
    QUADRATIC_OUT,
    QUADRATIC_IN_OUT,
    CUBIC_IN,
    CUBIC_OUT,
    CUBIC_IN_OUT,
    BACK_IN,
    BACK_OUT,
    BACK_IN_OUT, // swings past the end
};

// Where a curve stands after a part of its time, both from 0 to 1.
double ease(Curve curve, double part);

// Changes over time: each after the one before it, or beside it after also().
//
//     _fade = animate()
//                 .change(panel, &Control::opacity, &Control::set_opacity, 1.0f, 0.16, Curve::SINE_OUT)
//                 .also().change(panel, &Control::position, &Control::set_position, Vec2(0, 0), 0.16)
//                 .finished([this] { _open(); });
//
// A change starts from the value that it finds. The end is reported once, when the last change has ended, and
// never inside the call that started them. A stopped animation leaves its values and never reports.
// Copies speak of the same animation; losing them does not stop it.
class Animation {
public:
    struct Track {
        double seconds;
        Curve curve;
        std::function<void()> begin;
        std::function<void(double)> progress; // eased, from 0 to 1
        std::shared_ptr<void> life;
    };
    struct State;

    Animation() = default;
    explicit Animation(std::shared_ptr<State> state) : _state(std::move(state)) {}

    template <class Object, class Getter, class Setter, class T>
    Animation& change(Object& object, Getter get, Setter set, T target, double seconds,
                      Curve curve = Curve::LINEAR);

    // Calls with the eased progress every frame, and last with exactly 1.
    Animation& progress(double seconds, std::function<void(double)> function, Curve curve = Curve::LINEAR);
    Animation& wait(double seconds);
    Animation& call(std::function<void()> function);
    // What is named next runs beside the change before it.
    Animation& also();
    Animation& finished(std::function<void()> function);

    void stop();
    bool is_running() const;

private:
    Animation& _add(Track track);

    std::shared_ptr<State> _state;
};

struct Animation::State {
    struct Group {
        std::vector<Track> tracks;
        std::vector<double> left;
        bool has_begun = false;
    };
    std::deque<Group> groups; // keeps its place when a callback adds more
    size_t current = 0;
    bool beside = false, stopped = false;
    std::function<void()> finished;
    std::shared_ptr<void> owner; // the life of the node that made it

    // True while it goes on.
    bool step(double seconds);
    bool is_over() const;
};

template <class Object, class Getter, class Setter, class T>
Animation& Animation::change(Object& object, Getter get, Setter set, T target, double seconds, Curve curve) {
    auto from = std::make_shared<T>(target);
    return _add({seconds, curve, [&object, get, from] { *from = T(std::invoke(get, object)); },
                 [&object, set, from, target](double part) {
                     std::invoke(set, object, part >= 1 ? target : T(*from + (target - *from) * float(part)));
                 },
                 object.life()});
}
