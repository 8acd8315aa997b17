#include "Runtime/Network/PackMonoRPC.h"

#include <cstring>
#include <memory>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Mono/ManagedRoot.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/RemoteMethod.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"
#include "Runtime/Network/BitstreamPacker.h"
#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Network/Kit/NetworkClock.h"
#include "Runtime/Network/Kit/RemoteCalls.h"
#include "Runtime/Network/Kit/StringCompressor.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkMessageInfo.h"
#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

// Other peers can cause these at will, so they count against the throttle.
static void ReportCallError(const std::string& message, const NetworkView* view,
                            std::source_location where = std::source_location::current()) {
    if (AdmitNetworkReport(NetworkReportLevel::kAlways)) ReportError(message, view, where);
}

enum class MethodSearch { kError, kNotFound, kFound };

static MethodSearch FindRPCMethod(const MonoBehaviour& script, const std::string& name,
                                  const NetworkView& view, MonoMethod*& found) {
    found = script.FindRemoteMethod(name);
    if (!found) {
        if (script.GetInstance()) return MethodSearch::kNotFound;
        ReportCallError(
            FormatString("RPC call failed because the script couldn't be loaded. The function was '%s'.",
                         name.c_str()),
            &view);
        return MethodSearch::kError;
    }
    const RemoteMethod method(found);
    if (method.IsMarked()) return MethodSearch::kFound;
    ReportCallError(
        FormatString(
            "RPC call failed because the function '%s' in '%s' does not have the RPC attribute. You need to add the RPC attribute in front of the function declaration",
            name.c_str(), method.GetClassName()),
        &view);
    return MethodSearch::kError;
}

// Calls `use` for each script that has the method, until it returns false.
template <class Use>
static bool ForEachScriptWithMethod(GameObject& gameObject, const std::string& name, const NetworkView& view,
                                    const char* notFoundFormat, Use use) {
    bool isAny = false;
    bool hasFailed = false;
    gameObject.WalkComponents([&](Component& component, ClassID) {
        MonoBehaviour* script = ObjectCast<MonoBehaviour>(&component);
        if (!script) return true;
        MonoMethod* method = nullptr;
        const MethodSearch search = FindRPCMethod(*script, name, view, method);
        if (search == MethodSearch::kNotFound) return true;
        isAny = true;
        hasFailed = search == MethodSearch::kError || !use(*script, RemoteMethod(method));
        return !hasFailed;
    });
    if (hasFailed) return false;
    if (!isAny)
        ReportCallError(FormatString(notFoundFormat, name.c_str(), gameObject.GetName().c_str()), &view);
    return isAny;
}

// Sending.

static void WriteText(BitstreamPacker& packer, MonoObject* text, const NetworkView& view) {
    std::string utf8 = ManagedStringToStdString(reinterpret_cast<MonoString*>(text));
    if (utf8.size() >= kNetworkStringLimit)
        ReportCallError("Strings sent via RPC calls may not be larger than 4096 UTF8 characters", &view);
    packer.Serialize(utf8);
}

static void WriteBytes(BitStream& stream, MonoArray* bytes) {
    const size_t count = GetScriptArrayLength(bytes);
    stream.Write(static_cast<int32_t>(count));
    stream.WriteBytes({static_cast<const uint8_t*>(GetScriptArrayData(bytes)), count});
}

static void WriteArgument(BitStream& stream, RemoteArgument kind, MonoObject* argument,
                          const NetworkView& view) {
    BitstreamPacker packer(stream, false);
    switch (kind) {
        case RemoteArgument::kBool:
            return stream.WriteBit(GetFirstScriptField<uint8_t>(argument) != 0);
        case RemoteArgument::kInteger:
        case RemoteArgument::kPlayer:
            return packer.Serialize(GetFirstScriptField<int32_t>(argument));
        case RemoteArgument::kFloat:
            return packer.Serialize(GetFirstScriptField<float>(argument), 0);
        case RemoteArgument::kString:
            return WriteText(packer, argument, view);
        case RemoteArgument::kViewID:
            return packer.Serialize(GetFirstScriptField<NetworkViewID>(argument));
        case RemoteArgument::kVector3:
            return packer.Serialize(GetFirstScriptField<Vector3f>(argument), 0);
        case RemoteArgument::kQuaternion:
            return packer.Serialize(GetFirstScriptField<Quaternionf>(argument), 0);
        case RemoteArgument::kBytes:
            return WriteBytes(stream, reinterpret_cast<MonoArray*>(argument));
        case RemoteArgument::kMessageInfo:
        case RemoteArgument::kUnsupported:
            return;
    }
}

