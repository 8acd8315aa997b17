#pragma once

#include <span>

#include "PlatformDependent/iPhonePlayer/TouchInput.h"

// Emulates a mouse at the mean position of the fingers, with one button held for each finger. Call once
// before each frame.
void EmulateMouse(std::span<const TouchRecord> fingers);
