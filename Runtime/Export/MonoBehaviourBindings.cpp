#include "Runtime/Export/Bind.h"
#include "Runtime/Mono/DelayedInvocation.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptAssets.h"
#include "Runtime/Mono/ScriptCoroutine.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"

// MonoBehaviour, coroutines and reference-counted native objects.

static void ReleaseCoroutineHandle(MonoObject* handle) {
    if (void* coroutine = GetFirstScriptField<void*>(handle))
        ReleaseOnMainThread([](void* held) { static_cast<ScriptCoroutine*>(held)->Release(); }, coroutine);
}

static const InternalCalls s_MonoBehaviourCalls([] {
    Bind<"OrvelEngine.MonoBehaviour::.ctor", [](MonoObject*) {}>();
    BindProperty<"OrvelEngine.MonoBehaviour", "useGUILayout", &MonoBehaviour::GetUseGUILayout,
                 &MonoBehaviour::SetUseGUILayout>();

    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_Invoke",
         [](MonoBehaviour& self, const std::string& method, float time) {
             InvokeDelayed(self, method, time, 0);
         }>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_InvokeRepeating", &InvokeDelayed>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_CancelInvoke",
         static_cast<void (*)(MonoBehaviour&, const std::string&)>(&CancelInvoke)>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_Internal_CancelInvokeAll",
         static_cast<void (*)(MonoBehaviour&)>(&CancelInvoke)>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_IsInvoking",
         static_cast<bool (*)(MonoBehaviour&, const std::string&)>(&IsInvoking)>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_Internal_IsInvokingAll",
         static_cast<bool (*)(MonoBehaviour&)>(&IsInvoking)>();

    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_StartCoroutine_Auto", &StartCoroutine>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_StartCoroutine", &StartCoroutineByName>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_StopCoroutine", &StopCoroutinesByName>();
    Bind<"OrvelEngine.MonoBehaviour::INTERNAL_CALL_StopAllCoroutines", &StopAllCoroutines>();
    BindRelease<"OrvelEngine.Coroutine::INTERNAL_CALL_ReleaseCoroutine", &ReleaseCoroutineHandle>();
    BindRelease<"OrvelEngine.RefCounted::INTERNAL_CALL_Internal_ReleaseRefCounted",
                &ReleaseRefCountedWrapper>();

    Bind<"OrvelEngine.ScriptableObject::.ctor", &BackScriptAsset>();
    // Scripts see such an asset as a ScriptableObject, not as a MonoBehaviour.
    Bind<"OrvelEngine.ScriptableObject::INTERNAL_CALL_CreateInstance",
         [](const std::string& className) -> Object* { return CreateScriptInstanceByName(className); }>();
    Bind<"OrvelEngine.ScriptableObject::INTERNAL_CALL_SetDirty", &Object::MarkChanged>();
});
