#pragma once

#include <deque>

struct DataFilePlan;

// Assigns the identifiers that peers with the same data share: those of each level's network views, and those
// of the prefabs that can be instantiated over the network. A view without a target observes its transform.
void PrepareForNetwork(const std::deque<DataFilePlan>& files);
