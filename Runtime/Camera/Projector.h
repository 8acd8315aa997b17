#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/Camera/Renderable.h"
#include "Runtime/Math/Matrix4x4.h"

namespace Orvel {
class Material;
}

// Projects a material, such as a slide or a blob shadow, along the transform's +z axis: every renderer in its
// frustum is drawn again with that material.
class Projector : public Behaviour, public Renderable {
    ENGINE_CLASS(Projector, Behaviour, 119)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    void Withdraw() override;
    static void InitializeClass();

    void AddToManager() override;
    void RemoveFromManager() override;
    void Render(int32_t queue, Shader* replacementShader, const std::string& replacementTag) override;
    void PreCull() override {}

    Matrix4x4f GetProjectionMatrix() const;

    float GetNear() const { return m_NearClipPlane; }
    void SetNear(float distance) { Change(m_NearClipPlane, distance); }
    float GetFar() const { return m_FarClipPlane; }
    void SetFar(float distance) { Change(m_FarClipPlane, distance); }
    // The vertical field of view in degrees.
    float GetFieldOfView() const { return m_FieldOfView; }
    void SetFieldOfView(float degrees) { Change(m_FieldOfView, degrees); }
    // Width divided by height.
    float GetAspectRatio() const { return m_AspectRatio; }
    void SetAspectRatio(float aspect) { Change(m_AspectRatio, aspect); }
    bool IsOrthographic() const { return m_Orthographic; }
    void SetOrthographic(bool orthographic) { Change(m_Orthographic, orthographic); }
    // Half the height of an orthographic projection.
    float GetOrthographicSize() const { return m_OrthographicSize; }
    void SetOrthographicSize(float size) { Change(m_OrthographicSize, size); }
    // The layers that receive no projection.
    uint32_t GetIgnoreLayers() const { return m_IgnoreLayers.m_Bits; }
    void SetIgnoreLayers(uint32_t layers) { Change(m_IgnoreLayers.m_Bits, layers); }
    PPtr<Orvel::Material> GetMaterial() const { return m_Material; }
    void SetMaterial(PPtr<Orvel::Material> material) { Change(m_Material, material); }

 private:
    template <class T>
    void Change(T& field, T value) {
        field = value;
        MarkChanged();
    }

    float m_NearClipPlane = 0.1f;
    float m_FarClipPlane = 100;
    float m_FieldOfView = 60;
    float m_AspectRatio = 1;
    bool m_Orthographic = false;
    float m_OrthographicSize = 10;
    BitField m_IgnoreLayers;
    PPtr<Orvel::Material> m_Material;
};
