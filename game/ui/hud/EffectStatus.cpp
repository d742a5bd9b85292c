/*
 * Writes the remaining effects into one line in every frame and hangs it below the clock, on the
 * side where the clock stands. setup() turns the frames on.
 */
#include "game/ui/hud/EffectStatus.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "game/items/ItemData.h"
#include "game/progression/PlayerItemEffects.h"

void EffectStatus::setup(const PlayerItemEffects& effects) {
    _effects = &effects;
    set_frame_enabled(true);
}

std::string EffectStatus::describe_effects(const PlayerItemEffects& effects) {
    std::string all;
    for (const auto& [item, remaining] : effects.get_all_remaining()) {
        // Fractions are cut off: 65.9 seconds show as 1:05.
        const int seconds = int(remaining);
        all +=
            format("%s%s %d:%02d", all.empty() ? "" : "  ", item->effect.caption, seconds / 60, seconds % 60);
    }
    return all;
}

void EffectStatus::on_ready() {
    _words = &require<Label>("EffectText");
    _clock = &require<Control>("WorldClockPanel");
}

void EffectStatus::on_frame(double) {
    _words->set_text(_effects ? describe_effects(*_effects) : "");
    set_visible(_clock->is_visible() && !_words->text().empty());
    constexpr float GAP = 6;
    const Rect clock{_clock->position(), _clock->size()};
    // A clock 200 wide at x 1000 counts as right, so the right edges are aligned; at x 10 the left
    // ones are.
    const bool is_right = clock.position.x > clock.size.x; // at that edge of the window
    set_position({is_right ? clock.end().x - minimum_size().x : clock.position.x, clock.end().y + GAP});
}
