#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/BaseClasses/ClassRegistry.h"
#include "Runtime/Serialize/TransferOperations.h"
#include "Runtime/Utilities/EnumFlags.h"

// How OnDataReady is called: for an object made at run time, or for one just read from a data file.
enum DataReadyMode { kDataReadyAtRunTime = 0, kDataReadyFromFile = 1 };

// Objects store the low four bits; only kHideFlagDontUnload has an effect in the player.
enum HideFlags : uint32_t {
    // Scene unloading, the collection of unused assets and searches leave the object alone.
    kHideFlagDontUnload = 0x4,
    // Of the objects that the engine creates at run time for its own use.
    kHideFlagsEngineOwned = 0xD,
    // Of the built-in assets that the engine loads for its own use.
    kHideFlagsAll = 0xF,
};
template <>
constexpr bool kIsFlagEnum<HideFlags> = true;

// The memory layout with which every managed wrapper of an engine object begins.
struct ManagedWrapper {
    void* objectHeader[2];
    InstanceID instanceID;
    void* nativeObject;
};

// The root of all engine classes: an object with a class ID, an instance ID by which references find it, and
// one description of its fields from which reading, writing and cloning come.
class Object {
 public:
    static constexpr ClassID kClassID = 0;
    static constexpr const char* kClassName = "Object";
    static void RegisterClass();

    explicit Object(ObjectCreationMode mode);
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    // Only frees memory; see Withdraw.
    virtual ~Object();

    // Called once, when the object is destroyed: takes it out of every manager, list and library that knows
    // it. Scripts may run meanwhile, and can still use the object. An override calls its base class's too.
    virtual void Withdraw() {}

    // The object's data is in place: after reading, cloning, or joining a game object.
    virtual void OnDataReady(DataReadyMode) {}
    // Repairs data after loading.
    virtual void CheckConsistency() {}
    // For an object that a script or the engine has just created: sets the fields whose values depend on the
    // rest of its game object, or differ from what a data file without them means.
    virtual void ApplyDefaults() {}
    virtual const std::string& GetName() const;
    virtual void SetName(const std::string& name) { (void)name; }
    virtual void ClearHideFlagsAndLinks() { m_HideFlags = {}; }
    virtual ClassID GetClassID() const { return kClassID; }
    virtual void SetHideFlags(HideFlags flags) { m_HideFlags = flags & kHideFlagsAll; }
    virtual bool HasScriptDefinedFields() const { return false; }

    // The seven transfer operations; `ENGINE_FIELDS` overrides them all from a class's one field description.
    virtual void TransferTypeTree(TypeTreeBuilder&) {}
    virtual void TransferSafeRead(SafeBinaryRead&) {}
    virtual void TransferByName(NamedFieldRead&) {}
    virtual void TransferWrite(DirectBinaryWrite&) {}
    virtual void TransferSwappedRead(SwappedBinaryRead&) {}
    virtual void TransferRead(NativeBinaryRead&) {}
    virtual void TransferRemap(PPtrVisitor&) {}

    InstanceID GetInstanceID() const { return m_InstanceID; }
    HideFlags GetHideFlags() const { return m_HideFlags; }
    const std::string& GetClassName() const { return ClassIDToName(GetClassID()); }

    // From the start of its destruction on, during which scripts may still run.
    bool IsDyingOrDestroyed() const { return m_IsDyingOrDestroyed; }
    // From the end of its destruction on. The memory stays valid until the outermost DestructionScope ends.
    bool IsDestroyed() const { return m_IsDestroyed; }

    // Whether the object belongs to a data file; kept by the persistent manager.
    bool IsPersistent() const { return m_IsPersistent; }
    void SetPersistent(bool isPersistent) { m_IsPersistent = isPersistent; }

    // Whether the object differs from what its data file holds.
    bool IsChanged() const { return m_IsChanged; }
    void MarkChanged() { m_IsChanged = true; }
    void ClearChangedMarks() { m_IsChanged = false; }

    // Keeps the managed wrapper alive through a pinned handle; null releases it.
    void SetManagedWrapper(void* managedObject);
    ManagedWrapper* GetManagedWrapper() const { return m_ManagedWrapper; }

    // Finds every registered object of the class or a derived one, in the order of their instance IDs: the
    // newest of those made at run time first, then those from data files in the order in which they were
    // loaded. With a null list it only counts them.
    static int32_t FindAllDerivedObjects(ClassID classID, std::vector<Object*>* found);

 private:
    friend Object* ObjectFactory(ClassID classID, InstanceID instanceID, ObjectCreationMode mode);
    friend void UnloadObject(Object* object);

    void Unregister();

    InstanceID m_InstanceID = 0;
    HideFlags m_HideFlags : 4 = {};
    bool m_IsPersistent : 1 = false;
    bool m_IsChanged : 1 = false;
    bool m_IsDyingOrDestroyed : 1 = false;
    bool m_IsDestroyed : 1 = false;
    uint32_t m_ManagedHandle = 0;
    ManagedWrapper* m_ManagedWrapper = nullptr;
};

// The garbage-collector handles of the script runtime, which installs them when it starts.
struct ManagedHandleFunctions {
    uint32_t (*newPinned)(void* managedObject);
    void (*release)(uint32_t handle);
};
void SetManagedHandleFunctions(const ManagedHandleFunctions& functions);

// Creates an object by class ID; returns null for unknown and abstract classes. With instance ID 0 the object
// takes the next run-time ID.
Object* ObjectFactory(ClassID classID, InstanceID instanceID, ObjectCreationMode mode);

// Creates an engine object at run time, with its defaults.
template <class T>
T* NewObject() {
    T* object = static_cast<T*>(ObjectFactory(T::kClassID, 0, kCreateRegistered));
    object->ApplyDefaults();
    return object;
}

Object* InstanceIDToObject(InstanceID instanceID);
// Reads the object from its data file. Returns null, and reads nothing, when it lives in no file or is not of
// the expected class.
Object* LoadObjectByInstanceID(InstanceID instanceID, ClassID expectedClassID = Object::kClassID);
bool IsInstanceIDAvailable(InstanceID instanceID);
// The number of registered objects.
int32_t GetLiveObjectCount();

inline bool IsObjectOfClassOrSubclass(const Object& object, ClassID classID) {
    return IsDerivedFrom(object.GetClassID(), classID);
}

// Returns null if the object is not of class T.
template <class T>
T* ObjectCast(Object* object) {
    return object && IsObjectOfClassOrSubclass(*object, T::kClassID) ? static_cast<T*>(object) : nullptr;
}
template <class T>
const T* ObjectCast(const Object* object) {
    return ObjectCast<T>(const_cast<Object*>(object));
}

// Ends the object's life at once: references to it and its managed wrapper are null on return. Does nothing
// for null or an object that is dying already. A persistent object is read from its file again when it is
// needed.
void UnloadObject(Object* object);
// The same, but a persistent object is not read again before the next level.
void DestroyObjectNow(Object* object);
void ScheduleObjectDestruction(Object* object, float delaySeconds);

// Set while physics sends its messages, when scripts may not call DestroyImmediate.
void SetDisallowImmediateDestruction(bool disallow);
bool IsImmediateDestructionDisallowed();
