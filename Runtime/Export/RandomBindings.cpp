#include <chrono>
#include <cmath>

#include "Platform/Clock.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Random.h"
#include "Runtime/Math/Vector2.h"

// Only scripts use this generator, so a game that sets the seed gets a reproducible sequence.
static Rand s_ScriptRandom;

static uint32_t GetFirstSeed() {
    // With recorded input, so that the same input gives the same run.
    constexpr uint32_t kFixedSeed = 12345;
    if (Platform::IsClockDrivenByFrames()) return kFixedSeed;
    // Seeds that lie close together, like the seconds of two starts, begin with nearly the same number.
    const std::chrono::nanoseconds now = std::chrono::system_clock::now().time_since_epoch();
    return static_cast<uint32_t>(now.count());
}

// A draw has only 15 bits, so large ranges take several. The count must not be 0.
static uint32_t DrawBelow(uint32_t count) {
    constexpr int kBitsPerDraw = 15;
    uint64_t draw = s_ScriptRandom.Get();
    for (uint64_t reach = 1 << kBitsPerDraw; reach < count; reach <<= kBitsPerDraw)
        draw = draw << kBitsPerDraw | s_ScriptRandom.Get();
    return static_cast<uint32_t>(draw % count);
}

// The end is exclusive, whether it is above or below the start.
static int32_t RandomRangeInt(int32_t begin, int32_t end) {
    if (begin == end) return begin;
    // Unsigned, since the distance may overflow a signed integer.
    const uint32_t from = static_cast<uint32_t>(begin);
    const uint32_t to = static_cast<uint32_t>(end);
    return static_cast<int32_t>(begin < end ? from + DrawBelow(to - from) : from - DrawBelow(from - to));
}

static Quaternionf GetRandomRotation() {
    Quaternionf rotation;
    rotation.x = RandomRange(s_ScriptRandom, -1, 1);
    rotation.y = RandomRange(s_ScriptRandom, -1, 1);
    rotation.z = RandomRange(s_ScriptRandom, -1, 1);
    rotation.w = RandomRange(s_ScriptRandom, -1, 1);
    return QuaternionNormalize(rotation);
}

static void GetRandomUnitCircle(Vector2f& result) {
    const float angle = RandomRange(s_ScriptRandom, 0, 2 * kPI);
    // The root makes the distribution uniform.
    const float radius = std::sqrt(s_ScriptRandom.GetFloat());
    result = {radius * std::cos(angle), radius * std::sin(angle)};
}

static const InternalCalls s_RandomCalls([] {
    s_ScriptRandom.state = GetFirstSeed();
    BindProperty<"OrvelEngine.Random", "seed", [] { return static_cast<int32_t>(s_ScriptRandom.state); },
                 [](int32_t seed) { s_ScriptRandom.state = static_cast<uint32_t>(seed); }>();
    Bind<"OrvelEngine.Random::get_value", [] { return s_ScriptRandom.GetFloat(); }>();
    Bind<"OrvelEngine.Random::INTERNAL_CALL_Range",
         [](float min, float max) { return RandomRange(s_ScriptRandom, min, max); }>();
    Bind<"OrvelEngine.Random::INTERNAL_CALL_RandomRangeInt", &RandomRangeInt>();
    Bind<"OrvelEngine.Random::get_insideUnitSphere",
         [] { return RandomPointInsideUnitSphere(s_ScriptRandom); }>();
    Bind<"OrvelEngine.Random::get_onUnitSphere", [] { return RandomUnitVector(s_ScriptRandom); }>();
    Bind<"OrvelEngine.Random::INTERNAL_CALL_GetRandomUnitCircle", &GetRandomUnitCircle>();
    Bind<"OrvelEngine.Random::get_rotation", &GetRandomRotation>();
});
