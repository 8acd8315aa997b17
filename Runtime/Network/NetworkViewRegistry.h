#pragma once

#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Network/NetworkViewList.h"
#include "Runtime/Utilities/IntrusiveList.h"

class NetworkView;

// All network views. They add and remove themselves.
class NetworkViewRegistry {
 public:
    IntrusiveList<NetworkView>& GetAllViews() { return m_AllViews; }
    // These two hold only enabled views.
    NetworkViewList& GetSynchronizedViews() { return m_SynchronizedViews; }
    NetworkViewList& GetUnsynchronizedViews() { return m_UnsynchronizedViews; }

    // Finds an enabled view; reports an error and returns null when there is none.
    NetworkView* ViewIDToNetworkView(const NetworkViewID& viewID);
    NetworkViewID AllocateSceneViewID();
    // Returns the ID, or a new scene ID when it is not a valid one or another view has it.
    NetworkViewID ValidateSceneViewID(const NetworkView& view, const NetworkViewID& viewID);

 private:
    IntrusiveList<NetworkView> m_AllViews;
    NetworkViewList m_SynchronizedViews;
    NetworkViewList m_UnsynchronizedViews;
};
