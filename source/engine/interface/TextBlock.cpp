#include "engine/interface/TextBlock.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <string_view>

#include "engine/data/Text.h"
#include "engine/interface/Letters.h"

namespace {
constexpr float BASE_LINE_FROM_TOP = 0.86f;  // distance from the top of a line, as a multiple of the font size
constexpr float MIN_SHRINK_FACTOR = 0.5f;
constexpr int SEARCH_STEPS = 7;  // of the binary search for a size or a width that fits
constexpr float WIDTH_TOLERANCE = 0.001f;

constexpr std::u32string_view NEVER_FIRST_IN_LINE =
    U"、。，．・：；？！ー～…）］｝」』】〉》〕々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.!?)]:;%";
constexpr std::u32string_view NEVER_LAST_IN_LINE = U"（［｛「『【〈《〔([";
constexpr std::u32string_view WORD_ENDING_LETTERS = U"、。，．！？…）］｝」』】〉》〕　を";
constexpr std::u32string_view HIRAGANA_PREFIXES = U"おご";

/// The game's fonts have no Roman numerals, so these are written with letters.
constexpr char32_t FIRST_ROMAN_NUMERAL = U'Ⅰ';
constexpr std::array<std::u32string_view, 12> ROMAN_NUMERALS{U"I",   U"II",   U"III", U"IV", U"V",  U"VI",
                                                             U"VII", U"VIII", U"IX",  U"X",  U"XI", U"XII"};

struct Letter {
    char32_t code;
    int colorIndex;
    float advance;
};
struct Line {
    std::size_t begin, end;
    float width;
    bool splitsWord = false;  // whether a word is split at its end
};

/// Removes the markup at the beginning of the text: "[RRGGBB]" begins a colour, and "[-]" ends it. Returns false if
/// there is no markup. `openColors` are the colours that have not ended yet, as indices into `colors`.
bool TakeMarkup(std::string_view& text, std::vector<Color>& colors, std::vector<int>& openColors) {
    if (text.starts_with("[-]")) {
        if (!openColors.empty()) openColors.pop_back();
        text.remove_prefix(3);
        return true;
    }

    if (text.size() < 8 || text[0] != '[' || text[7] != ']') return false;
    unsigned rgb = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + 7, rgb, 16);
    if (error != std::errc() || end != text.data() + 7) return false;

    openColors.push_back(static_cast<int>(colors.size()));
    colors.push_back({float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1});
    text.remove_prefix(8);
    return true;
}

/// Returns the letters of the text with their widths and colours, and adds the colours of its markup to `colors`. Roman
/// numerals are written with several letters, because the fonts do not contain them.
std::vector<Letter> MeasureLetters(const TextStyle& style, std::vector<Color>& colors) {
    std::vector<Letter> letters;
    std::vector<int> openColors;
    for (std::string_view text = style.text; !text.empty();) {
        if (style.markup && text.front() == '[' && TakeMarkup(text, colors, openColors)) continue;
        const char32_t character = Text::TakeCharacter(text);
        const bool isRomanNumeral =
            character >= FIRST_ROMAN_NUMERAL && character < FIRST_ROMAN_NUMERAL + ROMAN_NUMERALS.size();
        const std::u32string_view writtenCharacters =
            isRomanNumeral ? ROMAN_NUMERALS[character - FIRST_ROMAN_NUMERAL] : std::u32string_view(&character, 1);
        for (const char32_t code : writtenCharacters)
            letters.push_back({code, openColors.empty() ? -1 : openColors.back(),  // -1: the colour of the label
                               code == U'\n' ? 0 : Letters::Advance(style.font, code)});
    }
    return letters;
}

// The numbers are the ranges of these scripts in Unicode.
bool IsEastAsian(char32_t code) { return code >= 0x2e80; }
bool IsHiragana(char32_t code) { return code >= 0x3041 && code <= 0x309f; }
bool IsKatakana(char32_t code) { return code >= 0x30a1 && code <= 0x30fc; }
bool IsKanji(char32_t code) { return code >= 0x4e00 && code <= 0x9fff; }

/// Returns whether a line may end before this letter.
bool CanBreakBefore(const std::vector<Letter>& letters, std::size_t index) {
    const char32_t before = letters[index - 1].code, after = letters[index].code;
    if (after == U' ') return false;  // blanks stay at the end of their line
    if (before == U' ') return true;
    if (!IsEastAsian(before) && !IsEastAsian(after)) return false;
    const bool canBeginLine = NEVER_FIRST_IN_LINE.find(after) == NEVER_FIRST_IN_LINE.npos;
    const bool canEndLine = NEVER_LAST_IN_LINE.find(before) == NEVER_LAST_IN_LINE.npos;
    return canBeginLine && canEndLine;
}

