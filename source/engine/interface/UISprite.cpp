/*
 * Draws a picture from an atlas, or a box of one colour, into the box of the widget. `OnCreated`
 * settles which atlas is used. `Draw` then looks the sprite up by name each time, takes its page
 * as the texture, fits box and texture area to the `kind`, and hands both to a Brush. A name that
 * the atlas lacks is reported by the content check, and also by `Draw` in the log.
 */
#include "engine/interface/UISprite.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Log.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Brush.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UISprite);

// A sprite without an atlas or a name passes, because a plain box needs neither.
static const bool uiSpritesChecked = ContentCheck::Add<UISprite>([](const UISprite& sprite, const auto& reportProblem) {
    const std::shared_ptr<UIAtlas> atlas = sprite.OwnOrPanelsAtlas();
    if (atlas && !sprite.spriteName.empty() && !atlas->Has(sprite.spriteName))
        reportProblem.At(sprite.spriteName, "{} has no picture \"{}\"{}", atlas->Name(), sprite.spriteName,
                         SuggestNearest(sprite.spriteName, atlas->SpriteNames()));
});

namespace {
void LogMissingSpriteOnce(const UIAtlas& atlas, const std::string& spriteName) {
    static std::set<std::string> loggedSprites;
    if (loggedSprites.insert(atlas.Path() + spriteName).second)
        Log::Error("{} has no picture \"{}\"", atlas.Name(), spriteName);
}
}  // namespace

std::shared_ptr<UIAtlas> UISprite::OwnOrPanelsAtlas() const {
    if (atlas) return atlas;
    // `Panel` finds no panels in templates, but the content check needs them. So this searches the objects.
    for (const Object* above = object; above; above = above->Parent())
        if (const auto* panel = above->Get<UIPanel>(); panel && panel->atlas) return panel->atlas;
    return nullptr;
}

void UISprite::OnCreated() {
    // This keeps the panel's atlas in the sprite's own field, the only one that `Draw` reads. If
    // the panel gets another atlas later, this sprite does not follow.
    atlas = OwnOrPanelsAtlas();
    if (HasSpriteInAtlas() && object->LocalScale() == vec3(1)) MakePixelPerfect();
}

void UISprite::MakePixelPerfect() {
    const vec2 size = atlas ? atlas->SizeOf(spriteName) : vec2(0);
    object->LocalScale({size, 1});
}

/// Draws the sprite as its `kind` tells.
void UISprite::Draw(Canvas& canvas, const View& view) {
    if (color.a <= 0) return;
    if (kind == Kind::Plain) {
        if (Brush brush(canvas, view, *this); brush)
            brush.Quad(/*texture=*/nullptr, BoxOnScreen(view), {0, 0, 1, 1}, color);
        return;
    }
    if (!atlas || spriteName.empty()) return;
    const UIAtlas::FoundSprite foundSprite = atlas->Find(spriteName);
    if (!foundSprite.sprite) return LogMissingSpriteOnce(*atlas, spriteName);
    Texture* page = foundSprite.atlas->Page(foundSprite.sprite->page);
    Brush brush(canvas, view, *this);
    if (!page || !brush) return;  // the atlas has no texture now, or the panels hide the sprite

    ScreenBox box = BoxOnScreen(view);
    Rect textureArea = foundSprite.sprite->area;
    const bool isSliced = kind == Kind::Sliced && foundSprite.sprite->slice;
    // Whole pixels make the sprite sharp, but a moving one would tremble.
    if (CheckAtRest()) SnapToPixels(canvas, box, isSliced ? vec2(0) : vec2(textureArea.width, textureArea.height));
    if (isSliced) {
        const float widthInUnits = std::abs(object->LocalScale().x);
        // Borders keep their thickness in units while the middle stretches. If `box.right` is 300
        // long for a width of 200 units and the sprite's scale is 2, the result is 300 / 200 / 2 =
        // 0.75.
        const float pixelScale = widthInUnits > 0 ? glm::length(box.right) / widthInUnits / foundSprite.scale : 0;
        return brush.NineSlice(page, box, textureArea, *foundSprite.sprite->slice, pixelScale, color);
    }
    if (kind == Kind::Filled) {
        const float visibleFraction = std::clamp(fillAmount, 0.0f, 1.0f);
        if (upright) {
            box.up *= visibleFraction;
            // The box shrinks towards its lower edge, so the texture area must lose its upper
            // part. With a height of 80 and a fraction of 0.25, `y` grows by 60 and 20 remain.
            textureArea.y += textureArea.height * (1 - visibleFraction);
            textureArea.height *= visibleFraction;
        } else {
            box.right *= visibleFraction;
            textureArea.width *= visibleFraction;
        }
    }
    brush.Quad(page, box, textureArea, color);
}
