#include "engine/data/Text.h"

#include <algorithm>

namespace {
constexpr char32_t BROKEN = 0xFFFD;

char LowerOne(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; }
char UpperOne(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c + 'A' - 'a') : c; }

bool IsSpace(char32_t c) {
    return (c >= 0x09 && c <= 0x0D) || c == ' ' || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

/// How many bytes the character at the start of the text has; 0 if they are broken.
std::size_t Length(std::string_view text, char32_t& character) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    if (first < 0x80) {
        character = first;
        return 1;
    }
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
    character = first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return 0;
        character = character << 6 | (byte(i) & 0x3F);
    }
    const bool tooLong = character < (length == 3 ? 0x800u : length == 4 ? 0x10000u : 0x80u);
    const bool halfOfPair = character >= 0xD800 && character < 0xE000;
    return tooLong || halfOfPair || character > 0x10FFFF ? 0 : length;
}
}  // namespace

std::string_view Text::Trim(std::string_view text) {
    while (!text.empty()) {
        std::string_view rest = text;
        if (!IsSpace(Take(rest))) break;
        text = rest;
    }
    while (!text.empty()) {
        std::size_t last = text.size() - 1;
        while (last > 0 && text.size() - last < 4 && (static_cast<unsigned char>(text[last]) & 0xC0) == 0x80) --last;
        std::string_view character = text.substr(last);
        if (!IsSpace(Take(character)) || !character.empty()) break;
        text = text.substr(0, last);
    }
    return text;
}

std::vector<std::string> Text::Split(std::string_view text, std::string_view separators) {
    std::vector<std::string> parts;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of(separators), text.size());
        if (end > 0) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

std::string Text::Upper(std::string_view text) {
    std::string upper(text);
    std::transform(upper.begin(), upper.end(), upper.begin(), UpperOne);
    return upper;
}

std::string Text::Lower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(), LowerOne);
    return lower;
}

bool Text::SameButForCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return LowerOne(x) == LowerOne(y); });
}

bool Text::ButForCase::operator()(std::string_view a, std::string_view b) const {
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(),
                                        [](char x, char y) { return LowerOne(x) < LowerOne(y); });
}

bool Text::IsUtf8(std::string_view bytes) {
    char32_t character;
    while (!bytes.empty()) {
        const std::size_t length = Length(bytes, character);
        if (length == 0) return false;
        bytes.remove_prefix(length);
    }
    return true;
}

char32_t Text::Take(std::string_view& text) {
    char32_t character = 0;
    const std::size_t length = Length(text, character);
    text.remove_prefix(std::max<std::size_t>(length, 1));
    return length == 0 ? BROKEN : character;
}

void Text::Append(std::string& text, char32_t c) {
    const auto add = [&](char32_t byte) { text.push_back(static_cast<char>(byte)); };
    if (c < 0x80) return add(c);
    if (c < 0x800) {
        add(0xC0 | c >> 6);
    } else {
        if (c < 0x10000) {
            add(0xE0 | c >> 12);
        } else {
            add(0xF0 | c >> 18);
            add(0x80 | (c >> 12 & 0x3F));
        }
        add(0x80 | (c >> 6 & 0x3F));
    }
    add(0x80 | (c & 0x3F));
}

std::string Text::ToUtf16(std::string_view text) {
    std::string bytes;
    const auto add = [&](char32_t unit) {
        bytes.push_back(static_cast<char>(unit & 0xFF));
        bytes.push_back(static_cast<char>(unit >> 8));
    };
    while (!text.empty()) {
        const char32_t c = Take(text);
        if (c < 0x10000) {
            add(c);
        } else {
            add(0xD800 | (c - 0x10000) >> 10);
            add(0xDC00 | ((c - 0x10000) & 0x3FF));
        }
    }
    return bytes;
}

std::string Text::FromUtf16(std::string_view bytes) {
    std::string text;
    const auto unit = [&](std::size_t i) -> char32_t {
        if (i + 1 >= bytes.size()) return 0;
        return static_cast<unsigned char>(bytes[i]) | static_cast<unsigned char>(bytes[i + 1]) << 8;
    };
    for (std::size_t i = unit(0) == 0xFEFF ? 2 : 0; i + 1 < bytes.size(); i += 2) {
        const char32_t c = unit(i), next = unit(i + 2);
        if (c < 0xD800 || c >= 0xE000) {
            Append(text, c);
        } else if (c < 0xDC00 && next >= 0xDC00 && next < 0xE000) {
            Append(text, 0x10000 + ((c - 0xD800) << 10) + (next - 0xDC00));
            i += 2;
        } else {
            Append(text, BROKEN);
        }
    }
    return text;
}
