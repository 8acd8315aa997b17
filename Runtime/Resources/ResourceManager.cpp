#include "Runtime/Resources/ResourceManager.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(ResourceManager)

ResourceManager& GetResourceManager() {
    return *static_cast<ResourceManager*>(GetManagerBySlot(kResourceManagerSlot));
}

ResourceManager::Range ResourceManager::GetPathRange(const std::string& path) const {
    return m_Container.equal_range(ToLowerCopy(path));
}

template <class Context>
void ResourceManager::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Container, "m_Container", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(ResourceManager)
