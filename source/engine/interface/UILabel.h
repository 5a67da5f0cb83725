#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIWidget.h"

struct TextBlock;

/// The font weights of the interface. Each has Latin and Japanese letters.
ENUM(UIFont, None, Bold, ExtraBold, Black)

/// A text. The object's local scale is the font size in units. Letters are drawn at the size at which they are shown,
/// so they are sharp on every screen.
class UILabel : public UIWidget {
public:
    std::string text;
    UIFont font = UIFont::Bold;
    /// Whether markup is interpreted: "[FF2C2C]" colours the following text, "[-]" ends that.
    bool markup = true;
    /// The width at which lines break, in units. With 0 they break only at line ends in the text.
    float lineWidth = 0;
    /// The text is cut after this number of lines and ends in dots. 0 allows any number.
    int maxLines = 0;
    /// Shrinks the letters, down to half their size, before the text is cut.
    bool shrink = false;
    /// The distance between two lines, as a multiple of the font size.
    float lineHeight = 1.35f;

    /// The width of the letters' outline, as a multiple of the font size. With `drop`, the outline is drawn a second
    /// time, this number of units lower.
    float outline = 0;
    float drop = 0;
    ::Color outlineColor{0.169f, 0.133f, 0.2f, 1};
    DESCRIBE(UILabel, (UIWidget), text, font, markup, lineWidth, maxLines, shrink, lineHeight, outline, drop,
             outlineColor)

    /// Returns the size of the text as a multiple of the font size. Multiplied by the local scale, it is in units.
    vec2 TextSize() const;
    int LineCount() const;

    void OnCreated() override;
    Rect Bounds() const override;
    void Draw(Canvas& canvas, const View& view) override;

    /// Draws all letters again, for example when the game comes back from the background.
    static void RefreshFonts();

private:
    /// Arranges the text again if it or its style has changed.
    const TextBlock& UpdateTextBlock() const;
    int ChooseLetterSize(float displayedSize, float normalSize);
    void ShowNewTextWhenDrawn(int letterSize, int outlineWidth);

    mutable std::shared_ptr<const TextBlock> textBlock_;
    float letterSize_ = 0, lastDisplayedSize_ = 0;  // in use, and the one that the last frame wanted
    // The last complete text. It is shown until all letters of the new text have been drawn.
    std::shared_ptr<const TextBlock> shownBlock_;
    int shownLetterSize_ = 0;
};
