#include "Platform/Keys.h"

#include <utility>

namespace Platform {

std::optional<Key> FindKey(std::string_view name) {
    static constexpr std::pair<std::string_view, Key> names[] = {
        {"backspace", Key::kBackspace}, {"delete", Key::kDelete}, {"return", Key::kReturn},
        {"escape", Key::kEscape},       {"left", Key::kLeft},     {"right", Key::kRight},
        {"home", Key::kHome},           {"end", Key::kEnd},
    };
    for (const auto& [keyName, key] : names) {
        if (keyName == name) return key;
    }
    return std::nullopt;
}

}  // namespace Platform
