#include "Runtime/Terrain/DetailAtlas.h"

#include <algorithm>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Camera/MeshFilter.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Graphics/Texture2D.h"
#include "Runtime/Graphics/TextureAtlas.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Shaders/BuiltinTextures.h"
#include "Runtime/Shaders/FastPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Utilities/Report.h"

static const FastPropertyName kMainTex("_MainTex");
static constexpr int32_t kMaxAtlasSize = 2048;
static constexpr int32_t kPadding = 1;

void DetailAtlas::DestroyTexture() {
    DestroyObjectNow(m_Texture);
}

static Texture2D* FindTexture(const DetailPrototype& prototype) {
    if (!prototype.isObject) return prototype.texturePrototype;
    // Objects without a texture show their vertex colours.
    const GameObject* object = prototype.objectPrototype;
    const Renderer* renderer = object ? FindComponent<Renderer>(*object) : nullptr;
    const Material* material =
        renderer && renderer->GetMaterialCount() > 0 ? renderer->GetMaterial(0).Resolve() : nullptr;
    Texture2D* texture = material ? ObjectCast<Texture2D>(material->GetTexture(kMainTex)) : nullptr;
    return texture ? texture : GetWhiteTexture();
}

static Mesh* FindMesh(const DetailPrototype& prototype) {
    const GameObject* object = prototype.objectPrototype;
    const MeshFilter* filter = object ? FindComponent<MeshFilter>(*object) : nullptr;
    return filter ? filter->GetSharedMesh().Resolve() : nullptr;
}

// Insets the rectangle by half a texel, so that filtering does not pick up its neighbours.
static Rectf GetInnerPart(const Rectf& rect, const Texture2D& atlas) {
    const float pixelWidth = 1 / static_cast<float>(atlas.GetDataWidth());
    const float pixelHeight = 1 / static_cast<float>(atlas.GetDataHeight());
    return {rect.x + pixelWidth / 2, rect.y + pixelHeight / 2, rect.width - pixelWidth,
            rect.height - pixelHeight};
}

void DetailAtlas::Update(const std::vector<DetailPrototype>& prototypes) {
    m_Models.assign(prototypes.size(), {});
    std::vector<Texture2D*> textures;
    std::vector<size_t> textureOfModel(prototypes.size());
    for (size_t i = 0; i < prototypes.size(); ++i) {
        Texture2D* source = FindTexture(prototypes[i]);
        if (prototypes[i].isObject) m_Models[i].mesh = FindMesh(prototypes[i]);
        if (!source || !source->IsReadable() || (prototypes[i].isObject && m_Models[i].mesh.IsNull())) {
            ReportWarning(
                "Detail prototype " + std::to_string(i) +
                " of a terrain is not drawn: it needs a readable texture, and a mesh if it is an object");
            continue;
        }
        const auto found = std::find(textures.begin(), textures.end(), source);
        textureOfModel[i] = static_cast<size_t>(found - textures.begin());
        if (found == textures.end()) textures.push_back(source);
        m_Models[i].isComplete = true;
    }

    if (!m_Texture.Resolve()) {
        Texture2D* texture = NewObject<Texture2D>();
        texture->SetHideFlags(kHideFlagsEngineOwned);
        texture->SetWrapMode(kTextureWrapClamp);
        m_Texture = texture;
    }
    std::vector<Rectf> rects;
    const bool isPacked =
        textures.empty() || PackTextures(*m_Texture, textures, kPadding, kMaxAtlasSize, rects);
    if (!isPacked) ReportError("The textures of a terrain's details are too large for one texture");
    for (size_t i = 0; i < m_Models.size(); ++i) {
        m_Models[i].isComplete &= isPacked;
        if (m_Models[i].isComplete)
            m_Models[i].atlasRect = GetInnerPart(rects[textureOfModel[i]], *m_Texture);
    }
}
