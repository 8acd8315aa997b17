#pragma once

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Light.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/RenderSettings.h"
#include "Runtime/Math/FloatConversion.h"
#include "Tests/BaseClasses/EngineFixture.h"

// An empty level without a device, on a screen of 480 x 320.
class SceneTest : public EngineTest {
 protected:
    void SetUp() override {
        MakeManager<RenderManager>(kRenderManagerSlot).SetWindowRects({0, 0, 480, 320});
        MakeManager<RenderSettings>(kRenderSettingsSlot);
    }
    void TearDown() override {
        for (GameObject* gameObject : m_GameObjects) DestroyObjectNow(gameObject);
        for (int slot : m_ManagerSlots) DestroyObjectNow(PeekManagerBySlot(slot));
    }

    template <class T>
    T& MakeManager(int slot) {
        T* manager = NewObject<T>();
        AccessManagerContext().m_Managers[slot] = manager;
        m_ManagerSlots.push_back(slot);
        return *manager;
    }

    // Creates a game object with one component; `prepare` sets its fields before it is attached.
    template <class T, class Prepare>
    T& Make(const Vector3f& position, Prepare prepare) {
        GameObject* gameObject = m_GameObjects.emplace_back(NewObject<GameObject>());
        Transform* transform = NewObject<Transform>();
        gameObject->AttachComponent(*transform);
        transform->SetPosition(position);
        T* component = NewObject<T>();
        prepare(*component);
        gameObject->AttachComponent(*component);
        return *component;
    }
    template <class T>
    T& Make(const Vector3f& position = Vector3f::zero) {
        return Make<T>(position, [](T&) {});
    }
    std::vector<int> m_ManagerSlots;

 private:
    std::vector<GameObject*> m_GameObjects;
};
