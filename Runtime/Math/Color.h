#pragma once

#include <cstdint>

struct ColorRGBA32;

// Channels run from 0 to 1.
struct ColorRGBAf {
    float r = 0, g = 0, b = 0, a = 0;

    static constexpr ColorRGBAf FromColorRGBA32(const ColorRGBA32& color);
    // Extrapolates when t lies outside 0 to 1.
    static constexpr ColorRGBAf Lerp(const ColorRGBAf& a, const ColorRGBAf& b, float t);

    constexpr bool operator==(const ColorRGBAf&) const = default;
};

constexpr ColorRGBAf operator+(const ColorRGBAf& a, const ColorRGBAf& b) {
    return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
}
constexpr ColorRGBAf operator*(const ColorRGBAf& a, const ColorRGBAf& b) {
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}
constexpr ColorRGBAf operator*(const ColorRGBAf& c, float s) {
    return {c.r * s, c.g * s, c.b * s, c.a * s};
}

// Limits the channels to 0 to 1. NaN gives 0.
constexpr ColorRGBAf ClampColor(const ColorRGBAf& c) {
    const auto clamp = [](float f) { return f > 0 ? (f < 1 ? f : 1) : 0; };
    return {clamp(c.r), clamp(c.g), clamp(c.b), clamp(c.a)};
}

// Channels are bytes in memory in the order r, g, b, a, on every machine.
struct ColorRGBA32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;

    static constexpr ColorRGBA32 FromColorRGBAf(const ColorRGBAf& color);
    // The weight runs from 0, which gives a, to 256, which gives b.
    static constexpr ColorRGBA32 Lerp(const ColorRGBA32& a, const ColorRGBA32& b, int weight);

    constexpr bool operator==(const ColorRGBA32&) const = default;
};

// Maps 0 to 1 onto 0 to 255, rounded and clamped. NaN gives 0.
constexpr uint8_t FloatToColorByte(float f) {
    if (!(f > 0)) return 0;
    return static_cast<uint8_t>(0.5f + (f < 1 ? f : 1) * 255);
}

constexpr ColorRGBAf ColorRGBAf::FromColorRGBA32(const ColorRGBA32& color) {
    return {color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f};
}

constexpr ColorRGBAf ColorRGBAf::Lerp(const ColorRGBAf& a, const ColorRGBAf& b, float t) {
    return a * (1 - t) + b * t;
}

constexpr ColorRGBA32 ColorRGBA32::FromColorRGBAf(const ColorRGBAf& color) {
    return {FloatToColorByte(color.r), FloatToColorByte(color.g), FloatToColorByte(color.b),
            FloatToColorByte(color.a)};
}

constexpr ColorRGBA32 ColorRGBA32::Lerp(const ColorRGBA32& a, const ColorRGBA32& b, int weight) {
    // The shift rounds down for falling channels too.
    const auto channel = [weight](int from, int to) {
        return static_cast<uint8_t>(from + (((to - from) * weight) >> 8));
    };
    return {channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b), channel(a.a, b.a)};
}

inline constexpr ColorRGBA32 kOpaqueWhite{255, 255, 255, 255};
