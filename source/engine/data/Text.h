#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Operations on UTF-8 texts.
namespace Text {

/// Returns the text without white space at both ends. Also removes the wide space of Japanese texts.
std::string_view Trim(std::string_view text);
/// Splits the text at each character that `separators` contains. These must be ASCII characters. Leaves out empty
/// parts.
std::vector<std::string> Split(std::string_view text, std::string_view separators);

// The following functions change or compare only the case of ASCII letters.
std::string Upper(std::string_view text);
std::string Lower(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
/// Lets a map ignore the case of its keys: `std::map<std::string, Row, Text::LessIgnoringCase>`.
struct LessIgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

bool IsUtf8(std::string_view bytes);
/// Removes the first character from the text and returns it. If the text does not begin with valid UTF-8, removes one
/// byte and returns U+FFFD. The text must not be empty.
char32_t TakeCharacter(std::string_view& text);
void Append(std::string& text, char32_t character);

/// Converts the text to UTF-16 code units, with the low byte first and without a byte-order mark.
std::string ToUtf16(std::string_view text);
/// Converts UTF-16 code units, with the low byte first, to UTF-8. Skips a byte-order mark, and replaces invalid
/// characters with U+FFFD.
std::string FromUtf16(std::string_view bytes);

}  // namespace Text
