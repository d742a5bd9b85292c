#pragma once

#include "engine/drawing/Shader.h"

// The shaders with which one window draws its stages. Software drivers work out both sides of every "if", and
// all of a loop once. So each light and each kind of thing has shaders of its own, which leave out whatever
// isn't there. To make one takes as long as some frames.
class StageShaders {
public:
    explicit StageShaders(Window& window) : _window(window) {}

    // What there is all over a stage. Only shaders whose files ask for it hear of it.
    struct Light {
        bool is_dark = false, is_lamplit = false, is_wet = false;
        float haze = 0;
    };
    // What only some of the things have that are drawn with one shader.
    struct Parts {
        bool is_skinned = false, is_sparse = false, is_see_through = false;
        bool is_broad = false;    // its triangles are large
        bool is_low = false;      // the sky below the horizon
        float clear_until = 0.3f; // in so much haze, no banks of fog are seen before it yet

        // Every mix of the others has its own number below this one.
        static constexpr size_t KINDS = 1 << 5;
        size_t kind() const {
            return is_skinned | is_sparse << 1 | is_see_through << 2 | is_broad << 3 | is_low << 4;
        }
    };

    // Where the next picture may bring what is still missing, such as the first glow of a lamp at dusk, each
    // makes one shader at most.
    void begin_picture(const Light& light, bool may_wait);
    // For the present light, or else that of a moment ago; none when it must wait.
    Shader* get(const std::string& name, const Parts& parts);
    void end_picture();

    // To be called for each picture that nobody sees, until all have been tried. Each makes one shader at
    // most: first what will be seen, then for all lights to come, and for things that thin out. A software
    // driver takes a tenth of a second for a new one, but remembers it, also until the next start.
    void rehearse(bool is_first, const std::function<void()>& draw);
    bool is_other_light() const { return _rehearsed_light.has_value(); }
    bool is_thinned_out() const { return _rehearsed_light == THINNED; }

private:
    struct Made {
        std::unique_ptr<Shader> shader;
        int last_seen = 0; // in which picture
    };
    // All shaders from one file, by the words that they were told.
    struct File {
        unsigned asked_for = 0;
        std::unordered_map<unsigned, Made> made;
        std::array<Shader*, Parts::KINDS> last{}; // by the parts of what they drew
        std::vector<unsigned> rehearsed;
    };

    std::unique_ptr<Shader> _make(const std::string& name, unsigned words);
    void _release_compiler();

    static constexpr int PRESENT = -1, THINNED = 8; // and between them all other lights

    Window& _window;
    std::unordered_map<std::string, File> _files;
    Light _light;
    bool _may_wait = false, _has_new = false;
    int _pictures_drawn = 0, _next_new = 0;

    std::optional<int> _rehearsed_light;
    int _next_light = PRESENT;
    bool _was_driver_busy = false;
    std::unique_ptr<Shader> _rehearsed;
    std::pair<const File*, unsigned> _rehearsed_for;
};
