/*
 * Opens an SDL window with a GL context, turns SDL's events into input for the game and puts each
 * picture together. take() translates events, with positions turned from the window's points into
 * pixels, and _push() hands them on. draw() first asks the layers for their pictures, lowest
 * first, then draws the world or rehearses it, and _join() lays them over each other. The layers'
 * results stay in _seen, from which picture() can join them once more. _size is in pixels and
 * changes in _update_size() only.
 */
#include "engine/drawing/Window.h"

#include <epoxy/gl.h>

#include <SDL2/SDL.h>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Target.h"
#include "engine/input/Input.h"
#include "engine/system/Desktop.h"
#include "engine/system/Memory.h"

namespace {

SDL_Window* sdl(void* window) { return static_cast<SDL_Window*>(window); }

Key key_of_place(SDL_Scancode place) {
    // The signs stand in the order of SDL's scancodes, so the distance from SDL_SCANCODE_1 is the
    // index: SDL_SCANCODE_3 is 2 farther and gives "3". The backslash is there twice because two
    // scancodes in a row stand for it.
    constexpr std::string_view DIGITS_AND_SIGNS = "1234567890\r\033\b\t -=[]\\\\;'`,./";
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return Key('a' + place - SDL_SCANCODE_A);
    if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_SLASH)
        return key_of(DIGITS_AND_SIGNS[size_t(place - SDL_SCANCODE_1)]);
    if (place == SDL_SCANCODE_DELETE) return Key::DELETE;
    // Gives the number that SDL also uses as the keycode of keys without a character, such as the
    // arrows.
    return Key(SDL_SCANCODE_TO_KEYCODE(place));
}

MouseButton button_of(uint8_t button) {
    switch (button) {
    case SDL_BUTTON_LEFT:
        return MouseButton::LEFT;
    case SDL_BUTTON_RIGHT:
        return MouseButton::RIGHT;
    case SDL_BUTTON_MIDDLE:
        return MouseButton::MIDDLE;
    default:
        return MouseButton::NONE;
    }
}

// What a key types comes right behind it. While nobody listens for text, the key itself must tell, and
// doesn't know the signs that need Shift.
std::string text_of(const SDL_Keysym& key) {
    if (SDL_IsTextInputActive()) {
        SDL_Event next;
        const auto look = [&](SDL_eventaction action) {
            return SDL_PeepEvents(&next, 1, action, SDL_FIRSTEVENT, SDL_LASTEVENT) == 1 &&
                   next.type == SDL_TEXTINPUT;
        };
        // Peeks first, so that an event of another type stays in the queue. A text event is taken
        // out, or take() would report the same text a second time.
        return look(SDL_PEEKEVENT) && look(SDL_GETEVENT) ? Text::valid_utf8(next.text.text) : "";
    }
    // The keypad's divide key has a keycode beyond the characters and would be dropped below.
    char32_t character = key.sym == SDLK_KP_DIVIDE ? U'/' : char32_t(key.sym);
    const bool is_latin = character >= 'a' && character <= 'z', has_shift = key.mod & KMOD_SHIFT;
    if (character < ' ' || character == SDLK_DELETE || character >= SDLK_SCANCODE_MASK ||
        key.mod & (KMOD_CTRL | KMOD_ALT | KMOD_GUI) || (has_shift && !is_latin && character < 128))
        return {};
    // Shift and Caps Lock cancel each other: either alone makes "A" of "a", both together leave it
    // small.
    if (is_latin && has_shift != bool(key.mod & KMOD_CAPS)) character -= 'a' - 'A';
    return Text::from_code_points({&character, 1});
}

// The size it can have there, and whether its frame and the panels leave it all of that: where they don't,
// the desktop itself makes it as large as can be.
uint32_t fit_into_display(Vec2i& size) {
    constexpr Vec2i FRAME(48); // rather more than less
    SDL_Rect room;
    // Without known bounds the size stays as it was asked for.
    if (SDL_GetDisplayUsableBounds(0, &room) != 0) return 0;
    const Vec2i most(room.w, room.h);
    // With 1040 usable rows, a height of 1000 fits but 1048 with the frame doesn't: the height
    // stays, and the window opens maximized.
    const bool is_tight = size + FRAME != glm::min(size + FRAME, most);
    size = glm::min(size, most);
    return is_tight ? SDL_WINDOW_MAXIMIZED : 0;
}

