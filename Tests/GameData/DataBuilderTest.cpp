#include "GameData/Builder/DataBuilder.h"

#include <filesystem>
#include <fstream>

#include "GameData/Builder/BuildInput.h"
#include "Runtime/BaseClasses/GameManager.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/TagManager.h"
#include "Runtime/BaseClasses/TextAsset.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Images/PictureFiles.h"
#include "Runtime/Mono/AddComponent.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Player/EngineInitialization.h"
#include "Runtime/Resources/ResourceManager.h"
#include "Runtime/Serialize/SerializedFile.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Tests/BaseClasses/EngineFixture.h"
#include "Tests/Platform/TemporaryFolder.h"
#include "Tests/Serialize/TestObjects.h"

static const TestMessageHandlers s_Handlers([] { MeshFilter::InitializeClass(); });

static Transform* FindChild(const GameObject& gameObject, int index) {
    return FindComponent<Transform>(gameObject)->GetChild(index);
}

class DataBuilderTest : public EngineTest {
 protected:
    DataBuilderTest() : m_Folder(GetProgramFolder() + "DataBuilderTest/") {
        std::filesystem::create_directories(m_Folder);
        SetBaseDirectory(m_Folder + "Data/");
    }
    ~DataBuilderTest() override {
        SetBaseDirectory("");
        std::filesystem::remove_all(m_Folder);
        RegisterDefaultTagsAndLayers();
    }

    void Write(const std::string& name, const std::string& text) const {
        std::ofstream(m_Folder + name) << text;
    }

    // Returns the error messages, without the folder in their paths.
    std::string Build() const {
        testing::internal::CaptureStderr();
        {
            BuildInput input;
            DataBuilder builder(input);
            builder.AddProject(m_Folder + "project.json");
            builder.WriteDataFiles(m_Folder + "Data");
        }
        std::string errors = testing::internal::GetCapturedStderr();
        for (size_t at; (at = errors.find(m_Folder)) != std::string::npos;) errors.erase(at, m_Folder.size());
        return errors;
    }

    std::string m_Folder;
};

// The data files that the builder wrote, and what is loaded of them.
class LoadedData {
 public:
    ~LoadedData() {
        for (const char* path : {"mainData", "level0", "Shared"}) {
            std::set<InstanceID> instanceIDs;
            m_Manager.GetLoadedInstanceIDsAtPath(path, instanceIDs);
            for (const InstanceID instanceID : instanceIDs) UnloadObject(InstanceIDToObject(instanceID));
        }
    }

    template <class T>
    T* Load(const std::string& path, int32_t localFileID) {
        return ResolveInstanceID<T>(m_Manager.FileIDToInstanceID(path, localFileID));
    }
    // The first object of the class with this name.
    template <class T>
    T* Find(const std::string& path, const std::string& name) {
        std::vector<int32_t> localFileIDs;
        m_Manager.GetAllFileIDs(path, localFileIDs);
        for (const int32_t localFileID : localFileIDs) {
            T* object = Load<T>(path, localFileID);
            if (object && object->GetName() == name) return object;
        }
        return nullptr;
    }

 private:
    PathNamePersistentManager m_Manager{2};
};

TEST_F(DataBuilderTest, LevelsHoldGameObjectsWithTheirComponentsAndChildren) {
    Write("project.json", R"({
        "levels": ["First.json", "Second.json"],
        "managers": {"TagManager": {"tags": ["Goal"], "User Layer 9": "Ground"}}
    })");
    Write("First.json", R"({ "objects": [{"name": "First"}] })");
    Write("Second.json", R"({
        // A comment.
        "objects": [{
            "name": "Player", "m_Tag": "Goal", "m_Layer": "Ground",
            "components": {"Transform": {"m_LocalPosition": [1, 2, 3], "m_LocalRotation": [0, 90, 0]}},
            "children": [{"name": "Left", "m_IsActive": false}, {"name": "Right"}]
        }]
    })");
    ASSERT_EQ(Build(), "");

    LoadedData data;
    BuildSettings* settings = data.Load<BuildSettings>("mainData", kBuildSettingsSlot + 1);
    ASSERT_NE(settings, nullptr);
    EXPECT_EQ(settings->GetLevelName(1), "Second");
    EXPECT_NE(data.Find<GameObject>("mainData", "First"), nullptr);

    GameObject* player = data.Find<GameObject>("level0", "Player");
    ASSERT_NE(player, nullptr);
    EXPECT_EQ(player->GetTag(), kFirstUserTag);
    EXPECT_EQ(player->GetLayer(), 9u);
    const Transform* transform = FindComponent<Transform>(*player);
    ASSERT_NE(transform, nullptr);
    EXPECT_EQ(transform->GetGameObject(), player);
    EXPECT_EQ(transform->GetLocalPosition(), Vector3f(1, 2, 3));
    EXPECT_NEAR(transform->GetLocalRotation().y, 0.7071068f, 1e-6f);
    EXPECT_EQ(transform->GetLocalScale(), Vector3f::one);
    ASSERT_EQ(transform->GetChildCount(), 2);
    EXPECT_EQ(transform->GetChild(0)->GetName(), "Left");
    EXPECT_FALSE(transform->GetChild(0)->IsGameObjectActive());
    EXPECT_EQ(transform->GetChild(1)->GetParent(), transform);
}

