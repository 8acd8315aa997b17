#pragma once

// FFmpeg helpers. Only source files include this header, so that FFmpeg stays out of the others.

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Platform {

struct FreeFormat {
    void operator()(AVFormatContext* format) const { avformat_close_input(&format); }
};
struct FreeDecoder {
    void operator()(AVCodecContext* decoder) const { avcodec_free_context(&decoder); }
};
struct FreeFrame {
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
};
struct FreePacket {
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
};
struct FreeResampler {
    void operator()(SwrContext* resampler) const { swr_free(&resampler); }
};

inline constexpr int64_t kNetworkTimeoutMicroseconds = 20'000'000;

std::string DescribeMediaError(int code);
// Makes blocking reads fail as soon as the flag is set.
AVIOInterruptCB InterruptWhen(const std::atomic<bool>& cancelled);

// Converts decoded frames to 16-bit samples of a fixed rate and channel count.
class SampleConverter {
 public:
    SampleConverter(int samplesPerSecond, int channels)
        : m_SamplesPerSecond(samplesPerSecond), m_Channels(channels) {}

    // Appends the frame's samples, interleaved.
    void Convert(const AVFrame& frame, std::vector<int16_t>& samples);

 private:
    int m_SamplesPerSecond;
    int m_Channels;
    std::unique_ptr<SwrContext, FreeResampler> m_Resampler{swr_alloc()};
    std::unique_ptr<AVFrame, FreeFrame> m_Converted{av_frame_alloc()};
};

// Convert between codecs and SoundFormat::formatID. Unsupported formats give 0 and AV_CODEC_ID_NONE.
uint32_t GetSoundFormatID(AVCodecID codec);
AVCodecID GetSoundCodec(uint32_t formatID);

}  // namespace Platform
