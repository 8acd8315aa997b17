#include "Platform/MovieQueue.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace Platform {

static constexpr double kSecondsAhead = 1;
static constexpr size_t kMostPictures = 45;

MovieQueue::MovieQueue(std::string url) : m_Url(std::move(url)), m_Thread([this] { ReadMovie(); }) {}

MovieQueue::~MovieQueue() {
    m_Cancelled = true;
    {
        // Taking the lock keeps the notification from falling between the thread's check and its wait.
        std::lock_guard lock(m_Lock);
    }
    m_Changed.notify_all();
    m_Thread.join();
}

void MovieQueue::ReadMovie() {
    std::string error;
    const std::unique_ptr<MovieReader> reader = MovieReader::Open(m_Url, m_Cancelled, error);
    std::vector<MoviePicture> pictures;
    std::vector<MovieSound> sounds;
    while (reader && !m_Cancelled && reader->Read(pictures, sounds, error)) {
        std::unique_lock lock(m_Lock);
        Store(*reader, pictures, sounds);
        m_Changed.notify_all();
        m_Changed.wait(lock, [this] { return m_Cancelled || !IsFarAhead(); });
    }

    std::lock_guard lock(m_Lock);
    if (!m_Opening.done && error.empty()) error = "The movie has no frame that can be decoded";
    if (!m_Opening.done) m_Opening = {true, error, {}, false};
    m_Error = error;
    m_Ended = true;
    m_Changed.notify_all();
}

void MovieQueue::Store(const MovieReader& reader, std::vector<MoviePicture>& pictures,
                       std::vector<MovieSound>& sounds) {
    if (!pictures.empty()) m_PictureTime = pictures.back().time;
    if (!sounds.empty()) m_SoundTime = sounds.back().time;
    m_EndTime = reader.EndTime();
    std::move(pictures.begin(), pictures.end(), std::back_inserter(m_Pictures));
    std::move(sounds.begin(), sounds.end(), std::back_inserter(m_Sounds));
    pictures.clear();
    sounds.clear();
    // A movie is ready with its first picture, an audio-only file with its first samples.
    const Size size = reader.NaturalSize();
    if (!m_Opening.done && (size.width != 0 ? !m_Pictures.empty() : !m_Sounds.empty())) {
        m_Opening = {true, {}, size, reader.HasSound()};
    }
}

// Whether every stream is buffered far enough. The picture limit bounds memory when the audio ends early.
bool MovieQueue::IsFarAhead() const {
    if (!m_Opening.done) return false;
    constexpr double kNever = std::numeric_limits<double>::infinity();
    const double pictures = m_Opening.naturalSize.width != 0 ? m_PictureTime : kNever;
    const double sounds = m_Opening.hasSound ? m_SoundTime : kNever;
    return std::min(pictures, sounds) > m_WantedTime + kSecondsAhead || m_Pictures.size() >= kMostPictures;
}

bool MovieQueue::HasReached(double time) const {
    return m_Ended || (m_Opening.naturalSize.width != 0 ? m_PictureTime : m_SoundTime) > time;
}

MovieQueue::Opening MovieQueue::GetOpening(bool wait) {
    std::unique_lock lock(m_Lock);
    if (wait) m_Changed.wait(lock, [this] { return m_Opening.done; });
    return m_Opening;
}

bool MovieQueue::Reach(double time, bool wait) {
    std::unique_lock lock(m_Lock);
    m_WantedTime = time;
    m_Changed.notify_all();
    if (wait) m_Changed.wait(lock, [this, time] { return HasReached(time); });
    return HasReached(time);
}

bool MovieQueue::TakePicture(double time, MoviePicture& picture) {
    std::lock_guard lock(m_Lock);
    bool taken = false;
    while (!m_Pictures.empty() && m_Pictures.front().time <= time) {
        picture = std::move(m_Pictures.front());
        m_Pictures.pop_front();
        taken = true;
    }
    if (taken) m_Changed.notify_all();
    return taken;
}

std::vector<MovieSound> MovieQueue::TakeSounds(double until) {
    std::lock_guard lock(m_Lock);
    std::vector<MovieSound> sounds;
    while (!m_Sounds.empty() && m_Sounds.front().time <= until) {
        sounds.push_back(std::move(m_Sounds.front()));
        m_Sounds.pop_front();
    }
    return sounds;
}

bool MovieQueue::IsOver(double time, std::string& error) {
    std::lock_guard lock(m_Lock);
    if (!m_Ended || time < m_EndTime) return false;
    error = m_Error;
    return true;
}

}  // namespace Platform
