#include "engine/sound/Sound.h"

#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "engine/Engine.h"
#include "engine/World.h"

namespace {
/// Returns an Ogg Vorbis file without sound. It has only the first and the last page, from which the game reads how
/// long the sound is.
std::string OggFile(std::uint32_t seconds) {
    constexpr std::uint32_t SAMPLES_PER_SECOND = 44100;
    const auto littleEndian = [](std::uint64_t value, int byteCount) {
        std::string text;
        for (int i = 0; i < byteCount; ++i) text += i < 8 ? static_cast<char>(value >> 8 * i & 255) : '\0';
        return text;
    };
    const auto page = [&](std::uint64_t endSample, const std::string& body) {
        // Version and flags, the last sample, fields that the game ignores, one segment, and its size.
        return std::string("OggS") + littleEndian(0, 2) + littleEndian(endSample, 8) + littleEndian(0, 12) +
               littleEndian(1, 1) + littleEndian(body.size(), 1) + body;
    };
    // The first page names the version, the number of channels and the sample rate.
    return page(0, "\x01vorbis" + littleEndian(0, 4) + littleEndian(2, 1) + littleEndian(SAMPLES_PER_SECOND, 4) +
                       littleEndian(0, 14)) +
           page(std::uint64_t(seconds) * SAMPLES_PER_SECOND, "...");
}

class SoundTest : public testing::Test {
protected:
    ContentFolder folder;
    std::unique_ptr<World> world;

    void SetUp() override {
        Log::Quiet(true);
        folder.Write("Sounds/Tap.ogg", OggFile(1));
        folder.Write("Sounds/Bark.ogg", OggFile(1));
        folder.Write("Sounds/Bark~2.ogg", OggFile(3));
        folder.Write("Sounds/Broken.ogg", "nothing");
        folder.Write("Music/Song.ogg", OggFile(60));
        folder.Write("Music/Other.ogg", OggFile(10));
        world = std::make_unique<World>(HostEnvironment{.contentFolder = folder.path});
    }
};
}  // namespace

TEST_F(SoundTest, ACuePlaysForItsLengthOfRealTime) {
    Time::Scale(0);  // pauses the game, but not its sounds
    Sound::Play("Tap", /*volume=*/0.5f, /*delaySeconds=*/0.4f);
    EXPECT_TRUE(Sound::IsPlaying("Tap")) << "a delayed sound counts as playing";
    EXPECT_FALSE(Sound::HasStarted("Tap"));
    world->Run(0.5f);
    EXPECT_TRUE(Sound::HasStarted("Tap"));
    const std::size_t startedCount = Sound::StartedCount();
    world->Run(0.8f);
    EXPECT_TRUE(Sound::IsPlaying("Tap"));
    world->Run(0.2f);
    EXPECT_FALSE(Sound::IsPlaying("Tap"));
    EXPECT_FALSE(Sound::HasStarted("Tap", startedCount)) << "the sound must not start again";

    // A paused sound does not go on until it is resumed. This one then lasts for another 0.3 seconds.
    Sound::Play("Tap", /*volume=*/1, /*delaySeconds=*/0, /*startPosition=*/0.7f);
    Sound::PauseAll();
    world->Run(2);
    EXPECT_TRUE(Sound::IsPlaying("Tap"));
    Sound::ResumeAll();
    world->Run(0.4f);
    EXPECT_FALSE(Sound::IsPlaying("Tap"));

    Sound::Play("Tap", /*volume=*/1, /*delaySeconds=*/5);
    Sound::Stop("Tap", /*fadeOutSeconds=*/1);
    world->Run(6);
    EXPECT_FALSE(Sound::HasStarted("Tap", startedCount + 1)) << "the sound was stopped before its delay had ended";
}

TEST_F(SoundTest, TheVariantsOfASoundPlayInTurn) {
    for (const bool isLongVariant : {false, true, false}) {
        Sound::Play("Bark");
        Sound::Play("Bark");  // ignored, since the same sound has just started
        world->Run(2);
        EXPECT_EQ(Sound::IsPlaying("Bark"), isLongVariant);
        world->Run(2);
    }
}

