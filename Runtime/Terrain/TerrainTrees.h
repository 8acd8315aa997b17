#pragma once

#include <cstdint>
#include <vector>

#include "Runtime/BaseClasses/Orvel.h"
#include "Runtime/BaseClasses/PPtr.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"

class Heightmap;
struct TreePrototype {
    static constexpr const char* kTypeName = "TreePrototype";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(prefab, "prefab");
        transfer.Transfer(bendFactor, "bendFactor");
    }

    PPtr<GameObject> prefab;
    // How much it sways in the wind.
    float bendFactor = 0;
};

// Has the same layout as the script API's TreeInstance.
struct TreeInstance {
    static constexpr const char* kTypeName = "TreeInstance";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(position, "position");
        transfer.Transfer(widthScale, "widthScale");
        transfer.Transfer(heightScale, "heightScale");
        transfer.Transfer(color, "color");
        transfer.Transfer(lightmapColor, "lightmapColor");
        transfer.Transfer(prototypeIndex, "prototypeIndex");
    }

    // From 0 to 1 over the terrain and its height.
    Vector3f position;
    float widthScale = 1;
    float heightScale = 1;
    ColorRGBA32 color = kOpaqueWhite;
    ColorRGBA32 lightmapColor = kOpaqueWhite;
    int32_t prototypeIndex = 0;
    // For scripts that draw the trees.
    float sortDistance = 0;
};

// The trees of a terrain. Every tree's prototype index is valid.
class TerrainTrees {
 public:
    static constexpr const char* kTypeName = "TerrainTrees";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(m_Prototypes, "m_TreePrototypes");
        transfer.Transfer(m_Instances, "m_TreeInstances");
    }
    // Call after reading. Drops invalid trees, and returns false if there were any.
    bool CompleteReading();

    const std::vector<TreePrototype>& GetPrototypes() const { return m_Prototypes; }
    // Removes the trees whose prototype no longer exists.
    void SetPrototypes(std::vector<TreePrototype> prototypes);
    bool IsPrototype(int32_t index) const;
    // Also removes the prototype's trees and renumbers the others.
    void RemovePrototype(int32_t index);

    const std::vector<TreeInstance>& GetInstances() const { return m_Instances; }
    // Returns false and changes nothing if a tree has no prototype or a value that is not finite.
    bool SetInstances(std::vector<TreeInstance> instances);
    bool AddInstance(const TreeInstance& tree);
    // Puts all trees onto the ground.
    void RecalculatePositions(const Heightmap& heightmap);
    // Grows with every change of the instances.
    int32_t GetRevision() const { return m_Revision; }

 private:
    bool IsValid(const TreeInstance& tree) const;

    std::vector<TreePrototype> m_Prototypes;
    std::vector<TreeInstance> m_Instances;
    int32_t m_Revision = 0;
};
