#include "game/ui/hud/EffectStatus.h"

#include "engine/core/Text.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/ui/UIReferencePresentation.h"

void EffectStatus::setup(const PlayerItemEffects& effects) {
    _effects = &effects;
    set_frame_enabled(true);
}

std::string EffectStatus::describe_effects(const PlayerItemEffects& effects) {
    constexpr std::pair<std::string_view, std::string_view> LABELS[] = {
        {PlayerItemEffects::COFFEE_ID, "coffee"},
        {PlayerItemEffects::ENERGY_DRINK_ID, "energy"},
        {PlayerItemEffects::SNACK_ID, "snack"},
        {PlayerItemEffects::FISH_FINDER_ID, "finder"}};
    std::string all;
    for (const auto& [item_id, label] : LABELS) {
        const double remaining = effects.get_remaining(item_id);
        if (remaining <= 0) continue;
        const int seconds = int(remaining);
        all += format("%s%s %d:%02d", all.empty() ? "" : "  ", label, seconds / 60, seconds % 60);
    }
    return all;
}

void EffectStatus::on_ready() {
    _words = &require<Label>("EffectText");
    _corner = position();
}

void EffectStatus::on_frame(double) {
    _words->set_text(_effects ? describe_effects(*_effects) : "");
    set_visible(!_words->text().empty());
    // In the corner of the window, below the clock, wherever the stage stands.
    set_position(_corner - UIReferencePresentation::get_stage_position(interface().window_size()));
}
