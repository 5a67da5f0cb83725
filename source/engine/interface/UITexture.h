#pragma once

#include <memory>
#include <string>

#include "engine/draw/Texture.h"
#include "engine/interface/UIWidget.h"

/// A widget that shows a texture of its own, without an atlas.
class UITexture : public UIWidget {
public:
    /// The path of an image in the content, "Sprites/Loading", or empty. If there is also an image with the ending
    /// "_HD", that one is shown on screens with a high resolution. It is sharper, but drawn at the same size.
    std::string picture;
    DESCRIBE(UITexture, (UIWidget), picture)

    /// If set, this texture is shown instead of `picture`.
    std::shared_ptr<::Texture> texture;
    /// The part of the texture that is shown, as fractions of the texture's width and height. (0, 0) is the upper left
    /// corner of the texture, and (1, 1) the lower right one.
    Rect visiblePart{0, 0, 1, 1};

    void OnCreated() override;
    void OnDisabled() override { lastDrawnTexture_.reset(); }
    void MakePixelPerfect() override;
    void Draw(Canvas& canvas, const View& view) override;

private:
    const std::shared_ptr<::Texture>& CurrentTexture();
    ::Texture* TextureToDraw();

    /// The image that was loaded from the path `picture`.
    std::shared_ptr<::Texture> loadedTexture_;
    std::string loadedPath_;                // the value of `picture` when the image was loaded
    bool wasHighResolutionWanted_ = false;  // whether the screen had a high resolution when the image was loaded
    bool isHighResolution_ = false;         // whether `loadedTexture_` is the image with the ending "_HD"
    std::shared_ptr<::Texture> lastDrawnTexture_;
};
