#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/Audio/AudioFixture.h"

using ClipTest = AudioTest;

TEST_F(ClipTest, SamplesHaveTheByteOrderOfTheirFile) {
    AudioClip& clip = MakeTone(0.1);
    const std::vector<uint8_t> samples = clip.GetData()->samples;
    std::vector<uint8_t> file;
    WriteObjectToVector(clip, file, kTransferSwapped);
    EXPECT_EQ(clip.GetData()->samples, samples) << "the clip itself stays as it is";
    const std::vector<uint8_t> swappedStart = {samples[3], samples[2], samples[5], samples[4]};
    EXPECT_NE(std::search(file.begin(), file.end(), swappedStart.begin(), swappedStart.end()), file.end());

    MemoryCacher cache(file);
    SwappedBinaryRead reader;
    reader.GetCursor().Open(cache, 0, cache.GetFileLength());
    AudioClip& copy = *NewObject<AudioClip>();
    copy.TransferSwappedRead(reader);
    reader.GetCursor().Close();
    EXPECT_EQ(copy.GetData()->samples, samples);
    EXPECT_FLOAT_EQ(copy.GetLength(), 0.1f);
}

TEST_F(ClipTest, OldClipsHadAnotherNameForTheirFrequency) {
    AudioClip& clip = MakeTone(0.1);
    std::vector<uint8_t> file;
    WriteObjectToVector(clip, file);
    TypeTree type;
    BuildObjectTypeTree(clip, type);
    type.m_Version = 1;
    for (TypeTree& field : type.m_Children)
        if (field.m_Name == "m_Frequency") field.m_Name = "m_Freq";

    MemoryCacher cache(file);
    SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type);
    AudioClip& old = *NewObject<AudioClip>();
    old.TransferSafeRead(reader);
    std::vector<uint8_t> converted;
    WriteObjectToVector(old, converted);
    EXPECT_EQ(converted, file);
}

TEST_F(ClipTest, TruncatedDataPlaysAndUnknownFormatsDoNot) {
    const struct {
        AudioFormat format;
        size_t bytes;
        double seconds;
    } cases[] = {{kAudioMono8, 4410, 0.1},     {kAudioStereo8, 8821, 0.1}, {kAudioMono16, 8821, 0.1},
                 {kAudioStereo16, 17643, 0.1}, {kAudioMono8, 0, 0},        {AudioFormat{7}, 4410, 0},
                 {AudioFormat{-1}, 4410, 0},   {kAudioNone, 4410, 0}};
    for (const auto& [format, bytes, seconds] : cases) {
        SCOPED_TRACE(testing::Message() << "format " << format << ", " << bytes << " bytes");
        AudioClip& clip = *NewObject<AudioClip>();
        clip.SetSamples(format, kRate, std::vector<uint8_t>(bytes, 0x20));
        clip.CheckConsistency();
        clip.OnDataReady(kDataReadyFromFile);
        AudioSource& source = MakeSource(&clip);
        source.Play();
        EXPECT_EQ(source.IsPlaying(), seconds > 0);
        Listen(seconds * 0.9);
        EXPECT_EQ(source.IsPlaying(), seconds > 0);
        Listen(0.02);
        EXPECT_FALSE(source.IsPlaying());
    }
}
