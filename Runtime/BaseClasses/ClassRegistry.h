#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <typeinfo>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"

class Object;

// Whether a new object gets an instance ID at once, or stays out of the map of live objects.
enum ObjectCreationMode { kCreateRegistered = 0, kCreateUnregistered = 1 };

using ObjectFactoryFunction = Object* (*)(ObjectCreationMode);

struct ClassRecord {
    const ClassRecord* base;
    ObjectFactoryFunction factory;
    ClassID classID;
    std::string name;
    std::string pointerTypeName;
    size_t size;
    bool isAbstract;
};

// Registers the three start-up functions of a class, any of which may be null. Called by static initialisers.
void RegisterClassCallbacks(ClassID classID, void (*registerClass)(), void (*initialise)(),
                            void (*cleanUp)());

void RegisterClass(ClassID classID, ClassID baseClassID, const char* name, const char* pointerTypeName,
                   size_t size, ObjectFactoryFunction factory, bool isAbstract);

// Start-up and shutdown of all classes, in ascending order of their IDs.
void RegisterAllClasses();
void InitializeAllClasses();
void CleanupAllClasses();

const ClassRecord* FindClassRecord(ClassID classID);
ClassID ClassNameToID(const std::string& name);
ClassID TypeNameToClassID(const std::string& pointerTypeName);
const std::string& ClassIDToName(ClassID classID);
ClassID GetSuperClassID(ClassID classID);
void ListDerivedClasses(ClassID baseClassID, std::vector<ClassID>& derived, bool onlyNonAbstract);

// The highest registered class ID + 1.
int32_t GetClassCount();

namespace ClassRegistryDetail {
extern const uint32_t* gDerivationBits;
extern uint32_t gClassCount;
}  // namespace ClassRegistryDetail

// Looks up a bit matrix that is computed once at start-up. An unknown class derives from nothing.
inline bool IsDerivedFrom(ClassID derivedClassID, ClassID baseClassID) {
    using namespace ClassRegistryDetail;
    const uint32_t derived = static_cast<uint32_t>(derivedClassID);
    const uint32_t base = static_cast<uint32_t>(baseClassID);
    if (derived >= gClassCount || base >= gClassCount) return false;
    const uint32_t bit = derived * gClassCount + base;
    return (gDerivationBits[bit / 32] >> (bit % 32)) & 1;
}

// The registration of one class, written as a static object beside the class.
struct ClassRegistration {
    ClassRegistration(ClassID classID, void (*registerClass)(), void (*initialise)() = nullptr,
                      void (*cleanUp)() = nullptr) {
        RegisterClassCallbacks(classID, registerClass, initialise, cleanUp);
    }
};

// Registers T after its base.
template <class T>
void RegisterClassWithBase() {
    if (!FindClassRecord(T::Super::kClassID)) T::Super::RegisterClass();
    ObjectFactoryFunction factory = [](ObjectCreationMode mode) -> Object* {
        if constexpr (T::kIsAbstract) {
            (void)mode;
            return nullptr;
        } else {
            return new T(mode);
        }
    };
    RegisterClass(T::kClassID, T::Super::kClassID, T::kClassName, typeid(T*).name(), sizeof(T), factory,
                  T::kIsAbstract);
}

// Declares an engine class: its class ID, its base and its registration. Comes first in the class body.
#define ENGINE_CLASS_DECLARATION(Class, BaseClass, classID, isAbstract) \
 public:                                                                \
    using Super = BaseClass;                                            \
    static constexpr ClassID kClassID = classID;                        \
    static constexpr const char* kClassName = #Class;                   \
    static constexpr bool kIsAbstract = isAbstract;                     \
    static void RegisterClass();                                        \
    ClassID GetClassID() const override {                               \
        return classID;                                                 \
    }

#define ENGINE_CLASS(Class, BaseClass, classID) ENGINE_CLASS_DECLARATION(Class, BaseClass, classID, false)
#define ENGINE_ABSTRACT_CLASS(Class, BaseClass, classID) \
    ENGINE_CLASS_DECLARATION(Class, BaseClass, classID, true)

// Registers the class in its source file, inside its namespace. The class name may be followed by its
// initialise function and its clean-up function: IMPLEMENT_ENGINE_CLASS(Camera, &Camera::InitializeClass).
#define IMPLEMENT_ENGINE_CLASS(Class, ...)                    \
    void Class::RegisterClass() {                             \
        ::RegisterClassWithBase<Class>();                     \
    }                                                         \
    static const ::ClassRegistration s_##Class##Registration( \
        Class::kClassID, &Class::RegisterClass __VA_OPT__(, ) __VA_ARGS__);
