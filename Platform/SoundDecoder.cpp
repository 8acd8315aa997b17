#include "Platform/SoundDecoder.h"

#include <algorithm>

#include "Platform/MediaCodecs.h"

namespace Platform {

static constexpr double kHighestSampleRate = 384000;
static constexpr uint32_t kMostChannels = 8;

struct SoundDecoder::Codec {
    std::unique_ptr<AVCodecContext, FreeDecoder> decoder;
    std::unique_ptr<AVPacket, FreePacket> packet{av_packet_alloc()};
    std::unique_ptr<AVFrame, FreeFrame> frame{av_frame_alloc()};
    SampleConverter converter{kDecodedSoundRate, kStereoChannels};
    bool arePacketsCounted = false;
};

SoundDecoder::SoundDecoder(std::unique_ptr<Codec> codec) : m_Codec(std::move(codec)) {}

SoundDecoder::~SoundDecoder() = default;

std::unique_ptr<SoundDecoder> SoundDecoder::Open(const SoundFormat& format, std::span<const uint8_t> cookie) {
    av_log_set_level(AV_LOG_QUIET);
    const AVCodec* codec = avcodec_find_decoder(GetSoundCodec(format.formatID));
    const bool isSensible = format.sampleRate >= 1 && format.sampleRate <= kHighestSampleRate &&
                            format.channelsPerFrame >= 1 && format.channelsPerFrame <= kMostChannels;
    if (!codec || !isSensible) return nullptr;

    auto opened = std::make_unique<Codec>();
    opened->arePacketsCounted = format.framesPerPacket == 0;
    opened->decoder.reset(avcodec_alloc_context3(codec));
    AVCodecContext* decoder = opened->decoder.get();
    decoder->sample_rate = int(format.sampleRate);
    av_channel_layout_default(&decoder->ch_layout, int(format.channelsPerFrame));
    decoder->bits_per_coded_sample = int(format.bitsPerChannel);
    if (!cookie.empty()) {
        // The decoder frees the buffer, and may read slightly past its end.
        decoder->extradata = static_cast<uint8_t*>(av_mallocz(cookie.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        std::copy(cookie.begin(), cookie.end(), decoder->extradata);
        decoder->extradata_size = int(cookie.size());
    }
    if (avcodec_open2(decoder, codec, nullptr) < 0) return nullptr;
    return std::unique_ptr<SoundDecoder>(new SoundDecoder(std::move(opened)));
}

static void RemoveSilence(AVFrame& decoded, uint32_t wantedFrames, bool isAtEnd) {
    if (wantedFrames >= uint32_t(decoded.nb_samples)) return;
    const int frames = int(wantedFrames);
    if (!isAtEnd)
        av_samples_copy(decoded.extended_data, decoded.extended_data, 0, decoded.nb_samples - frames, frames,
                        decoded.ch_layout.nb_channels, AVSampleFormat(decoded.format));
    decoded.nb_samples = frames;
}

void SoundDecoder::Decode(std::span<const uint8_t> data, const SoundPacket& packet,
                          std::vector<int16_t>& samples) {
    const uint64_t start = uint64_t(packet.startOffset);
    // An empty packet would mean the end of the stream.
    if (start > data.size() || packet.byteSize > data.size() - start || packet.byteSize == 0) return;
    AVCodecContext* const decoder = m_Codec->decoder.get();
    AVFrame& decoded = *m_Codec->frame;
    // A repetition begins as the sound did, without the echo of its end.
    if (m_Codec->arePacketsCounted && start == 0) avcodec_flush_buffers(decoder);

    if (av_new_packet(m_Codec->packet.get(), int(packet.byteSize)) < 0) return;
    std::copy_n(data.begin() + packet.startOffset, packet.byteSize, m_Codec->packet->data);
    const int result = avcodec_send_packet(decoder, m_Codec->packet.get());
    av_packet_unref(m_Codec->packet.get());
    if (result < 0) return;
    while (avcodec_receive_frame(decoder, &decoded) >= 0) {
        if (m_Codec->arePacketsCounted)
            RemoveSilence(decoded, packet.frames, start + packet.byteSize == data.size());
        if (decoded.nb_samples > 0) m_Codec->converter.Convert(decoded, samples);
    }
}

}  // namespace Platform
