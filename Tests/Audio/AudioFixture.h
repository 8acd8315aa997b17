#pragma once

#include <span>
#include <vector>

#include "Runtime/Audio/AudioManager.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Tests/BaseClasses/EngineFixture.h"

// Renders the mix through a loopback device: time passes only while the test listens.
class AudioTest : public EngineTest {
 protected:
    static constexpr int kRate = 44100;

    static void SetUpTestSuite();
    static void TearDownTestSuite();
    void SetUp() override;
    void TearDown() override;

    // Makes a mono sine tone; the pitch is in hertz.
    static AudioClip& MakeTone(double seconds, double pitch = 441, double loudness = 0.25);
    AudioSource& MakeSource(AudioClip* clip, const Vector3f& position = Vector3f::zero);
    Transform& MakeObject(const char* component, const Vector3f& position);

    // A clip of any kind, of one second at the least.
    void ExpectToBeginWhereItsTimeWasSet(AudioClip& clip);

    // Renders interleaved stereo samples and then ends the frame.
    static std::vector<int16_t> Listen(double seconds);
    static double LoudnessOf(std::span<const int16_t> samples, int side = 0);
    static double PitchOf(std::span<const int16_t> samples);
    // Changes of position and volume take effect at the end of the frame, and fade in.
    static std::vector<int16_t> ListenSettled();
    static double ListenToLoudness() { return LoudnessOf(ListenSettled()); }

 private:
    std::vector<GameObject*> m_Objects;
};
