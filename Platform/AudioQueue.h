#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <span>

#include "Platform/SoundDecoder.h"
#include "Platform/SoundOutput.h"

namespace Platform {

// Plays a sequence of compressed buffers ("pieces") and reports each one that has finished.
class AudioQueue {
 public:
    // Returns null if the format cannot be decoded. See SoundDecoder.
    static std::unique_ptr<AudioQueue> Open(const SoundFormat& format, std::span<const uint8_t> cookie);
    ~AudioQueue();

    // Called between frames with the number of pieces finished since the last call. It may enqueue more, or
    // destroy the queue.
    std::function<void(int)> onPiecesHeard;

    // The data is that of the whole sound. It is not retained.
    void Enqueue(std::span<const uint8_t> data, std::span<const SoundPacket> packets);
    void Start() { m_Output.SetPaused(false); }
    void SetVolume(float volume) { m_Output.SetVolume(volume); }
    // Returns the playback position within the current piece.
    double GetHeardSeconds();
    // Whether any enqueued packet could be decoded.
    bool HasSound() const { return m_EnqueuedSeconds > 0; }

 private:
    friend void UpdateAudioQueues();
    explicit AudioQueue(std::unique_ptr<SoundDecoder> decoder);
    void Update();

    std::unique_ptr<SoundDecoder> m_Decoder;
    SoundOutput m_Output{kDecodedSoundRate};
    // In seconds since the start of the queue.
    double m_EnqueuedSeconds = 0;
    double m_PieceStart = 0;
    std::deque<double> m_PieceEnds;
};

// Call before each frame.
void UpdateAudioQueues();

}  // namespace Platform
