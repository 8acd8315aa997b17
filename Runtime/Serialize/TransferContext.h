#pragma once

#include <cstdint>

#include "Runtime/Serialize/FieldType.h"
#include "Runtime/Serialize/TransferMetaFlags.h"
#include "Runtime/Utilities/EnumFlags.h"

// Flags that a transfer context carries from whoever created it.
enum TransferFlags : uint32_t {
    // The data belongs to a data file: references are stored as file and path ID, not as instance ID.
    kTransferFileData = 0x1,
    // A type tree for addressing the fields of a live object; links within the hierarchy are left out.
    kTransferBindingTree = 0x2,
    // The data has the other byte order than this machine.
    kTransferSwapped = 0x200,
};
template <>
constexpr bool kIsFlagEnum<TransferFlags> = true;

// The vocabulary that a class's field description uses, the same for every context. Derived supplies
//     TransferField(field, name, typeName, metaFlags)
//     TransferBytes(block, name, metaFlags)
// and hides the defaults below where they mean something to it.
template <class Derived>
class TransferContext {
 public:
    // Whether fields are given new values; whether they are written out.
    static constexpr bool kIsReading = false;
    static constexpr bool kIsWriting = false;

    explicit TransferContext(TransferFlags flags = {}) : m_Flags(flags) {}

    template <class T>
    void Transfer(T& field, const char* name, TransferMetaFlags metaFlags = {}) {
        Self().TransferField(field, name, FieldType<T>::GetTypeName(), metaFlags);
    }

    // For fields stored under another type name than their C++ type has, such as "SInt32" in place of "int".
    template <class T>
    void TransferAs(const char* typeName, T& field, const char* name, TransferMetaFlags metaFlags = {}) {
        Self().TransferField(field, name, typeName, metaFlags);
    }

    // A raw block of bytes: image, sound and similar data. `Block` has size(), data() and resize().
    template <class Block>
    void TransferTypelessData(Block& block, const char* name, TransferMetaFlags metaFlags = {}) {
        Self().TransferBytes(block, name, metaFlags);
    }

    // Call after every run of fields that are shorter than 4 bytes.
    void Align() {}

    // The version of the layout that the fields after it describe. Only the tolerant reader meets data of
    // other versions: IsVersion asks for an older one by its number.
    void SetVersion(int32_t version) { (void)version; }
    bool IsVersion(int32_t olderVersion) const {
        (void)olderVersion;
        return false;
    }
    bool IsCurrentVersion() const { return true; }

    bool HasFlag(TransferFlags flag) const { return (m_Flags & flag) != 0; }

 protected:
    Derived& Self() { return static_cast<Derived&>(*this); }

    TransferFlags m_Flags;
};

// References as data files store them, relative to the file that is being read or written.
void InstanceIDToSerializedFileRef(InstanceID instanceID, int32_t& fileID, int32_t& pathID);
void SerializedFileRefToInstanceID(int32_t fileID, int32_t pathID, InstanceID& instanceID);
