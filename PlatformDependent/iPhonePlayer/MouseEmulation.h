#pragma once

#include <span>

#include "Runtime/Math/Vector2.h"

// Games that were written for a mouse find one: it stands in the middle of all fingers, and each finger holds
// one more of its buttons. Takes the positions of the fingers on the glass, once before each frame.
void EmulateMouse(std::span<const Vector2f> fingers);
