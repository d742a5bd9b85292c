/*
 * Writes the values of a scene into the node's Environment and lists the node with its stage from
 * entering until leaving.
 */
#include "engine/drawing/EnvironmentNode.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Stage.h"

void EnvironmentNode::describe(Fields& fields) {
    fields.add<EnvironmentNode, std::string>("sky", [](EnvironmentNode& node, const std::string& path) {
        const std::shared_ptr<Material> material = node.game()->own<Material>(path);
        // An unknown path is logged and the sky set before stays.
        if (!material) return node.game()->log().error("There is no sky %s", path);
        node.environment->sky = std::make_shared<Environment::Sky>(Environment::Sky{material});
    });
    // T follows from the member pointer, so one helper serves both floats and colours. The pointer
    // from get() is needed because shared_ptr has no ->* of its own.
    const auto add = [&]<class T>(const char* name, T Environment::*member) {
        fields.add<EnvironmentNode, T>(
            name, [member](EnvironmentNode& node, T value) { node.environment.get()->*member = value; });
    };
    add("background_energy", &Environment::background_energy);
    add("ambient_color", &Environment::ambient_color);
    add("ambient_energy", &Environment::ambient_energy);
    add("fog_color", &Environment::fog_color);
    add("fog_energy", &Environment::fog_energy);
    add("fog_begin", &Environment::fog_begin);
    add("fog_end", &Environment::fog_end);
    add("brightness", &Environment::brightness);
    add("saturation", &Environment::saturation);
}

void EnvironmentNode::on_enter() { Stage::of(*this).environments.push_back(this); }
// Must mirror on_enter(), or the stage would keep a node that has left it.
void EnvironmentNode::on_leave() { std::erase(Stage::of(*this).environments, this); }
