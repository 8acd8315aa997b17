#include "Runtime/Audio/AudioChannel.h"

#include <AL/al.h>

#include <utility>

#include "Runtime/Audio/CompressedAudioPlayer.h"
#include "Runtime/Audio/SourcePool.h"
#include "Runtime/Utilities/Report.h"

static ALint GetSourceState(uint32_t source) {
    ALint state = AL_STOPPED;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state;
}

static IntrusiveList<AudioChannel> s_MusicChannels;

bool AudioChannel::HasCompressedPlayer() const {
    return m_Source != 0 && m_IsPlatformNative && CompressedAudioPlayer::GetCurrentClip() == m_Clip;
}

bool AudioChannel::IsSongStopped() const {
    return !HasCompressedPlayer() ||
           CompressedAudioPlayer::GetState() == CompressedAudioPlayer::State::kStopped;
}

// Several channels may play the same song. It goes on until the last of them stops, as that one wants it.
void AudioChannel::LeaveCompressedPlayer() {
    const AudioChannel* last = nullptr;
    for (const AudioChannel& other : s_MusicChannels)
        if (other.HasCompressedPlayer()) last = &other;
    if (last) {
        CompressedAudioPlayer::SetLoop(last->m_Loop);
        CompressedAudioPlayer::SetVolume(last->m_Volume);
    } else {
        CompressedAudioPlayer::Stop();
    }
}

bool AudioChannel::Prepare(AudioClip* clip, bool loop) {
    m_Loop = loop;
    if (!clip) return false;
    m_Source = AcquireALSource();
    if (m_Source == 0) return false;
    m_Clip = clip;
    m_IsPlatformNative = clip->IsPlatformNative();
    m_HasStarted = false;
    if (m_IsPlatformNative) return true;
    if (clip->IsStreamed()) {
        m_Stream = AudioStream::Open(m_Source, clip->GetData(), loop, m_StartTime);
    } else {
        m_Buffer = clip->CreateALBuffer();
        if (m_Buffer) {
            alSourcei(m_Source, AL_BUFFER, static_cast<ALint>(m_Buffer->GetName()));
            alSourcef(m_Source, AL_SEC_OFFSET, m_StartTime);
        }
    }
    if (m_Stream || m_Buffer) return true;
    Stop();
    return false;
}

void AudioChannel::Play() {
    if (m_Source == 0) return;
    m_HasStarted = true;
    const float startTime = std::exchange(m_StartTime, 0.0f);
    if (!m_IsPlatformNative) {
        PlaySource();
        return;
    }
    s_MusicChannels.Append(m_MusicNode);
    AudioClip* clip = m_Clip;
    if (clip && IsSongStopped()) {
        CompressedAudioPlayer::PlayClip(*clip);
        CompressedAudioPlayer::SetTime(startTime);
    }
    SetLoop(m_Loop);
    SetVolume(m_Volume);
    CompressedAudioPlayer::Resume();
}

void AudioChannel::PlaySource() {
    m_HeldNode.Unlink();
    alSourcePlay(m_Source);
}

void AudioChannel::Pause() {
    if (m_Source == 0) return;
    m_HeldNode.Unlink();
    m_MusicNode.Unlink();
    if (HasCompressedPlayer()) CompressedAudioPlayer::Pause();
    alSourcePause(m_Source);
}

void AudioChannel::Stop() {
    m_StartTime = 0;
    if (m_Source == 0) return;
    m_HeldNode.Unlink();
    m_MusicNode.Unlink();
    if (HasCompressedPlayer()) LeaveCompressedPlayer();
    // The stream goes first: its thread uses the source.
    m_Stream.reset();
    ReleaseALSource(m_Source);
    m_Source = 0;
    m_Buffer.reset();
}

bool AudioChannel::Poll() {
    if (!m_HasStarted || m_Source == 0) return false;
    bool isOver = false;
    if (m_IsPlatformNative) {
        isOver = IsSongStopped();
    } else {
        const ALint state = GetSourceState(m_Source);
        isOver = state != AL_PLAYING && state != AL_PAUSED;
    }
    if (isOver && m_Stream && !m_Stream->HasEnded()) {
        PrintConsole("Relaunching Vorbis sound\n");
        m_Stream->Relaunch();
        return false;
    }
    if (isOver) Stop();
    return isOver;
}

bool AudioChannel::IsPlaying() const {
    if (m_Source == 0) return false;
    if (m_IsPlatformNative)
        return HasCompressedPlayer() &&
               CompressedAudioPlayer::GetState() == CompressedAudioPlayer::State::kPlaying;
    const ALint state = GetSourceState(m_Source);
    // A stream that ran out of buffers will be relaunched.
    return state == AL_PLAYING || (state == AL_STOPPED && m_Stream && !m_Stream->HasEnded());
}

void AudioChannel::SetLoop(bool loop) {
    m_Loop = loop;
    if (HasCompressedPlayer()) CompressedAudioPlayer::SetLoop(loop);
    // A stream rewinds by itself; OpenAL would repeat only its last buffers.
    if (m_Stream) m_Stream->SetLoop(loop);
    if (m_Buffer) alSourcei(m_Source, AL_LOOPING, loop);
}

void AudioChannel::SetVolume(float volume) {
    m_Volume = volume;
    if (HasCompressedPlayer()) CompressedAudioPlayer::SetVolume(volume);
}

float AudioChannel::GetTime() const {
    if (m_Source == 0) return m_StartTime;
    if (m_IsPlatformNative) return HasCompressedPlayer() ? CompressedAudioPlayer::GetTime() : 0;
    if (m_Stream) return m_Stream->Tell();
    float seconds = 0;
    if (m_Buffer) alGetSourcef(m_Source, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void AudioChannel::SetTime(float seconds) {
    // What has ended since the last frame has stopped, too.
    Poll();
    if (m_Source == 0) m_StartTime = seconds;
    if (HasCompressedPlayer()) CompressedAudioPlayer::SetTime(seconds);
    if (m_Stream) m_Stream->Seek(seconds);
    if (!m_Buffer) return;
    PlaySource();
    alSourcef(m_Source, AL_SEC_OFFSET, seconds);
}

void AudioChannel::Hold(IntrusiveList<AudioChannel>& heldChannels) {
    if (m_Source == 0 || GetSourceState(m_Source) != AL_PLAYING) return;
    alSourcePause(m_Source);
    heldChannels.Append(m_HeldNode);
}

void AudioChannel::ResumeHeld(IntrusiveList<AudioChannel>& heldChannels) {
    while (!heldChannels.IsEmpty()) heldChannels.First().GetOwner()->PlaySource();
}
