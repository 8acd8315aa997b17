#pragma once

#include <cstdint>

// How time goes on beyond the end of a clip, or of a curve. Data files and scripts use the numbers.
enum WrapMode : int32_t {
    kWrapDefault = 0,
    kWrapOnce = 1,
    kWrapLoop = 2,
    kWrapPingPong = 4,
    kWrapClampForever = 8,
};
