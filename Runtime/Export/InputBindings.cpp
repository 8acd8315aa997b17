#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Math/Vector3.h"

static int CheckKeyCode(int keyCode) {
    if (keyCode < 1 || keyCode >= kKeyCodeCount) RaiseOrvelException("Invalid KeyCode enum.");
    return keyCode;
}

static int FindKeyCode(const std::string& name) {
    const int keyCode = KeyNameToKeyCode(name);
    if (keyCode == 0) RaiseOrvelException("Input Key named: " + name + " is unknown");
    return keyCode;
}

static const InternalCalls s_InputCalls([] {
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyInt",
         [](int key) { return GetInputManager().GetKey(CheckKeyCode(key)); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyDownInt",
         [](int key) { return GetInputManager().GetKeyDown(CheckKeyCode(key)); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyUpInt",
         [](int key) { return GetInputManager().GetKeyUp(CheckKeyCode(key)); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyString",
         [](const std::string& name) { return GetInputManager().GetKey(FindKeyCode(name)); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyDownString",
         [](const std::string& name) { return GetInputManager().GetKeyDown(FindKeyCode(name)); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetKeyUpString",
         [](const std::string& name) { return GetInputManager().GetKeyUp(FindKeyCode(name)); }>();

    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetAxis",
         [](const std::string& name) { return GetInputManager().GetAxis(name); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetAxisRaw",
         [](const std::string& name) { return GetInputManager().GetAxisRaw(name); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetButton",
         [](const std::string& name) { return GetInputManager().GetButton(name); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetButtonDown",
         [](const std::string& name) { return GetInputManager().GetButtonDown(name); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetButtonUp",
         [](const std::string& name) { return GetInputManager().GetButtonUp(name); }>();

    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetMouseButton",
         [](int button) { return GetInputManager().GetMouseButton(button); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetMouseButtonDown",
         [](int button) { return GetInputManager().GetMouseButtonDown(button); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_GetMouseButtonUp",
         [](int button) { return GetInputManager().GetMouseButtonUp(button); }>();
    Bind<"OrvelEngine.Input::get_mousePosition", [] {
        const Vector2f& position = GetInputManager().GetMousePosition();
        return Vector3f{position.x, position.y, 0};
    }>();

    Bind<"OrvelEngine.Input::get_anyKey", [] { return GetInputManager().GetAnyKey(); }>();
    Bind<"OrvelEngine.Input::get_anyKeyDown", [] { return GetInputManager().GetAnyKeyDown(); }>();
    Bind<"OrvelEngine.Input::get_inputString", [] { return GetInputManager().GetInputString(); }>();
    Bind<"OrvelEngine.Input::INTERNAL_CALL_ResetInputAxes", [] { GetInputManager().ResetInputState(); }>();

    Bind<"OrvelEngine.LayerMask::INTERNAL_CALL_LayerToName",
         [](int32_t layer) { return LayerToString(static_cast<uint32_t>(layer)); }>();
    Bind<"OrvelEngine.LayerMask::INTERNAL_CALL_NameToLayer", &StringToLayer>();
});
