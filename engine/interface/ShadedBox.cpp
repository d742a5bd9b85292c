/*
 * Collects the name of a shader, a picture and named parameters, and hands them to the painter
 * together as one rectangle. The setters only store and ask for a redraw; draw() passes everything
 * on. Parameters from the fields, from other code and the box's own `time` all go through
 * set_parameter().
 */
#include "engine/interface/ShadedBox.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Painter.h"

namespace {

// Names and values in turn: "ground 2c8193 shapes 338c9c".
template <class T>
struct Named {
    // Kept in the order of the text, so that of a name given twice the later value stays.
    std::vector<std::pair<std::string, T>> all;
};

template <class T>
bool read_field(std::string_view text, Named<T>& named) {
    std::vector<std::string> words;
    // An odd number of words leaves a name without a value, and the whole text is refused. Without
    // the `::` this template would hide the readers for other types.
    if (!::read_field(text, words) || words.size() % 2 != 0) return false;
    for (size_t i = 0; i < words.size(); i += 2)
        if (!::read_field(words[i + 1], named.all.emplace_back(words[i], T()).second)) return false;
    return true;
}

template <class T>
void set_all(ShadedBox& box, const Named<T>& named) {
    for (const auto& [name, value] : named.all) box.set_parameter(name, value);
}

} // namespace

void ShadedBox::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("shader", &ShadedBox::set_shader);
    fields.add("picture", &ShadedBox::set_picture);
    fields.add("moving", &ShadedBox::set_moving);
    fields.add("opaque", &ShadedBox::set_opaque);
    fields.add<ShadedBox, Named<Color>>("colors", set_all<Color>);
    fields.add<ShadedBox, Named<float>>("numbers", set_all<float>);
}

void ShadedBox::set_shader(std::string name) {
    _shader = std::move(name);
    redraw();
}

void ShadedBox::set_picture(std::string path) {
    _picture = std::move(path);
    redraw();
}

void ShadedBox::set_opaque(bool is_opaque) {
    _is_opaque = is_opaque;
    redraw();
}

void ShadedBox::on_frame(double seconds) {
    constexpr double DAY = 86400; // so that the shader's short numbers stay exact
    // The time runs on while the box is hidden; only the shader is not told. Just below a day a
    // float still tells steps of 1/128 second apart.
    _time = std::fmod(_time + seconds, DAY);
    if (is_visible_in_tree()) set_parameter("time", float(_time));
}

void ShadedBox::set_parameter(const std::string& name, const Parameter& value) {
    // try_emplace() leaves a known value alone, so it can be compared first: setting the same
    // again causes no redraw.
    if (const auto [place, is_new] = _parameters.try_emplace(name, value); !is_new) {
        if (place->second == value) return;
        place->second = value;
    }
    redraw();
}

void ShadedBox::draw(Painter& painter) {
    if (_shader.empty()) return;
    const auto picture = _picture.empty() ? nullptr : instance().content().get<Picture>(_picture);
    // Holds its own copy of the parameters, so later changes do not reach a call that is still to
    // come. The visit picks the Shader::set() for the type that is held.
    const auto set_parameters = [parameters = _parameters](Shader& shader) {
        for (const auto& [name, value] : parameters)
            std::visit([&](const auto& known) { shader.set(name, known); }, value);
    };
    painter.shaded(rect(), _shader, set_parameters, picture, _is_opaque);
}
