#pragma once

// Everything that a class's field description needs; included by source files only.

#include "Runtime/Serialize/MathFields.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryRead.h"
#include "Runtime/Serialize/TransferFunctions/DirectBinaryWrite.h"
#include "Runtime/Serialize/TransferFunctions/NamedFieldRead.h"
#include "Runtime/Serialize/TransferFunctions/PPtrVisitor.h"
#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"
#include "Runtime/Serialize/TransferFunctions/TypeTreeBuilder.h"

// Defines the transfer operations of a class from its description. The description is instantiated here for
// every context, for the classes derived from this one to call.
#define IMPLEMENT_ENGINE_FIELDS(Class) IMPLEMENT_ENGINE_FIELDS_AS(Class, Class::kClassName)

// For the few classes that type trees name otherwise.
#define IMPLEMENT_ENGINE_FIELDS_AS(Class, typeName)                \
    void Class::TransferTypeTree(TypeTreeBuilder& transfer) {      \
        transfer.TransferRoot(*this, typeName);                    \
    }                                                              \
    void Class::TransferSafeRead(SafeBinaryRead& transfer) {       \
        transfer.TransferRoot(*this, typeName);                    \
    }                                                              \
    void Class::TransferByName(NamedFieldRead& transfer) {         \
        Class::Transfer(transfer);                                 \
    }                                                              \
    void Class::TransferWrite(DirectBinaryWrite& transfer) {       \
        Class::Transfer(transfer);                                 \
    }                                                              \
    void Class::TransferSwappedRead(SwappedBinaryRead& transfer) { \
        Class::Transfer(transfer);                                 \
    }                                                              \
    void Class::TransferRead(NativeBinaryRead& transfer) {         \
        Class::Transfer(transfer);                                 \
    }                                                              \
    void Class::TransferRemap(PPtrVisitor& transfer) {             \
        Class::Transfer(transfer);                                 \
    }                                                              \
    template void Class::Transfer(TypeTreeBuilder&);               \
    template void Class::Transfer(SafeBinaryRead&);                \
    template void Class::Transfer(NamedFieldRead&);                \
    template void Class::Transfer(DirectBinaryWrite&);             \
    template void Class::Transfer(SwappedBinaryRead&);             \
    template void Class::Transfer(NativeBinaryRead&);              \
    template void Class::Transfer(PPtrVisitor&);
