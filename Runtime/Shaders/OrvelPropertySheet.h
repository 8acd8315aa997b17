#pragma once

#include <map>

#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Shaders/FastPropertyName.h"

class PropertySheet;
class Texture;

// The serialized form of a texture property.
struct OrvelTexEnv {
    static constexpr const char* kTypeName = "OrvelTexEnv";

    PPtr<Texture> m_Texture;
    Vector2f m_Scale{1, 1};
    Vector2f m_Offset;

    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_Texture, "m_Texture");
        transfer.Transfer(m_Scale, "m_Scale");
        transfer.Transfer(m_Offset, "m_Offset");
    }
};

// The property values that a material or shader asset saves.
struct OrvelPropertySheet {
    static constexpr const char* kTypeName = "OrvelPropertySheet";

    std::map<FastPropertyName, OrvelTexEnv> m_TexEnvs;
    std::map<FastPropertyName, float> m_Floats;
    std::map<FastPropertyName, ColorRGBAf> m_Colors;

    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_TexEnvs, "m_TexEnvs");
        transfer.Transfer(m_Floats, "m_Floats");
        transfer.Transfer(m_Colors, "m_Colors");
    }

    // These add missing properties and keep the existing values.
    void AddMissingProperties(const OrvelPropertySheet& other);
    void AddMissingFromSheet(const PropertySheet& sheet);

    void EraseTexturesMissingFrom(const PropertySheet& sheet);
    // Clears textures whose dimension differs from that of the sheet's property. Returns whether there were
    // any.
    bool ClearMismatchedTextures(const PropertySheet& sheet);
    // Sets only the properties that the sheet already has.
    void ApplyToSheet(PropertySheet& sheet) const;
};
