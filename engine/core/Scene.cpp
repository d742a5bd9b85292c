/*
 * Turns the text of a scene into a tree of lines once, and builds nodes from it whenever make() is
 * called. _parse() nests the lines by indent and collects errors; _make() creates the node for one
 * line, and _fill() applies what stands inside, calling _make() again for new children. A type
 * with @ leads to make() of another scene, whose nodes the lines inside may then change. Faults
 * are logged and the rest is still built.
 */
#include "engine/core/Scene.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/NamedLooks.h"

namespace {

bool is_path(std::string_view text) {
    return !text.empty() &&
           std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '/'; });
}

// Where the text is parted by commas outside quotes.
std::vector<std::string> parts_of(std::string_view text) {
    // Starting with one part gives even empty text a parts[0], on which _parse() relies. Quotes
    // stay in the part.
    std::vector<std::string> parts(1);
    bool quoted = false;
    for (const char c : text) {
        if (c == '"') quoted = !quoted;
        if (c == ',' && !quoted)
            parts.emplace_back();
        else
            parts.back() += c;
    }
    for (std::string& part : parts) part = Text::trim(part);
    return parts;
}

} // namespace

// Null when the file can't be read. Errors in the text don't fail the load; make() logs them each
// time.
std::shared_ptr<const Scene> Scene::load(Content& content, const std::string& path) {
    const std::optional<std::string> text = content.read(path + ".scene");
    if (!text) return nullptr;
    auto scene = std::make_shared<Scene>();
    scene->_path = path;
    scene->_parse(NamedLooks::put_into(*text, content));
    return scene;
}

void Scene::_parse(std::string_view text) {
    struct Open {
        size_t indent;
        std::vector<Line>* inside;
    };
    // The lists that lines may still join, outermost first. With indents 0, 4 and 2, the third
    // line closes the list at 4 and opens the same one again at 2. Lists further in are closed
    // before an outer one grows, so no pointer into a moved line stays in use.
    std::vector<Open> open{{0, &_roots}};
    for (const auto& [number, indent, line] : Text::lines(text)) {
        while (open.size() > 1 && indent < open.back().indent) open.pop_back();
        if (indent > open.back().indent) {
            // Only a node line can hold others, not a field.
            if (open.back().inside->empty() || open.back().inside->back().type.empty()) {
                _errors.emplace_back(number, "This line stands further in than the one it could belong to");
                continue;
            }
            open.push_back({indent, &open.back().inside->back().inside});
        }

        const size_t colon = line.find(':'), equals = line.find('=');
        Line made{number, {}, {}, {}, {}, {}};
        // Whichever sign comes first decides, so the value of a field may hold colons. Without any
        // =, equals is npos, the greatest value, and the comparison still holds.
        if (colon != line.npos && colon < equals && is_path(Text::trim(line.substr(0, colon)))) {
            made.name = Text::trim(line.substr(0, colon));
            std::vector<std::string> parts = parts_of(line.substr(colon + 1));
            // "Sun: , energy = 2" has an empty first part. The mark tells _fill() to look for a
            // node that is there already.
            made.type = parts[0].empty() ? "/" : parts[0];
            for (size_t i = 1; i < parts.size(); ++i) {
                const size_t at = parts[i].find('=');
                if (at == std::string::npos) {
                    _errors.emplace_back(number, format("\"%s\" is no field", parts[i]));
                    continue;
                }
                made.inside.push_back({number,
                                       Text::trim(parts[i].substr(0, at)),
                                       Text::trim(parts[i].substr(at + 1)),
                                       {},
                                       {},
                                       {}});
            }
        } else if (equals != line.npos) {
            made.field = Text::trim(line.substr(0, equals));
            made.value = Text::trim(line.substr(equals + 1));
        } else {
            _errors.emplace_back(number, "Neither a node nor a field");
            continue;
        }
        open.back().inside->push_back(std::move(made));
    }
    if (_roots.size() != 1 || _roots[0].name.empty()) _errors.emplace_back(1, "A scene has one root");
}

std::unique_ptr<Node> Scene::make(Instance& instance) const {
    for (const auto& [number, message] : _errors)
        instance.log().error("%s.scene:%d: %s", _path, number, message);
    // On while the nodes are built, so that _make() can refuse a scene that leads back to itself
    // instead of going round without end.
    _is_being_made = true;
    std::unique_ptr<Node> root = _roots.empty() ? std::make_unique<Node>() : _make(_roots[0], instance);
    _is_being_made = false;
    root->set_scene_root(true);
    return root;
}

void Scene::_report(const Line& line, Instance& instance, const std::string& message) const {
    instance.log().error("%s.scene:%d: %s", _path, line.number, message);
}

std::unique_ptr<Node> Scene::_make(const Line& line, Instance& instance) const {
    std::unique_ptr<Node> node;
    std::string type = line.type;
    if (type.starts_with('@')) {
        const std::shared_ptr<const Scene> other = instance.content().get<Scene>(type.substr(1));
        if (!other || other->_roots.empty()) {
            _report(line, instance, format("There is no scene %s", type.substr(1)));
            return std::make_unique<Node>();
        }
        if (other->_is_being_made) {
            _report(line, instance, format("The scene %s would hold itself", type.substr(1)));
            return std::make_unique<Node>();
        }
        node = other->make(instance);
        // The class behind the other scene's root, by which _fill() finds its fields.
        type = node->scene_type();
    } else if (const ClassRegistry::Entry* entry = instance.classes().find(type)) {
        node = entry->make();
    } else {
        _report(line, instance, format("There is no class %s", type));
        return std::make_unique<Node>();
    }
    node->set_made_for(instance);
    node->set_name(line.name);
    node->set_scene_type(type);
    // Nodes added inside another scene's instance belong to this scene, one further out. When this
    // scene's own root comes from another scene, both share that root and the count stays 0.
    const bool is_of_another_scene = line.type.starts_with('@') && &line != &_roots[0];
    _fill(line, *node, type, is_of_another_scene, instance);
    return node;
}

void Scene::_fill(const Line& line, Node& node, const std::string& type, int scenes_between,
                  Instance& instance) const {
    const ClassRegistry::Entry* entry = instance.classes().find(type);
    for (const Line& inner : line.inside) {
        if (!inner.field.empty()) {
            const Fields::Setter* setter = entry ? entry->fields.find(inner.field) : nullptr;
            if (!setter)
                _report(inner, instance, format("%s has no field %s", type, inner.field));
            else if (!(*setter)(node, inner.value))
                _report(inner, instance, format("%s can't be \"%s\"", inner.field, inner.value));
        } else if (inner.type == "/") {
            // Makes nothing new, so the line that makes the node must come earlier.
            Node* known = node.node_at(inner.name);
            if (!known) {
                _report(inner, instance, format("There is no node %s here", inner.name));
                continue;
            }
            // One more for each scene root from the known node up to, but without, node itself:
            // for House/Door, both scene roots, 0 becomes 2.
            int between = scenes_between;
            for (const Node* above = known; above != &node; above = above->parent())
                between += above->is_scene_root();
            _fill(inner, *known, known->scene_type(), between, instance);
        } else {
            node.add(_make(inner, instance)).set_scenes_between(scenes_between);
        }
    }
}
