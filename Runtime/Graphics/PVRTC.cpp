#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

#include "Runtime/Graphics/CompressedImage.h"

// The format holds two pictures of a quarter or less of the size, one colour of each in a block, which are
// enlarged smoothly; for every pixel the blocks then say how the two are mixed. Everything wraps round at the
// edges.

namespace {

struct BlockColor {
    int32_t red, green, blue;  // 5 bits each
    int32_t alpha;             // 4 bits
};

struct Block {
    uint32_t modulation;
    bool hasModes;  // 4 bits a pixel: has transparent pixels; 2 bits a pixel: finer steps for fewer pixels
    BlockColor a, b;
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

// Colour B takes the upper half of the word. The highest bit of each half tells opaque colours.
BlockColor UnpackColorB(uint32_t word) {
    if (word >> 31) return {GetBits(word, 26, 5), GetBits(word, 21, 5), GetBits(word, 16, 5), 15};
    return {Widen4To5(GetBits(word, 24, 4)), Widen4To5(GetBits(word, 20, 4)), Widen4To5(GetBits(word, 16, 4)),
            GetBits(word, 28, 3) << 1};
}

// Colour A has one bit less for blue, since the lowest bit of the word is the mode.
BlockColor UnpackColorA(uint32_t word) {
    if (word >> 15 & 1)
        return {GetBits(word, 10, 5), GetBits(word, 5, 5), Widen4To5(GetBits(word, 1, 4)), 15};
    return {Widen4To5(GetBits(word, 8, 4)), Widen4To5(GetBits(word, 4, 4)), Widen3To5(GetBits(word, 1, 3)),
            GetBits(word, 12, 3) << 1};
}

Block UnpackBlock(const uint8_t* data) {
    uint32_t words[2];
    std::memcpy(words, data, 8);
    return {words[0], (words[1] & 1) != 0, UnpackColorA(words[1]), UnpackColorB(words[1])};
}

// Blocks lie in an order that keeps neighbours together: the bits of both coordinates alternate, y first, and
// what the longer side has over follows.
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
        for (int32_t y = 0; y < m_Image.height; ++y)
            for (int32_t x = 0; x < m_Image.width; ++x) DecodePixel(x, y, m_Image.GetRow(y) + x * 4);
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

    // One bit for each pixel; or two bits for every second one, like the black fields of a chessboard.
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

    void DecodePixel(uint32_t x, uint32_t y, uint8_t* pixel) const {
        // A block's colour is that of its middle: the pixel lies between the middles of these four.
        const uint32_t fromX = x + GetWidth() - m_BlockWidth / 2, fromY = y + GetHeight() - 2;
        const uint32_t blockX = fromX / m_BlockWidth, blockY = fromY / 4;
        const int32_t right = fromX % m_BlockWidth, up = fromY % 4;
        const Block* corners[4] = {&GetBlock(blockX, blockY), &GetBlock(blockX + 1, blockY),
                                   &GetBlock(blockX, blockY + 1), &GetBlock(blockX + 1, blockY + 1)};
        const int32_t width = m_BlockWidth;
        const int32_t shares[4] = {(width - right) * (4 - up), right * (4 - up), (width - right) * up,
                                   right * up};

        const Mix mix = m_Mixes[y * GetWidth() + x];
        // The shares add up to 16 or 32; the results fill 8 bits, by repeating their highest bits below.
        const int shift = m_BlockWidth == 4 ? 1 : 2;
        const auto blend = [&](int32_t BlockColor::*channel, bool isAlpha) {
            int32_t a = 0, b = 0;
            for (int i = 0; i < 4; ++i) {
                a += corners[i]->a.*channel * shares[i];
                b += corners[i]->b.*channel * shares[i];
            }
            const auto widen = [&](int32_t value) {
                return isAlpha ? (value >> (shift - 1)) + (value >> (shift + 3))
                               : (value >> shift) + (value >> (shift + 5));
            };
            return static_cast<uint8_t>((widen(a) * (8 - mix.weight) + widen(b) * mix.weight) / 8);
        };
        pixel[0] = blend(&BlockColor::red, false);
        pixel[1] = blend(&BlockColor::green, false);
        pixel[2] = blend(&BlockColor::blue, false);
        pixel[3] = mix.isTransparent ? 0 : blend(&BlockColor::alpha, true);
    }

    // Of the 16 pixels with two bits, the one in the middle of the block.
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
