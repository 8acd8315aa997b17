#include "Runtime/Audio/AudioSource.h"

#include <AL/al.h>

#include <algorithm>
#include <utility>

#include "Runtime/Audio/AudioManager.h"
#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(AudioSource)
REQUIRE_COMPONENT(AudioSource, Transform)
ALLOW_MULTIPLE_COMPONENTS(AudioSource)

template <class Context>
void AudioSource::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_AudioClip, "m_audioClip", kMetaKeepReference);
    transfer.Transfer(m_PlayOnAwake, "m_PlayOnAwake", kMetaSetting);
    transfer.Align();
    transfer.Transfer(m_Volume, "m_Volume", kMetaSetting);
    transfer.Transfer(m_Pitch, "m_Pitch", kMetaSetting);
    transfer.Transfer(m_MinVolume, "m_MinVolume");
    transfer.Transfer(m_MaxVolume, "m_MaxVolume");
    transfer.Transfer(m_RolloffFactor, "m_RolloffFactor");
    transfer.Transfer(m_Loop, "Loop");
}
IMPLEMENT_ENGINE_FIELDS(AudioSource)

static float ClampPitch(float pitch) {
    constexpr float kMinPitch = 0.1f, kMaxPitch = 10;
    return pitch > kMinPitch ? std::min(pitch, kMaxPitch) : kMinPitch;
}

// OpenAL refuses a negative value, or one that is not a number, and keeps the source's previous one.
static float AtLeastZero(float value) {
    return value > 0 ? value : 0;
}

static void SetSourceValue(const AudioChannel& channel, ALenum property, float value) {
    if (channel.GetSource() != 0) alSourcef(channel.GetSource(), property, AtLeastZero(value));
}

template <class Function>
void AudioSource::ForEachChannel(Function function) {
    function(m_Channel, 1.0f);
    for (const auto& oneShot : m_OneShots) function(oneShot->channel, oneShot->volumeScale);
}

void AudioSource::Withdraw() {
    Super::Withdraw();
    m_Channel.Stop();
    m_OneShots.clear();
}

void AudioSource::CheckConsistency() {
    Super::CheckConsistency();
    m_Pitch = ClampPitch(m_Pitch);
}

void AudioSource::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    ForEachChannel([this](AudioChannel& channel, float volumeScale) { ApplySettings(channel, volumeScale); });
}

// ---- Lifetime

static void PlayOnAwake(Object& object) {
    AudioSource& source = static_cast<AudioSource&>(object);
    if (source.GetPlayOnAwake() && !source.IsPlaying()) source.Play();
}

void AudioSource::AddToManager() {
    GetAudioManager().AddSource(*this);
    // Deferred to later in this frame, so that a script can still turn it off.
    if (m_PlayOnAwake)
        GetDelayedCallManager().ScheduleCall(*this, kDelayedCallUpdate, kBeforeOtherCalls, PlayOnAwake);
}

void AudioSource::RemoveFromManager() {
    GetAudioManager().RemoveSource(*this);
}

void AudioSource::OnGameObjectDeactivated(DeactivationMode mode) {
    // A source that survives a level load keeps playing.
    if (mode == kDeactivateForLevelLoad) return;
    Super::OnGameObjectDeactivated(mode);
    m_Channel.Stop();
    m_OneShots.clear();
}

// ---- Playing

bool AudioSource::PrepareChannel(AudioChannel& channel, AudioClip* clip, float volumeScale, bool loop) {
    if (!channel.Prepare(clip, loop)) return false;
    ApplySettings(channel, volumeScale);
    return true;
}

void AudioSource::PlayChannel(AudioChannel& channel) {
    const Vector3f position = ToOpenAL(FindSibling<Transform>(*this)->GetPosition());
    alSourcefv(channel.GetSource(), AL_POSITION, &position.x);
    channel.Play();
    GetAudioManager().AddSoundingSource(m_SoundingNode);
}

void AudioSource::Play() {
    if (!IsGameObjectActive()) return;
    if (m_Channel.GetSource() == 0 && !PrepareChannel(m_Channel, m_AudioClip, 1, m_Loop)) return;
    PlayChannel(m_Channel);
}

void AudioSource::PlayOneShot(AudioClip* clip, float volumeScale) {
    if (!IsGameObjectActive()) return;
    auto oneShot = std::make_unique<OneShot>();
    oneShot->volumeScale = volumeScale;
    if (!PrepareChannel(oneShot->channel, clip, volumeScale, false)) return;
    PlayChannel(oneShot->channel);
    m_OneShots.push_back(std::move(oneShot));
}

