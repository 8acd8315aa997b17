#pragma once

#include <cstdint>
#include <string_view>

#include "External/lumishade/Library/Token.h"

namespace Lumishade {

enum class ScannerMode : uint8_t {
    kGeneral,
    kAlphaTest,
    kDepthTest,
    kColorMask,
    kTexture,
    kFog,
    // After the word "matrix": a property name or a block.
    kMatrix,
    kMatrixBlock,
    kDepthWrite,
    kColorMaterial,
    kTexGen,
    kChannel,
    // In the keyword table: the keyword leaves the mode as it is.
    kUnchanged,
};

struct Keyword {
    // In lower case.
    std::string_view text;
    // Bit m: it is a keyword in mode m.
    uint32_t modes;
    TokenKind kind;
    int32_t value = 0;
    ScannerMode nextMode = ScannerMode::kUnchanged;
};

// The longest keyword of the mode that starts the text, ignoring case; null if there is none.
const Keyword* FindKeyword(std::string_view text, ScannerMode mode);

}  // namespace Lumishade
