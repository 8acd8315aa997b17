#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Platform/Geometry.h"
#include "Platform/Keys.h"
#include "Platform/Tilt.h"

namespace Platform {

// Input from a text file in place of a person's, one event a line: the number of the frame before which it
// comes (the first frame is 0), then one of
//     touch ID began|moved|ended X Y     in points of the picture as the player sees it, from its top left
//     tilt X Y Z                         a sample of the accelerometer, in units of gravity
//     text WORDS                         typed, up to the end of the line
//     key NAME                           see Keys.h
//     picture NAME                       keeps what the window shows as a PNG file
//     inactive | active | quit
struct RecordedEvent {
    enum class Kind { TouchBegan, TouchMoved, TouchEnded, Tilt, Text, Key, Picture, Inactive, Active, Quit };

    int frame = 0;
    int line = 0;
    Kind kind = Kind::Quit;
    int finger = 0;
    Point point;
    Acceleration tilt;
    std::string words;  // what was typed, or the picture's name
    Key key = Key::Return;
};

struct RecordedInput {
    std::vector<RecordedEvent> events;  // in the order of their frames, and of their lines within a frame
    std::string error;                  // names the file, the line and what is wrong; empty when nothing is
};

RecordedInput ParseRecordedInput(std::string_view text, const std::string& fileName);
RecordedInput ReadRecordedInput(const std::string& path);

}  // namespace Platform
