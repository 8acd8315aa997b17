#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "Platform/MovieReader.h"

namespace Platform {

// Decodes a movie on its own thread, slightly ahead of playback, so that a slow network never stalls a frame.
class MovieQueue {
 public:
    explicit MovieQueue(std::string url);
    ~MovieQueue();

    // `done` is set once the movie can start, or has failed to open with the given error.
    struct Opening {
        bool done = false;
        std::string error;
        Size naturalSize;
        bool hasSound = false;
    };
    Opening GetOpening(bool wait);

    // Requests decoding up to a time and returns whether it has got there. With `wait`, blocks until it has.
    bool Reach(double time, bool wait);
    // Takes the newest picture that is due. Returns false if there is no new one.
    bool TakePicture(double time, MoviePicture& picture);
    std::vector<MovieSound> TakeSounds(double until);
    // Whether playback has passed the end of the movie. Sets the error if reading failed.
    bool IsOver(double time, std::string& error);

 private:
    void ReadMovie();
    void Store(const MovieReader& reader, std::vector<MoviePicture>& pictures,
               std::vector<MovieSound>& sounds);
    bool HasReached(double time) const;
    bool IsFarAhead() const;

    const std::string m_Url;
    std::atomic<bool> m_Cancelled = false;

    std::mutex m_Lock;  // guards the members below
    std::condition_variable m_Changed;
    Opening m_Opening;
    std::deque<MoviePicture> m_Pictures;
    std::deque<MovieSound> m_Sounds;
    std::string m_Error;
    double m_WantedTime = 0;
    double m_PictureTime = -1;  // of the last decoded picture
    double m_SoundTime = -1;
    double m_EndTime = 0;
    bool m_Ended = false;

    std::thread m_Thread;  // last, because it uses the other members
};

}  // namespace Platform
