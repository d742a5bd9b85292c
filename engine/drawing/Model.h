#pragma once

#include "engine/core/Node3D.h"
#include "engine/drawing/ModelFile.h"

class Skeleton;

// A model from a .glb file: its parts become nodes below this one, under their own names. Plays its clips.
// The part "collision" is not seen but bumped into; each "light_..." is a Lamp.
class Model : public Node3D {
public:
    // In scenes: `model = art/exported/characters/character_rig`. Lines below it may already speak of its
    // parts.
    static void describe(Fields& fields);

    void set_model(const std::string& path);

    bool has_clip(std::string_view name) const { return _file && _file->clips.contains(name); }
    // Plays a clip again and again. The one that plays already goes on as it is; false when there is no such
    // clip.
    bool play(std::string_view name);
    // As play(), but from its beginning.
    bool restart(std::string_view name);
    const std::string& clip() const { return _clip; } // the one that plays, or empty
    void set_speed(float speed) { _speed = speed; }
    // None when the model has no bones.
    Skeleton* skeleton() const { return _skeleton.get(); }

protected:
    void on_enter() override;
    void on_frame(double seconds) override;

private:
    void _build();

    std::string _path;
    std::shared_ptr<const ModelFile> _file;
    Ref<Skeleton> _skeleton;
    std::string _clip;
    float _time = 0, _speed = 1, _fade = 0; // the part that the clip before still has
    std::vector<Transform> _pose_before;
};
