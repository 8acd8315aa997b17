#include "Tests/Platform/TestMovie.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

#include <cmath>
#include <cstring>
#include <stdexcept>

static constexpr int kSoundRate = 22050;

static void Require(int result, const char* step) {
    if (result < 0) throw std::runtime_error(std::string("making the test's movie: ") + step);
}

namespace {

// Encodes one stream of the movie.
class Track {
 public:
    Track(AVFormatContext* file, AVCodecID id) : m_File(file), m_Stream(avformat_new_stream(file, nullptr)) {
        const AVCodec* codec = avcodec_find_encoder(id);
        if (!codec) throw std::runtime_error("no encoder for the test's movie");
        encoder = avcodec_alloc_context3(codec);
    }
    ~Track() {
        avcodec_free_context(&encoder);
        av_frame_free(&frame);
    }

    void Open() {
        if (m_File->oformat->flags & AVFMT_GLOBALHEADER) encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        Require(avcodec_open2(encoder, nullptr, nullptr), "encoder");
        Require(avcodec_parameters_from_context(m_Stream->codecpar, encoder), "parameters");
        m_Stream->time_base = encoder->time_base;
    }

    // A null frame flushes the encoder.
    void Encode(AVFrame* next) {
        Require(avcodec_send_frame(encoder, next), "frame");
        AVPacket* packet = av_packet_alloc();
        while (avcodec_receive_packet(encoder, packet) >= 0) {
            av_packet_rescale_ts(packet, encoder->time_base, m_Stream->time_base);
            packet->stream_index = m_Stream->index;
            Require(av_interleaved_write_frame(m_File, packet), "writing");
        }
        av_packet_free(&packet);
    }

    AVCodecContext* encoder = nullptr;
    AVFrame* frame = av_frame_alloc();

 private:
    AVFormatContext* m_File;
    AVStream* m_Stream;
};

}  // namespace

static void OpenPictures(Track& track) {
    AVCodecContext* encoder = track.encoder;
    encoder->width = track.frame->width = 160;
    encoder->height = track.frame->height = 120;
    encoder->time_base = {1, kTestMovieRate};
    encoder->framerate = {kTestMovieRate, 1};
    encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    encoder->max_b_frames = 2;
    encoder->bit_rate = 2000000;
    track.frame->format = encoder->pix_fmt;
    track.Open();
    Require(av_frame_get_buffer(track.frame, 0), "picture");
}

static void OpenSound(Track& track) {
    AVCodecContext* encoder = track.encoder;
    encoder->sample_rate = track.frame->sample_rate = kSoundRate;
    encoder->sample_fmt = AV_SAMPLE_FMT_S16;
    encoder->ch_layout = track.frame->ch_layout = AV_CHANNEL_LAYOUT_MONO;
    encoder->time_base = {1, kSoundRate};
    track.frame->format = encoder->sample_fmt;
    track.frame->nb_samples = kSoundRate / kTestMovieRate;
    track.Open();
    Require(av_frame_get_buffer(track.frame, 0), "sound");
}

static void EncodePicture(Track& track, int index) {
    Require(av_frame_make_writable(track.frame), "picture");
    // Video luma ranges from 16 to 235.
    const int luma = 16 + (TestMovieBrightness(index) * 219 + 127) / 255;
    for (int plane = 0; plane < 3; ++plane) {
        const int rows = plane == 0 ? 120 : 60;
        std::memset(track.frame->data[plane], plane == 0 ? luma : 128,
                    size_t(track.frame->linesize[plane]) * rows);
    }
    track.frame->pts = index;
    track.Encode(track.frame);
}

static void EncodeSound(Track& track, int index) {
    Require(av_frame_make_writable(track.frame), "sound");
    const int first = index * track.frame->nb_samples;
    auto* samples = reinterpret_cast<int16_t*>(track.frame->data[0]);
    for (int i = 0; i < track.frame->nb_samples; ++i)
        samples[i] = int16_t(16384 * std::sin((first + i) * 0.1));
    track.frame->pts = first;
    track.Encode(track.frame);
}

void MakeTestMovie(const std::string& path, int pictures) {
    AVFormatContext* file = nullptr;
    Require(avformat_alloc_output_context2(&file, nullptr, "mov", path.c_str()), "file");
    {
        Track video(file, AV_CODEC_ID_MPEG4);
        Track audio(file, AV_CODEC_ID_PCM_S16LE);
        OpenPictures(video);
        OpenSound(audio);
        Require(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), "file");
        Require(avformat_write_header(file, nullptr), "header");
        for (int i = 0; i < pictures; ++i) {
            EncodePicture(video, i);
            EncodeSound(audio, i);
        }
        video.Encode(nullptr);
        audio.Encode(nullptr);
        Require(av_write_trailer(file), "trailer");
    }
    avio_closep(&file->pb);
    avformat_free_context(file);
}
