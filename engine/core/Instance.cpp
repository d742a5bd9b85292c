/*
 * Runs one game from its making to its end. step() takes the whole frame through in a fixed order,
 * and the nodes that want a call are found through cached lists, one for each kind of call.
 * Whatever changes the tree or a node's wishes only marks lists as stale, and _find() gathers them
 * again at their next use. Since a callback may free, move or switch off other nodes, the loops
 * check a node again right before calling it. Deferred functions and freed nodes wait in queues
 * until ticks, the frame step and animations are through.
 */
#include "engine/core/Instance.h"

#include <cstdlib>

#include "engine/core/EngineClasses.h"
#include "engine/core/Fields.h"
#include "engine/core/Platform.h"
#include "engine/core/Scene.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"
#include "engine/input/Controllers.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/network/Network.h"
#include "engine/physics/Physics.h"

// The seed is read from _options because options has been moved from by then. That works only
// while _options is declared before _random.
Instance::Instance(Platform& platform, Options options)
    : _platform(platform), _options(std::move(options)),
      _random(_options.seed ? _options.seed : secure_random_seed()), _input(std::make_unique<Input>(*this)),
      _network(std::make_unique<Network>()), _physics(std::make_unique<Physics>(*this)),
      _stage(std::make_unique<Stage>(*this)), _classes(std::make_unique<ClassRegistry>()),
      _root(std::make_unique<Node>()) {
    _log.set_printed(_options.prints_log);
    add_engine_classes(*_classes);
    // A window that turns out invalid is dropped again, and the game goes on as if none had been
    // asked for. Input listens to controllers only when there is a window, and the destructor
    // undoes it under the same condition.
    if (_options.window) {
        _window = std::make_unique<Window>(*this, *_options.window);
        if (!_window->is_valid())
            _window.reset();
        else
            _platform.controllers().add_listener(*_input);
    }
    _interface = std::make_unique<Interface>(*this);
    _root->set_name("root");
    _root->set_scene_root(true);
    // Entering comes after every service exists, since it hands this instance to the nodes. It
    // must also precede _become_ready(), which does nothing for a node without an instance.
    _root->_enter(*this);
    _root->_become_ready();
}

Instance::~Instance() {
    ending.emit();
    // Everybody hears of the end before anybody is destroyed.
    _root->_leave();
    // Destroyed by hand, so that the nodes go while input, window and the other members still
    // exist.
    _root.reset();
    if (_window) _platform.controllers().remove_listener(*_input);
}

Content& Instance::content() { return _platform.content(); }

std::optional<std::string> Instance::environment(const std::string& name) const {
    // An entry here hides the system's variable even when its text is empty.
    if (const auto own = _options.environment.find(name); own != _options.environment.end())
        return own->second;
    const char* value = std::getenv(name.c_str());
    return value ? std::optional<std::string>(value) : std::nullopt;
}

std::unique_ptr<Node> Instance::make_scene(std::string_view path) {
    const std::shared_ptr<const Scene> scene = content().get<Scene>(path);
    if (scene) return scene->make(*this);
    _log.error("There is no scene %s", path);
    return std::make_unique<Node>();
}

void Instance::step(double seconds) {
    _clock.advance(seconds);
    _input->deliver();
    _network->receive();
    _run_ticks(seconds);
    _run_frame(seconds);
    _run_animations(seconds);
    // Before the freeing, so that nodes freed by deferred functions go in this same step.
    _run_deferred();
    _free_nodes();
    _interface->layout();
    if (_window) _window->draw();
}

template <class Wants>
const std::vector<Ref<Node>>& Instance::_find(Workers& workers, Wants wants) {
    // The mark is cleared before the walk. Marking a list as stale leaves its nodes alone, so a
    // loop already running over them goes on undisturbed.
    if (std::exchange(workers.is_stale, false)) {
        workers.nodes.clear();
        _root->for_each<Node>([&](Node& node) {
            if (wants(node)) workers.nodes.emplace_back(&node);
        });
    }
    return workers.nodes;
}

void Instance::_tree_changed() {
    for (Workers* workers : {&_tick_workers, &_frame_workers, &_first_input, &_unused_input})
        workers->is_stale = true;
}

