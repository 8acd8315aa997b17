#include "Runtime/BaseClasses/DestructionScope.h"

#include <utility>
#include <vector>

#include "Runtime/BaseClasses/Object.h"

namespace {
struct Garbage {
    std::vector<Object*> objects;
    std::vector<std::shared_ptr<const void>> data;
};
}  // namespace

static int s_OpenScopeCount = 0;

static Garbage& GetGarbage() {
    // Never destroyed: the destructors of static objects may still destroy engine objects.
    static Garbage& garbage = *new Garbage;
    return garbage;
}

DestructionScope::DestructionScope() {
    ++s_OpenScopeCount;
}

DestructionScope::~DestructionScope() {
    // The scope stays open while it frees, since a freed shader pass destroys its script.
    Garbage& garbage = GetGarbage();
    while (s_OpenScopeCount == 1 && !(garbage.objects.empty() && garbage.data.empty())) {
        const Garbage freed = std::exchange(garbage, {});
        for (Object* object : freed.objects) delete object;
    }
    --s_OpenScopeCount;
}

bool DestructionScope::IsOpen() {
    return s_OpenScopeCount > 0;
}

void DestructionScope::DeleteLater(Object* object) const {
    GetGarbage().objects.push_back(object);
}

void DestructionScope::ReleaseLater(std::shared_ptr<const void> data) const {
    GetGarbage().data.push_back(std::move(data));
}
