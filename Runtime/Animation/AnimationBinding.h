#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "Runtime/Animation/AnimationClip.h"
#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Shaders/FastPropertyName.h"

// From the curves of clips to the values in memory that they animate.

// What a curve animates: a property of a component at a path below the animated object.
struct CurveID {
    ClassID classID;
    std::string path;
    std::string attribute;
    InstanceID script;  // of a component that is a script, else 0

    auto operator<=>(const CurveID&) const = default;
};

enum class BindingKind {
    kRotation,
    kPosition,
    kScale,
    kFloat,
    kBool,
    kMaterialFloat,
    kMaterialColorComponent,
    kMaterialTextureRotation,
    kMaterialTextureScaleOffsetComponent,
};

struct AnimationBinding {
    BindingKind kind;
    // Holds the value; the renderer where the value is a material's.
    Component* object;
    // Where the value lies; null where it is a material's.
    void* target = nullptr;

    int32_t materialIndex = 0;
    FastPropertyName materialProperty = {};
    int32_t component = 0;

    // The vector or rotation of a transform as it was before additive states moved it, and after. Where
    // nothing else moves it they start from the former again in the next frame.
    std::tuple<Vector3f, Quaternionf> withoutMotion = {};
    std::tuple<Vector3f, Quaternionf> withMotion = {};

    bool IsTransformChannel() const { return kind <= BindingKind::kScale; }
    bool IsField() const { return kind == BindingKind::kFloat || kind == BindingKind::kBool; }
};

// None where there is no such object, component or property. Fields can be animated that are numbers with a
// fraction or switches.
std::optional<AnimationBinding> ResolveBinding(ClassID classID, Component& object,
                                               const std::string& attribute);
std::optional<AnimationBinding> BindCurve(Transform& root, const CurveID& curve);

// Write an animated value; one that is no number changes nothing.
void WriteAnimatedValue(const AnimationBinding& binding, const Quaternionf& value);
void WriteAnimatedValue(const AnimationBinding& binding, const Vector3f& value);
void WriteAnimatedValue(const AnimationBinding& binding, float value);

// The objects whose fields were written. They take the new values into use when all are written: that may
// call scripts, which may destroy any of them.
class WrittenObjects {
 public:
    void Add(const Object& object);
    void ApplyValues();

 private:
    std::vector<InstanceID> m_Objects;
};

// Visits every curve of a clip that has anything to animate with its ID.
template <class Visitor>
void VisitCurves(const AnimationClip& clip, Visitor visitor) {
    const auto visit = [&](const auto& curve, CurveID id) {
        if (curve.GetKeyCount() > 1) visitor(curve, std::move(id));
    };
    for (const QuaternionCurve& rotation : clip.GetRotationCurves())
        visit(rotation.curve, {Transform::kClassID, rotation.path, "m_LocalRotation", 0});
    for (const Vector3Curve& position : clip.GetPositionCurves())
        visit(position.curve, {Transform::kClassID, position.path, "m_LocalPosition", 0});
    for (const Vector3Curve& scale : clip.GetScaleCurves())
        visit(scale.curve, {Transform::kClassID, scale.path, "m_LocalScale", 0});
    for (const FloatCurve& property : clip.GetFloatCurves())
        visit(property.curve,
              {property.classID, property.path, property.attribute, property.script.GetInstanceID()});
}

// Whether a curve of this type can drive the binding: a file may name a position and give it single numbers.
template <class T>
bool FitsBinding(const AnimationCurve<T>&, const AnimationBinding& binding) {
    constexpr bool isNumber = std::is_same_v<T, float>, isRotation = std::is_same_v<T, Quaternionf>;
    return isNumber != binding.IsTransformChannel() && isRotation == (binding.kind == BindingKind::kRotation);
}
