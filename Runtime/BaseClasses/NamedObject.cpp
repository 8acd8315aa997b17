#include "Runtime/BaseClasses/NamedObject.h"

#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(NamedObject)

template <class Context>
void NamedObject::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Name, "m_Name", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(NamedObject)
