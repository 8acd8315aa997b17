#include "Runtime/Network/NetworkViewID.h"

#include "Runtime/Network/Kit/BitStream.h"
#include "Runtime/Utilities/StringUtility.h"

namespace {
// The widths of an ID's fields, which follow the bits for the form and the type.
struct Form {
    int prefixBits;
    int sceneBits;
    int allocatedBits;
};
constexpr Form kShortForm = {4, 10, 14};
constexpr Form kLongForm = {15, 14, 29};
}  // namespace

static bool Fits(uint32_t value, int bits) {
    return value >> bits == 0;
}

static bool Fits(const NetworkViewID& id, const Form& form) {
    if (!id.IsScene()) return Fits(id.m_ID, form.allocatedBits);
    return Fits(id.m_ID, form.sceneBits) && Fits(static_cast<uint32_t>(id.levelPrefix), form.prefixBits);
}

bool NetworkViewID::IsWritable() const {
    return Fits(*this, kLongForm);
}

void NetworkViewID::Write(BitStream& stream) const {
    const bool isShort = Fits(*this, kShortForm);
    const Form& form = isShort ? kShortForm : kLongForm;
    if (!Fits(*this, form)) return;
    stream.WriteBit(!isShort);
    if (!isShort) stream.WriteBit(false);
    stream.WriteBit(!IsScene());
    if (IsScene()) stream.WriteBits(static_cast<uint32_t>(levelPrefix), form.prefixBits);
    stream.WriteBits(m_ID, IsScene() ? form.sceneBits : form.allocatedBits);
}

bool NetworkViewID::Read(BitStream& stream) {
    *this = {};
    const size_t available = stream.GetUnreadBitCount();
    bool isLong = false, isReserved = false, isAllocated = false;
    if (available < 16 || !stream.ReadBit(isLong)) return false;
    if (isLong && (available < 32 || !stream.ReadBit(isReserved))) return false;
    if (isReserved && available < 64) return false;
    if (!stream.ReadBit(isAllocated)) return false;
    m_Type = isAllocated ? kAllocatedViewID : kSceneViewID;
    // The 64-bit form is reserved, and never written.
    if (isReserved) return true;

    const Form& form = isLong ? kLongForm : kShortForm;
    uint32_t prefix = 0;
    if (!isAllocated) stream.ReadBits(prefix, form.prefixBits);
    levelPrefix = static_cast<int32_t>(prefix);
    stream.ReadBits(m_ID, isAllocated ? form.allocatedBits : form.sceneBits);
    return true;
}

std::string NetworkViewID::ToString() const {
    if (IsScene()) return FormatString("SceneID: %u Level Prefix: %d", m_ID, levelPrefix);
    return FormatString("AllocatedID: %u", m_ID);
}
