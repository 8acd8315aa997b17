#pragma once

#include "Runtime/BaseClasses/EditorExtension.h"

// The base of services that exist once per game (global) or once per scene (level). A destroyed manager
// removes itself from the manager context.
class GameManager : public EditorExtension {
    ENGINE_ABSTRACT_CLASS(GameManager, EditorExtension, 9)

    using EditorExtension::EditorExtension;
    void Withdraw() override;
};

// Lives from start-up to shutdown.
class GlobalGameManager : public GameManager {
    ENGINE_ABSTRACT_CLASS(GlobalGameManager, GameManager, 6)
    ENGINE_FIELDS

    using GameManager::GameManager;
    const std::string& GetName() const override { return GetClassName(); }
};

// Lives as long as its scene.
class LevelGameManager : public GameManager {
    ENGINE_ABSTRACT_CLASS(LevelGameManager, GameManager, 3)
    ENGINE_FIELDS

    using GameManager::GameManager;
    const std::string& GetName() const override { return GetClassName(); }
};
