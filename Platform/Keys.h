#pragma once

#include <optional>
#include <string_view>

namespace Platform {

// The editing keys.
enum class Key { Backspace, Delete, Return, Escape, Left, Right, Home, End };

// Looks a key up by its lower-case name, such as "backspace" or "return".
std::optional<Key> FindKey(std::string_view name);

}  // namespace Platform
