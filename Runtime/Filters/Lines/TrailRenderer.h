#pragma once

#include <array>
#include <deque>

#include "Runtime/Camera/Renderer.h"
#include "Runtime/Filters/Particles/Autodestruct.h"
#include "Runtime/Math/Color.h"

// Draws a band behind its game object as it moves.
class TrailRenderer : public Renderer {
    ENGINE_CLASS(TrailRenderer, Renderer, 96)
    ENGINE_FIELDS

    using Renderer::Renderer;
    static void InitializeClass();

    // Once a frame: remembers where the game object is, forgets what is too old.
    void UpdateSceneNode() override;
    void UpdateTransformInfo(VisibleRenderNode& visible) const override;
    void Render(int32_t subset) override;
    AABB GetWorldAABB() const override { return m_Bounds; }
    AABB GetLocalAABB() const override;

    bool GetAutodestruct() const { return m_Autodestruct != Autodestruct::kOff; }
    void SetAutodestruct(bool destroy);

    float time = 5;        // seconds until a point is forgotten
    float startWidth = 1;  // at the game object
    float endWidth = 1;

 private:
    struct Gradient {
        static constexpr const char* kTypeName = "Gradient";
        template <class Context>
        void Transfer(Context& transfer);

        std::array<ColorRGBA32, 5> colors = {{{255, 255, 255, 255},
                                              {255, 255, 255, 255},
                                              {255, 255, 255, 255},
                                              {255, 255, 255, 255},
                                              {255, 255, 255, 0}}};
    };
    struct Point {
        Vector3f position;
        float time;
    };

    void OnTransformChanged(int32_t) { m_HasMoved = true; }
    void RecordPoint(float now);

    Gradient m_Colors;
    float m_MinVertexDistance = 0.1f;
    Autodestruct m_Autodestruct = Autodestruct::kOff;
    std::deque<Point> m_Points;  // the newest first
    bool m_HasMoved = true;
    // In the world: those of the last drawing, and all points since then.
    AABB m_Bounds;
};
