// The writer and the readers of data files agree about every class of the engine.

#include "GameData/Writer/DataFileWriter.h"
#include "Runtime/BaseClasses/Object.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Runtime/Serialize/SerializedFile.h"
#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/GameData/DistinctValues.h"
#include "Tests/Serialize/TestDataFile.h"

class EveryClassTest : public EngineTest {
 protected:
    EveryClassTest() : m_Manager(2) {
        const InstanceID firstReference = m_Manager.FileIDToInstanceID("second", 1);
        for (int32_t i = 2; i <= 8; ++i) m_Manager.FileIDToInstanceID(i % 2 ? "first" : "second", i);
        DistinctValues values(firstReference);
        std::vector<ClassID> classes;
        ListDerivedClasses(Object::kClassID, classes, true);
        for (const ClassID classID : classes) {
            Object* object = ObjectFactory(classID, 0, kCreateRegistered);
            if (!object) continue;
            object->ApplyDefaults();
            NamedFieldRead reader(values);
            object->TransferByName(reader);
            m_Objects.emplace(classID + 1, object);
        }
    }
    ~EveryClassTest() override {
        for (const auto& [localFileID, object] : m_Objects) UnloadObject(object);
        RegisterDefaultTagsAndLayers();
    }

    std::vector<uint8_t> GetState(Object& object) {
        const PersistentManager::ActiveFile active(m_Manager, m_Manager.PathNameToFileIndex("first", true));
        std::vector<uint8_t> state;
        WriteObjectToVector(object, state, kTransferFileData);
        return state;
    }

    PathNamePersistentManager m_Manager;
    DataFileObjects m_Objects;
};

TEST_F(EveryClassTest, WhatIsWrittenIsReadBack) {
    ASSERT_GT(m_Objects.size(), 10u);
    for (int32_t version = 2; version <= 6; ++version) {
        for (const bool isSwapped : {false, true}) {
            const TemporaryFile stored("EveryClass",
                                       EncodeDataFile(m_Manager, "first", m_Objects, {version, isSwapped}));
            SerializedFile file;
            ASSERT_TRUE(file.OpenForRead(stored.GetPath(), 16384, 2)) << version;
            ASSERT_EQ(file.GetExternalRefs().at(0).pathName, "second");
            const PersistentManager::ActiveFile active(m_Manager,
                                                       m_Manager.PathNameToFileIndex("first", true));
            for (const auto& [localFileID, object] : m_Objects) {
                const std::unique_ptr<Object> copy(file.ReadObject(localFileID, 0));
                ASSERT_NE(copy, nullptr);
                EXPECT_EQ(GetState(*copy), GetState(*object))
                    << object->GetClassName() << ", version " << version << (isSwapped ? ", swapped" : "");
            }
        }
    }
}

TEST_F(EveryClassTest, TypeTreesDescribeTheData) {
    for (const auto& [localFileID, object] : m_Objects) {
        std::vector<uint8_t> state = GetState(*object);
        TypeTree type;
        BuildObjectTypeTree(*object, type, kTransferFileData);
        MemoryCacher cache(state);
        const std::unique_ptr<Object> copy(ObjectFactory(object->GetClassID(), 0, kCreateRegistered));
        {
            const PersistentManager::ActiveFile active(m_Manager,
                                                       m_Manager.PathNameToFileIndex("first", true));
            SafeBinaryRead reader(cache, 0, cache.GetFileLength(), type, kTransferFileData);
            copy->TransferSafeRead(reader);
        }
        EXPECT_EQ(GetState(*copy), GetState(*object)) << object->GetClassName();
    }
}
