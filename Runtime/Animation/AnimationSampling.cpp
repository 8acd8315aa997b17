#include <algorithm>
#include <map>
#include <memory>
#include <set>
#include <tuple>
#include <utility>

#include "Runtime/Animation/Animation.h"
#include "Runtime/Animation/AnimationBinding.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/Animation/BlendWeights.h"
#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/NotificationManager.h"

// Animation: binding curves and blending the playing states into one pose.

static void AddShare(float& sum, float value, float share) {
    sum += value * share;
}
static void AddShare(Vector3f& sum, const Vector3f& value, float share) {
    sum += value * share;
}
// A quaternion and its negative are the same rotation and must not cancel each other.
static void AddShare(Quaternionf& sum, const Quaternionf& value, float share) {
    sum = sum + QuaternionScale(value, Dot(value, sum) < 0 ? -share : share);
}

// Adds what a curve has changed since its first key.
static Vector3f AddMotion(const Vector3f& value, const Vector3f& first, const Vector3f& now, float weight) {
    return value + (now - first) * weight;
}
static Quaternionf AddMotion(const Quaternionf& value, const Quaternionf& first, const Quaternionf& now,
                             float weight) {
    return value * QuaternionLerp(Quaternionf::identity, QuaternionInverse(first) * now, weight);
}

// Takes over what scripts have changed since the last sample, but not the motion that was added to it. Where
// a script has left a component alone, the object must not start from the displaced value: a ship that flies
// forward would rise with every bob.
static void AdoptChanges(Vector3f& withoutMotion, const Vector3f& withMotion, const Vector3f& now) {
    constexpr float kRoundingError = 0.0001f;  // of a move in world space
    for (int axis = 0; axis < 3; ++axis) {
        const float change = now[axis] - withMotion[axis];
        const bool isLeftAlone = std::abs(change) < kRoundingError;
        withoutMotion[axis] = isLeftAlone ? withoutMotion[axis] + change : now[axis];
    }
}
// Likewise for a turn about another axis than the motion's: a boat that rocks must not capsize when it is
// steered.
static void AdoptChanges(Quaternionf& withoutMotion, const Quaternionf& withMotion, const Quaternionf& now) {
    constexpr float kRoundingError = 0.00001f;
    if (now == withMotion) return;
    const Quaternionf motion = QuaternionInverse(withoutMotion) * withMotion;
    const Quaternionf change = QuaternionInverse(withMotion) * now;
    const Vector3f axis = NormalizeVector3fSafe({motion.x, motion.y, motion.z});
    const bool isAxisLeftAlone =
        axis != Vector3f::zero && std::abs(Dot(axis, {change.x, change.y, change.z})) < kRoundingError;
    withoutMotion =
        isAxisLeftAlone ? QuaternionNormalize(now * QuaternionInverse(withMotion) * withoutMotion) : now;
}

namespace {

// Blends the curves that drive a binding by their states' weights and layers, then applies the additive
// states.
class PoseSampler {
 public:
    // The states must be sorted by descending layer.
    explicit PoseSampler(const std::vector<AnimationState*>& states) {
        for (const AnimationState* state : states) {
            auto& blended = state->IsLastSample() ? m_EndedStates : m_BlendedStates;
            (state->GetBlendMode() == kAdditive ? m_AdditiveStates : blended).push_back(state);
        }
    }

    // Returns false if no state drives the binding.
    bool Sample(AnimationBinding& binding, size_t index) {
        FindDrivers(index);
        if (binding.kind == BindingKind::kRotation) return SampleTransform<Quaternionf>(binding, index);
        if (binding.IsTransformChannel()) return SampleTransform<Vector3f>(binding, index);
        if (m_Drivers.empty()) return false;
        WriteAnimatedValue(binding, Blend<float>(index));
        return true;
    }

 private:
    void FindDrivers(size_t index) {
        m_Candidates.clear();
        const auto drives = [=](const AnimationState* state) { return state->DrivesBinding(index); };
        std::ranges::copy_if(m_BlendedStates, std::back_inserter(m_Candidates), drives);
        if (m_Candidates.empty())
            std::ranges::copy_if(m_EndedStates, std::back_inserter(m_Candidates), drives);
        // Most bindings are driven by the same states as the one before.
        if (m_Candidates == m_Drivers) return;
        m_Drivers.swap(m_Candidates);
        m_Shares.clear();
        for (const AnimationState* state : m_Drivers)
            m_Shares.push_back({state->GetLayer(), state->GetWeight()});
        ComputeBlendWeights(m_Shares);
    }

    template <class T>
    T Blend(size_t index) const {
        T sum{};
        for (size_t i = 0; i < m_Drivers.size(); ++i) {
            const AnimationState& state = *m_Drivers[i];
            AddShare(sum, state.GetCurve<T>(index)->Evaluate(state.GetWrappedTime()), m_Shares[i].weight);
        }
        return sum;
    }

    template <class T>
    bool SampleTransform(AnimationBinding& binding, size_t index) const {
        T& target = *static_cast<T*>(binding.target);
        T& withoutMotion = std::get<T>(binding.motion.valueWithout);
        T& withMotion = std::get<T>(binding.motion.valueWith);
        if (!m_Drivers.empty()) {
            WriteAnimatedValue(binding, Blend<T>(index));
            withoutMotion = target;
        } else {
            AdoptChanges(withoutMotion, withMotion, target);
        }

        T value = withoutMotion;
        bool isMoved = false;
        for (const AnimationState* state : m_AdditiveStates) {
            if (!state->DrivesBinding(index)) continue;
            const AnimationCurve<T>& curve = *state->GetCurve<T>(index);
            value = AddMotion(value, curve.GetKey(0).value, curve.Evaluate(state->GetWrappedTime()),
                              std::min(state->GetWeight(), 1.0f));
            isMoved = true;
        }
        if (isMoved) WriteAnimatedValue(binding, value);
        withMotion = target;
        return isMoved || !m_Drivers.empty();
    }

