#include "Runtime/Serialize/PersistentManager.h"

#include <functional>
#include <optional>

#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Runtime/Serialize/SerializedFile.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Platform/TemporaryFolder.h"
#include "Tests/Serialize/TestDataFile.h"
#include "Tests/Serialize/TestObjects.h"

class PersistentManagerTest : public EngineTest {
 protected:
    void SetUp() override {
        SetBaseDirectory(GetProgramFolder());
        m_Manager.emplace(2);
        m_Sample = NewObject<Sample>();
        m_Sample->Fill();
    }
    void TearDown() override {
        DestroyObjectNow(m_Sample);
        for (const char* path : {"first", "second"}) {
            std::set<InstanceID> instanceIDs;
            m_Manager->GetLoadedInstanceIDsAtPath(path, instanceIDs);
            for (const InstanceID instanceID : instanceIDs) DestroyObjectNow(InstanceIDToObject(instanceID));
        }
        SetBaseDirectory("");
    }

    // A file with the samples 1, 3 and 17.
    TestDataFile MakeFile() {
        TestDataFile file;
        file.types = {m_Sample};
        for (const int32_t localFileID : {1, 3, 17}) file.Add(localFileID, *m_Sample);
        return file;
    }
    Sample* Load(const std::string& path, int32_t localFileID) {
        return ResolveInstanceID<Sample>(m_Manager->FileIDToInstanceID(path, localFileID));
    }

    std::optional<PathNamePersistentManager> m_Manager;
    Sample* m_Sample;
};

static std::string Printed(const std::function<void()>& action) {
    testing::internal::CaptureStdout();
    action();
    return testing::internal::GetCapturedStdout();
}

TEST_F(PersistentManagerTest, ObjectsComeBackFromEveryVersionAndByteOrder) {
    for (const int32_t version : {0, 2, 3, 4, 5, 6}) {
        for (const bool isSwapped : {false, true}) {
            TestDataFile file;
            file.version = version;
            file.isSwapped = isSwapped;
            file.types = {m_Sample};
            file.externalFiles = {"elsewhere", "second"};
            file.Add(5, *m_Sample);
            const TemporaryFile stored("first", file.Encode());
            m_Manager->UnloadStream("first");

            Sample* sample = nullptr;
            EXPECT_EQ(Printed([&] { sample = Load("first", 5); }), "");
            ASSERT_NE(sample, nullptr) << version;
            EXPECT_EQ(sample->GetName(), m_Sample->GetName());
            EXPECT_EQ(sample->m_Flag, m_Sample->m_Flag);
            EXPECT_EQ(sample->m_Short, m_Sample->m_Short);
            EXPECT_EQ(sample->m_Number, m_Sample->m_Number);
            EXPECT_EQ(sample->m_Double, m_Sample->m_Double);
            EXPECT_EQ(sample->m_Position, m_Sample->m_Position);
            EXPECT_EQ(sample->m_Floats, m_Sample->m_Floats);
            EXPECT_EQ(sample->m_Bytes, m_Sample->m_Bytes);
            EXPECT_EQ(sample->m_Strings, m_Sample->m_Strings);
            EXPECT_EQ(sample->m_Points, m_Sample->m_Points);
            EXPECT_EQ(sample->m_Counts, m_Sample->m_Counts);
            EXPECT_EQ(sample->m_Block, m_Sample->m_Block);
            EXPECT_EQ(sample->m_Events, "checked;ready from file;");
            EXPECT_TRUE(sample->IsPersistent());
            EXPECT_FALSE(sample->IsChanged());
            EXPECT_EQ(m_Manager->GetSerializedFile("first")->GetExternalRefs()[1].pathName, "second");
            m_Manager->DetachObjectFromFile(sample->GetInstanceID(), kDetach);
            DestroyObjectNow(sample);
        }
    }
}

