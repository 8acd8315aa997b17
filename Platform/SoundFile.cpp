#include "Platform/SoundFile.h"

#include <algorithm>
#include <cstdio>

#include "Platform/MediaCodecs.h"

namespace Platform {

namespace {

// Reads the audio stream of a file in memory.
class SoundFileReader {
 public:
    explicit SoundFileReader(std::span<const uint8_t> file) : m_File(file) {}
    ~SoundFileReader() {
        m_Format.reset();
        if (m_Input) av_freep(&m_Input->buffer);
        avio_context_free(&m_Input);
    }

    // Returns 0 or an FFmpeg error code.
    int Open();
    const AVStream& GetStream() const { return *m_Format->streams[m_StreamIndex]; }
    // Returns null at the end of the stream.
    const AVPacket* ReadPacket();

 private:
    static int ReadBytes(void* reader, uint8_t* bytes, int count);
    static int64_t Seek(void* reader, int64_t offset, int whence);

    std::span<const uint8_t> m_File;
    size_t m_Position = 0;
    AVIOContext* m_Input = nullptr;
    std::unique_ptr<AVFormatContext, FreeFormat> m_Format;
    std::unique_ptr<AVPacket, FreePacket> m_Packet{av_packet_alloc()};
    int m_StreamIndex = 0;
};

int SoundFileReader::ReadBytes(void* readerPointer, uint8_t* bytes, int count) {
    SoundFileReader& reader = *static_cast<SoundFileReader*>(readerPointer);
    const std::span<const uint8_t> rest = reader.m_File.subspan(reader.m_Position);
    if (rest.empty()) return AVERROR_EOF;
    const size_t read = std::min(rest.size(), size_t(count));
    std::copy_n(rest.begin(), read, bytes);
    reader.m_Position += read;
    return int(read);
}

int64_t SoundFileReader::Seek(void* readerPointer, int64_t offset, int whence) {
    SoundFileReader& reader = *static_cast<SoundFileReader*>(readerPointer);
    const int64_t size = int64_t(reader.m_File.size());
    if (whence & AVSEEK_SIZE) return size;
    if (whence == SEEK_CUR) offset += int64_t(reader.m_Position);
    if (whence == SEEK_END) offset += size;
    if (offset < 0 || offset > size) return AVERROR(EINVAL);
    reader.m_Position = size_t(offset);
    return offset;
}

int SoundFileReader::Open() {
    constexpr int kBufferSize = 32768;
    av_log_set_level(AV_LOG_QUIET);
    m_Input = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBufferSize)), kBufferSize, 0, this,
                                 ReadBytes, nullptr, Seek);
    AVFormatContext* format = avformat_alloc_context();
    format->pb = m_Input;
    // avformat_open_input frees the context when it fails.
    int result = avformat_open_input(&format, nullptr, nullptr, nullptr);
    m_Format.reset(format);
    if (result >= 0) result = avformat_find_stream_info(format, nullptr);
    if (result >= 0) result = av_find_best_stream(format, AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
    m_StreamIndex = std::max(0, result);
    return std::min(0, result);
}

const AVPacket* SoundFileReader::ReadPacket() {
    do {
        av_packet_unref(m_Packet.get());
        if (av_read_frame(m_Format.get(), m_Packet.get()) < 0) return nullptr;
    } while (m_Packet->stream_index != m_StreamIndex);
    return m_Packet.get();
}

}  // namespace

static void DecodeInto(AVCodecContext& decoder, const AVPacket* packet, SampleConverter& converter,
                       std::vector<int16_t>& samples) {
    const std::unique_ptr<AVFrame, FreeFrame> frame(av_frame_alloc());
    if (avcodec_send_packet(&decoder, packet) < 0) return;
    while (avcodec_receive_frame(&decoder, frame.get()) >= 0) converter.Convert(*frame, samples);
}

bool ReadSampledSound(std::span<const uint8_t> file, SampledSound& sound, std::string& error) {
    SoundFileReader reader(file);
    int result = reader.Open();
    if (result < 0) {
        error = DescribeMediaError(result);
        return false;
    }
    const AVCodecParameters& parameters = *reader.GetStream().codecpar;
    const AVCodec* codec = avcodec_find_decoder(parameters.codec_id);
    const std::unique_ptr<AVCodecContext, FreeDecoder> decoder(avcodec_alloc_context3(codec));
    avcodec_parameters_to_context(decoder.get(), &parameters);
    result = avcodec_open2(decoder.get(), codec, nullptr);
    if (result < 0) {
        error = DescribeMediaError(result);
        return false;
    }
    sound.samplesPerSecond = parameters.sample_rate;
    sound.channels = std::min(parameters.ch_layout.nb_channels, kStereoChannels);
    sound.samples.clear();
    SampleConverter converter(sound.samplesPerSecond, sound.channels);
    while (const AVPacket* packet = reader.ReadPacket())
        DecodeInto(*decoder, packet, converter, sound.samples);
    DecodeInto(*decoder, nullptr, converter, sound.samples);
    if (sound.samples.empty()) error = "there is no sound in it";
    return !sound.samples.empty();
}

// Returns 0 if the packets differ in length. The last one may be shorter.
static uint32_t FindFramesPerPacket(const std::vector<SoundPacket>& packets) {
    const uint32_t frames = packets.front().frames;
    const bool isCommon = std::all_of(packets.begin(), packets.end() - 1,
                                      [=](const SoundPacket& packet) { return packet.frames == frames; });
    return isCommon ? frames : 0;
}

bool ReadPackedSound(std::span<const uint8_t> file, PackedSound& sound, std::string& error) {
    SoundFileReader reader(file);
    const int result = reader.Open();
    if (result < 0) {
        error = DescribeMediaError(result);
        return false;
    }
    const AVStream& stream = reader.GetStream();
    const AVCodecParameters& parameters = *stream.codecpar;
    sound = {};
    sound.format.sampleRate = parameters.sample_rate;
    sound.format.formatID = GetSoundFormatID(parameters.codec_id);
    sound.format.channelsPerFrame = uint32_t(parameters.ch_layout.nb_channels);
    sound.format.bitsPerChannel = uint32_t(parameters.bits_per_coded_sample);
    if (sound.format.formatID == 0) {
        error = std::string("unsupported codec ") + avcodec_get_name(parameters.codec_id);
        return false;
    }
    sound.cookie.assign(parameters.extradata, parameters.extradata + parameters.extradata_size);
    while (const AVPacket* packet = reader.ReadPacket()) {
        const int64_t frames = av_rescale_q(packet->duration, stream.time_base, {1, parameters.sample_rate});
        sound.packets.push_back({int64_t(sound.data.size()), uint32_t(frames), uint32_t(packet->size)});
        sound.data.insert(sound.data.end(), packet->data, packet->data + packet->size);
    }
    if (sound.packets.empty()) {
        error = "there is no sound in it";
        return false;
    }
    sound.format.framesPerPacket = FindFramesPerPacket(sound.packets);
    return true;
}

}  // namespace Platform
