#include "Tests/Audio/AudioFixture.h"

#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "Platform/Clock.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Mono/AddComponent.h"

void AudioTest::SetUpTestSuite() {
    EngineTest::SetUpTestSuite();
    Platform::DriveClockByFrames(true);
    AudioManager::InitializeAudio();
}

void AudioTest::TearDownTestSuite() {
    AudioManager::CleanupAudio();
    Platform::DriveClockByFrames(false);
}

void AudioTest::SetUp() {
    AccessManagerContext().m_Managers[kAudioManagerSlot] = NewObject<AudioManager>();
}

void AudioTest::TearDown() {
    for (GameObject* object : m_Objects) DestroyObjectNow(object);
    std::vector<Object*> clips;
    Object::FindAllDerivedObjects(AudioClip::kClassID, &clips);
    for (Object* clip : clips) DestroyObjectNow(clip);
    GetAudioManager().SetPause(false);
    DestroyObjectNow(PeekManagerBySlot(kAudioManagerSlot));
}

AudioClip& AudioTest::MakeTone(double seconds, double pitch, double loudness) {
    std::vector<int16_t> samples(size_t(seconds * kRate));
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = int16_t(32767 * loudness * std::sin(2 * std::numbers::pi * pitch * double(i) / kRate));
    std::vector<uint8_t> bytes(samples.size() * 2);
    std::memcpy(bytes.data(), samples.data(), bytes.size());
    AudioClip& clip = *NewObject<AudioClip>();
    clip.SetSamples(kAudioMono16, kRate, std::move(bytes));
    return clip;
}

Transform& AudioTest::MakeObject(const char* component, const Vector3f& position) {
    m_Objects.push_back(CreateGameObject(component, {"Transform", component}));
    Transform& transform = *FindComponent<Transform>(*m_Objects.back());
    transform.SetPosition(position);
    return transform;
}

AudioSource& AudioTest::MakeSource(AudioClip* clip, const Vector3f& position) {
    AudioSource& source = *FindSibling<AudioSource>(MakeObject("AudioSource", position));
    source.SetAudioClip(clip);
    source.SetPlayOnAwake(false);
    return source;
}

void AudioTest::ExpectToBeginWhereItsTimeWasSet(AudioClip& clip) {
    constexpr float kPlace = 0.3f;
    constexpr double kPacket = 0.03;
    AudioSource& source = MakeSource(&clip);
    source.Play();
    // Streams are read ahead.
    const float beginning = source.GetTime();
    source.Stop();
    EXPECT_EQ(source.GetTime(), 0);
    source.SetTime(kPlace);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetTime(), kPlace);
    source.Play();
    EXPECT_NEAR(source.GetTime(), beginning + kPlace, kPacket);
    source.Stop();
    source.Play();
    EXPECT_EQ(source.GetTime(), beginning) << "once only";
}

static int GetMixRate() {
    ALCint rate = 0;
    alcGetIntegerv(alcGetContextsDevice(alcGetCurrentContext()), ALC_FREQUENCY, 1, &rate);
    return rate;
}

std::vector<int16_t> AudioTest::Listen(double seconds) {
    ALCdevice* device = alcGetContextsDevice(alcGetCurrentContext());
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(device, "alcRenderSamplesSOFT"));
    std::vector<int16_t> samples(size_t(seconds * GetMixRate()) * 2);
    render(device, samples.data(), ALCsizei(samples.size() / 2));
    GetAudioManager().Update();
    GetDelayedCallManager().Update(kDelayedCallUpdate);
    return samples;
}

std::vector<int16_t> AudioTest::ListenSettled() {
    Listen(0.01);
    Listen(0.06);
    return Listen(0.01);
}

double AudioTest::LoudnessOf(std::span<const int16_t> samples, int side) {
    int loudest = 0;
    for (size_t i = size_t(side); i < samples.size(); i += 2) loudest = std::max<int>(loudest, samples[i]);
    // Dithering makes even silence vary by one step.
    return loudest > 1 ? loudest / 32767.0 : 0;
}

double AudioTest::PitchOf(std::span<const int16_t> samples) {
    int rises = 0;
    for (size_t i = 2; i < samples.size(); i += 2) rises += samples[i - 2] < 0 && samples[i] >= 0;
    return rises * double(GetMixRate()) / double(samples.size() / 2);
}
