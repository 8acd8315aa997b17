#include "Runtime/GfxDevice/TransformVertices.h"

#include "Runtime/Math/AffineColumns.h"

namespace {

template <int Size>
void CopyChannel(VertexChannelMode mode, const uint8_t*& in, uint8_t*& out) {
    if (mode == kChannelAbsent) return;
    if (mode == kChannelCopied) {
        std::memcpy(out, in, Size);
        out += Size;
    }
    in += Size;
}

}  // namespace

void TransformVertsWithChannelMask(const Matrix4x4f& matrix, const uint8_t* in, const uint8_t* inEnd,
                                   uint8_t* out, VertexChannelMode normal, VertexChannelMode color,
                                   VertexChannelMode uv, VertexChannelMode uv1) {
    constexpr int kVectorSize = 12;
    const AffineColumns columns(matrix);
    while (in < inEnd) {
        StoreFloat3(out, columns.MultiplyPoint(in));
        in += kVectorSize;
        out += kVectorSize;
        if (normal == kChannelCopied) {
            StoreFloat3(out, columns.MultiplyVector(in));
            out += kVectorSize;
        }
        if (normal != kChannelAbsent) in += kVectorSize;
        CopyChannel<4>(color, in, out);
        CopyChannel<8>(uv, in, out);
        CopyChannel<8>(uv1, in, out);
    }
}
