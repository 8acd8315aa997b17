#pragma once

#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

// The parameters of one fixed-function light, in world space.
struct DeviceLight {
    // A position (w = 1), or the direction in which a directional light shines (w = 0).
    Vector4f position;
    Vector3f spotDirection;
    ColorRGBAf diffuse;
    ColorRGBAf specular;
    float range = 0;
    float quadraticAttenuation = 0;
    float spotAngle = -1;  // full cone angle in degrees; -1 is omnidirectional

    bool operator==(const DeviceLight&) const = default;
};
