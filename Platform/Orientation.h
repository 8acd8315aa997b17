#pragma once

#include <cstdint>

namespace Platform {

// The values of the script enums iPhoneOrientation and iPhoneScreenOrientation.
enum Orientation : int32_t {
    kPortrait = 1,
    kPortraitUpsideDown,
    kLandscapeLeft,
    kLandscapeRight,
    // These two describe the device only, never the screen.
    kFaceUp,
    kFaceDown,
};

constexpr bool IsScreenOrientation(Orientation orientation) {
    return orientation >= kPortrait && orientation <= kLandscapeRight;
}

constexpr bool IsLandscape(Orientation orientation) {
    return orientation == kLandscapeLeft || orientation == kLandscapeRight;
}

}  // namespace Platform
