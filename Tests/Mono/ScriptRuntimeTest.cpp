#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Mono/MonoHeaders.h"
#include "Runtime/Mono/ScriptAssemblies.h"
#include "Runtime/Mono/ScriptErrorReport.h"
#include "Runtime/Mono/ScriptReleaseQueue.h"
#include "Tests/Mono/ScriptFixture.h"

namespace {

struct Wide {
    float a, b, c, d;
    int32_t e, f;
};

// Shows whether destructors run when an exception passes through native frames.
int s_OpenScopes = 0;
struct Scope {
    Scope() { ++s_OpenScopes; }
    ~Scope() { --s_OpenScopes; }
};

void Raise(int kind) {
    Scope scope;
    switch (kind) {
        case 0:
            RaiseNullReferenceExceptionMessage("gone");
        case 1:
            RaiseIndexOutOfRangeException("7");
        case 2:
            RaiseOrvelException("refused");
        default:
            throw std::length_error("too long");
    }
}

Vector3f Turn(const Vector3f& v, const Wide& wide) {
    return {v.x * wide.a, v.y * wide.d, v.z * wide.e + wide.f};
}

const InternalCalls s_Calls([] {
    Bind<"Calls::get_number", [](MonoObject*) { return 42; }>();
    Bind<"Calls::Sum",
         [](int8_t a, uint16_t b, int64_t c, bool d) { return static_cast<int>(a + b + c + d); }>();
    Bind<"Calls::Scale", [](float a, double b) { return a * b; }>();
    Bind<"Calls::Turn", &Turn>();
    Bind<"Calls::INTERNAL_CALL_Turn", [](const Vector3f& v, const Wide& wide, float& length) {
        length = v.x + v.y + v.z;
        return Turn(v, wide);
    }>();
    Bind<"Calls::Join", [](const std::vector<std::string>& words, std::string_view separator) {
        std::string joined;
        for (const std::string& word : words) joined.append(separator).append(word);
        return joined;
    }>();
    Bind<"Calls::Split", [](const std::string& text) {
        const size_t space = text.find(' ');
        return std::vector<std::string>{text.substr(0, space), text.substr(space + 1)};
    }>();
    Bind<"Calls::Scaled", [](std::span<const Vector3f> vectors, const std::vector<float>& factors) {
        std::vector<Vector3f> scaled;
        for (size_t i = 0; i < vectors.size(); ++i) scaled.push_back(vectors[i] * factors[i]);
        return scaled;
    }>();
    Bind<"Calls::CountOrMinusOne", [](std::optional<std::span<const int32_t>> numbers) {
        return numbers ? static_cast<int>(numbers->size()) : -1;
    }>();
    Bind<"Calls::Echo", [](MonoClass* scriptClass) { return scriptClass; }>();
    Bind<"Calls::Raise", &Raise>();
    Bind<"Calls::Misfit", [](int a) { return a; }>();

    Bind<"Calls::MakeText", [](const std::string& name) {
        TextAsset* text = NewObject<TextAsset>();
        text->SetName(name);
        return text;
    }>();
    Bind<"Calls::Destroy", [](TextAsset& text) { DestroyObjectNow(&text); }>();
    Bind<"Calls::NameOf", &TextAsset::GetName>();
    Bind<"Calls::NameOrNone", [](TextAsset* text) { return text ? text->GetName() : "none"; }>();
    Bind<"Calls::Reversed", [](std::vector<TextAsset*> texts) {
        std::ranges::reverse(texts);
        return texts;
    }>();
});

MonoObject* CallScript(const char* method, MonoObject** exception = nullptr) {
    MonoClass* scriptClass = FindScriptClass("", "Calls");
    return mono_runtime_invoke(mono_class_get_method_from_name(scriptClass, method, 0), nullptr, nullptr,
                               exception);
}

std::string CallForText(const char* method) {
    return ManagedStringToStdString(reinterpret_cast<MonoString*>(CallScript(method)));
}

}  // namespace

TEST(InternalCallBinding, ValuesCrossUnchanged) {
    EXPECT_EQ(CallForText("Values"), "1114111|3|2|13|6|-a-\u00e4\u20ac\U0001F600-|x+y|2|130|-1|3|Vector3|42");
}

TEST(InternalCallBinding, MathematicsIsTheEngines) {
    EXPECT_EQ(ScriptTest::CallForText("MathValues", "Tell"),
              "0.465273 -1 0.000 270 -2 -3 -1 True 4.5 2.1213 False True 128 64 0");
}

TEST(ScriptRuntime, FindsMembersByTheirNames) {
    EXPECT_EQ(ScriptTest::CallForText("Language", "Tell"), "2.5 red 14 32  3");
}

TEST_F(ScriptTest, ReflectionPassesSmallStructsToInternalCalls) {
    EXPECT_EQ(CallForText("Language", "UseEngineProperties"), "3 6 2 1 4 Renamed");
}

TEST(ScriptRuntime, ReportsFailedThreadsAndQuitsBeforeEndlessOnes) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(ScriptTest::CallForText("Language", "HashInThread"),
              "D4-1D-8C-D9-8F-00-B2-04-E9-80-09-98-EC-F8-42-7E");
    RunQueuedScriptReleases();
    const std::string report = testing::internal::GetCapturedStdout();
    EXPECT_NE(report.find("which ends only this thread"), std::string::npos) << report;
    EXPECT_EQ(report.find("which is caught"), std::string::npos) << report;
}

TEST(ScriptRuntime, RefusesEngineCallsInOtherThreads) {
    EXPECT_EQ(ScriptTest::CallForText("Language", "CallEngineInThread"),
              "4 OrvelEngine.GameObject::INTERNAL_CALL_Internal_CreateGameObject can be called in the main "
              "thread only.");
    EXPECT_EQ(ScriptTest::CallForText("Language", "CallEngineInFinalizer"), "refused");
    EXPECT_EQ(ScriptTest::CallForText("Language", "FindFailingFinalizers"), "");
}

