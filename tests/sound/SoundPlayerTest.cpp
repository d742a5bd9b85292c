/*
 * Plays a ramp through a SoundPlayer and judges it by the samples the platform's sound device
 * gives back. As a frame's loudness is its number, what is heard tells how far the player has
 * come, whether it looped and where it broke off. hear() steps the game and listens in equal
 * slices, so game time and sound time stay together.
 */
#include "engine/sound/SoundPlayer.h"

#include <fstream>

#include "engine/sound/SoundDevice.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

namespace {

// A folder with a sound in which every frame is as loud as its own number.
struct Recorded : TestFolder {
    // Half a second, 24000 frames at 48000 a second. The last value, 23999, still fits a signed
    // sample of 16 bits; beyond 32767 the ramp would turn negative.
    static constexpr int RATE = SoundDevice::RATE, FRAMES = RATE / 2;

    Recorded() {
        std::string bytes = "RIFF....WAVEfmt ";
        const auto add = [&](uint32_t number, int size) {
            // Lowest byte first, as WAVE files want it: add(1, 2) gives the bytes 1 and 0.
            for (int i = 0; i < size; ++i) bytes += char(number >> 8 * i);
        };
        // A format chunk of 16 bytes: uncompressed, one channel, frames and bytes per second, 2
        // bytes a frame, 16 bits a sample.
        add(16, 4), add(1, 2), add(1, 2), add(RATE, 4), add(RATE * 2, 4), add(2, 2), add(16, 2);
        bytes += "data";
        add(FRAMES * 2, 4);
        for (int i = 0; i < FRAMES; ++i) add(uint32_t(i), 2);
        std::ofstream(*this / "ramp.wav", std::ios::binary) << bytes;
    }
};

struct SoundPlayerTest : testing::Test {
    // Built in this order: the sound must be in its folder before the platform gets the path.
    Recorded recorded;
    Platform platform{recorded.path()};
    Instance instance{platform, {.seed = 1, .prints_log = false}};
    SoundPlayer& player = instance.root().add_new<SoundPlayer>("player");

    // The left ear.
    std::vector<float> hear(double seconds) {
        std::vector<float> result;
        // Subtracting 0.05 again and again may leave a tiny rest, which must not count as one more
        // slice.
        for (double left = seconds; left > 1e-9; left -= 0.05) {
            instance.step(0.05);
            const std::vector<float> both = platform.sound().listen(0.05);
            for (size_t i = 0; i < both.size(); i += 2) result.push_back(both[i]);
        }
        return result;
    }
    static float loudest(const std::vector<float>& heard) {
        return heard.empty() ? 0 : std::ranges::max(heard);
    }
};

TEST_F(SoundPlayerTest, PlaysOnceAtItsVolumeAndEnds) {
    player.set_sound("ramp");
    player.play();
    const float full = loudest(hear(0.3));
    EXPECT_GT(full, 0.2f);
    EXPECT_TRUE(player.is_playing());
    hear(0.3);
    EXPECT_FALSE(player.is_playing());
    EXPECT_EQ(loudest(hear(0.2)), 0);

    player.set_volume_db(6.02f); // louder than recorded
    player.play();
    // 6.02 dB is a factor of 10^(6.02 / 20), almost exactly 2.
    EXPECT_NEAR(loudest(hear(0.3)) / full, 2, 0.05);

    player.set_sound("missing");
    // The sound before has about 0.2 s to go and would otherwise count as playing.
    player.stop();
    player.play();
    EXPECT_FALSE(player.is_playing());
}

TEST_F(SoundPlayerTest, ComesOutOfTheLoudspeakerAlsoWhenItBeganBeforeTheGameRan) {
    player.set_sound("ramp");
    player.play();
    player.after(0, [&] { instance.quit(); });
    platform.run(instance);
    EXPECT_TRUE(platform.sound().listen(0.1).empty()); // it is heard already
}

TEST_F(SoundPlayerTest, KeepsNothingForWhoeverHasNoLoudspeaker) {
    player.set_sound("ramp");
    player.play();
    // Four seconds unheard, far longer than the sound; a backlog would come out now.
    for (int i = 0; i < 40; ++i) instance.step(0.1);
    EXPECT_EQ(loudest(platform.sound().listen(0.1)), 0);
}

TEST_F(SoundPlayerTest, LoopsBetweenItsTwoFramesWithoutAGap) {
    player.loops = true;
    player.loop_begin = 8000;
    player.loop_end = 20000;
    player.set_sound("ramp");
    player.play();
    hear(0.5); // 24000 frames: beyond the end of the loop
    const std::vector<float> heard = hear(1.5);
    const auto [least, most] = std::ranges::minmax(heard);
    // A gap would bring the least down to 0, a missed loop end the most above 20000.
    EXPECT_NEAR(least / most, 8000.0 / 20000, 0.02);
    int leaps = 0;
    for (size_t i = 1; i < heard.size(); ++i) leaps += heard[i] < heard[i - 1] * 0.9f;
    // 72000 frames at 12000 a round make 6 leaps, give or take where the listening begins.
    EXPECT_NEAR(leaps, 1.5 * Recorded::RATE / 12000, 2);
    EXPECT_TRUE(player.is_playing());
}

TEST_F(SoundPlayerTest, FallsSilentWhereBreakingOffWouldClick) {
    player.set_sound("ramp");
    // All three stretches in one row, so that a leap at a seam is seen too.
    std::vector<float> heard;
    const auto hear_on = [&] { std::ranges::copy(hear(0.2), std::back_inserter(heard)); };
    player.play();
    hear_on();
    player.play(); // and the first gives way
    hear_on();
    player.stop();
    hear_on();
    EXPECT_GT(loudest(heard), 0.1f);
    EXPECT_EQ(heard.back(), 0);
    float leap = 0;
    for (size_t i = 1; i < heard.size(); ++i) leap = std::max(leap, std::abs(heard[i] - heard[i - 1]));
    // The ramp itself climbs by 1/32768 a frame. A sound cut off after 0.2 s would leap by
    // thousands of such steps.
    EXPECT_LT(leap, 0.001f);
}

TEST_F(SoundPlayerTest, PlaysSeveralAtOnceEachAtItsPitch) {
    player.polyphony = 2;
    player.set_sound("ramp");
    // At double pitch it lasts 0.25 s, so it is over at 0.3 s, while the second goes on until 0.6
    // s.
    player.play(player.sound(), 2);
    hear(0.1);
    player.play(player.sound(), 1);
    hear(0.2); // the first one is over
    EXPECT_TRUE(player.is_playing());
    player.play();
    player.play();
    hear(0.45);
    EXPECT_TRUE(player.is_playing());
    hear(0.1);
    EXPECT_FALSE(player.is_playing());
}

} // namespace
