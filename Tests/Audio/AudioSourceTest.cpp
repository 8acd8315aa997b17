#include <AL/al.h>
#include <gtest/gtest.h>

#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/Animation/SampleAnimation.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Mono/MonoScript.h"
#include "Tests/Audio/AudioFixture.h"

using AudioSourceTest = AudioTest;

TEST_F(AudioSourceTest, LoudnessFollowsVolumeBoundsAndDistance) {
    struct Settings {
        float volume = 1, minVolume = 0, maxVolume = 1, rolloff = 0.1f, distance = 0, master = 1;
        bool ignoresMaster = false;
    };
    const struct {
        const char* what;
        Settings settings;
        double loudness;  // of the clip's
    } cases[] = {
        {"as it is", {}, 1},
        {"volume", {.volume = 0.5f}, 0.5},
        {"a fade that overshoots", {.volume = -0.1f}, 0},
        {"negative master volume", {.master = -0.1f}, 0},
        {"negative upper bound", {.maxVolume = -1}, 0},
        {"master volume", {.volume = 0.5f, .master = 0.5f}, 0.25},
        {"master volume ignored", {.volume = 0.5f, .master = 0.5f, .ignoresMaster = true}, 0.5},
        {"lower bound", {.volume = 0.2f, .minVolume = 0.5f}, 0.5},
        {"lower bound below master volume", {.volume = 0.2f, .minVolume = 0.5f, .master = 0.5f}, 0.25},
        {"upper bound", {.volume = 0.8f, .maxVolume = 0.3f}, 0.3},
        {"distance", {.distance = 11}, 0.5},
        {"distance that matters more", {.rolloff = 1, .distance = 11}, 1 / 11.0},
        {"distance within the lower bound", {.minVolume = 0.3f, .rolloff = 1, .distance = 11}, 0.3},
    };
    MakeObject("AudioListener", Vector3f::zero);
    double whole = 0;
    for (const auto& [what, settings, loudness] : cases) {
        AudioSource& source = MakeSource(&MakeTone(1), {0, 0, settings.distance});
        source.Play();
        // The settings must reach a sound that is already playing.
        GetAudioManager().SetVolume(settings.master);
        source.SetIgnoreListenerVolume(settings.ignoresMaster);
        source.SetVolume(settings.volume);
        source.SetMinVolume(settings.minVolume);
        source.SetMaxVolume(settings.maxVolume);
        source.SetRolloffFactor(settings.rolloff);
        const double heard = ListenToLoudness();
        if (whole == 0) whole = heard;
        EXPECT_GT(whole, 0.1);
        EXPECT_NEAR(heard / whole, loudness, 0.01) << what;
        source.Stop();
        EXPECT_EQ(ListenToLoudness(), 0) << what;
    }
}

TEST_F(AudioSourceTest, PitchStaysWithinItsBounds) {
    AudioSource& source = MakeSource(&MakeTone(10));
    source.SetLoop(true);
    source.Play();
    const std::pair<float, float> cases[] = {{2, 2}, {0.5f, 0.5f}, {12, 10}, {0.05f, 0.1f}};
    for (const auto& [asked, given] : cases) {
        source.SetPitch(asked);
        EXPECT_EQ(source.GetPitch(), given);
        Listen(0.05);
        EXPECT_NEAR(PitchOf(Listen(0.5)), 441 * given, 5) << asked;
    }
}

TEST_F(AudioSourceTest, PausesResumesRestartsAndEnds) {
    AudioSource& source = MakeSource(&MakeTone(0.2));
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    Listen(0.15);
    EXPECT_NEAR(source.GetTime(), 0.15, 0.001);
    source.Pause();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(ListenToLoudness(), 0);
    source.Play();
    Listen(0.01);
    EXPECT_NEAR(source.GetTime(), 0.16, 0.001) << "resumes where it was paused";
    source.Play();
    EXPECT_NEAR(source.GetTime(), 0, 0.001) << "restarts";
    Listen(0.25);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.GetTime(), 0);

    source.SetLoop(true);
    source.Play();
    Listen(0.25);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.GetTime(), 0.05, 0.001);
    source.SetTime(0.1f);
    EXPECT_NEAR(source.GetTime(), 0.1, 0.001);
    source.SetLoop(false);
    Listen(0.15);
    EXPECT_FALSE(source.IsPlaying());

    source.SetAudioClip(nullptr);
    source.Play();
    source.PlayOneShot(nullptr, 1);
    EXPECT_FALSE(source.IsPlaying());
}

