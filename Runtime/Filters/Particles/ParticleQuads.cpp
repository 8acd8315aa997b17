#include "Runtime/Filters/Particles/ParticleQuads.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Filters/Lines/LineStrip.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"

void SortParticlesBackToFront(Particles& particles, const Matrix4x4f& toCamera) {
    struct SortKey {
        float depth;
        uint32_t index;
    };
    // Static, to reuse the memory.
    static std::vector<SortKey> order;
    static Particles sorted;

    const Vector3f axis{toCamera.Get(2, 0), toCamera.Get(2, 1), toCamera.Get(2, 2)};
    order.clear();
    for (const Vector3f& position : particles.positions) {
        const float depth = Dot(axis, position);
        // Scripts may have set NaN positions.
        order.push_back({std::isnan(depth) ? 0 : depth, static_cast<uint32_t>(order.size())});
    }
    // The previous frame's order is often still right.
    const auto isFurther = [](const SortKey& a, const SortKey& b) { return a.depth < b.depth; };
    if (std::is_sorted(order.begin(), order.end(), isFurther)) return;
    std::stable_sort(order.begin(), order.end(), isFurther);
    sorted.Resize(0);
    for (const SortKey& key : order) sorted.Add(particles.positions[key.index], particles.data[key.index]);
    std::copy(sorted.positions.begin(), sorted.positions.end(), particles.positions.begin());
    std::copy(sorted.data.begin(), sorted.data.end(), particles.data.begin());
}

namespace {

// The corners in camera space, clockwise from the upper left.
struct Quad {
    Vector3f corners[4];
};

// `right` and `up` are half the quad's width and height.
Quad MakeQuad(const Vector3f& center, const Vector3f& right, const Vector3f& up) {
    return {{center - right + up, center + right + up, center + right - up, center - right - up}};
}

// Builds the quads of all render modes. Unused curves leave the size unchanged.
class QuadBuilder {
 public:
    QuadBuilder(const ParticleView& view, const ParticleRenderer& renderer, float maxEnergy)
        : m_View(view), m_Renderer(renderer), m_MaxEnergy(maxEnergy) {
        if (renderer.renderMode == kVerticalBillboard) {
            SetOrientation(NormalizeVector3fSafe(Vector3f::Cross(Vector3f::yAxis, view.cameraForward)),
                           Vector3f::yAxis);
        } else {
            SetOrientation(Vector3f::xAxis, Vector3f::zAxis);
        }
    }

    Quad Billboard(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f center = m_View.toCamera.MultiplyPoint3(position);
        const float half = GetHalfSize(particle.size, center.z);
        return MakeQuad(center, {half, 0, 0}, {0, half, 0});
    }

    Quad BillboardByCurves(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f center = m_View.toCamera.MultiplyPoint3(position);
        const CurveValues values = EvaluateCurves(particle, 1);
        const float halfWidth = GetHalfSize(particle.size * values.width, center.z);
        const float halfHeight = GetHalfSize(particle.size * values.height, center.z);
        return MakeRotatedQuad(center, Vector3f::xAxis, Vector3f::yAxis, halfWidth, halfHeight, values.angle);
    }

    Quad Oriented(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f center = m_View.toCamera.MultiplyPoint3(position);
        const float half = GetHalfSize(particle.size, center.z);
        return MakeQuad(center, m_Right * half, m_Up * half);
    }

    // Oriented quads add the curve values to the size, where billboards multiply.
    Quad OrientedByCurves(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f center = m_View.toCamera.MultiplyPoint3(position);
        const CurveValues values = EvaluateCurves(particle, 0);
        const float halfWidth = GetHalfSize(particle.size + values.width, center.z);
        const float halfHeight = GetHalfSize(particle.size + values.height, center.z);
        return MakeRotatedQuad(center, m_Right, m_Up, halfWidth, halfHeight, values.angle);
    }

    Quad Stretched(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f stretch = GetStretch(particle);
        const Vector3f head = m_View.toCamera.MultiplyPoint3(position);
        const Vector3f tail = m_View.toCamera.MultiplyPoint3(position - stretch);
        const Vector3f side = GetEdgeOffset(head, head - tail, GetHalfSize(particle.size, tail.z));
        return {{head + side, tail + side, tail - side, head - side}};
    }

    Quad StretchedForward(const Vector3f& position, const ParticleData& particle) const {
        const Vector3f stretch = GetStretch(particle);
        const Vector3f head = m_View.toCamera.MultiplyPoint3(position);
        const Vector3f front = m_View.toCamera.MultiplyPoint3(position + stretch);
        Vector3f direction{front.x - head.x, front.y - head.y, 0};
        // The particle moves along the view direction.
        if (SqrMagnitude(direction) < Vector3f::epsilon) direction = Vector3f::xAxis;
        const Vector3f side = Vector3f{-direction.y, direction.x, 0} *
                              (GetHalfSize(particle.size, front.z) / Magnitude(direction));
        return {{head + side, front + side, front - side, head - side}};
    }

 private:
    struct CurveValues {
        float width, height;
        float angle;  // radians, clockwise
    };

    void SetOrientation(const Vector3f& right, const Vector3f& up) {
        m_Right = m_View.toCamera.MultiplyVector3(right);
        m_Up = m_View.toCamera.MultiplyVector3(up);
    }

    float GetHalfSize(float size, float z) const { return std::min(size, m_View.GetSizeLimit(z)) / 2; }

