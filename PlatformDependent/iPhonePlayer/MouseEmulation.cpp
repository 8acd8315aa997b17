#include "PlatformDependent/iPhonePlayer/MouseEmulation.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/Input/InputManager.h"

constexpr size_t kEmulatedButtons = 3;
constexpr float kMinSquaredMove = 1e-6f;  // square pixels

// Returns whether fingers have come or gone.
static bool UpdateButtons(size_t fingerCount) {
    static size_t previousCount = 0;
    for (size_t button = 0; button < kEmulatedButtons; ++button) {
        if (button < fingerCount || button < previousCount)
            GetInputManager().SetKeyState(kMouseButton0 + static_cast<int>(button), button < fingerCount);
    }
    return std::exchange(previousCount, fingerCount) != fingerCount;
}

static void UpdatePosition(std::span<const TouchRecord> fingers) {
    static Vector2f previousMean;
    if (fingers.empty()) return;
    Vector2f mean;
    for (const TouchRecord& finger : fingers) {
        mean.x += finger.position.x / static_cast<float>(fingers.size());
        mean.y += finger.position.y / static_cast<float>(fingers.size());
    }
    GetInputManager().SetMousePosition(mean);
    GetInputManager().SetMouseDelta({mean.x - previousMean.x, mean.y - previousMean.y});
    previousMean = mean;
}

// GUI coordinates start at the top of the screen.
static Event MakeMouseEvent(GUIEventType type, int32_t button, const Vector2f& mouse) {
    Event event;
    event.type = type;
    event.mousePosition = {mouse.x, static_cast<float>(ScreenManager::Get().GetHeight()) - mouse.y};
    event.mouseRay.direction = event.secondRay.direction = {0, 0, 1};
    event.button = button;
    event.pressure = 1;
    event.clickCount = 1;
    return event;
}

// In the GUI, button 0 belongs to the first finger on the screen. What it has pressed ends where it is
// lifted, while the mouse goes on with the other fingers.
static std::optional<TouchRecord> s_FirstFinger;

static void QueueMove(bool haveFingersChanged) {
    const InputManager& input = GetInputManager();
    const auto& delta = input.GetMouseDelta();
    if (delta[0] * delta[0] + delta[1] * delta[1] + delta[2] * delta[2] <= kMinSquaredMove) return;
    const bool isDragging = s_FirstFinger || input.GetMouseButton(1);
    Event event = MakeMouseEvent(isDragging ? kMouseDrag : kMouseMove, input.GetMouseButton(1) ? 1 : 0,
                                 input.GetMousePosition());
    // When a finger comes down elsewhere, the mouse jumps there, but nothing has been dragged.
    if (!haveFingersChanged) event.delta = {delta[0], -delta[1]};
    GetGUIState().QueueEvent(event);
}

static void FollowFirstFinger(std::span<const TouchRecord> fingers) {
    if (!s_FirstFinger) return;
    const auto finger = std::ranges::find(fingers, s_FirstFinger->fingerId, &TouchRecord::fingerId);
    if (finger != fingers.end()) {
        s_FirstFinger = *finger;
    } else {
        // While the mouse was between the fingers, what this one drags did not move.
        if (GetInputManager().GetMouseButton(1))
            GetGUIState().QueueEvent(MakeMouseEvent(kMouseDrag, 0, s_FirstFinger->position));
        Event release = MakeMouseEvent(kMouseUp, 0, s_FirstFinger->position);
        if (IsTouchCanceled(s_FirstFinger->fingerId)) release.clickCount = 0;
        GetGUIState().QueueEvent(release);
        s_FirstFinger.reset();
    }
}

static void QueueSecondButton() {
    static bool wasDown = false;
    const InputManager& input = GetInputManager();
    const bool isDown = input.GetMouseButton(1);
    if (std::exchange(wasDown, isDown) != isDown)
        GetGUIState().QueueEvent(MakeMouseEvent(isDown ? kMouseDown : kMouseUp, 1, input.GetMousePosition()));
}

void EmulateMouse(std::span<const TouchRecord> fingers) {
    const bool areAllNew = !fingers.empty() && std::ranges::all_of(fingers, [](const TouchRecord& finger) {
        return finger.phase == Platform::TouchPhase::kBegan;
    });
    // The previous ones may have been lifted in the same frame.
    if (areAllNew) {
        EmulateMouse({});
        s_FirstFinger = fingers.front();
    }

    FollowFirstFinger(fingers);
    const bool haveFingersChanged = UpdateButtons(fingers.size());
    UpdatePosition(fingers);
    QueueMove(haveFingersChanged);
    if (areAllNew)
        GetGUIState().QueueEvent(MakeMouseEvent(kMouseDown, 0, GetInputManager().GetMousePosition()));
    QueueSecondButton();
}
