#pragma once

#include <deque>

class BuildInput;
struct DataFilePlan;

// Completes the materials by the texts of their shaders, and warns of properties that the shaders do not
// have. All objects are filled already.
void PrepareMaterials(const std::deque<DataFilePlan>& files, BuildInput& input);
