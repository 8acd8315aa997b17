#pragma once

#include <string>

#include "Runtime/BaseClasses/Component.h"
#include "Runtime/GUI/TextGenerator.h"

class Font;
class Mesh;

// Text in the scene: builds a mesh, which the game object's MeshRenderer draws.
class TextMesh : public Component {
    ENGINE_CLASS(TextMesh, Component, 102)
    ENGINE_FIELDS

    explicit TextMesh(ObjectCreationMode mode);
    void Withdraw() override;
    static void InitializeClass();

    void OnDataReady(DataReadyMode mode) override;

    const std::string& GetText() const { return m_Text; }
    void SetText(const std::string& text);
    // Falls back to the default font.
    Font* GetFont() const;
    void SetFont(PPtr<Font> font);

    void UpdateMesh();

 private:
    void AssignMeshToRenderer();

    std::string m_Text;
    PPtr<Font> m_Font;
    float m_OffsetZ = 0;
    TextAlignment m_Alignment = kAlignLeft;
    TextAnchor m_Anchor = kUpperLeft;
    float m_CharacterSize = 1;
    float m_LineSpacing = 1;
    float m_TabSize = 4;
    PPtr<Mesh> m_GeneratedMesh;
};