void Instance::_offer_first(InputEvent& event) {
    _offer(event, _first_input, &Node::_first_input, &Node::on_first_input);
}

void Instance::_offer_unused(InputEvent& event) {
    _offer(event, _unused_input, &Node::_unused_input, &Node::on_unused_input);
}

void Instance::_offer(InputEvent& event, Workers& workers, std::optional<int> Node::*priority,
                      void (Node::*take)(InputEvent&)) {
    const auto wants = [&](const Ref<Node>& node) {
        return node && node->_instance && node.get()->*priority;
    };
    // The highest priority first; among equals the deepest and last drawn.
    std::vector<Ref<Node>> nodes =
        _find(workers, [&](const Node& node) { return (node.*priority).has_value(); });
    // The sort reads the priority through the Ref, so entries without a node or a priority must be
    // gone first.
    std::erase_if(nodes, [&](const Ref<Node>& node) { return !wants(node); });
    // With A, B and C in tree order and priorities 0, 5 and 0, reversing gives C, B, A, and the
    // stable sort then gives B, C, A. The work is done on a copy, so the cached list keeps the
    // order of the tree.
    std::ranges::reverse(nodes);
    std::ranges::stable_sort(nodes, std::greater(),
                             [&](const Ref<Node>& node) { return *(node.get()->*priority); });
    for (const Ref<Node>& node : nodes) {
        if (event.handled) return;
        if (wants(node) && !node->_is_freed) (node.get()->*take)(event);
    }
}

void Instance::_run_ticks(double seconds) {
    // A hair more than nothing, so that sixty steps of a sixtieth are sixty ticks.
    constexpr double NEARLY = 1e-9;
    _tick_time += seconds;
    // With 0.04 seconds gathered, two ticks run and about 0.0067 seconds stay for the next step,
    // which makes a fraction of 0.4. NEARLY can leave the rest slightly below zero, hence the
    // clamp at the end.
    while (_tick_time + NEARLY >= TICK_SECONDS) {
        _tick_time -= TICK_SECONDS;
        ++_tick_count;
        _is_ticking = true;
        for (const Ref<Node>& node :
             _find(_tick_workers, [](const Node& node) { return node._tick_enabled; }))
            if (node && node->_instance && node->_tick_enabled && !node->_is_freed)
                node->on_tick(TICK_SECONDS);
        _is_ticking = false;
        _input->end_tick();
    }
    _tick_fraction = float(std::clamp(_tick_time / TICK_SECONDS, 0.0, 1.0));
}

void Instance::_run_frame(double seconds) {
    for (const Ref<Node>& node : _find(_frame_workers, [](const Node& node) { return node._frame_enabled; }))
        if (node && node->_instance && node->_frame_enabled && !node->_is_freed) node->on_frame(seconds);
}

void Instance::_run_animations(double seconds) {
    // One that begins meanwhile takes its first step in the next frame.
    for (size_t i = 0, count = _animations.size(); i < count; ++i) {
        // A copy of the pointer, because a step may add animations and so move the vector's
        // contents.
        const std::shared_ptr<Animation::State> animation = _animations[i];
        animation->step(seconds);
    }
    std::erase_if(_animations, [](const auto& animation) { return animation->is_over(); });
}

void Instance::_run_deferred() {
    constexpr int MOST_ROUNDS = 100; // two that defer each other for ever must not stop the game
    // A round takes the whole queue out first, so functions may defer more while it runs; those
    // wait for the next round. What is left after the last round stays queued for the next step. A
    // function whose owner was freed meanwhile is skipped, as free() ends its listening.
    for (int round = 0; round < MOST_ROUNDS && !_deferred.empty(); ++round)
        for (const auto& [life, function] : std::exchange(_deferred, {}))
            if (life->listening) function();
}

void Instance::_free_nodes() {
    // Dropping what take() returns destroys the node with all below it. Callbacks on the way may
    // free further nodes, hence the outer loop. The root has no parent and so stays.
    while (!_freed.empty())
        for (const Ref<Node>& node : std::exchange(_freed, {}))
            if (node && node->_is_freed && node->_parent) node->_parent->take(*node);
}
