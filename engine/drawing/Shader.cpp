/*
 * Builds a program from one text by compiling it twice, with different first lines for each stage,
 * and then sets its parameters. The constructor reads the file with its includes, compiles, links
 * and logs the first fault. After that, use() comes before any set(), because OpenGL hands values
 * to the program in use. The places of parameters are asked for once and then remembered.
 */
#include "engine/drawing/Shader.h"

#include <epoxy/gl.h>

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/Window.h"

namespace {

bool compile(GLuint program, GLenum stage, const std::string& text, std::string& problem) {
    const GLuint shader = glCreateShader(stage);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    GLint is_done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &is_done);
    if (!is_done) {
        char words[2000] = "";
        glGetShaderInfoLog(shader, sizeof words, nullptr, words);
        problem = words;
    }
    // A stage that failed is attached and deleted as well, so it goes with the program like the
    // others.
    glAttachShader(program, shader);
    glDeleteShader(shader); // goes with the program
    return is_done;
}

} // namespace

std::string Shader::read(Window& window, const std::string& name, int depth) {
    constexpr int MOST_DEPTH = 8;
    const std::optional<std::string> text = window.instance().content().read("shaders/" + name + ".glsl");
    // The depth ends files that include each other in a circle: the ninth level of includes is
    // refused. A refused include leaves an empty line, and the rest of the text is still used.
    if (!text || depth > MOST_DEPTH) {
        window.instance().log().error("There is no shader %s", name);
        return {};
    }
    std::string result;
    for (const std::string& line : Text::split(*text, '\n')) {
        constexpr std::string_view INCLUDE = "#include \"";
        // An include counts only at the very start of its line, and it is brought in even within
        // an #ifdef that is off. For #include "light" the name starts at 10 and the last quote is
        // at 15, which leaves 5 letters.
        if (line.starts_with(INCLUDE))
            result += read(window, line.substr(INCLUDE.size(), line.rfind('"') - INCLUDE.size()), depth + 1);
        else
            result += line;
        result += '\n';
    }
    return result;
}

Shader::Shader(Window& window, const std::string& name, const std::vector<std::string>& defines)
    : _context(window.context()), _program(window.context(), DrawingThing::Kind::PROGRAM) {
    const std::string text = read(window, name);
    // The version has to be the very first line, so the defines follow it. ES gives floats in
    // fragment shaders and shadow samplers no precision of their own, so it is named here.
    std::string head = _context->is_embedded() ? "#version 300 es\nprecision highp float;\nprecision highp "
                                                 "int;\nprecision highp sampler2DShadow;\n"
                                               : "#version 330 core\n";
    for (const std::string& word : defines) head += "#define " + word + "\n";
    std::string problem;
    const GLuint program = _program.name();
    // The #line makes the log count from the start of the text instead of the added head, though
    // lines brought in by includes count too. If the vertex stage fails, the fragment stage isn't
    // tried, so its words can't replace the first problem.
    _is_valid = compile(program, GL_VERTEX_SHADER,
                        head + "#define VERTEX\n#define PASSED out\n#line 1\n" + text, problem) &&
                compile(program, GL_FRAGMENT_SHADER,
                        head + "#define FRAGMENT\n#define PASSED in\n#line 1\n" + text, problem);
    if (_is_valid) {
        glLinkProgram(program);
        GLint is_done = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &is_done);
        _is_valid = is_done;
        char words[2000] = "";
        if (!is_done) glGetProgramInfoLog(program, sizeof words, nullptr, words);
        problem = words;
    }
    if (!_is_valid) window.instance().log().error("The shader %s doesn't work: %s", name, problem);
}

void Shader::use() {
    _context->make_current();
    glUseProgram(_is_valid ? _program.name() : 0);
}

// A name that the shader lacks is remembered too, as -1, which OpenGL passes over silently. Places
// don't change after linking, so the list never goes stale. The name is copied into a string
// because a view need not end in a zero.
int Shader::_place_of(std::string_view name) {
    for (const auto& [known, place] : _places)
        if (known == name) return place;
    _places.emplace_back(name, glGetUniformLocation(_program.name(), std::string(name).c_str()));
    return _places.back().second;
}

void Shader::set(std::string_view name, int value) { glUniform1i(_place_of(name), value); }
void Shader::set(std::string_view name, float value) { glUniform1f(_place_of(name), value); }
void Shader::set(std::string_view name, Vec2 value) { glUniform2fv(_place_of(name), 1, &value.x); }
void Shader::set(std::string_view name, Vec3 value) { glUniform3fv(_place_of(name), 1, &value.x); }
void Shader::set(std::string_view name, Vec4 value) { glUniform4fv(_place_of(name), 1, &value.x); }
void Shader::set(std::string_view name, const Mat4& value) {
    // Not transposed, since both glm and OpenGL keep matrices column by column.
    glUniformMatrix4fv(_place_of(name), 1, false, &value[0].x);
}

void Shader::set(std::string_view name, std::span<const Vec4> values) {
    // An empty span has no first element to point to, so the parameter keeps what it had.
    if (!values.empty()) glUniform4fv(_place_of(name), GLsizei(values.size()), &values[0].x);
}

void Shader::set(std::string_view name, std::span<const Mat4> values) {
    if (!values.empty()) glUniformMatrix4fv(_place_of(name), GLsizei(values.size()), false, &values[0][0].x);
}

void Shader::set(std::string_view name, const Texture& texture, int slot) {
    texture.bind(slot);
    // The parameter holds the slot, not the texture, so whatever is bound there when drawing
    // starts is what gets read.
    glUniform1i(_place_of(name), slot);
}
