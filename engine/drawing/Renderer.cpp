/*
 * Paints a stage in two steps, gathering and then drawing. draw() settles what holds for the whole
 * picture (eye, daylight, lamps, view planes), then has the stage call back into draw_mesh(),
 * which culls, uploads what is new and queues an Item per surface. The sorted queue is painted
 * with solid things first, then the sky, then see-through things. The sun map is filled beforehand
 * through the same _items and _sides, so both are set anew for the camera. Meshes and pictures on
 * the card are kept by address and dropped some time after their owners let go.
 */
#include "engine/drawing/Renderer.h"

#include <epoxy/gl.h>

#include <glm/gtc/matrix_access.hpp>

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Skeleton.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Sun.h"
#include "engine/drawing/Target.h"
#include "engine/drawing/Visual.h"
#include "engine/drawing/Window.h"

namespace {

const std::vector<Vertices::Input> VERTEX{
    {3}, {3}, {2}, {4, Vertices::BYTES}, {4, Vertices::BYTES}, {4, Vertices::BYTES}};

constexpr int SUN_MAP_SLOT = 2;

const Environment& air_of(const Stage& stage) {
    static const Environment CLEAR;
    return stage.environments.empty() || !stage.environments[0]->environment
               ? CLEAR
               : *stage.environments[0]->environment;
}

// The first sun alone counts: while it is hidden there is none, even if a second one is visible.
const Sun* sun_of(const Stage& stage) {
    return stage.suns.empty() || !stage.suns[0]->is_visible_in_tree() ? nullptr : stage.suns[0];
}

Texture::Look look_of(const Material& material) {
    if (material.has_heights) return Texture::Look::HEIGHTS;
    if (material.is_smooth) return Texture::Look::FINE;
    return material.is_tiled ? Texture::Look::TILES : Texture::Look::PIXELS;
}

// So many metres from the middle to the edge, and triangles are too large for the light of a lamp to be
// worked out at their corners.
constexpr float BROAD = 6;

enum Shine { HALO, BEAM, MIRRORED };

std::shared_ptr<const Material> halo(Shine kind) {
    const auto material = std::make_shared<Material>();
    material->shader = "halo";
    material->set("kind", float(kind));
    material->is_see_through = material->is_two_sided = true;
    return material;
}

// Fishes that are held up, splashes and the like. To a driver, their pictures differ by whether they repeat,
// and by which of their sides are powers of two.
std::shared_ptr<const Material> flat(int kind) {
    // The lowest three bits choose the case, so the kinds repeat after eight. Kind 5, for example,
    // is 3 wide, 2 high and tiled.
    const auto material = std::make_shared<Material>();
    material->shader = "flat";
    material->picture = std::make_shared<Picture>(Vec2i(kind & 1 ? 3 : 2, kind & 2 ? 3 : 2));
    material->is_tiled = kind & 4;
    material->is_see_through = true;
    return material;
}

} // namespace

Renderer::Renderer(Window& window)
    : _window(window), _shaders(window), _no_vertices(window.context(), DrawingThing::Kind::VERTICES) {
    Picture white(Vec2i(2));
    std::ranges::fill(white.pixels(), 255);
    _white = std::make_unique<Texture>(window, white, Texture::Look::TILES); // as most pictures
    _halo = Mesh::make_screen();
    _halo_material = halo(HALO);
    _beam_material = halo(BEAM);
    _mirrored_material = halo(MIRRORED);
}

Renderer::~Renderer() = default;

