/*
 * Turns the bytes of a .glb file into one ModelFile. load() parses them with tinygltf and builds
 * materials first, as the meshes point to them, then meshes and bones. Parts and clips come last,
 * since both look up in bone_of_node which nodes are bones. Vertices, indices, matrices and keys
 * are all read through Numbers, which looks straight into the parsed file's buffers. Of several
 * skins or scenes only the first is used.
 */
#include "engine/drawing/ModelFile.h"

#include "engine/core/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Picture.h"

#include <tiny_gltf.h>

namespace {

using Gltf = tinygltf::Model;

// Reads one accessor's numbers, whatever type they are stored in.
class Numbers {
public:
    // A negative accessor stands for data that the file does not have: _start stays null and count
    // and width stay 0, so the object tests false and loops over it do nothing. Otherwise it
    // points into the buffers of `file` and must not outlive it.
    Numbers(const Gltf& file, int accessor) {
        if (accessor < 0) return;
        const tinygltf::Accessor& of = file.accessors[size_t(accessor)];
        const tinygltf::BufferView& view = file.bufferViews[size_t(of.bufferView)];
        _start = file.buffers[size_t(view.buffer)].data.data() + view.byteOffset + of.byteOffset;
        // The view's own stride where its data are interleaved, else the size of one tightly
        // packed element.
        _stride = size_t(of.ByteStride(view));
        _type = of.componentType;
        _is_part = of.normalized;
        count = of.count;
        width = size_t(tinygltf::GetNumComponentsInType(uint32_t(of.type)));
    }

    // Numbers marked as normalized come back as parts of one, others as they are stored.
    float real(size_t index, size_t component) const {
        const uint8_t* at = _start + index * _stride;
        switch (_type) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            return _read<float>(at, component);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            // A normalized 51 becomes 0.2 and 255 becomes 1; without the mark they stay 51 and
            // 255.
            return float(at[component]) / (_is_part ? 255.0f : 1.0f);
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            return std::max(float(int8_t(at[component])) / (_is_part ? 127.0f : 1.0f), -1.0f);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return float(_read<uint16_t>(at, component)) / (_is_part ? 65535.0f : 1.0f);
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            return float(_read<int16_t>(at, component)) / (_is_part ? 32767.0f : 1.0f);
        default:
            return float(_read<uint32_t>(at, component));
        }
    }
    // For vertex indices and bone numbers, which are counted and not measured, so _is_part plays
    // no role here.
    uint32_t integer(size_t index, size_t component = 0) const {
        const uint8_t* at = _start + index * _stride;
        switch (_type) {
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            return at[component];
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return _read<uint16_t>(at, component);
        default:
            return _read<uint32_t>(at, component);
        }
    }
    template <class Vector>
    Vector vector(size_t index) const {
        Vector result{};
        for (int i = 0; i < Vector::length(); ++i) result[i] = real(index, size_t(i));
        return result;
    }
    // glTF stores x, y, z, w, but Quat takes w first.
    Quat rotation(size_t index) const {
        return {real(index, 3), real(index, 0), real(index, 1), real(index, 2)};
    }
    explicit operator bool() const { return _start != nullptr; }

    size_t count = 0, width = 0;

private:
    template <class T>
    static T _read(const uint8_t* at, size_t component) {
        // Copied byte by byte, because an address in the buffer need not be aligned for T.
        T value;
        std::memcpy(&value, at + component * sizeof value, sizeof value);
        return value;
    }

    const uint8_t* _start = nullptr;
    size_t _stride = 0;
    int _type = 0;
    bool _is_part = false;
};

// Clamped first, so that 1.2 gives 255 and does not wrap around; the added 0.5 rounds to the
// nearest: 0.5 becomes 128.
uint8_t to_byte(float part) { return uint8_t(std::clamp(part, 0.0f, 1.0f) * 255 + 0.5f); }

// tinygltf leaves the lists empty for what a node does not name. Such a node is not moved, not
// turned and has a scale of 1.
Transform transform_of(const tinygltf::Node& node) {
    const auto vector = [](const std::vector<double>& from, Vec3 otherwise) {
        return from.size() == 3 ? Vec3(from[0], from[1], from[2]) : otherwise;
    };
    const auto& turned = node.rotation;
    return {vector(node.translation, Vec3(0)),
            turned.size() == 4 ? Quat(float(turned[3]), float(turned[0]), float(turned[1]), float(turned[2]))
                               : Quat(1, 0, 0, 0),
            vector(node.scale, Vec3(1))};
}

