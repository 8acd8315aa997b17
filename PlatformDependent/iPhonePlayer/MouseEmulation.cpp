#include "PlatformDependent/iPhonePlayer/MouseEmulation.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/Input/InputManager.h"

constexpr size_t kEmulatedButtons = 3;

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

// In the GUI each finger is a mouse of its own: it holds a button from where it comes down to where it is
// lifted.
static std::array<std::optional<TouchRecord>, kEmulatedButtons> s_GUIButtons;

// GUI coordinates start at the top of the screen.
static void QueueGUIEvent(GUIEventType type, size_t button, const Vector2f& delta = {}) {
    const Vector2f& position = s_GUIButtons[button]->position;
    Event event;
    event.type = type;
    event.mousePosition = {position.x, static_cast<float>(ScreenManager::Get().GetHeight()) - position.y};
    event.delta = {delta.x, -delta.y};
    event.mouseRay.direction = event.secondRay.direction = {0, 0, 1};
    event.button = static_cast<int32_t>(button);
    event.pressure = 1;
    event.clickCount = 1;
    GetGUIState().QueueEvent(event);
}

static void ReleaseGUIButtons(std::span<const TouchRecord> fingers) {
    for (size_t button = 0; button < kEmulatedButtons; ++button) {
        std::optional<TouchRecord>& holder = s_GUIButtons[button];
        if (!holder) continue;
        const auto finger = std::ranges::find(fingers, holder->fingerId, &TouchRecord::fingerId);
        if (finger != fingers.end()) {
            holder = *finger;
        } else {
            QueueGUIEvent(kMouseUp, button);
            holder.reset();
        }
    }
}

static void DragInGUI(bool haveFingersChanged) {
    for (size_t button = 0; button < kEmulatedButtons; ++button) {
        const std::optional<TouchRecord>& holder = s_GUIButtons[button];
        if (!holder) continue;
        if (holder->deltaPosition != Vector2f()) {
            QueueGUIEvent(kMouseDrag, button, holder->deltaPosition);
        } else if (haveFingersChanged) {
            // If the first finger was lifted, repaints have the mouse here now.
            QueueGUIEvent(kMouseMove, button);
        }
    }
}

static void PressGUIButtons(std::span<const TouchRecord> fingers) {
    for (const TouchRecord& finger : fingers) {
        const auto free = std::ranges::find(s_GUIButtons, false, &std::optional<TouchRecord>::has_value);
        if (finger.phase != Platform::TouchPhase::kBegan || free == s_GUIButtons.end()) continue;
        *free = finger;
        QueueGUIEvent(kMouseDown, static_cast<size_t>(free - s_GUIButtons.begin()));
    }
}

void EmulateMouse(std::span<const TouchRecord> fingers) {
    const bool areAllNew = !fingers.empty() && std::ranges::all_of(fingers, [](const TouchRecord& finger) {
        return finger.phase == Platform::TouchPhase::kBegan;
    });
    // The previous ones may have been lifted in the same frame.
    if (areAllNew) EmulateMouse({});

    ReleaseGUIButtons(fingers);
    const bool haveFingersChanged = UpdateButtons(fingers.size());
    UpdatePosition(fingers);
    DragInGUI(haveFingersChanged);
    PressGUIButtons(fingers);
}