void Renderer::draw(Stage& stage, Target& target, bool may_wait) {
    const Camera* camera = stage.camera();
    // Set back before the early return, so that a stage without a camera reports zero triangles
    // instead of those of the picture before.
    _count = {};
    if (!camera) return;
    _stage = &stage;
    const Vec2 size = target.size();
    _eye = camera->drawn_world_transform().position;
    // The height of a pixel at distance 1, which pixel_size() multiplies by the real distance.
    // With a field of view of 90 degrees and 1000 rows it is 2 * 1 / 1000 = 0.002, so ten metres
    // away a pixel covers 0.02.
    _pixel = 2 * std::tan(glm::radians(camera->field_of_view) / 2) / size.y;
    _daylight.emplace(air_of(stage), sun_of(stage));
    _choose_lamps(camera->drawn_world_transform());
    _shaders.begin_picture({.is_dark = _daylight->is_dark(),
                            .is_lamplit = _lamps.are_lit,
                            .is_wet = air_of(stage).rain > 0,
                            .haze = _daylight->haze()},
                           may_wait);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);
    // Has to come before the target begins and before the camera's view is set, because it draws
    // elsewhere and leaves its own planes and items behind.
    _draw_sun_map(stage);
    target.begin();
    glEnable(GL_DEPTH_TEST);

    _look_from(camera->projection_matrix(size.x / size.y) * camera->view_matrix());
    _items.clear();
    stage.draw(*this);
    _draw_halos(*camera);
    if (_rehearsed_picture) {
        const Transform& eye = camera->drawn_world_transform();
        draw_mesh(_halo, _rehearsed_picture, {_eye + eye.forward(), eye.rotation, Vec3(1)}, {});
    }
    // See-through items have the turn INT_MAX, so they end up last, and two items of the same turn
    // are either both see-through or both solid. That is why looking at a's material is enough.
    std::ranges::stable_sort(_items, [](const Item& a, const Item& b) {
        if (a.turn != b.turn) return a.turn < b.turn;
        if (a.material->is_see_through) return a.distance > b.distance;
        return a.shader == b.shader ? a.distance < b.distance : a.shader < b.shader; // to change takes time
    });

    // The sun map has used a shader of its own, so none counts as current. Emptying the list makes
    // each shader get the values of this picture once, at its first use.
    _current = nullptr;
    _ready_shaders.clear();
    glFrontFace(GL_CW); // the picture's first row is the top one, so everything is drawn upside down
    const auto see_through =
        std::ranges::find_if(_items, [](const Item& item) { return item.material->is_see_through; });
    set_blend(Blend::NONE);
    glDepthMask(true);
    // A software driver paints on all cores, but only what was handed over; meanwhile this thread goes on.
    constexpr size_t TRIANGLES_AT_ONCE = 6000;
    size_t handed_over = 0;
    // With items of 2500 triangles, the third brings the sum to 7500 and causes a flush; the next
    // one follows at 15000.
    for (auto item = _items.begin(); item != see_through; ++item) {
        _draw(*item);
        if (_count.triangles - handed_over < TRIANGLES_AT_ONCE) continue;
        handed_over = _count.triangles;
        glFlush();
    }
    // Must stand between the two loops: see-through things blend with what is already there, so
    // the sky has to be behind them by then.
    _draw_sky(stage);
    set_blend(Blend::ALPHA);
    // See-through things are still tested against the depth of solid ones, but leave none
    // themselves, so they can't cut each other away.
    glDepthMask(false);
    for (auto item = see_through; item != _items.end(); ++item) _draw(*item);
    // Clearing the depth buffer obeys this mask too, so it must be on again before another picture
    // begins.
    glDepthMask(true);
    set_blend(Blend::NONE);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    // Items point into the vertices held by _meshes, so they have to go before _forget_the_dead()
    // may erase entries there.
    _items.clear();
    _shaders.end_picture();
    _forget_the_dead();
}

void Renderer::rehearse(Stage& stage, Target& target, bool is_first) {
    _shaders.rehearse(is_first, [&] {
        // draw() raises _pictures_drawn at its end, so the next rehearsed picture is of the next
        // kind. The quad has to be gone afterwards, because while it is set, sees() lets
        // everything through and _draw() shortens each draw.
        _rehearsed_picture = flat(_pictures_drawn);
        draw(stage, target, true);
        _rehearsed_picture.reset();
    });
}

// Takes the six planes straight from the matrix. A point is within the view when -w <= x <= w, and
// likewise for y and z, so the last row plus or minus the row of an axis gives a plane whose
// positive side is inside. This holds for the sun's view as well as for the camera's.
void Renderer::_look_from(const Mat4& projection) {
    _projection = projection;
    for (int axis = 0; axis < 3; ++axis) {
        const Vec4 last = glm::row(projection, 3), own = glm::row(projection, axis);
        _sides[size_t(axis) * 2] = last + own;
        _sides[size_t(axis) * 2 + 1] = last - own;
    }
    // With normals of length one, the planes yield true distances, which sees() compares with a
    // radius.
    for (Vec4& side : _sides) side /= glm::length(Vec3(side));
}

