#pragma once

// The transfer contexts: each does one thing with the fields that a class describes.
class TypeTreeBuilder;    // builds the type tree
class SafeBinaryRead;     // reads data of another layout, guided by its type tree
class NamedFieldRead;     // fills fields by name, from the JSON form of scenes and assets
class DirectBinaryWrite;  // writes the byte stream
template <bool kIsSwapped>
class DirectBinaryRead;  // reads the byte stream
using NativeBinaryRead = DirectBinaryRead<false>;
using SwappedBinaryRead = DirectBinaryRead<true>;
class PPtrVisitor;  // visits the references to other objects

// Declares a class's one field description, `Transfer`, and the operations that come from it. The source file
// defines Transfer as a template over the context and ends with IMPLEMENT_ENGINE_FIELDS(Class), which needs
// "Runtime/Serialize/Transfer.h":
//
//     template <class Context>
//     void Behaviour::Transfer(Context& transfer) {
//         Super::Transfer(transfer);
//         transfer.Transfer(m_Enabled, "m_Enabled", kMetaInternal);
//         transfer.Align();
//     }
//     IMPLEMENT_ENGINE_FIELDS(Behaviour)
#define ENGINE_FIELDS                                               \
 public:                                                            \
    template <class Context>                                        \
    void Transfer(Context& transfer);                               \
    void TransferTypeTree(TypeTreeBuilder& transfer) override;      \
    void TransferSafeRead(SafeBinaryRead& transfer) override;       \
    void TransferByName(NamedFieldRead& transfer) override;         \
    void TransferWrite(DirectBinaryWrite& transfer) override;       \
    void TransferSwappedRead(SwappedBinaryRead& transfer) override; \
    void TransferRead(NativeBinaryRead& transfer) override;         \
    void TransferRemap(PPtrVisitor& transfer) override;
