#pragma once
#include <cstdint>
#include <cstdio>
#include <string>

namespace bake {

/// FNV-1a, 64 bits: enough to notice a change, to name something after its content, and to seed chance.
/// `before`: the hash of what comes before this text.
inline std::uint64_t HashOf(const std::string& text, std::uint64_t before = 0xcbf29ce484222325) {
    for (unsigned char c : text) before = (before ^ c) * 0x100000001b3;
    return before;
}

inline std::string Hexadecimal(std::uint64_t hash) {
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    return text;
}

}  // namespace bake
