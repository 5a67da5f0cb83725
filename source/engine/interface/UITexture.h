#pragma once

#include <memory>
#include <string>

#include "engine/draw/Texture.h"
#include "engine/interface/UIWidget.h"

/// A picture of its own, without an atlas.
class UITexture : public UIWidget {
public:
    /// Shown if set: a picture of the content, "Sprites/Loading". Fine screens take its companion with the ending
    /// "_HD", whose size counts half.
    std::string picture;
    DESCRIBE(UITexture, (UIWidget), picture)

    /// Shown in place of `picture`.
    std::shared_ptr<::Texture> texture;
    /// The part of it that is shown, in fractions from its upper left corner.
    Rect part{0, 0, 1, 1};

    void OnCreated() override;
    void OnDisabled() override { seen_.reset(); }
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;

private:
    const std::shared_ptr<::Texture>& Shown();
    ::Texture* Seen();

    std::shared_ptr<::Texture> loaded_;
    std::string loadedFrom_;
    bool loadedFine_ = false;  // what the screen wanted, and what there was
    bool isFine_ = false;
    std::shared_ptr<::Texture> seen_;  // what was drawn last
};
