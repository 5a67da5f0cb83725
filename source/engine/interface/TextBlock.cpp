#include "engine/interface/TextBlock.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <string_view>

#include "engine/data/Text.h"
#include "engine/interface/Letters.h"

namespace {
constexpr float BASE_LINE = 0.86f;  // distance from the top of a line that is one type size high
constexpr float SMALLEST = 0.5f;
constexpr int HALVINGS = 7;  // steps of the search for a size or a width that fits
constexpr float SLACK = 0.001f;

constexpr std::u32string_view NEVER_FIRST =
    U"、。，．・：；？！ー～…）］｝」』】〉》〕々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.!?)]:;%";
constexpr std::u32string_view NEVER_LAST = U"（［｛「『【〈《〔([";
constexpr std::u32string_view END_OF_A_WORD = U"、。，．！？…）］｝」』】〉》〕　を";
constexpr std::u32string_view PREFIXES = U"おご";

/// The game's fonts have no Roman numerals, so these are written with letters.
constexpr char32_t ROMAN_ONE = U'Ⅰ';
constexpr std::array<std::u32string_view, 12> ROMAN{U"I",   U"II",   U"III", U"IV", U"V",  U"VI",
                                                    U"VII", U"VIII", U"IX",  U"X",  U"XI", U"XII"};

struct Letter {
    char32_t code;
    int tint;
    float advance;
};
struct Line {
    std::size_t begin, end;
    float width;
    bool splitsWord = false;  // whether a word is split at its end
};

/// Removes "[RRGGBB]" or "[-]" from the beginning of the text. Returns false if there is neither.
bool TakeMarkup(std::string_view& text, std::vector<Color>& tints, std::vector<int>& open) {
    if (text.starts_with("[-]")) {
        if (!open.empty()) open.pop_back();
        text.remove_prefix(3);
        return true;
    }
    if (text.size() < 8 || text[0] != '[' || text[7] != ']') return false;
    unsigned rgb = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + 7, rgb, 16);
    if (error != std::errc() || end != text.data() + 7) return false;
    open.push_back(static_cast<int>(tints.size()));
    tints.push_back({float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1});
    text.remove_prefix(8);
    return true;
}

std::vector<Letter> Spell(const TextStyle& style, std::vector<Color>& tints) {
    std::vector<Letter> letters;
    std::vector<int> open;
    for (std::string_view text = style.text; !text.empty();) {
        if (style.markup && text.front() == '[' && TakeMarkup(text, tints, open)) continue;
        const char32_t sign = Text::TakeCharacter(text);
        const bool isRoman = sign >= ROMAN_ONE && sign < ROMAN_ONE + ROMAN.size();
        for (const char32_t code : isRoman ? ROMAN[sign - ROMAN_ONE] : std::u32string_view(&sign, 1))
            letters.push_back(
                {code, open.empty() ? -1 : open.back(), code == U'\n' ? 0 : Letters::Advance(style.font, code)});
    }
    return letters;
}

bool IsWide(char32_t code) { return code >= 0x2e80; }
bool IsHiragana(char32_t code) { return code >= 0x3041 && code <= 0x309f; }
bool IsKatakana(char32_t code) { return code >= 0x30a1 && code <= 0x30fc; }
bool IsKanji(char32_t code) { return code >= 0x4e00 && code <= 0x9fff; }

/// Returns whether a line may end before this letter.
bool MayBreak(const std::vector<Letter>& letters, std::size_t i) {
    const char32_t before = letters[i - 1].code, after = letters[i].code;
    if (before == U' ') return after != U' ';
    if (!IsWide(before) && !IsWide(after)) return false;
    return NEVER_FIRST.find(after) == NEVER_FIRST.npos && NEVER_LAST.find(before) == NEVER_LAST.npos && after != U' ';
}

/// Returns whether a word ends between two letters. Japanese has no blanks between words, but most words end in
/// hiragana, and the next one begins with another kind of letter.
bool EndsWord(char32_t before, char32_t after) {
    if (before == U' ' || END_OF_A_WORD.find(before) != END_OF_A_WORD.npos) return true;
    return IsHiragana(before) && !IsHiragana(after) && PREFIXES.find(before) == PREFIXES.npos;
}

/// Returns whether a word that is longer than a line is best split here, as between 真夜中 and サーカス.
bool IsSeam(char32_t before, char32_t after) {
    return (IsKanji(before) && IsKatakana(after)) || (IsKatakana(before) && IsKanji(after));
}

Line Trimmed(const std::vector<Letter>& letters, std::size_t begin, std::size_t end) {
    while (end > begin && letters[end - 1].code == U' ') --end;
    float width = 0;
    for (std::size_t i = begin; i < end; ++i) width += letters[i].advance;
    return {begin, end, width};
}

