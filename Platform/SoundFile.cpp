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

static std::unique_ptr<AVCodecContext, FreeDecoder> OpenDecoder(const AVStream& stream, std::string& error) {
    const AVCodec* codec = avcodec_find_decoder(stream.codecpar->codec_id);
    std::unique_ptr<AVCodecContext, FreeDecoder> decoder(avcodec_alloc_context3(codec));
    avcodec_parameters_to_context(decoder.get(), stream.codecpar);
    decoder->pkt_timebase = stream.time_base;
    const int result = avcodec_open2(decoder.get(), codec, nullptr);
    if (result >= 0) return decoder;
    error = DescribeMediaError(result);
    return nullptr;
}

// Calls `take` with what a packet adds to the sound; after the last one, null gives what is left.
template <class Take>
static void DecodePacket(AVCodecContext& decoder, const AVPacket* packet, Take take) {
    const std::unique_ptr<AVFrame, FreeFrame> frame(av_frame_alloc());
    if (avcodec_send_packet(&decoder, packet) < 0) return;
    while (avcodec_receive_frame(&decoder, frame.get()) >= 0) {
        // The decoder leaves out the silence that the file marks, but for the end of .m4a files: there only
        // the duration of the last packet tells.
        if (packet && packet->duration > 0) {
            const int64_t frames =
                av_rescale_q(packet->duration, decoder.pkt_timebase, {1, frame->sample_rate});
            frame->nb_samples = int(std::min<int64_t>(frame->nb_samples, frames));
        }
        take(*frame);
    }
}

bool ReadSampledSound(std::span<const uint8_t> file, SampledSound& sound, std::string& error) {
    SoundFileReader reader(file);
    const int result = reader.Open();
    if (result < 0) {
        error = DescribeMediaError(result);
        return false;
    }
    const AVCodecParameters& parameters = *reader.GetStream().codecpar;
    const auto decoder = OpenDecoder(reader.GetStream(), error);
    if (!decoder) return false;
    sound.samplesPerSecond = parameters.sample_rate;
    sound.channels = std::min(parameters.ch_layout.nb_channels, kStereoChannels);
    sound.samples.clear();
    SampleConverter converter(sound.samplesPerSecond, sound.channels);
    const auto append = [&](const AVFrame& frame) { converter.Convert(frame, sound.samples); };
    while (const AVPacket* packet = reader.ReadPacket()) DecodePacket(*decoder, packet, append);
    DecodePacket(*decoder, nullptr, append);
    if (sound.samples.empty()) error = "there is no sound in it";
    return !sound.samples.empty();
}

// Returns 0 if the packets differ in length.
static uint32_t FindFramesPerPacket(const std::vector<SoundPacket>& packets) {
    const uint32_t frames = packets.front().frames;
    const bool isCommon = std::all_of(packets.begin(), packets.end(),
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
    const auto decoder = OpenDecoder(stream, error);
    if (!decoder) return false;
    sound.cookie.assign(parameters.extradata, parameters.extradata + parameters.extradata_size);
    while (const AVPacket* packet = reader.ReadPacket()) {
        SoundPacket packed = {int64_t(sound.data.size()), 0, uint32_t(packet->size)};
        DecodePacket(*decoder, packet,
                     [&](const AVFrame& frame) { packed.frames += uint32_t(frame.nb_samples); });
        sound.packets.push_back(packed);
        sound.data.insert(sound.data.end(), packet->data, packet->data + packet->size);
    }
    // Packets of nothing but silence at the end. At the start, the decoder needs them.
    while (!sound.packets.empty() && sound.packets.back().frames == 0) {
        sound.data.resize(size_t(sound.packets.back().startOffset));
        sound.packets.pop_back();
    }
    if (sound.packets.empty()) {
        error = "there is no sound in it";
        return false;
    }
    sound.format.framesPerPacket = FindFramesPerPacket(sound.packets);
    return true;
}

}  // namespace Platform
