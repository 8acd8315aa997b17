#include "Runtime/Resources/AssetBundle.h"

#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(AssetBundle)

AssetBundle::Range AssetBundle::GetPathRange(const std::string& name) const {
    return m_Container.equal_range(ToLowerCopy(name));
}

void AssetBundle::Unload() {
    ReportError("Resource file has already been unloaded.");
}

template <class Context>
void AssetBundle::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    if (transfer.IsVersion(1)) {
        // Version 1 has plain references and no preload table.
        std::multimap<std::string, PPtr<Object>> references;
        transfer.Transfer(references, "m_Container", kMetaLookupTable);
        m_Container.clear();
        for (const auto& [name, asset] : references) m_Container.emplace(name, AssetInfo{0, 0, asset});
        m_MainAsset = {};
        transfer.Transfer(m_MainAsset.asset, "m_MainAsset", kMetaLookupTable);
        return;
    }
    transfer.Transfer(m_PreloadTable, "m_PreloadTable", kMetaLookupTable);
    transfer.Transfer(m_Container, "m_Container", kMetaLookupTable);
    transfer.Transfer(m_MainAsset, "m_MainAsset", kMetaLookupTable);
}
IMPLEMENT_ENGINE_FIELDS(AssetBundle)
