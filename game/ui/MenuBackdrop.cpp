/*
 * Fades a pattern in and out behind a menu, and on each resize of the window works out anew how
 * coarse its picture is.
 */
#include "game/ui/MenuBackdrop.h"

#include "engine/core/Instance.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ShadedBox.h"
#include "game/settings/PlayerSettings.h"
#include "game/ui/UIMotion.h"

void MenuBackdrop::on_ready() {
    constexpr Vec2 PATTERN_SCROLL_VELOCITY(-7, -5); // pixels a second
    auto& pattern = require<ShadedBox>("Pattern");
    pattern.set_parameter("scroll_velocity_pixels", PATTERN_SCROLL_VELOCITY);
    _pattern = &pattern;
    instance().interface().window_resized.connect(this, &MenuBackdrop::_resize);
    _resize();
}

void MenuBackdrop::_resize() {
    // At least 1 by 1, so that a window without any area still gives a size to reckon with.
    const Vec2i window = glm::max(Vec2i(instance().interface().window_size()), Vec2i(1));
    const Vec2i grid = PlayerSettings::get_world_grid_size(PlayerSettings::DEFAULT_WORLD_PIXEL_SIZE, window);
    set_picture(grid, float(window.y) / float(grid.y));
}

void MenuBackdrop::set_shown(bool is_shown) {
    // Without this, hiding what is already hidden would make it visible for the length of a fade.
    if (!is_shown && !is_visible()) return;
    _pattern->motion.stop();
    // Only a hidden pattern starts from 0; one caught halfway through fading out goes on from the
    // opacity it has.
    if (!is_visible()) _pattern->set_opacity(0);
    set_visible(true);
    _pattern->motion = animate();
    _pattern->motion.change(*_pattern, &Control::opacity, &Control::set_opacity, is_shown ? 1.0f : 0.0f,
                            is_shown ? UIMotion::PLAYER_MENU_ENTER_DURATION
                                     : UIMotion::PLAYER_MENU_EXIT_DURATION,
                            is_shown ? Curve::QUADRATIC_OUT : Curve::QUADRATIC_IN);
    if (!is_shown) _pattern->motion.finished([this] { set_visible(false); });
}
