#include <algorithm>

#include "Runtime/Export/AnimationCurveRecord.h"
#include "Runtime/Export/BindField.h"
#include "Runtime/Filters/Particles/ParticleAnimator.h"
#include "Runtime/Filters/Particles/ParticleEmitter.h"
#include "Runtime/Filters/Particles/ParticleRenderer.h"

static const InternalCalls s_ParticleEmitterCalls([] {
    constexpr ManagedName kClass = "OrvelEngine.ParticleEmitter";
    BindProperty<kClass, "emit", &ParticleEmitter::GetEmit, &ParticleEmitter::SetEmit>();
    BindField<kClass, "minSize", &ParticleEmitter::minSize>();
    BindField<kClass, "maxSize", &ParticleEmitter::maxSize>();
    BindField<kClass, "minEnergy", &ParticleEmitter::minEnergy>();
    BindField<kClass, "maxEnergy", &ParticleEmitter::maxEnergy>();
    BindField<kClass, "minEmission", &ParticleEmitter::minEmission>();
    BindField<kClass, "maxEmission", &ParticleEmitter::maxEmission>();
    BindField<kClass, "emitterVelocityScale", &ParticleEmitter::emitterVelocityScale>();
    BindField<kClass, "worldVelocity", &ParticleEmitter::worldVelocity>();
    BindField<kClass, "localVelocity", &ParticleEmitter::localVelocity>();
    BindField<kClass, "rndVelocity", &ParticleEmitter::rndVelocity>();
    BindField<kClass, "useWorldSpace", &ParticleEmitter::useWorldSpace>();

    BindProperty<kClass, "particles", &ParticleEmitter::GetParticles, &ParticleEmitter::SetParticles>();
    Bind<kClass + "::get_particleCount", &ParticleEmitter::GetParticleCount>();
    Bind<kClass + "::INTERNAL_CALL_ClearParticles", &ParticleEmitter::ClearParticles>();
    Bind<kClass + "::INTERNAL_CALL_Emit2", [](ParticleEmitter& emitter, int32_t count) {
        emitter.ResetEmitterPosition();
        emitter.AddParticles(count);
    }>();
    Bind<kClass + "::INTERNAL_CALL_Emit3",
         [](ParticleEmitter& emitter, const Vector3f& position, const Vector3f& velocity, float size,
            float energy, const ColorRGBAf& color) {
             emitter.EmitParticle(position, velocity, size, energy, ColorRGBA32::FromColorRGBAf(color));
         }>();
});

static std::vector<ColorRGBAf> GetColorAnimation(const ParticleAnimator& animator) {
    const ParticleAnimator::KeyColors& keys = animator.GetColorAnimation();
    std::vector<ColorRGBAf> colors(keys.size());
    std::transform(keys.begin(), keys.end(), colors.begin(), ColorRGBAf::FromColorRGBA32);
    return colors;
}

static void SetColorAnimation(ParticleAnimator& animator, std::span<const ColorRGBAf> colors) {
    ParticleAnimator::KeyColors keys;
    if (colors.size() != keys.size())
        RaiseOrvelException(" Array needs to contain exactly 5 Colors for colorAnimation.");
    std::transform(colors.begin(), colors.end(), keys.begin(), ColorRGBA32::FromColorRGBAf);
    animator.SetColorAnimation(keys);
}

static const InternalCalls s_ParticleAnimatorCalls([] {
    constexpr ManagedName kClass = "OrvelEngine.ParticleAnimator";
    BindField<kClass, "doesAnimateColor", &ParticleAnimator::doesAnimateColor>();
    BindField<kClass, "worldRotationAxis", &ParticleAnimator::worldRotationAxis>();
    BindField<kClass, "localRotationAxis", &ParticleAnimator::localRotationAxis>();
    BindField<kClass, "sizeGrow", &ParticleAnimator::sizeGrow>();
    BindField<kClass, "rndForce", &ParticleAnimator::rndForce>();
    BindField<kClass, "force", &ParticleAnimator::force>();
    BindField<kClass, "damping", &ParticleAnimator::damping>();
    BindProperty<kClass, "autodestruct", &ParticleAnimator::GetAutodestruct,
                 &ParticleAnimator::SetAutodestruct>();
    BindProperty<kClass, "colorAnimation", &GetColorAnimation, &SetColorAnimation>();
});

// Null empties the curve.
template <auto kCurve>
static void SetCurve(ParticleRenderer& renderer, const AnimationCurve<float>* curve) {
    renderer.*kCurve = curve ? *curve : AnimationCurve<float>();
    renderer.MarkChanged();
}

template <auto kCount>
static void SetTileCount(ParticleRenderer& renderer, int32_t count) {
    // The script may have chosen tiles of its own for this count.
    if (renderer.*kCount == count) return;
    renderer.*kCount = count;
    renderer.UpdateTiles();
    renderer.MarkChanged();
}

static const InternalCalls s_ParticleRendererCalls([] {
    constexpr ManagedName kClass = "OrvelEngine.ParticleRenderer";
    BindField<kClass, "particleRenderMode", &ParticleRenderer::renderMode>();
    BindField<kClass, "lengthScale", &ParticleRenderer::lengthScale>();
    BindField<kClass, "velocityScale", &ParticleRenderer::velocityScale>();
    BindField<kClass, "cameraVelocityScale", &ParticleRenderer::cameraVelocityScale>();
    BindField<kClass, "maxParticleSize", &ParticleRenderer::maxParticleSize>();
    BindProperty<kClass, "uvAnimationXTile", [](const ParticleRenderer& renderer) { return renderer.xTile; },
                 &SetTileCount<&ParticleRenderer::xTile>>();
    BindProperty<kClass, "uvAnimationYTile", [](const ParticleRenderer& renderer) { return renderer.yTile; },
                 &SetTileCount<&ParticleRenderer::yTile>>();
    BindField<kClass, "uvAnimationCycles", &ParticleRenderer::cycles>();
    BindProperty<kClass, "uvTiles", &ParticleRenderer::GetUVTiles, &ParticleRenderer::SetUVTiles>();
    BindProperty<kClass, "widthCurve", [](const ParticleRenderer& renderer) { return renderer.widthCurve; },
                 &SetCurve<&ParticleRenderer::widthCurve>>();
    BindProperty<kClass, "heightCurve", [](const ParticleRenderer& renderer) { return renderer.heightCurve; },
                 &SetCurve<&ParticleRenderer::heightCurve>>();
    BindProperty<kClass, "rotationCurve",
                 [](const ParticleRenderer& renderer) { return renderer.rotationCurve; },
                 &SetCurve<&ParticleRenderer::rotationCurve>>();
});
