#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Every three consecutive indices of a strip make a triangle; each second triangle has its first two indices
// swapped, so that all face the same way. Triangles with two equal indices draw nothing: strips are joined
// with them.

// The triangles that draw something.
size_t CountStripTriangles(const uint16_t* strip, size_t count);
size_t CountStripTriangles(const uint32_t* strip, size_t count);

// Appends them as a list, three indices each.
void AppendStripAsTriangles(const uint16_t* strip, size_t count, std::vector<uint32_t>& out);
void AppendStripAsTriangles(const uint32_t* strip, size_t count, std::vector<uint32_t>& out);

// Turns a list of triangles into one strip that draws the same. False, with out untouched, when three
// triangles meet at an edge or there is no triangle.
bool Stripify(const uint32_t* indices, size_t count, std::vector<uint32_t>& out);
