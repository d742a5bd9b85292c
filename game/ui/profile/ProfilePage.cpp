/*
 * Lets the player edit a draft of name, looks and voice beside a live preview, and hands it to the
 * profile service when he applies it. _draft follows the controls, _saved is what it is compared
 * with, and _applied holds what was sent while the answer is awaited. Typing a name starts a
 * delayed check, whose answer comes back as a message and a row of suggestions. on_ready must have
 * run before setup, which uses the preview found there, and no profile is loaded until setup has
 * brought the services.
 */
#include "game/ui/profile/ProfilePage.h"

#include "engine/core/Instance.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/ProgressBar.h"
#include "engine/interface/Rows.h"
#include "engine/interface/TextField.h"
#include "engine/interface/TextLayout.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/progression/PlayerExperience.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/AnimaleseVoice.h"
#include "game/ui/profile/ProfileChoices.h"
#include "game/ui/profile/ProfilePreview.h"
#include "game/ui/TypewriterReveal.h"

namespace Voices = AnimaleseVoiceProfiles;

namespace {

constexpr const char* USE_ANYWAY = "use anyway"; // no suggestion: those end with a number

// Suggestions differ only in that number, so a long name makes room for it.
std::string fit_into(const Button& button, const std::string& name) {
    constexpr float MARGINS = 24;
    // The number begins at the last space: "Anna Maria 12" splits into "Anna Maria" and " 12".
    // Without a space rfind gives npos, min turns that into the size, and the number is empty.
    const std::string number = name.substr(std::min(name.rfind(' '), name.size()));
    const auto layout = [&](const std::string& text, float room) {
        return TextLayout::shortened(text, button.font(), button.font_size(), room);
    };
    // The number is measured with endless room, so it is not cut itself. The rest of the name gets
    // what the margins and the number leave over.
    const float room = button.own_minimum_size().x - MARGINS - layout(number, INFINITY).size().x;
    return layout(name.substr(0, name.size() - number.size()), room).text() + number;
}

} // namespace

void ProfilePage::on_ready() {
    LaptopPage::on_ready();
    _name = &require<TextField>("DisplayName");
    _choices = &require<ProfileChoices>("Choices");
    _preview = &require<ProfilePreview>("Preview");
    _name->text_changed.connect(this, &ProfilePage::_on_name_changed);
    _choices->chosen.connect(this, &ProfilePage::_on_chosen);
    require<Cells>("Suggestions").pressed.connect(this, [this](const std::string& name, Button&) {
        _on_suggestion_pressed(name);
    });
    require<Button>("Apply").pressed.connect(this, &ProfilePage::_apply);
    require<Button>("Revert").pressed.connect(this, &ProfilePage::_load_persisted);
    require<Button>("Defaults").pressed.connect(this, &ProfilePage::_ask_for_defaults);
    require<Button>("ResetView").pressed.connect(_preview, &ProfilePreview::reset_view);
}

void ProfilePage::setup(const Collaborators& collaborators) {
    // Comes first, since the calls below read the services from here.
    _with = collaborators;
    _voice = &add_new<AnimaleseVoice>("ProfileVoicePreview", *_with.reveal);
    _preview->setup_controller_mapping(*_with.controllers);
    const auto show_pixels = [this](const PlayerSettings& settings) {
        _preview->set_world_pixel_size(settings.world_pixel_size);
    };
    _with.settings->settings_changed.connect(_preview, show_pixels);
    // The signal tells of later changes, so the present size is shown once by hand.
    show_pixels(_with.settings->current_settings());

    _with.profiles->conflict_result.connect(this, &ProfilePage::_on_conflict_result);
    _with.profiles->apply_finished.connect(this, &ProfilePage::_on_apply_finished);
    _with.experience->experience_changed.connect(this, &ProfilePage::_refresh_experience);
    _refresh_experience();
    _load_persisted();

    const std::string fingerprint = _with.profiles->get_identity_fingerprint();
    auto& identity = require<Label>("IdentityFingerprint");
    identity.set_text(
        format("Identity • %s • Stored on this device", NetworkIdentityCrypto::compact_suffix(fingerprint)));
    identity.set_tooltip(NetworkIdentityCrypto::format_fingerprint(fingerprint));
}

void ProfilePage::activate() {
    LaptopPage::activate();
    // Each visit starts from _persisted(), so a draft left over from an earlier one is dropped.
    _load_persisted();
}

