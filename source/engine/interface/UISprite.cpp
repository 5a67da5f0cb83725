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

static const bool uiSpritesChecked = ContentCheck::Add<UISprite>([](const UISprite& sprite, const auto& complain) {
    const std::shared_ptr<UIAtlas> atlas = sprite.OwnOrPanelsAtlas();
    if (atlas && !sprite.spriteName.empty() && !atlas->Has(sprite.spriteName))
        complain.At(sprite.spriteName, "{} has no picture \"{}\"{}", atlas->Name(), sprite.spriteName,
                    SuggestNearest(sprite.spriteName, atlas->Pictures()));
});

namespace {
/// Logs a missing picture once, not in every frame.
void Miss(const UIAtlas& atlas, const std::string& picture) {
    static std::set<std::string> missed;
    if (missed.insert(atlas.Path() + picture).second) Log::Error("{} has no picture \"{}\"", atlas.Name(), picture);
}
}  // namespace

std::shared_ptr<UIAtlas> UISprite::OwnOrPanelsAtlas() const {
    if (atlas) return atlas;
    // Panels of a template are not registered, so this searches the objects.
    for (const Object* above = object; above; above = above->Parent())
        if (const auto* panel = above->Get<UIPanel>(); panel && panel->atlas) return panel->atlas;
    return nullptr;
}

void UISprite::OnCreated() {
    atlas = OwnOrPanelsAtlas();
    if (HasPicture() && object->LocalScale() == vec3(1)) MakePixelPerfect();
}

void UISprite::MakePixelPerfect() {
    const vec2 size = atlas ? atlas->SizeOf(spriteName) : vec2(0);
    object->LocalScale({size, 1});
}

void UISprite::Draw(Canvas& canvas, const View& view) {
    if (color.a <= 0) return;
    if (kind == Kind::Plain) {
        if (Brush brush(canvas, view, *this); brush) brush.Quad(nullptr, OnScreen(view), {0, 0, 1, 1}, color);
        return;
    }
    if (!atlas || spriteName.empty()) return;
    const UIAtlas::Found found = atlas->Find(spriteName);
    if (!found.picture) return Miss(*atlas, spriteName);
    Texture* page = found.atlas->Page(found.picture->page);
    Brush brush(canvas, view, *this);
    if (!page || !brush) return;

    ScreenBox box = OnScreen(view);
    Rect area = found.picture->area;
    const bool isSliced = kind == Kind::Sliced && found.picture->slice;
    if (IsAtRest()) Settle(canvas, box, isSliced ? vec2(0) : vec2(area.width, area.height));
    if (isSliced) {
        const float units = std::abs(object->LocalScale().x);
        const float scale = units > 0 ? glm::length(box.right) / units / found.scale : 0;
        return brush.NineSlice(page, box, area, *found.picture->slice, scale, color);
    }
    if (kind == Kind::Filled) {
        const float part = std::clamp(fillAmount, 0.0f, 1.0f);
        if (upright) {
            box.up *= part;
            area.y += area.height * (1 - part);
            area.height *= part;
        } else {
            box.right *= part;
            area.width *= part;
        }
    }
    brush.Quad(page, box, area, color);
}
