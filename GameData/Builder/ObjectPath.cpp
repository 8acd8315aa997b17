#include "GameData/Builder/ObjectPath.h"

std::string ObjectPath::GetText() const {
    return parent ? parent->GetText() + "/" + name : name;
}

bool ObjectPath::ContainsOrIs(const ObjectPath& other) const {
    const ObjectPath* path = &other;
    while (path && path != this) path = path->parent;
    return path != nullptr;
}
