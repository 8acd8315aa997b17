#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Every three consecutive indices of a strip form a triangle; in every second one the first two are swapped,
// so that all have the same winding. Degenerate triangles, with two equal indices, draw nothing and are used
// to join strips.

// Counts the triangles that are not degenerate.
size_t CountStripTriangles(const uint16_t* strip, size_t count);
size_t CountStripTriangles(const uint32_t* strip, size_t count);

// Appends the triangles that are not degenerate, three indices each.
void AppendStripAsTriangles(const uint16_t* strip, size_t count, std::vector<uint32_t>& out);
void AppendStripAsTriangles(const uint32_t* strip, size_t count, std::vector<uint32_t>& out);

// Converts a triangle list to one strip. Returns false and leaves `out` unchanged if there are no triangles
// or more than two share an edge.
bool Stripify(const uint32_t* indices, size_t count, std::vector<uint32_t>& out);
