#pragma once

#include <memory>
#include <string>
#include <vector>

#include "External/lumishade/Library/PropertySheet.h"

enum class PropertyType : int32_t { kColor = 0, kVector = 1, kFloat = 2, kRange = 3, kTexture = 4 };

// One entry of a shader's list of properties.
struct PropertyDeclaration {
    FastPropertyName name;
    std::string description;
    PropertyType type = PropertyType::kFloat;
    // A float uses x only; a range holds the value, the minimum and the maximum.
    Vector4f value;
    TexturePropertyDesc texture;
};

using PropertyDeclarations = std::vector<PropertyDeclaration>;

// Adds the declarations whose names the list does not hold.
void MergePropertyDeclarations(PropertyDeclarations& list, const PropertyDeclarations& added);
// If a name is declared twice, the later declaration wins.
std::unique_ptr<PropertySheet> CreateSheetFromDeclarations(const PropertyDeclarations& list);
