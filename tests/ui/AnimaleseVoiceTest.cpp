/*
 * Checks which sample and pitch a letter gets, and that speech keeps pace with the text. It also
 * checks what becomes of it in a crowd or when the speaker is gone.
 */
#include "game/ui/AnimaleseVoice.h"

#include "engine/sound/SoundPlayer.h"
#include "game/ui/TypewriterReveal.h"
#include "tests/TestGame.h"

namespace {

TEST(AnimaleseVoice, EveryLetterHasItsSoundAndPitch) {
    // One element for each character, so é takes one index and the samples below line up with the
    // text.
    const std::u32string text = U"A é7, ok?";
    const std::string samples[] = {"a", "", "fallback", "fallback", "", "", "o", "k", ""};
    for (size_t i = 0; i < text.size(); ++i)
        EXPECT_EQ(AnimaleseVoice::get_blip(text, i, "3", 1).sample, samples[i]) << i;

    const auto pitch = [](const std::u32string& words, size_t index, double voice) {
        return AnimaleseVoice::get_blip(words, index, "3", voice).pitch;
    };
    for (size_t i = 0; i < 8; ++i) {
        // The same letter at the same place, once asked and once exclaimed, so everything but the
        // question's rise cancels out. At i = 6 it is 0.14 * 6 / 8 = 0.105.
        const double lift = pitch(U"aaaaaaaa?", i, 1) - pitch(U"aaaaaaaa!", i, 1);
        EXPECT_NEAR(lift, i < 6 ? 0 : 0.14 * double(i) / 8, 1e-9) << i;
        EXPECT_NEAR(pitch(U"aaaaaaaa!", i, 1), 1, 0.13);
    }
    // The pitch is held between 0.72 and 1.45, however far the voice lies outside.
    EXPECT_EQ(pitch(U"a", 0, 0.5), 0.72);
    EXPECT_EQ(pitch(U"a", 0, 1.7), 1.45);
}

struct VoiceGame : testing::Test, TestGame {
    // Declared before the voice, which is handed it when it is built.
    TypewriterReveal reveal;
    AnimaleseVoice& voice = root().add_new<AnimaleseVoice>("Voice", reveal);
    Node& speaker = root().add_new<Node>("Speaker");
    const SoundPlayer& audio = voice.require<SoundPlayer>("AnimaleseAudio");
};

TEST_F(VoiceGame, SpeaksAsFastAsTheTextAppears) {
    reveal.set_characters_per_second(20);
    // At 20 characters a second the four spaces take 0.2 s without a sound, and the letter is out
    // by 0.25 s.
    const Animation speech = voice.speak_text(speaker, "    a", "3");
    run(0.2);
    EXPECT_FALSE(audio.is_playing());
    run(0.07);
    EXPECT_TRUE(audio.is_playing());
    EXPECT_FALSE(speech.is_running());
}

TEST_F(VoiceGame, LetsEverybodyFinishHisSyllablesInACrowd) {
    const auto say_one = [&](int times) {
        for (int i = 0; i < times; ++i) voice.speak_text(speaker, "a", "3", "natural", 1000);
    };
    say_one(AnimaleseVoice::POLYPHONY);
    run(0.06);
    EXPECT_TRUE(audio.is_playing());
    // All places are taken, so this syllable is dropped. Had it got one, it would still be heard
    // at the end.
    say_one(1);
    run(0.05); // when the first have ended, nobody has taken their place
    EXPECT_FALSE(audio.is_playing());
}

TEST_F(VoiceGame, FallsSilentWithItsSpeaker) {
    // The two spaces take 0.2 s, so the speaker is gone before the first letter sounds.
    voice.speak_text(speaker, "  hello", "3", "deep", 10);
    speaker.free();
    run(1);
    EXPECT_FALSE(audio.is_playing());
}

} // namespace
