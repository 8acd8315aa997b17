#pragma once

#include <cstdint>

namespace Platform {

// The values of the script enum iPhoneMovieScalingMode.
enum class MovieScaling : int32_t { kNone, kAspectFit, kAspectFill, kFill };

}  // namespace Platform
