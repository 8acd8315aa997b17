#include "Platform/MovieReader.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>

#include "Platform/MediaCodecs.h"
#include "Platform/SoundFormat.h"

namespace Platform {

// In pixels. Larger frames are scaled down, since the window cannot show more.
static constexpr int kLongestSide = 1024;
// The scaler writes rows in blocks of this many pixels.
static constexpr int kScalerWidthStep = 16;

// A stream with its decoder, which is null if the file has no stream of that kind.
struct MovieStream {
    int index = -1;
    double secondsPerTick = 0;
    std::unique_ptr<AVCodecContext, FreeDecoder> decoder;
};

struct MovieReader::Streams {
    ~Streams() { sws_freeContext(scaler); }

    std::unique_ptr<AVFormatContext, FreeFormat> format;
    MovieStream video;
    MovieStream audio;
    SwsContext* scaler = nullptr;
    SampleConverter converter{kMovieSoundRate, kStereoChannels};
    std::unique_ptr<AVPacket, FreePacket> packet{av_packet_alloc()};
    std::unique_ptr<AVFrame, FreeFrame> frame{av_frame_alloc()};
    double startTime = 0;
    double endTime = 0;
    bool drained = false;

    std::string OpenStream(AVMediaType kind, MovieStream& stream);
    void Decode(MovieStream& stream, const AVPacket* data, std::vector<MoviePicture>& pictures,
                std::vector<MovieSound>& sounds);
    void TakePicture(std::vector<MoviePicture>& pictures);
    void TakeSound(std::vector<MovieSound>& sounds);
    double FrameTime(const MovieStream& stream) const;
};

// Returns an error message, or an empty string. A missing stream is not an error.
std::string MovieReader::Streams::OpenStream(AVMediaType kind, MovieStream& stream) {
    const AVCodec* codec = nullptr;
    const int index = av_find_best_stream(format.get(), kind, -1, -1, &codec, 0);
    if (index == AVERROR_STREAM_NOT_FOUND) return {};
    if (index < 0) return DescribeMediaError(index);
    const AVStream* source = format->streams[index];
    stream.decoder.reset(avcodec_alloc_context3(codec));
    int result = avcodec_parameters_to_context(stream.decoder.get(), source->codecpar);
    if (result >= 0) result = avcodec_open2(stream.decoder.get(), codec, nullptr);
    if (result < 0) {
        stream.decoder.reset();
        return DescribeMediaError(result);
    }
    stream.index = index;
    stream.secondsPerTick = av_q2d(source->time_base);
    return {};
}

std::string MovieReader::FileURL(const std::string& path) {
    return "file:" + path;
}

// Opens the movie, and each part that a playlist names. FFmpeg checks no certificate unless it is asked to,
// and does not pass that option on from a playlist to its parts.
static int OpenVerified(AVFormatContext* format, AVIOContext** input, const char* url, int flags,
                        AVDictionary** givenOptions) {
    AVDictionary* ownOptions = nullptr;
    AVDictionary** options = givenOptions ? givenOptions : &ownOptions;
    av_dict_set_int(options, "tls_verify", 1, 0);
    av_dict_set(options, "protocol_whitelist", format->protocol_whitelist, 0);
    const int result = avio_open2(input, url, flags, &format->interrupt_callback, options);
    av_dict_free(&ownOptions);
    return result;
}

std::unique_ptr<MovieReader> MovieReader::Open(const std::string& url, const std::atomic<bool>& cancelled,
                                               std::string& error) {
    av_log_set_level(AV_LOG_QUIET);
    auto streams = std::make_unique<Streams>();
    AVFormatContext* format = avformat_alloc_context();
    format->interrupt_callback = InterruptWhen(cancelled);
    format->io_open = OpenVerified;

    // A remote playlist must not be able to refer to local files.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist",
                url.starts_with("file:") ? "file" : "http,https,tcp,tls,crypto", 0);
    av_dict_set_int(&options, "rw_timeout", kNetworkTimeoutMicroseconds, 0);
    int result = avformat_open_input(&format, url.c_str(), nullptr, &options);
    av_dict_free(&options);
    // avformat_open_input frees the context when it fails.
    streams->format.reset(format);
    if (result >= 0) result = avformat_find_stream_info(format, nullptr);
    if (result < 0) {
        error = DescribeMediaError(result);
        return nullptr;
    }
    if (format->start_time != AV_NOPTS_VALUE) streams->startTime = double(format->start_time) / AV_TIME_BASE;

