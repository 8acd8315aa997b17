#include "Runtime/BaseClasses/GameManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(GameManager)
IMPLEMENT_ENGINE_CLASS(GlobalGameManager)
IMPLEMENT_ENGINE_CLASS(LevelGameManager)

void GameManager::Withdraw() {
    for (GameManager*& manager : AccessManagerContext().m_Managers)
        if (manager == this) manager = nullptr;
    Super::Withdraw();
}

template <class Context>
void GlobalGameManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(GlobalGameManager)

template <class Context>
void LevelGameManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
}
// Level managers without fields are stored as "GameManager".
IMPLEMENT_ENGINE_FIELDS_AS(LevelGameManager, "GameManager")
