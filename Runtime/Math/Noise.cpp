#include "Runtime/Math/Noise.h"

#include <cmath>
#include <cstdint>

namespace {

// The permutation of Ken Perlin's reference implementation of improved noise.
constexpr uint8_t kPermutation[256] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,
    69,  142, 8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,
    94,  252, 219, 203, 117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136,
    171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122,
    60,  211, 133, 230, 220, 105, 92,  41,  55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161,
    1,   216, 80,  73,  209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130, 116, 188, 159, 86,
    164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250, 124, 123, 5,   202, 38,  147, 118, 126,
    255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,  223, 183, 170, 213,
    119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,   129, 22,  39,  253,
    19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,  242, 193,
    238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,
    222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};

constexpr bool IsPermutation() {
    bool seen[256] = {};
    for (const uint8_t value : kPermutation) {
        if (seen[value]) return false;
        seen[value] = true;
    }
    return true;
}
static_assert(IsPermutation());

int Permute(int index) {
    return kPermutation[index & 255];
}

// The dot product of (x, y, 0) with one of the twelve directions to a cube's edges.
float Gradient(int hash, float x, float y) {
    const int h = hash & 15;
    const float u = h < 8 ? x : y;
    const float v = h < 4 ? y : h == 12 || h == 14 ? x : 0;
    return (h & 1 ? -u : u) + (h & 2 ? -v : v);
}

float Fade(float t) {
    return t * t * t * (t * (6 * t - 15) + 10);
}

}  // namespace

float PerlinNoise2(float x, float y) {
    // The lattice repeats, and a cell's number has to fit an int.
    x = std::fmod(std::abs(x), 256.0f);
    y = std::fmod(std::abs(y), 256.0f);
    const int cellX = static_cast<int>(x);
    const int cellY = static_cast<int>(y);
    x -= static_cast<float>(cellX);
    y -= static_cast<float>(cellY);
    const float fadeX = Fade(x), fadeY = Fade(y);

    const int left = Permute(cellX) + cellY;
    const int right = Permute(cellX + 1) + cellY;
    const auto blendRow = [&](int row) {
        const float a = Gradient(Permute(Permute(left + row)), x, y - static_cast<float>(row));
        const float b = Gradient(Permute(Permute(right + row)), x - 1, y - static_cast<float>(row));
        return a + fadeX * (b - a);
    };
    const float bottom = blendRow(0);
    const float top = blendRow(1);
    return bottom + fadeY * (top - bottom);
}

float PerlinNoiseNormalized(float x, float y) {
    return (PerlinNoise2(x, y) + 0.69f) / 1.483f;
}
