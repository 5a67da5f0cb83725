#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIWidget.h"

struct TextBlock;

/// The fonts of the interface, from the thinnest to the thickest. `None` means that no font has been chosen: the label
/// then uses `Bold`.
ENUM(UIFont, None, Bold, ExtraBold, Black)

/// A widget that shows a text. The local scale of its object is the font size, in units of the interface (see
/// `UIRoot`).
class UILabel : public UIWidget {
public:
    std::string text;
    UIFont font = UIFont::Bold;
    /// If true, "[FF2C2C]" in the text colours what follows, and "[-]" ends the colour.
    bool markup = true;
    /// The width at which lines break, in units of the interface (see `UIRoot`). If 0, a new line begins only at "\n".
    float lineWidth = 0;
    /// The highest number of lines. A longer text is cut and ends in dots. 0 allows any number of lines.
    int maxLines = 0;
    /// If true, a text that is too long is shown in smaller letters, down to half their size. If the text still has
    /// too many lines then, it is cut.
    bool shrink = false;
    /// The distance between two lines, as a multiple of the font size.
    float lineHeight = 1.35f;

    /// The width of the letters' outline, as a multiple of the font size. 0 draws no outline.
    float outline = 0;
    /// If above 0, the outline is drawn a second time, lower by this number of units of the interface (see `UIRoot`).
    /// This looks like a shadow.
    float drop = 0;
    ::Color outlineColor{0.169f, 0.133f, 0.2f, 1};
    DESCRIBE(UILabel, (UIWidget), text, font, markup, lineWidth, maxLines, shrink, lineHeight, outline, drop,
             outlineColor)

    /// Returns the size of the text, as a multiple of the font size.
    vec2 TextSize() const;
    int LineCount() const;

    void OnCreated() override;
    Rect Bounds() const override;
    void Draw(Canvas& canvas, const View& view) override;

    /// Discards the drawn letters of all labels. They are drawn again when they are needed.
    static void RefreshFonts();

private:
    const TextBlock& UpdateTextBlock() const;
    int ChooseLetterSize(float displayedSize, float normalSize);
    void ShowNewTextWhenDrawn(int letterSize, int outlineWidth);

    mutable std::shared_ptr<const TextBlock> textBlock_;
    /// The font size in pixels at which the letters are drawn. Does not change while the label grows or shrinks on the
    /// screen: the letters are stretched instead.
    float letterSize_ = 0;
    float lastDisplayedSize_ = 0;  // the font size in pixels that the label had on the screen in the last frame
    /// The text that is visible now. After the text has changed, the old one stays visible until all letters of the new
    /// one have been drawn.
    std::shared_ptr<const TextBlock> shownBlock_;
    int shownLetterSize_ = 0;  // the font size in pixels of the letters that are visible
};