// Returns the error message, or an empty string when the method accepts the arguments.
static std::string FindMismatch(const RemoteMethod& method, std::span<MonoObject* const> arguments) {
    const size_t expected = method.GetParameterCount();
    const size_t given = arguments.size();
    const auto wrongCount = [&](const char* declaration) {
        return FormatString(
            "Sending RPC '%s' failed because the number of supplied parameters doesn't match the %s declaration. Expected %zu but got %zu parameters.",
            method.GetName(), declaration, expected, given);
    };
    if (expected != given && expected != given + 1) return wrongCount("rpc");
    for (size_t i = 0; i < given; ++i) {
        if (!arguments[i])
            return FormatString("Sending RPC failed because '%s' parameter %zu was null", method.GetName(),
                                i);
        if (!method.TakesArgument(i, arguments[i]))
            return FormatString(
                "Sending RPC failed because '%s' parameter %zu didn't match the RPC declaration. Expected '%s' but got '%s'",
                method.GetName(), i, method.GetParameterClassName(i), GetScriptObjectClassName(arguments[i]));
        const RemoteArgument kind = method.GetParameter(i);
        if (kind == RemoteArgument::kUnsupported || kind == RemoteArgument::kMessageInfo)
            return FormatString("Sending RPC failed because '%s' parameter %zu (%s) is not supported.",
                                method.GetName(), i, method.GetParameterClassName(i));
        if (kind == RemoteArgument::kViewID && !GetFirstScriptField<NetworkViewID>(arguments[i]).IsWritable())
            return FormatString(
                "Sending RPC failed because '%s' parameter %zu (%s) is out of range for a message.",
                method.GetName(), i, GetFirstScriptField<NetworkViewID>(arguments[i]).ToString().c_str());
    }
    // The method may have an extra NetworkMessageInfo parameter.
    if (expected > given && method.GetParameter(given) != RemoteArgument::kMessageInfo)
        return wrongCount("RPC");
    return {};
}

bool PackMonoRPC::PackRPCForAllScripts(GameObject& gameObject, const std::string& name, BitStream& stream,
                                       MonoArray* arguments, const NetworkView& view) {
    std::span<MonoObject* const> objects;
    if (arguments)
        objects = {static_cast<MonoObject**>(GetScriptArrayData(arguments)), GetScriptArrayLength(arguments)};
    bool isPacked = false;
    const auto pack = [&](MonoBehaviour&, const RemoteMethod& method) {
        const std::string mismatch = FindMismatch(method, objects);
        if (!mismatch.empty()) {
            ReportCallError(mismatch, &view);
            return false;
        }
        for (size_t i = 0; !isPacked && i < objects.size(); ++i)
            WriteArgument(stream, method.GetParameter(i), objects[i], view);
        isPacked = true;
        return true;
    };
    return ForEachScriptWithMethod(
        gameObject, name, view,
        "RPC call failed because the function '%s' does not exist in the any script attached to'%s'", pack);
}

// Receiving.

namespace {

// The arguments of one call, laid out for the script runtime.
class ArrivedArguments {
 public:
    explicit ArrivedArguments(RemoteCall& call) : m_Call(call), m_Packer(call.arguments, true) {}

