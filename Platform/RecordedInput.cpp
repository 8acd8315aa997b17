#include "Platform/RecordedInput.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>
#include <iterator>
#include <set>
#include <utility>

namespace Platform {

namespace {

using Kind = RecordedEvent::Kind;

// Parses one line. The first error is kept in `error`.
class LineReader {
 public:
    explicit LineReader(std::string_view line) : m_Rest(line) {}

    std::string error;

    std::string_view Word(const char* meaning) {
        SkipBlanks();
        const size_t length = std::min(m_Rest.find_first_of(" \t"), m_Rest.size());
        const std::string_view word = m_Rest.substr(0, length);
        m_Rest.remove_prefix(length);
        if (word.empty()) Fail(std::string(meaning) + " is missing");
        return word;
    }

    int Count(const char* meaning) {
        const int value = Number<int>(meaning);
        if (value < 0) Fail(std::string(meaning) + " is negative");
        return value;
    }

    float Real(const char* meaning) {
        const float value = Number<float>(meaning);
        if (!std::isfinite(value)) Fail(std::string(meaning) + " is not a finite number");
        return value;
    }

    // Returns the rest of the line, without the separating space.
    std::string RestOfLine(const char* meaning) {
        if (!m_Rest.empty()) m_Rest.remove_prefix(1);
        if (m_Rest.empty()) Fail(std::string(meaning) + " is missing");
        return std::string(std::exchange(m_Rest, {}));
    }

    void ExpectEnd() {
        SkipBlanks();
        if (!m_Rest.empty()) Fail("unexpected \"" + std::string(m_Rest) + "\"");
    }

    void Fail(const std::string& reason) {
        if (error.empty()) error = reason;
    }

 private:
    void SkipBlanks() { m_Rest.remove_prefix(std::min(m_Rest.find_first_not_of(" \t"), m_Rest.size())); }

    template <class T>
    T Number(const char* meaning) {
        const std::string_view word = Word(meaning);
        T value = 0;
        const auto [end, code] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (code != std::errc() || end != word.data() + word.size()) {
            Fail(std::string(meaning) + " \"" + std::string(word) + "\" is not a number");
            return 0;
        }
        return value;
    }

    std::string_view m_Rest;
};

}  // namespace

static void ReadTouch(LineReader& line, RecordedEvent& event) {
    event.finger = line.Count("the finger's number");
    const std::string_view phase = line.Word("the touch's phase");
    if (phase == "began") {
        event.kind = Kind::kTouchBegan;
    } else if (phase == "moved") {
        event.kind = Kind::kTouchMoved;
    } else if (phase == "ended") {
        event.kind = Kind::kTouchEnded;
    } else {
        line.Fail("a touch is began, moved or ended, not \"" + std::string(phase) + "\"");
    }
    event.point.x = line.Real("x");
    event.point.y = line.Real("y");
}

static void ReadPictureName(LineReader& line, RecordedEvent& event) {
    event.kind = Kind::kPicture;
    event.words = line.Word("the picture's name");
    if (event.words.find('/') != std::string::npos || event.words.starts_with('.')) {
        line.Fail("\"" + event.words + "\" is not a plain file name");
    }
}

static void ReadKey(LineReader& line, RecordedEvent& event) {
    event.kind = Kind::kKey;
    const std::string_view name = line.Word("the key's name");
    if (const std::optional<Key> key = FindKey(name)) {
        event.key = *key;
    } else {
        line.Fail("there is no key \"" + std::string(name) + "\"");
    }
}

static RecordedEvent ReadEvent(LineReader& line) {
    RecordedEvent event;
    event.frame = line.Count("the frame's number");
    const std::string_view what = line.Word("the event");
    if (what == "touch") {
        ReadTouch(line, event);
    } else if (what == "tilt") {
        event.kind = Kind::kTilt;
        event.tilt.x = line.Real("x");
        event.tilt.y = line.Real("y");
        event.tilt.z = line.Real("z");
    } else if (what == "text") {
        event.kind = Kind::kText;
        event.words = line.RestOfLine("the text");
    } else if (what == "key") {
        ReadKey(line, event);
    } else if (what == "picture") {
        ReadPictureName(line, event);
    } else if (what == "inactive") {
        event.kind = Kind::kInactive;
    } else if (what == "active") {
        event.kind = Kind::kActive;
    } else if (what == "quit") {
        event.kind = Kind::kQuit;
    } else {
        line.Fail("there is no event \"" + std::string(what) + "\"");
    }
    line.ExpectEnd();
    return event;
}

// Returns the first event that moves or ends a finger that is not down, or begins one that is.
static const RecordedEvent* FindLostFinger(const std::vector<RecordedEvent>& events) {
    std::set<int> down;
    for (const RecordedEvent& event : events) {
        const bool isDown = down.contains(event.finger);
        if (event.kind == Kind::kTouchBegan) {
            if (isDown) return &event;
            down.insert(event.finger);
        } else if (event.kind == Kind::kTouchMoved || event.kind == Kind::kTouchEnded) {
            if (!isDown) return &event;
            if (event.kind == Kind::kTouchEnded) down.erase(event.finger);
        }
    }
    return nullptr;
}

RecordedInput ParseRecordedInput(std::string_view text, const std::string& fileName) {
    const auto fail = [&fileName](int line, const std::string& reason) {
        return RecordedInput{{}, fileName + ":" + std::to_string(line) + ": " + reason};
    };

    RecordedInput input;
    for (int lineNumber = 1; !text.empty(); ++lineNumber) {
        const size_t length = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, length);
        text.remove_prefix(std::min(length + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.find_first_not_of(" \t") == std::string_view::npos) continue;

        LineReader reader(line);
        input.events.push_back(ReadEvent(reader));
        input.events.back().line = lineNumber;
        if (!reader.error.empty()) return fail(lineNumber, reader.error);
    }

    std::stable_sort(input.events.begin(), input.events.end(),
                     [](const RecordedEvent& a, const RecordedEvent& b) { return a.frame < b.frame; });
    if (const RecordedEvent* lost = FindLostFinger(input.events)) {
        return fail(lost->line, "finger " + std::to_string(lost->finger) +
                                    (lost->kind == Kind::kTouchBegan ? " is down already" : " is not down"));
    }
    return input;
}

RecordedInput ReadRecordedInput(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    if (!file) return {{}, path + ": the file of recorded input cannot be read"};
    return ParseRecordedInput(text, path);
}

}  // namespace Platform
