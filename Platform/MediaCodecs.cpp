#include "Platform/MediaCodecs.h"

#include <string_view>

namespace Platform {

std::string DescribeMediaError(int code) {
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(code, text, sizeof text);
    return text;
}

AVIOInterruptCB InterruptWhen(const std::atomic<bool>& cancelled) {
    const auto isSet = [](void* flag) -> int { return static_cast<const std::atomic<bool>*>(flag)->load(); };
    return {isSet, const_cast<std::atomic<bool>*>(&cancelled)};
}

void SampleConverter::Convert(const AVFrame& frame, std::vector<int16_t>& samples) {
    AVFrame* converted = m_Converted.get();
    const auto convert = [&] {
        av_frame_unref(converted);
        av_channel_layout_default(&converted->ch_layout, m_Channels);
        converted->format = AV_SAMPLE_FMT_S16;
        converted->sample_rate = m_SamplesPerSecond;
        return swr_convert_frame(m_Resampler.get(), converted, &frame);
    };
    int result = convert();
    if (result == AVERROR_INPUT_CHANGED) {
        swr_close(m_Resampler.get());
        result = convert();
    }
    if (result < 0 || converted->nb_samples == 0) return;
    const auto* first = reinterpret_cast<const int16_t*>(converted->data[0]);
    samples.insert(samples.end(), first, first + ptrdiff_t(converted->nb_samples) * m_Channels);
}

static constexpr struct {
    std::string_view formatID;
    AVCodecID codec;
} kSoundCodecs[] = {
    {"aac ", AV_CODEC_ID_AAC},
    {".mp3", AV_CODEC_ID_MP3},
    {"alac", AV_CODEC_ID_ALAC},
    {"vorb", AV_CODEC_ID_VORBIS},
};

static constexpr uint32_t PackFormatID(std::string_view characters) {
    uint32_t packed = 0;
    for (const char character : characters) packed = packed << 8 | uint8_t(character);
    return packed;
}

uint32_t GetSoundFormatID(AVCodecID codec) {
    for (const auto& known : kSoundCodecs)
        if (known.codec == codec) return PackFormatID(known.formatID);
    return 0;
}

AVCodecID GetSoundCodec(uint32_t formatID) {
    for (const auto& known : kSoundCodecs)
        if (PackFormatID(known.formatID) == formatID) return known.codec;
    return AV_CODEC_ID_NONE;
}

}  // namespace Platform