void ProfilePage::deactivate() {
    LaptopPage::deactivate();
    // A name check still waiting out its delay must not go off, nor the voice speak on, once the
    // page is left.
    _check.stop();
    _speech.stop();
    _preview->reset_view();
}

void ProfilePage::_refresh_experience() {
    const PlayerExperience& experience = *_with.experience;
    require<Label>("Level").set_text(format("level %d", experience.get_level()));
    // The progress is a fraction and the bar is given hundredths: 0.25 becomes 25.
    require<ProgressBar>("LevelProgress").set_value(float(experience.get_level_progress() * 100));
    auto& amount = require<Label>("Experience");
    amount.set_text(format("%d / %d xp", experience.get_experience_in_level(),
                           experience.get_experience_for_next_level()));
    amount.set_tooltip(format("%d total xp", experience.get_total_experience()));
}

// ---- The draft

ProfileDraft ProfilePage::_persisted() const {
    // Reverting or coming back to the page during a save therefore leads to what was sent, not to
    // the older profile.
    if (_is_applying) return _applied; // half of it may be on the disk already
    const NetworkProfileService& profiles = *_with.profiles;
    return {profiles.get_persisted_name(), profiles.get_persisted_appearance(),
            profiles.get_persisted_voice_id(), profiles.get_persisted_speech_speed_id()};
}

// Throws away the edits and starts over: draft and saved copy become equal, and the pending check,
// the leave for a duplicate name, the message and the suggestions go with them. Called before
// setup it does nothing.
void ProfilePage::_load_persisted() {
    if (!_with.profiles) return;
    _draft = _saved = _persisted();
    // The shared reveal follows the saved speed. One that is merely tried out is heard in the
    // voice preview alone.
    _with.reveal->set_characters_per_second(Voices::speed_for(_saved.speech_speed_id));
    _drop_check();
    _allow_duplicate = false;
    _name->set_text(_draft.name);
    say("");
    _show_suggestions({});
    _show_draft();
}

// The name is compared without the spaces around it, so with "Anna" saved, " Anna " counts as no
// change.
bool ProfilePage::_draft_differs() const {
    ProfileDraft draft = _draft;
    draft.name = Text::trim(draft.name);
    return draft != _saved;
}

// To be called after anything that changes the draft, the saved copy or _is_applying, as the
// buttons do not follow these by themselves. Apply also needs a valid name and no save under way;
// Revert needs just a difference.
void ProfilePage::_refresh_actions() {
    const bool differs = _draft_differs();
    require<Button>("Apply").set_disabled(!differs || _is_applying ||
                                          !NetworkProfilePreferences::is_valid_display_name(_draft.name));
    require<Button>("Revert").set_disabled(!differs);
}

// Leaves the name field alone, so whoever changes the name in the draft sets the field too.
void ProfilePage::_show_draft() {
    _preview->apply_appearance_profile(_draft.appearance);
    _choices->show(_draft);
    _refresh_actions();
}

void ProfilePage::_on_chosen(const std::string& category, const Value& value) {
    if (category == ProfileChoices::VOICE_CATEGORY_ID)
        _draft.voice_id = value.text_or("");
    else if (category == ProfileChoices::SPEECH_SPEED_CATEGORY_ID)
        _draft.speech_speed_id = value.text_or("");
    else
        _draft.appearance.set(category, value);
    _show_draft();
    // A category that went into the appearance is found there and stays silent. Voice and speed
    // went to fields of their own, so choosing one of them is what gets spoken.
    if (!_draft.appearance.has(category)) _play_voice_preview();
}

void ProfilePage::_play_voice_preview() {
    // Quick choices one after another would otherwise talk over each other.
    _speech.stop();
    _speech = _voice->speak_text(*this, "hello there!", "profile-preview", _draft.voice_id,
                                 Voices::speed_for(_draft.speech_speed_id));
}

// ---- The name

void ProfilePage::_on_name_changed() {
    _draft.name = _name->text();
    // The leave was given for the name before this one.
    _allow_duplicate = false;
    _drop_check();
    _refresh_actions();
    // The old suggestions belong to the old name. They are cleared before the validity test, so
    // that an invalid name does not keep them either.
    _show_suggestions({});
    if (!NetworkProfilePreferences::is_valid_display_name(_draft.name))
        return say("Use 1–24 plain-text characters.");
    say("Checking this game…");
    // Each change stops the timer before it, so three letters typed 0.2 seconds apart make one
    // request, 0.4 seconds after the third.
    _check = after(CHECK_DEBOUNCE_SECONDS, [this] { _request_conflict_check(); });
}

