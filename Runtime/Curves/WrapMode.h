#pragma once

#include <cstdint>

// How time continues beyond the end of a clip or curve. Data files and scripts use these values.
enum WrapMode : int32_t {
    kWrapDefault = 0,
    kWrapOnce = 1,
    kWrapLoop = 2,
    kWrapPingPong = 4,
    kWrapClampForever = 8,
};
