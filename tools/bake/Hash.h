#pragma once
#include <cstdint>
#include <cstdio>
#include <string>

namespace bake {

/// Returns the 64-bit FNV-1a hash of a text. It serves to detect changes, to derive names from contents, and to seed
/// random numbers. To hash several texts as one, pass the hash of the text before as `previousHash`.
inline std::uint64_t HashOf(const std::string& text, std::uint64_t previousHash = 0xcbf29ce484222325) {
    constexpr std::uint64_t FNV_PRIME = 0x100000001b3;
    std::uint64_t hash = previousHash;
    for (unsigned char c : text) hash = (hash ^ c) * FNV_PRIME;
    return hash;
}

/// Returns a hash as text with 16 digits.
inline std::string Hexadecimal(std::uint64_t hash) {
    char text[17];
    std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(hash));
    return text;
}

}  // namespace bake
