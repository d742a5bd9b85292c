#pragma once

#include "game/network/players/NetworkProfileService.h"
#include "game/ui/LaptopPage.h"
#include "game/ui/profile/ProfileDraft.h"

class AnimaleseVoice;
class ControllerMappingManager;
class PlayerExperience;
class PlayerSettingsManager;
class ProfileChoices;
class ProfilePreview;
class TextField;
class TypewriterReveal;

// Who the player is to the others: name, looks and voice. He edits a draft, sees and hears it at once, and
// applies it when he likes it.
class ProfilePage : public LaptopPage {
public:
    struct Collaborators {
        NetworkProfileService* profiles = nullptr;
        PlayerExperience* experience = nullptr;
        TypewriterReveal* reveal = nullptr; // gets the saved speed of speech
        const ControllerMappingManager* controllers = nullptr;
        PlayerSettingsManager* settings = nullptr;
    };
    void setup(const Collaborators& collaborators);

    void activate() override;
    void deactivate() override;
    bool consume_escape() override;
    bool request_close_confirmation() override;

protected:
    void on_ready() override;

private:
    static constexpr double CHECK_DEBOUNCE_SECONDS = 0.4;

    ProfileDraft _persisted() const;
    void _load_persisted();
    bool _draft_differs() const;
    void _refresh_actions();
    void _show_draft();

    void _on_name_changed();
    void _drop_check();
    void _request_conflict_check();
    void _on_conflict_result(const NetworkProfileService::NameAnswer& check);
    void _show_suggestions(const std::vector<std::string>& names);
    void _on_suggestion_pressed(const std::string& name);

    void _on_chosen(const std::string& category, const Value& value);
    void _play_voice_preview();

    void _apply();
    void _on_apply_finished(bool accepted, const std::string& message);
    void _ask_for_defaults();
    void _refresh_experience();

    Collaborators _with;
    ProfileDraft _draft, _saved;
    ProfileDraft _applied; // what is on its way to the host, or to the disk
    bool _is_applying = false;
    bool _allow_duplicate = false;
    Animation _check, _speech;
    TextField* _name = nullptr;
    ProfileChoices* _choices = nullptr;
    ProfilePreview* _preview = nullptr;
    AnimaleseVoice* _voice = nullptr;
};