TEST_F(AudioSourceTest, BeginsWhereItsTimeWasSet) {
    ExpectToBeginWhereItsTimeWasSet(MakeTone(1));
}

TEST_F(AudioSourceTest, DisabledSourcesReleaseTheirEndedOneShots) {
    AudioSource& disabled = MakeSource(nullptr);
    disabled.SetEnabled(false);
    AudioClip& click = MakeTone(0.001);
    constexpr int kCount = 100;
    for (int i = 0; i < kCount; ++i) {
        disabled.PlayOneShot(&click, 1);
        Listen(0.002);
    }
    // OpenAL gives its sources the lowest free numbers.
    ALuint next = 0;
    alGenSources(1, &next);
    EXPECT_LT(next, kCount);
    alDeleteSources(1, &next);
}

TEST_F(AudioSourceTest, MusicPlaysAmongHundredsOfSounds) {
    AudioClip& clatter = MakeTone(1);
    for (int i = 0; i < 300; ++i) MakeSource(&clatter).Play();
    AudioSource& music = MakeSource(&MakeTone(1));
    music.Play();
    EXPECT_TRUE(music.IsPlaying());
}

TEST_F(AudioSourceTest, DisabledSourcesObeyTheGlobalSettings) {
    AudioSource& disabled = MakeSource(&MakeTone(10));
    disabled.Play();
    disabled.SetEnabled(false);
    GetAudioManager().SetPause(true);
    EXPECT_FALSE(disabled.IsPlaying());
    GetAudioManager().SetPause(false);
    EXPECT_GT(ListenToLoudness(), 0);
    GetAudioManager().SetVolume(0);
    EXPECT_EQ(ListenToLoudness(), 0);
}

TEST_F(AudioSourceTest, OneShotsPlayInAdditionToTheClip) {
    AudioSource& source = MakeSource(&MakeTone(1));
    source.Play();
    const double alone = ListenToLoudness();
    source.PlayOneShot(&MakeTone(0.3, 1100), 0.5f);
    EXPECT_GT(ListenToLoudness(), alone * 1.3);
    source.SetVolume(0.5f);
    source.Stop();
    EXPECT_NEAR(ListenToLoudness(), alone * 0.25, 0.002) << "one-shots outlast Stop";
    Listen(0.2);
    EXPECT_EQ(ListenToLoudness(), 0) << "and end";

    // OpenAL has 256 sources.
    AudioClip& click = MakeTone(0.01);
    for (int i = 0; i < 300; ++i) {
        source.PlayOneShot(&click, 1);
        EXPECT_GT(LoudnessOf(Listen(0.01)), 0) << i;
        Listen(0.01);
    }
}

TEST_F(AudioSourceTest, AnimatedSettingsReachAllItsSounds) {
    AudioSource& source = MakeSource(&MakeTone(1));
    source.PlayOneShot(&MakeTone(1), 0.5f);
    const double whole = ListenToLoudness();
    AnimationClip& fade = *NewObject<AnimationClip>();
    AnimationCurve<float> half;
    half.SetKeys({{.time = 0, .value = 0.5f}, {.time = 1, .value = 0.5f}});
    fade.SetCurve("", AudioSource::kClassID, nullptr, "m_Volume", &half);
    SampleAnimation(*source.GetGameObject(), fade, 0, kWrapOnce);
    EXPECT_NEAR(ListenToLoudness(), whole / 2, 0.002);
}

TEST_F(AudioSourceTest, OutlivesItsClipAndALevelLoadButNotItsGameObject) {
    AudioSource& source = MakeSource(&MakeTone(10));
    AudioClip& other = MakeTone(10);
    GameObject& object = *source.GetGameObject();
    source.PlayOneShot(&other, 1);
    DestroyObjectNow(&other);
    EXPECT_GT(ListenToLoudness(), 0);
    object.BecomeInactive(kDeactivateForLevelLoad);
    EXPECT_GT(ListenToLoudness(), 0);
    source.Play();
    EXPECT_FALSE(source.IsPlaying()) << "nothing starts on an inactive game object";
    object.BecomeActive();
    EXPECT_GT(ListenToLoudness(), 0);
    source.Play();
    object.BecomeInactive(kDeactivate);
    Listen(0.05);
    EXPECT_EQ(ListenToLoudness(), 0);
}

