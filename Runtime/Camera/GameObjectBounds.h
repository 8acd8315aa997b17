#pragma once

struct AABB;

namespace Orvel {
class GameObject;
}

// The box around what a game object shows, in its own space or in the world. It comes from the renderer, or
// from the mesh where nothing is drawn. False, with a box without size at the origin, where there is neither.
bool GetGameObjectLocalAABB(const Orvel::GameObject& gameObject, AABB& bounds);
bool GetGameObjectWorldAABB(const Orvel::GameObject& gameObject, AABB& bounds);
