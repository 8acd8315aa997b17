#include "Runtime/Settings/PlayerSettings.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/PathUtility.h"

IMPLEMENT_ENGINE_CLASS(PlayerSettings)

PlayerSettings* GetPlayerSettings() {
    return static_cast<PlayerSettings*>(PeekManagerBySlot(kPlayerSettingsSlot));
}

PlayerSettings::PlayerSettings(ObjectCreationMode mode)
    : GlobalGameManager(mode), m_ProductName(GetPathLastComponent(GetBaseDirectory())) {}

void PlayerSettings::OnDataReady(DataReadyMode) {
    CheckConsistency();
}

void PlayerSettings::CheckConsistency() {
    if (m_CompanyName.empty()) m_CompanyName = kDefaultCompanyName;
    if (m_ProductName.empty() || m_ProductName == "OrvelPlayer")
        m_ProductName = GetPathLastComponent(GetBaseDirectory());
}

void PlayerSettings::SetRunInBackground(bool value) {
    m_RunInBackground = value;
    MarkChanged();
}

template <class Context>
void PlayerSettings::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_OverrideIPodMusic, "Override IPod Music");
    transfer.Align();
    transfer.Transfer(m_CompanyName, "companyName");
    transfer.Transfer(m_ProductName, "productName");
    transfer.Transfer(m_DefaultScreenWidth, "defaultScreenWidth");
    transfer.Transfer(m_DefaultScreenHeight, "defaultScreenHeight");
    transfer.Transfer(m_DefaultScreenWidthWeb, "defaultScreenWidthWeb");
    transfer.Transfer(m_DefaultScreenHeightWeb, "defaultScreenHeightWeb");
    transfer.Transfer(m_DisplayResolutionDialog, "displayResolutionDialog");
    transfer.Transfer(m_DefaultIsFullScreen, "defaultIsFullScreen");
    transfer.Transfer(m_UseAlphaInDashboard, "useAlphaInDashboard");
    transfer.Transfer(m_RunInBackground, "runInBackground");
    transfer.Transfer(m_CaptureSingleScreen, "captureSingleScreen");
    transfer.Transfer(m_Unused, "unused");
    transfer.Align();
    transfer.Transfer(m_FirstStreamedLevelWithResources, "firstStreamedLevelWithResources");
    transfer.Transfer(m_OrvelRebuildLibraryVersion, "orvelRebuildLibraryVersion", kMetaInternal);
    transfer.Transfer(m_OrvelForwardCompatibleVersion, "orvelForwardCompatibleVersion", kMetaInternal);
    transfer.Transfer(m_OrvelStandardAssetsVersion, "orvelStandardAssetsVersion", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(PlayerSettings)