TEST_F(DataBuilderTest, GameObjectsCanComeFromSharedFiles) {
    Write("project.json", R"({"levels": ["Level.json"]})");
    std::filesystem::create_directories(m_Folder + "Parts");
    Write("Parts/Leaf.json", R"({"name": "Leaf", "components": {"Transform": {"m_LocalScale": [2, 2, 2]}}})");
    Write("Parts/Tree.json", R"({
        "name": "Tree", "m_IsActive": false, "components": {"Transform": {"m_LocalPosition": [1, 2, 3]}},
        "children": [{"file": "Leaf.json", "name": "Green"}]
    })");
    Write("Level.json", R"({"objects": [{
        "file": "Parts/Tree.json", "name": "Oak", "components": {"Transform": {"m_LocalScale": [3, 3, 3]}},
        "children": [{"file": "Parts/Leaf.json"}]
    }]})");
    ASSERT_EQ(Build(), "");

    LoadedData data;
    const GameObject* oak = data.Find<GameObject>("mainData", "Oak");
    ASSERT_NE(oak, nullptr);
    EXPECT_FALSE(oak->IsActive());
    const Transform* transform = FindComponent<Transform>(*oak);
    EXPECT_EQ(transform->GetLocalPosition(), Vector3f(1, 2, 3));
    EXPECT_EQ(transform->GetLocalScale(), Vector3f(3, 3, 3));
    ASSERT_EQ(transform->GetChildCount(), 2);
    EXPECT_EQ(transform->GetChild(0)->GetName(), "Green");
    EXPECT_EQ(transform->GetChild(1)->GetName(), "Leaf");
    EXPECT_EQ(transform->GetChild(1)->GetLocalScale(), Vector3f(2, 2, 2));
}

TEST_F(DataBuilderTest, CopiesOfAGameObjectKeepWhatTheirFileSays) {
    Write("project.json", R"({"levels": ["Level.json"]})");
    Write("Guard.json", R"({
        "name": "Guard",
        "components": {"Transform": {"m_LocalPosition": [1, 2, 3], "m_LocalRotation": [0, 0, 90]},
                       "SkinnedMeshRenderer": {"m_Bones": ["Arm"]}},
        "children": [{"name": "Arm", "components": {"SkinnedMeshRenderer": {"m_Bones": ["Guard"]}}}]
    })");
    Write("Level.json", R"({"objects": [
        {"file": "Guard.json"}, {"file": "Guard.json"},
        {"file": "Guard.json", "name": "Captain",
         "components": {"Transform": {"m_LocalPosition": {"y": 9}, "m_LocalRotation": {"z": 0}}}}
    ]})");
    ASSERT_EQ(Build(), "");

    LoadedData data;
    const GameObject* first = data.Find<GameObject>("mainData", "Guard");
    const GameObject* captain = data.Find<GameObject>("mainData", "Captain");
    ASSERT_NE(captain, nullptr);
    EXPECT_EQ(FindComponent<Transform>(*captain)->GetLocalPosition(), Vector3f(1, 9, 3));
    EXPECT_EQ(FindComponent<Transform>(*captain)->GetLocalRotation().z, 0);
    for (const GameObject* guard : {first, captain}) {
        Transform* arm = FindChild(*guard, 0);
        EXPECT_EQ(FindComponent<SkinnedMeshRenderer>(*guard)->GetBones()[0].Resolve(), arm);
        EXPECT_EQ(FindSibling<SkinnedMeshRenderer>(*arm)->GetBones()[0].Resolve(), arm->GetParent());
    }
}

