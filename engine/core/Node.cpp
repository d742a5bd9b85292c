/*
 * Keeps the tree: a parent owns its children, and a child points back to its parent. Entering an
 * instance goes from the parent down, while becoming ready and leaving begin with the children.
 * _add(), take() and move_to() keep ownership, parent pointers and these calls in step. Inside an
 * instance, free() only queues the node, and Instance destroys it late in the frame. Switches for
 * ticks, frames and input mark the matching list of the instance as stale.
 */
#include "engine/core/Node.h"

#include <cxxabi.h>

#include <cstdio>
#include <cstdlib>

#include "engine/core/Instance.h"

Node::~Node() = default;

// A copy, so that loops over it are not upset when a callback adds to _children.
std::vector<Node*> Node::children() const {
    std::vector<Node*> result;
    result.reserve(_children.size());
    for (const auto& child : _children) result.push_back(child.get());
    return result;
}

size_t Node::index() const {
    if (!_parent) return 0;
    return std::ranges::find(_parent->_children, this, &std::unique_ptr<Node>::get) -
           _parent->_children.begin();
}

// A node counts as inside itself, which move_to() relies on.
bool Node::is_inside(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->_parent)
        if (node == &ancestor) return true;
    return false;
}

void Node::_add(std::unique_ptr<Node> child, size_t index) {
    Node& added = *child;
    added._parent = this;
    added._scenes_between = 0;
    // An index beyond the end appends.
    _children.insert(_children.begin() + std::min(index, _children.size()), std::move(child));
    on_child_added(added);
    // A node moved within one instance still has it, so it neither enters nor becomes ready again.
    if (!_instance || added._instance) return;
    added._enter(*_instance);
    added._become_ready();
}

std::unique_ptr<Node> Node::take(Node& child) {
    // Leaving comes first, while the node still has its parent. The place is looked up only
    // afterwards, because on_leave() may change _children.
    if (child._instance) child._leave();
    const auto place = std::ranges::find(_children, &child, &std::unique_ptr<Node>::get);
    if (place == _children.end()) return nullptr;
    std::unique_ptr<Node> taken = std::move(*place);
    _children.erase(place);
    taken->_parent = nullptr;
    on_child_removed(*taken);
    return taken;
}

void Node::move_to(Node& parent, size_t index) {
    // A node moved below itself would own itself and be cut off from the tree.
    if (!_parent || parent.is_inside(*this)) return;
    auto& siblings = _parent->_children;
    const auto place = std::ranges::find(siblings, this, &std::unique_ptr<Node>::get);
    std::unique_ptr<Node> self = std::move(*place);
    // The index counts without the node itself: with children A, B and C, moving A to 1 gives B,
    // A, C.
    siblings.erase(place);
    Node& old_parent = *std::exchange(_parent, &parent);
    if (_instance != parent._instance && _instance) _leave();
    if (&old_parent != &parent) old_parent.on_child_removed(*this);
    // No entering or leaving marks the lists when the instance stays the same, yet the order of
    // the tree has changed.
    if (_instance) _instance->_tree_changed();
    parent._add(std::move(self), index);
}

// A second call does nothing. Outside an instance, a node with a parent is destroyed before this
// returns, so nothing may touch its members after take(). One without a parent is only marked and
// stays with its owner.
void Node::free() {
    if (std::exchange(_is_freed, true)) return;
    // Silences everything below too, so that functions already deferred by these nodes no longer
    // run.
    _set_listening(false);
    if (_instance)
        _instance->_freed.emplace_back(this);
    else if (_parent)
        _parent->take(*this);
}

void Node::_set_listening(bool listening) {
    life()->listening = listening;
    for (const auto& child : _children) child->_set_listening(listening);
}

void Node::_enter(Instance& instance) {
    // Set first, so that parts and on_enter() can already use the instance.
    _instance = &instance;
    instance._tree_changed();
    for (NodePart* part : _parts) part->owner_entered(instance);
    on_enter();
    // Children that on_enter() added have entered through _add() already and are skipped.
    for (Node* child : children())
        if (!child->_instance) child->_enter(instance);
}

void Node::_become_ready() {
    // _leave() does not clear _is_ready, so a node that comes back enters again but gets no second
    // on_ready().
    if (_is_ready || !_instance) return;
    for (Node* child : children()) child->_become_ready();
    _is_ready = true;
    on_ready();
}

