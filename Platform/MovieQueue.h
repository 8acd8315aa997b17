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

// Reads a movie on a thread of its own, a little ahead of the time at which it is shown, so that a slow
// network never holds the frames up.
class MovieQueue {
 public:
    explicit MovieQueue(std::string url);
    ~MovieQueue();

    // Whether something can be shown, or it is certain that nothing ever will be, with the reason.
    struct Opening {
        bool done = false;
        std::string error;
        Size naturalSize;
        bool hasSound = false;
    };
    Opening GetOpening(bool wait);

    // Asks for everything up to a time. False while it has not been read; with `wait`, it is then waited for.
    bool Reach(double time, bool wait);
    // The newest picture that is due, if it was not taken yet.
    bool TakePicture(double time, MoviePicture& picture);
    std::vector<MovieSound> TakeSounds(double until);
    // Whether the movie is read to its end and ends before that time. The error is set when it broke off.
    bool IsOver(double time, std::string& error);

 private:
    void ReadMovie();
    void Store(const MovieReader& reader, std::vector<MoviePicture>& pictures,
               std::vector<MovieSound>& sounds);
    bool HasReached(double time) const;
    bool IsFarAhead() const;

    const std::string m_Url;
    std::atomic<bool> m_Cancelled = false;

    std::mutex m_Lock;  // of all that follows
    std::condition_variable m_Changed;
    Opening m_Opening;
    std::deque<MoviePicture> m_Pictures;
    std::deque<MovieSound> m_Sounds;
    std::string m_Error;
    double m_WantedTime = 0;
    double m_PictureTime = -1;  // of the last one that was read
    double m_SoundTime = -1;
    double m_EndTime = 0;
    bool m_Ended = false;

    std::thread m_Thread;  // last: it uses all of them
};

}  // namespace Platform
