/*
 * Shows words, a fight or a catch in one panel, as three signals of the fishing spot report them.
 * _say() fills the words and _show_fight() the track, and both end in _apply_panel_rule(), which
 * hides the panel when there is neither a status nor a track. Status words are dropped during a
 * fight or a showcase, so those two cannot be overwritten by them.
 */
#include "game/ui/hud/FishingPanel.h"

#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/ProgressBar.h"
#include "game/fish/FishQuality.h"
#include "game/fishing/FishingSpot.h"
#include "game/ui/hud/BarrierMarkers.h"

void FishingPanel::setup(FishingSpot& fishing_spot) {
    _fishing_spot = &fishing_spot;
    fishing_spot.status_changed.connect(this, &FishingPanel::_on_status_changed);
    fishing_spot.catch_display_changed.connect(this, &FishingPanel::_on_catch_display_changed);
    fishing_spot.showcase_changed.connect(this, &FishingPanel::_on_showcase_changed);
    _say("");
    _show_fight({});
}

void FishingPanel::_say(const std::string& status, const std::string& details) {
    // Both timers end with every new text, or an older one would wipe out words that came after
    // it.
    _news.stop();
    _last_words.stop();
    for (const auto& [name, text] :
         {std::pair("StatusLabel", &status), std::pair("ShowcaseDetails", &details)}) {
        auto& label = require<Label>(name);
        label.set_text(*text);
        label.set_visible(!text->empty());
    }
    _apply_panel_rule();
}

void FishingPanel::_apply_panel_rule() {
    set_visible(!require<Label>("StatusLabel").text().empty() || require<Control>("CatchTrack").is_visible());
}

void FishingPanel::_on_status_changed(const std::string& status) {
    if (_is_showcase_active || _fishing_spot->is_fighting()) return;
    const std::string trimmed = Text::trim(status);
    const FishingSpot::FishingState state = _fishing_spot->state;
    // One may cast again before one has read why the last cast ended.
    if (trimmed.empty() && state == FishingSpot::READY && _last_words.is_running()) return;
    // Nobody needs to read that what he gave up has ended.
    const bool is_news =
        NetworkFishingProtocol::refusal_in(trimmed) != NetworkFishingProtocol::Refusal::ENDED;
    _say(is_news ? trimmed : "");
    // Started after _say(), which would stop it again.
    if (state == FishingSpot::COOLDOWN) _last_words = after(LAST_WORDS_SECONDS, [this] { _say(""); });
    // While nobody fishes, nothing else would take it away.
    if (state == FishingSpot::READY) _news = after(NEWS_SECONDS, [this] { _say(""); });
}

void FishingPanel::_on_catch_display_changed(const FightDisplay& fight) {
    const bool is_seen = fight.visible && _fishing_spot->is_fighting();
    // Clears the words from before the fight, since _on_status_changed() lets none through until
    // it is over.
    if (is_seen) _say("");
    _show_fight(is_seen ? fight : FightDisplay());
}

void FishingPanel::_show_fight(const FightDisplay& fight) {
    require<Control>("CatchTrack").set_visible(fight.visible);
    require<ProgressBar>("GreenCatchProgress").set_value(float(fight.progress * 100));
    // The chase may lie below zero, which shows as an empty bar: -0.2 gives 0, and 0.35 gives 35.
    require<ProgressBar>("RedChaseProgress").set_value(float(std::max(fight.chase_progress, 0.0) * 100));
    require<BarrierMarkers>("BarrierMarkers").show(fight);

    const int active = fight.active_barrier_index;
    // An index outside the list means that no barrier is in the way. The test has to come before
    // the index is used below, and it also picks which of the two prompts is shown.
    const bool is_at_barrier = active >= 0 && active < int(fight.barrier_health.size());
    require<Control>("BarrierPromptPanel").set_visible(is_at_barrier);
    require<Control>("ReelPrompt").set_visible(!is_at_barrier);
    require<Label>("BarrierHealth")
        .set_text(is_at_barrier ? format("%d", fight.barrier_health[size_t(active)]) : "");
    _apply_panel_rule();
}

void FishingPanel::_on_showcase_changed(const ShownCatch& shown) {
    constexpr float LOWER = 36; // so that the fish is seen
    // Moves only when the state changes, so a showcase reported twice is not lowered twice, and
    // the way back is as long as the way down.
    if (std::exchange(_is_showcase_active, shown.visible) != shown.visible)
        set_position(position() + Vec2(0, shown.visible ? LOWER : -LOWER));
    _show_fight({});
    if (!shown.visible) return _say("");
    _say(format("You caught %s!", FishQuality::qualified_name_with_article(shown.fish_name, shown.quality)),
         format("%s • %.1f lb", Text::lower(shown.rarity_name), shown.weight_lb));
}