/// Returns whether a word ends between two letters. Japanese has no blanks between words, but most words end in
/// hiragana, and the next one begins with another kind of letter.
bool IsWordEndBetween(char32_t before, char32_t after) {
    if (before == U' ' || WORD_ENDING_LETTERS.find(before) != WORD_ENDING_LETTERS.npos) return true;
    return IsHiragana(before) && !IsHiragana(after) && HIRAGANA_PREFIXES.find(before) == HIRAGANA_PREFIXES.npos;
}

/// Returns whether a word that is longer than a line is best split here, as between 真夜中 and サーカス.
bool IsScriptChange(char32_t before, char32_t after) {
    return (IsKanji(before) && IsKatakana(after)) || (IsKatakana(before) && IsKanji(after));
}

Line TrimmedLine(const std::vector<Letter>& letters, std::size_t begin, std::size_t end) {
    while (end > begin && letters[end - 1].code == U' ') --end;
    float width = 0;
    for (std::size_t i = begin; i < end; ++i) width += letters[i].advance;
    return {begin, end, width};
}

/// Splits the letters into lines. With `prefersWordEnds`, lines end between words where that is possible, also in
/// Japanese. If a word is longer than a line, it is split where its script changes, for example from kanji to katakana.
std::vector<Line> BreakIntoLines(const std::vector<Letter>& letters, float maxWidth, bool prefersWordEnds) {
    std::vector<Line> lines;
    std::size_t begin = 0;                                             // of the current line
    std::size_t lastBreak = 0, lastWordEnd = 0, lastScriptChange = 0;  // where the line may end
    float width = 0;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        // A line break in the text ends the line.
        if (letters[i].code == U'\n') {
            lines.push_back(TrimmedLine(letters, begin, i));
            begin = i + 1;
            width = 0;
            continue;
        }
        // Remember the last places at which the line may end.
        if (i > begin && CanBreakBefore(letters, i)) {
            lastBreak = i;
            if (prefersWordEnds && IsWordEndBetween(letters[i - 1].code, letters[i].code)) lastWordEnd = i;
            if (prefersWordEnds && IsScriptChange(letters[i - 1].code, letters[i].code)) lastScriptChange = i;
        }
        width += letters[i].advance;
        // If the line has become too long, end it at the best of these places.
        const bool isTooLong = maxWidth > 0 && width > maxWidth + WIDTH_TOLERANCE;
        const bool canBreak = letters[i].code != U' ' && lastBreak > begin;  // blanks may stand beyond the edge
        if (isTooLong && canBreak) {
            const std::size_t end = lastWordEnd > begin        ? lastWordEnd
                                    : lastScriptChange > begin ? lastScriptChange
                                                               : lastBreak;
            lines.push_back(TrimmedLine(letters, begin, end));
            lines.back().splitsWord = end != lastWordEnd;  // without `prefersWordEnds`, always true
            begin = end;
            width = 0;  // of the letters that now begin the next line
            for (std::size_t j = begin; j <= i; ++j) width += letters[j].advance;
        }
    }
    lines.push_back(TrimmedLine(letters, begin, letters.size()));
    return lines;
}

/// Splits the letters into lines. If there are too many lines, tries again and ignores the ends of Japanese words.
std::vector<Line> BreakIntoLines(const TextStyle& style, const std::vector<Letter>& letters, float maxWidth) {
    std::vector<Line> lines = BreakIntoLines(letters, maxWidth, /*prefersWordEnds=*/true);
    const bool hasTooManyLines = style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines);
    return hasTooManyLines ? BreakIntoLines(letters, maxWidth, /*prefersWordEnds=*/false) : lines;
}

float MaxLineWidth(const std::vector<Line>& lines) {
    float maxWidth = 0;
    for (const Line& line : lines) maxWidth = std::max(maxWidth, line.width);
    return maxWidth;
}

