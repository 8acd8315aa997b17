#include "Tests/BaseClasses/EngineFixture.h"

#include <vector>

#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Object.h"
#include "Runtime/BaseClasses/TagManager.h"

static std::vector<void (*)()>& Registrations() {
    static std::vector<void (*)()> registrations;
    return registrations;
}

TestMessageHandlers::TestMessageHandlers(void (*registerHandlers)()) {
    Registrations().push_back(registerHandlers);
}

static void CreateManager(int slot) {
    ManagerContext& context = AccessManagerContext();
    Object* manager = ObjectFactory(context.m_ManagerClassIDs[slot], 0, kCreateRegistered);
    context.m_Managers[slot] = static_cast<GameManager*>(manager);
}

void EngineTest::SetUpTestSuite() {
    if (GetClassCount() != 0) return;
    RegisterAllClasses();
    InitializeMessageHandler();
    InitializeManagerContext(AccessManagerContext());
    RegisterDefaultTagsAndLayers();
    for (int slot :
         {kTimeManagerSlot, kDelayedCallManagerSlot, kNotificationManagerSlot, kBehaviourManagerSlot,
          kFixedBehaviourManagerSlot, kLateBehaviourManagerSlot, kUpdateManagerSlot})
        CreateManager(slot);
    for (auto registerHandlers : Registrations()) registerHandlers();
    BuildMessageHandlerTables();
}