TEST_F(AudioSourceTest, PlaysOnAwakeUnlessAScriptWasFaster) {
    AudioSource& awake = MakeSource(&MakeTone(1));
    AudioSource& changed = MakeSource(&MakeTone(1));
    AudioSource& begun = MakeSource(&MakeTone(1));
    awake.SetPlayOnAwake(true);
    begun.SetPlayOnAwake(true);
    begun.Play();
    begun.SetTime(0.5f);
    Listen(0.1);
    EXPECT_TRUE(awake.IsPlaying());
    EXPECT_FALSE(changed.IsPlaying());
    EXPECT_NEAR(begun.GetTime(), 0.6, 0.01) << "it was not restarted";
}

TEST_F(AudioSourceTest, GlobalPauseResumesOnlyWhatWasPlaying) {
    AudioSource& playing = MakeSource(&MakeTone(10));
    AudioSource& paused = MakeSource(&MakeTone(10));
    AudioSource& stopped = MakeSource(&MakeTone(10));
    for (AudioSource* source : {&playing, &paused, &stopped}) source->Play();
    playing.PlayOneShot(&MakeTone(10), 1);
    Listen(0.1);
    paused.Pause();
    GetAudioManager().SetPause(true);
    GetAudioManager().SetPause(true);
    EXPECT_EQ(ListenToLoudness(), 0);
    stopped.Stop();
    EXPECT_NEAR(playing.GetTime(), 0.1, 0.001);
    GetAudioManager().SetPause(false);
    Listen(0.1);
    EXPECT_TRUE(playing.IsPlaying());
    EXPECT_NEAR(playing.GetTime(), 0.2, 0.001);
    EXPECT_FALSE(paused.IsPlaying());
    EXPECT_FALSE(stopped.IsPlaying());
    playing.Stop();
    Listen(0.05);
    EXPECT_GT(ListenToLoudness(), 0) << "one-shots resume too";
}

TEST_F(AudioSourceTest, TheListenerEnabledLastIsActive) {
    AudioSource& source = MakeSource(&MakeTone(10));
    source.SetRolloffFactor(1);
    source.Play();
    const auto isLeftLouder = [](std::span<const int16_t> heard) {
        EXPECT_GT(std::max(LoudnessOf(heard, 0), LoudnessOf(heard, 1)),
                  2 * std::min(LoudnessOf(heard, 0), LoudnessOf(heard, 1)));
        return LoudnessOf(heard, 0) > LoudnessOf(heard, 1);
    };
    MakeObject("AudioListener", {-10, 0, 0});
    std::vector<int16_t> heard = ListenSettled();
    EXPECT_FALSE(isLeftLouder(heard));
    const double far = LoudnessOf(heard, 1);

    // Half as far, on the other side.
    Transform& second = MakeObject("AudioListener", {5, 0, 0});
    heard = ListenSettled();
    EXPECT_TRUE(isLeftLouder(heard));
    EXPECT_NEAR(LoudnessOf(heard, 0) / far, 2, 0.1);
    second.SetRotation(QuaternionFromAxisAngle(Vector3f::yAxis, kPI));
    EXPECT_FALSE(isLeftLouder(ListenSettled()));

    FindSibling<AudioListener>(second)->SetEnabled(false);
    heard = ListenSettled();
    EXPECT_FALSE(isLeftLouder(heard));
    EXPECT_NEAR(LoudnessOf(heard, 1), far, 0.001);
}

TEST_F(AudioSourceTest, AListenerThatIsEnabledElsewhereIsAtRest) {
    alDopplerFactor(1);
    MakeSource(&MakeTone(10)).Play();
    Transform& transform = MakeObject("AudioListener", Vector3f::zero);
    AudioListener& listener = *FindSibling<AudioListener>(transform);
    listener.SetEnabled(false);
    transform.SetPosition({0, 0, 5});
    listener.SetEnabled(true);
    EXPECT_NEAR(PitchOf(Listen(0.2)), 441, 5);
    alDopplerFactor(0);
}
