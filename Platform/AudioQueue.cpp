#include "Platform/AudioQueue.h"

#include <algorithm>
#include <vector>

namespace Platform {

static std::vector<AudioQueue*> s_Queues;

std::unique_ptr<AudioQueue> AudioQueue::Open(const SoundFormat& format, std::span<const uint8_t> cookie) {
    std::unique_ptr<SoundDecoder> decoder = SoundDecoder::Open(format, cookie);
    if (!decoder) return nullptr;
    return std::unique_ptr<AudioQueue>(new AudioQueue(std::move(decoder)));
}

AudioQueue::AudioQueue(std::unique_ptr<SoundDecoder> decoder) : m_Decoder(std::move(decoder)) {
    s_Queues.push_back(this);
}

AudioQueue::~AudioQueue() {
    std::erase(s_Queues, this);
}

void AudioQueue::Enqueue(std::span<const uint8_t> data, std::span<const SoundPacket> packets) {
    std::vector<int16_t> samples;
    for (const SoundPacket& packet : packets) m_Decoder->Decode(data, packet, samples);
    m_Output.Queue(samples);
    m_EnqueuedSeconds += double(samples.size() / kStereoChannels) / kDecodedSoundRate;
    m_PieceEnds.push_back(m_EnqueuedSeconds);
}

double AudioQueue::GetHeardSeconds() {
    return std::max(0.0, m_EnqueuedSeconds - m_Output.QueuedSeconds() - m_PieceStart);
}

void AudioQueue::Update() {
    constexpr double kRounding = 0.00001;  // seconds
    const double heard = m_EnqueuedSeconds - m_Output.QueuedSeconds() + kRounding;
    int over = 0;
    for (; !m_PieceEnds.empty() && m_PieceEnds.front() <= heard; ++over) {
        m_PieceStart = m_PieceEnds.front();
        m_PieceEnds.pop_front();
    }
    const auto report = onPiecesHeard;
    if (over > 0 && report) report(over);
}

void UpdateAudioQueues() {
    // A queue's callback may destroy another queue.
    const std::vector<AudioQueue*> before = s_Queues;
    for (AudioQueue* queue : before)
        if (std::find(s_Queues.begin(), s_Queues.end(), queue) != s_Queues.end()) queue->Update();
}

}  // namespace Platform
