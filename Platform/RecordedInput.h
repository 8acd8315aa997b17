#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Platform/Geometry.h"
#include "Platform/Keys.h"
#include "Platform/Tilt.h"

namespace Platform {

// Input that is replayed from the text file that ORVEL_INPUT names. Each line holds the number of the frame
// that the event precedes (the first frame is 0), then one of
//     touch ID began|moved|ended X Y     in picture points, from the top left
//     tilt X Y Z                         a sample of the accelerometer, in units of gravity
//     text WORDS                         typed, up to the end of the line
//     key NAME                           see Keys.h
//     picture NAME                       saves a screenshot of the window as a PNG file
//     inactive | active | quit
struct RecordedEvent {
    enum class Kind {
        kTouchBegan,
        kTouchMoved,
        kTouchEnded,
        kTilt,
        kText,
        kKey,
        kPicture,
        kInactive,
        kActive,
        kQuit
    };

    int frame = 0;
    int line = 0;
    Kind kind = Kind::kQuit;
    int finger = 0;
    Point point;
    Acceleration tilt;
    std::string words;  // the typed text, or the screenshot's name
    Key key = Key::kReturn;
};

struct RecordedInput {
    std::vector<RecordedEvent> events;  // sorted by frame, then by line
    std::string error;                  // "file:line: reason"; empty on success
};

RecordedInput ParseRecordedInput(std::string_view text, const std::string& fileName);
RecordedInput ReadRecordedInput(const std::string& path);

}  // namespace Platform
