#pragma once

#include <string>
#include <vector>

#include "engine/interface/UILabel.h"

/// How words are to be set. Lengths are in type sizes.
struct TextStyle {
    std::string text;
    UIFont font = UIFont::Bold;
    bool markup = true;
    float width = 0;  // 0: lines as long as they like
    int maxLines = 0;
    bool shrink = false;
    float lineHeight = 1.35f;
    float align = 0;  // 0 left, 1 right
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// Words in their places, in type sizes from the block's upper left corner, y down.
struct TextBlock {
    struct Mark {
        char32_t letter;
        vec2 pen;  // on the base line
        int tint;  // of `tints`, or -1
    };
    TextStyle style;
    std::vector<Mark> marks;  // blanks are left out
    std::vector<Color> tints;
    vec2 size{0};
    int lines = 0;
    float shrunk = 1;  // how much smaller the letters had to be; already in the places

    static TextBlock Set(TextStyle style);
};
