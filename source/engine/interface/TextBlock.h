#pragma once

#include <string>
#include <vector>

#include "engine/interface/UILabel.h"

/// How a text is arranged in lines. All lengths are multiples of the font size.
struct TextStyle {
    std::string text;
    UIFont font = UIFont::Bold;
    bool markup = true;
    float width = 0;   // lines break at this width; 0: lines of any length
    int maxLines = 0;  // 0: any number
    bool shrink = false;
    float lineHeight = 1.35f;
    float align = 0;  // 0 left, 1 right
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text with the positions of its letters. These are multiples of the font size, from the block's upper left corner,
/// y down.
struct TextBlock {
    struct PlacedLetter {
        char32_t character;
        vec2 position;   // on the base line
        int colorIndex;  // index into `colors`, or -1 for the colour of the label
    };
    TextStyle style;
    std::vector<PlacedLetter> letters;  // without blanks
    std::vector<Color> colors;
    vec2 size{0};
    int lineCount = 0;
    float shrinkFactor = 1;  // the factor by which the letters had to shrink; the positions contain it already

    /// Splits a text into lines, and places its letters.
    static TextBlock Typeset(TextStyle style);
};
