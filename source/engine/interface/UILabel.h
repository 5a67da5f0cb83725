#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIWidget.h"

struct TextBlock;

/// The weights of the interface's letters, Latin and Japanese alike.
ENUM(UIFont, None, Bold, ExtraBold, Black)

/// Words. The object's local scale is the type size. Letters are drawn at the size at which they are shown, so they are
/// crisp on every screen.
class UILabel : public UIWidget {
public:
    std::string text;
    UIFont font = UIFont::Bold;
    /// "[FF2C2C]" colours what follows, "[-]" ends that.
    bool markup = true;
    /// Where lines break, in units; 0 breaks only at line ends in the text.
    float lineWidth = 0;
    /// What is too long ends in dots; 0 for any number.
    int maxLines = 0;
    /// Makes the letters smaller, down to the half, rather than cutting the text.
    bool shrink = false;
    /// From one line to the next, in type sizes.
    float lineHeight = 1.35f;

    /// A line round the letters, its width in type sizes, and once more so many units lower.
    float outline = 0;
    float drop = 0;
    ::Color outlineColor{0.169f, 0.133f, 0.2f, 1};
    DESCRIBE(UILabel, (UIWidget), text, font, markup, lineWidth, maxLines, shrink, lineHeight, outline, drop,
             outlineColor)

    /// Width and height in type sizes: times the local scale they are units.
    vec2 PrintedSize() const;
    int Lines() const;

    void OnCreated() override;
    Rect Bounds() const override;
    void Draw(Canvas& canvas, const View& view) override;

    /// Draws all letters anew, as after coming back from the background.
    static void RefreshFonts();

private:
    const TextBlock& Block() const;
    /// At which size its letters are drawn.
    int Pixels(float wanted, float usual);
    void Compose(int pixels, int line);

    mutable std::shared_ptr<const TextBlock> block_;
    float pixels_ = 0, pixelsBefore_ = 0;  // what it settled on, and what was wanted last
    // The last that was complete: it stays until all new letters are there.
    std::shared_ptr<const TextBlock> shown_;
    int shownPixels_ = 0;
};
