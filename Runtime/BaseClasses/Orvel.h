#pragma once

// Declares the classes of the namespace Orvel that many headers name without needing their definitions.
namespace Orvel {
class Component;
class GameObject;
class Material;
}  // namespace Orvel

using Orvel::Component;
using Orvel::GameObject;
using Orvel::Material;
