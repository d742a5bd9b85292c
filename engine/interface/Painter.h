#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "engine/drawing/Shader.h"
#include "engine/drawing/Target.h"
#include "engine/drawing/Vertices.h"
#include "engine/interface/Style.h"
#include "engine/interface/TextLayout.h"
#include "engine/interface/Transform2D.h"

class Control;
class ControlLayer;

// Draws what controls ask for, in their own units. Boxes end on whole pixels; only letters and lines are
// smooth.
class Painter {
public:
    // How far a control may draw outside its rectangle and still be seen there while the rectangle is not.
    static constexpr float OVERHANG = 100;

    explicit Painter(Window& window);
    ~Painter();

    void fill(const Rect& rect, const Color& color);
    void box(const Rect& rect, const Style& style);
    // The mark of the focus, a little inside the edge.
    void ring(const Rect& rect, const Style& around, const Color& color);
    // One whose middle sees all its corners, in either direction.
    void polygon(std::span<const Vec2> points, const Color& color);
    void circle(Vec2 center, float radius, const Color& color);
    void ellipse(const Rect& rect, const Color& color);
    void line(std::span<const Vec2> points, float width, const Color& color);
    // A part of a picture, stretched; the whole one without a part.
    void picture(const std::shared_ptr<const Picture>& picture, const Rect& rect, const Color& tint = {},
                 const Rect& part = {}, Texture::Look look = Texture::Look::PIXELS);
    void texture(const Texture& texture, const Rect& rect, const Color& tint = {}, const Rect& part = {});
    // With its upper left corner at a point. Of the characters only those before one, or between two, when
    // told.
    void text(const TextLayout& text, Vec2 at, const Color& color, size_t end = SIZE_MAX, size_t first = 0);
    // Fills a rectangle with a shader of content/shaders/, which gets `texture_place` from 0 to 1, its `size`
    // in pixels and a `picture`. An opaque one lets nothing through.
    void shaded(const Rect& rect, const std::string& shader, std::function<void(Shader&)> set_parameters,
                const std::shared_ptr<const Picture>& picture = nullptr, bool is_opaque = false,
                const Color& tint = {});

    // Cuts off whatever this control draws from now on outside a rectangle.
    void clip(const Rect& rect);
    // What can be seen of the control that is being drawn, in its own units.
    Rect visible_part() const;

    // How long one pixel of the layer is, in the units of the control that is being drawn.
    float pixel() const { return 1 / std::max(_transform.size(), 1e-6f); }

    Window& window() { return _window; }
    // Lets go of all pictures until they are seen again. For when a screen ends that had large ones.
    void forget_pictures();

    // What the picture of a layer shows, and where.
    struct Painted {
        std::vector<uint8_t> cells; // in which there is something to see
        std::vector<Rect> parts;    // the same, joined
        std::vector<Rect> opaque_parts;
        bool hides_all = false; // something opaque covers everything
    };
    // Draws all controls of a layer; with a part, only that anew, where nothing else has changed.
    void paint(ControlLayer& layer, Target& target, Painted& painted, const std::optional<Rect>& part);

private:
    struct Corner {
        Vec2 place, texture_place;
        uint8_t color[4];
    };
    struct Batch {
        const Texture* texture; // none for a large shape of one colour
        bool is_opaque;
        std::optional<Rect> clip;
        size_t first;
        std::string shader;
        std::function<void(Shader&)> set_parameters;
        Vec2 size{0, 0};
    };
    struct Letter {
        Vec2i place, size, bearing;
    };
    struct LetterKey {
        const Font::Face* face;
        uint32_t glyph;
        int size, step;
        auto operator<=>(const LetterKey&) const = default;
    };

    struct Kept {
        std::weak_ptr<const Picture> picture;
        Texture texture;
        bool is_opaque;
    };

    void _paint(Control& control, const Transform2D& above, float opacity);
    // Whether the control that is being drawn, or something inside it, may be seen.
    bool _is_seen(const Control& control) const;
    // Of a text with its upper left corner at a point, the lines that may be seen.
    std::span<const TextLayout::Glyph> _seen_glyphs(const TextLayout& text, Vec2 at) const;
    // Before an opaque rectangle is drawn: what it covers need not be.
    void _cover(const Rect& on_target);
    void _keep_opaque(const Rect& place);
    void _use(const Texture* texture, bool is_opaque = false);
    void _texture(const Texture& texture, const Rect& rect, const Color& tint, const Rect& part,
                  bool is_opaque);
    void _corner(Vec2 on_target, Vec2 texture_place, const std::array<uint8_t, 4>& color);
    void _triangle_fan(std::span<const Vec2> points, const Color& color);
    std::array<uint8_t, 4> _premultiplied(const Color& color) const;
    using Radii = std::array<Vec2, 4>; // of an oval at each corner, clockwise from the upper left one
    // Round corners are larger by so much, as those of a shadow are; square ones stay square.
    std::vector<Vec2> _rounded(const Rect& rect, const Radii& radii, float more, int steps) const;
    void _ring(std::span<const Vec2> outer, std::span<const Vec2> inner, const Color& color);
    bool _is_upright() const;
    Rect _on_whole_pixels(const Rect& rect) const;
    // A picture keeps its size in whole pixels wherever it floats, or rows of it would come and go.
    Rect _place_of_picture(const Rect& rect) const;
    void _rectangle(const Rect& rect, Vec2 least, Vec2 most, const Color& tint); // of a texture
    // Nothing while the sheet of letters is full.
    const Letter* _letter(const Font::Face& face, uint32_t glyph, float pixels, int step);
    const Kept& _texture_of(const std::shared_ptr<const Picture>& picture, Texture::Look look);
    void _find_drawn_parts(Painted& painted) const;
    void _flush(Target& target, const std::optional<Rect>& part);

    Window& _window;
    Shader _shader, _plain_shader;
    Vertices _vertices;
    std::vector<Corner> _corners;
    std::vector<Batch> _batches;

    Texture _letters; // its first pixel is white, for everything without a picture
    std::map<LetterKey, Letter> _known_letters;
    Vec2i _next_letter{3, 1};
    int _row_height = 0;
    bool _letters_are_full = false;

    std::map<std::pair<const Picture*, Texture::Look>, Kept> _textures;
    std::map<std::string, Shader> _shaders;

    // Of the control that is being drawn.
    Transform2D _transform;
    float _opacity = 1;
    std::optional<Rect> _clip;
    Vec2 _target_size{0, 0};
    bool _hides_all = false;
    std::vector<Rect> _opaque_parts;
};
