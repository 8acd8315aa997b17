#pragma once

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/GameManager.h"

// Neither does anything. Levels hold objects of these classes, and load only when the classes exist.

class Pipeline : public Component {
    ENGINE_CLASS(Pipeline, Component, 17)
    ENGINE_FIELDS

    using Component::Component;
};

class PipelineManager : public LevelGameManager {
    ENGINE_CLASS(PipelineManager, LevelGameManager, 31)
    ENGINE_FIELDS

    using LevelGameManager::LevelGameManager;
};
