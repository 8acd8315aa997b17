#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <span>

#include "Platform/SoundDecoder.h"
#include "Platform/SoundOutput.h"

namespace Platform {

// Plays compressed sound, piece after piece, and asks for more when a piece has been heard.
class AudioQueue {
 public:
    // Null when the format cannot be decoded. See SoundDecoder.
    static std::unique_ptr<AudioQueue> Open(const SoundFormat& format, std::span<const uint8_t> cookie);
    ~AudioQueue();

    // Between frames, with the number of pieces that are over since the last time. It may enqueue more, or
    // close the queue.
    std::function<void(int)> onPiecesHeard;

    // The packets' offsets count from the beginning of the data; a packet that lies outside is skipped. The
    // data is not needed afterwards.
    void Enqueue(std::span<const uint8_t> data, std::span<const SoundPacket> packets);
    void Start() { m_Output.SetPaused(false); }
    void SetVolume(float volume) { m_Output.SetVolume(volume); }
    // How much of the first piece that is not over has been heard.
    double GetHeardSeconds();
    // Whether anything that was enqueued can be heard.
    bool HasSound() const { return m_EnqueuedSeconds > 0; }

 private:
    friend void UpdateAudioQueues();
    explicit AudioQueue(std::unique_ptr<SoundDecoder> decoder);
    void Update();

    std::unique_ptr<SoundDecoder> m_Decoder;
    SoundOutput m_Output{kDecodedSoundRate};
    // Seconds since the queue began.
    double m_EnqueuedSeconds = 0;
    double m_PieceStart = 0;
    std::deque<double> m_PieceEnds;
};

// Before each frame.
void UpdateAudioQueues();

}  // namespace Platform