// The result has one entry for each material of the file, in the same order, so that a primitive's
// material number can be used as its index.
std::vector<std::shared_ptr<const Material>> materials_of(const Gltf& file, const Content& content) {
    std::vector<std::shared_ptr<const Picture>> pictures;
    for (const tinygltf::Image& image : file.images) {
        const tinygltf::BufferView& view = file.bufferViews[size_t(image.bufferView)];
        const uint8_t* start = file.buffers[size_t(view.buffer)].data.data() + view.byteOffset;
        // The bytes are copied, so the picture does not depend on the parsed file. One that cannot
        // be read still takes its place as null; otherwise the later image numbers would be off.
        pictures.push_back(Picture::from_png({start, start + view.byteLength}));
    }
    std::vector<std::shared_ptr<const Material>> materials;
    for (const tinygltf::Material& from : file.materials) {
        auto material = std::make_shared<Material>();
        material->is_see_through = from.alphaMode == "BLEND";
        material->is_two_sided = from.doubleSided;
        // A material called as one of our shaders is drawn by it.
        if (content.has("shaders/" + from.name + ".glsl"))
            material->shader = from.name;
        else if (material->is_see_through || from.name == "glow")
            material->shader = "flat";
        // Set whichever shader was chosen above, so a glow shader among the content gets the value
        // as well.
        if (from.name == "glow") material->set("glow", 1);
        const auto& surface = from.pbrMetallicRoughness;
        // glTF gives this color in linear light. The square root is a cheap way to the brighter
        // scale of stored colors: 0.25 becomes 0.5. Alpha is no light and stays as it is.
        if (const auto& color = surface.baseColorFactor; color.size() == 4)
            material->color = {float(std::sqrt(color[0])), float(std::sqrt(color[1])),
                               float(std::sqrt(color[2])), float(color[3])};
        // The index leads to a texture, and only its source is the number of the image; -1 means
        // no texture.
        if (surface.baseColorTexture.index >= 0)
            material->picture =
                pictures[size_t(file.textures[size_t(surface.baseColorTexture.index)].source)];
        materials.push_back(std::move(material));
    }
    return materials;
}

// Makes one surface of each primitive. `materials` must come from materials_of() for the same
// file.
std::shared_ptr<Mesh> mesh_of(const Gltf& file, const tinygltf::Mesh& from,
                              const std::vector<std::shared_ptr<const Material>>& materials) {
    auto mesh = std::make_shared<Mesh>();
    for (const tinygltf::Primitive& part : from.primitives) {
        const auto numbers = [&](const char* name) {
            const auto found = part.attributes.find(name);
            // An attribute that is missing gives empty Numbers, which the loop below tests or runs
            // over zero times.
            return Numbers(file, found == part.attributes.end() ? -1 : found->second);
        };
        const Numbers positions = numbers("POSITION"), normals = numbers("NORMAL"),
                      places = numbers("TEXCOORD_0");
        const Numbers colors = numbers("COLOR_0"), bones = numbers("JOINTS_0"),
                      weights = numbers("WEIGHTS_0");
        // This reference holds only for this round: the next emplace_back may move the surfaces.
        Surface& surface = mesh->surfaces.emplace_back();
        if (part.material >= 0) {
            surface.material = materials[size_t(part.material)];
            surface.name = file.materials[size_t(part.material)].name;
        }
        // The positions decide how many vertices there are; the other attributes are read at the
        // same index.
        surface.vertices.resize(positions.count);
        for (size_t i = 0; i < positions.count; ++i) {
            Vertex& vertex = surface.vertices[i];
            vertex.position = positions.vector<Vec3>(i);
            if (normals) vertex.normal = normals.vector<Vec3>(i);
            if (places) vertex.texture_place = places.vector<Vec2>(i);
            // With three components alpha keeps the default of Vertex, and with no colors the
            // whole color does.
            for (size_t channel = 0; channel < colors.width; ++channel)
                vertex.color[channel] = to_byte(colors.real(i, channel));
            // Bones without weights, or weights without bones, say nothing about how to bend, so
            // both are needed.
            if (!bones || !weights) continue;
            mesh->is_skinned = true;
            for (size_t k = 0; k < 4; ++k) {
                // These numbers count within the skin's joints, and load() adds the bones in that
                // same order. One byte holds 0 to 255.
                vertex.bones[k] = uint8_t(bones.integer(i, k));
                vertex.weights[k] = to_byte(weights.real(i, k));
            }
        }
        const Numbers indices(file, part.indices);
        // Without indices the vertices are used in their own order: 0, 1, 2 and so on.
        surface.indices.resize(indices ? indices.count : positions.count);
        for (size_t i = 0; i < surface.indices.size(); ++i)
            surface.indices[i] = indices ? indices.integer(i) : uint32_t(i);
    }
    return mesh;
}

// Appends one time and one value for each key, so both lists stay equally long; read(i) must give
// the value of key i.
template <class T, class Read>
void read_keys(const Numbers& times, std::vector<float>& to_times, std::vector<T>& to, Read read) {
    for (size_t i = 0; i < times.count; ++i) {
        to_times.push_back(times.real(i, 0));
        to.push_back(read(i));
    }
}

} // namespace

