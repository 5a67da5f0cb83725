#pragma once

#include <memory>
#include <string>

#include "engine/draw/Texture.h"
#include "engine/interface/UIWidget.h"

/// A widget that shows a texture of its own, without an atlas.
class UITexture : public UIWidget {
public:
    /// The path of an image in the content, "Sprites/Loading", or empty. If the screen's art scale is "2x", the image
    /// with the ending "_HD" is shown at half its size, so that it takes the same room.
    std::string picture;
    DESCRIBE(UITexture, (UIWidget), picture)

    /// Shown in place of `picture` if it is set.
    std::shared_ptr<::Texture> texture;
    /// The visible part of the texture, in fractions from its upper left corner.
    Rect visiblePart{0, 0, 1, 1};

    void OnCreated() override;
    void OnDisabled() override { lastDrawnTexture_.reset(); }
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;

private:
    const std::shared_ptr<::Texture>& CurrentTexture();
    ::Texture* TextureToDraw();

    std::shared_ptr<::Texture> loadedTexture_;
    std::string loadedPath_;
    bool wasHighResolutionWanted_ = false;  // whether the "_HD" image was to be loaded
    bool isHighResolution_ = false;         // whether the loaded texture is that image; there may be none
    std::shared_ptr<::Texture> lastDrawnTexture_;
};
