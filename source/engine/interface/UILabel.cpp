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
constexpr int LARGEST = 400;  // pixels; beyond that the largest letters are stretched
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

void UILabel::Draw(Canvas& canvas, const View& view) {
    if (color.a <= 0 || text.empty()) return;
    Brush brush(canvas, view, *this);
    if (!brush) return;
    const TextBlock& block = Block();
    const ScreenBox box = OnScreen(view);
    const mat4& toWorld = object->ToWorld();
    const vec2 right = view.Along(vec3(toWorld[0])), up = view.Along(vec3(toWorld[1]));

    // While it grows or shrinks the letters of the last size serve; only a size that stays is drawn anew.
    const float density = Screen::Density();
    const float wanted = glm::length(up) * block.shrunk * density;
    if (pixels_ == 0) pixels_ = std::abs(object->LocalScale().y) * block.shrunk * glm::length(view.up) * density;
    if (wanted == pixelsBefore_) pixels_ = wanted;
    pixelsBefore_ = wanted;
    const int pixels = std::clamp(static_cast<int>(std::lround(pixels_)), 1, LARGEST);

    const bool settles =
        IsAtRest() && wanted == pixels_ && pixels_ < LARGEST && box.IsUpright() && right.x > 0 && up.y > 0;
    const vec2 pixelRight = settles ? vec2(1 / density, 0) : right * block.shrunk / float(pixels);
    const vec2 pixelUp = settles ? vec2(0, 1 / density) : up * block.shrunk / float(pixels);
    const vec2 upperLeft = box.corner + box.up;
    const auto print = [&](int line, float lower, const Color* own) {
        for (const TextBlock::Mark& mark : block.marks) {
            const Letters::Letter& letter = Letters::Get(font, mark.letter, pixels, line);
            if (!letter.page) continue;
            vec2 pen = upperLeft + right * mark.pen.x - up * (mark.pen.y + lower);
            if (settles) pen = canvas.Snapped(pen);
            const vec2 size(letter.area.width, letter.area.height);
            const vec2 corner = pen + pixelRight * letter.corner.x - pixelUp * (letter.corner.y + size.y);
            Color tint = own ? *own : mark.tint < 0 ? color : block.tints[static_cast<std::size_t>(mark.tint)];
            if (!own && mark.tint >= 0) tint.a = color.a;
            brush.Quad(letter.page, {corner, pixelRight * size.x, pixelUp * size.y}, letter.area, tint);
        }
    };
    if (outline > 0) {
        const int line = std::max(1, static_cast<int>(std::lround(outline * float(pixels))));
        Color ink = outlineColor;
        ink.a *= color.a;
        const float typeSize = std::abs(object->LocalScale().y);
        if (drop > 0 && typeSize > 0) print(line, drop / typeSize, &ink);
        print(line, 0, &ink);
    }
    print(0, 0, nullptr);
}