/// Splits the letters into lines. With `betweenWords`, lines end between words where that is possible.
std::vector<Line> Break(const std::vector<Letter>& letters, float limit, bool betweenWords) {
    std::vector<Line> lines;
    std::size_t begin = 0, chance = 0, word = 0, seam = 0;
    float width = 0;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (letters[i].code == U'\n') {
            lines.push_back(Trimmed(letters, begin, i));
            begin = i + 1;
            width = 0;
            continue;
        }
        if (i > begin && MayBreak(letters, i)) {
            chance = i;
            if (betweenWords && EndsWord(letters[i - 1].code, letters[i].code)) word = i;
            if (betweenWords && IsSeam(letters[i - 1].code, letters[i].code)) seam = i;
        }
        width += letters[i].advance;
        if (limit > 0 && width > limit + SLACK && letters[i].code != U' ' && chance > begin) {
            const std::size_t end = word > begin ? word : seam > begin ? seam : chance;
            lines.push_back(Trimmed(letters, begin, end));
            lines.back().splitsWord = end != word;
            begin = end;
            width = 0;
            for (std::size_t j = begin; j <= i; ++j) width += letters[j].advance;
        }
    }
    lines.push_back(Trimmed(letters, begin, letters.size()));
    return lines;
}

/// Splits the letters into lines. Splits words only if there are too many lines otherwise.
std::vector<Line> Break(const TextStyle& style, const std::vector<Letter>& letters, float limit) {
    std::vector<Line> lines = Break(letters, limit, true);
    const bool tooMany = style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines);
    return tooMany ? Break(letters, limit, false) : lines;
}

float Widest(const std::vector<Line>& lines) {
    float widest = 0;
    for (const Line& line : lines) widest = std::max(widest, line.width);
    return widest;
}

/// Returns the largest size at which the whole text fits.
float FittingSize(const TextStyle& style, const std::vector<Letter>& letters) {
    const auto fits = [&](float size) {
        const std::vector<Line> lines = Break(style, letters, style.width / size);
        const bool tooMany = style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines);
        return !tooMany && Widest(lines) <= style.width / size + SLACK;
    };
    if (fits(1)) return 1;
    float small = SMALLEST, large = 1;
    for (int i = 0; i < HALVINGS; ++i) {
        const float middle = (small + large) / 2;
        (fits(middle) ? small : large) = middle;
    }
    return small;
}

std::ptrdiff_t SplitWords(const std::vector<Line>& lines) {
    return std::count_if(lines.begin(), lines.end(), [](const Line& line) { return line.splitsWord; });
}

/// Makes the lines about equally long, which looks best if they are centred.
std::vector<Line> Balanced(const TextStyle& style, const std::vector<Letter>& letters, std::vector<Line> lines,
                           float limit) {
    float narrow = limit / 2, wide = limit;
    for (int i = 0; i < HALVINGS; ++i) {
        const float middle = (narrow + wide) / 2;
        std::vector<Line> tried = Break(style, letters, middle);
        if (tried.size() == lines.size() && Widest(tried) <= middle + SLACK && SplitWords(tried) <= SplitWords(lines)) {
            lines = std::move(tried);
            wide = middle;
        } else {
            narrow = middle;
        }
    }
    return lines;
}

/// Removes all lines that are too many, and ends the last one with dots.
void Cut(const TextStyle& style, std::vector<Letter>& letters, std::vector<Line>& lines, float limit) {
    lines.resize(static_cast<std::size_t>(style.maxLines));
    Line& last = lines.back();
    const Letter dots{U'…', last.end > last.begin ? letters[last.end - 1].tint : -1,
                      Letters::Advance(style.font, U'…')};
    while (last.end > last.begin && limit > 0 && last.width + dots.advance > limit)
        last.width -= letters[--last.end].advance;
    letters.insert(letters.begin() + static_cast<std::ptrdiff_t>(last.end), dots);
    ++last.end;
    last.width += dots.advance;
}
}  // namespace

TextBlock TextBlock::Set(TextStyle style) {
    TextBlock block;
    std::vector<Letter> letters = Spell(style, block.tints);
    if (style.shrink && style.width > 0) block.shrunk = FittingSize(style, letters);
    const float limit = style.width / block.shrunk;
    std::vector<Line> lines = Break(style, letters, limit);
    if (style.maxLines > 0 && lines.size() > static_cast<std::size_t>(style.maxLines))
        Cut(style, letters, lines, limit);
    else if (limit > 0 && lines.size() > 1 && style.align == 0.5f)
        lines = Balanced(style, letters, std::move(lines), limit);

    const float widest = Widest(lines);
    float y = BASE_LINE;
    for (const Line& line : lines) {
        float x = (widest - line.width) * style.align;
        for (std::size_t i = line.begin; i < line.end; x += letters[i++].advance)
            if (letters[i].code != U' ' && letters[i].code != U'　')
                block.marks.push_back({letters[i].code, vec2(x, y) * block.shrunk, letters[i].tint});
        y += style.lineHeight;
    }
    block.lines = static_cast<int>(lines.size());
    block.size = vec2(widest, 1 + (block.lines - 1) * style.lineHeight) * block.shrunk;
    block.style = std::move(style);
    return block;
}
