#include "Runtime/Audio/CompressedAudioPlayer.h"

#include <algorithm>
#include <deque>

#include "Platform/AudioQueue.h"
#include "Runtime/Audio/AudioSession.h"
#include "Runtime/Utilities/Report.h"

namespace CompressedAudioPlayer {

static constexpr size_t kBufferCount = 3;

static uint32_t GetFrames(const Platform::SoundFormat& format, const Platform::SoundPacket& packet) {
    return format.framesPerPacket != 0 ? format.framesPerPacket : packet.frames;
}

size_t DerivePacketsPerBuffer(const SoundData& sound) {
    constexpr double kSeconds = 0.5;
    constexpr double kSmallestBuffer = 16384;
    constexpr double kLargestBuffer = 65536;
    const double largest = std::max(sound.largestPacket, 1u);
    uint32_t longest = sound.compressedFormat.framesPerPacket;
    if (longest == 0)
        for (const Platform::SoundPacket& packet : sound.packets) longest = std::max(longest, packet.frames);
    const double wanted =
        longest != 0 ? sound.compressedFormat.sampleRate / longest * kSeconds * largest : kLargestBuffer;
    const double size = std::clamp(wanted, kSmallestBuffer, kLargestBuffer);
    return static_cast<size_t>(std::max(size / largest, 1.0));
}

size_t PacketForTime(const SoundData& sound, double& seconds) {
    const Platform::SoundFormat& format = sound.compressedFormat;
    const double wantedFrame = seconds * format.sampleRate;
    uint64_t start = 0;
    // Packets without frames prepare the decoder for the next one.
    size_t first = 0;
    for (size_t i = 0; i < sound.packets.size() && format.sampleRate > 0; ++i) {
        const uint64_t end = start + GetFrames(format, sound.packets[i]);
        if (static_cast<double>(end) > wantedFrame) {
            seconds = static_cast<double>(start) / format.sampleRate;
            return first;
        }
        if (end > start) first = i + 1;
        start = end;
    }
    seconds = 0;
    return 0;
}

namespace {

class Player {
 public:
    void SetActive(bool active);
    bool IsActive() const { return m_IsActive; }
    void SetHeld(bool held);

    void SetClip(const AudioClip& clip);
    void Start();
    // Stops the output; the next start resumes at the given time.
    void Halt(State state, double seconds);
    double GetTime() const;

    InstanceID GetClipID() const { return m_Clip; }
    State GetState() const { return m_State; }
    void SetLoop(bool loop) { m_Loop = loop; }
    void SetVolume(float volume) {
        m_Volume = volume;
        if (m_Queue) m_Queue->SetVolume(volume);
    }

 private:
    bool OpenQueue();
    void FillQueue();
    bool EnqueueBuffer();
    void HandleOutputBuffers(int heard);

    bool m_IsActive = false;
    bool m_IsHeld = false;
    InstanceID m_Clip = 0;
    std::shared_ptr<const SoundData> m_Sound;
    State m_State = State::kStopped;
    bool m_Loop = false;
    float m_Volume = 1;