// From SDL's mask to bits numbered by MouseButton, as _held_buttons and the input events have
// them.
uint32_t held_buttons(uint32_t state) {
    uint32_t held = 0;
    for (const uint8_t button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE})
        if (state & SDL_BUTTON(button)) held |= 1u << int(button_of(button));
    return held;
}

} // namespace

Window::Window(Instance& instance, Vec2i size) : _instance(instance) {
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    const char* driver = SDL_GetCurrentVideoDriver();
    const bool is_unseen = driver && driver == std::string_view("offscreen");
    // Whoever asks for the offscreen driver by a hint gets past this, and has a window that nobody
    // sees.
    if (is_unseen && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) { // taken for want of a better one
        instance.log().error("There is no display to open a window on");
        return;
    }
    const uint32_t fitting = is_unseen ? 0 : fit_into_display(size);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // the world has a depth of its own
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    // Where there is only the second of these, not even a window can be had for the first.
    for (const auto& [profile, minor] :
         {std::pair(SDL_GL_CONTEXT_PROFILE_CORE, 3), std::pair(SDL_GL_CONTEXT_PROFILE_ES, 0)}) {
        // First OpenGL 3.3 core, then OpenGL ES 3.0. SDL reads these attributes when it creates a
        // window, so each try needs a new one.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, profile);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
        _window =
            SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | fitting);
        if (_window) _context = std::make_shared<DrawingContext>(_window);
        if (is_valid()) break;
        // Leaves null behind, so that neither id() nor the destructor touches a window that is
        // gone.
        if (_window) SDL_DestroyWindow(sdl(std::exchange(_window, nullptr)));
    }
    if (!is_valid()) {
        instance.log().error("The window can't be opened: %s", SDL_GetError());
        return;
    }
    Desktop::end_with_display(sdl(_window));
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // for the layout of the keyboard
    _rest_text_input();
    // A core profile draws nothing without a bound array object, even if no vertex is read from a
    // buffer, as in _join().
    _no_vertices = DrawingThing(_context, DrawingThing::Kind::VERTICES);
    _renderer = std::make_unique<Renderer>(*this);
    _update_size();
    instance.platform().add_window(*this);
}

Window::~Window() {
    _instance.platform().remove_window(*this);
    // The order counts: what was made in the context goes before the context, and that before its
    // window.
    _world.reset();
    _renderer.reset();
    _joining.clear();
    _no_vertices = {};
    _context.reset();
    if (_window) SDL_DestroyWindow(sdl(_window));
    Memory::give_back_what_is_free(); // most of a game's was for what is seen
}

uint32_t Window::id() const { return _window ? SDL_GetWindowID(sdl(_window)) : 0; }
void Window::set_title(const std::string& title) { SDL_SetWindowTitle(sdl(_window), title.c_str()); }

void Window::set_icon(const Picture& picture) {
    // The surface only borrows the pixels, so freeing it leaves those of the picture alone.
    SDL_Surface* icon =
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(picture.pixels().data()), picture.size.x,
                                           picture.size.y, 32, 4 * picture.size.x, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(sdl(_window), icon); // it keeps a copy
    SDL_FreeSurface(icon);
}

void Window::set_size(Vec2i size) {
    SDL_SetWindowSize(sdl(_window), size.x, size.y);
    _update_size();
}

void Window::_update_size() {
    Vec2i size;
    // In pixels, of which a dense display has more than the window has points.
    SDL_GL_GetDrawableSize(sdl(_window), &size.x, &size.y);
    // A size of 0 would break the divisions by _size and the targets made from it.
    size = glm::max(size, Vec2i(1));
    // Listeners hear only of a real change, and find the new size already in place.
    if (std::exchange(_size, size) != size) size_changed.emit();
}

