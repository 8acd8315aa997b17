#include "Runtime/BaseClasses/TagSearch.h"

GameObject* FindGameObjectWithTag(uint16_t tag) {
    for (GameObject& gameObject : GetActiveGameObjectLists().tagged)
        if (gameObject.GetTag() == tag) return &gameObject;
    return nullptr;
}

std::vector<GameObject*> FindGameObjectsWithTag(uint16_t tag) {
    std::vector<GameObject*> found;
    for (GameObject& gameObject : GetActiveGameObjectLists().tagged)
        if (gameObject.GetTag() == tag) found.push_back(&gameObject);
    return found;
}
