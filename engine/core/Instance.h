#pragma once

#include <map>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Node.h"
#include "engine/core/Random.h"
#include "engine/system/Files.h"

class ClassRegistry;
class Input;
class Interface;
class Network;
class Physics;
class Platform;
class Stage;
class Window;

// One running game: its tree of nodes and everything that the tree stands on. Several run side by side in one
// process and know nothing of each other.
class Instance {
public:
    static constexpr double TICK_SECONDS = 1.0 / 60;

    struct Options {
        std::vector<std::string> arguments{};             // without the program's name
        std::filesystem::path private_folder{};           // where this game keeps what belongs to this device
        std::map<std::string, std::string> environment{}; // asked before the system's own
        uint64_t seed = 0;                                // 0: another one each time
        bool prints_log = true;
        std::optional<Vec2i> window = {}; // its size; without it the game runs unseen
    };

    Instance(Platform& platform, Options options);
    ~Instance();
    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;

    // Runs one frame that lasts so long: input, messages, ticks, the frame step, animations, deferred calls,
    // freeing, layout and drawing.
    void step(double seconds);
    void quit() { _is_running = false; }
    bool is_running() const { return _is_running; }
    // For whoever must do something while all the others are still there. Then the tree leaves, node by node.
    Signal<> ending;

    Node& root() { return *_root; }
    Platform& platform() { return _platform; }
    Content& content();
    // This game's own copy of what lies below content/: all who ask share it, and it may be changed. None
    // when there is no such thing.
    template <class T>
    std::shared_ptr<T> own(std::string_view path);
    Clock& clock() { return _clock; }
    Random& random() { return _random; }
    Log& log() { return _log; }
    Input& input() { return *_input; }
    Network& network() { return *_network; }
    Physics& physics() { return *_physics; }
    Interface& interface() { return *_interface; }
    // None when the game runs unseen.
    Window* window() { return _window.get(); }
    Files& files() { return _files; }
    Stage& stage() { return *_stage; }

    const std::vector<std::string>& arguments() const { return _options.arguments; }
    const std::filesystem::path& private_folder() const { return _options.private_folder; }
    std::optional<std::string> environment(const std::string& name) const;

    // How far time has gone from the last tick to the next, from 0 to 1: what moves in ticks is drawn there.
    float tick_fraction() const { return _tick_fraction; }
    int64_t tick_count() const { return _tick_count; }
    bool is_ticking() const { return _is_ticking; }

    ClassRegistry& classes() { return *_classes; }
    // Builds a scene from its file below content/, without adding it anywhere. An error is logged with file
    // and line, and what can be built is built.
    std::unique_ptr<Node> make_scene(std::string_view path);
    template <class T>
    std::unique_ptr<T> make_scene(std::string_view path);

private:
    friend class Node;
    friend class Input;

    // Nodes that want the same call, in the order of the tree.
    struct Workers {
        std::vector<Ref<Node>> nodes;
        bool is_stale = true;
    };
    template <class Wants>
    const std::vector<Ref<Node>>& _find(Workers& workers, Wants wants);
    void _offer_first(InputEvent& event);
    void _offer_unused(InputEvent& event);
    void _offer(InputEvent& event, Workers& workers, std::optional<int> Node::*priority,
                void (Node::*take)(InputEvent&));
    void _run_ticks(double seconds);
    void _run_frame(double seconds);
    void _run_animations(double seconds);
    void _run_deferred();
    void _free_nodes();
    void _tree_changed();

    Platform& _platform;
    Options _options;
    Clock _clock;
    Random _random;
    Log _log;
    Files _files;
    std::unique_ptr<Input> _input;
    std::unique_ptr<Network> _network;
    std::unique_ptr<Physics> _physics;
    std::unique_ptr<Window> _window;
    std::unique_ptr<Stage> _stage;
    std::map<std::pair<std::type_index, std::string>, std::shared_ptr<void>> _own;
    std::unique_ptr<Interface> _interface;
    Workers _tick_workers, _frame_workers, _first_input, _unused_input;
    std::vector<std::shared_ptr<Animation::State>> _animations;
    std::vector<std::pair<std::shared_ptr<Tracked::Life>, std::function<void()>>> _deferred;
    std::vector<Ref<Node>> _freed;
    double _tick_time = 0;
    float _tick_fraction = 0;
    int64_t _tick_count = 0;
    bool _is_running = true, _is_ticking = false;
    std::unique_ptr<ClassRegistry> _classes;
    std::unique_ptr<Node> _root;
};

template <class T>
std::shared_ptr<T> Instance::own(std::string_view path) {
    std::shared_ptr<void>& mine = _own[{typeid(T), std::string(path)}];
    if (!mine)
        if (const std::shared_ptr<const T> original = content().template get<T>(path))
            mine = std::make_shared<T>(*original);
    return std::static_pointer_cast<T>(mine);
}

template <class T>
std::unique_ptr<T> Instance::make_scene(std::string_view path) {
    std::unique_ptr<Node> made = make_scene(path);
    T* typed = dynamic_cast<T*>(made.get());
    if (!typed) {
        _log.error("%s: its root is of another class than the game expects", path);
        return std::make_unique<T>();
    }
    made.release();
    return std::unique_ptr<T>(typed);
}
