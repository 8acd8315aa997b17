#include "Runtime/BaseClasses/TextAsset.h"

#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(TextAsset)

template <class Context>
void TextAsset::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Script, "m_Script", kMetaInternal);
    transfer.Transfer(m_PathName, "m_PathName", kMetaInternal);
}
IMPLEMENT_ENGINE_FIELDS(TextAsset)
