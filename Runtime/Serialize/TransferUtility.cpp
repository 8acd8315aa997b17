#include "Runtime/Serialize/TransferUtility.h"

#include <algorithm>

#include "Runtime/BaseClasses/Object.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Serialize/MemoryCacher.h"
#include "Runtime/Serialize/PersistentManager.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryRead.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryWrite.h"
#include "Runtime/Serialize/TransferFunctions/PPtrVisitor.h"
#include "Runtime/Serialize/TransferFunctions/TypeTreeBuilder.h"
#include "Runtime/Utilities/Report.h"

namespace {

class RemapFunctor final : public GenerateIDFunctor {
 public:
    RemapFunctor(const InstanceIDRemap& map, RemapFlags flags) : m_Map(map), m_Flags(flags) {}

    InstanceID RemapID(InstanceID instanceID, TransferMetaFlags metaFlags) override {
        if ((metaFlags & kMetaClearWhenCloning) != 0 && (m_Flags & kRemapIsCloning) != 0) return 0;
        if ((metaFlags & kMetaKeepReference) != 0) return instanceID;
        if (const auto found = m_Map.find(instanceID); found != m_Map.end()) return found->second;
        if ((metaFlags & kMetaClearWhenUnmapped) != 0) return 0;
        if ((m_Flags & kRemapClearRunTimeObjects) != 0 && !IsInFile(instanceID)) return 0;
        return instanceID;
    }

 private:
    static bool IsInFile(InstanceID instanceID) {
        const PersistentManager* manager = GetPersistentManager();
        return manager && !manager->GetPathName(instanceID).empty();
    }

    const InstanceIDRemap& m_Map;
    RemapFlags m_Flags;
};

// Collects owned references with a work list, since a hierarchy may be too deep for recursion.
class IDCollectorFunctor final : public GenerateIDFunctor {
 public:
    explicit IDCollectorFunctor(std::set<InstanceID>& instanceIDs) : m_InstanceIDs(instanceIDs) {}

    void Collect(InstanceID instanceID) {
        RemapID(instanceID, kMetaOwnedReference);
        while (!m_Unvisited.empty()) {
            Object* object = InstanceIDToObject(m_Unvisited.back());
            m_Unvisited.pop_back();
            PPtrVisitor visitor(*this);
            if (object) object->TransferRemap(visitor);
        }
    }

    InstanceID RemapID(InstanceID instanceID, TransferMetaFlags metaFlags) override {
        if ((metaFlags & kMetaOwnedReference) == 0) return instanceID;
        const bool exists = ResolveInstanceID<Object>(instanceID) != nullptr;
        if (exists && m_InstanceIDs.insert(instanceID).second) m_Unvisited.push_back(instanceID);
        return instanceID;
    }

 private:
    std::set<InstanceID>& m_InstanceIDs;
    std::vector<InstanceID> m_Unvisited;
};

}  // namespace

void BuildObjectTypeTree(Object& object, TypeTree& tree, TransferFlags flags) {
    tree.Reset();
    const ClassRecord* record = FindClassRecord(object.GetClassID());
    TypeTreeBuilder builder(tree, flags, &object, record ? record->size : 0);
    object.TransferTypeTree(builder);
}

const TypeTree* FindTypeTreeNodeByPath(const TypeTree& root, std::string_view path) {
    const TypeTree* node = &root;
    while (true) {
        const size_t dot = path.find('.');
        const std::string_view name = path.substr(0, dot);
        const auto child =
            std::find_if(node->m_Children.begin(), node->m_Children.end(),
                         [name](const TypeTree& candidate) { return candidate.m_Name == name; });
        if (child == node->m_Children.end()) return nullptr;
        if (dot == std::string_view::npos) return &*child;
        node = &*child;
        path.remove_prefix(dot + 1);
    }
}

void WriteObjectToVector(Object& object, std::vector<uint8_t>& buffer, TransferFlags flags) {
    buffer.clear();
    MemoryCacher cache(buffer);
    DirectBinaryWrite writer(flags);
    writer.GetCursor().Open(cache, 0);
    object.TransferWrite(writer);
    const int64_t length = writer.GetCursor().Close();
    if (length != static_cast<int64_t>(buffer.size())) ReportError("Error while writing serialized data.");
}

void ReadObjectFromVector(Object& object, std::vector<uint8_t>& buffer, TransferFlags flags) {
    MemoryCacher cache(buffer);
    NativeBinaryRead reader(flags);
    reader.GetCursor().Open(cache, 0, cache.GetFileLength());
    object.TransferRead(reader);
    const int64_t length = reader.GetCursor().Close();
    if (length > static_cast<int64_t>(buffer.size())) ReportError("Error while reading serialized data.");
}

void CopySerializedState(Object& source, Object& destination) {
    std::vector<uint8_t> buffer;
    WriteObjectToVector(source, buffer);
    ReadObjectFromVector(destination, buffer);
    destination.ClearHideFlagsAndLinks();
    destination.OnDataReady(kDataReadyAtRunTime);
    destination.MarkChanged();
}

void RemapObjectReferences(Object& object, const InstanceIDRemap& map, RemapFlags flags) {
    RemapFunctor functor(map, flags);
    PPtrVisitor visitor(functor);
    object.TransferRemap(visitor);
}

void CollectReferencedIDs(Object& object, std::set<InstanceID>& instanceIDs) {
    IDCollectorFunctor(instanceIDs).Collect(object.GetInstanceID());
}

void CollectReferencedObjects(Object& object, InstanceIDRemap& map) {
    std::set<InstanceID> instanceIDs;
    CollectReferencedIDs(object, instanceIDs);
    for (const InstanceID instanceID : instanceIDs) {
        if (map.contains(instanceID)) continue;
        const Object* source = ResolveInstanceID<Object>(instanceID);
        const Object* copy = source ? ObjectFactory(source->GetClassID(), 0, kCreateRegistered) : nullptr;
        if (copy) map.emplace(instanceID, copy->GetInstanceID());
    }
}
