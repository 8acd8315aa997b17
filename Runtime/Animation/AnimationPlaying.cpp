#include <algorithm>
#include <deque>

#include "Runtime/Animation/Animation.h"
#include "Runtime/Animation/AnimationBinding.h"
#include "Runtime/Animation/AnimationState.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

// Animation: starting, stopping and advancing states.

AnimationState* Animation::GetStateOrReport(const std::string& name) {
    AnimationState* state = GetState(name);
    if (!state) {
        ReportError(
            FormatString(
                "The animation state %s could not be played because it couldn't be found!\n"
                "Please attach the an animation clip with name %s or call this function only for existing animations.",
                name.c_str(), name.c_str()),
            this);
    }
    return state;
}

bool Animation::IsPlaying() const {
    return std::any_of(m_States.begin(), m_States.end(),
                       [](const AnimationState* state) { return state->IsEnabled(); });
}

bool Animation::IsPlaying(const std::string& name) {
    const AnimationState* state = GetState(name);
    return state && state->IsEnabled();
}

bool Animation::IsLayerPlaying(int32_t layer) const {
    return std::any_of(m_States.begin(), m_States.end(), [layer](const AnimationState* state) {
        return state->IsEnabled() && state->GetLayer() == layer;
    });
}

void Animation::Play(const std::string& name, PlayMode playMode) {
    if (AnimationState* state = GetStateOrReport(name)) Play(*state, playMode);
}

void Animation::Play(AnimationState& state, PlayMode playMode) {
    if (playMode == kQueueBehindOthers) {
        CrossFadeQueued(state, 0, kCompleteOthers, kStopSameLayer);
    } else {
        CrossFade(state, 0, playMode);
    }
}

bool Animation::PlayDefaultAnimation(PlayMode playMode) {
    const AnimationClip* clip = m_Animation;
    if (!clip) return false;
    AnimationState* state = FindStateWithClip(*clip);
    if (!state) {
        ReportWarning("Default clip could not be found in attached animations list.", this);
        return false;
    }
    Play(*state, playMode);
    return true;
}

void Animation::CrossFade(const std::string& name, float fadeLength, PlayMode playMode) {
    if (AnimationState* state = GetStateOrReport(name)) CrossFade(*state, fadeLength, playMode);
}

void Animation::CrossFade(AnimationState& played, float fadeLength, PlayMode playMode) {
    const bool isFaded = fadeLength > kShortestFade;
    for (AnimationState* state : m_States) {
        const bool isConcerned = (playMode & kStopAll) || state->GetLayer() == played.GetLayer();
        if (!isConcerned || state == &played) continue;
        if (isFaded) {
            // A state that is off would keep the fade, and stop soon after a script has enabled it.
            if (state->IsEnabled()) state->SetWeightTarget(0, fadeLength, true);
        } else {
            state->Stop();
            state->SetWeight(0);
        }
    }
    played.SetEnabled(true);
    if (isFaded) {
        played.SetWeightTarget(1, fadeLength, false);
    } else {
        played.SetWeightImmediate(1);
    }
    played.SetFadeOutLength(fadeLength);
}

void Animation::Blend(const std::string& name, float targetWeight, float fadeLength) {
    AnimationState* state = GetStateOrReport(name);
    if (!state) return;
    state->SetEnabled(true);
    state->SetWeightTarget(targetWeight, fadeLength, false);
    state->SetFadeOutLength(fadeLength);
}

AnimationState* Animation::CrossFadeQueued(const std::string& name, float fadeLength, QueueMode queueMode,
                                           PlayMode playMode) {
    AnimationState* state = GetStateOrReport(name);
    return state ? &CrossFadeQueued(*state, fadeLength, queueMode, playMode) : nullptr;
}

AnimationState& Animation::CrossFadeQueued(const AnimationState& state, float fadeLength, QueueMode queueMode,
                                           PlayMode playMode) {
    AnimationState& copy =
        AddState(state.GetName() + " - Queued Clone", state.GetClip(), state.GetWrapMode());
    copy.BecomeQueuedCopyOf(state);
    if (queueMode == kCompleteOthers) {
        m_Queue.push_back({playMode, fadeLength, &copy});
    } else {
        CrossFade(copy, fadeLength, playMode);
    }
    return copy;
}

void Animation::Stop() {
    for (AnimationState* state : m_States) state->Stop();
}

