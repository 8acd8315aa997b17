#include "Runtime/Network/NetworkViewList.h"

void NetworkViewList::Entry::LeaveIndex() {
    if (!m_IDNode.IsLinked()) return;
    m_IDNode.Unlink();
    if (m_List->m_ViewsByID.at(m_ViewID).IsEmpty()) m_List->m_ViewsByID.erase(m_ViewID);
}

void NetworkViewList::Entry::Unlink() {
    LeaveIndex();
    m_OrderNode.Unlink();
}

void NetworkViewList::Entry::SetViewID(const NetworkViewID& viewID) {
    if (!m_OrderNode.IsLinked()) return;
    LeaveIndex();
    m_ViewID = viewID;
    m_List->m_ViewsByID[viewID].Append(m_IDNode);
}

void NetworkViewList::Append(Entry& entry, const NetworkViewID& viewID) {
    entry.Unlink();
    entry.m_List = this;
    m_Views.Append(entry.m_OrderNode);
    entry.SetViewID(viewID);
}

NetworkView* NetworkViewList::Find(const NetworkViewID& viewID, const NetworkView* except) {
    const auto views = m_ViewsByID.find(viewID);
    if (views == m_ViewsByID.end()) return nullptr;
    for (NetworkView& view : views->second)
        if (&view != except) return &view;
    return nullptr;
}
