#include "PlatformDependent/iPhonePlayer/TouchInput.h"

#include <algorithm>
#include <array>
#include <vector>

#include "PlatformDependent/iPhonePlayer/MouseEmulation.h"
#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/Utilities/Report.h"

using Platform::TouchPhase;

namespace {

constexpr uint32_t kNoTouch = 0;
constexpr size_t kMaxTouches = 16;

struct TouchSlot {
    TouchRecord record;
    uint32_t touch = kNoTouch;  // Platform::Touch::id
    uint32_t frame = 0;         // of the last update
    double timestamp = 0;       // of the last event, in seconds; a float loses milliseconds within hours
    bool isTap = false;         // Platform::Touch::isTap
    bool cameAlone = false;     // while no other finger was down
    // If a touch begins and ends in one frame, its end is kept here for the next frame.
    TouchPhase pendingPhase = TouchPhase::kBegan;

    static bool IsEnd(TouchPhase phase) {
        return phase == TouchPhase::kEnded || phase == TouchPhase::kCanceled;
    }
    bool IsLive() const { return touch != kNoTouch && !IsEnd(record.phase); }
    bool IsDown() const { return IsLive() && !IsEnd(pendingPhase); }

    void StartFrame(TouchPhase phase) {
        record.tapCount = 0;
        record.deltaPosition = {};
        record.deltaTime = 0;
        record.phase = phase;
        pendingPhase = TouchPhase::kBegan;
    }
};

std::array<TouchSlot, kMaxTouches> s_Slots;
uint32_t s_Frame = 1;

std::vector<AccelerationEvent> s_AccelerationEvents;
Vector3f s_Acceleration;
uint32_t s_LastSampleFrame = 0;
double s_LastSampleTime = 0;

// Converts from the portrait screen to the current orientation, with the origin at the bottom left.
Vector2f ToScreen(const Platform::Point& point) {
    const ScreenManager& screen = ScreenManager::Get();
    const float width = static_cast<float>(screen.GetWidth());
    const float height = static_cast<float>(screen.GetHeight());
    switch (screen.GetOrientation()) {
        case Platform::kPortrait:
            return {point.x, height - point.y};
        case Platform::kPortraitUpsideDown:
            return {width - point.x, point.y};
        case Platform::kLandscapeLeft:
            return {point.y, point.x};
        default:
            return {width - point.y, height - point.x};
    }
}

// Returns null when all slots are taken.
TouchSlot* FindSlot(const Platform::Touch& touch) {
    for (TouchSlot& slot : s_Slots) {
        const bool hasEnded = (slot.frame >= s_Frame && TouchSlot::IsEnd(slot.record.phase)) ||
                              TouchSlot::IsEnd(slot.pendingPhase);
        if (slot.touch == touch.id && !hasEnded) return &slot;
    }
    for (TouchSlot& slot : s_Slots) {
        if (slot.touch != kNoTouch) continue;
        slot.touch = touch.id;
        return &slot;
    }
    return nullptr;
}

void UpdatePhase(TouchSlot& slot, const Platform::Touch& touch) {
    const TouchPhase phase = touch.phase;
    if (phase == TouchPhase::kBegan) {
        slot.cameAlone = std::ranges::none_of(
            s_Slots, [&](const TouchSlot& other) { return &other != &slot && other.IsDown(); });
        slot.timestamp = touch.timestamp;
        slot.StartFrame(phase);
    } else if (slot.frame < s_Frame) {
        slot.StartFrame(phase);
    } else if (TouchSlot::IsEnd(phase)) {
        // Scripts see a tap within one frame begin before it ends.
        (slot.record.phase == TouchPhase::kBegan ? slot.pendingPhase : slot.record.phase) = phase;
    } else if (phase == TouchPhase::kMoved && slot.record.phase == TouchPhase::kStationary) {
        slot.record.phase = TouchPhase::kMoved;
    }
}

void UpdateSlot(TouchSlot& slot, const Platform::Touch& touch) {
    UpdatePhase(slot, touch);
    TouchRecord& record = slot.record;
    record.position = ToScreen(touch.location);
    const Vector2f previous = ToScreen(touch.previousLocation);
    record.deltaPosition.x += record.position.x - previous.x;
    record.deltaPosition.y += record.position.y - previous.y;
    record.tapCount = touch.tapCount;
    record.deltaTime += static_cast<float>(std::max(0.0, touch.timestamp - slot.timestamp));
    slot.timestamp = touch.timestamp;
    slot.isTap = touch.isTap;
    slot.frame = s_Frame;
}

// Cancels touches that the system has dropped without reporting their end.
void CancelStaleTouches(std::span<const Platform::Touch> all) {
    for (TouchSlot& slot : s_Slots) {
        if (!slot.IsDown()) continue;
        const auto isThisTouch = [&slot](const Platform::Touch& touch) { return touch.id == slot.touch; };
        if (std::any_of(all.begin(), all.end(), isThisTouch)) continue;
        slot.record.phase = TouchPhase::kCanceled;
        ReportError("Stale touch detected!");
    }
}

void ResetState() {
    for (size_t i = 0; i < s_Slots.size(); ++i) {
        s_Slots[i] = {};
        s_Slots[i].record.fingerId = static_cast<int32_t>(i);
    }
    s_AccelerationEvents.clear();
    s_Acceleration = {};
}

bool IsReported(const TouchSlot& slot) {
    return slot.touch != kNoTouch && slot.frame + 1 == s_Frame;
}

}  // namespace

