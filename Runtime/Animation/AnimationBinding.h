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

// Binds the curves of clips to the values in memory that they animate.

// What a curve animates: a property of a component at a path below the animated object.
struct CurveID {
    ClassID classID;
    std::string path;
    std::string attribute;
    InstanceID script;  // 0 unless the component is a script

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

// A transform's value before and after the additive states were applied. If nothing else changes it, the next
// frame starts from the former again, so that the motion does not accumulate.
struct AdditiveMotion {
    std::tuple<Vector3f, Quaternionf> valueWithout, valueWith;
};

struct AnimationBinding {
    BindingKind kind;
    // The component that holds the value; for a material property, the renderer.
    Component* object;
    // The value's address; null for a material property.
    void* target = nullptr;

    int32_t materialIndex = 0;
    FastPropertyName materialProperty = {};
    int32_t component = 0;

    AdditiveMotion motion = {};

    bool IsTransformChannel() const { return kind <= BindingKind::kScale; }
    bool IsField() const { return kind == BindingKind::kFloat || kind == BindingKind::kBool; }
};

// Both return nothing if the object, component or property does not exist. Only float and bool fields can be
// animated.
std::optional<AnimationBinding> ResolveBinding(ClassID classID, Component& object,
                                               const std::string& attribute);
std::optional<AnimationBinding> BindCurve(Transform& root, const CurveID& curve);

// Values that are not finite are ignored.
void WriteAnimatedValue(const AnimationBinding& binding, const Quaternionf& value);
void WriteAnimatedValue(const AnimationBinding& binding, const Vector3f& value);
void WriteAnimatedValue(const AnimationBinding& binding, float value);

// Collects the objects whose fields were animated, to notify them after all writes: a notification may call
// scripts, which may destroy any of them.
class WrittenObjects {
 public:
    void Add(const Object& object);
    void ApplyValues();

 private:
    std::vector<InstanceID> m_Objects;
};

// Calls the visitor with each curve that has at least two keys, and its ID.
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

// Whether the curve's type matches the binding: a data file may pair a position with a float curve.
template <class T>
bool FitsBinding(const AnimationCurve<T>&, const AnimationBinding& binding) {
    constexpr bool isNumber = std::is_same_v<T, float>, isRotation = std::is_same_v<T, Quaternionf>;
    return isNumber != binding.IsTransformChannel() && isRotation == (binding.kind == BindingKind::kRotation);
}
