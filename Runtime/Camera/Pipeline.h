#pragma once

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/BaseClasses/GameManager.h"

// Both classes are empty. They exist because levels contain such objects and would not load otherwise.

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
