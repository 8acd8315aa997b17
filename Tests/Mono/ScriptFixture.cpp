#include "Tests/Mono/ScriptFixture.h"

#include "Runtime/BaseClasses/BehaviourManager.h"
#include "Runtime/BaseClasses/DelayedCallManager.h"
#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TimeManager.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/MonoManager.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Runtime/Mono/ScriptRuntime.h"
#include "Runtime/Mono/ScriptValues.h"
#include "Tests/BaseClasses/EngineFixture.h"

static const TestMessageHandlers s_ScriptHandlers(&MonoBehaviour::RegisterMessageHandlers);

static std::string s_StartupText;

const std::string& GetStartupText() {
    return s_StartupText;
}

namespace {
class ScriptEnvironment : public testing::Environment, EngineTest {
    void TestBody() override {}

    void SetUp() override {
        const DestructionScope scope;
        RegisterAOTModules();
        testing::internal::CaptureStdout();
        const bool isRunning = ScriptRuntimeStartup(SCRIPT_ASSEMBLY_FOLDER, TEST_SCRIPT_FOLDER);
        s_StartupText = testing::internal::GetCapturedStdout();
        ASSERT_TRUE(isRunning) << s_StartupText;
        EngineTest::SetUpTestSuite();
        MonoManager* manager = NewObject<MonoManager>();
        AccessManagerContext().m_Managers[kMonoManagerSlot] = manager;
        manager->AddMissingScripts();
        GetTimeManager().SetCaptureFramerate(30);
    }
    void TearDown() override { ScriptRuntimeShutdown(); }
};
const testing::Environment* const s_Environment = testing::AddGlobalTestEnvironment(new ScriptEnvironment);
}  // namespace

void ScriptTest::SetUp() {
    RunFrames(1);
    TakeJournal();
}

void ScriptTest::TearDown() {
    std::vector<Object*> gameObjects;
    Object::FindAllDerivedObjects(GameObject::kClassID, &gameObjects);
    // Parents take their children with them.
    const DestructionScope scope;
    for (Object* gameObject : gameObjects) DestroyObjectNow(gameObject);
}

void ScriptTest::RunFrames(int count) {
    for (int i = 0; i < count; ++i) {
        GetTimeManager().Update();
        GetDelayedCallManager().Update(kDelayedCallFrameStart);
        while (GetTimeManager().StepFixedTime()) {
            GetFixedBehaviourManager().Update();
            GetDelayedCallManager().Update(kDelayedCallFixedStep);
        }
        GetBehaviourManager().Update();
        GetDelayedCallManager().Update(kDelayedCallUpdate);
        GetLateBehaviourManager().Update();
        GetDelayedCallManager().Update(kDelayedCallUpdate);
        GetDelayedCallManager().Update(kDelayedCallFrameEnd);
        RunQueuedScriptReleases();
    }
}

GameObject& ScriptTest::MakeGameObject(const std::string& name, std::initializer_list<const char*> scripts) {
    GameObject* gameObject = CreateGameObject(name, {"Transform"});
    for (const char* script : scripts) {
        std::string refusal;
        EXPECT_NE(AddComponentByName(*gameObject, script, &refusal), nullptr) << refusal;
    }
    return *gameObject;
}

MonoBehaviour& ScriptTest::GetScript(GameObject& gameObject, const std::string& className) {
    for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
        MonoBehaviour* behaviour = ObjectCast<MonoBehaviour>(gameObject.GetComponentAtIndex(i));
        if (behaviour && behaviour->GetScript()->GetScriptClassName() == className) return *behaviour;
    }
    ADD_FAILURE() << gameObject.GetName() << " has no script " << className;
    std::abort();
}

std::string ScriptTest::CallForText(const char* className, const char* method) {
    // Tests without this fixture call it too.
    const DestructionScope scope;
    MonoClass* scriptClass = FindScriptClass("", className);
    MonoObject* text =
        InvokeStaticScriptMethod(mono_class_get_method_from_name(scriptClass, method, 0), nullptr);
    return ManagedStringToStdString(reinterpret_cast<MonoString*>(text));
}

std::string ScriptTest::TakeJournal() {
    return CallForText("Journal", "Take");
}
