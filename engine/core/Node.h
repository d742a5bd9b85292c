#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Animation.h"
#include "engine/core/Ref.h"
#include "engine/core/Signal.h"

class Fields;
class Instance;
struct InputEvent;

// One thing in the tree of a running game. A parent owns its children.
//
// What happens to a node, in order: on_enter (parents first), on_ready (children first, once in its life),
// then on_frame and on_tick for those that asked for them, and on_leave (children first) before it is
// destroyed or taken out. Freeing waits for the end of the frame, so a node may free itself at any time.
class Node : public Tracked {
public:
    Node() = default;
    virtual ~Node();
    static void describe(Fields&) {}

    const std::string& name() const { return _name; }
    void set_name(std::string name) { _name = std::move(name); }

    // ---- The tree

    Node* parent() const { return _parent; }
    size_t child_count() const { return _children.size(); }
    Node* child(size_t index) const { return _children[index].get(); }
    // A copy, so that children may come, go and move while it is walked.
    std::vector<Node*> children() const;
    size_t index() const;                       // among its siblings
    bool is_inside(const Node& ancestor) const; // true for itself too

    static constexpr size_t LAST = SIZE_MAX;
    template <class T>
    T& add(std::unique_ptr<T> child, size_t index = LAST) {
        T& added = *child;
        _add(std::move(child), index);
        return added;
    }
    template <class T, class... Arguments>
    T& add_new(std::string name, Arguments&&... arguments) {
        auto child = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        child->set_name(std::move(name));
        return add(std::move(child));
    }
    // Takes a child out, alive.
    std::unique_ptr<Node> take(Node& child);
    // Goes to another parent, or to another place among its siblings, without leaving the tree.
    virtual void move_to(Node& parent, size_t index = LAST);
    // Destroys this node and all below it at the end of the frame; outside a running tree, now.
    void free();

    // ---- Finding others. A node that may only be read leads to its neighbours too, as parent() does.

    // The node at a path such as "Terrain/Collision" or "../Sun".
    Node* node_at(std::string_view path) const;
    template <class T = Node>
    T* at(std::string_view path) const {
        return dynamic_cast<T*>(node_at(path));
    }
    // The first node with this name in the scene that this node belongs to, wherever it sits there.
    Node* named(std::string_view name) const;
    template <class T>
    T* find(std::string_view name) const {
        return dynamic_cast<T*>(named(name));
    }
    // As find, for parts that a scene must have: ends the program with a clear message when one is missing.
    template <class T>
    T& require(std::string_view name) const {
        if (T* found = find<T>(name)) return *found;
        _report_missing(name, typeid(T));
    }
    // The one node of a class in that scene.
    template <class T>
    T& require() const {
        const auto is_it = [](const Node& node) { return dynamic_cast<const T*>(&node) != nullptr; };
        if (Node* found = _first_in_scene(is_it)) return dynamic_cast<T&>(*found);
        _report_missing({}, typeid(T));
    }
    template <class T>
    T& require_at(std::string_view path) const {
        if (T* found = at<T>(path)) return *found;
        _report_missing(path, typeid(T));
    }
    // The first node of a class, this one included, depth first.
    template <class T>
    T* first() const {
        if (T* self = dynamic_cast<T*>(const_cast<Node*>(this))) return self;
        for (const auto& child : _children)
            if (T* found = child->template first<T>()) return found;
        return nullptr;
    }
    template <class T, class Visitor>
    void for_each(Visitor&& visit) const {
        if (T* self = dynamic_cast<T*>(const_cast<Node*>(this))) visit(*self);
        for (Node* child : children()) child->template for_each<T>(visit);
    }

    // The root of a scene instance is where named() looks from and where it stops.
    void set_scene_root(bool is_root) { _is_scene_root = is_root; }
    // A scene may put a node into another scene that it uses. The node then belongs to a scene so many
    // further out, until it goes elsewhere.
    void set_scenes_between(int count) { _scenes_between = count; }
    // The class by which a scene file made this node.
    const std::string& scene_type() const { return _scene_type; }
    void set_scene_type(std::string type) { _scene_type = std::move(type); }
    bool is_scene_root() const { return _is_scene_root; }

    // ---- The running game

    bool is_in_tree() const { return _instance != nullptr; }
    Instance& instance() const { return *_instance; }
    // The running game that this node belongs to, or for which a scene made it. None for one made by hand
    // that is in no tree yet.
    Instance* game() const { return _instance ? _instance : _made_for; }
    void set_made_for(Instance& instance) { _made_for = &instance; }

    void set_frame_enabled(bool enabled);
    void set_tick_enabled(bool enabled);

    // Sees input before the interface does; the highest priority first, then the deepest and last drawn.
    void set_first_input_enabled(bool enabled, int priority = 0);
    // Sees what neither the first ones nor a control has used.
    void set_unused_input_enabled(bool enabled, int priority = 0);

    // A series of changes over time. It ends silently when this node goes.
    Animation animate();
    // Calls once, so many seconds from now; never when this node has gone. Stop it like any animation.
    Animation after(double seconds, std::function<void()> function);
    // Calls when everything that runs now has returned, still in this frame.
    void later(std::function<void()> function);

protected:
    virtual void on_enter() {}
    virtual void on_ready() {}
    virtual void on_leave() {}
    virtual void on_frame(double /*seconds*/) {}
    virtual void on_tick(double /*seconds*/) {}
    virtual void on_first_input(InputEvent&) {}
    virtual void on_unused_input(InputEvent&) {}
    virtual void on_child_added(Node&) {}
    virtual void on_child_removed(Node&) {}

private:
    friend class Instance;
    friend class NodePart;

    void _add(std::unique_ptr<Node> child, size_t index);
    void _enter(Instance& instance);
    void _become_ready();
    void _leave();
    void _set_listening(bool listening);
    using Condition = std::function<bool(const Node&)>;
    Node* _first_in_scene(const Condition& is_it) const;
    Node* _first_below(const Condition& is_it, int scenes_between) const;
    [[noreturn]] void _report_missing(std::string_view name, const std::type_info& type) const;

    std::string _name, _scene_type;
    Node* _parent = nullptr;
    std::vector<std::unique_ptr<Node>> _children;
    std::vector<class NodePart*> _parts;
    Instance *_instance = nullptr, *_made_for = nullptr;
    bool _is_ready = false, _is_freed = false, _is_scene_root = false;
    int _scenes_between = 0;
    bool _frame_enabled = false, _tick_enabled = false;
    std::optional<int> _first_input, _unused_input;
};

// A member of a node that comes and goes with it, such as a remote call that the node answers.
class NodePart {
public:
    explicit NodePart(Node* owner) : _owner(owner) { owner->_parts.push_back(this); }
    NodePart(const NodePart&) = delete;
    NodePart& operator=(const NodePart&) = delete;
    virtual ~NodePart() { std::erase(_owner->_parts, this); }

protected:
    Node& owner() const { return *_owner; }

private:
    friend class Node;
    virtual void owner_entered(Instance&) {}
    virtual void owner_leaving(Instance&) {}

    Node* _owner;
};
