#pragma once

#include "engine/interface/Control.h"

// A rectangle that a shader of content/shaders/ fills, such as the pattern behind a menu.
class ShadedBox : public Control {
public:
    using Parameter = std::variant<float, Vec2, Color>;

    ShadedBox() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    void set_shader(std::string name);
    void set_parameter(const std::string& name, const Parameter& value);

protected:
    void draw(Painter& painter) override;

private:
    std::string _shader;
    std::map<std::string, Parameter> _parameters;
};
