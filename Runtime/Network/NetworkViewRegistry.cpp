#include "Runtime/Network/NetworkViewRegistry.h"

#include <algorithm>

#include "Runtime/Network/NetworkReport.h"
#include "Runtime/Network/NetworkView.h"

NetworkView* NetworkViewRegistry::ViewIDToNetworkView(const NetworkViewID& viewID) {
    // Any number of views may have no ID.
    if (viewID.IsAssigned())
        for (NetworkViewList* views : {&m_SynchronizedViews, &m_UnsynchronizedViews})
            if (NetworkView* view = views->Find(viewID)) return view;
    NetworkFailure("View ID %s not found during lookup. Strange behaviour may occur",
                   viewID.ToString().c_str());
    return nullptr;
}

NetworkViewID NetworkViewRegistry::AllocateSceneViewID() {
    uint32_t highest = 0;
    for (const NetworkView& view : m_AllViews)
        if (view.GetViewID().IsScene()) highest = std::max(highest, view.GetViewID().m_ID);
    return NetworkViewID::Scene(highest + 1);
}

NetworkViewID NetworkViewRegistry::ValidateSceneViewID(const NetworkView& view, const NetworkViewID& viewID) {
    const bool isTaken = m_SynchronizedViews.Find(viewID, &view) || m_UnsynchronizedViews.Find(viewID, &view);
    if (viewID.IsScene() && viewID.m_ID != 0 && !isTaken) return viewID;
    NetworkNotice("Fixing invalid scene view ID %s", viewID.ToString().c_str());
    return AllocateSceneViewID();
}
