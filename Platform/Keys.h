#pragma once

#include <optional>
#include <string_view>

namespace Platform {

// The editing keys.
enum class Key { kBackspace, kDelete, kReturn, kEscape, kLeft, kRight, kHome, kEnd };

// Looks a key up by its lower-case name, such as "backspace" or "return".
std::optional<Key> FindKey(std::string_view name);

}  // namespace Platform
