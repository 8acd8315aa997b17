#pragma once

#include <array>
#include <deque>

#include "Runtime/Camera/Renderer.h"
#include "Runtime/Filters/Particles/Autodestruct.h"
#include "Runtime/Math/Color.h"

// Draws a ribbon behind its game object as it moves.
class TrailRenderer : public Renderer {
    ENGINE_CLASS(TrailRenderer, Renderer, 96)
    ENGINE_FIELDS

    using Renderer::Renderer;
    static void InitializeClass();

    void OnGameObjectDeactivated(DeactivationMode mode) override;
    // Called once per frame: records the game object's position and drops expired points.
    void UpdateSceneNode() override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override;
    // Of the points only: colliders and joints are fitted to it, which have nothing to do with the width.
    AABB GetLocalAABB() const override;

    bool GetAutodestruct() const { return m_Autodestruct != Autodestruct::kOff; }
    void SetAutodestruct(bool destroy);

    float time = 5;        // a point's lifetime in seconds
    float startWidth = 1;  // at the game object
    float endWidth = 1;

 private:
    struct Gradient {
        static constexpr const char* kTypeName = "Gradient";
        template <class Context>
        void Transfer(Context& transfer);

        std::array<ColorRGBA32, 5> colors = {
            {kOpaqueWhite, kOpaqueWhite, kOpaqueWhite, kOpaqueWhite, {255, 255, 255, 0}}};
    };
    struct Point {
        Vector3f position;
        float time;
    };

    void OnTransformChanged(TransformChange) { m_HasMoved = true; }
    void RecordPoint(float now);
    MinMaxAABB GetPointBounds() const;

    Gradient m_Colors;
    float m_MinVertexDistance = 0.1f;
    Autodestruct m_Autodestruct = Autodestruct::kOff;
    std::deque<Point> m_Points;  // the newest first
    bool m_HasMoved = true;
};
