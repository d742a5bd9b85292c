/*
 * Plays the title tune at its set volume and fades it out, or stops it at once if the fade time is
 * zero or less.
 */
#include "game/main/TitleMusic.h"

#include "engine/core/Fields.h"

void TitleMusic::describe(Fields& fields) {
    SoundPlayer::describe(fields);
    fields.add("title_music_volume_db", &TitleMusic::title_music_volume_db);
    fields.add("title_music_fade_out_seconds", &TitleMusic::title_music_fade_out_seconds);
}

void TitleMusic::play_from_beginning() {
    // Ends a fade still under way, which would otherwise go on lowering the volume and then stop
    // the new playback.
    end();
    set_volume_db(title_music_volume_db);
    play();
}

void TitleMusic::fade_out() {
    if (title_music_fade_out_seconds <= 0) return end();
    _fade.stop();
    _fade = animate();
    // From -6 dB over 5 seconds, the cubic curve has gone an eighth of the way to -80 after 2.5
    // seconds, which is -15.25 dB.
    _fade
        .change(*this, &TitleMusic::volume_db, &TitleMusic::set_volume_db, TITLE_MUSIC_SILENCE_DB,
                title_music_fade_out_seconds, Curve::CUBIC_IN)
        .finished([this] { end(); });
}

void TitleMusic::end() {
    _fade.stop();
    stop();
}
