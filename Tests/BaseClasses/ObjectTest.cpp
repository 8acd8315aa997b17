#include "Runtime/BaseClasses/Object.h"

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/TextAsset.h"
#include "Tests/BaseClasses/EngineFixture.h"

class ObjectTest : public EngineTest {};

TEST_F(ObjectTest, ClassesAreFoundByNameNumberAndDescent) {
    EXPECT_EQ(ClassNameToID("GameObject"), 1);
    EXPECT_EQ(ClassNameToID("gameObject"), -1);
    EXPECT_EQ(ClassNameToID("Object"), 0);
    EXPECT_EQ(TypeNameToClassID(typeid(Component*).name()), 2);
    EXPECT_EQ(ClassIDToName(49), "TextAsset");
    EXPECT_EQ(ClassIDToName(10), "");
    EXPECT_EQ(GetSuperClassID(49), 130);
    EXPECT_EQ(GetSuperClassID(0), 0);
    EXPECT_EQ(GetSuperClassID(10), 0);

    EXPECT_TRUE(IsDerivedFrom(Behaviour::kClassID, Component::kClassID));
    EXPECT_FALSE(IsDerivedFrom(Component::kClassID, Behaviour::kClassID));
    EXPECT_TRUE(IsDerivedFrom(49, 49));
    // Numbers that only a damaged file has.
    for (ClassID unknown : {-1, 10, 100000, INT32_MIN}) EXPECT_FALSE(IsDerivedFrom(unknown, 0)) << unknown;
}

TEST_F(ObjectTest, FactoryHandsOutInstanceIDs) {
    Object* first = ObjectFactory(TextAsset::kClassID, 0, kCreateRegistered);
    Object* given = ObjectFactory(TextAsset::kClassID, 1002, kCreateRegistered);
    EXPECT_EQ(ObjectFactory(Behaviour::kClassID, 1004, kCreateRegistered), nullptr) << "abstract";
    EXPECT_EQ(ObjectFactory(10, 1004, kCreateRegistered), nullptr) << "unknown";
    Object* second = ObjectFactory(TextAsset::kClassID, 0, kCreateRegistered);
    Object* outside = ObjectFactory(TextAsset::kClassID, 1006, kCreateUnregistered);

    EXPECT_EQ(given->GetInstanceID(), 1002);
    EXPECT_EQ(InstanceIDToObject(1002), given);
    EXPECT_EQ(second->GetInstanceID(), first->GetInstanceID() - 2)
        << "an abstract class must not leave its ID behind";
    EXPECT_EQ(InstanceIDToObject(1006), nullptr);
    EXPECT_EQ(outside->GetInstanceID(), 1006);

    for (Object* object : {first, given, second, outside}) DestroyObjectNow(object);
    EXPECT_EQ(InstanceIDToObject(1002), nullptr);
}

TEST_F(ObjectTest, ManyObjectsStayFindableWhileOthersAreDestroyed) {
    std::vector<Object*> objects;
    for (int i = 0; i < 5000; ++i) objects.push_back(NewObject<TextAsset>());
    std::vector<InstanceID> ids;
    for (Object* object : objects) ids.push_back(object->GetInstanceID());
    for (size_t i = 0; i < objects.size(); i += 3) DestroyObjectNow(objects[i]);
    for (size_t i = 0; i < objects.size(); ++i)
        ASSERT_EQ(InstanceIDToObject(ids[i]), i % 3 == 0 ? nullptr : objects[i]);

    std::vector<Object*> newestFirst, found;
    for (size_t i = objects.size(); i-- > 0;)
        if (i % 3 != 0) newestFirst.push_back(objects[i]);
    EXPECT_EQ(Object::FindAllDerivedObjects(TextAsset::kClassID, &found), newestFirst.size());
    EXPECT_EQ(found, newestFirst);
    for (Object* object : found) DestroyObjectNow(object);
}

TEST_F(ObjectTest, ReferencesFollowOnlyTheirOwnClass) {
    TextAsset* text = NewObject<TextAsset>();
    const PPtr<TextAsset> right(text);
    const auto wrong = PPtr<GameObject>::FromInstanceID(text->GetInstanceID());
    EXPECT_EQ(right.Resolve(), text);
    EXPECT_EQ(wrong.Resolve(), nullptr);

    ObjectRef<TextAsset> link;
    link.SetInstanceID(text->GetInstanceID());
    EXPECT_EQ(link.Resolve(), text);
    EXPECT_EQ(link.GetInstanceID(), text->GetInstanceID());

    ObjectRef<TextAsset> late;
    late.SetInstanceID(text->GetInstanceID());
    DestroyObjectNow(text);
    EXPECT_EQ(right.Resolve(), nullptr);
    EXPECT_EQ(late.Resolve(), nullptr);
}