void AudioSource::SetAudioClip(AudioClip* clip) {
    if (m_AudioClip == PPtr<AudioClip>(clip)) return;
    m_Channel.Stop();
    m_AudioClip = clip;
    MarkChanged();
}

// ---- Settings

void AudioSource::ApplySettings(AudioChannel& channel, float volumeScale) {
    ApplyVolume(channel, volumeScale);
    SetSourceValue(channel, AL_ROLLOFF_FACTOR, m_RolloffFactor);
    SetSourceValue(channel, AL_PITCH, m_Pitch);
    if (&channel == &m_Channel) channel.SetLoop(m_Loop);
}

void AudioSource::ApplyVolume(AudioChannel& channel, float volumeScale) const {
    const float master = m_IgnoreListenerVolume ? 1 : AtLeastZero(GetAudioManager().GetVolume());
    const float volume = AtLeastZero(m_Volume) * AtLeastZero(volumeScale) * master;
    const float lowest = AtLeastZero(m_MinVolume) * master;
    const float highest = AtLeastZero(m_MaxVolume) * master;
    SetSourceValue(channel, AL_GAIN, volume);
    SetSourceValue(channel, AL_MIN_GAIN, lowest);
    SetSourceValue(channel, AL_MAX_GAIN, highest);
    channel.SetVolume(volume < lowest ? lowest : std::min(volume, highest));
}

void AudioSource::ApplyVolumes() {
    ForEachChannel([this](AudioChannel& channel, float volumeScale) { ApplyVolume(channel, volumeScale); });
}

void AudioSource::SetVolume(float volume) {
    m_Volume = volume;
    ApplyVolumes();
    MarkChanged();
}

void AudioSource::SetMinVolume(float volume) {
    m_MinVolume = volume;
    ApplyVolumes();
    MarkChanged();
}

void AudioSource::SetMaxVolume(float volume) {
    m_MaxVolume = volume;
    ApplyVolumes();
    MarkChanged();
}

void AudioSource::SetIgnoreListenerVolume(bool ignore) {
    m_IgnoreListenerVolume = ignore;
    ApplyVolumes();
}

void AudioSource::SetPitch(float pitch) {
    m_Pitch = ClampPitch(pitch);
    ForEachChannel([this](AudioChannel& channel, float) { SetSourceValue(channel, AL_PITCH, m_Pitch); });
    MarkChanged();
}

void AudioSource::SetRolloffFactor(float factor) {
    m_RolloffFactor = factor;
    ForEachChannel(
        [factor](AudioChannel& channel, float) { SetSourceValue(channel, AL_ROLLOFF_FACTOR, factor); });
    MarkChanged();
}

void AudioSource::SetLoop(bool loop) {
    m_Loop = loop;
    m_Channel.SetLoop(loop);
    MarkChanged();
}

void AudioSource::SetPlayOnAwake(bool play) {
    m_PlayOnAwake = play;
    MarkChanged();
}

// ---- Updates

void AudioSource::Update() {
    UpdateInMode(kVelocityFrame);
}

void AudioSource::FixedUpdate() {
    UpdateInMode(kVelocityFixedStep);
}

void AudioSource::UpdateInMode(AudioVelocityUpdateMode mode) {
    if (m_VelocityUpdateMode == kVelocityAutomatic)
        m_VelocityUpdateMode = AudioManager::GetVelocityUpdateMode(*GetGameObject());
    if (m_VelocityUpdateMode == mode) UpdateChannels();
}

bool AudioSource::HasChannels() const {
    return m_Channel.GetSource() != 0 || !m_OneShots.empty();
}

void AudioSource::ReleaseEndedChannels() {
    m_Channel.Poll();
    std::erase_if(m_OneShots, [](const auto& oneShot) { return oneShot->channel.Poll(); });
    if (!HasChannels()) m_SoundingNode.Unlink();
}

void AudioSource::UpdateChannels() {
    const bool wasSilent = std::exchange(m_IsSilent, !HasChannels());
    if (m_IsSilent) return;

    const Transform& transform = *FindSibling<Transform>(*this);
    if (wasSilent) m_Motion.PlaceAt(transform);
    m_Motion.Update(transform);
    ForEachChannel([this](AudioChannel& channel, float) {
        if (channel.GetSource() == 0) return;
        alSourcefv(channel.GetSource(), AL_POSITION, &m_Motion.position.x);
        alSourcefv(channel.GetSource(), AL_VELOCITY, &m_Motion.velocity.x);
    });
}

void AudioSource::HoldChannels(IntrusiveList<AudioChannel>& heldChannels) {
    ForEachChannel([&](AudioChannel& channel, float) { channel.Hold(heldChannels); });
}
