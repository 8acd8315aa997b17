#pragma once

// Smooth gradient noise, mirrored about both axes, 0 at whole coordinates, repeating every 256 units.
float PerlinNoise2(float x, float y);
// The same noise, rescaled to about 0 to 1.
float PerlinNoiseNormalized(float x, float y);
