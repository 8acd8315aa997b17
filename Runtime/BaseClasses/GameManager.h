#pragma once

#include "Runtime/BaseClasses/EditorExtension.h"

// The base of the services that the whole game (global) or one scene (level) has one of. A manager that is
// destroyed leaves the manager context by itself.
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
