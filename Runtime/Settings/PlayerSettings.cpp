#include "Runtime/Settings/PlayerSettings.h"

#include "Runtime/BaseClasses/ManagerContext.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/File.h"
#include "Runtime/Utilities/PathUtility.h"

IMPLEMENT_ENGINE_CLASS(PlayerSettings)

PlayerSettings* GetPlayerSettings() {
    return static_cast<PlayerSettings*>(PeekManagerBySlot(kPlayerSettingsSlot));
}

PlayerSettings::PlayerSettings(ObjectCreationMode mode)
    : GlobalGameManager(mode), productName(GetPathLastComponent(GetBaseDirectory())) {}

void PlayerSettings::OnDataReady(DataReadyMode) {
    CheckConsistency();
}

void PlayerSettings::CheckConsistency() {
    if (companyName.empty()) companyName = kDefaultCompanyName;
    if (productName.empty() || productName == "OrvelPlayer")
        productName = GetPathLastComponent(GetBaseDirectory());
}

void PlayerSettings::SetRunInBackground(bool value) {
    runInBackground = value;
    MarkChanged();
}

template <class Context>
void PlayerSettings::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_OverrideIPodMusic, "Override IPod Music");
    transfer.Align();
    transfer.Transfer(companyName, "companyName");
    transfer.Transfer(productName, "productName");
    transfer.Transfer(defaultScreenWidth, "defaultScreenWidth");
    transfer.Transfer(defaultScreenHeight, "defaultScreenHeight");
    transfer.Transfer(defaultScreenWidthWeb, "defaultScreenWidthWeb");
    transfer.Transfer(defaultScreenHeightWeb, "defaultScreenHeightWeb");
    transfer.Transfer(displayResolutionDialog, "displayResolutionDialog");
    transfer.Transfer(defaultIsFullScreen, "defaultIsFullScreen");
    transfer.Transfer(useAlphaInDashboard, "useAlphaInDashboard");
    transfer.Transfer(runInBackground, "runInBackground");
    transfer.Transfer(captureSingleScreen, "captureSingleScreen");
    transfer.Transfer(m_Unused, "unused");
    transfer.Align();
    transfer.Transfer(firstStreamedLevelWithResources, "firstStreamedLevelWithResources");
    transfer.Transfer(orvelRebuildLibraryVersion, "orvelRebuildLibraryVersion", kMetaInternal);
    transfer.Transfer(orvelForwardCompatibleVersion, "orvelForwardCompatibleVersion", kMetaInternal);
    transfer.Transfer(orvelStandardAssetsVersion, "orvelStandardAssetsVersion", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(PlayerSettings)