    // The vector from one end of a stretched particle to the other.
    Vector3f GetStretch(const ParticleData& particle) const {
        const Vector3f velocity = particle.velocity - m_View.cameraVelocity * m_Renderer.cameraVelocityScale;
        const float speedSquared = SqrMagnitude(velocity);
        if (!(speedSquared > Vector3f::epsilon)) return Vector3f::zero;
        return velocity *
               (m_Renderer.velocityScale + m_Renderer.lengthScale * particle.size / std::sqrt(speedSquared));
    }

    // The height follows the width unless it has a curve of its own.
    CurveValues EvaluateCurves(const ParticleData& particle, float defaultWidth) const {
        const float energy = static_cast<float>(particle.energy) * kSecondsPerEnergyUnit;
        const float age = m_MaxEnergy == 0 ? 0 : 1 - energy / m_MaxEnergy;
        const auto evaluate = [age](const AnimationCurve<float>& curve, float otherwise) {
            return curve.GetKeyCount() > 1 ? curve.Evaluate(age) : otherwise;
        };
        CurveValues values;
        values.width = evaluate(m_Renderer.widthCurve, defaultWidth);
        values.height = evaluate(m_Renderer.heightCurve, values.width);
        values.angle = evaluate(m_Renderer.rotationCurve, 0) / 360 * 2 * kPI;
        return values;
    }

    static Quad MakeRotatedQuad(const Vector3f& center, const Vector3f& right, const Vector3f& up,
                                float halfWidth, float halfHeight, float angle) {
        const float c = std::cos(angle), s = std::sin(angle);
        return MakeQuad(center, (right * c - up * s) * halfWidth, (right * s + up * c) * halfHeight);
    }

    const ParticleView& m_View;
    const ParticleRenderer& m_Renderer;
    const float m_MaxEnergy;
    // The axes of quads that do not face the camera, in camera space.
    Vector3f m_Right, m_Up;
};

// Selects a particle's texture tile from its remaining energy.
class TileAnimation {
 public:
    TileAnimation(const std::vector<Rectf>& tiles, float cycles, float maxEnergy) : m_Tiles(tiles) {
        if (maxEnergy == 0 || cycles == 0) return;
        const float tileCount = static_cast<float>(tiles.size());
        m_StepCount = static_cast<uint32_t>(FloatToIntSaturated(cycles * tileCount));
        // Slightly more than kEnergyUnitsPerSecond, so that a new particle always shows the first tile.
        constexpr float kUnitsPerSecond = 1026;
        m_StepsPerEnergyUnit = tileCount / (maxEnergy / cycles * kUnitsPerSecond);
    }

    Rectf GetTile(ParticleEnergy energy) const {
        if (m_Tiles.empty()) return {0, 0, 1, 1};
        const int32_t stepsLeft = FloatToIntSaturated(static_cast<float>(energy) * m_StepsPerEnergyUnit);
        return m_Tiles[(m_StepCount - static_cast<uint32_t>(stepsLeft) - 1) % m_Tiles.size()];
    }

 private:
    const std::vector<Rectf>& m_Tiles;
    uint32_t m_StepCount = 1;
    float m_StepsPerEnergyUnit = 0;
};

using QuadMethod = Quad (QuadBuilder::*)(const Vector3f&, const ParticleData&) const;

template <QuadMethod kMakeQuad>
void WriteQuads(const Particles& particles, const QuadBuilder& builder, const TileAnimation& tiles,
                ParticleVertex* vertex) {
    for (size_t i = 0; i < particles.GetCount(); ++i) {
        const ParticleData& particle = particles.data[i];
        const Quad quad = (builder.*kMakeQuad)(particles.positions[i], particle);
        const Rectf tile = tiles.GetTile(particle.energy);
        const float left = tile.x, right = tile.x + tile.width;
        const float bottom = tile.y, top = tile.y + tile.height;
        *vertex++ = {quad.corners[0], Vector3f::zAxis, particle.color, left, top};
        *vertex++ = {quad.corners[1], Vector3f::zAxis, particle.color, right, top};
        *vertex++ = {quad.corners[2], Vector3f::zAxis, particle.color, right, bottom};
        *vertex++ = {quad.corners[3], Vector3f::zAxis, particle.color, left, bottom};
    }
}

}  // namespace

void BuildParticleQuads(const Particles& particles, const ParticleView& view,
                        const ParticleRenderer& renderer, float maxEnergy, ParticleVertex* vertices) {
    const QuadBuilder builder(view, renderer, maxEnergy);
    const TileAnimation tiles(renderer.GetUVTiles(), renderer.cycles, maxEnergy);
    const bool hasCurves = renderer.widthCurve.GetKeyCount() > 1 || renderer.heightCurve.GetKeyCount() > 1 ||
                           renderer.rotationCurve.GetKeyCount() > 1;
    const auto write = [&](auto writeQuads) { writeQuads(particles, builder, tiles, vertices); };
    switch (renderer.renderMode) {
        case kStretch:
            return write(WriteQuads<&QuadBuilder::Stretched>);
        case kStretchForward:
            return write(WriteQuads<&QuadBuilder::StretchedForward>);
        case kHorizontalBillboard:
        case kVerticalBillboard:
            return write(hasCurves ? WriteQuads<&QuadBuilder::OrientedByCurves>
                                   : WriteQuads<&QuadBuilder::Oriented>);
        default:
            return write(hasCurves ? WriteQuads<&QuadBuilder::BillboardByCurves>
                                   : WriteQuads<&QuadBuilder::Billboard>);
    }
}