void Renderer::_choose_lamps(const Transform& camera) {
    constexpr float AHEAD = 9, FADING = 3;
    const Vec3 looked_at = camera.position + camera.forward() * AHEAD;
    std::vector<std::pair<float, const Lamp*>> near;
    for (const Lamp* lamp : _stage->lamps)
        if (lamp->energy > 0 && lamp->is_visible_in_tree())
            near.emplace_back(glm::distance(lamp->drawn_world_transform().position, looked_at), lamp);
    std::ranges::sort(near);
    _lamps.are_lit = !near.empty();
    _lamps.places.fill(Vec4(1e4f)); // far away, unless they burn
    // The next one takes over slowly.
    const float end = near.size() > MOST_LAMPS ? near[MOST_LAMPS].first : INFINITY;
    // A lamp fades as it nears the distance of the first one left out. If that one is 12 away, a
    // lamp at 10.5 burns with (12 - 10.5) / 3, half its energy, and one at 12 with none, so a swap
    // can't be seen. With four lamps or fewer, the end is infinite and all burn fully.
    for (size_t i = 0; i < std::min(near.size(), MOST_LAMPS); ++i) {
        const auto& [distance, lamp] = near[i];
        const float energy = lamp->energy * std::min((end - distance) / FADING, 1.0f);
        _lamps.places[i] = Vec4(lamp->drawn_world_transform().position, 1 / lamp->radius);
        _lamps.colors[i] = Vec4(to_light(lamp->color) * energy, 1);
    }
}

void Renderer::_draw_halos(const Camera& camera) {
    const Quat turned = camera.drawn_world_transform().rotation;
    for (const Lamp* lamp : _stage->lamps) {
        const float shine = std::max(lamp->energy, lamp->glow) * (1 - lamp->transparency);
        // Goes below zero for a lamp brighter than 1: a shine of 1.5 gives -0.5, and _draw() then
        // multiplies the alpha by 1.5. Under is_other_light() unlit lamps queue their halos too,
        // so that draw_mesh() asks for their shaders.
        const float faint = _shaders.is_other_light() ? 0 : 1 - shine;
        if (faint >= 1 || lamp->halo <= 0 || !lamp->is_visible_in_tree()) continue;
        const Vec3 place = lamp->drawn_world_transform().position, to_eye = glm::normalize(_eye - place);
        // A little nearer than the lamp, so that the lamp itself doesn't cut it.
        const Vec3 nearer = place + to_eye * (lamp->halo * 0.55f);
        draw_mesh(_halo, _halo_material, {nearer, turned, Vec3(lamp->halo * 2)}, {faint});
        // A water level of -INFINITY means that there is none below this lamp.
        if (lamp->energy > 0 && lamp->water > -INFINITY && _eye.y > lamp->water) _draw_mirrored(*lamp);
        if (lamp->beam <= 0) continue;
        constexpr double SECONDS_A_TURN = 16;
        // The remainder is taken in double, before the cast, so the beam turns smoothly however
        // long the clock has run. After 4 of the 16 seconds the angle is a quarter turn and the
        // beam lies along the x axis.
        const float angle =
            float(std::fmod(_stage->instance().clock().seconds(), SECONDS_A_TURN) / SECONDS_A_TURN * 2 * PI);
        // The beam stays level, while its quad turns about its own length until it faces the eye
        // as well as it can.
        const Vec3 along(std::sin(angle), 0, std::cos(angle)), up = glm::normalize(glm::cross(to_eye, along));
        const Quat flat = glm::quat_cast(Mat3(along, up, glm::cross(along, up)));
        draw_mesh(_halo, _beam_material, {place, flat, Vec3(lamp->beam * 2, lamp->beam * 0.16f, 1)}, {faint});
    }
}

