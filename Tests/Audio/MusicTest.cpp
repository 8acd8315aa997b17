#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <iterator>

#include "Platform/AudioQueue.h"
#include "Platform/AudioSession.h"
#include "Platform/Clock.h"
#include "Platform/SoundFile.h"
#include "Runtime/Audio/AudioSession.h"
#include "Runtime/Audio/CompressedAudioPlayer.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Tests/Audio/AudioFixture.h"

// Platform-native clips, which the phone plays beside OpenAL.
class MusicTest : public AudioTest {
 protected:
    void TearDown() override {
        Platform::MainAudioSession().SetOtherAudioPlaying(false);
        SetAudioSessionActive(false);
        SetAudioSessionActive(true);
        AudioTest::TearDown();
    }

    // Two seconds of music.
    static AudioClip& MakeSong() {
        std::ifstream file("Tests/Platform/Sounds/tone.mp3", std::ios::binary);
        const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
        Platform::PackedSound sound;
        std::string error;
        EXPECT_TRUE(Platform::ReadPackedSound(bytes, sound, error)) << error;
        AudioClip& clip = *NewObject<AudioClip>();
        clip.SetCompressedSound(sound.format, sound.cookie, sound.packets, sound.data);
        return clip;
    }

    void PlayFor(double seconds) {
        for (int i = 0; i < int(seconds * 30 + 0.5); ++i) {
            Platform::SetClockFrame(++s_Frame);
            Platform::UpdateAudioQueues();
            GetAudioManager().Update();
        }
    }

 private:
    static inline int s_Frame = 0;
};

// A packet lasts 0.026 s, a frame 0.033 s.
static constexpr double kPacket = 0.06;

TEST_F(MusicTest, PlaysPausesAndEndsLikeOtherClips) {
    AudioClip& song = MakeSong();
    EXPECT_NEAR(song.GetLength(), 2, 0.1);
    AudioSource& source = MakeSource(&song);
    source.Play();
    EXPECT_NEAR(source.GetTime(), 0, kPacket);
    PlayFor(0.5);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 0.5, kPacket);
    source.Pause();
    PlayFor(0.5);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 0.5, kPacket) << "nothing is skipped";
    source.Play();
    PlayFor(0.2);
    EXPECT_NEAR(source.GetTime(), 0.7, kPacket);
    source.SetTime(1.5f);
    PlayFor(0.2);
    EXPECT_NEAR(source.GetTime(), 1.7, kPacket);
    PlayFor(0.6);
    EXPECT_FALSE(source.IsPlaying());

    source.SetLoop(true);
    source.Play();
    PlayFor(2.5);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 2.5 - song.GetLength(), 2 * kPacket);
    source.Stop();
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(MusicTest, BeginsWhereItsTimeWasSet) {
    AudioClip& song = MakeSong();
    ExpectToBeginWhereItsTimeWasSet(song);

    // Scripts may see that a song has ended before the audio manager does.
    AudioSource& source = MakeSource(&song);
    source.Play();
    CompressedAudioPlayer::Stop();
    source.SetTime(1);
    source.Play();
    EXPECT_NEAR(source.GetTime(), 1, kPacket);
}

TEST_F(MusicTest, OneSongReplacesAnother) {
    AudioSource& first = MakeSource(&MakeSong());
    AudioSource& second = MakeSource(&MakeSong());
    first.Play();
    PlayFor(0.5);
    second.Play();
    EXPECT_FALSE(first.IsPlaying());
    EXPECT_TRUE(second.IsPlaying());
    first.Stop();
    EXPECT_TRUE(second.IsPlaying());
    // Each must release its OpenAL source, of which there are 256.
    AudioClip& third = MakeSong();
    for (int i = 0; i < 140; ++i) {
        first.PlayOneShot(&third, 1);
        second.PlayOneShot(second.GetAudioClip(), 1);
        PlayFor(0.1);
    }
    PlayFor(2.2);
    first.SetTime(1);
    first.Play();
    EXPECT_TRUE(first.IsPlaying());
    EXPECT_NEAR(first.GetTime(), 1, kPacket) << "whatever was played meanwhile";
    second.Play();
    first.Play();
    EXPECT_NEAR(first.GetTime(), 0, kPacket) << "once only";

    first.Stop();
    second.SetAudioClip(first.GetAudioClip());
    second.Play();
    PlayFor(0.5);
    first.SetTime(1.5f);
    EXPECT_NEAR(second.GetTime(), 0.5, kPacket) << "what has stopped leaves the song to the other";

    // A level's own radio starts before a script removes it in favour of the one that was kept.
    first.Play();
    first.GetGameObject()->BecomeInactive(kDeactivate);
    PlayFor(0.2);
    EXPECT_TRUE(second.IsPlaying());
    EXPECT_NEAR(second.GetTime(), 0.7, kPacket);
    second.Stop();
    EXPECT_EQ(CompressedAudioPlayer::GetState(), CompressedAudioPlayer::State::kStopped);
}

TEST_F(MusicTest, ObeysTheGlobalPause) {
    AudioSource& source = MakeSource(&MakeSong());
    source.Play();
    PlayFor(0.5);
    GetAudioManager().SetPause(true);
    PlayFor(0.5);
    EXPECT_FALSE(source.IsPlaying());
    GetAudioManager().SetPause(false);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 0.5, kPacket);

    source.Stop();
    GetAudioManager().SetPause(true);
    GetAudioManager().SetPause(false);
    PlayFor(0.1);
    EXPECT_EQ(CompressedAudioPlayer::GetState(), CompressedAudioPlayer::State::kStopped)
        << "what was stopped stays so";

    GetAudioManager().SetPause(true);
    source.Play();
    PlayFor(0.5);
    GetAudioManager().SetPause(true);
    EXPECT_TRUE(source.IsPlaying()) << "or a radio would go on to its next song";
    GetAudioManager().SetPause(false);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 0, kPacket) << "what starts meanwhile waits";
}

