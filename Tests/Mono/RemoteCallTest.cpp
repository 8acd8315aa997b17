#include <random>

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Network/PackMonoRPC.h"
#include "Tests/Mono/ScriptFixture.h"

namespace {
class RemoteCalls : public ScriptTest {
 protected:
    void SetUp() override {
        ScriptTest::SetUp();
        if (!GetNetworkManagerPtr())
            AccessManagerContext().m_Managers[kNetworkManagerSlot] = NewObject<NetworkManager>();
        GameObject& gameObject = MakeGameObject("Thing", {"Remote", "NetworkView"});
        view = FindComponent<NetworkView>(gameObject);

        MonoMethod* makeArguments =
            mono_class_get_method_from_name(FindScriptClass("", "Remote"), "Arguments", 0);
        MonoObject* arguments = InvokeStaticScriptMethod(makeArguments, nullptr);
        ASSERT_TRUE(PackMonoRPC::PackRPCForAllScripts(gameObject, "Hear", packed,
                                                      reinterpret_cast<MonoArray*>(arguments), *view));
    }

    // Returns what the script logged.
    std::string Receive(std::span<const uint8_t> bytes, const char* name = "Hear") {
        RemoteCall call;
        call.name = name;
        call.arguments = BitStream(bytes);
        call.time = 1500;
        testing::internal::CaptureStdout();
        PackMonoRPC::UnpackAndInvokeForAllScripts(call, *view);
        testing::internal::GetCapturedStdout();
        return TakeJournal();
    }

    NetworkView* view = nullptr;
    BitStream packed;
};
}  // namespace

TEST_F(RemoteCalls, ArriveWholeOrNotAtAll) {
    EXPECT_EQ(Receive(packed.GetBytes()),
              "True -5 2.5 gr\xC3\xBC\xC3\x9F dich 0 AllocatedID: 0 (1, 2, 3) 1 3 from -1 at 1.5");
    for (size_t size = 0; size + 1 < packed.GetBytes().size(); ++size)
        EXPECT_EQ(Receive(packed.GetBytes().first(size)), "") << size;
    EXPECT_EQ(Receive(packed.GetBytes(), "Overwrite"), "") << "no call can fill a ref parameter";
}

TEST_F(RemoteCalls, ScriptsLiveThroughDamagedArguments) {
    std::mt19937 random(20090617);
    for (int i = 0; i < 2000; ++i) {
        std::vector<uint8_t> bytes(packed.GetBytes().begin(), packed.GetBytes().end());
        for (uint32_t flips = 1 + random() % 4; flips > 0; --flips)
            bytes[random() % bytes.size()] ^= static_cast<uint8_t>(1u << random() % 8);
        Receive(bytes);
    }
    EXPECT_NE(Receive(packed.GetBytes()), "");
}
