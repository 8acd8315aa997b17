#include "Runtime/Animation/SampleAnimation.h"

#include "Runtime/Animation/AnimationBinding.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/BaseClasses/GameObject.h"

void SampleAnimation(GameObject& gameObject, const AnimationClip& clip, float time, WrapMode wrapMode) {
    Transform* root = FindComponent<Transform>(gameObject);
    if (!root) return;
    const float wrappedTime = AnimationState::WrapTime(time, clip.GetRange(), wrapMode);
    WrittenObjects written;
    VisitCurves(clip, [&](const auto& curve, const CurveID& id) {
        const std::optional<AnimationBinding> binding = BindCurve(*root, id);
        // Material curves are skipped, because they would instantiate the materials.
        if (!binding || !binding->target || !FitsBinding(curve, *binding)) return;
        WriteAnimatedValue(*binding, curve.EvaluateWithoutCache(wrappedTime));
        written.Add(*binding->object);
    });
    written.ApplyValues();
}
