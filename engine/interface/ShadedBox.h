#pragma once

#include <map>
#include <string>
#include <variant>

#include "engine/core/Math.h"
#include "engine/interface/Control.h"

// A rectangle that a shader of content/shaders/ fills, such as the pattern behind a menu.
class ShadedBox : public Control {
public:
    using Parameter = std::variant<float, Vec2, Color>;

    ShadedBox() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    void set_shader(std::string name);
    void set_picture(std::string path); // from content/
    // Hands the shader the seconds that have passed, as `time`.
    void set_moving(bool is_moving) { set_frame_enabled(is_moving); }
    // For a shader that lets nothing through: what lies behind then costs nothing.
    void set_opaque(bool is_opaque);
    void set_parameter(const std::string& name, const Parameter& value);

protected:
    void draw(Painter& painter) override;
    void on_frame(double seconds) override;

private:
    std::string _shader, _picture;
    double _time = 0;
    bool _is_opaque = false;
    std::map<std::string, Parameter> _parameters;
};