void Renderer::_draw_mirrored(const Lamp& lamp) {
    constexpr float ABOVE_WATER = 0.05f, LONGEST = 12;
    const float level = lamp.water + ABOVE_WATER, eye_height = _eye.y - level;
    const Vec3 place = lamp.drawn_world_transform().position, foot(place.x, level, place.z);
    const Vec3 way = Vec3(_eye.x, level, _eye.z) - foot, along = glm::normalize(way);
    // By similar triangles. With the lamp 2 and the eye 6 above the water, 8 apart, this is 6 / 8
    // = 0.75, so the reflection lies a quarter of the way from the foot, 2 from the lamp and 6
    // from the eye, under equal angles.
    const float part = eye_height / (place.y - level + eye_height); // of the way is behind the mirror
    const Vec3 middle = foot + way * (1 - part);
    // Fades over the last metre before the shore: with a pond radius of 10 and a reflection 9.4
    // from its middle, 0.6 remains.
    const float inside = std::clamp(lamp.pond_radius - glm::distance(middle, lamp.pond), 0.0f, 1.0f);
    if (inside == 0) return;
    // The lower one looks across the water, the more a lying quad is foreshortened, so it is
    // stretched by distance over height. The limit keeps it from growing endlessly near the
    // horizon.
    const float size = lamp.halo * part, flat = std::min(glm::distance(middle, _eye) / eye_height, LONGEST);
    const Quat lying = glm::quat_cast(Mat3(glm::cross(along, UP), along, UP));
    draw_mesh(_halo, _mirrored_material, {middle, lying, Vec3(size * 1.5f, size * 4 * flat, 1)},
              {1 - lamp.energy * inside});
}

void Renderer::_draw_sun_map(Stage& stage) {
    if (!_daylight->has_shadows()) return;
    if (!_sun_map) _sun_map = std::make_unique<SunMap>(_window);
    // The flag is taken after the check for shadows, so a change made while the sun throws none is
    // still known when it does again. Otherwise the old map serves as long as the beam is the
    // same.
    const bool has_changed = std::exchange(stage.has_other_shadows, false);
    if (!has_changed && _sun_map->is_of(_daylight->to_beam())) return;
    const Sun& sun = *sun_of(stage);
    _sun_map->begin(_daylight->to_beam(), sun.world_transform().position, sun.shadow_radius);
    // From here sees() judges by the sun's view, so things outside the picture can still throw
    // shadows into it. Distances in draw_mesh() are still measured from the camera's eye.
    _look_from(_sun_map->view());
    _items.clear();
    stage.draw(*this);
    Shader& shader = _sun_map->use_shader();
    // The far sides of things throw the shadow, so that their near sides can't darken themselves.
    glFrontFace(GL_CW);
    glEnable(GL_CULL_FACE);
    set_blend(Blend::NONE);
    for (const Item& item : _items) {
        if (item.material->is_see_through || item.is_lines || item.look.skeleton || !item.look.throws_shadow)
            continue;
        shader.set("place", item.place);
        item.vertices->draw(Vertices::TRIANGLES, 0, item.count);
    }
}

void Renderer::draw_mesh(const std::shared_ptr<const Mesh>& mesh,
                         const std::shared_ptr<const Material>& material, const Transform& place,
                         const Look& look) {
    static const auto PLAIN = std::make_shared<const Material>();
    constexpr float FAR_PIXEL = 0.02f; // simpler shapes differ by half of it
    // The simpler mesh goes through the same test, so a chain of them is followed to its end. At
    // 0.002 per metre the change comes beyond ten metres.
    if (mesh->far && pixel_size(glm::distance(_eye, place.position)) > FAR_PIXEL)
        return draw_mesh(mesh->far, material, place, look);
    // Comes before culling because the bounds are kept there too, so even a mesh out of sight is
    // uploaded once.
    const SeenMesh& seen = _on_card(mesh);
    const float distance = glm::distance(_eye, place.to_world(seen.bounds.center()));
    const float radius = glm::length(seen.bounds.size() * place.scale) / 2;
    // The bounds don't follow the bones, which may carry a skinned mesh out of them, so such a
    // mesh is never culled here.
    if (!look.skeleton && !sees(place.to_world(seen.bounds.center()), radius)) return;
    constexpr float SMALLEST = 2; // pixels: a shell far away only costs time
    if (!look.throws_shadow && radius < SMALLEST * pixel_size(distance) && !_rehearsed_picture) return;
    // Small things before large ones: animals, props, the ground, the sea. What they hide need not be
    // painted.
    for (size_t i = 0; i < mesh->surfaces.size(); ++i) {
        const Surface& surface = mesh->surfaces[i];
        if (surface.indices.empty()) continue;
        const std::shared_ptr<const Material>& own = material           ? material
                                                     : surface.material ? surface.material
                                                                        : PLAIN;
        // Each turn spans a factor of four in size: diameters below 4 get 0, those below 16 get 1,
        // those below 64 get 2. The lower limit of 1 keeps the logarithm from going negative.
        const int turn = own->is_see_through ? INT_MAX : int(std::log2(std::max(radius * 2, 1.0f)) / 2);
        // A solid thing that fades stays among the solid ones, with a sparse shader, instead of
        // being sorted and blended.
        const bool is_sparse = (look.transparency > 0 || _shaders.is_thinned_out()) && !own->is_see_through;
        // The pointer to the vertices outlasts other meshes joining the map, whose entries don't
        // move. The skeleton in the look is a bare pointer as well and must live until the picture
        // is done. The shader may be null, and _draw() then leaves the item out.
        _items.push_back({&seen.surfaces[i], surface.indices.size(), mesh->is_lines, own,
                          _shaders.get(own->shader, {.is_skinned = mesh->is_skinned,
                                                     .is_sparse = is_sparse,
                                                     .is_see_through = own->is_see_through,
                                                     .is_broad = radius > BROAD}),
                          place.matrix(), look, turn, distance});
    }
}