void Node::_leave() {
    for (Node* child : children())
        if (child->_instance) child->_leave();
    on_leave();
    for (NodePart* part : _parts) part->owner_leaving(*_instance);
    _instance->_tree_changed();
    // Cleared last, because on_leave() and the parts still need the instance.
    _instance = nullptr;
}

// From a node, "../door/handle" goes to its parent, then to the child door, then to handle. An
// empty path gives the node itself, a step that leads nowhere gives null, and among children of
// the same name the first wins.
Node* Node::node_at(std::string_view path) const {
    Node* node = const_cast<Node*>(this);
    while (node && !path.empty()) {
        const size_t end = path.find('/');
        const std::string_view name = path.substr(0, end);
        path = end == path.npos ? std::string_view() : path.substr(end + 1);
        if (name == "..") {
            node = node->_parent;
            continue;
        }
        const auto next = std::ranges::find(
            node->_children, name, [](const auto& child) -> const std::string& { return child->_name; });
        node = next == node->_children.end() ? nullptr : next->get();
    }
    return node;
}

Node* Node::named(std::string_view name) const {
    return _first_in_scene([&](const Node& node) { return node._name == name; });
}

// Climbs to the root of the scene that this node belongs to and searches below it; that root
// itself is not tested. A node that an outer scene put under the root of an inner one has
// _scenes_between 1: the climb counts 1 there, passes the inner root back to 0 and stops at the
// outer root.
Node* Node::_first_in_scene(const Condition& is_it) const {
    const Node* scene = this;
    int between = 0;
    while (scene->_parent && (!scene->_is_scene_root || between > 0)) {
        between += scene->_scenes_between - scene->_is_scene_root;
        scene = scene->_parent;
    }
    return scene->_first_below(is_it, 0);
}

Node* Node::_first_below(const Condition& is_it, int scenes_between) const {
    for (const auto& child : _children) {
        // Below an inner scene's root the count is 1. Its own nodes, with 0, stay at 1 and are
        // only searched through, while a node of the outer scene, with 1, comes to 0 and may
        // match.
        const int between = scenes_between - child->_scenes_between;
        if (between < 0) continue; // it belongs further out
        if (between == 0 && is_it(*child)) return child.get();
        if (Node* found = child->_first_below(is_it, between + child->_is_scene_root)) return found;
    }
    return nullptr;
}

void Node::_report_missing(std::string_view name, const std::type_info& type) const {
    int status;
    char* class_name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    // The name is a view without a closing zero, so its length is passed along.
    std::fprintf(stderr, "error: the scene of %s has no %s%s%.*s\n", _name.c_str(), class_name,
                 name.empty() ? "" : " called ", int(name.size()), name.data());
    std::abort();
}

void Node::set_frame_enabled(bool enabled) {
    // Outside an instance no mark is needed, since entering marks all the lists.
    if (std::exchange(_frame_enabled, enabled) != enabled && _instance)
        _instance->_frame_workers.is_stale = true;
}

void Node::set_tick_enabled(bool enabled) {
    if (std::exchange(_tick_enabled, enabled) != enabled && _instance)
        _instance->_tick_workers.is_stale = true;
}

void Node::set_first_input_enabled(bool enabled, int priority) {
    _first_input = enabled ? std::optional(priority) : std::nullopt;
    if (_instance) _instance->_first_input.is_stale = true;
}

void Node::set_unused_input_enabled(bool enabled, int priority) {
    _unused_input = enabled ? std::optional(priority) : std::nullopt;
    if (_instance) _instance->_unused_input.is_stale = true;
}

Animation Node::animate() {
    // Without an instance nobody would step it, so the Animation comes back empty.
    if (!_instance) return {};
    auto state = std::make_shared<Animation::State>();
    state->owner = life();
    _instance->_animations.push_back(state);
    return Animation(std::move(state));
}

Animation Node::after(double seconds, std::function<void()> function) {
    return animate().wait(seconds).finished(std::move(function));
}

void Node::later(std::function<void()> function) {
    // Outside an instance the function is dropped. The life goes along so that free() can still
    // stop the call.
    if (_instance) _instance->_deferred.emplace_back(life(), std::move(function));
}
