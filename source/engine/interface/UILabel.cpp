#include "engine/interface/UILabel.h"

#include <algorithm>
#include <cmath>

#include "engine/data/DescribedBehaviour.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Brush.h"
#include "engine/interface/Letters.h"
#include "engine/interface/TextBlock.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UILabel);

namespace {
constexpr float DEFAULT_FONT_SIZE = 22;
constexpr int MAX_LETTER_PIXELS = 400;  // larger letters are stretched

/// A text at its position on the screen.
struct PlacedText {
    const TextBlock& block;
    int letterSize;
    vec2 right, up;  // as long as the font size
    vec2 upperLeft{0};
    // The size of a pixel of the drawn letters.
    vec2 pixelRight = right * block.shrinkFactor / float(letterSize),
         pixelUp = up * block.shrinkFactor / float(letterSize);
    bool isSnappedToPixels = false;

    /// Moves each letter to whole pixels, so that it is sharp.
    void SnapToPixels(float density) {
        isSnappedToPixels = true;
        pixelRight = {1 / density, 0};
        pixelUp = {0, 1 / density};
    }

    /// Draws the letters in their own colours, or their outlines in one colour if `outlineWidth` is not 0.
    void DrawLetters(Brush& brush, const Canvas& canvas, const Color& color, int outlineWidth, float offsetDown) const {
        for (const TextBlock::PlacedLetter& placedLetter : block.letters) {
            const Letters::Letter* letter =
                Letters::Get(block.style.font, placedLetter.character, letterSize, outlineWidth);
            if (!letter || !letter->page) continue;
            vec2 position = upperLeft + right * placedLetter.position.x - up * (placedLetter.position.y + offsetDown);
            if (isSnappedToPixels) position = canvas.SnapToPixel(position);
            const vec2 size(letter->area.width, letter->area.height);
            const vec2 corner =
                position + pixelRight * letter->cornerFromPen.x - pixelUp * (letter->cornerFromPen.y + size.y);
            Color letterColor = outlineWidth > 0 || placedLetter.colorIndex < 0
                                    ? color
                                    : block.colors[static_cast<std::size_t>(placedLetter.colorIndex)];
            letterColor.a = color.a;
            brush.Quad(letter->page, {corner, pixelRight * size.x, pixelUp * size.y}, letter->area, letterColor);
        }
    }
};
}  // namespace

void UILabel::OnCreated() {
    if (object->LocalScale() == vec3(1)) object->LocalScale({DEFAULT_FONT_SIZE, DEFAULT_FONT_SIZE, 1});
}

/// Splits the text into lines and places its letters again, if the text or its style has changed.
const TextBlock& UILabel::UpdateTextBlock() const {
    const float fontSize = std::abs(object->LocalScale().x);  // the scale of a label is its font size
    TextStyle style{.text = text,
                    .font = font,
                    .markup = markup,
                    .maxLines = maxLines,
                    .shrink = shrink,
                    .lineHeight = lineHeight,
                    .align = PointInBox(pivot).x};
    if (lineWidth > 0 && fontSize > 0) style.width = lineWidth / fontSize;  // as a multiple of the font size
    if (!textBlock_ || !(textBlock_->style == style))
        textBlock_ = std::make_shared<TextBlock>(TextBlock::Typeset(std::move(style)));
    return *textBlock_;
}

vec2 UILabel::TextSize() const { return UpdateTextBlock().size; }
int UILabel::LineCount() const { return UpdateTextBlock().lineCount; }

Rect UILabel::Bounds() const {
    const vec2 size = TextSize(), origin = PointInBox(pivot) * size;
    return {-origin.x, -origin.y, size.x, size.y};
}

/// Discards the drawn letters of all labels. They are drawn again when they are needed.
void UILabel::RefreshFonts() { Letters::DiscardAll(); }