bool Window::is_shown() const {
    return !(SDL_GetWindowFlags(sdl(_window)) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
}

void Window::set_leaving(bool is_leaving) {
    constexpr int MOST_SECONDS_TO_SAVE = 60;
    if (!is_leaving && !_instance.is_running()) return; // somebody has closed the game meanwhile
    is_leaving ? SDL_HideWindow(sdl(_window)) : SDL_ShowWindow(sdl(_window));
    Desktop::end_within(is_leaving ? MOST_SECONDS_TO_SAVE : 0);
    leaving_changed.emit(is_leaving); // last: whoever hears of it may have to wait for a disk
}

double Window::frames_per_second() const {
    constexpr double UNSEEN = 30;
    if (!is_shown()) return UNSEEN;
    SDL_DisplayMode mode;
    // SDL reports a rate of 0 when it doesn't know it. Then 60 is assumed.
    const bool is_known = SDL_GetWindowDisplayMode(sdl(_window), &mode) == 0 && mode.refresh_rate > 0;
    return is_known ? mode.refresh_rate : 60;
}

void Window::add_layer(Layer& layer, int height) {
    // Finds the place behind all layers of the same height, so that the latest of them lies on
    // top. With heights 0, 5, 5 and 9, another 5 goes before the 9.
    const auto above = std::ranges::upper_bound(_layers, height, {}, &Placed::height);
    _layers.insert(above, {&layer, height});
}

void Window::remove_layer(Layer& layer) {
    std::erase_if(_layers, [&](const Placed& placed) { return placed.layer == &layer; });
    // Otherwise picture() could still show what the removed layer drew last.
    _seen.clear();
}

void Window::draw() {
    if (!is_shown()) return;
    _context->make_current();
    _seen.clear();
    // There is a world to see if the stage has a camera, until a layer below says that it hides
    // all.
    const bool was_world_seen = std::exchange(_is_world_seen, _instance.stage().camera());
    // Goes through a copy, so that a layer may add or remove layers while it draws.
    for (const Placed& placed : std::vector(_layers)) {
        Layer::Result result = placed.layer->draw(*this);
        if (!result.picture) continue;
        // Drops what lower layers have given; higher ones still join on top.
        if (result.hides_all) {
            _seen.clear();
            _is_world_seen = false;
        }
        _seen.push_back(std::move(result));
    }
    // Whoever comes back to the world sees no light of an hour ago: it begins anew, and waits for nothing.
    if (_is_world_seen && !was_world_seen) _world.reset();
    // Comes after the layers, since only then _seen tells which parts of the world are covered.
    _draw_world();
    // The layers and the world leave targets of their own bound. Framebuffer 0 is the window
    // itself, whose rows begin at the bottom, hence the true for _join().
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, _size.x, _size.y);
    _join(true);
    SDL_GL_SwapWindow(sdl(_window));
    _wait_for_last_picture();
}

