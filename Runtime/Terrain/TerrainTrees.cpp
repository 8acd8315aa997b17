#include "Runtime/Terrain/TerrainTrees.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Runtime/Terrain/Heightmap.h"

bool TerrainTrees::IsValid(const TreeInstance& tree) const {
    const Vector3f& position = tree.position;
    const float numbers[] = {position.x, position.y, position.z, tree.widthScale, tree.heightScale};
    return IsPrototype(tree.prototypeIndex) &&
           std::all_of(std::begin(numbers), std::end(numbers), [](float n) { return std::isfinite(n); });
}

bool TerrainTrees::CompleteReading() {
    return std::erase_if(m_Instances, [&](const TreeInstance& tree) { return !IsValid(tree); }) == 0;
}

void TerrainTrees::SetPrototypes(std::vector<TreePrototype> prototypes) {
    m_Prototypes = std::move(prototypes);
    ++m_Revision;
    std::erase_if(m_Instances, [&](const TreeInstance& tree) { return !IsPrototype(tree.prototypeIndex); });
}

bool TerrainTrees::IsPrototype(int32_t index) const {
    return index >= 0 && static_cast<size_t>(index) < m_Prototypes.size();
}

void TerrainTrees::RemovePrototype(int32_t index) {
    if (!IsPrototype(index)) return;
    m_Prototypes.erase(m_Prototypes.begin() + index);
    ++m_Revision;
    std::erase_if(m_Instances, [&](const TreeInstance& tree) { return tree.prototypeIndex == index; });
    for (TreeInstance& tree : m_Instances)
        if (tree.prototypeIndex > index) --tree.prototypeIndex;
}

bool TerrainTrees::SetInstances(std::vector<TreeInstance> instances) {
    if (!std::all_of(instances.begin(), instances.end(),
                     [&](const TreeInstance& tree) { return IsValid(tree); }))
        return false;
    m_Instances = std::move(instances);
    ++m_Revision;
    return true;
}

bool TerrainTrees::AddInstance(const TreeInstance& tree) {
    if (!IsValid(tree)) return false;
    m_Instances.push_back(tree);
    ++m_Revision;
    return true;
}

void TerrainTrees::RecalculatePositions(const Heightmap& heightmap) {
    const float terrainHeight = heightmap.GetSize().y;
    bool hasMoved = false;
    for (TreeInstance& tree : m_Instances) {
        const float height =
            heightmap.GetInterpolatedHeight(tree.position.x, tree.position.z) / terrainHeight;
        hasMoved |= std::exchange(tree.position.y, height) != height;
    }
    if (hasMoved) ++m_Revision;
}
