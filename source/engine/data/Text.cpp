#include "engine/data/Text.h"

#include <algorithm>
#include <boost/locale/utf.hpp>
#include <iterator>

namespace {
constexpr char32_t REPLACEMENT_CHARACTER = 0xFFFD;

template <class Unit>
using Utf = boost::locale::utf::utf_traits<Unit>;

char LowerLetter(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c; }
char UpperLetter(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c + 'A' - 'a') : c; }

bool IsSpace(char32_t c) {
    return (c >= 0x09 && c <= 0x0D) || c == ' ' || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

/// Removes the first character from the text and returns it. If the text does not begin with a valid character, removes
/// one `Unit`, returns U+FFFD and sets `isTextValid` to false. `Unit` is `char` for UTF-8, and `char16_t` for UTF-16.
template <class Unit>
char32_t TakeAndValidate(std::basic_string_view<Unit>& text, bool& isTextValid) {
    const Unit* const start = text.data();
    const Unit* end = start;
    const char32_t character = Utf<Unit>::decode(end, start + text.size());  // moves `end` behind the character
    if (boost::locale::utf::is_valid_codepoint(character)) {
        text.remove_prefix(end - start);
        return character;
    }

    // The text does not begin with a valid character. Remove as little as possible, so that the next call can find a
    // valid character right behind the fault.
    text.remove_prefix(1);
    isTextValid = false;
    return REPLACEMENT_CHARACTER;
}
}  // namespace

/// Returns the text without white space at both ends.
std::string_view Text::Trim(std::string_view text) {
    // Remove white space from the start.
    while (!text.empty()) {
        std::string_view rest = text;
        if (!IsSpace(TakeCharacter(rest))) break;
        text = rest;
    }

    // Remove white space from the end.
    while (!text.empty()) {
        // Find the first byte of the last character. In UTF-8, a character has up to four bytes, and all bytes except
        // the first one have the bits 10xxxxxx.
        const auto isLaterByte = [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) == 0x80; };
        std::size_t start = text.size() - 1;
        while (start > 0 && text.size() - start < 4 && isLaterByte(text[start])) --start;

        // Stop if this character is no white space. Also stop if bytes are left behind the character: they belong to no
        // character, so they are no white space either.
        std::string_view bytesBehind = text.substr(start);
        const char32_t lastCharacter = TakeCharacter(bytesBehind);  // removes the character from `bytesBehind`
        if (!IsSpace(lastCharacter) || !bytesBehind.empty()) break;
        text = text.substr(0, start);
    }
    return text;
}

/// Splits the text at every character that occurs in `separators`. Leaves out empty parts.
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
    std::transform(upper.begin(), upper.end(), upper.begin(), UpperLetter);
    return upper;
}

std::string Text::Lower(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(), LowerLetter);
    return lower;
}

bool Text::EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return LowerLetter(x) == LowerLetter(y); });
}

bool Text::LessIgnoringCase::operator()(std::string_view a, std::string_view b) const {
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(),
                                        [](char x, char y) { return LowerLetter(x) < LowerLetter(y); });
}

bool Text::IsUtf8(std::string_view bytes) {
    bool isValid = true;
    while (isValid && !bytes.empty()) TakeAndValidate(bytes, isValid);
    return isValid;
}

char32_t Text::TakeCharacter(std::string_view& text) {
    bool isValid = true;
    return TakeAndValidate(text, isValid);
}

void Text::Append(std::string& text, char32_t character) { Utf<char>::encode(character, std::back_inserter(text)); }

/// Converts UTF-8 to UTF-16. The result contains two bytes for each code unit, the low one first.
std::string Text::ToUtf16(std::string_view text) {
    std::u16string units;
    while (!text.empty()) Utf<char16_t>::encode(TakeCharacter(text), std::back_inserter(units));
    std::string bytes;
    for (const char16_t unit : units) bytes += {static_cast<char>(unit & 0xFF), static_cast<char>(unit >> 8)};
    return bytes;
}

/// Converts UTF-16 to UTF-8. Each code unit has two bytes, the low one first.
std::string Text::FromUtf16(std::string_view bytes) {
    std::u16string units;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
        units +=
            static_cast<char16_t>(static_cast<unsigned char>(bytes[i]) | static_cast<unsigned char>(bytes[i + 1]) << 8);
    std::u16string_view rest = units;
    if (rest.starts_with(u'\uFEFF')) rest.remove_prefix(1);  // a byte-order mark
    std::string text;
    // `TakeAndValidate` replaces invalid characters. Whether there were any does not matter here.
    for (bool ignoredValidity = true; !rest.empty();) Append(text, TakeAndValidate(rest, ignoredValidity));
    return text;
}