TEST_F(PersistentManagerTest, FilesThatAreNoDataFilesAreRefusedSilently) {
    const std::vector<uint8_t> good = MakeFile().Encode();
    const auto changed = [&](size_t position, uint8_t value) {
        std::vector<uint8_t> bytes = good;
        bytes[position] = value;
        return bytes;
    };
    std::vector<uint8_t> longer = good;
    longer.push_back(0);
    std::vector<uint8_t> withoutMetadata = {0, 0, 0, 0, 0, 0, 0, 12, 0, 0, 0, 6};
    std::vector<uint8_t> hugeMetadata = {0xFF, 0xFF, 0xFF, 0xFF, 0, 0, 0, 12, 0, 0, 0, 6};
    const size_t metadataStart = good.size() - (size_t{good[2]} << 8 | good[3]);
    const std::vector<uint8_t> bad[] = {{},
                                        std::vector<uint8_t>(11),
                                        longer,
                                        changed(7, static_cast<uint8_t>(good[7] + 1)),
                                        changed(11, 1),
                                        changed(11, 7),
                                        withoutMetadata,
                                        hugeMetadata,
                                        changed(0, 0x7F),
                                        changed(metadataStart, 2)};
    const TemporaryFile stored("first", good);
    EXPECT_NE(m_Manager->GetSerializedFile("first"), nullptr);
    for (const std::vector<uint8_t>& bytes : bad) {
        stored.Write(bytes);
        m_Manager->UnloadStream("first");
        EXPECT_EQ(Printed([&] { EXPECT_EQ(m_Manager->GetSerializedFile("first"), nullptr); }), "");
    }
    // A refused file is tried again.
    stored.Write(good);
    EXPECT_NE(m_Manager->GetSerializedFile("first"), nullptr);
}

TEST_F(PersistentManagerTest, DamagedEntriesGiveNoObjectOrAReport) {
    TestDataFile file = MakeFile();
    file.objects[0].isDestroyed = 1;
    file.objects[1].classID = 900;
    file.objects[2].bytes.resize(file.objects[2].bytes.size() + 4);
    file.objects.push_back({20, Sample::kClassID, {1, 2}});
    const TemporaryFile stored("first", file.Encode());

    EXPECT_EQ(Printed([&] { EXPECT_EQ(Load("first", 1), nullptr); }), "");
    EXPECT_FALSE(m_Manager->IsInstanceLoadable(m_Manager->FileIDToInstanceID("first", 1)));
    EXPECT_TRUE(Printed([&] {
                    EXPECT_EQ(Load("first", 3), nullptr);
                }).starts_with("Could not produce class with ID 900"));
    EXPECT_TRUE(Printed([&] {
                    ASSERT_NE(Load("first", 17), nullptr);
                }).starts_with("position - info.byteStart != info.byteSize"));
    EXPECT_EQ(Load("first", 17)->m_Block, m_Sample->m_Block);
    EXPECT_TRUE(Printed([&] { ASSERT_NE(Load("first", 20), nullptr); }).starts_with("The file '"));
    EXPECT_EQ(Load("first", 20)->GetName(), "");

    std::vector<int32_t> localFileIDs;
    m_Manager->GetAllFileIDs("first", localFileIDs);
    EXPECT_EQ(localFileIDs, (std::vector<int32_t>{17, 20}));
}

TEST_F(PersistentManagerTest, ReferencesCrossFilesAndLoadOnDemand) {
    const TemporaryFile second("second", MakeFile().Encode());
    TestDataFile file;
    file.types = {m_Sample};
    file.externalFiles = {"elsewhere", "second"};
    file.Add(4, *m_Sample);
    // The three references lie before the block at the end: its size, 5 bytes and their alignment.
    std::vector<uint8_t>& bytes = file.objects[0].bytes;
    const auto setReference = [&](int which, uint8_t fileID, uint8_t pathID) {
        const size_t position = bytes.size() - 12 - 24 + static_cast<size_t>(which) * 8;
        bytes[position] = fileID;
        bytes[position + 4] = pathID;
    };
    setReference(0, 2, 17);
    setReference(1, 0, 4);
    setReference(2, 3, 1);
    const TemporaryFile first("first", file.Encode());

    Sample* sample = Load("first", 4);
    ASSERT_NE(sample, nullptr);
    EXPECT_EQ(sample->GetInstanceID(), 2);
    EXPECT_EQ(sample->m_Owned.Resolve(), sample);
    EXPECT_TRUE(sample->m_OnlyInClones.IsNull());
    const InstanceID friendID = sample->m_Friend.GetInstanceID();
    EXPECT_EQ(InstanceIDToObject(friendID), nullptr);
    ASSERT_NE(sample->m_Friend.Resolve(), nullptr);
    EXPECT_EQ(m_Manager->GetPathName(friendID), "second");
    EXPECT_EQ(m_Manager->GetSerializedClassID(friendID), Sample::kClassID);
}

