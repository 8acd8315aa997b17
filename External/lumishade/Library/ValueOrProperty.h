#pragma once

#include <array>

#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector4.h"
#include "Runtime/Shaders/FastPropertyName.h"

// A float in a shader's state: a constant, or a property that is read when the state is applied.
struct FloatOrProperty {
    float value = 0;
    FastPropertyName property;

    FloatOrProperty(float constant = 0) : value(constant) {}
    FloatOrProperty(FastPropertyName name) : property(name) {}
};

// The same for a colour or vector: four such floats, or one property for all four.
struct ColorOrProperty {
    std::array<FloatOrProperty, 4> components;
    FastPropertyName property;

    ColorOrProperty() = default;
    ColorOrProperty(FloatOrProperty x, FloatOrProperty y, FloatOrProperty z, FloatOrProperty w)
        : components{x, y, z, w} {}
    ColorOrProperty(FastPropertyName name) : property(name) {}
};

// These resolve properties through the current shader.
float ResolveFloatValue(const FloatOrProperty& value);
Vector4f ResolveVectorValue(const ColorOrProperty& value);
ColorRGBAf ResolveColorValue(const ColorOrProperty& value);