// An answer that is still on its way would tell of another name.
void ProfilePage::_drop_check() {
    _check.stop();
    _with.profiles->forget_name_check();
}

void ProfilePage::_request_conflict_check() { _with.profiles->request_name_check(_draft.name); }

void ProfilePage::_on_conflict_result(const NetworkProfileService::NameAnswer& check) {
    say(check.has_conflict ? "That name is already in use in this game." : "Name is available in this game.");
    std::vector<std::string> names = check.suggestions;
    // Added last, and only on a conflict. _on_suggestion_pressed knows it by its text.
    if (check.has_conflict) names.emplace_back(USE_ANYWAY);
    _show_suggestions(names);
}

// Each name is its own key, which the pressed signal hands back, so a press yields the whole name
// even where the button shows a shortened one. An empty list clears the row.
void ProfilePage::_show_suggestions(const std::vector<std::string>& names) {
    require<Cells>("Suggestions")
        .show<Button>(names, std::identity(), [](const std::string& name, Button& button) {
            button.set_text(fit_into(button, name));
            button.set_tooltip(name);
        });
}

void ProfilePage::_on_suggestion_pressed(const std::string& name) {
    if (name == USE_ANYWAY) {
        // Nothing is sent yet: the flag goes along with the next apply. Another name or a reload
        // clears it.
        _allow_duplicate = true;
        return say("Duplicate name allowed for this apply.");
    }
    _name->set_text(name);
    // The draft takes the name here as well, without relying on the field to announce the change.
    _draft.name = name;
    _allow_duplicate = false;
    _refresh_actions();
    _show_suggestions({});
    // Asked at once, without the delay, for a press is one finished choice and no typing.
    _request_conflict_check();
}

// ---- Keeping it, or not

void ProfilePage::_apply() {
    // The copy is kept trimmed, as _persisted() may become the saved side of a comparison that
    // trims the draft.
    _applied = _draft;
    _applied.name = Text::trim(_draft.name);
    // Set before the service is called, so that an answer arriving within that call finds the flag
    // up and is not undone by it.
    _is_applying = true;
    _refresh_actions();
    _check.stop(); // the host looks for the name now
    say("Saving profile…");
    _with.profiles->apply_profile(_draft.name, _draft.appearance, _allow_duplicate, _draft.voice_id,
                                  _draft.speech_speed_id);
}

void ProfilePage::_on_apply_finished(bool accepted, const std::string& message) {
    _is_applying = false;
    // The flag must be down by now, or _persisted() would return what was sent instead of what was
    // kept. After a refusal the draft stays as it is and differs from the saved profile again.
    _saved = _persisted();
    if (accepted && !_draft_differs()) _load_persisted(); // or he has gone on editing meanwhile
    _refresh_actions();
    // Comes last, because _load_persisted clears the message.
    say(message);
}

void ProfilePage::_ask_for_defaults() {
    ask(
        {"Reset the profile draft to defaults?", "reset draft", "keep editing"},
        [this] {
            // The name is kept, and voice and speed fall back to what a fresh ProfileDraft holds.
            // This changes the draft alone; it still has to be applied.
            _draft = {.name = _draft.name,
                      .appearance = PlayerVisualPresenter::catalog(instance()).default_snapshot()};
            _show_draft();
        },
        [this] { _name->grab_focus(); });
}

// True means that the question is being asked and the closing has to wait. Discarding does not
// close the page: it makes the draft equal to the saved profile, so the next request gets false.
bool ProfilePage::request_close_confirmation() {
    if (!_draft_differs()) return false;
    ask(
        {"Discard unsaved profile changes?", "discard changes", "keep editing"},
        [this] { _load_persisted(); }, [this] { _name->grab_focus(); });
    return true;
}

bool ProfilePage::consume_escape() {
    // Escape works in two steps: the first leaves the name field, the next asks about unsaved
    // changes. With nothing to ask it returns false, and the key is free for others.
    if (!_name->has_focus()) return request_close_confirmation();
    _name->release_focus();
    return true;
}
