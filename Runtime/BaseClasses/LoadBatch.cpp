#include "Runtime/BaseClasses/LoadBatch.h"

#include <utility>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"

// The batch that is reading or repairing. The data-ready calls run outside it: what they load is ready for
// them.
static LoadBatch* s_OpenBatch = nullptr;

static void NotifyDataReady(Object& object, DataReadyMode mode) {
    if (object.IsDestroyed()) return;
    object.OnDataReady(mode);
    if (mode == kDataReadyFromFile) object.ClearChangedMarks();
}

void NotifyDataReady(std::span<Object* const> objects, DataReadyMode mode) {
    std::vector<Object*> scripts;
    for (Object* object : objects) {
        if (object->HasScriptDefinedFields()) {
            scripts.push_back(object);
        } else {
            NotifyDataReady(*object, mode);
        }
    }
    for (Object* script : scripts) NotifyDataReady(*script, mode);
}

LoadBatch::LoadBatch(std::function<void()> beforeNotifying) : m_BeforeNotifying(std::move(beforeNotifying)) {
    if (!s_OpenBatch) s_OpenBatch = this;
}

LoadBatch::~LoadBatch() {
    if (s_OpenBatch != this) return;
    Repair();
    s_OpenBatch = nullptr;
    if (m_BeforeNotifying) m_BeforeNotifying();
    NotifyDataReady(m_Objects, kDataReadyFromFile);
}

bool LoadBatch::IsReading() {
    return s_OpenBatch != nullptr;
}

void LoadBatch::Add(Object& object) const {
    if (ObjectCast<GameObject>(&object) || ObjectCast<Component>(&object)) {
        s_OpenBatch->m_Objects.push_back(&object);
        return;
    }
    object.CheckConsistency();
    NotifyDataReady(object, kDataReadyFromFile);
}

// A component that needs siblings cannot work without a game object, and scripts could still call it.
static bool IsUnusable(Object& object) {
    const Component* component = ObjectCast<Component>(&object);
    return component && !component->GetGameObject() && !GetRequiredComponents(object.GetClassID()).empty();
}

void LoadBatch::Repair() {
    // Repairs follow references, which makes the list grow.
    for (size_t i = 0; i < m_Objects.size(); ++i) {
        Object& object = *m_Objects[i];
        if (object.IsDestroyed()) continue;
        object.CheckConsistency();
        if (IsUnusable(object)) DestroyObjectNow(&object);
    }
}
