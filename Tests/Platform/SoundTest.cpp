#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>

#include "Platform/AudioQueue.h"
#include "Platform/Clock.h"
#include "Platform/SoundFile.h"
#include "Tests/Platform/TemporaryFolder.h"

using namespace Platform;

// Each file holds two seconds of a 440 Hz tone at half amplitude.
static std::vector<uint8_t> ReadTone(const std::string& ending) {
    std::ifstream file("Tests/Platform/Sounds/tone" + ending, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Returns the frequency of the left channel, in Hz.
static double MeasurePitch(std::span<const int16_t> samples) {
    int rises = 0;
    for (size_t i = 2; i < samples.size(); i += 2) rises += samples[i - 2] < 0 && samples[i] >= 0;
    return double(rises) * kDecodedSoundRate / (samples.size() / 2);
}

static int MeasureLoudness(std::span<const int16_t> samples) {
    return *std::max_element(samples.begin(), samples.end());
}

static constexpr int kResamplerDelay = 50;  // samples

static std::vector<int16_t> DecodeTwice(const PackedSound& sound) {
    const auto decoder = SoundDecoder::Open(sound.format, sound.cookie);
    std::vector<int16_t> samples;
    for (int round = 0; round < 2; ++round)
        for (const SoundPacket& packet : sound.packets) decoder->Decode(sound.data, packet, samples);
    return samples;
}

// Encoders add silence at both ends.
TEST(SoundFileTest, CompressedFilesRepeatWithoutAPause) {
    for (const char* ending : {".m4a", ".mp3", ".ogg"}) {
        SCOPED_TRACE(ending);
        PackedSound sound;
        std::string error;
        ASSERT_TRUE(ReadPackedSound(ReadTone(ending), sound, error)) << error;
        EXPECT_EQ(sound.format.sampleRate, 22050);
        uint64_t frames = 0;
        for (const SoundPacket& packet : sound.packets) frames += packet.frames;
        EXPECT_EQ(frames, 2 * 22050u);
        SampledSound sampled;
        ASSERT_TRUE(ReadSampledSound(ReadTone(ending), sampled, error)) << error;
        EXPECT_EQ(sampled.samples.size(), frames);

        const std::vector<int16_t> samples = DecodeTwice(sound);
        EXPECT_NEAR(samples.size() / 2, 4 * kDecodedSoundRate, kResamplerDelay);
        // A second of stereo samples around the repetition.
        const std::span seam = std::span(samples).subspan(3 * kDecodedSoundRate, 2 * kDecodedSoundRate);
        EXPECT_NEAR(MeasurePitch(seam), 440, 1);
        const std::span middle = std::span(samples).subspan(kDecodedSoundRate, 2 * kDecodedSoundRate);
        // Some decoders attenuate mono when they upmix it, others copy it to both channels.
        EXPECT_GT(MeasureLoudness(middle), 11000);
        EXPECT_LT(MeasureLoudness(middle), 19000);
    }
}

TEST(SoundFileTest, PacketsOfEqualLengthAreDecodedWhole) {
    PackedSound sound;
    std::string error;
    ASSERT_TRUE(ReadPackedSound(ReadTone(".mp3"), sound, error)) << error;
    sound.format.framesPerPacket = 576;
    EXPECT_NEAR(DecodeTwice(sound).size() / 2, 2 * sound.packets.size() * 576 * 2, kResamplerDelay);
}

TEST(SoundFileTest, DecodesFilesAndRejectsInvalidOnes) {
    SampledSound sampled;
    std::string error;
    ASSERT_TRUE(ReadSampledSound(ReadTone(".ogg"), sampled, error)) << error;
    EXPECT_EQ(sampled.samplesPerSecond, 22050);
    EXPECT_EQ(sampled.channels, 1);
    EXPECT_NEAR(sampled.samples.size(), 2 * 22050, 2000);

    const std::vector<uint8_t> text(500, 'x');
    PackedSound packed;
    EXPECT_FALSE(ReadSampledSound(text, sampled, error));
    EXPECT_EQ(error, "Invalid data found when processing input");
    EXPECT_FALSE(ReadPackedSound({}, packed, error));
}

class AudioQueueTest : public testing::Test {
 protected:
    void SetUp() override {
        std::string error;
        ASSERT_TRUE(ReadPackedSound(ReadTone(".mp3"), m_Sound, error)) << error;
    }
    void TearDown() override { DriveClockByFrames(false); }

    // Enqueues whole packets of about this many seconds.
    std::span<const SoundPacket> FirstPackets(double seconds) const {
        return std::span(m_Sound.packets).first(size_t(seconds * 22050 / 576));
    }

    PackedSound m_Sound;
};

TEST_F(AudioQueueTest, ReportsBuffersThatHavePlayed) {
    DriveClockByFrames(true);
    const auto queue = AudioQueue::Open(m_Sound.format, m_Sound.cookie);
    ASSERT_NE(queue, nullptr);
    std::vector<int> heardInFrame;
    int frame = 0;
    queue->onPiecesHeard = [&](int count) { heardInFrame.insert(heardInFrame.end(), size_t(count), frame); };
    EXPECT_FALSE(queue->HasSound());
    queue->Enqueue(m_Sound.data, FirstPackets(0.5));
    queue->Enqueue(m_Sound.data, FirstPackets(1));
    EXPECT_TRUE(queue->HasSound());

    const auto playUntil = [&](int end) {
        for (; frame < end; ++frame) {
            SetClockFrame(frame);
            UpdateAudioQueues();
        }
    };
    playUntil(10);
    EXPECT_NEAR(queue->GetHeardSeconds(), 0, 1e-9) << "it has not been started";
    queue->Start();
    playUntil(16);
    EXPECT_NEAR(queue->GetHeardSeconds(), 6 / 30.0, 0.001);
    playUntil(40);
    // Half a second is 15 frames.
    ASSERT_EQ(heardInFrame.size(), 1u);
    EXPECT_NEAR(heardInFrame[0], 9 + 15, 2);
    EXPECT_NEAR(queue->GetHeardSeconds(), 0.5, 0.1) << "of the second piece";
    playUntil(70);
    EXPECT_EQ(heardInFrame.size(), 2u);
}

TEST_F(AudioQueueTest, DamagedPacketsAreSilent) {
    DriveClockByFrames(true);
    const auto queue = AudioQueue::Open(m_Sound.format, m_Sound.cookie);
    const SoundPacket outside[] = {{int64_t(m_Sound.data.size()) - 5, 0, 100}, {-8, 0, 4}, {0, 0, 0}};
    queue->Enqueue(m_Sound.data, outside);
    queue->Enqueue(std::vector<uint8_t>(m_Sound.data.size(), 0xA5), m_Sound.packets);
    EXPECT_FALSE(queue->HasSound());

    SoundFormat unknown = m_Sound.format;
    unknown.formatID = 0x3F3F3F3F;
    EXPECT_EQ(AudioQueue::Open(unknown, {}), nullptr);
    SoundFormat senseless = m_Sound.format;
    senseless.sampleRate = 0;
    EXPECT_EQ(AudioQueue::Open(senseless, m_Sound.cookie), nullptr);
}

// SDL's disk driver writes the output to a file.
TEST_F(AudioQueueTest, AppliesTheVolume) {
    TemporaryFolder folder;
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", (folder / "heard").c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    {
        const auto queue = AudioQueue::Open(m_Sound.format, m_Sound.cookie);
        queue->SetVolume(0.25f);
        queue->Enqueue(m_Sound.data, m_Sound.packets);
        queue->Start();
        while (queue->GetHeardSeconds() < 1.9) SleepSeconds(0.001);
    }
    unsetenv("SDL_AUDIODRIVER");
    std::ifstream file(folder / "heard", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const std::span heard(reinterpret_cast<const int16_t*>(bytes.data()), bytes.size() / 2);
    EXPECT_NEAR(MeasureLoudness(heard), 16384 * std::sqrt(0.5) / 4, 300);
}
