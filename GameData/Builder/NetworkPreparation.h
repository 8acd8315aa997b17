#pragma once

#include <deque>

struct DataFilePlan;

// What peers agree on without a word, since they have the same data: numbers for the network views of each
// level, and for the prefabs that can be made on all peers at once. A view that observes nothing else
// observes its transform.
void PrepareForNetwork(const std::deque<DataFilePlan>& files);
