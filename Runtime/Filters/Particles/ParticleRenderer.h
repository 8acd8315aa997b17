#pragma once

#include <vector>

#include "Runtime/Camera/Renderer.h"
#include "Runtime/Curves/AnimationCurve.h"
#include "Runtime/Filters/Particles/ParticleData.h"
#include "Runtime/Math/Rect.h"

class Camera;
struct ParticleView;

// How a particle's square lies.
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

    // The emitter says so once a frame.
    void OnParticlesChanged() { SetPendingUpdate(true); }

    // The parts of the texture that a particle shows one after the other; empty when it shows all of it.
    const std::vector<Rectf>& GetUVTiles() const { return m_Tiles; }
    void SetUVTiles(const std::vector<Rectf>& tiles) { m_Tiles = tiles; }

    ParticleRenderMode renderMode = kBillboard;
    // For stretched particles: the part of the camera's velocity that counts, and the length for each unit of
    // size and for each unit of speed.
    float cameraVelocityScale = 0;
    float lengthScale = 2;
    float velocityScale = 0;
    // A particle is never wider than this part of the view.
    float maxParticleSize = 0.25f;

    // Over a particle's life, from 0 to 1; in use with two keys or more. Degrees for the rotation.
    AnimationCurve<float> heightCurve;
    AnimationCurve<float> widthCurve;
    AnimationCurve<float> rotationCurve;

    // The texture is a sheet of tiles, shown row by row from the top left. New numbers of tiles are in use
    // when the game object is next activated.
    int32_t xTile = 1;
    int32_t yTile = 1;
    float cycles = 1;  // in a particle's life

 private:
    struct UVAnimation;

    void UpdateTiles();
    ParticleView GetView(const Camera& camera, bool isWorldSpace) const;
    // In the space of the particles.
    AABB GetParticleBounds() const;

    std::vector<Rectf> m_Tiles;
};
