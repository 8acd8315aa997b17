#include "Runtime/BaseClasses/ComponentRequirement.h"

#include <algorithm>
#include <map>

#include "Runtime/BaseClasses/ClassRegistry.h"

namespace {

struct Requirement {
    const char* component;
    const char* required;
};

// Each requirement applies to derived classes too.
constexpr Requirement kRequirements[] = {
    {"Renderer", "Transform"},
    {"MeshFilter", "Transform"},
    {"ParticleAnimator", "Transform"},
    {"ParticleEmitter", "Transform"},
    {"WorldParticleCollider", "Transform"},
    {"Camera", "Transform"},
    {"Light", "Transform"},
    {"Rigidbody", "Transform"},
    {"GUIElement", "Transform"},
    {"AudioSource", "Transform"},
    {"AudioListener", "Transform"},
    {"TextMesh", "Transform"},
    {"Collider", "Transform"},
    {"Joint", "Rigidbody"},
    {"RenderLayer", "Camera"},
    {"ConstantForce", "Rigidbody"},
    {"Halo", "Transform"},
    {"LensFlare", "Transform"},
    {"Projector", "Transform"},
};

constexpr const char* kMultipleComponents[] = {
    "HingeJoint",  "FixedJoint", "CharacterJoint", "ConfigurableJoint",
    "AudioSource", "Skybox",     "MonoBehaviour",  "NetworkView",
};

std::map<ClassID, std::vector<ClassID>> BuildRequirementTable() {
    std::map<ClassID, std::vector<ClassID>> table;
    for (const Requirement& requirement : kRequirements) {
        const ClassID required = ClassNameToID(requirement.required);
        const ClassID component = ClassNameToID(requirement.component);
        if (required == -1 || component == -1) continue;
        std::vector<ClassID> classes;
        ListDerivedClasses(component, classes, false);
        for (ClassID classID : classes) {
            std::vector<ClassID>& needs = table[classID];
            const auto place = std::lower_bound(needs.begin(), needs.end(), required);
            if (place == needs.end() || *place != required) needs.insert(place, required);
        }
    }
    return table;
}

}  // namespace

const std::vector<ClassID>& GetRequiredComponents(ClassID classID) {
    // Built at first use, when all classes are registered.
    static const std::map<ClassID, std::vector<ClassID>> table = BuildRequirementTable();
    static const std::vector<ClassID> nothing;
    const auto found = table.find(classID);
    return found == table.end() ? nothing : found->second;
}

bool DoesComponentAllowMultiple(ClassID classID) {
    const std::string& name = ClassIDToName(classID);
    return std::find(std::begin(kMultipleComponents), std::end(kMultipleComponents), name) !=
           std::end(kMultipleComponents);
}
