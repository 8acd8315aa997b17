#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/Camera/RenderLayers/RenderLayer.h"
#include "Runtime/Math/Color.h"

enum TransformChange : int32_t;

// A glow around its game object.
class Halo : public Behaviour {
    ENGINE_CLASS(Halo, Behaviour, 122)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void AddToManager() override;
    void RemoveFromManager() override;
    void RejoinLevelManagers() override { AddToManager(); }

 private:
    void OnTransformChanged(TransformChange) { UpdateHalo(); }
    void OnLayersChanged() { UpdateHalo(); }
    void UpdateHalo() const;

    ColorRGBA32 m_Color{128, 128, 128, 255};
    float m_Size = 5;
    // The handle from the halo manager; 0 while disabled.
    int32_t m_Handle = 0;
};

// Does nothing; it exists for levels that still contain one.
class HaloLayer : public RenderLayer {
    ENGINE_CLASS(HaloLayer, RenderLayer, 125)

    using RenderLayer::RenderLayer;
    void PreRender(Shader*, const std::string&) override {}
    void PostRender(Shader*, const std::string&) override {}
};
