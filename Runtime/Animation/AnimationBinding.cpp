#include "Runtime/Animation/AnimationBinding.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/Camera/Renderer.h"
#include "Runtime/Mono/MonoBehaviour.h"
#include "Runtime/Mono/ScriptComponents.h"
#include "Runtime/Serialize/TransferContext.h"
#include "Runtime/Serialize/TransferUtility.h"
#include "Runtime/Serialize/TypeTree.h"
#include "Runtime/Shaders/Material.h"

// An animated bool is true while its curve is further from zero than this.
static constexpr float kTrueThreshold = 0.001f;

// Cached per class. Not for scripts, whose fields differ from object to object.
static const TypeTree& GetBindingTypeTree(ClassID classID, Component& object) {
    static std::map<ClassID, TypeTree> trees;
    const auto [entry, isNew] = trees.try_emplace(classID);
    if (isNew) BuildObjectTypeTree(object, entry->second, kTransferBindingTree);
    return entry->second;
}

static std::optional<AnimationBinding> ResolveField(const TypeTree& tree, Component& object,
                                                    const std::string& attribute) {
    const TypeTree* field = FindTypeTreeNodeByPath(tree, attribute);
    if (!field) return std::nullopt;
    AnimationBinding binding{.kind = BindingKind::kFloat, .object = &object};
    if (field->m_TypeName == "bool") {
        binding.kind = BindingKind::kBool;
    } else if (field->m_TypeName != "float") {
        return std::nullopt;
    }
    if (field->m_ByteOffset != -1) {
        binding.target = reinterpret_cast<char*>(static_cast<Object*>(&object)) + field->m_ByteOffset;
    } else if (object.HasScriptDefinedFields() && field->m_Father == &tree) {
        // The script's instance is pinned; objects that it refers to may move.
        binding.target = field->m_Data;
    }
    if (!binding.target) return std::nullopt;
    return binding;
}

static std::optional<AnimationBinding> ResolveTransformChannel(Transform& transform,
                                                               const std::string& attribute) {
    const Transform::LocalValues values = transform.AccessLocalValues();
    if (attribute == "m_LocalRotation")
        return AnimationBinding{
            .kind = BindingKind::kRotation, .object = &transform, .target = &values.rotation};
    if (attribute == "m_LocalPosition")
        return AnimationBinding{
            .kind = BindingKind::kPosition, .object = &transform, .target = &values.position};
    if (attribute == "m_LocalScale")
        return AnimationBinding{.kind = BindingKind::kScale, .object = &transform, .target = &values.scale};
    return std::nullopt;
}

// Parses "_Color.a", "_MainTex.offset.y", "_MainTex.rotation" or "_Shininess". A prefix such as "[1]."
// selects a material other than the first.
static std::optional<AnimationBinding> ResolveMaterialProperty(Component& renderer, std::string attribute) {
    AnimationBinding binding{.kind = BindingKind::kMaterialFloat, .object = &renderer};
    if (int length = 0;
        std::sscanf(attribute.c_str(), "[%9d].%n", &binding.materialIndex, &length) == 1 && length)
        attribute.erase(0, static_cast<size_t>(length));
    const size_t dot = attribute.find('.');
    const std::string suffix = dot == std::string::npos ? "" : attribute.substr(dot + 1);
    binding.materialProperty.Init(attribute.substr(0, dot));
    if (dot == std::string::npos) return binding;

    constexpr int32_t kFirstOffsetComponent = 2;  // after the scale's x and y
    const int32_t axis = suffix.ends_with('x') ? 0 : 1;
    binding.kind = BindingKind::kMaterialColorComponent;
    switch (suffix.empty() ? '\0' : suffix.front()) {
        case 'x':
            binding.component = 0;
            break;
        case 'r':
            if (suffix != "r") binding.kind = BindingKind::kMaterialTextureRotation;
            break;
        case 'g':
        case 'y':
            binding.component = 1;
            break;
        case 'b':
        case 'z':
            binding.component = 2;
            break;
        case 'a':
        case 'w':
            binding.component = 3;
            break;
        case 's':
            binding.kind = BindingKind::kMaterialTextureScaleOffsetComponent;
            binding.component = axis;
            break;
        case 'o':
            binding.kind = BindingKind::kMaterialTextureScaleOffsetComponent;
            binding.component = kFirstOffsetComponent + axis;
            break;
        default:
            return std::nullopt;
    }
    return binding;
}

