#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/drawing/Daylight.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Shader.h"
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

    // The target needs depth. To make a shader takes as long as some frames. Where the next picture may bring
    // what is still missing, such as the first glow of a lamp at dusk, each picture makes one at most.
    void draw(Stage& stage, Target& target, bool may_wait = false);
    // To be called for each picture that nobody sees. Each call makes one shader at most: first what will be
    // seen, then for all lights to come, and for things that thin out, unless the driver turns out to know
    // them. Drivers remember shaders, also until the next start, but a software driver takes a tenth of a
    // second for a new one.
    void rehearse(Stage& stage, Target& target);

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
    struct SeenShader {
        std::unique_ptr<Shader> shader;
        int last_seen = 0; // in which picture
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
    // What only some of the things have that are drawn with one shader.
    struct Parts {
        bool is_skinned = false, is_sparse = false, is_see_through = false;
        bool is_broad = false; // its triangles are large
        bool is_low = false;   // the sky below the horizon
    };
    // For the present light, or else that of a moment ago; none when it must wait.
    Shader* _shader(const std::string& name, const Parts& parts);
    void _look_from(const Mat4& projection);
    void _draw_sun_map(Stage& stage);
    void _choose_lamps(const Transform& camera);
    void _draw_halos(const Camera& camera);
    void _draw_mirrored(const Lamp& lamp);
    void _draw_sky(Stage& stage);
    void _draw(const Item& item);
    void _set_frame(Shader& shader);
    void _forget_the_dead();
    void _release_compiler();

    Window& _window;
    std::unordered_map<std::string, SeenShader> _shaders;
    std::unordered_map<std::string, std::array<Shader*, 32>> _last_shaders; // by their parts
    std::unique_ptr<Shader> _shadow;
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
    };

    // Of the picture that is being drawn
    Stage* _stage = nullptr;
    std::optional<Daylight> _daylight;
    Lamps _lamps;
    bool _is_dark = false, _is_lamplit = false, _is_wet = false;
    float _haze = 0;
    bool _may_wait = false, _has_new_shader = false;

    enum Light { PRESENT = -1, DARK = 1, WET = 2, FOGGY = 4, THINNED = 8 };
    std::optional<int> _rehearsed_light;
    int _next_light = PRESENT;
    bool _has_begun_light = false, _has_made_light = false;
    std::unique_ptr<Shader> _rehearsed;
    std::string _rehearsed_name;
    std::shared_ptr<const Material> _rehearsed_picture; // each time another one
    std::unordered_set<std::string> _rehearsed_names;
    std::vector<Item> _items;
    std::vector<Shader*> _ready_shaders;
    Shader* _current = nullptr;
    Mat4 _projection{1};
    std::array<Vec4, 6> _sides{}; // planes of what the camera sees
    Vec3 _eye{0};
    float _pixel = 0;
    Count _count;
    int _pictures_drawn = 0, _next_new_shader = 0;
};