/// Returns the font size in pixels for which the letters are drawn. This size stays the same while the label grows or
/// shrinks on the screen.
int UILabel::ChooseLetterSize(float displayedSize, float normalSize) {
    // A new label is often still growing with its panel. `normalSize` is its size without the panel's scale.
    if (letterSize_ == 0) letterSize_ = normalSize;

    const bool isSizeSteady = displayedSize == lastDisplayedSize_;
    if (isSizeSteady) letterSize_ = displayedSize;
    lastDisplayedSize_ = displayedSize;
    return std::clamp(static_cast<int>(std::lround(letterSize_)), 1, MAX_LETTER_PIXELS);
}

/// Replaces the visible text by the new one, if all letters of the new text have been drawn.
void UILabel::ShowNewTextWhenDrawn(int letterSize, int outlineWidth) {
    if (shownBlock_ == textBlock_ && shownLetterSize_ == letterSize) return;  // nothing new
    // `Letters::Get` also starts to draw a missing letter. So ask for all letters, even after one is missing.
    bool areAllLettersDrawn = true;
    for (const TextBlock::PlacedLetter& placedLetter : textBlock_->letters)
        for (const int letterOutlineWidth : {0, outlineWidth})  // the letter itself, and its outline
            areAllLettersDrawn &= Letters::Get(font, placedLetter.character, letterSize, letterOutlineWidth) != nullptr;
    if (!areAllLettersDrawn) return;
    shownBlock_ = textBlock_;
    shownLetterSize_ = letterSize;
}

/// Draws the label. New texts and sizes appear only when all their letters have been drawn; until then the last ones
/// stay visible.
void UILabel::Draw(Canvas& canvas, const View& view) {
    if (color.a <= 0 || text.empty()) return;
    Brush brush(canvas, view, *this);
    if (!brush) return;  // hidden by its panels
    UpdateTextBlock();
    const mat4& toWorld = object->ToWorld();
    const float fontSize = std::abs(object->LocalScale().y), density = Screen::PixelDensity();
    const vec2 right = view.ProjectDirection(vec3(toWorld[0])), up = view.ProjectDirection(vec3(toWorld[1]));
    // The font size in pixels, with and without the scale of the parents.
    const float displayedSize = glm::length(up) * density, normalSize = fontSize * glm::length(view.up) * density;
    const int letterSize =
        ChooseLetterSize(displayedSize * textBlock_->shrinkFactor, normalSize * textBlock_->shrinkFactor);
    const auto outlineWidthFor = [this](int pixels) {
        return outline > 0 ? std::max(1, static_cast<int>(std::lround(outline * float(pixels)))) : 0;
    };
    ShowNewTextWhenDrawn(letterSize, outlineWidthFor(letterSize));
    if (!shownBlock_) return;

    const vec2 upperLeftOffset = vec2(0, 1) - PointInBox(pivot);
    PlacedText placedText{*shownBlock_, shownLetterSize_, right, up};
    placedText.upperLeft = view.ProjectPoint(vec3(toWorld[3])) + right * upperLeftOffset.x * shownBlock_->size.x +
                           up * upperLeftOffset.y * shownBlock_->size.y;
    const bool isUpright = right.y == 0 && up.x == 0 && right.x > 0 && up.y > 0;
    const bool isAtRest = CheckAtRest();
    const bool isStretched = std::lround(displayedSize * shownBlock_->shrinkFactor) != shownLetterSize_;
    if (isAtRest && isUpright && !isStretched) placedText.SnapToPixels(density);

    if (outline > 0) {
        const int outlineWidth = outlineWidthFor(shownLetterSize_);
        Color visibleOutlineColor = outlineColor;
        visibleOutlineColor.a *= color.a;
        const bool hasShadow = drop > 0 && fontSize > 0;
        if (hasShadow) placedText.DrawLetters(brush, canvas, visibleOutlineColor, outlineWidth, drop / fontSize);
        placedText.DrawLetters(brush, canvas, visibleOutlineColor, outlineWidth, /*offsetDown=*/0);
    }
    placedText.DrawLetters(brush, canvas, color, /*outlineWidth=*/0, /*offsetDown=*/0);
}
