#include "Runtime/Serialize/TypeConversion.h"

#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "Runtime/Serialize/TransferFunctions/SafeBinaryRead.h"

namespace {

using TypePair = std::pair<std::string, std::string>;

struct ConversionTables {
    std::set<std::tuple<std::string, std::string, std::string>> renames;  // type, stored name, new name
    std::set<TypePair> equivalences;                                      // stored, asked
    std::map<TypePair, TypeConverter> converters;                         // stored, asked
};

ConversionTables& Tables() {
    static ConversionTables tables;
    return tables;
}

template <class Stored, class Asked>
void ConvertNumber(void* destination, SafeBinaryRead& reader) {
    *static_cast<Asked*>(destination) = static_cast<Asked>(reader.ReadCurrentNumber<Stored>());
}

template <class Type>
struct NumberType {
    const char* name;
    using Asked = Type;
    // A stored bool may hold any byte.
    using Stored = std::conditional_t<std::is_same_v<Type, bool>, uint8_t, Type>;
};

constexpr auto kIntegerTypes =
    std::tuple(NumberType<int32_t>{"SInt32"}, NumberType<uint32_t>{"UInt32"}, NumberType<int32_t>{"int"},
               NumberType<uint32_t>{"unsigned int"}, NumberType<uint16_t>{"UInt16"},
               NumberType<int16_t>{"SInt16"}, NumberType<uint8_t>{"UInt8"}, NumberType<int8_t>{"SInt8"},
               NumberType<int8_t>{"char"}, NumberType<bool>{"bool"});

template <class Stored, class Asked>
void RegisterNumberConverter(Stored stored, Asked asked) {
    RegisterTypeConverter(stored.name, asked.name,
                          &ConvertNumber<typename Stored::Stored, typename Asked::Asked>);
}

void RegisterIntegerConverters() {
    std::apply(
        [](auto... stored) {
            const auto registerFrom = [](auto from) {
                std::apply([from](auto... asked) { (RegisterNumberConverter(from, asked), ...); },
                           kIntegerTypes);
            };
            (registerFrom(stored), ...);
        },
        kIntegerTypes);
}

}  // namespace

void RegisterFieldRename(const std::string& typeName, const std::string& oldName,
                         const std::string& newName) {
    Tables().renames.emplace(typeName, oldName, newName);
}

void RegisterTypeEquivalence(const std::string& storedTypeName, const std::string& askedTypeName) {
    Tables().equivalences.emplace(storedTypeName, askedTypeName);
}

void RegisterTypeConverter(const std::string& storedTypeName, const std::string& askedTypeName,
                           TypeConverter converter) {
    Tables().converters[{storedTypeName, askedTypeName}] = converter;
}

void RegisterTypeConversions() {
    static constexpr const char* kEquivalences[][2] = {
        {"PPtr<TransformComponent>", "PPtr<Transform>"},
        {"PPtr<FileTexture>", "PPtr<Texture2D>"},
        {"PPtr<FileTexture>", "PPtr<Texture>"},
        {"PPtr<Animation>", "PPtr<AnimationClip>"},
        {"PPtr<GOComponent>", "PPtr<Component>"},
        {"PPtr<Script>", "PPtr<TextAsset>"},
        {"UniqueIdentifier", "GUID"},
        {"Vector3f", "Vector2f"},
        {"vector_set", "set"},
        {"vector_map", "map"},
        {"set", "vector"},
        {"list", "vector"},
        {"deque", "vector"},
    };
    for (const auto& [stored, asked] : kEquivalences) RegisterTypeEquivalence(stored, asked);
    RegisterIntegerConverters();
    RegisterTypeConverter("float", "double", &ConvertNumber<float, double>);
    RegisterTypeConverter("double", "float", &ConvertNumber<double, float>);
}

bool IsFieldRenamed(const std::string& typeName, const std::string& storedName, const std::string& name) {
    return Tables().renames.contains({typeName, storedName, name});
}

bool IsTypeEquivalent(const std::string& storedTypeName, const std::string& askedTypeName) {
    return Tables().equivalences.contains({storedTypeName, askedTypeName});
}

TypeConverter FindTypeConverter(const std::string& storedTypeName, const std::string& askedTypeName) {
    const auto found = Tables().converters.find({storedTypeName, askedTypeName});
    return found != Tables().converters.end() ? found->second : nullptr;
}
