#pragma once

#include "Runtime/BaseClasses/Behaviour.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"

class Flare;
enum TransformChange : int32_t;

// Makes its game object a source of flares.
class LensFlare : public Behaviour {
    ENGINE_CLASS(LensFlare, Behaviour, 123)
    ENGINE_FIELDS

    using Behaviour::Behaviour;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;
    void AddToManager() override;
    void RemoveFromManager() override;

    Flare* GetFlare() const;
    void SetFlare(Flare* flare);
    float GetBrightness() const { return m_Brightness; }
    void SetBrightness(float brightness);
    const ColorRGBAf& GetColor() const { return m_Color; }
    void SetColor(const ColorRGBAf& color);

 private:
    void OnTransformChanged(TransformChange) { UpdateFlare(); }
    void OnLayersChanged() { UpdateFlare(); }
    void UpdateFlare() const;

    PPtr<Flare> m_Flare;
    ColorRGBAf m_Color{1, 1, 1, 0};
    float m_Brightness = 1;
    // A directional source is infinitely far away and shines along the transform's +z axis.
    bool m_Directional = false;
    // The handle from the flare manager; 0 while disabled.
    int32_t m_Handle = 0;
};