void UpdateTouches(std::span<const Platform::Touch> changed, std::span<const Platform::Touch> all) {
    for (TouchSlot& slot : s_Slots)
        if (slot.frame < s_Frame && TouchSlot::IsEnd(slot.record.phase)) slot.touch = kNoTouch;
    for (const Platform::Touch& touch : changed)
        if (TouchSlot* slot = FindSlot(touch)) UpdateSlot(*slot, touch);
    CancelStaleTouches(all);
}

void iPhoneInputFrameStep() {
    std::vector<TouchRecord> live;
    for (TouchSlot& slot : s_Slots) {
        if (slot.frame < s_Frame && slot.IsLive()) {
            slot.record.phase =
                TouchSlot::IsEnd(slot.pendingPhase) ? slot.pendingPhase : TouchPhase::kStationary;
            slot.pendingPhase = TouchPhase::kBegan;
            slot.record.deltaPosition = {};
            slot.frame = s_Frame;
        }
        if (slot.IsLive()) live.push_back(slot.record);
    }
    ++s_Frame;
    EmulateMouse(live);
}

void AddAccelerationSample(float x, float y, float z, double timestamp) {
    // The previous frame's samples stay readable until a new one arrives.
    if (s_LastSampleFrame != s_Frame) s_AccelerationEvents.clear();
    const float deltaTime = s_LastSampleTime > 0 ? static_cast<float>(timestamp - s_LastSampleTime) : 0;
    s_Acceleration = {x, y, z};
    s_AccelerationEvents.push_back({s_Acceleration, deltaTime});
    s_LastSampleTime = timestamp;
    s_LastSampleFrame = s_Frame;
}

void ResetTouchesAndAcceleration() {
    s_Frame = 1;
    ResetState();
}

void ShutdownTouchesAndAcceleration() {
    ResetState();
}

int32_t GetTouchCount() {
    return static_cast<int32_t>(std::count_if(s_Slots.begin(), s_Slots.end(), IsReported));
}

bool GetTouch(int32_t index, TouchRecord& record) {
    for (const TouchSlot& slot : s_Slots) {
        if (!IsReported(slot) || index-- != 0) continue;
        record = slot.record;
        return true;
    }
    return false;
}

bool IsTouchCanceled(int32_t fingerId) {
    const TouchSlot& slot = s_Slots.at(static_cast<size_t>(fingerId));
    return slot.record.phase == TouchPhase::kCanceled || slot.pendingPhase == TouchPhase::kCanceled;
}
bool WasTap(int32_t fingerId) {
    const TouchSlot& slot = s_Slots.at(static_cast<size_t>(fingerId));
    return slot.record.phase == TouchPhase::kEnded && slot.isTap;
}
bool CameAlone(int32_t fingerId) {
    return s_Slots.at(static_cast<size_t>(fingerId)).cameAlone;
}

int32_t GetAccelerationEventCount() {
    return static_cast<int32_t>(s_AccelerationEvents.size());
}
const AccelerationEvent& GetAccelerationEvent(int32_t index) {
    return s_AccelerationEvents.at(static_cast<size_t>(index));
}
const Vector3f& GetAcceleration() {
    return s_Acceleration;
}

bool IsMultiTouchEnabled() {
    return Platform::MainTouchScreen().IsMultipleTouchEnabled();
}
void SetMultiTouchEnabled(bool enabled) {
    Platform::MainTouchScreen().SetMultipleTouchEnabled(enabled);
}
