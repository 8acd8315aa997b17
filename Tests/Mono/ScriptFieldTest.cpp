#include "Runtime/Mono/ScriptMessages.h"
#include "Tests/Mono/ScriptFixture.h"

using ScriptFields = ScriptTest;

TEST_F(ScriptFields, SurviveCloning) {
    GameObject& gameObject = MakeGameObject("a", {"Fields"});
    SendScriptMessageToGameObject(gameObject, "Fill", nullptr);
    SendScriptMessageToGameObject(gameObject, "Clone", nullptr);
    EXPECT_EQ(TakeJournal(),
              "a(Clone) 3, "
              "True -5 8364 65000 -7 1099511627776 0.5 0.001 Angry \u00fcber 2 5 1 0.75 4 256, "
              "3 True 1 ac Angry True 2 True True True, "
              "sword 2 True True 2 bow none 10 first True 2 first 5, "
              "2 3 Loop 0 2 0 5, "
              "3 6 1 True 0, "
              "0 3 0 True");
}

TEST_F(ScriptFields, AssetsOfScriptsNeedNoGameObject) {
    EXPECT_EQ(CallForText("Settings", "Make"), "8 3 8 False True True");
}
