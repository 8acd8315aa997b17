#include "Tests/Serialize/TestObjects.h"

#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Sample)
IMPLEMENT_ENGINE_CLASS(OldSample)

template <class Context>
void Sample::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Flag, "m_Flag");
    transfer.Align();
    transfer.Transfer(m_Short, "m_Short");
    transfer.Align();
    transfer.Transfer(m_Number, "m_Number");
    transfer.Transfer(m_Double, "m_Double");
    transfer.Transfer(m_Position, "m_Position");
    transfer.Transfer(m_Floats, "m_Floats");
    transfer.Transfer(m_Bytes, "m_Bytes");
    transfer.Transfer(m_Strings, "m_Strings");
    transfer.Transfer(m_Points, "m_Points");
    transfer.Transfer(m_Counts, "m_Counts");
    transfer.Transfer(m_Friend, "m_Friend");
    transfer.Transfer(m_Owned, "m_Owned", kMetaOwnedReference);
    transfer.Transfer(m_OnlyInClones, "m_OnlyInClones", kMetaClearWhenUnmapped);
    transfer.TransferTypelessData(m_Block, "m_Block");
}
IMPLEMENT_ENGINE_FIELDS(Sample)

template <class Context>
void OldSample::Transfer(Context& transfer) {
    transfer.Transfer(m_Strings, "m_Strings");
    transfer.Transfer(m_Floats, "m_Floats");
    transfer.Transfer(m_Forgotten, "m_Forgotten");
    transfer.Transfer(m_Number, "m_Number");
    transfer.Align();
    transfer.Transfer(m_Points, "m_Points");
    transfer.Transfer(m_Flag, "m_Flag");
    transfer.Align();
    transfer.Transfer(m_OldDouble, "m_OldDouble");
    Super::Transfer(transfer);
}
IMPLEMENT_ENGINE_FIELDS(OldSample)

void Sample::Fill() {
    SetName("five!");
    m_Flag = true;
    m_Short = -2;
    m_Number = 0x01020304;
    m_Double = 1.0 / 3.0;
    m_Position = Vector3f(1.5f, -2.5f, 3.5f);
    m_Floats = {0.25f, -8.0f};
    m_Bytes = {1, 2, 3};
    m_Strings = {"", "a", "four", "longer"};
    m_Points = {Vector3f(1, 2, 3), Vector3f(4, 5, 6)};
    m_Counts = {{"one", 1}, {"two", 2}};
    m_Block = {9, 8, 7, 6, 5};
}
