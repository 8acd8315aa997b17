#include "External/lumishade/Library/ValueOrProperty.h"

#include "External/lumishade/Library/IntShader.h"

float ResolveFloatValue(const FloatOrProperty& value) {
    if (!value.property.IsInitialised()) return value.value;
    return gCurrentShader ? gCurrentShader->GetFloat(value.property) : 0;
}

Vector4f ResolveVectorValue(const ColorOrProperty& value) {
    if (value.property.IsInitialised())
        return gCurrentShader ? gCurrentShader->GetVector(value.property) : Vector4f::zero;
    return {ResolveFloatValue(value.components[0]), ResolveFloatValue(value.components[1]),
            ResolveFloatValue(value.components[2]), ResolveFloatValue(value.components[3])};
}

ColorRGBAf ResolveColorValue(const ColorOrProperty& value) {
    const Vector4f vector = ResolveVectorValue(value);
    return {vector.x, vector.y, vector.z, vector.w};
}