TEST(ScriptRuntime, TellsEachStackOverflowOnce) {
    const std::string lengths = ScriptTest::CallForText("Language", "FillStackTwice");
    const size_t space = lengths.find(' ');
    EXPECT_EQ(lengths.substr(0, space + 1), lengths.substr(space + 1));
}

TEST(ScriptRuntime, HasRoomForCollectionsOfManyValueTypes) {
    EXPECT_EQ(ScriptTest::CallForText("Language", "PackBoxes"), "100");
}

TEST(ScriptRuntime, LoadsTheCollectionsOfSavedGames) {
    EXPECT_EQ(ScriptTest::CallForText("Language", "SaveAndLoad"), "mill 7 UTC");
}

TEST(ScriptRuntime, LoopsWriteNullsBackIntoArrays) {
    EXPECT_EQ(ScriptTest::CallForText("Language", "LoopOverNulls"), ",2,");
}

TEST(InternalCallBinding, NativeErrorsReachTheScript) {
    EXPECT_EQ(CallForText("Failures"),
              "NullReferenceException: gone\n"
              "IndexOutOfRangeException: 7\n"
              "OrvelException: refused\n"
              "OrvelException: too long\n"
              "NotImplementedException: Calls::Unbound is not implemented in this player.\n"
              "NotImplementedException: Calls::Misfit is not implemented in this player.\n"
              "NullReferenceException: \n"
              "NullReferenceException: ");
    EXPECT_EQ(s_OpenScopes, 0);
}

TEST(InternalCallBinding, RefusesFunctionsThatDoNotFit) {
    const std::string& report = GetStartupText();
    EXPECT_NE(report.find("Can't bind Calls::Misfit: its parameter 1 is not a number of 4 bytes"),
              std::string::npos)
        << report;
    EXPECT_EQ(report.find("Can't bind OrvelEngine."), std::string::npos) << report;
}

TEST(InternalCallBinding, EngineObjectsKeepTheirWrapperUntilDestroyed) {
    EXPECT_EQ(CallForText("Objects"), "secondnonefirst|True|none|NullReferenceException: ");
}

TEST(ScriptRuntime, SurvivesExceptionsDuringCollections) {
    EXPECT_EQ(*static_cast<int*>(mono_object_unbox(CallScript("NullCallsWhileCollecting"))), 100000);
}

TEST(ScriptRuntime, ReportsExceptionsWithFileAndLine) {
    MonoObject* exception = nullptr;
    CallScript("Throw", &exception);
    ASSERT_NE(exception, nullptr);
    testing::internal::CaptureStdout();
    ReportScriptException(exception, "");
    const std::string report = testing::internal::GetCapturedStdout();
    EXPECT_EQ(report.find("InvalidOperationException: sum 3\n"), 0u) << report;
    EXPECT_NE(report.find("(Filename: Tests/Mono/Scripts/Calls.cs Line: 118)"), std::string::npos) << report;
}

// Generic classes and methods have no code of their own.
static std::set<uint32_t> ListGenericDefinitions(MonoImage* image) {
    const MonoTableInfo* parameters = mono_image_get_table_info(image, MONO_TABLE_GENERICPARAM);
    std::set<uint32_t> tokens;
    for (int row = 0; row < mono_table_info_get_rows(parameters); ++row) {
        const uint32_t owner = mono_metadata_decode_row_col(parameters, row, MONO_GENERICPARAM_OWNER);
        tokens.insert((owner & 1 ? MONO_TOKEN_METHOD_DEF : MONO_TOKEN_TYPE_DEF) | owner >> 1);
    }
    return tokens;
}

// A method that its module lost would fail only when a script calls it.
TEST(ScriptModules, HoldEveryMethod) {
    std::vector<MonoImage*> images = GetScriptAssemblies().scripts;
    images.push_back(GetScriptAssemblies().engine);
    for (MonoImage* image : images) {
        const int methodCount = mono_image_get_table_rows(image, MONO_TABLE_METHOD);
        const std::set<uint32_t> generic = ListGenericDefinitions(image);
        int compiledCount = 0;
        for (int row = 1; row <= methodCount; ++row) {
            MonoMethod* method =
                mono_get_method(image, MONO_TOKEN_METHOD_DEF | static_cast<uint32_t>(row), nullptr);
            uint32_t implementationFlags = 0;
            const uint32_t flags = mono_method_get_flags(method, &implementationFlags);
            const bool hasBody = !(flags & (MONO_METHOD_ATTR_ABSTRACT | MONO_METHOD_ATTR_PINVOKE_IMPL)) &&
                                 implementationFlags == MONO_METHOD_IMPL_ATTR_IL;
            if (!hasBody || generic.contains(mono_method_get_token(method)) ||
                generic.contains(mono_class_get_type_token(mono_method_get_class(method))))
                continue;
            ++compiledCount;
            EXPECT_NE(mono_compile_method(method), nullptr)
                << mono_class_get_name(mono_method_get_class(method)) << "." << mono_method_get_name(method);
        }
        EXPECT_GT(compiledCount, 0) << mono_image_get_name(image);
    }
}

TEST(ScriptRuntime, OnlyTheCallsOfWWWAreUnbound) {
    std::vector<std::string> unbound = ListUnboundInternalCalls();
    std::erase_if(unbound, [](const std::string& name) { return name.starts_with("Calls::"); });
    EXPECT_EQ(unbound.size(), 17u);
    for (const std::string& name : unbound) EXPECT_TRUE(name.starts_with("OrvelEngine.WWW::")) << name;
}
