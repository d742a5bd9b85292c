#pragma once

#include "engine/sound/SoundPlayer.h"

// The tune of the title. It fades away slowly, while the player looks about on the island.
class TitleMusic : public SoundPlayer {
public:
    static constexpr float TITLE_MUSIC_SILENCE_DB = -80;

    static void describe(Fields& fields);

    float title_music_volume_db = -6;
    double title_music_fade_out_seconds = 5;

    void play_from_beginning();
    void fade_out();
    void end();

private:
    Animation _fade;
};