/// Returns the factor by which the letters must shrink so that the whole text fits, but at least `MIN_SHRINK_FACTOR`.
float LargestFittingFactor(const TextStyle& style, const std::vector<Letter>& letters) {
    const auto fits = [&](float factor) {
        const float maxWidth = style.width / factor;  // smaller letters leave room for more of them
        const std::vector<Line> lines = BreakIntoLines(style, letters, maxWidth);
        const bool hasTooManyLines = style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines);
        return !hasTooManyLines && MaxLineWidth(lines) <= maxWidth + WIDTH_TOLERANCE;
    };
    if (fits(1)) return 1;

    float fittingFactor = MIN_SHRINK_FACTOR, tooLargeFactor = 1;
    for (int i = 0; i < SEARCH_STEPS; ++i) {
        const float middleFactor = (fittingFactor + tooLargeFactor) / 2;
        if (fits(middleFactor))
            fittingFactor = middleFactor;
        else
            tooLargeFactor = middleFactor;
    }
    return fittingFactor;
}

std::ptrdiff_t CountSplitWords(const std::vector<Line>& lines) {
    return std::count_if(lines.begin(), lines.end(), [](const Line& line) { return line.splitsWord; });
}

/// Makes the lines of a centred text about equally long: searches for the smallest width that needs neither more lines
/// nor more split words.
std::vector<Line> BalanceLines(const TextStyle& style, const std::vector<Letter>& letters, std::vector<Line> lines,
                               float maxWidth) {
    float tooNarrow = maxWidth / 2, wideEnough = maxWidth;
    for (int i = 0; i < SEARCH_STEPS; ++i) {
        const float middleWidth = (tooNarrow + wideEnough) / 2;
        std::vector<Line> triedLines = BreakIntoLines(style, letters, middleWidth);
        const bool isWideEnough =
            triedLines.size() == lines.size() && MaxLineWidth(triedLines) <= middleWidth + WIDTH_TOLERANCE;
        if (isWideEnough && CountSplitWords(triedLines) <= CountSplitWords(lines)) {
            lines = std::move(triedLines);
            wideEnough = middleWidth;
        } else {
            tooNarrow = middleWidth;
        }
    }
    return lines;
}

/// Removes all lines after the last allowed one, and ends that one with dots. If `maxWidth` is 0, lines may have any
/// length.
void CutToMaxLines(const TextStyle& style, std::vector<Letter>& letters, std::vector<Line>& lines, float maxWidth) {
    lines.resize(static_cast<std::size_t>(style.maxLines));
    Line& lastLine = lines.back();
    const Letter dots{U'…', lastLine.end > lastLine.begin ? letters[lastLine.end - 1].colorIndex : -1,
                      Letters::Advance(style.font, U'…')};
    // Remove letters until there is room for the dots.
    while (lastLine.end > lastLine.begin && maxWidth > 0 && lastLine.width + dots.advance > maxWidth)
        lastLine.width -= letters[--lastLine.end].advance;
    letters.insert(letters.begin() + static_cast<std::ptrdiff_t>(lastLine.end), dots);
    ++lastLine.end;
    lastLine.width += dots.advance;
}
}  // namespace

/// Splits a text into lines, and calculates the position of each letter. If the text is too long, shrinks its letters
/// or cuts it, as the style demands.
TextBlock TextBlock::Typeset(TextStyle style) {
    TextBlock block;
    std::vector<Letter> letters = MeasureLetters(style, block.colors);

    // Split the text into lines that fit.
    if (style.shrink && style.width > 0) block.shrinkFactor = LargestFittingFactor(style, letters);
    // Widths are multiples of the font size: if the letters are half as large, twice as many fit into a line.
    const float maxWidth = style.width / block.shrinkFactor;  // 0: no limit
    std::vector<Line> lines = BreakIntoLines(style, letters, maxWidth);
    const bool hasTooManyLines = style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines);
    const bool isCentred = style.align == 0.5f;
    if (hasTooManyLines)
        CutToMaxLines(style, letters, lines, maxWidth);
    else if (isCentred && maxWidth > 0 && lines.size() > 1)
        lines = BalanceLines(style, letters, std::move(lines), maxWidth);

    // Place the letters.
    const float blockWidth = MaxLineWidth(lines);
    float y = BASE_LINE_FROM_TOP;
    for (const Line& line : lines) {
        float x = (blockWidth - line.width) * style.align;  // where the next letter begins
        for (std::size_t i = line.begin; i < line.end; x += letters[i++].advance)
            if (letters[i].code != U' ' && letters[i].code != U'\u3000')  // the blank, and the wide Japanese one
                block.letters.push_back({letters[i].code, vec2(x, y) * block.shrinkFactor, letters[i].colorIndex});
        y += style.lineHeight;
    }

    block.lineCount = static_cast<int>(lines.size());
    // The last line is only as high as the font size, which is 1.
    block.size = vec2(blockWidth, 1 + (block.lineCount - 1) * style.lineHeight) * block.shrinkFactor;
    block.style = std::move(style);
    return block;
}
