#pragma once

#include <functional>
#include <span>
#include <vector>

#include "Runtime/BaseClasses/DestructionScope.h"
#include "Runtime/BaseClasses/Object.h"

// Loads game objects and components in three steps, so that no script sees a half-repaired hierarchy: all are
// read, then all links are repaired, then the data-ready calls are made. What a followed reference reads
// during the first two steps joins the batch that is open.
class LoadBatch {
 public:
    // `beforeNotifying` runs between the second and the third step.
    explicit LoadBatch(std::function<void()> beforeNotifying = {});
    // The outermost batch takes the second and third step.
    ~LoadBatch();
    LoadBatch(const LoadBatch&) = delete;
    LoadBatch& operator=(const LoadBatch&) = delete;

    // Takes an object that has just been read. Assets and managers become ready at once: reading a script
    // component already needs its script.
    void Add(Object& object) const;

    // Whether the first two steps are under way. The only script code that they run is that of constructors.
    static bool IsReading();

 private:
    void Repair();

    DestructionScope m_Scope;
    std::function<void()> m_BeforeNotifying;
    std::vector<Object*> m_Objects;
};

// Calls OnDataReady in the given order, first of the engine's own objects and then of the scripts, so that
// any Awake finds the bodies, colliders and animations of all the objects ready.
void NotifyDataReady(std::span<Object* const> objects, DataReadyMode mode);
