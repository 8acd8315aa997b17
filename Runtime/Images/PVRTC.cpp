#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <vector>

#include "Runtime/Images/CompressedImage.h"

// PVRTC stores two low-resolution images, one pixel of each in a block, which are upscaled bilinearly. Each
// block's modulation bits say how the two are mixed for every pixel. Everything wraps at the edges.

namespace {

// Red, green, blue and alpha of colour A, then of colour B: 5 bits for each colour channel, 4 for alpha.
using ColorPair = std::array<int32_t, 8>;

struct Block {
    uint32_t modulation;
    bool hasModes;  // 4 bits a pixel: has transparent pixels; 2 bits a pixel: checkerboard modulation
    ColorPair colors;
};

int32_t GetBits(uint32_t word, int lowest, int count) {
    return static_cast<int32_t>(word >> lowest & ((1u << count) - 1));
}

int32_t Widen4To5(int32_t value) {
    return value << 1 | value >> 3;
}

int32_t Widen3To5(int32_t value) {
    return value << 2 | value >> 1;
}

// The lower half of the word holds colour A, which has one bit less for blue, since the lowest bit is the
// mode. The highest bit of each half marks an opaque colour.
ColorPair UnpackColors(uint32_t word) {
    ColorPair colors;
    if (word >> 15 & 1) {
        colors = {GetBits(word, 10, 5), GetBits(word, 5, 5), Widen4To5(GetBits(word, 1, 4)), 15};
    } else {
        colors = {Widen4To5(GetBits(word, 8, 4)), Widen4To5(GetBits(word, 4, 4)),
                  Widen3To5(GetBits(word, 1, 3)), GetBits(word, 12, 3) << 1};
    }
    if (word >> 31) {
        colors[4] = GetBits(word, 26, 5);
        colors[5] = GetBits(word, 21, 5);
        colors[6] = GetBits(word, 16, 5);
        colors[7] = 15;
    } else {
        colors[4] = Widen4To5(GetBits(word, 24, 4));
        colors[5] = Widen4To5(GetBits(word, 20, 4));
        colors[6] = Widen4To5(GetBits(word, 16, 4));
        colors[7] = GetBits(word, 28, 3) << 1;
    }
    return colors;
}

Block UnpackBlock(const uint8_t* data) {
    uint32_t words[2];
    std::memcpy(words, data, 8);
    return {words[0], (words[1] & 1) != 0, UnpackColors(words[1])};
}

// Blocks are in Morton order: the bits of both coordinates alternate, y first, followed by the remaining bits
// of the longer side.
size_t GetBlockIndex(uint32_t x, uint32_t y, uint32_t columns, uint32_t rows) {
    const int sharedBits = std::countr_zero(std::min(columns, rows));
    size_t index = 0;
    for (int bit = 0; bit < sharedBits; ++bit)
        index |= static_cast<size_t>(y >> bit & 1) << (2 * bit) | static_cast<size_t>(x >> bit & 1)
                                                                      << (2 * bit + 1);
    return index | static_cast<size_t>((columns > rows ? x : y) >> sharedBits) << (2 * sharedBits);
}

// How much of colour B a pixel has, in eighths, and whether it is transparent.
struct Mix {
    uint8_t weight;
    bool isTransparent;
};

class Decoder {
 public:
    Decoder(bool hasTwoBits, const uint8_t* data, const ImageView& image)
        : m_BlockWidth(hasTwoBits ? 8 : 4),
          m_Columns(std::bit_ceil(std::max<uint32_t>((image.width + m_BlockWidth - 1) / m_BlockWidth, 2))),
          m_Rows(std::bit_ceil(std::max<uint32_t>((image.height + 3) / 4, 2))),
          m_Image(image) {
        m_Blocks.reserve(static_cast<size_t>(m_Columns) * m_Rows);
        for (uint32_t y = 0; y < m_Rows; ++y)
            for (uint32_t x = 0; x < m_Columns; ++x)
                m_Blocks.push_back(UnpackBlock(data + GetBlockIndex(x, y, m_Columns, m_Rows) * 8));
        FindMixes();
    }

    void Decode() const {
        for (uint32_t y = 0; y < m_Rows; ++y)
            for (uint32_t x = 0; x < m_Columns; ++x) DecodeBetween(x, y);
    }

 private:
    const Block& GetBlock(uint32_t x, uint32_t y) const {
        return m_Blocks[(y & (m_Rows - 1)) * m_Columns + (x & (m_Columns - 1))];
    }
    uint32_t GetWidth() const { return m_Columns * m_BlockWidth; }
    uint32_t GetHeight() const { return m_Rows * 4; }
    Mix& GetMix(uint32_t x, uint32_t y) {
        return m_Mixes[(y & (GetHeight() - 1)) * GetWidth() + (x & (GetWidth() - 1))];
    }

    void FindMixes() {
        m_Mixes.resize(static_cast<size_t>(GetWidth()) * GetHeight());
        for (uint32_t y = 0; y < m_Rows; ++y) {
            for (uint32_t x = 0; x < m_Columns; ++x) {
                if (m_BlockWidth == 4)
                    FindMixesOf4Bits(x, y);
                else
                    FindMixesOf2Bits(x, y);
            }
        }
        if (m_BlockWidth == 8) FillGaps();
    }

