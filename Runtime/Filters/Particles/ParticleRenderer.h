#pragma once

#include <vector>

#include "Runtime/Camera/Renderer.h"
#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Filters/Particles/ParticleData.h"
#include "Runtime/Math/Rect.h"

class Camera;
struct ParticleView;

// How a particle's quad is oriented.
enum ParticleRenderMode : int32_t {
    kBillboard = 0,       // faces the camera
    kStretchForward = 1,  // from the particle to where it is going
    kSortedBillboard = 2,
    kStretch = 3,  // from the particle to where it came from
    kHorizontalBillboard = 4,
    kVerticalBillboard = 5,  // upright, turned to the camera
};

// Draws the particles of its game object's emitter.
class ParticleRenderer : public Renderer {
    ENGINE_CLASS(ParticleRenderer, Renderer, 26)
    ENGINE_FIELDS

    explicit ParticleRenderer(ObjectCreationMode mode);

    void OnDataReady(DataReadyMode mode) override;
    void CheckConsistency() override;
    void OnGameObjectActivated() override { UpdateTiles(); }
    void UpdateSceneNode() override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override;
    AABB GetLocalAABB() const override;

    // Called by the emitter once per frame.
    void OnParticlesChanged() { SetPendingUpdate(true); }

    // The texture tiles that a particle shows in sequence; empty for the whole texture.
    const std::vector<Rectf>& GetUVTiles() const { return m_Tiles; }
    void SetUVTiles(const std::vector<Rectf>& tiles) { m_Tiles = tiles; }

    ParticleRenderMode renderMode = kBillboard;
    // For stretched particles: the fraction of the camera's velocity that counts, and the length per unit of
    // size and per unit of speed.
    float cameraVelocityScale = 0;
    float lengthScale = 2;
    float velocityScale = 0;
    // The maximum size, as a fraction of the view's width.
    float maxParticleSize = 0.25f;

    // Evaluated over a particle's life from 0 to 1; ignored with fewer than two keys. Rotation is in degrees.
    AnimationCurve<float> heightCurve;
    AnimationCurve<float> widthCurve;
    AnimationCurve<float> rotationCurve;

    // The texture is a sheet of tiles, shown row by row from the top left. UpdateTiles must be called after
    // the counts have changed.
    int32_t xTile = 1;
    int32_t yTile = 1;
    float cycles = 1;  // per lifetime
    void UpdateTiles();

 private:
    struct UVAnimation;

    ParticleView GetView(const Camera& camera, bool isWorldSpace) const;
    // In the space of the particles.
    AABB GetParticleBounds() const;

    std::vector<Rectf> m_Tiles;
};
