#pragma once

struct AABB;
struct Ray;
struct Sphere;

// Boxes and spheres that only touch don't intersect.
bool IntersectAABBAABB(const AABB& a, const AABB& b);
bool IntersectSphereAABB(const Sphere& sphere, const AABB& box);

// Distances are in multiples of the ray's direction; tEnter is negative when the ray starts inside the box.
// On false the outputs are untouched.
bool IntersectRayAABB(const Ray& ray, const AABB& box, float& tEnter);
bool IntersectRayAABB(const Ray& ray, const AABB& box, float& tEnter, float& tExit);
