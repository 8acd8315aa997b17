#pragma once

#include <gtest/gtest.h>

#include <string>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Mono/MonoBehaviour.h"

// A running script runtime with the engine's object model, and frames without graphics, physics or sound. It
// starts once for the whole program.
class ScriptTest : public testing::Test {
 public:
    // Calls a static method without parameters that returns a string.
    static std::string CallForText(const char* className, const char* method);

 protected:
    void SetUp() override;
    void TearDown() override;

    // Frames of 1/30 s, in which one or two fixed steps of 0.02 s fall.
    static void RunFrames(int count);
    // A new game object with a transform and these scripts.
    static GameObject& MakeGameObject(const std::string& name, std::initializer_list<const char*> scripts);
    static MonoBehaviour& GetScript(GameObject& gameObject, const std::string& className);
    // Returns and clears the scripts' journal.
    static std::string TakeJournal();

 private:
    DestructionScope m_Scope;
};

// What the runtime printed when it started.
const std::string& GetStartupText();