    // Returns false for an unsupported parameter type or a truncated call.
    bool Read(RemoteArgument kind) {
        switch (kind) {
            case RemoteArgument::kBool:
                return ReadValue<bool>();
            case RemoteArgument::kInteger:
            case RemoteArgument::kPlayer:
                return ReadValue<int32_t>();
            case RemoteArgument::kFloat:
                return ReadValue<float>(0.0f);
            case RemoteArgument::kString:
                return ReadText();
            case RemoteArgument::kViewID:
                return ReadValue<NetworkViewID>();
            case RemoteArgument::kVector3:
                return ReadValue<Vector3f>(0.0f);
            case RemoteArgument::kQuaternion:
                return ReadValue<Quaternionf>(0.0f);
            case RemoteArgument::kBytes:
                return ReadBytes();
            case RemoteArgument::kMessageInfo:
                return AddMessageInfo();
            case RemoteArgument::kUnsupported:
                return false;
        }
        return false;
    }

    void** Get() { return m_Arguments.data(); }
    void SetViewID(const NetworkViewID& viewID) { m_ViewID = viewID; }

 private:
    struct alignas(8) Value {
        uint8_t bytes[32];
    };

    template <class T>
    void AddValue(const T& value) {
        static_assert(sizeof value <= sizeof(Value));
        Value& slot = *m_Values.emplace_back(std::make_unique<Value>());
        std::memcpy(slot.bytes, &value, sizeof value);
        m_Arguments.push_back(slot.bytes);
    }
    void AddObject(MonoObject* object) {
        m_Objects.emplace_back(object);
        m_Arguments.push_back(object);
    }

    template <class T, class... MaxDelta>
    bool ReadValue(MaxDelta... maxDelta) {
        T value{};
        m_Packer.Serialize(value, maxDelta...);
        AddValue(value);
        return m_Packer.IsOk();
    }
    bool ReadText() {
        std::string text;
        m_Packer.Serialize(text);
        AddObject(reinterpret_cast<MonoObject*>(CreateScriptStringFromStd(text)));
        return m_Packer.IsOk();
    }
    bool ReadBytes() {
        int32_t count = 0;
        if (!m_Call.arguments.Read(count) || count < 0 ||
            static_cast<size_t>(count) > m_Call.arguments.GetUnreadBitCount() / 8)
            return false;
        const size_t size = static_cast<size_t>(count);
        MonoArray* bytes = CreateScriptArray(size, GetWellKnownScriptClasses().byteElement);
        AddObject(reinterpret_cast<MonoObject*>(bytes));
        return m_Call.arguments.ReadBytes({static_cast<uint8_t*>(GetScriptArrayData(bytes)), size});
    }
    bool AddMessageInfo() {
        AddValue(NetworkMessageInfo{NetworkTimeToSeconds(m_Call.time),
                                    GetNetworkManager().FindPlayerID(m_Call.sender), m_ViewID});
        return true;
    }

    RemoteCall& m_Call;
    BitstreamPacker m_Packer;
    NetworkViewID m_ViewID;
    std::vector<void*> m_Arguments;
    std::vector<std::unique_ptr<Value>> m_Values;
    std::vector<ManagedRoot> m_Objects;
};

}  // namespace

bool PackMonoRPC::InvokeArrivingRPC(MonoBehaviour& script, const RemoteMethod& method, RemoteCall& call,
                                    const NetworkView* view) {
    ArrivedArguments arguments(call);
    if (view) arguments.SetViewID(view->GetViewID());
    for (size_t i = 0; i < method.GetParameterCount(); ++i) {
        if (arguments.Read(method.GetParameter(i))) continue;
        ReportCallError(
            FormatString(
                "Failed to invoke arriving RPC method because the parameters didn't match the function declaration. '%s' of '%s'.",
                method.GetName(), method.GetClassName()),
            view);
        return false;
    }
    return method.Invoke(script, arguments.Get());
}

bool PackMonoRPC::UnpackAndInvokeForAllScripts(RemoteCall& call, const NetworkView& view) {
    const size_t start = call.arguments.GetReadPosition();
    const auto invoke = [&](MonoBehaviour& script, const RemoteMethod& method) {
        call.arguments.SetReadPosition(start);
        return InvokeArrivingRPC(script, method, call, &view) && !view.IsDestroyed();
    };
    return ForEachScriptWithMethod(
        *view.GetGameObject(), call.name, view,
        "RPC call failed because the function '%s' does not exist in any script attached to'%s'", invoke);
}