bool Renderer::sees(Vec3 center, float radius) const {
    // Inside means no farther than the radius behind a plane. Near the corners of the view a ball
    // may pass although it can't be seen, which costs a draw but loses nothing.
    const auto is_inside = [&](const Vec4& side) { return glm::dot(Vec3(side), center) + side.w > -radius; };
    return _rehearsed_picture || std::ranges::all_of(_sides, is_inside);
}

void Renderer::_draw(const Item& item) {
    if (!item.shader || item.look.transparency >= 1) return; // it only throws its shadow
    Shader& shader = *item.shader;
    if (std::exchange(_current, &shader) != &shader) {
        shader.use();
        if (std::ranges::find(_ready_shaders, &shader) == _ready_shaders.end()) _set_frame(shader);
    }
    const Material& material = *item.material;
    shader.set("place", item.place);
    shader.set("color", material.color.with_alpha(material.color.a * (1 - item.look.transparency)));
    if (item.look.transparency > 0) shader.set("presence", 1 - item.look.transparency);
    shader.set("picture", material.picture ? _on_card(material.picture, look_of(material)) : *_white, 0);
    if (material.detail) shader.set("detail", _on_card(material.detail, Texture::Look::SOFT_TILES), 1);
    // Set after the color and the pictures, so a parameter of the same name wins.
    for (const auto& [name, value] : material.parameters) shader.set(name, value);
    if (item.look.skeleton) shader.set("bones", std::span<const Mat4>(item.look.skeleton->skin()));
    if (material.is_two_sided)
        glDisable(GL_CULL_FACE);
    else
        glEnable(GL_CULL_FACE);
    constexpr size_t LEAST = 6; // makes whole lines and whole triangles
    const size_t count = _rehearsed_picture ? std::min(item.count, LEAST) : item.count;
    item.vertices->draw(item.is_lines ? Vertices::LINES : Vertices::TRIANGLES, 0, count);
    _count.triangles += count / 3;
    ++_count.draws;
}

// The shader must be in use already, since its values go to the current program.
void Renderer::_set_frame(Shader& shader) {
    _ready_shaders.push_back(&shader);
    const Environment& air = air_of(*_stage);
    Mat4 upside_down(1);
    // Flips the picture top to bottom, which also reverses the winding of triangles; draw() sets
    // the front face to match.
    upside_down[1][1] = -1;
    shader.set("camera", upside_down * _projection);
    shader.set("eye", _eye);
    shader.set("eye_turn",
               Mat4(glm::mat4_cast(glm::inverse(_stage->camera()->drawn_world_transform().rotation))));
    shader.set("pixel", _pixel);
    // Starts again each hour, because a float that grew on would become too coarse for smooth
    // movement.
    shader.set("time", float(std::fmod(_stage->instance().clock().seconds(), 3600)));
    _daylight->set_on(shader);
    // The map may be left from a time when the sun threw shadows, so its being there isn't enough.
    shader.set("is_shaded", int(_sun_map && _daylight->has_shadows()));
    if (_sun_map) {
        shader.set("to_sun_map", _sun_map->to_texture());
        _sun_map->bind(SUN_MAP_SLOT);
    }
    shader.set("sun_map", SUN_MAP_SLOT); // some drivers draw nothing when it shares a slot with a picture
    shader.set("adjustment", Vec2(air.brightness, air.saturation));
    shader.set("wind", air.wind);
    shader.set("rain", air.rain);

    shader.set("lamp_places", _lamps.places);
    shader.set("lamp_colors", _lamps.colors);
}