TEST_F(DataBuilderTest, FieldsAreWrittenByNameAndReferencesLeadAcrossFiles) {
    Write("project.json", R"({
        "levels": ["Level.json"], "assets": ["Shared.json"], "resources": {"Things/Sample": "Near"}
    })");
    Write("block.bin", "bytes");
    // Some editors begin a file with a byte order mark.
    Write("readme.txt",
          "\xEF\xBB\xBF"
          "a text");
    Write("Level.json",
          "\xEF\xBB\xBF"
          R"({ "objects": [{"class": "Sample", "name": "Near"}, {
        "class": "Sample", "name": "All",
        "m_Flag": true, "m_Short": -5, "m_Double": 0.5,
        "m_Position": {"x": 1, "z": 3},
        "m_Floats": [1, 2.5], "m_Bytes": [7, true, -1], "m_Strings": ["one", {"file": "block.bin"}],
        "m_Points": [[1, 2, 3]], "m_Counts": {"a": 1, "b": 2},
        "m_Friend": "Other", "m_Owned": "All", "m_OnlyInClones": null,
        "m_Block": {"file": "block.bin"}
    }]})");
    Write("Shared.json", R"({ "objects": [
        {"class": "Sample", "name": "Other", "id": 40}, {"file": "readme.txt"}, {"name": "Prefab"},
        {"class": "Sample", "name": "Near"}, {"class": "TextAsset", "name": "Near"},
        {"file": "dot.png", "m_WrapMode": 1}
    ]})");
    Image dot(1, 1, kTextureFormatRGB24);
    SetImagePixel(dot, 0, 0, {1, 0, 1, 1});
    ASSERT_TRUE(WritePNGFile(dot, m_Folder + "dot.png"));
    ASSERT_EQ(Build(), "");

    LoadedData data;
    Sample* all = data.Find<Sample>("mainData", "All");
    ASSERT_NE(all, nullptr);
    EXPECT_TRUE(all->m_Flag);
    EXPECT_EQ(all->m_Short, -5);
    EXPECT_EQ(all->m_Number, 0);
    EXPECT_EQ(all->m_Double, 0.5);
    EXPECT_EQ(all->m_Position, Vector3f(1, 0, 3));
    EXPECT_EQ(all->m_Floats, (std::vector<float>{1, 2.5f}));
    EXPECT_EQ(all->m_Bytes, (std::vector<uint8_t>{7, 1, 255}));
    EXPECT_EQ(all->m_Strings, (std::vector<std::string>{"one", "bytes"}));
    EXPECT_EQ(all->m_Points, (std::vector<Vector3f>{Vector3f(1, 2, 3)}));
    EXPECT_EQ(all->m_Counts, (std::map<std::string, int32_t>{{"a", 1}, {"b", 2}}));
    EXPECT_EQ(all->m_Block, (std::vector<uint8_t>{'b', 'y', 't', 'e', 's'}));
    EXPECT_EQ(all->m_Owned.Resolve(), all);
    EXPECT_EQ(all->m_Friend.Resolve(), data.Load<Sample>("Shared", 40));
    EXPECT_EQ(data.Find<TextAsset>("Shared", "readme")->GetScriptText(), "a text");
    EXPECT_FALSE(data.Find<GameObject>("Shared", "Prefab")->IsActive());

    Texture2D* texture = data.Find<Texture2D>("Shared", "dot");
    ASSERT_NE(texture, nullptr);
    EXPECT_EQ(texture->GetPixel(0, 0, 0), (ColorRGBAf{1, 0, 1, 1}));
    EXPECT_EQ(texture->GetWrapMode(), kTextureWrapClamp);

    ResourceManager* resources = data.Load<ResourceManager>("mainData", kResourceManagerSlot + 1);
    ASSERT_NE(resources, nullptr);
    const auto [first, last] = resources->GetPathRange("Things/SAMPLE");
    // Both assets of the name, and not the level's object.
    ASSERT_EQ(std::distance(first, last), 2);
    EXPECT_EQ(first->second.Resolve(), data.Find<Sample>("Shared", "Near"));
    EXPECT_EQ(std::next(first)->second.Resolve(), data.Find<TextAsset>("Shared", "Near"));
}