TEST_F(SoundTest, ASoundPlaysNoMoreThanFourTimesAtOnce) {
    const auto playBarks = [this](int count) {
        for (int i = 0; i < count; ++i, world->Run(0.1f)) Sound::Play("Bark");
        world->Run(4);
    };
    playBarks(5);  // the fifth is left out
    Sound::Play("Bark");
    world->Run(2);
    EXPECT_FALSE(Sound::IsPlaying("Bark")) << "four have played, so the short variant is next";
}

TEST_F(SoundTest, OneOfSeveralSoundsCanBeStopped) {
    for (const char* cue : {"Bark~2", "Tap", "Bark~2"}) Sound::Play(cue), world->Run(0.5f);
    const float startTime = Time::RealNow();
    Sound::StopPlayback("Bark~2", /*startNumber=*/2, /*fadeOutSeconds=*/0.2f);  // the third sound; the first has 0
    while (Sound::IsPlaying("Bark~2")) world->Run(0.1f);
    EXPECT_NEAR(Time::RealNow() - startTime, 1.5f, 0.2f) << "the first sound must play to its end";

    Sound::Play("Bark~2");
    Sound::StopPlayback("Bark~2", /*startNumber=*/2);
    EXPECT_TRUE(Sound::IsPlaying("Bark~2")) << "the number of a sound that has ended must not stop a new one";
}

TEST_F(SoundTest, UnknownSoundsAreIgnoredAndLoggedAtMostOnce) {
    for (const char* cue : {"None", "Broken", ""}) {
        EXPECT_FALSE(Sound::HasCue(cue));
        const std::size_t lineCountBefore = Log::LinesWritten();
        Sound::Play(cue);
        Sound::Play(cue);
        EXPECT_LE(Log::LinesWritten(), lineCountBefore + 1) << cue;
        EXPECT_FALSE(Sound::IsPlaying(cue));
    }
    EXPECT_TRUE(Log::Has("There is no sound \"Broken\""));
    EXPECT_TRUE(Sound::HasCue("Tap"));
    Sound::PlayMusic("None");
    EXPECT_EQ(Sound::Music(), "");
}

TEST_F(SoundTest, MusicContinuesWhereItWasPaused) {
    Sound::PlayMusic("Song", /*volume=*/1, /*delaySeconds=*/0, /*startPosition=*/42.5f);
    world->Run(1);
    EXPECT_NEAR(Sound::MusicPosition(), 43.5f, 0.02f);
    world->Run(20);
    EXPECT_NEAR(Sound::MusicPosition(), 3.5f, 0.1f) << "the music must loop";
    Sound::PauseMusic();
    world->Run(5);
    Sound::ResumeMusic();
    EXPECT_NEAR(Sound::MusicPosition(), 3.5f, 0.1f);

    Sound::FadeMusic(0.5f, 1);
    world->Run(0.5f);
    EXPECT_NEAR(Sound::MusicVolume(), 0.75f, 0.02f);
    world->Run(0.6f);
    EXPECT_FLOAT_EQ(Sound::MusicVolume(), 0.5f);
    Sound::FadeMusic(1, 1);
    Sound::Volume("Song", 0.25f);
    world->Run(1);
    EXPECT_FLOAT_EQ(Sound::MusicVolume(), 0.25f) << "setting the volume must end the fade";

    // Music that fades out counts as stopped, so that the same piece can be started again.
    Sound::StopMusic(0.5f);
    EXPECT_FALSE(Sound::IsPlaying("Song"));
    EXPECT_EQ(Sound::Music(), "");
    Sound::PlayMusic("Song");
    world->Run(1);
    EXPECT_TRUE(Sound::IsPlaying("Song"));
    EXPECT_FLOAT_EQ(Sound::MusicVolume(), 1);

    Sound::PlayMusic("Other");
    EXPECT_FALSE(Sound::IsPlaying("Song")) << "only one piece of music plays at a time";
}
