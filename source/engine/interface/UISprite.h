#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIAtlas.h"
#include "engine/interface/UIWidget.h"

/// A widget that shows a sprite of an atlas.
class UISprite : public UIWidget {
public:
    /// Simple stretches the whole sprite. Sliced does not stretch the sprite's borders. Filled shows a part of the
    /// sprite. Plain is a box of one colour.
    NESTED_ENUM(Kind, Simple, Sliced, Filled, Plain)

    std::shared_ptr<UIAtlas> atlas;
    /// If the atlas has no sprite of this name, nothing is shown, and an error is logged once.
    std::string spriteName;
    Kind kind = Kind::Simple;
    /// The visible fraction of a filled sprite, from its left edge, or from its lower edge if `upright` is set.
    float fillAmount = 1;
    bool upright = false;
    DESCRIBE(UISprite, (UIWidget), atlas, spriteName, kind, fillAmount, upright)

    /// Returns the sprite's own atlas, else that of the nearest panel above that has one. `OnCreated` sets `atlas` to
    /// it.
    std::shared_ptr<UIAtlas> OwnOrPanelsAtlas() const;
    bool HasSpriteInAtlas() const { return atlas && atlas->Has(spriteName); }
    void OnCreated() override;
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;
};
