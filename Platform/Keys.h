#pragma once

#include <optional>
#include <string_view>

namespace Platform {

// The keys that do more than type a character.
enum class Key { Backspace, Delete, Return, Escape, Left, Right, Home, End };

// "backspace", "return" and so on, in small letters; nothing for other names.
std::optional<Key> FindKey(std::string_view name);

}  // namespace Platform
