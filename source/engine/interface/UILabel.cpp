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
constexpr float USUAL_SIZE = 22;
constexpr int LARGEST_LETTERS = 400;  // pixels; larger letters are stretched

/// A text at its place on the screen.
struct Setting {
    const TextBlock& block;
    int pixels;
    vec2 right, up;  // the length of one type size
    vec2 upperLeft{0};
    // The size of a pixel of the drawn letters.
    vec2 pixelRight = right * block.shrunk / float(pixels), pixelUp = up * block.shrunk / float(pixels);
    bool settles = false;

    /// Places each letter on whole pixels.
    void Settle(float density) {
        settles = true;
        pixelRight = {1 / density, 0};
        pixelUp = {0, 1 / density};
    }

    /// Draws the letters in their own colours, or their outlines in one colour if `line` is not 0.
    void Print(Brush& brush, const Canvas& canvas, const Color& color, int line, float lower) const {
        for (const TextBlock::Mark& mark : block.marks) {
            const Letters::Letter* letter = Letters::Get(block.style.font, mark.letter, pixels, line);
            if (!letter || !letter->page) continue;
            vec2 pen = upperLeft + right * mark.pen.x - up * (mark.pen.y + lower);
            if (settles) pen = canvas.SnapToPixel(pen);
            const vec2 size(letter->area.width, letter->area.height);
            const vec2 corner = pen + pixelRight * letter->corner.x - pixelUp * (letter->corner.y + size.y);
            Color tint = line > 0 || mark.tint < 0 ? color : block.tints[static_cast<std::size_t>(mark.tint)];
            tint.a = color.a;
            brush.Quad(letter->page, {corner, pixelRight * size.x, pixelUp * size.y}, letter->area, tint);
        }
    }
};
}  // namespace

void UILabel::OnCreated() {
    if (object->LocalScale() == vec3(1)) object->LocalScale({USUAL_SIZE, USUAL_SIZE, 1});
}

const TextBlock& UILabel::Block() const {
    const float typeSize = std::abs(object->LocalScale().x);
    TextStyle style{text, font, markup, 0, maxLines, shrink, lineHeight, PlaceOf(pivot).x};
    if (lineWidth > 0 && typeSize > 0) style.width = lineWidth / typeSize;
    if (!block_ || !(block_->style == style)) block_ = std::make_shared<TextBlock>(TextBlock::Set(std::move(style)));
    return *block_;
}

vec2 UILabel::PrintedSize() const { return Block().size; }
int UILabel::Lines() const { return Block().lines; }

Rect UILabel::Bounds() const {
    const vec2 size = PrintedSize(), origin = PlaceOf(pivot) * size;
    return {-origin.x, -origin.y, size.x, size.y};
}

void UILabel::RefreshFonts() { Letters::Refresh(); }

/// Letters are drawn at a new size only when the label has kept that size for two frames. While it grows or shrinks,
/// the letters of the last size are stretched.
int UILabel::Pixels(float wanted, float usual) {
    if (pixels_ == 0) pixels_ = usual;
    if (wanted == pixelsBefore_) pixels_ = wanted;
    pixelsBefore_ = wanted;
    return std::clamp(static_cast<int>(std::lround(pixels_)), 1, LARGEST_LETTERS);
}

/// Replaces the visible text when all letters of the new one have been drawn.
void UILabel::Compose(int pixels, int line) {
    if (shown_ == block_ && shownPixels_ == pixels) return;
    bool isComplete = true;
    for (const TextBlock::Mark& mark : block_->marks)
        for (const int edge : {0, line}) isComplete &= Letters::Get(font, mark.letter, pixels, edge) != nullptr;
    if (!isComplete) return;
    shown_ = block_;
    shownPixels_ = pixels;
}

void UILabel::Draw(Canvas& canvas, const View& view) {
    if (color.a <= 0 || text.empty()) return;
    Brush brush(canvas, view, *this);
    if (!brush) return;
    Block();
    const mat4& toWorld = object->ToWorld();
    const float typeSize = std::abs(object->LocalScale().y), density = Screen::PixelDensity();
    const vec2 right = view.ProjectDirection(vec3(toWorld[0])), up = view.ProjectDirection(vec3(toWorld[1]));
    const float size = glm::length(up) * density, usualSize = typeSize * glm::length(view.up) * density;
    const int pixels = Pixels(size * block_->shrunk, usualSize * block_->shrunk);
    const auto lineFor = [this](int letter) {
        return outline > 0 ? std::max(1, static_cast<int>(std::lround(outline * float(letter)))) : 0;
    };
    Compose(pixels, lineFor(pixels));
    if (!shown_) return;

    const vec2 corner = vec2(0, 1) - PlaceOf(pivot);
    Setting setting{*shown_, shownPixels_, right, up};
    setting.upperLeft =
        view.ProjectPoint(vec3(toWorld[3])) + right * corner.x * shown_->size.x + up * corner.y * shown_->size.y;
    const bool isUpright = right.y == 0 && up.x == 0 && right.x > 0 && up.y > 0;
    if (IsAtRest() && isUpright && std::lround(size * shown_->shrunk) == shownPixels_) setting.Settle(density);

    if (outline > 0) {
        const int line = lineFor(shownPixels_);
        Color ink = outlineColor;
        ink.a *= color.a;
        if (drop > 0 && typeSize > 0) setting.Print(brush, canvas, ink, line, drop / typeSize);
        setting.Print(brush, canvas, ink, line, 0);
    }
    setting.Print(brush, canvas, color, 0, 0);
}
