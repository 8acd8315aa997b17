#pragma once

struct ImportedFile;

// Meshes that are computed. The file holds the shape's name and its measures:
//
//     box WIDTH HEIGHT DEPTH
//     plane WIDTH DEPTH            lies flat and faces up; ten squares along each side
//     sphere RADIUS
//     cylinder RADIUS HEIGHT
//     capsule RADIUS HEIGHT        the height includes the round ends
//     turned RADIUS HEIGHT  RADIUS HEIGHT ...
//                                  a surface of revolution: a profile around the y axis, from below;
//                                  open where it does not start or end with the radius 0
//
// All but the turned ones have their centre at the origin; all have normals and texture coordinates.
void ImportShape(ImportedFile& file);
