// Components whose stored form has changed must still load from older data files.

#include <functional>

#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Filters/Lines/LineRenderer.h"
#include "Runtime/Filters/Particles/EllipsoidParticleEmitter.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/GUI/TextMesh.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"

static const TestMessageHandlers s_FieldRenames([] {
    MeshFilter::InitializeClass();
    SkinnedMeshRenderer::InitializeClass();
    LineRenderer::InitializeClass();
});

using OldDataTest = EngineTest;

static TypeTree& FindNode(TypeTree& root, std::string_view path) {
    return *const_cast<TypeTree*>(FindTypeTreeNodeByPath(root, path));
}

template <class T>
static T& GetField(Object& object, std::string_view path) {
    TypeTree type;
    BuildObjectTypeTree(object, type);
    return *static_cast<T*>(FindNode(type, path).m_Data);
}

// Writes the source and reads it into the target under a type tree that `makeOld` has edited.
static void CopyAsOldData(Object& source, Object& target, const std::function<void(TypeTree&)>& makeOld) {
    std::vector<uint8_t> bytes;
    WriteObjectToVector(source, bytes);
    TypeTree type;
    BuildObjectTypeTree(source, type);
    makeOld(type);
    MemoryCacher cache(bytes);
    SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type);
    target.TransferSafeRead(reader);
}

template <class T>
static void ExpectRenamedReference(const char* name, const char* oldName, const char* oldType = nullptr) {
    constexpr InstanceID kReferenced = 1234;
    T source(kCreateUnregistered), target(kCreateUnregistered);
    GetField<InstanceID>(source, name) = kReferenced;
    CopyAsOldData(source, target, [&](TypeTree& type) {
        TypeTree& field = FindNode(type, name);
        field.m_Name = oldName;
        if (oldType) field.m_TypeName = oldType;
    });
    EXPECT_EQ(GetField<InstanceID>(target, name), kReferenced) << oldName;
}

TEST_F(OldDataTest, RenamedFieldsAreRead) {
    ExpectRenamedReference<MeshFilter>("m_Mesh", "m_LodMesh", "PPtr<LodMesh>");
    ExpectRenamedReference<SkinnedMeshRenderer>("m_Mesh", "m_LodMesh", "PPtr<LodMesh>");
    ExpectRenamedReference<SkinnedMeshRenderer>("m_DisableAnimationWhenOffscreen", "m_Animation");

    LineRenderer source(kCreateUnregistered), target(kCreateUnregistered);
    GetField<bool>(source, "m_UseWorldSpace") = false;
    CopyAsOldData(source, target,
                  [](TypeTree& type) { FindNode(type, "m_UseWorldSpace").m_Name = "m_WorldSpace"; });
    EXPECT_FALSE(target.GetUseWorldSpace());
}

TEST_F(OldDataTest, EmitterVelocityScaleWasPerFrame) {
    EllipsoidParticleEmitter source(kCreateUnregistered), target(kCreateUnregistered);
    source.emitterVelocityScale = 2;
    CopyAsOldData(source, target, [](TypeTree& type) { type.m_Version = 1; });
    EXPECT_FLOAT_EQ(target.emitterVelocityScale, 0.05f);
}

TEST_F(OldDataTest, ParticleSheetsHadOneRow) {
    ParticleRenderer source(kCreateUnregistered), target(kCreateUnregistered);
    source.xTile = source.yTile = 5;
    CopyAsOldData(source, target, [](TypeTree& type) {
        type.m_Version = 1;
        TypeTree& count = FindNode(type, "UV Animation");
        count.m_Children.clear();
        count.m_Name = "m_AnimatedTextureCount";
        count.m_TypeName = FieldType<int32_t>::GetTypeName();
        count.m_ByteSize = sizeof(int32_t);
    });
    EXPECT_EQ(target.xTile, 5);
    EXPECT_EQ(target.yTile, 1);
}

TEST_F(OldDataTest, TextLineSpacingWasAddedToTheFonts) {
    Font font(kCreateRegistered);
    GetField<float>(font, "m_LineSpacing") = 20;
    for (const int32_t version : {1, 2}) {
        TextMesh source(kCreateUnregistered), target(kCreateUnregistered);
        source.SetFont(&font);
        GetField<float>(source, "m_LineSpacing") = 10;
        CopyAsOldData(source, target, [&](TypeTree& type) {
            type.m_Version = version;
            if (version == 1) FindNode(type, "m_Font").m_Name = "m_Settings";
        });
        EXPECT_EQ(GetField<float>(target, "m_LineSpacing"), 1.5f) << version;
    }
}