void Renderer::_draw_sky(Stage& stage) {
    const EnvironmentNode* node = stage.environments.empty() ? nullptr : stage.environments[0];
    const Material* material = node && node->environment && node->environment->sky
                                   ? node->environment->sky->material.get()
                                   : nullptr;
    if (!material) return;
    const Camera& camera = *stage.camera();
    const Quat turned = camera.drawn_world_transform().rotation;
    const float height = std::tan(glm::radians(camera.field_of_view) / 2);
    const Vec2 size = stage.picture_size();
    // The ray through a point of the picture is ahead + x * right + y * down, with y from -1 at
    // the top to 1 at the bottom.
    const Vec3 right = turned * Vec3(height * size.x / size.y, 0, 0), down = turned * Vec3(0, -height, 0),
               ahead = turned * FORWARD;
    // Clouds and stars need no work below the horizon, which lies level because no camera leans over.
    const float horizon = std::clamp(-ahead.y / down.y, -1.0f, 1.0f);
    glDisable(GL_CULL_FACE);
    // The sky calls use() itself, so the next _draw() must not take its last shader for the
    // current one.
    _current = nullptr;
    for (const bool is_low : {false, true}) {
        Shader* found = _shaders.get(material->shader, {.is_low = is_low, .clear_until = 0});
        if (!found) continue;
        Shader& shader = *found;
        shader.use();
        _set_frame(shader);
        shader.set("right", right);
        shader.set("down", down);
        shader.set("ahead", ahead);
        shader.set("rows", is_low ? Vec2(horizon, 1) : Vec2(-1, horizon));
        shader.set("energy", node->environment->background_energy);
        for (const auto& [name, value] : material->parameters) shader.set(name, value);
        if (material->picture) shader.set("picture", _on_card(material->picture, look_of(*material)), 0);
        // The four corners come without any buffers, but a core profile still refuses to draw
        // unless a vertex array is bound.
        glBindVertexArray(_no_vertices.name());
        glDrawArrays(GL_TRIANGLE_FAN, 0, 4);
    }
}

const Renderer::SeenMesh& Renderer::_on_card(const std::shared_ptr<const Mesh>& mesh) {
    SeenMesh& seen = _meshes[mesh.get()];
    // A new mesh may get the address of a dead one, so the address alone proves nothing; the weak
    // pointer tells them apart. A new entry holds an empty one and is therefore filled.
    if (seen.mesh.lock() == mesh && seen.version == mesh->version) return seen;
    if (seen.surfaces.size() != mesh->surfaces.size()) seen.surfaces.clear();
    for (size_t i = 0; i < mesh->surfaces.size(); ++i) {
        if (i == seen.surfaces.size()) seen.surfaces.emplace_back(_window, VERTEX);
        seen.surfaces[i].write(mesh->surfaces[i].vertices);
        seen.surfaces[i].write_indices(mesh->surfaces[i].indices);
    }
    seen.mesh = mesh;
    seen.version = mesh->version;
    seen.bounds = mesh->bounds();
    return seen;
}

// The look counts when the texture is made; a material that shows the same picture later shares
// it, whatever look it asks for. A new version is written into the same texture, while a new
// picture at an old address gets its own. The pixels are uploaded before pack() is called.
const Texture& Renderer::_on_card(const std::shared_ptr<const Picture>& picture, Texture::Look look) {
    SeenPicture& seen = _pictures[picture.get()];
    if (seen.picture.lock() != picture) {
        seen = {picture, std::make_unique<Texture>(_window, *picture, look), picture->version};
        picture->pack();
    } else if (std::exchange(seen.version, picture->version) != picture->version)
        seen.texture->write({0, 0}, *picture);
    return *seen.texture;
}

void Renderer::_forget_the_dead() {
    constexpr int EVERY = 120;
    // The count goes on in rehearsals too. What died since the last sweep stays on the card until
    // the next one.
    if (++_pictures_drawn % EVERY) return;
    std::erase_if(_meshes, [](const auto& entry) { return entry.second.mesh.expired(); });
    std::erase_if(_pictures, [](const auto& entry) { return entry.second.picture.expired(); });
}