// Those that the engine has during a level; the fixture brings some of them.
class LevelManagers {
 public:
    LevelManagers() {
        ManagerContext& context = AccessManagerContext();
        for (int slot = 0; slot < kManagerSlotCount; ++slot) {
            if (context.m_Managers[slot]) continue;
            context.m_Managers[slot] = CreateGameManager(context.m_ManagerClassIDs[slot]);
            m_Slots.push_back(slot);
        }
    }
    ~LevelManagers() {
        for (const int slot : m_Slots)
            DestroyObjectNow(std::exchange(AccessManagerContext().m_Managers[slot], nullptr));
    }

 private:
    std::vector<int> m_Slots;
};

static std::vector<uint8_t> GetStoredFields(Object& object) {
    std::vector<uint8_t> fields;
    WriteObjectToVector(object, fields);
    return fields;
}

TEST_F(DataBuilderTest, ComponentsStartLikeThoseThatScriptsAdd) {
    struct Case {
        const char* siblings;
        ClassID sibling;
    };
    static constexpr Case kCases[] = {
        {"", Transform::kClassID},
        {R"("MeshFilter": {"m_Mesh": "Slab"}, )", MeshFilter::kClassID},
        {R"("MeshFilter": {"m_Mesh": "Slab"}, "MeshRenderer": {}, )", MeshRenderer::kClassID},
    };
    std::vector<ClassID> classes;
    ListDerivedClasses(Component::kClassID, classes, true);
    // A component is of some other class, and what a script starts with is up to the script.
    std::erase(classes, Component::kClassID);
    std::erase(classes, MonoBehaviour::kClassID);

    Write("project.json", R"({"levels": ["Level.json"]})");
    Write("Slab.mb", "box 4 0.5 2");
    const LevelManagers managers;
    for (const Case& test : kCases) {
        std::erase(classes, test.sibling);
        std::string objects = R"({"file": "Slab.mb"})";
        for (const ClassID classID : classes) {
            const std::string name = "\"" + ClassIDToName(classID) + "\"";
            objects += ", {\"name\": " + name + ", \"components\": {" + test.siblings + name + ": {}}}";
        }
        Write("Level.json", "{\"objects\": [" + objects + "]}");
        ASSERT_EQ(Build(), "");

        LoadedData data;
        for (const ClassID classID : classes) {
            GameObject* gameObject = data.Find<GameObject>("mainData", ClassIDToName(classID));
            ASSERT_NE(gameObject, nullptr);
            Component* stored = gameObject->FindComponentByClassID(classID);
            // The builder numbers the network views of a level.
            if (NetworkView* view = ObjectCast<NetworkView>(stored)) view->SetViewID({});
            const std::vector<uint8_t> fields = GetStoredFields(*stored);
            DestroyObjectNow(stored);
            Component* added = AddComponent(*gameObject, classID, nullptr, nullptr);
            EXPECT_EQ(fields, GetStoredFields(*added))
                << ClassIDToName(classID) << " after " << test.siblings;
        }
    }
}

TEST_F(DataBuilderTest, FilesOfOneKindNeedDifferentNames) {
    static constexpr std::pair<const char*, const char*> kProjects[] = {
        {R"({"levels": ["Garden.json"], "assets": ["Parts/Garden.json"]})", ""},
        {R"({"levels": ["Garden.json", "Parts/Garden.json"]})",
         "error: Parts/Garden.json needs another name: the level Garden is made from Garden.json\n"},
        {R"({"assets": ["Garden.json", "Parts/Garden.json"]})",
         "error: Parts/Garden.json needs another name: the data file Garden is made from Garden.json\n"},
    };
    std::filesystem::create_directories(m_Folder + "Parts");
    Write("Garden.json", "{}");
    Write("Parts/Garden.json", "{}");
    for (const auto& [project, errors] : kProjects) {
        Write("project.json", project);
        EXPECT_EQ(Build(), errors) << project;
    }
}

