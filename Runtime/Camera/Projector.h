#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/BitField.h"
#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/Camera/Renderable.h"
#include "Runtime/Camera/ViewSettings.h"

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

    Matrix4x4f GetProjectionMatrix() const { return m_View.GetProjectionMatrix(); }

    float GetNear() const { return m_View.nearClip; }
    void SetNear(float distance) { Change(m_View.nearClip, distance); }
    float GetFar() const { return m_View.farClip; }
    void SetFar(float distance) { Change(m_View.farClip, distance); }
    // The vertical field of view in degrees.
    float GetFieldOfView() const { return m_View.fieldOfView; }
    void SetFieldOfView(float degrees) { Change(m_View.fieldOfView, degrees); }
    // Width divided by height.
    float GetAspectRatio() const { return m_View.aspect; }
    void SetAspectRatio(float aspect) { Change(m_View.aspect, aspect); }
    bool IsOrthographic() const { return m_View.isOrthographic; }
    void SetOrthographic(bool orthographic) { Change(m_View.isOrthographic, orthographic); }
    // Half the height of an orthographic projection.
    float GetOrthographicSize() const { return m_View.orthographicSize; }
    void SetOrthographicSize(float size) { Change(m_View.orthographicSize, size); }
    // The layers that receive no projection.
    uint32_t GetIgnoreLayers() const { return m_IgnoreLayers.m_Bits; }
    void SetIgnoreLayers(uint32_t layers) { Change(m_IgnoreLayers.m_Bits, layers); }
    PPtr<Material> GetMaterial() const { return m_Material; }
    void SetMaterial(PPtr<Material> material) { Change(m_Material, material); }

 private:
    template <class T>
    void Change(T& field, T value) {
        field = value;
        MarkChanged();
    }

    ViewSettings m_View;
    BitField m_IgnoreLayers;
    PPtr<Material> m_Material;
};
