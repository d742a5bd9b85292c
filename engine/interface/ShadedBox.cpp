#include "engine/interface/ShadedBox.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Painter.h"

void ShadedBox::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("shader", &ShadedBox::set_shader);
    fields.add("picture", &ShadedBox::set_picture);
    fields.add("moving", &ShadedBox::set_moving);
    // Names and colours in turn: "ground 2c8193 shapes 338c9c".
    fields.add<ShadedBox, std::vector<std::string>>(
        "colors", [](ShadedBox& box, const std::vector<std::string>& words) {
            for (size_t i = 0; i + 1 < words.size(); i += 2)
                box.set_parameter(words[i], Color::from_hex(words[i + 1]));
        });
    // And names and numbers: "display_scale 0.85".
    fields.add<ShadedBox, std::vector<std::string>>(
        "numbers", [](ShadedBox& box, const std::vector<std::string>& words) {
            for (size_t i = 0; i + 1 < words.size(); i += 2)
                if (float number; read_field(words[i + 1], number)) box.set_parameter(words[i], number);
        });
}

void ShadedBox::set_shader(std::string name) {
    _shader = std::move(name);
    redraw();
}

void ShadedBox::set_picture(std::string path) {
    _picture = std::move(path);
    redraw();
}

void ShadedBox::on_frame(double seconds) {
    constexpr double DAY = 86400; // so that the shader's short numbers stay exact
    _time = std::fmod(_time + seconds, DAY);
    if (is_visible_in_tree()) set_parameter("time", float(_time));
}

void ShadedBox::set_parameter(const std::string& name, const Parameter& value) {
    if (const auto [place, is_new] = _parameters.try_emplace(name, value); !is_new) {
        if (place->second == value) return;
        place->second = value;
    }
    redraw();
}

void ShadedBox::draw(Painter& painter) {
    if (_shader.empty()) return;
    const auto picture = _picture.empty() ? nullptr : instance().content().get<Picture>(_picture);
    const auto set_parameters = [parameters = _parameters](Shader& shader) {
        for (const auto& [name, value] : parameters)
            std::visit([&](const auto& known) { shader.set(name, known); }, value);
    };
    painter.shaded(rect(), _shader, set_parameters, picture);
}