TEST_F(DataBuilderTest, ErrorsNameTheirLine) {
    struct Case {
        const char* objects;
        const char* error;
    };
    static constexpr Case kCases[] = {
        {"{,}", "Level.json:2: error: syntax error"},
        {"{'name': 'A', 'name': 'B'}", "Level.json:2: error: \"name\" appears twice"},
        {"{'class': 'Cat'}", "Level.json:2: error: there is no class \"Cat\""},
        {"{'class': 'Behaviour'}",
         "Level.json:2: error: cannot instantiate the abstract class \"Behaviour\""},
        {"{'file': 'a.xyz'}", "Level.json:2: error: unknown file type: a.xyz"},
        {"{'class': 'Sample', 'file': 'a.txt'}", "error: a.txt becomes a TextAsset, not a Sample"},
        {"{'file': 'a.txt'}", "Level.json:2: error: the file a.txt cannot be read"},
        {"{'file': 'Loop.json'}", "Loop.json:1: error: Loop.json includes itself"},
        {"{'file': 'Tagged.json'}, {'file': 'Tagged.json'}", "Tagged.json:1: error: there is no tag \"Cat\""},
        {"{'name': 'A', 'components': {'TextAsset': {}}}", "error: a TextAsset cannot be a component"},
        {"{'name': 'A', 'components': {'Transform': [{}, {}]}}", "a game object has one Transform at most"},
        {"{'name': 'A', 'children': {}}", "\"children\" must be a list, not an object"},
        {"{'name': 'A', 'm_Tag': 'Cat'}", "Level.json:2: error: there is no tag \"Cat\""},
        {"{'class': 'AnimationClip', 'name': 'A', 'm_FloatCurves': [{'classID': 'Cat'}]}",
         "Level.json:2: error: there is no class \"Cat\""},
        {"{'name': 'A', 'components': {'Transform': {\n'm_Father': 'A'}}}",
         "Level.json:3: error: \"m_Father\" is filled by the builder"},
        {"{'class': 'Sample',\n\n'm_Numbr': 5\n}",
         "Level.json:4: error: Sample has no field \"m_Numbr\"; its"},
        {"{'class': 'Sample', 'm_Number': 1.5}",
         "error: m_Number must be a whole number from -2147483648 to"},
        {"{'class': 'Sample', 'm_Number': 'One'}", "those of enumerations are in ScriptAPI), not the string"},
        {"{'class': 'Sample', 'm_Short': 40000}", "m_Short must be a whole number from -32768 to 32767, not"},
        {"{'class': 'Sample', 'm_Flag': 1}", "m_Flag must be true or false, not the number 1"},
        {"{'class': 'Sample', 'm_Position': [1, 2]}", "m_Position must be 3 values (x, y, z), not 2"},
        {"{'class': 'Sample', 'm_Position': 1}", "m_Position must be [x, y, z], not the number 1"},
        {"{'class': 'Sample', 'm_Floats': {'a': 1}}", "m_Floats must be a list, not an object"},
        {"{'class': 'Sample', 'm_Points': [[1, 2, 3], ['a', 2, 3]]}",
         "x must be a number, not the string \"a\""},
        {"{'class': 'Sample', 'm_Friend': 'Cat'}", "no Sample has the name \"Cat\""},
        {"{'class': 'Sample', 'm_Friend': 'Note'}", "\"Note\" is not a Sample but a TextAsset"},
        {"{'class': 'Sample', 'm_Friend': 'B'}, {'name': 'B', 'components': {'Transform': {}}}",
         "\"B\" is not a Sample but a GameObject"},
        {"{'class': 'Sample', 'm_Friend': 'Far'}", "\"Far\" is in a level, Other/Far"},
        {"{'class': 'Sample', 'm_Friend': 'A'}, {'class': 'Sample', 'name': 'A'}, {'class': 'Sample', 'name': 'A'}",
         "\"A\" may be any of several objects called Level/A: give them different names"},
        {"{'name': 'A', 'component': {}}",
         "GameObject has no field \"component\"; its other fields are: name, components, children, file"},
        {"{'class': 'Texture2D', 'file': 'a.ttf', 'size': 5}", "the file a.ttf cannot be read"},
    };
    Write("project.json", R"({"levels": ["Level.json", "Other.json"], "assets": ["Shared.json"]})");
    Write("Shared.json", R"({"objects": [{"class": "TextAsset", "name": "Note"}]})");
    Write("Other.json", R"({"objects": [{"class": "Sample", "name": "Far"}]})");
    Write("Loop.json", R"({"children": [{"file": "Loop.json"}]})");
    Write("Tagged.json", R"({"name": "A", "m_Tag": "Cat"})");
    for (const Case& mistake : kCases) {
        std::string text = std::string("{\n'objects': [") + mistake.objects + "]}";
        std::replace(text.begin(), text.end(), '\'', '"');
        Write("Level.json", text);
        const std::string errors = Build();
        EXPECT_NE(errors.find(mistake.error), std::string::npos) << errors;
        EXPECT_EQ(std::count(errors.begin(), errors.end(), '\n'), 1) << errors;
        EXPECT_FALSE(std::filesystem::exists(m_Folder + "Data"));
    }
}
