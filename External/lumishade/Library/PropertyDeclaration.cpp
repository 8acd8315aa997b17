#include "External/lumishade/Library/PropertyDeclaration.h"

#include <algorithm>

#include "Runtime/Utilities/Report.h"

void MergePropertyDeclarations(PropertyDeclarations& list, const PropertyDeclarations& added) {
    for (const PropertyDeclaration& declaration : added) {
        const auto known = std::ranges::find(list, declaration.name, &PropertyDeclaration::name);
        if (known == list.end()) {
            list.push_back(declaration);
        } else if (known->type != declaration.type && known->type != PropertyType::kVector &&
                   declaration.type != PropertyType::kVector) {
            PrintConsole("Global type mismatch on %s\n", declaration.name.GetName().c_str());
        }
    }
}

std::unique_ptr<PropertySheet> CreateSheetFromDeclarations(const PropertyDeclarations& list) {
    auto sheet = std::make_unique<PropertySheet>();
    for (const PropertyDeclaration& declaration : list) {
        switch (declaration.type) {
            case PropertyType::kColor:
            case PropertyType::kVector:
                sheet->SetVectorValue(declaration.name, declaration.value);
                break;
            case PropertyType::kFloat:
            case PropertyType::kRange:
                sheet->SetFloat(declaration.name, declaration.value.x);
                break;
            case PropertyType::kTexture:
                sheet->SetTexEnv(declaration.name, declaration.texture);
                break;
        }
    }
    return sheet;
}
