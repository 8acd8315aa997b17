#pragma once

#include <cstddef>
#include <vector>

#include "Runtime/Mono/ScriptTypes.h"

class MonoBehaviour;

// The types that a remote call can pass.
enum class RemoteArgument {
    kBool,
    kInteger,
    kFloat,
    kString,
    kPlayer,
    kViewID,
    kVector3,
    kQuaternion,
    kBytes,
    kMessageInfo,
    kUnsupported,
};

// A script's method, as the target of remote calls.
class RemoteMethod {
 public:
    explicit RemoteMethod(MonoMethod* method);

    // Whether it has the RPC attribute.
    bool IsMarked() const;
    const char* GetName() const;
    const char* GetClassName() const;

    size_t GetParameterCount() const { return m_Parameters.size(); }
    RemoteArgument GetParameter(size_t index) const;
    const char* GetParameterClassName(size_t index) const;
    // Whether the object has exactly the parameter's type; nothing is converted.
    bool TakesArgument(size_t index, MonoObject* argument) const;

    // Arguments as InvokeScriptMethod takes them. A coroutine that the method returns is started. False when
    // it threw an exception, which is reported.
    bool Invoke(MonoBehaviour& behaviour, void** arguments) const;

 private:
    struct Parameter {
        MonoClass* scriptClass;
        bool isByReference;
    };

    MonoMethod* m_Method;
    std::vector<Parameter> m_Parameters;
};

const char* GetScriptObjectClassName(MonoObject* object);
