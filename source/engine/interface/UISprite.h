#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIAtlas.h"
#include "engine/interface/UIWidget.h"

/// A widget that shows a sprite of an atlas.
class UISprite : public UIWidget {
public:
    /// How the sprite fills the widget. Simple stretches the whole sprite. Sliced stretches its middle, but not its
    /// borders. Filled shows only a part of the sprite. Plain draws a box of one colour instead.
    NESTED_ENUM(Kind, Simple, Sliced, Filled, Plain)

    std::shared_ptr<UIAtlas> atlas;
    /// If the atlas has no sprite of this name, nothing is shown, and an error is logged once.
    std::string spriteName;
    Kind kind = Kind::Simple;
    /// The visible fraction of a sprite whose kind is Filled, from 0 to 1.
    float fillAmount = 1;
    /// Whether a Filled sprite is filled from its lower edge, and not from its left edge.
    bool upright = false;
    DESCRIBE(UISprite, (UIWidget), atlas, spriteName, kind, fillAmount, upright)

    /// Returns the sprite's own `atlas`. If it is null, returns that of the nearest panel that has one.
    std::shared_ptr<UIAtlas> OwnOrPanelsAtlas() const;
    bool HasSpriteInAtlas() const { return atlas && atlas->Has(spriteName); }
    void OnCreated() override;
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;
};