    std::vector<const AnimationState*> m_BlendedStates;
    std::vector<const AnimationState*> m_EndedStates;  // drive only what no other state does
    std::vector<const AnimationState*> m_AdditiveStates;

    // For the current binding.
    std::vector<const AnimationState*> m_Drivers;
    std::vector<LayerWeight> m_Shares;
    std::vector<const AnimationState*> m_Candidates;
};

}  // namespace

static bool IsSampledBefore(const AnimationState* a, const AnimationState* b) {
    if (a->GetLayer() != b->GetLayer()) return a->GetLayer() > b->GetLayer();
    return a->GetName() > b->GetName();
}

WrittenObjects Animation::SamplePose() {
    // A part that is taken out of the hierarchy is let go, and found again when it is back.
    const Transform* root = FindSibling<Transform>(*this);
    m_AreBindingsStale |= root && root->GetHierarchyVersion() != m_HierarchyVersion;
    for (AnimationState* state : m_States) m_AreBindingsStale |= state->TakeBindingsChanged();
    if (m_AreBindingsStale) RebuildBindings();

    std::vector<AnimationState*> sampled;
    std::copy_if(m_States.begin(), m_States.end(), std::back_inserter(sampled),
                 [](const AnimationState* state) { return state->ShouldSample(); });
    std::sort(sampled.begin(), sampled.end(), IsSampledBefore);

    WrittenObjects written;
    PoseSampler sampler(sampled);
    for (size_t i = 0; i < m_Bindings.size(); ++i) {
        AnimationBinding& binding = m_Bindings[i];
        if (sampler.Sample(binding, i) && binding.IsField()) written.Add(*binding.object);
    }

    TransformChange changes = m_TransformChanges;
    // The first pose is where the motion starts: what stands there is not hit.
    if (m_AnimatePhysics && std::exchange(m_HasMoved, true)) changes |= kAnimatedInFixedStep;
    for (Transform* transform : m_BoundTransforms) transform->NotifyChanged(changes);
    return written;
}

void Animation::Sample() {
    SamplePose().ApplyValues();
}

// A post reaches one receiver only, so post again for the next animation bound to the component.
void Animation::HandleDestroyedComponent(Object* component, Object& animation) {
    static_cast<Animation&>(animation).ClearBindings();
    PostNotification(*component, kOnDestroyedComponent);
}

void Animation::ClearBindings() {
    if (m_Bindings.empty()) return;
    // After shutdown nothing has told which of the objects are gone.
    if (NotificationManager* notifications = GetNotificationManager()) {
        notifications->RemoveNotification(kOnDestroyedComponent, *this);
        for (const AnimationBinding& binding : m_Bindings)
            if (binding.motion.valueWith != binding.motion.valueWithout)
                m_UnboundMotions[{binding.object->GetInstanceID(), binding.kind}] = binding.motion;
    }
    m_Bindings.clear();
    m_BoundTransforms.clear();
    m_AreBindingsStale = true;
}

void Animation::RebuildBindings() {
    ClearBindings();
    m_AreBindingsStale = false;
    Transform* root = FindSibling<Transform>(*this);
    if (!root) return;
    m_HierarchyVersion = root->GetHierarchyVersion();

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
            const auto motion = m_UnboundMotions.extract({binding->object->GetInstanceID(), binding->kind});
            if (motion) m_Bindings.back().motion = motion.mapped();
            ++entry;
        } else {
            entry = indices.erase(entry);
        }
    }
    // The others may come back.
    std::erase_if(m_UnboundMotions,
                  [](const auto& motion) { return !InstanceIDToObject(motion.first.first); });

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

static bool HasAncestorAmong(const Transform& transform, const std::set<Component*>& objects) {
    for (Transform* level = transform.GetParent(); level; level = level->GetParent())
        if (objects.contains(level)) return true;
    return false;
}

void Animation::WatchBoundObjects() {
    std::set<Component*> objects, transforms;
    m_TransformChanges = {};
    for (const AnimationBinding& binding : m_Bindings) {
        if (objects.insert(binding.object).second)
            GetNotificationManager()->AddNotification(kOnDestroyedComponent, &HandleDestroyedComponent, *this,
                                                      binding.object);
        if (binding.IsTransformChannel()) transforms.insert(binding.object);
        if (binding.kind == BindingKind::kRotation) m_TransformChanges |= kRotationChanged;
        if (binding.kind == BindingKind::kPosition) m_TransformChanges |= kPositionChanged;
        if (binding.kind == BindingKind::kScale) m_TransformChanges |= kScaleChanged;
    }
    // A transform notifies its descendants, so only the topmost ones are listed.
    for (const AnimationBinding& binding : m_Bindings) {
        Transform* transform =
            binding.IsTransformChannel() ? static_cast<Transform*>(binding.object) : nullptr;
        const bool isListed = std::find(m_BoundTransforms.begin(), m_BoundTransforms.end(), transform) !=
                              m_BoundTransforms.end();
        if (transform && !isListed && !HasAncestorAmong(*transform, transforms))
            m_BoundTransforms.push_back(transform);
    }
}
