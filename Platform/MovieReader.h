#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Platform/Geometry.h"

namespace Platform {

// A part of a movie, decoded. Times are seconds from its beginning.
struct MoviePicture {
    double time = 0;
    Size size;
    std::vector<uint8_t> pixels;  // four bytes each, red first, the top row first
};

struct MovieSound {
    double time = 0;
    std::vector<int16_t> samples;  // left and right in turns, kMovieSoundRate of each a second
};

inline constexpr int kMovieSoundRate = 44100;

// Reads a movie from its beginning to its end. Reading waits for the disk or the network.
class MovieReader {
 public:
    // Null when it cannot be read; then the error says why. Once it is cancelled, whatever waits gives up.
    static std::unique_ptr<MovieReader> Open(const std::string& url, const std::atomic<bool>& cancelled,
                                             std::string& error);
    // The address of a file.
    static std::string FileURL(const std::string& path);
    ~MovieReader();

    // How large the pictures are to be shown. Nothing for mere sound.
    Size NaturalSize() const;
    bool HasSound() const;

    // Appends what comes next. False at the end, and when the movie breaks off, which sets the error.
    bool Read(std::vector<MoviePicture>& pictures, std::vector<MovieSound>& sounds, std::string& error);
    // Where what was read so far ends.
    double EndTime() const;

 private:
    struct Streams;
    explicit MovieReader(std::unique_ptr<Streams> streams);

    std::unique_ptr<Streams> m_Streams;
};

}  // namespace Platform
