#include "Runtime/Serialize/TransferUtility.h"

#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TypeTree.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Serialize/TestObjects.h"

class TransferUtilityTest : public EngineTest {
 protected:
    Sample* Make() { return m_Samples.emplace_back(NewObject<Sample>()); }
    void TearDown() override {
        for (Sample* sample : m_Samples) DestroyObjectNow(sample);
    }

    std::vector<Sample*> m_Samples;
};

TEST_F(TransferUtilityTest, TypeTreesLeadToTheFieldsOfAnObject) {
    Sample& sample = *Make();
    TypeTree tree;
    BuildObjectTypeTree(sample, tree, kTransferBindingTree);
    const TypeTree* y = FindTypeTreeNodeByPath(tree, "m_Position.y");
    ASSERT_NE(y, nullptr);
    EXPECT_EQ(y->m_TypeName, "float");
    *reinterpret_cast<float*>(reinterpret_cast<char*>(&sample) + y->m_ByteOffset) = 5;
    EXPECT_EQ(sample.m_Position.y, 5);
    EXPECT_EQ(FindTypeTreeNodeByPath(tree, "m_Floats.Array.data")->m_ByteOffset, -1);

    for (const char* path :
         {"m_Position.q", "m_Pos", "m_Position.", ".m_Position", "m_Position..y", "", "Base"}) {
        EXPECT_EQ(FindTypeTreeNodeByPath(tree, path), nullptr) << path;
    }
}

TEST_F(TransferUtilityTest, StateIsCopiedButNotTheHideFlags) {
    Sample& source = *Make();
    Sample& copy = *Make();
    source.Fill();
    // More than a block of the memory stream, and no multiple of it.
    source.m_Block.assign(1001, 7);
    source.m_Friend = &copy;
    copy.SetHideFlags(kHideFlagDontUnload);
    copy.ClearChangedMarks();
    CopySerializedState(source, copy);
    EXPECT_EQ(copy.GetName(), source.GetName());
    EXPECT_EQ(copy.m_Counts, source.m_Counts);
    EXPECT_EQ(copy.m_Block, source.m_Block);
    EXPECT_EQ(copy.m_Friend.Resolve(), &copy);
    EXPECT_EQ(copy.GetHideFlags(), HideFlags{});
    EXPECT_EQ(copy.m_Events, "ready;");
    EXPECT_TRUE(copy.IsChanged());

    EditorExtension empty(kCreateUnregistered);
    std::vector<uint8_t> buffer(10);
    WriteObjectToVector(empty, buffer);
    EXPECT_TRUE(buffer.empty());
    ReadObjectFromVector(empty, buffer);
}

namespace {

// Describes one reference with the flags of the case at hand.
struct FlaggedReference : Object {
    explicit FlaggedReference(TransferMetaFlags flags) : Object(kCreateUnregistered), m_MetaFlags(flags) {}
    void TransferRemap(PPtrVisitor& transfer) override;

    TransferMetaFlags m_MetaFlags;
    PPtr<Object> m_Reference;
};

}  // namespace

#include "Runtime/Serialize/TransferFunctions/PPtrVisitor.h"

void FlaggedReference::TransferRemap(PPtrVisitor& transfer) {
    transfer.Transfer(m_Reference, "m_Reference", m_MetaFlags);
}

TEST_F(TransferUtilityTest, ReferencesAreRemappedByTheirFlags) {
    const InstanceIDRemap map = {{-100, -200}};
    const struct {
        TransferMetaFlags metaFlags;
        RemapFlags remapFlags;
        InstanceID before;
        InstanceID after;
    } cases[] = {
        {{}, {}, -100, -200},
        {{}, {}, -102, -102},
        {kMetaKeepReference, {}, -100, -100},
        {kMetaClearWhenUnmapped, {}, -100, -200},
        {kMetaClearWhenUnmapped, {}, -102, 0},
        {kMetaClearWhenUnmapped | kMetaKeepReference, {}, -100, -100},
        {kMetaClearWhenCloning, {}, -100, -200},
        {kMetaClearWhenCloning, kRemapIsCloning, -100, 0},
        {{}, kRemapClearRunTimeObjects, -100, -200},
        {{}, kRemapClearRunTimeObjects, -102, 0},
    };
    for (const auto& item : cases) {
        FlaggedReference object(item.metaFlags);
        object.m_Reference.SetInstanceID(item.before);
        RemapObjectReferences(object, map, item.remapFlags);
        EXPECT_EQ(object.m_Reference.GetInstanceID(), item.after) << item.metaFlags << " " << item.remapFlags;
    }
}

TEST_F(TransferUtilityTest, OnlyOwnedObjectsAreCollectedAndEachOnce) {
    Sample& root = *Make();
    Sample& owned = *Make();
    Sample& stranger = *Make();
    root.m_Owned = &owned;
    root.m_Friend = &stranger;
    owned.m_Owned = &root;
    stranger.m_Owned = &owned;
    std::set<InstanceID> instanceIDs;
    CollectReferencedIDs(root, instanceIDs);
    EXPECT_EQ(instanceIDs, (std::set<InstanceID>{root.GetInstanceID(), owned.GetInstanceID()}));

    InstanceIDRemap map = {{root.GetInstanceID(), stranger.GetInstanceID()}};
    CollectReferencedObjects(root, map);
    ASSERT_EQ(map.size(), 2u);
    Object* copy = InstanceIDToObject(map[owned.GetInstanceID()]);
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(copy->GetClassID(), Sample::kClassID);
    DestroyObjectNow(copy);
}

TEST_F(TransferUtilityTest, AChainOfAnyDepthIsCollected) {
    for (int i = 0; i < 100000; ++i) Make();
    for (size_t i = 1; i < m_Samples.size(); ++i) m_Samples[i - 1]->m_Owned = m_Samples[i];
    std::set<InstanceID> instanceIDs;
    CollectReferencedIDs(*m_Samples[0], instanceIDs);
    EXPECT_EQ(instanceIDs.size(), m_Samples.size());
}
