#include <gtest/gtest.h>

#include <AL/al.h>

#include <algorithm>

#include "Runtime/Audio/VorbisDecoder.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Utilities/Thread.h"
#include "Tests/Audio/AudioFixture.h"

// A fake Vorbis decoder that passes plain samples through. Data that begins with 0 counts as corrupt.

namespace {
struct Reading {
    const uint8_t* data;
    size_t size;
    size_t position;
};
}  // namespace

static constexpr double kBytesPerSecond = 44100 * 2;

bool VorbisOpen(VorbisDecoder& decoder, const uint8_t* data, size_t byteSize) {
    if (byteSize == 0 || data[0] == 0) return false;
    decoder = {new Reading{data, byteSize, 0}, AL_FORMAT_MONO16, 44100};
    return true;
}
static Reading& GetReading(VorbisDecoder& decoder) {
    return *static_cast<Reading*>(decoder.state);
}

int VorbisRead(VorbisDecoder& decoder, uint8_t* destination, int maximumBytes) {
    Reading& reading = GetReading(decoder);
    const size_t count = std::min({size_t(maximumBytes), reading.size - reading.position, size_t(1000)});
    std::copy_n(reading.data + reading.position, count, destination);
    reading.position += count;
    return int(count);
}
void VorbisRewind(VorbisDecoder& decoder) {
    GetReading(decoder).position = 0;
}
double VorbisTell(VorbisDecoder& decoder) {
    return double(GetReading(decoder).position) / kBytesPerSecond;
}
void VorbisSeek(VorbisDecoder& decoder, double seconds) {
    GetReading(decoder).position = size_t(seconds * kBytesPerSecond) / 2 * 2;
}
void VorbisClear(VorbisDecoder& decoder) {
    delete static_cast<Reading*>(decoder.state);
    decoder = {};
}
bool DecodeVorbisClip(const uint8_t* data, size_t byteSize, std::vector<uint8_t>& samples, int32_t& format,
                      int32_t& frequency) {
    samples.assign(data, data + byteSize);
    format = AL_FORMAT_MONO16;
    frequency = 44100;
    return byteSize > 0 && data[0] != 0;
}

class StreamTest : public AudioTest {
 protected:
    // Its samples count up from 1.
    static AudioClip& MakeVorbis(double seconds) {
        std::vector<uint8_t> bytes(size_t(seconds * kRate) * 2);
        for (size_t i = 0; i < bytes.size(); i += 2) {
            bytes[i] = uint8_t(i / 2 + 1);
            bytes[i + 1] = uint8_t((i / 2 + 1) >> 8 & 0x3F);
        }
        AudioClip& clip = *NewObject<AudioClip>();
        clip.SetSamples(kAudioVorbis, kRate, std::move(bytes));
        return clip;
    }

    // Waits for the thread that fills the buffers.
    static void ListenPatiently(double seconds) {
        for (double heard = 0; heard < seconds; heard += 0.1) {
            Listen(0.1);
            while (HasEmptyBuffers()) Thread::Sleep(0.001);
        }
    }

 private:
    static bool HasEmptyBuffers() {
        ALint count = 0;
        // OpenAL numbers its sources from 1.
        for (ALuint source = 1; count == 0 && alIsSource(source); ++source)
            alGetSourcei(source, AL_BUFFERS_PROCESSED, &count);
        return count > 0;
    }
};

TEST_F(StreamTest, IsDecodedWhileItPlays) {
    AudioSource& source = MakeSource(&MakeVorbis(1));
    source.Play();
    ListenPatiently(0.8);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(ListenToLoudness(), 0);
    ListenPatiently(0.4);
    EXPECT_FALSE(source.IsPlaying());

    source.SetLoop(true);
    source.Play();
    ListenPatiently(1.2);
    EXPECT_TRUE(source.IsPlaying());
    // Three buffers last half a second: then the thread is late, and the sound goes on all the same.
    testing::internal::CaptureStdout();
    Listen(0.8);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Relaunching Vorbis sound\n");
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_GT(ListenToLoudness(), 0);

    GetAudioManager().SetPause(true);
    GetAudioManager().SetPause(false);
    ListenPatiently(0.4);
    EXPECT_TRUE(source.IsPlaying());
    source.Stop();
    EXPECT_EQ(ListenToLoudness(), 0);
}

TEST_F(StreamTest, BeginsWhereItsTimeWasSet) {
    ExpectToBeginWhereItsTimeWasSet(MakeVorbis(1));
}

TEST_F(StreamTest, IsDecodedOnLoadIfRequested) {
    AudioClip& clip = MakeVorbis(0.5);
    TypeTree type;
    BuildObjectTypeTree(clip, type);
    *static_cast<bool*>(FindTypeTreeNodeByPath(type, "m_DecompressOnLoad")->m_Data) = true;
    AudioSource& source = MakeSource(&clip);
    source.Play();
    EXPECT_GT(LoudnessOf(Listen(0.4)), 0);
    EXPECT_NEAR(source.GetTime(), 0.4, 0.001);
    Listen(0.2);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(StreamTest, CorruptClipsAreSilent) {
    AudioClip& broken = *NewObject<AudioClip>();
    broken.SetSamples(kAudioVorbis, kRate, {0, 0, 0, 0});
    AudioSource& source = MakeSource(&broken);
    for (int i = 0; i < 400; ++i) {
        source.Play();
        source.PlayOneShot(&broken, 1);
        ASSERT_FALSE(source.IsPlaying());
        Listen(0.001);
    }
    source.SetAudioClip(&MakeTone(1));
    source.Play();
    EXPECT_TRUE(source.IsPlaying()) << "the OpenAL sources were released";
}
