#include "engine/drawing/StageShaders.h"

#include <epoxy/gl.h>

#include <chrono>

#include "engine/core/Text.h"
#include "engine/drawing/Window.h"
#include "engine/system/Memory.h"

namespace {

// What a file can ask for by #ifdef.
enum Word : unsigned {
    DARK = 1,
    WET = 2,
    FOGGY = 4,
    LAMPLIT = 8,
    BROAD = 16,
    LOW = 32,
    SKINNED = 64,
    SPARSE = 128,
    SEE_THROUGH = 256
};
constexpr std::pair<Word, const char*> WORDS[] = {
    {DARK, "DARK"}, {WET, "WET"},         {FOGGY, "FOGGY"},   {LAMPLIT, "LAMPLIT"},        {BROAD, "BROAD"},
    {LOW, "LOW"},   {SKINNED, "SKINNED"}, {SPARSE, "SPARSE"}, {SEE_THROUGH, "SEE_THROUGH"}};

constexpr int MOMENT = 4; // pictures

unsigned words_asked_for(const std::string& text) {
    // Drivers also make a shader anew for each way of blending, and remember only the first until the next
    // start. So blended things have their own, whatever the file says.
    unsigned asked_for = SEE_THROUGH;
    for (const std::string& line : Text::split(text, '\n'))
        for (const auto& [word, name] : WORDS)
            if (line.starts_with("#if") && line.find(name) != line.npos) asked_for |= word;
    return asked_for;
}

} // namespace

void StageShaders::begin_picture(const Light& light, bool may_wait) {
    static_assert((DARK | WET | FOGGY) == THINNED - 1, "each number below THINNED is a light, word by word");
    _light = light;
    if (_rehearsed_light)
        _light = {.is_dark = bool(*_rehearsed_light & DARK),
                  .is_lamplit = bool(*_rehearsed_light & DARK),
                  .is_wet = bool(*_rehearsed_light & WET),
                  .haze = *_rehearsed_light & FOGGY ? 1.0f : 0.0f};
    _may_wait = may_wait;
    _has_new = false;
}

Shader* StageShaders::get(const std::string& name, const Parts& parts) {
    File& file = _files[name];
    if (!file.asked_for) file.asked_for = words_asked_for(Shader::read(_window, name));
    // What thins out is little and soon gone, so that one shader does for every light.
    const bool has_all = parts.is_sparse;
    const auto tell = [&](Word word, bool is_there) { return is_there ? word & file.asked_for : 0u; };
    const unsigned all_over = tell(LAMPLIT, has_all || _light.is_lamplit) |
                              tell(WET, has_all || _light.is_wet) |
                              tell(FOGGY, has_all || _light.haze > parts.clear_until);
    const unsigned words = all_over | tell(DARK, _light.is_dark) | tell(LOW, parts.is_low) |
                           tell(BROAD, parts.is_broad && all_over && !has_all) |
                           tell(SKINNED, parts.is_skinned) | tell(SPARSE, parts.is_sparse) |
                           tell(SEE_THROUGH, parts.is_see_through);
    Shader*& last = file.last[parts.kind()];
    if (const auto known = file.made.find(words); known != file.made.end()) {
        known->second.last_seen = _pictures_drawn;
        return last = known->second.shader.get();
    }
    if (_rehearsed_light) {
        if (_rehearsed && _rehearsed_for == std::pair<const File*, unsigned>(&file, words))
            return _rehearsed.get();
        if (_has_new || std::ranges::find(file.rehearsed, words) != file.rehearsed.end()) return last;
        file.rehearsed.push_back(words);
        _rehearsed_for = {&file, words};
        _rehearsed = _make(name, words);
        return _rehearsed.get();
    }
    // One a moment, so that each can take the room of the one whose turn is over.
    if (_may_wait && (_has_new || (last && _pictures_drawn < _next_new))) return last;
    _next_new = _pictures_drawn + MOMENT;
    Made& made = file.made[words] = {_make(name, words), _pictures_drawn};
    return last = made.shader.get();
}

std::unique_ptr<Shader> StageShaders::_make(const std::string& name, unsigned words) {
    _has_new = true;
    std::vector<std::string> defines;
    for (const auto& [word, define] : WORDS)
        if (words & word) defines.emplace_back(define);
    return std::make_unique<Shader>(_window, name, defines);
}

void StageShaders::end_picture() {
    constexpr int EVERY = 120;
    const bool is_due = ++_pictures_drawn % EVERY == 0;
    if (!is_due && _pictures_drawn != _next_new) return;
    // A shader takes a megabyte. Those of a light that is over can go: the driver makes them again at once.
    for (auto& [name, file] : _files)
        std::erase_if(file.made, [&](const auto& entry) {
            const auto& [shader, last_seen] = entry.second;
            return last_seen + MOMENT < _pictures_drawn &&
                   std::ranges::find(file.last, shader.get()) == file.last.end();
        });
    if (is_due) _release_compiler();
}

void StageShaders::rehearse(bool is_first, const std::function<void()>& draw) {
    using Steady = std::chrono::steady_clock;
    constexpr auto LONG = std::chrono::milliseconds(35);
    if (is_first) {
        _next_light = PRESENT;
        for (auto& [name, file] : _files) file.rehearsed.clear();
    }
    if (_next_light > THINNED) return;
    const Steady::time_point start = Steady::now();
    if (_next_light != PRESENT) _rehearsed_light = _next_light;
    draw();
    _rehearsed.reset(); // the driver goes on knowing it
    _was_driver_busy |= _rehearsed_light && Steady::now() - start > LONG;
    _rehearsed_light.reset();
    if (_has_new || ++_next_light <= THINNED) return;
    // The driver's compiler has had its say, and leaves tens of megabytes behind.
    _release_compiler();
    if (std::exchange(_was_driver_busy, false)) Memory::give_back_what_is_free();
}

void StageShaders::_release_compiler() {
    if (_window.context()->is_embedded() || epoxy_has_gl_extension("GL_ARB_ES2_compatibility"))
        glReleaseShaderCompiler();
}
