#include <algorithm>
#include <map>
#include <memory>
#include <set>

#include "Runtime/Animation/Animation.h"
#include "Runtime/Animation/AnimationBinding.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/Animation/BlendWeights.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/NotificationManager.h"

// How the states that play become one pose.

static const MessageIdentifier kOnDestroyedComponent("OnDestroyedComponent", kNotification);

namespace {

// Mixes the curves that drive a binding, by the weights and layers of their states.
class PoseBlender {
 public:
    // The states in the order of their layers, highest first.
    explicit PoseBlender(const std::vector<AnimationState*>& states) : m_States(states) {}

    // False when no state drives the binding.
    bool SelectBinding(size_t binding) {
        m_Binding = binding;
        m_Candidates.clear();
        for (const AnimationState* state : m_States)
            if (state->GetBlendMode() != kAdditive && state->DrivesBinding(binding))
                m_Candidates.push_back(state);
        // Most bindings are driven by the same states as the one before.
        if (m_Candidates != m_Drivers) {
            m_Drivers.swap(m_Candidates);
            m_Shares.clear();
            for (const AnimationState* state : m_Drivers)
                m_Shares.push_back({state->GetLayer(), state->GetWeight()});
            ComputeBlendWeights(m_Shares);
        }
        return !m_Drivers.empty();
    }

    float BlendNumbers() const {
        float sum = 0;
        for (size_t i = 0; i < m_Drivers.size(); ++i) sum += Evaluate<float>(i) * m_Shares[i].weight;
        return sum;
    }
    Vector3f BlendVectors() const {
        Vector3f sum;
        for (size_t i = 0; i < m_Drivers.size(); ++i) sum += Evaluate<Vector3f>(i) * m_Shares[i].weight;
        return sum;
    }
    Quaternionf BlendRotations() const {
        Quaternionf sum;
        for (size_t i = 0; i < m_Drivers.size(); ++i) {
            const Quaternionf rotation = Evaluate<Quaternionf>(i);
            // A quaternion and its negative are the same rotation; they must not cancel each other.
            const float sign = Dot(rotation, sum) < 0 ? -1.0f : 1.0f;
            sum = sum + QuaternionScale(rotation, sign * m_Shares[i].weight);
        }
        return sum;
    }

 private:
    template <class T>
    T Evaluate(size_t driver) const {
        const AnimationState& state = *m_Drivers[driver];
        return state.GetCurve<T>(m_Binding)->Evaluate(state.GetWrappedTime());
    }

    const std::vector<AnimationState*>& m_States;
    std::vector<const AnimationState*> m_Candidates;
    std::vector<const AnimationState*> m_Drivers;
    std::vector<LayerWeight> m_Shares;
    size_t m_Binding = 0;
};

}  // namespace

// Adds what the curve has changed since its first key.
static Quaternionf AddMotion(const Quaternionf& rotation, const AnimationCurve<Quaternionf>& curve,
                             float time, float weight) {
    const Quaternionf motion = QuaternionInverse(curve.GetKey(0).value) * curve.Evaluate(time);
    return rotation * QuaternionLerp(Quaternionf::identity, motion, weight);
}
static Vector3f AddMotion(const Vector3f& vector, const AnimationCurve<Vector3f>& curve, float time,
                          float weight) {
    return vector + (curve.Evaluate(time) - curve.GetKey(0).value) * weight;
}

template <class T>
static bool AddStates(const std::vector<AnimationState*>& states, size_t binding, T& value) {
    bool hasAdded = false;
    for (const AnimationState* state : states) {
        if (state->GetBlendMode() != kAdditive || !state->DrivesBinding(binding)) continue;
        const float weight = std::min(state->GetWeight(), 1.0f);
        value = AddMotion(value, *state->GetCurve<T>(binding), state->GetWrappedTime(), weight);
        hasAdded = true;
    }
    return hasAdded;
}

static void ApplyAdditiveStates(const std::vector<AnimationState*>& states,
                                const std::vector<AnimationBinding>& bindings) {
    const bool isAnyAdditive = std::any_of(states.begin(), states.end(), [](const AnimationState* state) {
        return state->GetBlendMode() == kAdditive;
    });
    if (!isAnyAdditive) return;
    for (size_t i = 0; i < bindings.size(); ++i) {
        const AnimationBinding& binding = bindings[i];
        if (!binding.IsTransformChannel()) continue;
        if (binding.kind == BindingKind::kRotation) {
            Quaternionf rotation = *static_cast<const Quaternionf*>(binding.target);
            if (AddStates(states, i, rotation)) WriteAnimatedValue(binding, rotation);
        } else {
            Vector3f vector = *static_cast<const Vector3f*>(binding.target);
            if (AddStates(states, i, vector)) WriteAnimatedValue(binding, vector);
        }
    }
}

static bool IsSampledBefore(const AnimationState* a, const AnimationState* b) {
    if (a->GetLayer() != b->GetLayer()) return a->GetLayer() > b->GetLayer();
    return a->GetName() > b->GetName();
}

