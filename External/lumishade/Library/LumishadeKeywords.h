#pragma once

#include <cstdint>
#include <string_view>

#include "External/lumishade/Library/Token.h"

namespace Lumishade {

enum class ScannerMode : uint8_t {
    General,
    AlphaTest,
    DepthTest,
    ColorMask,
    Texture,
    Fog,
    // After the word "matrix": a property name or a block.
    Matrix,
    MatrixBlock,
    DepthWrite,
    ColorMaterial,
    TexGen,
    Channel,
    // In the keyword table: the keyword leaves the mode as it is.
    Unchanged,
};

struct Keyword {
    // In lower case.
    std::string_view text;
    // Bit m: it is a keyword in mode m.
    uint32_t modes;
    TokenKind kind;
    int32_t value = 0;
    ScannerMode nextMode = ScannerMode::Unchanged;
};

// The longest keyword of the mode that starts the text, ignoring case; null if there is none.
const Keyword* FindKeyword(std::string_view text, ScannerMode mode);

}  // namespace Lumishade
