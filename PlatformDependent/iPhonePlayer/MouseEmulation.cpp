#include "PlatformDependent/iPhonePlayer/MouseEmulation.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "PlatformDependent/iPhonePlayer/ScreenManager.h"
#include "Runtime/GUI/GUIState.h"
#include "Runtime/Input/InputManager.h"

constexpr size_t kEmulatedButtons = 3;
constexpr float kMinSquaredMove = 1e-6f;  // square pixels

namespace {

struct MouseState {
    // Those on the screen, in the order in which they came down.
    std::vector<TouchRecord> fingers;
    // In the GUI, button 0 belongs to the first finger, if no other was there when it came down.
    bool isFirstFingerPressing = false;
    bool isSecondButtonDown = false;
};

MouseState s_Mouse;

}  // namespace

static void UpdateButtons(size_t previousCount, size_t fingerCount) {
    for (size_t button = 0; button < kEmulatedButtons; ++button) {
        if (button < fingerCount || button < previousCount)
            GetInputManager().SetKeyState(kMouseButton0 + static_cast<int>(button), button < fingerCount);
    }
}

static Vector2f GetMean(std::span<const TouchRecord> fingers, Vector2f TouchRecord::*field) {
    Vector2f mean;
    for (const TouchRecord& finger : fingers) mean += finger.*field / static_cast<float>(fingers.size());
    return mean;
}

static void UpdatePosition(std::span<const TouchRecord> fingers) {
    if (fingers.empty()) return;
    InputManager& input = GetInputManager();
    const Vector2f mean = GetMean(fingers, &TouchRecord::position);
    input.SetMouseDelta(mean - input.GetMousePosition());
    input.SetMousePosition(mean);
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

static void QueueMove(bool haveFingersChanged) {
    const InputManager& input = GetInputManager();
    const auto& delta = input.GetMouseDelta();
    if (delta[0] * delta[0] + delta[1] * delta[1] + delta[2] * delta[2] <= kMinSquaredMove) return;
    const bool isDragging = s_Mouse.isFirstFingerPressing || input.GetMouseButton(1);
    Event event = MakeMouseEvent(isDragging ? kMouseDrag : kMouseMove, input.GetMouseButton(1) ? 1 : 0,
                                 input.GetMousePosition());
    // When a finger comes down elsewhere, the mouse jumps there, but nothing has been dragged.
    if (!haveFingersChanged) event.delta = {delta[0], -delta[1]};
    GetGUIState().QueueEvent(event);
}

// Fingers press what they came down on, even if they have moved on within the frame.
static void QueuePress(std::span<const TouchRecord> fingers) {
    GUIState& gui = GetGUIState();
    const Vector2f& mouse = GetInputManager().GetMousePosition();
    const Vector2f move = GetMean(fingers, &TouchRecord::deltaPosition);
    gui.QueueEvent(MakeMouseEvent(kMouseDown, 0, mouse - move));
    if (move == Vector2f()) return;
    Event drag = MakeMouseEvent(kMouseDrag, 0, mouse);
    drag.delta = {move.x, -move.y};
    gui.QueueEvent(drag);
}

// What the first finger has pressed ends where it is lifted, while the mouse goes on with the other fingers.
static void QueueLift(const TouchRecord& firstFinger) {
    GUIState& gui = GetGUIState();
    if (std::exchange(s_Mouse.isFirstFingerPressing, false)) {
        // While the mouse was between the fingers, what this one drags did not move.
        if (GetInputManager().GetMouseButton(1))
            gui.QueueEvent(MakeMouseEvent(kMouseDrag, 0, firstFinger.position));
    } else if (WasTap(firstFinger.fingerId)) {
        // The taps of two quick thumbs overlap. Until now this one might have begun to drag something.
        gui.QueueEvent(MakeMouseEvent(kMouseDown, 0, firstFinger.position));
    } else {
        return;
    }
    Event release = MakeMouseEvent(kMouseUp, 0, firstFinger.position);
    if (IsTouchCanceled(firstFinger.fingerId)) release.clickCount = 0;
    gui.QueueEvent(release);
}

static void FollowFingers(std::span<const TouchRecord> fingers) {
    std::vector<TouchRecord>& known = s_Mouse.fingers;
    const auto isLifted = [fingers](const TouchRecord& finger) {
        return std::ranges::find(fingers, finger.fingerId, &TouchRecord::fingerId) == fingers.end();
    };
    if (!known.empty() && isLifted(known.front())) QueueLift(known.front());
    std::erase_if(known, isLifted);
    for (const TouchRecord& finger : fingers) {
        const auto place = std::ranges::find(known, finger.fingerId, &TouchRecord::fingerId);
        if (place == known.end()) {
            known.push_back(finger);
        } else {
            *place = finger;
        }
    }
}

static void QueueSecondButton() {
    const InputManager& input = GetInputManager();
    const bool isDown = input.GetMouseButton(1);
    if (std::exchange(s_Mouse.isSecondButtonDown, isDown) != isDown)
        GetGUIState().QueueEvent(MakeMouseEvent(isDown ? kMouseDown : kMouseUp, 1, input.GetMousePosition()));
}

void EmulateMouse(std::span<const TouchRecord> fingers) {
    const bool areAllNew = !fingers.empty() && std::ranges::all_of(fingers, [](const TouchRecord& finger) {
        return finger.phase == Platform::TouchPhase::kBegan;
    });
    // A slow frame may hold touches that came one after the other.
    if (areAllNew && fingers.size() > 1 && CameAlone(fingers[1].fingerId)) {
        EmulateMouse(fingers.first(1));
        EmulateMouse(fingers.subspan(1));
        return;
    }
    // The previous ones may have been lifted in the same frame.
    if (areAllNew) {
        EmulateMouse({});
        s_Mouse.isFirstFingerPressing = true;
    }

    const size_t previousCount = s_Mouse.fingers.size();
    FollowFingers(fingers);
    UpdateButtons(previousCount, fingers.size());
    UpdatePosition(fingers);
    QueueMove(previousCount != fingers.size());
    if (areAllNew) QueuePress(fingers);
    QueueSecondButton();
}
