/*
 * Checks, loads and saves the player's profile, using the file handling of PortableStore.
 * load_or_create reads the file, and starts a fresh profile only if there is none or an unreadable
 * one could be moved aside. After that, set_profile_identity changes the fields in memory, saves
 * them, and puts the old ones back if saving fails.
 */
#include "game/network/players/NetworkProfilePreferences.h"

#include "engine/core/Instance.h"
#include "engine/crypto/Crypto.h"
#include "game/network/session/NetworkProtocol.h"

namespace Voices = AnimaleseVoiceProfiles;

bool NetworkProfilePreferences::is_valid_display_name(std::string_view name) {
    const std::string trimmed = Text::trim(name);
    // Where char is signed, the bytes of a multi-byte UTF-8 character are negative, and c >= 0
    // keeps them from passing for control characters. An é is the bytes -61 and -87 and is
    // allowed; a tab inside the name is 9 and is not.
    return Text::is_valid_utf8(trimmed) && !Text::visible(trimmed).empty() &&
           Text::has_length(trimmed, 1, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH) &&
           std::ranges::none_of(trimmed, [](char c) { return (c >= 0 && c < 32) || c == 127; });
}

bool NetworkProfilePreferences::load_or_create() {
    _problem.clear();
    const auto fail = [this](const char* problem) {
        _problem = problem;
        return false;
    };
    if (!is_configured()) return false;
    repair_file();
    if (has_file()) {
        switch (_read()) {
        case Reading::DONE:
            accept_file();
            return true;
        case Reading::NEWER_FORMAT:
            // Returning here keeps the newer file from being moved aside or replaced by a fresh
            // profile.
            refuse_file(NEWER);
            return fail("Your profile was saved by a newer version of Kelpmoor.\n"
                        "Update this game, or choose another data folder.");
        case Reading::UNREADABLE:
            refuse_file(UNREADABLE);
            break;
        }
        // The old file has to be out of the way before a new profile is saved, or its content
        // would be lost.
        if (!move_corrupt_file_aside()) {
            instance().log().warning("Invalid network profile was preserved and not overwritten.");
            return fail(
                "Your profile can't be read or replaced.\nMake your data folder writable and try again.");
        }
    }
    // Reached only when there was no file or the unreadable one has been moved.
    forget_file();
    profile_id = Crypto::random_id();
    display_name = UNCHOSEN_NAME;
    voice_id = Voices::DEFAULT_ID;
    speech_speed_id = Voices::DEFAULT_SPEED_ID;
    created_at_unix = instance().clock().unix_seconds();
    return save() || fail("Your profile could not be saved.\nMake room on the disk and try again.");
}

NetworkProfilePreferences::Reading NetworkProfilePreferences::_read() {
    const std::optional<Dictionary> content = read_file();
    if (!content) return Reading::UNREADABLE;
    const Dictionary& file = *content;
    const std::optional<double> version = file["format_version"].to_number();
    // The version is judged before the other fields, which a newer format may have changed. 2.3 is
    // cut to 2 and counts as newer; 1.5 is cut to 1 and does not, but it differs from
    // FORMAT_VERSION below and makes the file unreadable.
    if (version && std::trunc(*version) > FORMAT_VERSION) {
        set_write_blocked(true);
        return Reading::NEWER_FORMAT;
    }
    const std::string *id = file["profile_id"].to_text(), *name = file["display_name"].to_text();
    const std::optional<double> created = file["created_at_unix"].to_number();
    if (version != FORMAT_VERSION || !id || !name || !created ||
        !Text::has_length(*id, 1, NetworkProtocol::MAX_PROFILE_ID_LENGTH) ||
        !Text::has_length(*name, 1, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH))
        return Reading::UNREADABLE;
    // Fields are assigned only after all checks, so an unreadable file leaves no half-read profile
    // behind.
    profile_id = *id;
    display_name = *name;
    // A missing or unknown voice doesn't make the file unreadable.
    voice_id = Voices::sanitized_id(file["voice_id"].text_or(""));
    speech_speed_id = Voices::sanitized_speed_id(file["speech_speed_id"].text_or(""));
    // Fractions are cut off, and a number that can't become a whole one gives 0.
    created_at_unix = Value(std::trunc(*created)).to_whole_number().value_or(0);
    return Reading::DONE;
}

Value NetworkProfilePreferences::content() const {
    return Dictionary{{"format_version", FORMAT_VERSION},   {"profile_id", profile_id},
                      {"display_name", display_name},       {"voice_id", voice_id},
                      {"speech_speed_id", speech_speed_id}, {"created_at_unix", created_at_unix}};
}

bool NetworkProfilePreferences::set_profile_identity(const std::string& name, const std::string& new_voice_id,
                                                     const std::string& new_speed_id, Told finished) {
    // When this refuses, nothing has changed and finished is not called.
    if (!is_valid_display_name(name) || !Voices::is_valid(new_voice_id) ||
        !Voices::is_valid_speed(new_speed_id))
        return false;
    const std::array<std::string, 3> before{display_name, voice_id, speech_speed_id};
    display_name = Text::trim(name);
    voice_id = new_voice_id;
    speech_speed_id = new_speed_id;
    // The old values and finished are captured by copy, so the callback doesn't depend on this
    // call still running. The fields are restored before finished hears of the failure.
    return save([=, this](bool is_saved) {
        if (!is_saved)
            std::tie(display_name, voice_id, speech_speed_id) = std::tie(before[0], before[1], before[2]);
        if (finished) finished(is_saved);
    });
}
