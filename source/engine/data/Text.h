#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Operations on UTF-8 texts.
namespace Text {

/// Without the white space around it, the ideographic blank included.
std::string_view Trim(std::string_view text);
/// The parts between any of the separators (ASCII); empty ones are dropped.
std::vector<std::string> Split(std::string_view text, std::string_view separators);

// Letters beyond ASCII keep their case.
std::string Upper(std::string_view text);
std::string Lower(std::string_view text);
bool SameButForCase(std::string_view a, std::string_view b);
/// An order for keys that are looked up without regard to case: `std::map<std::string, Row, Text::ButForCase>`.
struct ButForCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

bool IsUtf8(std::string_view bytes);
/// Takes the first character off the text; U+FFFD stands for broken bytes. The text must not be empty.
char32_t Take(std::string_view& text);
void Append(std::string& text, char32_t character);

/// UTF-16 code units, the low byte first, without a byte-order mark.
std::string ToUtf16(std::string_view text);
/// A byte-order mark is left out; U+FFFD stands for what is broken.
std::string FromUtf16(std::string_view bytes);

}  // namespace Text
