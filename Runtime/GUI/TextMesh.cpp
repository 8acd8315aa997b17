#include "Runtime/GUI/TextMesh.h"

#include <vector>

#include "Runtime/BaseClasses/ComponentRequirement.h"
#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/MessageHandler.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/MeshRenderer.h"
#include "Runtime/GUI/Font.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Serialize/Transfer.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

IMPLEMENT_ENGINE_CLASS(TextMesh, &TextMesh::InitializeClass)
REQUIRE_COMPONENT(TextMesh, Transform)

void TextMesh::InitializeClass() {
    AddMessageHandler<TextMesh, &TextMesh::AssignMeshToRenderer>(kOnDidAddComponent);
}

TextMesh::TextMesh(ObjectCreationMode mode) : Component(mode) {
    Mesh* mesh = NewObject<Mesh>();
    mesh->SetHideFlags(kHideFlagsEngineOwned);
    m_GeneratedMesh = mesh;
}

void TextMesh::Withdraw() {
    Super::Withdraw();
    DestroyObjectNow(m_GeneratedMesh);
}

template <class Context>
void TextMesh::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Text, "m_Text");
    transfer.Transfer(m_OffsetZ, "m_OffsetZ");
    transfer.Transfer(m_CharacterSize, "m_CharacterSize");
    transfer.Transfer(m_LineSpacing, "m_LineSpacing");
    transfer.Transfer(m_Anchor, "m_Anchor");
    transfer.Transfer(m_Alignment, "m_Alignment");
    transfer.Transfer(m_TabSize, "m_TabSize");
    transfer.Transfer(m_Font, transfer.IsVersion(1) ? "m_Settings" : "m_Font");
    if (transfer.IsVersion(1) || transfer.IsVersion(2))
        m_LineSpacing = GetLineSpacingFactor(GetFont(), m_LineSpacing);
}
IMPLEMENT_ENGINE_FIELDS(TextMesh)

void TextMesh::OnDataReady(DataReadyMode mode) {
    Super::OnDataReady(mode);
    UpdateMesh();
}

Font* TextMesh::GetFont() const {
    Font* font = m_Font;
    return font ? font : GetDefaultFont();
}

void TextMesh::SetFont(PPtr<Font> font) {
    if (font == m_Font) return;
    m_Font = font;
    MarkChanged();
    UpdateMesh();
}

void TextMesh::SetText(const std::string& text) {
    if (text == m_Text) return;
    m_Text = text;
    UpdateMesh();
}

void TextMesh::AssignMeshToRenderer() {
    MeshRenderer* renderer = FindSibling<MeshRenderer>(*this);
    if (renderer && renderer->GetMesh() != m_GeneratedMesh) renderer->SetMesh(m_GeneratedMesh);
}

void TextMesh::UpdateMesh() {
    AssignMeshToRenderer();
    Mesh* mesh = m_GeneratedMesh;
    if (!mesh) return;
    mesh->Clear();
    const Font* font = GetFont();
    if (!font) return;

    TextGenerator generator(*font, m_Text);
    generator.offsetZ = m_OffsetZ;
    generator.alignment = m_Alignment;
    generator.anchor = m_Anchor;
    generator.scale = font->IsGridFont() ? m_CharacterSize : m_CharacterSize * kPixelFontScale;
    generator.lineSpacing = m_LineSpacing;
    generator.tabSize = m_TabSize;

    constexpr uint32_t kMaxUnitCount = Mesh::kMaxVertexCount / TextGenerator::kVerticesPerUnit;
    if (generator.GetUnitCount() > kMaxUnitCount) {
        ReportError(FormatString("The text mesh '%s' has %u characters; only the first %u are shown.",
                                 GetName().c_str(), generator.GetUnitCount(), kMaxUnitCount),
                    this);
        generator.Truncate(kMaxUnitCount);
    }

    std::vector<TextVertex> vertices(generator.GetUnitCount() * TextGenerator::kVerticesPerUnit);
    std::vector<uint16_t> indices(generator.GetUnitCount() * TextGenerator::kIndicesPerUnit);
    indices.resize(generator.Generate(vertices.data(), indices.data()).indices);
    std::vector<Vector3f> positions;
    std::vector<Vector2f> uvs;
    for (const TextVertex& vertex : vertices) {
        positions.push_back(vertex.position);
        uvs.push_back(vertex.uv);
    }
    mesh->SetVertices(positions);
    mesh->SetUV(uvs);
    mesh->SetTriangles16(indices, 0);
    mesh->SetBounds(generator.GetBounds());
}