    error = streams->OpenStream(AVMEDIA_TYPE_VIDEO, streams->video);
    if (error.empty()) error = streams->OpenStream(AVMEDIA_TYPE_AUDIO, streams->audio);
    if (error.empty() && !streams->video.decoder && !streams->audio.decoder)
        error = "The file has no video or audio stream";
    if (!error.empty()) return nullptr;
    return std::unique_ptr<MovieReader>(new MovieReader(std::move(streams)));
}

MovieReader::MovieReader(std::unique_ptr<Streams> streams) : m_Streams(std::move(streams)) {}

MovieReader::~MovieReader() = default;

Size MovieReader::NaturalSize() const {
    const AVCodecContext* decoder = m_Streams->video.decoder.get();
    if (!decoder) return {};
    const AVRational pixel = decoder->sample_aspect_ratio;
    const double stretch = pixel.num > 0 && pixel.den > 0 ? av_q2d(pixel) : 1;
    return {int(std::lround(decoder->width * stretch)), decoder->height};
}

bool MovieReader::HasSound() const {
    return m_Streams->audio.decoder != nullptr;
}

double MovieReader::EndTime() const {
    return m_Streams->endTime;
}

// A frame without a timestamp follows the previous one.
double MovieReader::Streams::FrameTime(const MovieStream& stream) const {
    const int64_t ticks = frame->best_effort_timestamp;
    return ticks == AV_NOPTS_VALUE ? endTime : ticks * stream.secondsPerTick - startTime;
}

void MovieReader::Streams::TakePicture(std::vector<MoviePicture>& pictures) {
    const double shrink = std::min(1.0, double(kLongestSide) / std::max(frame->width, frame->height));
    MoviePicture picture;
    picture.time = FrameTime(video);
    picture.size = {std::max(kScalerWidthStep,
                             int(std::lround(frame->width * shrink)) / kScalerWidthStep * kScalerWidthStep),
                    std::max(1, int(std::lround(frame->height * shrink)))};
    scaler = sws_getCachedContext(scaler, frame->width, frame->height, AVPixelFormat(frame->format),
                                  picture.size.width, picture.size.height, AV_PIX_FMT_RGBA, SWS_BILINEAR,
                                  nullptr, nullptr, nullptr);
    if (!scaler) return;
    picture.pixels.resize(size_t(picture.size.width) * picture.size.height * 4);
    uint8_t* const rows[] = {picture.pixels.data()};
    const int rowBytes[] = {picture.size.width * 4};
    sws_scale(scaler, frame->data, frame->linesize, 0, frame->height, rows, rowBytes);

    const AVRational rate = format->streams[video.index]->avg_frame_rate;
    endTime = std::max(endTime, picture.time + (rate.num > 0 ? 1 / av_q2d(rate) : 0));
    pictures.push_back(std::move(picture));
}

void MovieReader::Streams::TakeSound(std::vector<MovieSound>& sounds) {
    MovieSound sound;
    sound.time = FrameTime(audio);
    converter.Convert(*frame, sound.samples);
    if (sound.samples.empty()) return;
    endTime =
        std::max(endTime, sound.time + double(sound.samples.size() / kStereoChannels) / kMovieSoundRate);
    sounds.push_back(std::move(sound));
}

// Corrupt packets are skipped. A null packet drains the decoder.
void MovieReader::Streams::Decode(MovieStream& stream, const AVPacket* data,
                                  std::vector<MoviePicture>& pictures, std::vector<MovieSound>& sounds) {
    if (!stream.decoder || avcodec_send_packet(stream.decoder.get(), data) < 0) return;
    while (avcodec_receive_frame(stream.decoder.get(), frame.get()) >= 0) {
        if (&stream == &video) {
            TakePicture(pictures);
        } else {
            TakeSound(sounds);
        }
    }
}

bool MovieReader::Read(std::vector<MoviePicture>& pictures, std::vector<MovieSound>& sounds,
                       std::string& error) {
    Streams& streams = *m_Streams;
    if (streams.drained) return false;
    AVPacket* packet = streams.packet.get();
    const int result = av_read_frame(streams.format.get(), packet);
    if (result >= 0) {
        if (packet->stream_index == streams.video.index)
            streams.Decode(streams.video, packet, pictures, sounds);
        if (packet->stream_index == streams.audio.index)
            streams.Decode(streams.audio, packet, pictures, sounds);
        av_packet_unref(packet);
        return true;
    }
    streams.drained = true;
    if (result != AVERROR_EOF) {
        error = DescribeMediaError(result);
        return false;
    }
    streams.Decode(streams.video, nullptr, pictures, sounds);
    streams.Decode(streams.audio, nullptr, pictures, sounds);
    return true;
}

}  // namespace Platform
