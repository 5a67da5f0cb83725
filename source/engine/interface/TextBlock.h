#pragma once

#include <string>
#include <vector>

#include "engine/interface/UILabel.h"

/// How a text is set. Lengths are in type sizes, that is, in multiples of the font size.
struct TextStyle {
    std::string text;
    UIFont font = UIFont::Bold;
    bool markup = true;
    float width = 0;   // 0: lines of any length
    int maxLines = 0;  // 0: any number
    bool shrink = false;
    float lineHeight = 1.35f;
    float align = 0;  // 0 left, 1 right
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text with the positions of its letters, in type sizes from the block's upper left corner, y down.
struct TextBlock {
    struct PlacedLetter {
        char32_t character;
        vec2 position;   // on the base line
        int colorIndex;  // index into `colors`, or -1
    };
    TextStyle style;
    std::vector<PlacedLetter> letters;  // without blanks
    std::vector<Color> colors;
    vec2 size{0};
    int lineCount = 0;
    float shrinkFactor = 1;  // the factor by which the letters had to shrink; the positions contain it already

    static TextBlock Typeset(TextStyle style);
};
