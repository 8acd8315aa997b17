#pragma once

struct AABB;

namespace Orvel {
class GameObject;
}

// The local or world bounds of a game object's renderer, or else of its mesh. Without either they return
// false and an empty box at the origin.
bool GetGameObjectLocalAABB(const Orvel::GameObject& gameObject, AABB& bounds);
bool GetGameObjectWorldAABB(const Orvel::GameObject& gameObject, AABB& bounds);
