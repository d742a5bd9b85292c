/*
 * Builds a tree of nodes from a model file and moves its skeleton by the file's clips. The build
 * waits until the node has a game, either in set_model() or on entering. Afterwards restart()
 * picks a clip and keeps the pose shown at that moment, and on_frame() computes the new pose and
 * fades over from the kept one.
 */
#include "engine/drawing/Model.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Skeleton.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"

namespace {

constexpr float FADE_SECONDS = 0.14f; // from one clip into the next

// The value at a time between two keys.
template <class T, class Mix>
T value_at(const std::vector<float>& times, const std::vector<T>& values, float time, Mix mix) {
    // The first key later than the time. With keys at 0, 0.5 and 1, a time of 0.75 gives 2, and
    // the part between the keys is 0.5.
    const size_t after = size_t(std::ranges::upper_bound(times, time) - times.begin());
    // Outside the keys the nearest value holds. Between them the two times differ, so the division
    // below has no zero.
    if (after == 0) return values.front();
    if (after == times.size()) return values.back();
    const float part = (time - times[after - 1]) / (times[after] - times[after - 1]);
    return mix(values[after - 1], values[after], part);
}

// Replaces only what a track has keys for; the rest of the pose stays as it was passed in.
void add_clip(const ModelFile::Clip& clip, float time, std::vector<Transform>& pose) {
    const auto mix_vectors = [](Vec3 a, Vec3 b, float part) { return glm::mix(a, b, part); };
    const auto mix_turns = [](const Quat& a, const Quat& b, float part) { return glm::slerp(a, b, part); };
    for (const ModelFile::Track& track : clip.tracks) {
        Transform& bone = pose[size_t(track.bone)];
        if (!track.positions.empty())
            bone.position = value_at(track.position_times, track.positions, time, mix_vectors);
        if (!track.rotations.empty())
            bone.rotation = value_at(track.rotation_times, track.rotations, time, mix_turns);
        if (!track.scales.empty()) bone.scale = value_at(track.scale_times, track.scales, time, mix_vectors);
    }
}

} // namespace

void Model::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add<Model, std::string>("model",
                                   [](Model& model, const std::string& path) { model.set_model(path); });
    fields.add<Model, bool>("throws_shadow", [](Model& model, bool throws) {
        model.for_each<Visual>([&](Visual& part) { part.throws_shadow = throws; });
    });
}

void Model::set_model(const std::string& path) {
    _path = path;
    // Without a game there is no content to load from; the path waits for on_enter().
    if (game()) _build();
}

void Model::on_enter() {
    if (!_file && !_path.empty()) _build();
}

void Model::_build() {
    _file = game()->content().get<ModelFile>(_path);
    if (!_file) return game()->log().error("There is no model %s", _path);
    // Holds the node of each part at that part's index, so a parent must come before its children
    // in the file.
    std::vector<Node*> made;
    for (const ModelFile::Part& part : _file->parts) {
        std::unique_ptr<Node3D> node;
        // The name is tested first: a part called light_ something becomes a lamp even if it has a
        // mesh.
        if (part.name.starts_with("light_"))
            node = std::make_unique<Lamp>();
        else if (part.is_skeleton)
            node = std::make_unique<Skeleton>();
        else if (part.mesh)
            node = std::make_unique<MeshNode>();
        else
            node = std::make_unique<Node3D>();
        node->set_name(part.name);
        node->set_made_for(*game());
        node->set_transform(part.transform);
        // The collision part isn't shown; its triangles serve the static body below.
        node->set_visible(part.name != "collision");
        if (auto* mesh = dynamic_cast<MeshNode*>(node.get())) {
            mesh->set_mesh(part.mesh);
            mesh->set_scene_type("MeshNode");
        } else {
            node->set_scene_type(dynamic_cast<Lamp*>(node.get()) ? "Lamp" : "Node3D");
        }
        if (part.name == "collision" && part.mesh) {
            auto body = std::make_unique<StaticBody>();
            body->add_new<CollisionShape>("Shape").set_shape(Shape::mesh(part.mesh->triangles()));
            node->add(std::move(body));
        }
        if (auto* skeleton = dynamic_cast<Skeleton*>(node.get())) {
            skeleton->set_file(_file);
            _skeleton = skeleton;
        }
        // A negative index means the model itself.
        Node& parent = part.parent < 0 ? *this : *made[size_t(part.parent)];
        made.push_back(&parent.add(std::move(node)));
    }
    // Frames are needed only when there are both bones and clips to move them.
    set_frame_enabled(_skeleton && !_file->clips.empty());
}

// Asking for the clip that already plays lets it run on instead of starting over.
bool Model::play(std::string_view name) { return name == _clip ? has_clip(name) : restart(name); }

bool Model::restart(std::string_view name) {
    if (!has_clip(name) || !_skeleton) return false;
    // The first clip has nothing to fade from and shows at once.
    _fade = _clip.empty() ? 0 : 1;
    // Taken as it is shown, even halfway through a fade, so that a quick change of clips doesn't
    // jump.
    _pose_before = _skeleton->pose();
    _clip = name;
    _time = 0;
    return true;
}

void Model::on_frame(double seconds) {
    if (!_skeleton) return;
    std::vector<Transform> pose;
    // Begins at rest each frame, so a bone that the new clip doesn't move isn't stuck where the
    // old one left it.
    for (const ModelFile::Bone& bone : _file->bones) pose.push_back(bone.rest);
    if (const auto clip = _file->clips.find(_clip); clip != _file->clips.end()) {
        // Clips loop: 0.2 seconds after 1.9 in a clip of 2 seconds comes 0.1. The least length
        // keeps fmod from dividing by zero.
        _time = std::fmod(_time + float(seconds) * _speed, std::max(clip->second.seconds, 0.001f));
        add_clip(clip->second, _time, pose);
    }
    _fade = std::max(_fade - float(seconds) / FADE_SECONDS, 0.0f);
    // The fade is the share of the old pose: 0.07 seconds after a change it is 0.5, after 0.14 it
    // is 0.
    if (_fade > 0)
        for (size_t i = 0; i < pose.size(); ++i) pose[i] = mix(pose[i], _pose_before[i], _fade);
    _skeleton->set_pose(std::move(pose));
}