    // Exists only during playback.
    std::unique_ptr<Platform::AudioQueue> m_Queue;
    // The start times of the queued buffers. The first one is playing.
    std::deque<double> m_BufferTimes;
    // The next packet to enqueue, and its start time.
    size_t m_CurrentPacket = 0;
    double m_CurrentTime = 0;
};

}  // namespace

void Player::SetActive(bool active) {
    Halt(m_State, GetTime());
    m_IsActive = active;
    if (!active || m_State != State::kPlaying) return;
    // A clip that was unloaded meanwhile stays silent.
    if (InstanceIDToObject(m_Clip)) {
        Start();
    } else {
        Halt(State::kStopped, 0);
    }
}

void Player::SetHeld(bool held) {
    m_IsHeld = held;
    if (held && m_Queue) Halt(State::kHeld, GetTime());
    const bool isWaiting = !m_Queue && (m_State == State::kHeld || m_State == State::kPlaying);
    if (!held && isWaiting) Start();
}

void Player::SetClip(const AudioClip& clip) {
    m_Clip = clip.GetInstanceID();
    m_Sound = clip.GetData();
    Halt(State::kStopped, 0);
}

void Player::Start() {
    // Another application's music takes precedence.
    const bool canPlay = m_Sound && !IsOtherAudioPlaying();
    if (!canPlay || (m_IsActive && !m_IsHeld && !OpenQueue())) {
        Halt(State::kStopped, 0);
        return;
    }
    // As with other sounds, what starts while all sound is paused counts as playing.
    m_State = State::kPlaying;
}

bool Player::OpenQueue() {
    const Platform::SoundFormat& format = m_Sound->compressedFormat;
    m_Queue = Platform::AudioQueue::Open(format, m_Sound->magicCookie);
    if (!m_Queue) {
        PrintConsole("Error creating queue: %d\n", static_cast<int>(format.formatID));
        return false;
    }
    FillQueue();
    if (!m_Queue->HasSound()) {
        PrintConsole(
            "Warning: AudioQueue failed to prime compressed frames ahead (retried: 0). Compressed sound may "
            "not play!\n");
        return false;
    }
    m_Queue->onPiecesHeard = [this](int heard) { HandleOutputBuffers(heard); };
    m_Queue->SetVolume(m_Volume);
    m_Queue->Start();
    return true;
}

void Player::Halt(State state, double seconds) {
    m_State = state;
    m_Queue.reset();
    m_BufferTimes.clear();
    m_CurrentTime = seconds;
    m_CurrentPacket = m_Sound ? PacketForTime(*m_Sound, m_CurrentTime) : 0;
}

double Player::GetTime() const {
    return m_Queue ? m_BufferTimes.front() + m_Queue->GetHeardSeconds() : m_CurrentTime;
}

void Player::FillQueue() {
    while (m_BufferTimes.size() < kBufferCount && EnqueueBuffer()) {
    }
}

// Returns false at the end of a clip that does not loop.
bool Player::EnqueueBuffer() {
    const std::span<const Platform::SoundPacket> packets = m_Sound->packets;
    if (m_CurrentPacket == packets.size()) {
        if (!m_Loop || packets.empty()) return false;
        m_CurrentPacket = 0;
        m_CurrentTime = 0;
    }
    const Platform::SoundFormat& format = m_Sound->compressedFormat;
    const auto next = packets.subspan(
        m_CurrentPacket, std::min(DerivePacketsPerBuffer(*m_Sound), packets.size() - m_CurrentPacket));
    m_Queue->Enqueue(m_Sound->compressed, next);
    m_BufferTimes.push_back(m_CurrentTime);
    m_CurrentPacket += next.size();
    for (const Platform::SoundPacket& packet : next)
        m_CurrentTime += GetFrames(format, packet) / format.sampleRate;
    return true;
}

void Player::HandleOutputBuffers(int heard) {
    m_BufferTimes.erase(m_BufferTimes.begin(), m_BufferTimes.begin() + heard);
    FillQueue();
    if (m_BufferTimes.empty()) Halt(State::kStopped, 0);
}

static Player s_Player;

void SetActive(bool active) {
    s_Player.SetActive(active);
}

bool IsActive() {
    return s_Player.IsActive();
}

PPtr<AudioClip> GetCurrentClip() {
    return PPtr<AudioClip>::FromInstanceID(s_Player.GetClipID());
}

State GetState() {
    return s_Player.GetState();
}

void PlayClip(const AudioClip& clip) {
    s_Player.SetClip(clip);
}

void Resume() {
    if (GetState() != State::kPlaying) s_Player.Start();
}

void Pause() {
    if (GetState() != State::kStopped) s_Player.Halt(State::kPaused, s_Player.GetTime());
}

void Stop() {
    s_Player.Halt(State::kStopped, 0);
}

void SetHeld(bool held) {
    s_Player.SetHeld(held);
}

void SetLoop(bool loop) {
    s_Player.SetLoop(loop);
}

void SetVolume(float volume) {
    s_Player.SetVolume(volume);
}

float GetTime() {
    return static_cast<float>(s_Player.GetTime());
}

void SetTime(float seconds) {
    const State state = GetState();
    s_Player.Halt(state, seconds);
    if (state == State::kPlaying) s_Player.Start();
}

}  // namespace CompressedAudioPlayer
