#pragma once

#include <unordered_map>

#include "Runtime/Network/NetworkViewID.h"
#include "Runtime/Utilities/IntrusiveList.h"

class NetworkView;

// Network views in the order of their arrival, with a lookup by view ID in constant time. Several may have
// the same ID, above all the unassigned one.
class NetworkViewList {
 public:
    // A view's membership of at most one list; it leaves the list when it is destroyed.
    class Entry {
     public:
        explicit Entry(NetworkView* view) : m_OrderNode(view), m_IDNode(view) {}
        ~Entry() { Unlink(); }

        void Unlink();
        void SetViewID(const NetworkViewID& viewID);

     private:
        friend class NetworkViewList;
        void LeaveIndex();

        // Valid while the nodes are linked.
        NetworkViewList* m_List = nullptr;
        NetworkViewID m_ViewID;
        IntrusiveListNode<NetworkView> m_OrderNode;
        IntrusiveListNode<NetworkView> m_IDNode;
    };

    void Append(Entry& entry, const NetworkViewID& viewID);
    // Returns the first view with the ID, or null.
    NetworkView* Find(const NetworkViewID& viewID, const NetworkView* except = nullptr);

    auto begin() { return m_Views.begin(); }
    auto end() { return m_Views.end(); }

 private:
    struct HashViewID {
        size_t operator()(const NetworkViewID& viewID) const { return viewID.m_ID; }
    };

    IntrusiveList<NetworkView> m_Views;
    std::unordered_map<NetworkViewID, IntrusiveList<NetworkView>, HashViewID> m_ViewsByID;
};
