#pragma once

#include <memory>
#include <string>

#include "engine/interface/UIAtlas.h"
#include "engine/interface/UIWidget.h"

/// A picture of an atlas.
class UISprite : public UIWidget {
public:
    /// Simple stretches as a whole. Sliced keeps the borders that the picture was drawn with. Filled shows a part of
    /// it. Plain is a box of its colour and needs no picture.
    NESTED_ENUM(Kind, Simple, Sliced, Filled, Plain)

    std::shared_ptr<UIAtlas> atlas;
    /// A name that the atlas does not have shows nothing, and is logged once.
    std::string spriteName;
    Kind kind = Kind::Simple;
    /// How much of a filled sprite shows, from 0 to 1, beginning at its left edge, or at its foot if it is upright.
    float fillAmount = 1;
    bool upright = false;
    DESCRIBE(UISprite, (UIWidget), atlas, spriteName, kind, fillAmount, upright)

    /// The one it draws from once it is created: its own, or that of the nearest panel above that has one.
    std::shared_ptr<UIAtlas> OwnOrPanelsAtlas() const;
    bool HasPicture() const { return atlas && atlas->Has(spriteName); }
    void OnCreated() override;
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;
};
