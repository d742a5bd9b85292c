#pragma once

#include "engine/interface/Control.h"
#include "game/player/CharacterCustomizationCatalog.h"
#include "game/ui/profile/ProfileDraft.h"

class Button;

// What can be chosen about an animal, one category at a time. It changes nothing itself: it tells what was
// chosen and shows the draft that it is given.
class ProfileChoices : public Control {
public:
    static constexpr std::string_view VOICE_CATEGORY_ID = "voice", SPEECH_SPEED_CATEGORY_ID = "speech_speed";

    // The category, and an option's id or a size.
    Signal<const std::string&, const Value&> chosen;

    void show(const ProfileDraft& draft);

protected:
    void on_ready() override;

private:
    using Option = CharacterCustomizationCatalog::Option;
    // One of several of its kind. The first of a kind opens and closes a drawer with the others.
    struct Feature {
        Option option;
        std::string family;
        bool has_variants, is_first;
    };

    void _refresh();
    void _show_options(const std::vector<Option>& options);
    void _show_furs(const std::vector<Option>& options);
    void _show_features();
    void _show_feature(const Feature& feature, Button& button);
    void _show_size();
    void _show_voices();
    void _on_feature_pressed(const std::string& id);

    const CharacterCustomizationCatalog& _catalog() const;
    std::string _selected() const; // of the current category, in the draft
    std::shared_ptr<const Picture> _picture_of(const Option& option);
    float _width_of_pictures();

    ProfileDraft _draft;
    std::string _category_id = "species";
    std::map<std::string, std::string> _open_drawers; // families, by category
    std::string _opening_drawer;                      // the family whose drawer was just opened
    std::vector<Feature> _features;                   // as they are shown
    std::map<std::string, std::shared_ptr<const Picture>> _pictures; // without the room around them
    std::map<std::string, float> _widths;
};
