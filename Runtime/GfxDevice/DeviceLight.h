#pragma once

#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

// A light as the fixed-function pipeline wants it, in world space.
struct DeviceLight {
    // A place with w = 1, or the direction in which the light of a distant source travels with w = 0.
    Vector4f position;
    Vector3f spotDirection;
    ColorRGBAf diffuse;
    ColorRGBAf specular;
    float range = 0;
    float quadraticAttenuation = 0;
    float spotAngle = -1;  // of the full cone in degrees; -1 shines all around

    bool operator==(const DeviceLight&) const = default;
};
