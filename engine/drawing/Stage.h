#pragma once

#include <optional>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Node.h"

class Camera;
class EnvironmentNode;
class Instance;
class Lamp;
class Renderer;
class Sun;
class Visual;

// Everything of a 3D world that can be seen, and the camera through which it is seen. Each game has one; a
// StageView has another for itself.
class Stage {
public:
    explicit Stage(Instance& instance) : _instance(instance) {}

    // The stage on which a node of a running game stands.
    static Stage& of(const Node& node);

    Instance& instance() const { return _instance; }
    Camera* camera() const;
    void set_camera(Camera* camera);

    // The size of its picture, in its own pixels. A coarse one makes the world look like big pixels.
    // Unless one was set, it is as large as where it is seen.
    Vec2i picture_size() const;
    void set_picture_size(std::optional<Vec2i> size) { _picture_size = size; }
    // How large the place is in which the picture is seen: the window, for the game's own stage.
    Vec2i seen_size() const;
    static constexpr Vec2i UNSEEN_SIZE{1280, 720};
    void set_seen_size(Vec2i size) { _seen_size = size; }

    std::vector<Visual*> visuals;
    std::vector<EnvironmentNode*> environments; // the first one counts
    std::vector<Sun*> suns;                     // the first one counts
    std::vector<Lamp*> lamps;
    bool has_other_shadows = false; // than when they were last drawn, and not for the sun's sake

    void draw(Renderer& renderer);

private:
    Instance& _instance;
    Ref<Camera> _camera;
    std::optional<Vec2i> _picture_size, _seen_size;
};