TEST_F(MusicTest, WaitsForCallsAndMovies) {
    AudioSource& song = MakeSource(&MakeSong());
    AudioSource& sound = MakeSource(&MakeTone(2));
    song.SetLoop(true);
    song.Play();
    sound.Play();
    PlayFor(0.5);
    Platform::MainAudioSession().Interrupt(true);
    EXPECT_FALSE(Platform::MainAudioSession().IsActive());
    PlayFor(1);
    Platform::MainAudioSession().Interrupt(false);
    SetAudioSessionActive(true);
    PlayFor(0.2);
    EXPECT_TRUE(song.IsPlaying());
    EXPECT_NEAR(song.GetTime(), 0.7, kPacket);
    EXPECT_NEAR(sound.GetTime(), 0.7, 0.001);

    // The rest of the frame that started a movie.
    SetAudioSessionActive(false);
    song.Stop();
    sound.Stop();
    SetAudioSessionActive(true);
    PlayFor(0.2);
    EXPECT_FALSE(song.IsPlaying());
    EXPECT_EQ(ListenToLoudness(), 0);
    SetAudioSessionActive(false);
    song.Play();
    SetAudioSessionActive(true);
    PlayFor(0.2);
    EXPECT_NEAR(song.GetTime(), 0.2, kPacket);
}

TEST_F(MusicTest, LeavesThePhonesMusicAlone) {
    AudioSource& song = MakeSource(&MakeSong());
    SetAudioSessionActive(false);
    Platform::MainAudioSession().SetOtherAudioPlaying(true);
    SetAudioSessionActive(true);
    song.Play();
    EXPECT_FALSE(song.IsPlaying());
    EXPECT_EQ(Platform::MainAudioSession().GetCategory(), Platform::SoundCategory::kAmbient);
    PlayFor(0.1);

    SetAudioSessionActive(false);
    ActivateAudioSession(true);
    song.Play();
    EXPECT_TRUE(song.IsPlaying());
    EXPECT_EQ(Platform::MainAudioSession().GetCategory(), Platform::SoundCategory::kSoloAmbient);
}

TEST(AudioPolicyTest, DependsOnTheSystem) {
    const struct {
        const char* version;
        bool isOtherAudioPlaying, mustTakeOver;
        bool takesOver, silencesOthers;
    } cases[] = {
        {"2.0.1", true, false, true, false}, {"2.2", true, false, false, false},
        {"2.2", false, false, true, false},  {"2.2", true, true, true, false},
        {"3.0", false, false, true, true},   {"3.0", true, false, false, false},
        {"3.0", true, true, true, true},
    };
    for (const auto& expected : cases) {
        const AudioPolicy policy =
            ChooseAudioPolicy(expected.version, expected.isOtherAudioPlaying, expected.mustTakeOver);
        EXPECT_EQ(policy.takesOver, expected.takesOver) << expected.version;
        EXPECT_EQ(policy.silencesOthers, expected.silencesOthers) << expected.version;
    }
}

TEST(PacketTest, AreFoundByTimeAndGrouped) {
    SoundData fixed;
    fixed.compressedFormat = {.sampleRate = 1000, .framesPerPacket = 100};
    fixed.packets.resize(10);
    SoundData varying;
    varying.compressedFormat = {.sampleRate = 1000};
    varying.packets = {{0, 50, 10}, {10, 150, 10}, {20, 100, 10}};
    // Encoders put silence before the sound.
    SoundData delayed = varying;
    delayed.packets = {{0, 0, 10}, {10, 0, 10}, {20, 50, 10}, {30, 100, 10}};
    const struct {
        const SoundData& sound;
        double time;
        size_t packet;
        double start;
    } cases[] = {
        {fixed, 0, 0, 0},          {fixed, 0.55, 5, 0.5},  {fixed, 0.2, 2, 0.2},
        {fixed, 1, 0, 0},          {fixed, -3, 0, 0},      {varying, 0.049, 0, 0},
        {varying, 0.199, 1, 0.05}, {varying, 0.2, 2, 0.2}, {delayed, 0, 0, 0},
        {delayed, 0.05, 3, 0.05},  {varying, 9, 0, 0},     {fixed, std::nan(""), 0, 0},
        {SoundData(), 1, 0, 0},
    };
    for (const auto& [sound, time, packet, start] : cases) {
        double seconds = time;
        EXPECT_EQ(CompressedAudioPlayer::PacketForTime(sound, seconds), packet) << time;
        EXPECT_DOUBLE_EQ(seconds, start) << time;
    }

    const struct {
        double sampleRate;
        uint32_t framesPerPacket, largestPacket;
        size_t packets;
    } groups[] = {
        {44100, 1024, 1000, 21},   // half a second
        {44100, 1024, 400, 40},    // at least 16384 bytes
        {44100, 1024, 6000, 10},   // at most 65536
        {44100, 1024, 100000, 1},  // but a whole packet
        {44100, 0, 1000, 65},      // the largest buffer if the packet duration is unknown
        {44100, 1024, 0, 16384},
    };
    for (const auto& group : groups) {
        SoundData sound;
        sound.compressedFormat = {.sampleRate = group.sampleRate, .framesPerPacket = group.framesPerPacket};
        sound.largestPacket = group.largestPacket;
        EXPECT_EQ(CompressedAudioPlayer::DerivePacketsPerBuffer(sound), group.packets);
    }
}