void Animation::StopByName(const std::string& name) {
    if (AnimationState* state = FindState(name)) state->Stop();
}

void Animation::Rewind() {
    for (AnimationState* state : m_States) state->JumpTo(0);
}

void Animation::RewindByName(const std::string& name) {
    if (AnimationState* state = FindState(name)) state->JumpTo(0);
}

// Gives all enabled states of the layer the weighted mean of their normalised times and speeds.
void Animation::SyncLayerTime(int32_t layer) {
    std::vector<AnimationState*> synced;
    std::copy_if(m_States.begin(), m_States.end(), std::back_inserter(synced),
                 [layer](const AnimationState* state) {
                     return state->IsEnabled() && state->GetLayer() == layer && state->GetLength() > 0;
                 });
    double totalWeight = 0, speed = 0, time = 0;
    for (const AnimationState* state : synced) {
        const double weight = std::max(state->GetWeight(), 0.0f);
        totalWeight += weight;
        speed += weight * state->GetNormalizedSpeed();
        time += weight * state->GetNormalizedTime();
    }
    if (!(totalWeight > kNegligibleWeight)) return;
    for (AnimationState* state : synced)
        state->Synchronize(time / totalWeight * state->GetLength(),
                           static_cast<float>(speed / totalWeight * state->GetLength()));
}

// A queued state starts when the states that it would stop have finished.
bool Animation::StartQueuedAnimations() {
    bool hasStarted = false;
    for (size_t i = 0; i < m_Queue.size();) {
        const QueuedAnimation queued = m_Queue[i];
        if (queued.playMode == kStopAll ? IsPlaying() : IsLayerPlaying(queued.state->GetLayer())) {
            ++i;
            continue;
        }
        m_Queue.erase(m_Queue.begin() + static_cast<ptrdiff_t>(i));
        CrossFade(*queued.state, queued.fadeLength, queued.playMode);
        hasStarted = true;
    }
    return hasStarted;
}

namespace {

// A copy of an animation's state list that stays valid while event receivers add and release states.
class RetainedStates {
 public:
    explicit RetainedStates(const std::vector<AnimationState*>& states) : m_States(states) {
        for (AnimationState* state : m_States) state->AddScriptReference();
    }
    ~RetainedStates() {
        for (AnimationState* state : m_States) state->ReleaseScriptReference();
    }
    RetainedStates(const RetainedStates&) = delete;

    auto begin() const { return m_States.begin(); }
    auto end() const { return m_States.end(); }

 private:
    std::vector<AnimationState*> m_States;
};

}  // namespace

void Animation::Follow(const std::vector<PlaybackReport>& reports) {
    const RetainedStates states(m_States);
    // Those that this player has queued himself would blend with what the other one plays.
    for (AnimationState* state : states)
        if (state->IsQueuedCopy() && state->IsEnabled()) state->Stop();
    for (const PlaybackReport& report : reports)
        if (report.state->IsOwned()) report.state->Follow(report, *this);
}

void Animation::UpdateAnimation(double time) {
    for (const int32_t layer : m_SyncedLayers) SyncLayerTime(layer);

    std::vector<AnimationState*> stopped;
    // States that event receivers add wait for the next update. Otherwise a clip that starts a copy of itself
    // from an event at time 0 would never let the frame end.
    const RetainedStates states(m_States);
    for (AnimationState* state : states) {
        if (!state->IsOwned()) continue;
        const bool wasSampled = state->ShouldSample();
        if (state->IsEnabled() && state->UpdateTime(time, *this) && wasSampled) stopped.push_back(state);
    }

    const bool hasStarted = StartQueuedAnimations();

    WrittenObjects written;
    {
        // What no other state moves on stays in the final pose of those that have ended.
        std::deque<AnimationState::LastSample> lastSamples;
        for (AnimationState* state : stopped)
            if (state->IsOwned() && !state->IsEnabled()) lastSamples.emplace_back(*state);
        if (hasStarted || std::ranges::any_of(m_States, &AnimationState::ShouldSample))
            written = SamplePose();
    }
    for (size_t i = m_States.size(); i-- > 0;) {
        AnimationState& copy = *m_States[i];
        if (!copy.ShouldBeRemoved()) continue;
        for (AnimationState* state : m_States)
            if (state->GetClip() == copy.GetClip()) state->TakeOverReport(copy);
        RemoveState(copy);
    }
    written.ApplyValues();
}
