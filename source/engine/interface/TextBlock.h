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
    int maxLines = 0;  // the highest number of lines; a longer text is cut; 0: no limit
    bool shrink = false;
    float lineHeight = 1.35f;
    float align = 0;  // 0 left, 0.5 centred, 1 right
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// A text with the positions of its letters. All lengths are multiples of the font size. Positions are measured from
/// the upper left corner of the text, with y pointing down.
struct TextBlock {
    struct PlacedLetter {
        char32_t character;
        vec2 position;   // where the letter begins on its base line, as a multiple of the font size
        int colorIndex;  // index into `colors`, or -1 for the colour of the label
    };
    TextStyle style;
    std::vector<PlacedLetter> letters;  // the visible letters, without blanks
    std::vector<Color> colors;
    vec2 size{0};
    int lineCount = 0;
    /// The factor by which the letters were made smaller, so that the text fits. `size` and the positions of the
    /// letters are already multiplied by it.
    float shrinkFactor = 1;

    /// Splits the text in `style.text` into lines, and places its letters.
    static TextBlock Typeset(TextStyle style);
};