std::optional<AnimationBinding> ResolveBinding(ClassID classID, Component& object,
                                               const std::string& attribute) {
    if (classID == Material::kClassID) return ResolveMaterialProperty(object, attribute);
    if (Transform* transform = ObjectCast<Transform>(&object))
        if (const auto channel = ResolveTransformChannel(*transform, attribute)) return channel;
    if (!object.HasScriptDefinedFields())
        return ResolveField(GetBindingTypeTree(object.GetClassID(), object), object, attribute);
    TypeTree tree;
    BuildObjectTypeTree(object, tree, kTransferBindingTree);
    return ResolveField(tree, object, attribute);
}

static Component* FindAnimatedComponent(const GameObject& gameObject, const CurveID& curve) {
    if (curve.classID == Material::kClassID) return gameObject.FindComponentByClassID(Renderer::kClassID);
    if (curve.classID != MonoBehaviour::kClassID) return gameObject.FindComponentByClassID(curve.classID);
    const MonoScript* script = ResolveInstanceID<MonoScript>(curve.script);
    for (int32_t i = 0; script && i < gameObject.GetComponentCount(); ++i) {
        Component* component = gameObject.GetComponentAtIndex(i);
        if (component && ComponentMatchesScriptClass(*component, script->GetScriptClass())) return component;
    }
    return nullptr;
}

std::optional<AnimationBinding> BindCurve(Transform& root, const CurveID& curve) {
    const Transform* transform = curve.path.empty() ? &root : root.FindChildByPath(curve.path);
    // Paths may also lead out of the hierarchy.
    const GameObject* gameObject =
        transform && transform->IsChildOf(&root) ? transform->GetGameObject() : nullptr;
    Component* component = gameObject ? FindAnimatedComponent(*gameObject, curve) : nullptr;
    return component ? ResolveBinding(curve.classID, *component, curve.attribute) : std::nullopt;
}

void WriteAnimatedValue(const AnimationBinding& binding, const Quaternionf& value) {
    if (std::isfinite(value.x + value.y + value.z + value.w))
        *static_cast<Quaternionf*>(binding.target) = QuaternionNormalize(value);
}

void WriteAnimatedValue(const AnimationBinding& binding, const Vector3f& value) {
    if (!std::isfinite(value.x + value.y + value.z)) return;
    *static_cast<Vector3f*>(binding.target) = value;
    if (binding.kind == BindingKind::kScale) static_cast<Transform*>(binding.object)->UpdateScaleKind();
}

// Instantiates the material, so that other renderers that share it are unaffected.
static void WriteMaterialProperty(const AnimationBinding& binding, float value) {
    Renderer& renderer = static_cast<Renderer&>(*binding.object);
    const int32_t index = binding.materialIndex;
    if (index < 0 || index >= renderer.GetMaterialCount()) return;
    Material* shared = renderer.GetMaterial(index);
    Material* own = Orvel::GetInstantiatedMaterial(shared, &renderer);
    if (own != shared) renderer.SetMaterialAt(own, index);

    const FastPropertyName name = binding.materialProperty;
    switch (binding.kind) {
        case BindingKind::kMaterialFloat:
            return own->SetFloat(name, value);
        case BindingKind::kMaterialColorComponent:
            return own->SetColorComponent(name, binding.component, value);
        case BindingKind::kMaterialTextureRotation:
            return own->SetTextureRotation(name, value);
        default:
            return own->SetTextureScaleOffsetComponent(name, binding.component, value);
    }
}

void WriteAnimatedValue(const AnimationBinding& binding, float value) {
    if (!std::isfinite(value)) return;
    if (binding.kind == BindingKind::kFloat) {
        *static_cast<float*>(binding.target) = value;
    } else if (binding.kind == BindingKind::kBool) {
        *static_cast<bool*>(binding.target) = std::abs(value) > kTrueThreshold;
    } else {
        WriteMaterialProperty(binding, value);
    }
}

void WrittenObjects::Add(const Object& object) {
    const InstanceID instanceID = object.GetInstanceID();
    if (std::find(m_Objects.begin(), m_Objects.end(), instanceID) == m_Objects.end())
        m_Objects.push_back(instanceID);
}

void WrittenObjects::ApplyValues() {
    for (const InstanceID instanceID : std::exchange(m_Objects, {})) {
        Object* object = InstanceIDToObject(instanceID);
        if (!object) continue;
        object->MarkChanged();
        object->OnDataReady(kDataReadyAtRunTime);
    }
}