    void FindMixesOf4Bits(uint32_t blockX, uint32_t blockY) {
        static constexpr Mix kMixes[2][4] = {{{0, false}, {3, false}, {5, false}, {8, false}},
                                             {{0, false}, {4, false}, {4, true}, {8, false}}};
        const Block& block = GetBlock(blockX, blockY);
        for (uint32_t i = 0; i < 16; ++i)
            GetMix(blockX * 4 + i % 4, blockY * 4 + i / 4) =
                kMixes[block.hasModes][block.modulation >> (2 * i) & 3];
    }

    // One bit for each pixel, or two bits for every second one in a checkerboard pattern.
    void FindMixesOf2Bits(uint32_t blockX, uint32_t blockY) {
        static constexpr uint8_t kWeights[4] = {0, 3, 5, 8};
        const Block& block = GetBlock(blockX, blockY);
        if (!block.hasModes) {
            for (uint32_t i = 0; i < 32; ++i)
                GetMix(blockX * 8 + i % 8, blockY * 4 + i / 8).weight = (block.modulation >> i & 1) * 8;
            return;
        }
        for (uint32_t i = 0; i < 16; ++i) {
            const uint32_t y = i / 4, x = i % 4 * 2 + (y & 1);
            uint32_t value = block.modulation >> (2 * i) & 3;
            // The first pixel's low bit, and with it that of a pixel in the middle, says how gaps are filled.
            if (i == 0 || (i == kMiddle && (block.modulation & 1))) value = (value & 2) | value >> 1;
            GetMix(blockX * 8 + x, blockY * 4 + y).weight = kWeights[value];
        }
    }

    void FillGaps() {
        for (uint32_t y = 0; y < GetHeight(); ++y) {
            for (uint32_t x = 0; x < GetWidth(); ++x) {
                const Block& block = GetBlock(x / 8, y / 4);
                if (!block.hasModes || ((x ^ y) & 1) == 0) continue;
                const uint32_t across = GetMix(x - 1, y).weight + GetMix(x + 1, y).weight;
                const uint32_t upright = GetMix(x, y - 1).weight + GetMix(x, y + 1).weight;
                uint32_t weight;
                if ((block.modulation & 1) == 0)
                    weight = (across + upright + 2) / 4;
                else if (block.modulation >> (2 * kMiddle) & 1)
                    weight = (upright + 1) / 2;
                else
                    weight = (across + 1) / 2;
                GetMix(x, y).weight = weight;
            }
        }
    }

    // A block's colours are those of its middle. This fills the pixels from there to the middle of the next
    // block.
    void DecodeBetween(uint32_t blockX, uint32_t blockY) const {
        const ColorPair& lowerLeft = GetBlock(blockX, blockY).colors;
        const ColorPair& lowerRight = GetBlock(blockX + 1, blockY).colors;
        const ColorPair& upperLeft = GetBlock(blockX, blockY + 1).colors;
        const ColorPair& upperRight = GetBlock(blockX + 1, blockY + 1).colors;
        const int32_t blockWidth = m_BlockWidth;
        for (int32_t up = 0; up < 4; ++up) {
            const uint32_t y = (blockY * 4 + 2 + up) & (GetHeight() - 1);
            if (y >= static_cast<uint32_t>(m_Image.height)) continue;
            ColorPair colors, step;
            for (int i = 0; i < 8; ++i) {
                const int32_t left = lowerLeft[i] * (4 - up) + upperLeft[i] * up;
                step[i] = lowerRight[i] * (4 - up) + upperRight[i] * up - left;
                colors[i] = left * blockWidth;
            }
            for (int32_t right = 0; right < blockWidth; ++right) {
                const uint32_t x = (blockX * m_BlockWidth + m_BlockWidth / 2 + right) & (GetWidth() - 1);
                if (x < static_cast<uint32_t>(m_Image.width))
                    MixColors(colors, m_Mixes[y * GetWidth() + x], m_Image.GetRow(y) + x * 4);
                for (int i = 0; i < 8; ++i) colors[i] += step[i];
            }
        }
    }

    // The enlarged colours have 4 bits more than the block's, or 5 with wide blocks. They are brought to 8
    // bits by repeating their highest bits below.
    void MixColors(const ColorPair& colors, Mix mix, uint8_t* pixel) const {
        const int shift = m_BlockWidth == 4 ? 1 : 2;
        int32_t wide[8];
        for (int i = 0; i < 8; ++i) wide[i] = (colors[i] >> shift) + (colors[i] >> (shift + 5));
        for (int i = 3; i < 8; i += 4) wide[i] = (colors[i] >> (shift - 1)) + (colors[i] >> (shift + 3));
        for (int i = 0; i < 4; ++i) pixel[i] = (wide[i] * (8 - mix.weight) + wide[i + 4] * mix.weight) / 8;
        if (mix.isTransparent) pixel[3] = 0;
    }

    // The index of the block's centre among the 16 pixels that have two bits.
    static constexpr uint32_t kMiddle = 10;

    uint32_t m_BlockWidth;
    uint32_t m_Columns;
    uint32_t m_Rows;
    ImageView m_Image;
    std::vector<Block> m_Blocks;
    std::vector<Mix> m_Mixes;
};

}  // namespace

void DecodePVRTC(TextureFormat format, const uint8_t* data, const ImageView& image) {
    const bool hasTwoBits = format == kTextureFormatPVRTC_RGB2 || format == kTextureFormatPVRTC_RGBA2;
    Decoder(hasTwoBits, data, image).Decode();
}
