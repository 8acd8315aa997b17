#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

// Decoded video and audio. Times are in seconds from the start of the movie.
struct MoviePicture {
    double time = 0;
    Size size;
    std::vector<uint8_t> pixels;  // RGBA, top row first
};

struct MovieSound {
    double time = 0;
    std::vector<int16_t> samples;  // interleaved stereo at kMovieSoundRate
};

inline constexpr int kMovieSoundRate = 44100;

// Decodes a movie sequentially. Reads block on the disk or the network.
class MovieReader {
 public:
    // Returns null and sets the error on failure. Setting `cancelled` aborts blocking reads.
    static std::unique_ptr<MovieReader> Open(const std::string& url, const std::atomic<bool>& cancelled,
                                             std::string& error);
    static std::string FileURL(const std::string& path);
    ~MovieReader();

    // The display size; zero for an audio-only file.
    Size NaturalSize() const;
    bool HasSound() const;

    // Decodes and appends the next packet. Returns false at the end, or on failure, which sets the error.
    bool Read(std::vector<MoviePicture>& pictures, std::vector<MovieSound>& sounds, std::string& error);
    // The end time of what has been decoded so far.
    double EndTime() const;

 private:
    struct Streams;
    explicit MovieReader(std::unique_ptr<Streams> streams);

    std::unique_ptr<Streams> m_Streams;
};

}  // namespace Platform
