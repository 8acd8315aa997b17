#include "Platform/Keys.h"

#include <utility>

namespace Platform {

std::optional<Key> FindKey(std::string_view name) {
    static constexpr std::pair<std::string_view, Key> names[] = {
        {"backspace", Key::Backspace}, {"delete", Key::Delete}, {"return", Key::Return},
        {"escape", Key::Escape},       {"left", Key::Left},     {"right", Key::Right},
        {"home", Key::Home},           {"end", Key::End},
    };
    for (const auto& [keyName, key] : names) {
        if (keyName == name) return key;
    }
    return std::nullopt;
}

}  // namespace Platform
