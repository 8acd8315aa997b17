#include <cstring>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Serialize/PathNamePersistentManager.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Serialize/TestDataFile.h"

// The local file IDs of a root with two children. Only the root has a mesh filter.
enum FileObject : int32_t {
    kRoot = 1,
    kRootTransform,
    kFilter,
    kA,
    kATransform,
    kB,
    kBTransform,
    kNoSuchObject
};

// Positions of 32-bit words in the stored objects. A reference is two words, of which the second is the ID.
constexpr int kFirstEntryClass = 1;
constexpr int kFirstEntryComponent = 3;
constexpr int kSecondEntryComponent = 6;
constexpr int kGameObjectOfComponent = 1;
constexpr int kFirstChild = 14;
constexpr int kSecondChild = 16;
constexpr int kParentOfLeaf = 14;
constexpr int kParentOfRoot = 18;

class LoadBatchTest : public EngineTest {
 protected:
    static TestDataFile MakeFile() {
        PathNamePersistentManager manager(1);
        std::vector<Object*> objects;
        Transform* root = nullptr;
        for (const char* name : {"Root", "A", "B"}) {
            GameObject* gameObject = NewObject<GameObject>();
            Transform* transform = NewObject<Transform>();
            gameObject->SetName(name);
            gameObject->AttachComponent(*transform);
            transform->SetParent(root, false);
            objects.insert(objects.end(), {gameObject, transform});
            if (root) continue;
            root = transform;
            gameObject->AttachComponent(
                static_cast<Component&>(*objects.emplace_back(NewObject<MeshFilter>())));
        }
        int32_t localFileID = 0;
        for (Object* object : objects)
            manager.MakeObjectPersistent(object->GetInstanceID(), ++localFileID, "scene");

        TestDataFile file;
        const PersistentManager::ActiveFile active(manager, manager.PathNameToFileIndex("scene", false));
        localFileID = 0;
        for (Object* object : objects) file.Add(++localFileID, *object);
        DestroyObjectNow(root->GetGameObject());
        return file;
    }

    // As "Name:Component,Component(child)(child)".
    static std::string Describe(const GameObject& gameObject) {
        std::string text = gameObject.GetName();
        for (int32_t i = 0; i < gameObject.GetComponentCount(); ++i) {
            const Component& component = *gameObject.GetComponentAtIndex(i);
            EXPECT_EQ(gameObject.GetComponentClassIDAtIndex(i), component.GetClassID());
            EXPECT_EQ(component.GetGameObject(), &gameObject);
            text += (i == 0 ? ":" : ",") + component.GetClassName();
        }
        const Transform* transform = FindComponent<Transform>(gameObject);
        for (int32_t i = 0; transform && i < transform->GetChildCount(); ++i) {
            EXPECT_EQ(transform->GetChild(i)->GetParent(), transform);
            text += "(" + Describe(*transform->GetChild(i)->GetGameObject()) + ")";
        }
        return text;
    }
};

TEST_F(LoadBatchTest, DamagedLinksAreRepairedAndReported) {
    const std::string whole = "Root:Transform,MeshFilter(A:Transform)(B:Transform)";
    const std::string withoutFilter = "Root:Transform(A:Transform)(B:Transform)";
    const std::string withoutA = "Root:Transform,MeshFilter(B:Transform)";
    const std::string withAListedLast = withoutA + "(A:Transform)";
    const struct {
        FileObject object;
        int word;
        int32_t value;
        const char* report;
        std::string root;
    } cases[] = {
        {kRoot, kSecondEntryComponent, kNoSuchObject, "Component could not be loaded. Cleaning up!",
         withoutFilter},
        {kRoot, kSecondEntryComponent, kA, "Failed to load component (MeshFilter)! Removing it!",
         withoutFilter},
        {kRoot, kSecondEntryComponent, kATransform, "Failed to load component (Transform)!", withoutFilter},
        {kRoot, kSecondEntryComponent, kRootTransform, "(Transform) is listed twice in Root", withoutFilter},
        {kRoot, kFirstEntryClass, MeshFilter::kClassID, "is listed with the class ID 33", whole},
        {kRoot, kFirstEntryClass, 1 << 30, "is listed with the class ID", whole},
        {kRoot, kFirstEntryComponent, 0, "Root has no Transform", "Root:Transform,MeshFilter"},
        {kFilter, kGameObjectOfComponent, kA, "(MeshFilter) is not part of its game object", withoutFilter},
        {kFilter, kGameObjectOfComponent, kATransform, "Failed to load component (MeshFilter)!",
         withoutFilter},
        {kRootTransform, kFirstChild, kNoSuchObject, "Transform child cant be loaded", withAListedLast},
        {kRootTransform, kFirstChild, kBTransform, "Transform child is listed twice", withAListedLast},
        {kRootTransform, kSecondChild, kRootTransform, "Transform child has another father", whole},
        {kRootTransform, kParentOfRoot, kBTransform, "Transform is its own ancestor", whole},
        {kATransform, kParentOfLeaf, kATransform, "Transform is its own ancestor", withoutA},
        {kATransform, kParentOfLeaf, kBTransform, "Transform child has another father",
         "Root:Transform,MeshFilter(B:Transform(A:Transform))"},
    };
    const int32_t liveObjectCount = GetLiveObjectCount();
    for (const auto& [object, word, value, report, root] : cases) {
        // A level is read whole; a prefab is read as its references are followed.
        for (const bool isWholeFile : {true, false}) {
            SCOPED_TRACE(std::string(report) + (isWholeFile ? ", whole file" : ", on demand"));
            TestDataFile data = MakeFile();
            std::memcpy(&data.objects[object - 1].bytes.at(word * sizeof value), &value, sizeof value);
            const TemporaryFile file("damaged-links", data.Encode());
            PathNamePersistentManager manager(1);
            const auto load = [&](int32_t localFileID) {
                return ResolveInstanceID<Object>(manager.FileIDToInstanceID(file.GetPath(), localFileID));
            };

            testing::internal::CaptureStdout();
            if (isWholeFile) manager.LoadAllObjectsOfFile(file.GetPath());
            for (int32_t localFileID = kRoot; localFileID < kNoSuchObject; ++localFileID) load(localFileID);
            const std::string output = testing::internal::GetCapturedStdout();
            EXPECT_NE(output.find(report), std::string::npos) << output;
            EXPECT_EQ(Describe(*ObjectCast<GameObject>(load(kRoot))), root);

            for (int32_t localFileID = kRoot; localFileID < kNoSuchObject; ++localFileID)
                DestroyObjectNow(load(localFileID));
            EXPECT_EQ(GetLiveObjectCount(), liveObjectCount);
        }
    }
}

TEST_F(LoadBatchTest, ReferenceOfAnotherClassLoadsNothing) {
    const TemporaryFile file("wrong-class", MakeFile().Encode());
    PathNamePersistentManager manager(1);
    const InstanceID filter = manager.FileIDToInstanceID(file.GetPath(), kFilter);
    EXPECT_EQ(ResolveInstanceID<Transform>(filter), nullptr);
    EXPECT_EQ(InstanceIDToObject(filter), nullptr);
}
