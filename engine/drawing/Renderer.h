#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/drawing/Daylight.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/StageShaders.h"
#include "engine/drawing/SunMap.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/Vertices.h"

class Camera;
class Lamp;
class Skeleton;
class Stage;
class Target;
class Window;
struct Material;

// Draws stages. Keeps what the graphics card holds for one window: shaders, and whatever meshes and pictures
// were seen.
class Renderer {
public:
    explicit Renderer(Window& window);
    ~Renderer();

    // The target needs depth. What still lacks a shader may wait for one of the next pictures.
    void draw(Stage& stage, Target& target, bool may_wait = false);
    // To be called for each picture that nobody sees, so that all shaders are there when somebody looks. The
    // first one begins anew, with whatever the stage holds now.
    void rehearse(Stage& stage, Target& target, bool is_first);

    // ---- For what is being drawn

    struct Look {
        float transparency = 0;
        const Skeleton* skeleton = nullptr; // whose bones a skinned mesh follows
        bool throws_shadow = true;
    };
    // Draws all surfaces of a mesh there. Without a material each is drawn by its own.
    void draw_mesh(const std::shared_ptr<const Mesh>& mesh, const std::shared_ptr<const Material>& material,
                   const Transform& place, const Look& look);
    Vec3 eye() const { return _eye; }
    // How large one pixel of the picture is in the world, so far from the eye.
    float pixel_size(float distance) const { return _pixel * distance; }
    // Whether a part of that ball may lie within the picture.
    bool sees(Vec3 center, float radius) const;

    // How many triangles and draws the last picture took.
    struct Count {
        size_t triangles = 0, draws = 0;
    };
    const Count& count() const { return _count; }

private:
    struct SeenMesh {
        std::weak_ptr<const Mesh> mesh;
        int version = -1;
        std::vector<Vertices> surfaces;
        Bounds bounds;
    };
    struct SeenPicture {
        std::weak_ptr<const Picture> picture;
        std::unique_ptr<Texture> texture;
        int version = 0;
    };
    // One surface that waits for its turn.
    struct Item {
        const Vertices* vertices;
        size_t count;
        bool is_lines;
        std::shared_ptr<const Material> material;
        Shader* shader;
        Mat4 place;
        Look look;
        int turn;       // solid things go by kind,
        float distance; // see-through ones from far to near
    };

    const SeenMesh& _on_card(const std::shared_ptr<const Mesh>& mesh);
    const Texture& _on_card(const std::shared_ptr<const Picture>& picture, Texture::Look look);
    void _look_from(const Mat4& projection);
    void _draw_sun_map(Stage& stage);
    void _choose_lamps(const Transform& camera);
    void _draw_halos(const Camera& camera);
    void _draw_mirrored(const Lamp& lamp);
    void _draw_sky(Stage& stage);
    void _draw(const Item& item);
    void _set_frame(Shader& shader);
    void _forget_the_dead();

    Window& _window;
    StageShaders _shaders;
    std::unordered_map<const Mesh*, SeenMesh> _meshes;
    std::unordered_map<const Picture*, SeenPicture> _pictures;
    std::unique_ptr<Texture> _white;
    std::shared_ptr<const Mesh> _halo;
    std::shared_ptr<const Material> _halo_material, _beam_material, _mirrored_material;
    std::unique_ptr<SunMap> _sun_map; // made when the first sun throws shadows
    DrawingThing _no_vertices;

    // The lamps nearest to what one looks at. Only they light what is around them.
    static constexpr size_t MOST_LAMPS = 4;
    struct Lamps {
        std::array<Vec4, MOST_LAMPS> places{}, colors{};
        bool are_lit = false;
    };

    // Of the picture that is being drawn
    Stage* _stage = nullptr;
    std::optional<Daylight> _daylight;
    Lamps _lamps;
    std::shared_ptr<const Material> _rehearsed_picture; // each time another one
    std::vector<Item> _items;
    std::vector<Shader*> _ready_shaders;
    Shader* _current = nullptr;
    Mat4 _projection{1};
    std::array<Vec4, 6> _sides{}; // planes of what the camera sees
    Vec3 _eye{0};
    float _pixel = 0;
    Count _count;
    int _pictures_drawn = 0;
};