TEST_F(PersistentManagerTest, AWholeFileIsLoadedOnce) {
    const TemporaryFile stored("first", MakeFile().Encode());
    const std::vector<int32_t> one = {3};
    for (const std::vector<int32_t>* localFileIDs :
         {&one, static_cast<const std::vector<int32_t>*>(nullptr)}) {
        const std::string printed =
            Printed([&] { EXPECT_TRUE(m_Manager->LoadAllObjectsOfFile("first", localFileIDs)); });
        EXPECT_TRUE(printed.starts_with("\n\nEnd Load File completely ")) << printed;
        std::set<InstanceID> loaded;
        m_Manager->GetLoadedInstanceIDsAtPath("first", loaded);
        EXPECT_EQ(loaded.size(), localFileIDs ? 1u : 3u);
    }
    EXPECT_EQ(Load("first", 3)->m_Events, "checked;ready from file;");
    EXPECT_EQ(m_Manager->CountObjectsAtPath("first"), 3u);
    EXPECT_FALSE(m_Manager->LoadAllObjectsOfFile("missing"));
}

TEST_F(PersistentManagerTest, InstanceIDsFollowTheirFileLocations) {
    const TemporaryFile stored("first", MakeFile().Encode());
    EXPECT_EQ(m_Manager->FileIDToInstanceID("other", 99), 2);
    EXPECT_EQ(m_Manager->FileIDToInstanceID("first", 17), 4);
    EXPECT_EQ(m_Manager->FileIDToInstanceID("FIRST", 17), 4);
    EXPECT_EQ(m_Manager->FileIndexToPathName(m_Manager->PathNameToFileIndex("FIRST", false)), "first");

    // Only remembered locations keep their instance ID.
    const struct {
        DetachMode mode;
        int32_t localFileID;
        bool keepsInstanceID;
        bool isReadAgain;
    } cases[] = {{kDetach, 1, false, true},
                 {kDetachAndMarkDestroyed, 3, false, false},
                 {kDetachAndRememberInstanceID, 17, true, false}};
    for (const auto& item : cases) {
        Sample* sample = Load("first", item.localFileID);
        ASSERT_NE(sample, nullptr);
        const InstanceID instanceID = sample->GetInstanceID();
        m_Manager->DetachObjectFromFile(instanceID, item.mode);
        EXPECT_FALSE(sample->IsPersistent());
        DestroyObjectNow(sample);
        EXPECT_EQ(m_Manager->FileIDToInstanceID("first", item.localFileID) == instanceID,
                  item.keepsInstanceID);
        EXPECT_EQ(Load("first", item.localFileID) != nullptr, item.isReadAgain);
        m_Manager->RestoreDestroyedObjects();
        EXPECT_EQ(Load("first", item.localFileID) != nullptr, item.mode != kDetachAndMarkDestroyed);
    }
}

TEST_F(PersistentManagerTest, ObjectsJoinAFileAndAreReferredTo) {
    const TemporaryFile stored("first", MakeFile().Encode());
    Sample* added[] = {NewObject<Sample>(), NewObject<Sample>()};
    for (Sample* sample : added) m_Manager->MakeObjectPersistent(sample->GetInstanceID(), 0, "first");
    m_Manager->MakeObjectPersistent(m_Sample->GetInstanceID(), 7, "second");

    const int32_t first = m_Manager->PathNameToFileIndex("first", false);
    const PersistentManager::ActiveFile active(*m_Manager, first);
    const struct {
        InstanceID instanceID;
        bool isInFile;
        int32_t fileID;
        int32_t pathID;
    } cases[] = {{0, true, 0, 0},
                 {added[0]->GetInstanceID(), true, 0, 18},
                 {added[1]->GetInstanceID(), true, 0, 19},
                 {m_Sample->GetInstanceID(), true, 1, 7},
                 {-2000000, false, 0, 0}};
    for (const auto& item : cases) {
        int32_t fileID = -1;
        int32_t pathID = -1;
        EXPECT_EQ(m_Manager->InstanceIDToFileRef(item.instanceID, fileID, pathID), item.isInFile);
        EXPECT_EQ(fileID, item.fileID);
        EXPECT_EQ(pathID, item.pathID);
        if (!item.isInFile) continue;
        EXPECT_EQ(m_Manager->FileRefToInstanceID(fileID, pathID), item.instanceID);
    }
    EXPECT_EQ(m_Manager->GetExternalRefs(first).at(0).pathName, "second");
    EXPECT_EQ(m_Manager->GetSerializedFile("first")->GetExternalRefs().at(0).pathName, "second");
}

TEST_F(PersistentManagerTest, OnlyTheWholeRemappedPathIsReplaced) {
    m_Manager->SetPathRemap("library/orvel default resources", "/bundle/Data/orvel default resources");
    EXPECT_EQ(m_Manager->RemapPathName("Library/Orvel Default Resources"),
              "/bundle/Data/orvel default resources");
    EXPECT_EQ(m_Manager->RemapPathName("library/orvel default resources2"),
              GetProgramFolder() + "library/orvel default resources2");
}