WrittenObjects Animation::SamplePose() {
    for (AnimationState* state : m_States) m_AreBindingsStale |= state->TakeBindingsChanged();
    if (m_AreBindingsStale) RebuildBindings();

    std::vector<AnimationState*> sampled;
    std::copy_if(m_States.begin(), m_States.end(), std::back_inserter(sampled),
                 [](const AnimationState* state) { return state->ShouldSample(); });
    std::sort(sampled.begin(), sampled.end(), IsSampledBefore);

    WrittenObjects written;
    if (m_Bindings.empty()) return written;
    PoseBlender blender(sampled);
    for (size_t i = 0; i < m_Bindings.size(); ++i) {
        const AnimationBinding& binding = m_Bindings[i];
        if (!blender.SelectBinding(i)) continue;
        if (binding.kind == BindingKind::kRotation) {
            WriteAnimatedValue(binding, blender.BlendRotations());
        } else if (binding.IsTransformChannel()) {
            WriteAnimatedValue(binding, blender.BlendVectors());
        } else {
            WriteAnimatedValue(binding, blender.BlendNumbers());
            if (binding.target) written.Add(*binding.object);
        }
    }
    ApplyAdditiveStates(sampled, m_Bindings);

    const int32_t changes = m_TransformChanges | (m_AnimatePhysics ? kAnimatedInFixedStep : 0);
    for (Transform* transform : m_BoundTransforms) transform->NotifyChanged(changes);
    return written;
}

void Animation::Sample() {
    SamplePose().ApplyValues();
}

// Each post reaches one receiver only: the next one is told when this one has gone.
void Animation::HandleDestroyedComponent(Object* component, Object& animation) {
    static_cast<Animation&>(animation).ClearBindings();
    PostNotification(*component, kOnDestroyedComponent);
}

void Animation::ClearBindings() {
    if (m_Bindings.empty()) return;
    if (NotificationManager* notifications = GetNotificationManager())
        notifications->RemoveNotification(kOnDestroyedComponent, *this);
    m_Bindings.clear();
    m_BoundTransforms.clear();
    m_AreBindingsStale = true;
}

void Animation::RebuildBindings() {
    ClearBindings();
    m_AreBindingsStale = false;
    Transform* root = FindSibling<Transform>(*this);
    if (!root) return;

    std::map<CurveID, size_t> indices;
    for (const AnimationState* state : m_States) {
        if (!state->GetClip()) continue;
        VisitCurves(*state->GetClip(), [&](const auto&, CurveID id) { indices.emplace(std::move(id), 0); });
    }
    for (auto entry = indices.begin(); entry != indices.end();) {
        const std::optional<AnimationBinding> binding = BindCurve(*root, entry->first);
        if (binding) {
            entry->second = m_Bindings.size();
            m_Bindings.push_back(*binding);
            ++entry;
        } else {
            entry = indices.erase(entry);
        }
    }

    for (AnimationState* state : m_States) {
        auto slots = std::make_shared<AnimationState::CurveSlots>(m_Bindings.size());
        const auto fillSlot = [&](const auto& curve, const CurveID& id) {
            const auto entry = indices.find(id);
            if (entry == indices.end()) return;
            const AnimationBinding& binding = m_Bindings[entry->second];
            const bool isMixed = !binding.IsTransformChannel() ||
                                 state->ShouldMixTransform(static_cast<const Transform&>(*binding.object));
            if (isMixed && FitsBinding(curve, binding)) (*slots)[entry->second] = &curve;
        };
        if (state->GetClip()) VisitCurves(*state->GetClip(), fillSlot);
        state->SetCurveSlots(std::move(slots));
    }
    WatchBoundObjects();
}

static bool HasFatherAmong(const Transform& transform, const std::set<Component*>& objects) {
    for (Transform* level = transform.GetParent(); level; level = level->GetParent())
        if (objects.contains(level)) return true;
    return false;
}

void Animation::WatchBoundObjects() {
    std::set<Component*> objects, transforms;
    m_TransformChanges = 0;
    for (const AnimationBinding& binding : m_Bindings) {
        if (objects.insert(binding.object).second)
            GetNotificationManager()->AddNotification(kOnDestroyedComponent, &HandleDestroyedComponent, *this,
                                                      binding.object);
        if (binding.IsTransformChannel()) transforms.insert(binding.object);
        if (binding.kind == BindingKind::kRotation) m_TransformChanges |= kRotationChanged;
        if (binding.kind == BindingKind::kPosition) m_TransformChanges |= kPositionChanged;
        if (binding.kind == BindingKind::kScale) m_TransformChanges |= kScaleChanged;
    }
    // A transform passes on to all below it that it has changed.
    for (const AnimationBinding& binding : m_Bindings) {
        Transform* transform =
            binding.IsTransformChannel() ? static_cast<Transform*>(binding.object) : nullptr;
        const bool isListed = std::find(m_BoundTransforms.begin(), m_BoundTransforms.end(), transform) !=
                              m_BoundTransforms.end();
        if (transform && !isListed && !HasFatherAmong(*transform, transforms))
            m_BoundTransforms.push_back(transform);
    }
}
