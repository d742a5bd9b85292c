#pragma once

#include <array>
#include <string>
#include <string_view>

// The voices in which animals babble what they say, and how fast what they say is read.
namespace AnimaleseVoiceProfiles {

struct Option {
    std::string_view id, label;
    double value;
};

constexpr std::string_view DEFAULT_ID = "natural", DEFAULT_SPEED_ID = "normal";

// By pitch, 1 being that of the recordings.
constexpr std::array<Option, 5> OPTIONS{{{"tiny", "tiny", 1.24},
                                         {"bright", "bright", 1.1},
                                         {"natural", "natural", 1.0},
                                         {"mellow", "mellow", 0.89},
                                         {"deep", "deep", 0.77}}};
// By characters a second.
constexpr std::array<Option, 5> SPEED_OPTIONS{{{"slow", "slow", 20},
                                               {"relaxed", "relaxed", 24},
                                               {"normal", "normal", 28},
                                               {"quick", "quick", 34},
                                               {"rapid", "rapid", 40}}};

bool is_valid(std::string_view voice_id);
// The id itself, or the default for one that there isn't.
std::string sanitized_id(std::string_view voice_id);
double pitch_for(std::string_view voice_id);

bool is_valid_speed(std::string_view speed_id);
std::string sanitized_speed_id(std::string_view speed_id);
double speed_for(std::string_view speed_id);

} // namespace AnimaleseVoiceProfiles