// Null when there is no such file or tinygltf cannot parse it.
std::shared_ptr<const ModelFile> ModelFile::load(Content& content, const std::string& path) {
    const std::optional<std::string> bytes = content.read(path + ".glb");
    if (!bytes) return nullptr;
    Gltf file;
    tinygltf::TinyGLTF loader;
    // Pictures are decoded from their bytes below.
    loader.SetImageLoader([](tinygltf::Image*, int, std::string*, std::string*, int, int, const uint8_t*, int,
                             void*) { return true; },
                          nullptr);
    std::string error, warning;
    if (!loader.LoadBinaryFromMemory(&file, &error, &warning, reinterpret_cast<const uint8_t*>(bytes->data()),
                                     uint32_t(bytes->size())))
        return nullptr;

    auto model = std::make_shared<ModelFile>();
    const auto materials = materials_of(file, content);
    std::vector<std::shared_ptr<Mesh>> meshes;
    for (const tinygltf::Mesh& mesh : file.meshes) meshes.push_back(mesh_of(file, mesh, materials));
    // Done once all meshes exist, as the far one may come later in the file: "tree" gets
    // "tree_far". Both lists have the same order, so a place in file.meshes is also one in meshes.
    for (size_t i = 0; i < meshes.size(); ++i) {
        const auto far = std::ranges::find(file.meshes, file.meshes[i].name + "_far", &tinygltf::Mesh::name);
        if (far != file.meshes.end()) meshes[i]->far = meshes[size_t(far - file.meshes.begin())];
    }

    // From node number to bone number. It stays empty without a skin; then every node of the scene
    // becomes a part and no clip gets tracks.
    std::map<int, int> bone_of_node;
    if (!file.skins.empty()) {
        const tinygltf::Skin& skin = file.skins[0];
        const Numbers from_rest(file, skin.inverseBindMatrices);
        for (size_t i = 0; i < skin.joints.size(); ++i) {
            const tinygltf::Node& node = file.nodes[size_t(skin.joints[i])];
            bone_of_node[skin.joints[i]] = int(i);
            Bone& bone = model->bones.emplace_back(Bone{node.name, -1, transform_of(node), Mat4(1)});
            // Both sides go column by column: number 4 lands in [1][0] and number 12 in [3][0].
            // Without matrices the bone keeps the identity.
            for (size_t k = 0; from_rest && k < 16; ++k)
                bone.from_rest[int(k / 4)][int(k % 4)] = from_rest.real(i, k);
        }
        // glTF nodes know their children but not their parents. This waits until all bones are
        // numbered, since a joint may be listed before its parent. Bones that no other bone holds
        // keep -1.
        for (const auto& [node, bone] : bone_of_node)
            for (const int child : file.nodes[size_t(node)].children)
                if (const auto below = bone_of_node.find(child); below != bone_of_node.end())
                    model->bones[size_t(below->second)].parent = bone;
    }

    // Goes down the tree and adds each part before its children, so that parts come after their
    // parents.
    const std::function<void(int, int)> add_part = [&](int index, int parent) {
        // Bones are no parts, and whatever hangs below one is left out with it.
        if (bone_of_node.contains(index)) return;
        const tinygltf::Node& node = file.nodes[size_t(index)];
        Part& part = model->parts.emplace_back(Part{node.name, transform_of(node), parent, nullptr, false});
        if (node.mesh >= 0) part.mesh = meshes[size_t(node.mesh)];
        part.is_skeleton =
            std::ranges::any_of(node.children, [&](int child) { return bone_of_node.contains(child); });
        // The children are told a number and not `part`, because adding them may move the list and
        // leave that reference dangling.
        const int own = int(model->parts.size()) - 1;
        for (const int child : node.children) add_part(child, own);
    };
    if (!file.scenes.empty())
        for (const int root : file.scenes[0].nodes) add_part(root, -1);

    for (const tinygltf::Animation& animation : file.animations) {
        Clip& clip = model->clips[animation.name];
        for (const tinygltf::AnimationChannel& channel : animation.channels) {
            const auto bone = bone_of_node.find(channel.target_node);
            // Only bones are animated; channels for other nodes are passed over.
            if (bone == bone_of_node.end()) continue;
            const tinygltf::AnimationSampler& sampler = animation.samplers[size_t(channel.sampler)];
            const Numbers times(file, sampler.input), values(file, sampler.output);
            // A bone's position, rotation and scale come in separate channels; they meet in one
            // track, made by whichever comes first.
            auto track = std::ranges::find(clip.tracks, bone->second, &Track::bone);
            if (track == clip.tracks.end())
                track = clip.tracks.insert(track, Track{bone->second, {}, {}, {}, {}, {}, {}});
            const auto read_vector = [&](size_t i) { return values.vector<Vec3>(i); };
            if (channel.target_path == "translation")
                read_keys(times, track->position_times, track->positions, read_vector);
            if (channel.target_path == "scale")
                read_keys(times, track->scale_times, track->scales, read_vector);
            if (channel.target_path == "rotation")
                read_keys(times, track->rotation_times, track->rotations,
                          [&](size_t i) { return values.rotation(i); });
            // The last key of a channel is its latest. With channels that end at 1.0 and 1.5 the
            // clip lasts 1.5 seconds.
            if (times.count) clip.seconds = std::max(clip.seconds, times.real(times.count - 1, 0));
        }
    }
    return model;
}
