#pragma once

#include <algorithm>
#include <cstddef>
#include <functional>
#include <span>
#include <string_view>

#include "Runtime/Export/ScriptCrossing.h"
#include "Runtime/Mono/EngineCallGuard.h"
#include "Runtime/Mono/InternalCalls.h"

// Binds a managed method to native code in one line:
//
//   static const InternalCalls s_TransformCalls([] {
//       Bind<"OrvelEngine.Transform::get_position", &Transform::GetPosition>();
//       Bind<"OrvelEngine.Transform::INTERNAL_CALL_GetChild", [](Transform& transform, int index) { ... }>();
//   });
//
// The function is a method of the engine object, a free function or a lambda; ScriptCrossing.h lists the
// types that it may take and give. What it throws reaches the script as a managed exception. A function that
// does not fit the managed declaration is refused with a report when the runtime starts.

template <size_t kLength>
struct ManagedName {
    // Not explicit, so that the name can be written as a string literal.
    consteval ManagedName(const char (&name)[kLength])
        : passesByReference(std::string_view(name).find("::INTERNAL_CALL_") != std::string_view::npos) {
        std::copy_n(name, kLength, text);
    }

    char text[kLength];
    // By convention property accessors pass structures by value, all other calls by reference.
    bool passesByReference;
};

// For classes that share calls: "OrvelEngine.Component" + "::get_transform".
template <size_t kLengthA, size_t kLengthB>
consteval auto operator+(const ManagedName<kLengthA>& a, const char (&b)[kLengthB]) {
    char joined[kLengthA + kLengthB - 1];
    std::copy_n(b, kLengthB, std::copy_n(a.text, kLengthA - 1, joined));
    return ManagedName(joined);
}

namespace ScriptCrossing {

struct BindingDescription {
    const char* name;
    const void* function;
    std::span<const CrossingType> parameters;
    CrossingType result;
};
// Returns the class of the result, or of its elements; null if there is none or the binding is refused.
MonoClass* BindInternalCall(const BindingDescription& binding);

// The parameter and result types of the C++ function. A method takes its object first.
template <class R, class... P, bool kNoexcept>
R (*PlainForm(R (*)(P...) noexcept(kNoexcept)))
(P...);
template <class R, class T, class... P, bool kNoexcept>
R (*PlainForm(R (T::*)(P...) noexcept(kNoexcept)))
(T&, P...);
template <class R, class T, class... P, bool kNoexcept>
R (*PlainForm(R (T::*)(P...) const noexcept(kNoexcept)))
(const T&, P...);
template <class Lambda>
requires std::is_class_v<Lambda>
auto PlainForm(Lambda lambda) -> decltype(+lambda);

template <auto kFunction>
using Signature = std::remove_pointer_t<decltype(PlainForm(kFunction))>;

template <ManagedName kName, auto kFunction, bool kIsRelease, class = Signature<kFunction>>
struct Binding;

template <ManagedName kName, auto kFunction, bool kIsRelease, class R, class... P>
struct Binding<kName, kFunction, kIsRelease, R(P...)> {
    template <class T>
    using Taken = Parameter<T, kName.passesByReference>;
    using Given = Result<std::remove_cvref_t<R>>;

    static inline MonoClass* s_ResultClass = nullptr;
    static constexpr CrossingType kParameters[] = {Taken<P>::kType..., CrossingType{}};

    // The outermost native frame: no C++ exception may pass it.
    static typename Given::Wire Call(typename Taken<P>::Wire... wires) {
        try {
            if constexpr (!kIsRelease) CheckCaller(kName.text);
            if constexpr (std::is_same_v<typename Given::Wire, std::remove_cvref_t<R>>) {
                return std::invoke(kFunction, Taken<P>::FromScript(wires)...);
            } else {
                return Given::ToScript(std::invoke(kFunction, Taken<P>::FromScript(wires)...), s_ResultClass);
            }
        } catch (...) {
            PassCaughtExceptionToScript();
        }
        return typename Given::Wire();
    }
};

}  // namespace ScriptCrossing

template <ManagedName kName, auto kFunction, bool kIsRelease = false>
void Bind() {
    using Binding = ScriptCrossing::Binding<kName, kFunction, kIsRelease>;
    constexpr size_t parameterCount = std::size(Binding::kParameters) - 1;
    Binding::s_ResultClass = ScriptCrossing::BindInternalCall(
        {kName.text, reinterpret_cast<const void*>(&Binding::Call),
         std::span(Binding::kParameters).first(parameterCount), Binding::Given::kType});
}

// Binds what the finaliser of one of the engine's managed classes calls, on the finalisers' own thread.
template <ManagedName kName, auto kFunction>
void BindRelease() {
    Bind<kName, kFunction, true>();
}

// Binds both accessors of a property:
//
//     BindProperty<"OrvelEngine.Light", "spotAngle", &Light::GetSpotAngle, &Light::SetSpotAngle>();
template <ManagedName kClass, ManagedName kProperty, auto kGetter, auto kSetter>
void BindProperty() {
    Bind<kClass + "::get_" + kProperty.text, kGetter>();
    Bind<kClass + "::set_" + kProperty.text, kSetter>();
}