// Some drivers let us run ahead for dozens of pictures. Each takes megabytes until it is finished, and is
// seen late.
void Window::_wait_for_last_picture() {
    // In nanoseconds, so one second at most, even if the driver hangs.
    constexpr GLuint64 LONGEST = 1'000'000'000;
    // Sets a fence behind the picture just sent and waits for that of the one before. So the
    // processor is ahead by one picture, not by dozens.
    void* last = std::exchange(_last_picture, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
    if (!last) return;
    glClientWaitSync(GLsync(last), GL_SYNC_FLUSH_COMMANDS_BIT, LONGEST);
    glDeleteSync(GLsync(last));
}

void Window::_draw_world() {
    Stage& stage = _instance.stage();
    if (!stage.camera()) return _world.reset();
    constexpr Vec2i LARGE_ENOUGH(640, 360); // for a rehearsal
    // A world that nobody sees is drawn smaller to save time: 1280 by 720 becomes 640 by 360.
    const Vec2i size = _is_world_seen ? stage.picture_size() : glm::min(stage.picture_size(), LARGE_ENOUGH);
    // Asked before the target is made. A mere change of size also makes a new target but doesn't
    // count as a beginning.
    const bool is_first = !_world;
    if (!_world || _world->size() != size)
        _world = std::make_unique<Target>(*this, size, Target::Depth::WITH_DEPTH);
    if (!_is_world_seen) return _renderer->rehearse(stage, *_world, is_first);
    _world->begin({0, 0, 0, 1});
    // Must stand between the two: begin() would clear these depths again, and draw() needs them.
    _hide_what_is_covered();
    _renderer->draw(stage, *_world, !is_first);
}

// What lies behind lists and panels need not be painted: there, something seems to stand before the eye.
void Window::_hide_what_is_covered() {
    constexpr float NEAREST = 0;
    // From pixels of the window to those of the world. With a window 1280 wide and a world 320
    // wide it is 0.25: a part from 10 to 50 covers 2.5 to 12.5, of which 3 to 12 are covered
    // whole.
    const Vec2 to_world = Vec2(_world->size()) / Vec2(_size);
    for (const Layer::Result& layer : _seen)
        for (const Rect& part : layer.opaque_parts) {
            // Pixels of the world that are covered whole.
            const Vec2 corner = glm::ceil(part.position * layer.pixel_size * to_world),
                       end = glm::floor(part.end() * layer.pixel_size * to_world);
            // A part within a single pixel gets a negative size here, which set_clip() turns into
            // an empty one.
            set_clip(Rect{corner, end - corner});
            glClearBufferfv(GL_DEPTH, 0, &NEAREST);
        }
    set_clip(std::nullopt);
}

void Window::_join(bool is_upside_down) {
    set_clip(std::nullopt);
    // Drawing the world may have left these on, and they could swallow the flat pictures.
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glBindVertexArray(_no_vertices.name());
    Shader* joining = nullptr;
    const auto begin = [&](Joined kind, const Texture& picture, const Vec2& size) {
        set_blend(kind == Joined::LAYER ? Blend::PREMULTIPLIED : Blend::NONE);
        // Each kind has a shader of its own from the same file, made at its first use and then
        // kept.
        joining = &_joining.try_emplace(kind, *this, "window").first->second;
        joining->use();
        joining->set("window_size", Vec2(_size));
        joining->set("is_upside_down", int(is_upside_down));
        joining->set("picture", picture, 0);
        joining->set("picture_size", size);
    };
    const auto draw = [&](const Vec2& corner, const Vec2& end) {
        joining->set("part", Vec4(corner, end));
        glDrawArrays(GL_TRIANGLE_FAN, 0, 4);
    };
    // At first also behind the title, for the driver.
    if (_is_world_seen || (_world && !_joining.contains(Joined::WORLD))) {
        begin(Joined::WORLD, _world->texture(), _size);
        draw({0, 0}, _size);
    }
    if (!_is_world_seen) {
        // Also wipes a world that was drawn above only for the driver's sake.
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    for (const Layer::Result& layer : _seen) {
        // In the layer's own pixels; pixel_size tells how many of the window's each of them takes.
        const Vec2 size = layer.picture->size();
        begin(layer.hides_all ? Joined::LOWEST_LAYER : Joined::LAYER, *layer.picture,
              size * layer.pixel_size);
        // No parts means that the picture fills the whole window.
        if (layer.parts.empty()) draw({0, 0}, _size);
        for (const Rect& part : layer.parts) {
            // A picture may end within the window's last pixel, which it fills all the same.
            const Vec2 end = part.end() * layer.pixel_size;
            // With a window 1281 wide, a pixel size of 2 and a picture 640 wide, a part that
            // reaches 640 ends at 1281 instead of 1280.
            draw(part.position * layer.pixel_size, {part.end().x >= size.x ? float(_size.x) : end.x,
                                                    part.end().y >= size.y ? float(_size.y) : end.y});
        }
    }
    set_blend(Blend::NONE);
}

Picture Window::picture() {
    // Joins what the last draw() gathered, without asking the layers again. A target has its top
    // row first, so nothing is turned upside down.
    Target target(*this, _size);
    target.begin();
    _join(false);
    return target.read();
}

void Window::begin_text_input(const Rect& caret) {
    int width = 1, height = 1;
    SDL_GetWindowSize(sdl(_window), &width, &height);
    // SDL wants the caret in points. If the window has twice as many pixels, this is 0.5.
    const Vec2 point = Vec2(float(width), float(height)) / Vec2(_size);
    const Vec2 corner = caret.position * point, size = caret.size * point;
    const SDL_Rect place{int(corner.x), int(corner.y), std::max(int(size.x), 1), std::max(int(size.y), 1)};
    SDL_SetTextInputRect(&place);
    // While this is set, a change of keyboard layout doesn't call _rest_text_input(), which could
    // stop the typing.
    _is_typing = true;
    if (!SDL_IsTextInputActive()) SDL_StartTextInput();
}

void Window::end_text_input() {
    _is_typing = false;
    _rest_text_input();
}

// Where "/" needs Shift, only text tells that somebody pressed it. Elsewhere an input method would take the
// keys from whoever walks. The library knows the keys of the first layout only.
void Window::_rest_text_input() {
    const bool has_slash =
        _keyboard_layout == 0 && SDL_GetScancodeFromKey(SDLK_SLASH) != SDL_SCANCODE_UNKNOWN;
    // Starting text input could bring up a screen keyboard, so where there is one it stays off
    // until somebody types.
    has_slash || SDL_HasScreenKeyboardSupport() ? SDL_StopTextInput() : SDL_StartTextInput();
}

std::string Window::clipboard() const {
    char* text = SDL_GetClipboardText();
    // SDL hands over a copy, which is freed only after the string has taken its text.
    const std::string result = text ? text : "";
    SDL_free(text);
    return Text::valid_utf8(result);
}

void Window::set_clipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }
void Window::set_pointer_visible(bool is_visible) { SDL_ShowCursor(is_visible ? SDL_ENABLE : SDL_DISABLE); }

void Window::move_pointer(Vec2 position) {
    // One point in pixels is the scale between them: at 2, pixel 300 lies at point 150.
    const Vec2 point = position / _to_pixels(1, 1);
    SDL_WarpMouseInWindow(sdl(_window), int(point.x), int(point.y));
}

void Window::set_drag_endless(bool is_endless) {
    _is_drag_endless = is_endless;
    if (is_endless || !_waiting_pointer) return;
    SDL_SetRelativeMouseMode(SDL_FALSE);
    // Puts the pointer back where the drag held it, and forgets that place so that real positions
    // count again.
    move_pointer(*std::exchange(_waiting_pointer, std::nullopt));
}

void Window::_move_mouse(Vec2 position, Vec2 relative, uint32_t held) {
    constexpr float EDGE = 4;
    // In a window 1280 wide, 4 to 1275 is inside. An endless drag that goes beyond switches to
    // relative movement, and the pointer is held at this place.
    const Vec2 inside = glm::clamp(position, Vec2(EDGE), Vec2(_size) - 1.0f - EDGE);
    if (_is_drag_endless && !_waiting_pointer && position != inside &&
        SDL_SetRelativeMouseMode(SDL_TRUE) == 0)
        _waiting_pointer = inside;
    // While the pointer is held, the position stands still and only the relative movement goes on.
    _push(InputEvent::mouse_move(_waiting_pointer.value_or(position), relative, held));
}

// A button that was let go while the window was away is still held for the library, which then keeps its next
// press to itself.
void Window::_find_hidden_presses(uint32_t reported_buttons, Vec2 position) {
    uint32_t hidden = reported_buttons & ~_held_buttons;
    if (!hidden || !_has_focus) return;
    // The desktop knows which buttons are really down, so those that the library merely remembers
    // fall out.
    hidden &= held_buttons(SDL_GetGlobalMouseState(nullptr, nullptr));
    // Noted as held, or the next movement would report the same press again.
    _held_buttons |= hidden;
    for (const MouseButton button : {MouseButton::LEFT, MouseButton::RIGHT, MouseButton::MIDDLE})
        if (hidden >> int(button) & 1) _push(InputEvent::mouse_press(button, position));
}

Vec2 Window::_to_pixels(float x, float y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(sdl(_window), &width, &height);
    // Guards against a division by zero when the window has no size.
    return Vec2(x, y) * Vec2(_size) / Vec2(float(std::max(width, 1)), float(std::max(height, 1)));
}

void Window::_push(InputEvent event) { _instance.input().push(std::move(event)); }

void Window::_turn_wheel(Vec2 by, Vec2 position) {
    // Fine wheels report parts of a notch.
    const auto turn = [&](float& gathered, float amount, MouseButton forward, MouseButton back) {
        // What is left over waits for the next event: three turns of 0.4 add up to 1.2, which
        // gives one press and keeps 0.2.
        gathered += amount;
        for (; std::abs(gathered) >= 1; gathered -= std::copysign(1.0f, gathered))
            _push(InputEvent::mouse_press(gathered > 0 ? forward : back, position));
    };
    turn(_wheel.y, by.y, MouseButton::WHEEL_UP, MouseButton::WHEEL_DOWN);
    turn(_wheel.x, by.x, MouseButton::WHEEL_RIGHT, MouseButton::WHEEL_LEFT);
}

void Window::take(const SDL_Event& event) {
    switch (event.type) {
    case SDL_WINDOWEVENT:
        // The screen saver is held back only while the window is shown, so each window event
        // decides anew.
        is_shown() ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) _update_size();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) _has_focus = true;
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            _has_focus = false;
            // Buttons let go over another window may never be reported here, so all count as
            // released.
            _held_buttons = 0;
            _instance.input().release_all();
        }
        if (event.window.event == SDL_WINDOWEVENT_CLOSE) ask_to_close();
        break;
    case SDL_SYSWMEVENT: {
        // An event that tells of no layout keeps the present one.
        const int layout = Desktop::keyboard_layout(event).value_or(_keyboard_layout);
        if (std::exchange(_keyboard_layout, layout) != layout && !_is_typing) _rest_text_input();
        break;
    }
    case SDL_KEYMAPCHANGED:
        if (!_is_typing) _rest_text_input();
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        InputEvent pressed = InputEvent::key_press(Key(event.key.keysym.sym), event.type == SDL_KEYDOWN);
        // The key above follows the keyboard's layout, this one the place on the board.
        pressed.physical_key = key_of_place(event.key.keysym.scancode);
        pressed.repeated = event.key.repeat;
        // Only for presses, since text_of() may take the next event out of the queue.
        if (pressed.pressed) pressed.text = text_of(event.key.keysym);
        _push(std::move(pressed));
        break;
    }
    case SDL_TEXTINPUT:
        _push(InputEvent::typed(Text::valid_utf8(event.text.text)));
        break;
    case SDL_TEXTEDITING: {
        InputEvent composed = InputEvent::typed(Text::valid_utf8(event.edit.text));
        // Text that an input method is still composing, not yet typed for good.
        composed.type = InputEvent::Type::COMPOSITION;
        _push(std::move(composed));
        break;
    }
    case SDL_MOUSEMOTION:
        // Comes before the movement, so that a drag is heard of only after its press.
        _find_hidden_presses(held_buttons(event.motion.state),
                             _to_pixels(float(event.motion.x), float(event.motion.y)));
        _move_mouse(_to_pixels(float(event.motion.x), float(event.motion.y)),
                    _to_pixels(float(event.motion.xrel), float(event.motion.yrel)),
                    held_buttons(event.motion.state));
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        const MouseButton button = button_of(event.button.button);
        if (button == MouseButton::NONE) break;
        // Clears the bit in either case, and a press sets it again below.
        _held_buttons &= ~(1u << int(button));
        if (event.type == SDL_MOUSEBUTTONDOWN) _held_buttons |= 1u << int(button);
        InputEvent pressed =
            InputEvent::mouse_press(button, _to_pixels(float(event.button.x), float(event.button.y)),
                                    event.type == SDL_MOUSEBUTTONDOWN);
        const int clicks = pressed.pressed ? event.button.clicks : 0; // four are two double ones
        pressed.is_double_click = clicks > 0 && clicks % 2 == 0;
        pressed.held_buttons = held_buttons(SDL_GetMouseState(nullptr, nullptr));
        _push(std::move(pressed));
        break;
    }
    case SDL_MOUSEWHEEL:
        // During an endless drag the wheel also turns at the place where the pointer is held.
        _turn_wheel(
            Vec2(event.wheel.preciseX, event.wheel.preciseY),
            _waiting_pointer.value_or(_to_pixels(float(event.wheel.mouseX), float(event.wheel.mouseY))));
        break;
    }
}

void Window::ask_to_close() {
    // Whoever listens decides what happens, such as asking to save first; with no listener the
    // game quits at once.
    if (close_requested.listener_count() == 0)
        _instance.quit();
    else
        close_requested.emit();
}
