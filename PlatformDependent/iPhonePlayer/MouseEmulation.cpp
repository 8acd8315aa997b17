#include "PlatformDependent/iPhonePlayer/MouseEmulation.h"

#include <array>
#include <utility>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/Input/InputManager.h"

constexpr size_t kEmulatedButtons = 3;
constexpr int32_t kGUIButtons = 2;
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

static void UpdatePosition(std::span<const Vector2f> fingers) {
    static Vector2f previousMean;
    if (fingers.empty()) return;
    Vector2f mean;
    for (const Vector2f& finger : fingers) {
        mean.x += finger.x / static_cast<float>(fingers.size());
        mean.y += finger.y / static_cast<float>(fingers.size());
    }
    GetInputManager().SetMousePosition(mean);
    GetInputManager().SetMouseDelta({mean.x - previousMean.x, mean.y - previousMean.y});
    previousMean = mean;
}

// GUI coordinates start at the top of the screen.
static Event MakeMouseEvent(GUIEventType type, int32_t button) {
    const Vector2f& mouse = GetInputManager().GetMousePosition();
    Event event;
    event.type = type;
    event.mousePosition = {mouse.x, static_cast<float>(ScreenManager::Get().GetHeight()) - mouse.y};
    event.mouseRay.direction = event.secondRay.direction = {0, 0, 1};
    event.button = button;
    event.pressure = 1;
    event.clickCount = 1;
    return event;
}

static void QueueMouseEvents(bool haveFingersChanged) {
    const InputManager& input = GetInputManager();
    const auto& delta = input.GetMouseDelta();
    if (delta[0] * delta[0] + delta[1] * delta[1] + delta[2] * delta[2] > kMinSquaredMove) {
        const bool isDragging = input.GetMouseButton(0) || input.GetMouseButton(1);
        Event event = MakeMouseEvent(isDragging ? kMouseDrag : kMouseMove, input.GetMouseButton(1) ? 1 : 0);
        // When a finger comes down elsewhere, the mouse jumps there, but nothing has been dragged.
        if (!haveFingersChanged) event.delta = {delta[0], -delta[1]};
        GetGUIState().QueueEvent(event);
    }
    static std::array<bool, kGUIButtons> wasDown = {};
    for (int32_t button = 0; button < kGUIButtons; ++button) {
        const bool isDown = input.GetMouseButton(button);
        bool& remembered = wasDown[static_cast<size_t>(button)];
        if (isDown != remembered)
            GetGUIState().QueueEvent(MakeMouseEvent(isDown ? kMouseDown : kMouseUp, button));
        remembered = isDown;
    }
}

void EmulateMouse(std::span<const Vector2f> fingers) {
    const bool haveFingersChanged = UpdateButtons(fingers.size());
    UpdatePosition(fingers);
    QueueMouseEvents(haveFingersChanged);
}
