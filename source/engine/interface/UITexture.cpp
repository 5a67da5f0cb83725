#include "engine/interface/UITexture.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Brush.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UITexture);

/// Returns `texture` if it is set, otherwise the image at the path `picture`, or null. Loads that image again when the
/// path has changed, or when the interface has switched between low and high resolution.
const std::shared_ptr<::Texture>& UITexture::CurrentTexture() {
    if (texture) return texture;
    const bool wantsHighResolution = Screen::ArtScale() == "2x";
    if (picture != loadedPath_ || wantsHighResolution != wasHighResolutionWanted_) {
        loadedPath_ = picture;
        wasHighResolutionWanted_ = wantsHighResolution;
        const std::string highResolutionPath = picture + "_HD";
        isHighResolution_ = wantsHighResolution && Resources::Has(highResolutionPath);
        loadedTexture_ = picture.empty() ? nullptr : ::Texture::Load(isHighResolution_ ? highResolutionPath : picture);
    }
    return loadedTexture_;
}

/// Returns the texture to draw. The last one stays until the new one has been loaded, so that the widget does not
/// disappear meanwhile.
::Texture* UITexture::TextureToDraw() {
    const std::shared_ptr<::Texture> currentTexture = color.a > 0 ? CurrentTexture() : nullptr;
    if (!currentTexture || !lastDrawnTexture_ || currentTexture->CanBeDrawn()) lastDrawnTexture_ = currentTexture;
    return lastDrawnTexture_.get();
}

void UITexture::OnCreated() {
    if (object->LocalScale() == vec3(1) && CurrentTexture()) MakePixelPerfect();
}

/// Gives the widget the size of the visible part of its texture.
void UITexture::MakePixelPerfect() {
    const ::Texture* currentTexture = CurrentTexture().get();
    // `isHighResolution_` describes the image at the path `picture`, which is shown only if `texture` is not set.
    const bool showsHighResolutionImage = !texture && isHighResolution_;
    const float pixelsPerUnit = showsHighResolutionImage ? 2 : 1;
    const vec2 size = currentTexture ? vec2(currentTexture->Width(), currentTexture->Height()) *
                                           vec2(visiblePart.width, visiblePart.height)
                                     : vec2(0);
    object->LocalScale(vec3(size / pixelsPerUnit, 1));
}

/// Draws the visible part of the texture in the box of the widget.
void UITexture::Draw(Canvas& canvas, const View& view) {
    ::Texture* drawnTexture = TextureToDraw();  // the previous texture until the new one has been loaded
    Brush brush(canvas, view, *this);
    if (!drawnTexture || !brush) return;  // no texture, or hidden by its panels
    const vec2 textureSize(drawnTexture->Width(), drawnTexture->Height());
    const Rect textureArea{visiblePart.x * textureSize.x, visiblePart.y * textureSize.y,
                           visiblePart.width * textureSize.x, visiblePart.height * textureSize.y};
    ScreenBox box = BoxOnScreen(view);
    // Whole pixels make the picture sharp. But a moving picture would tremble.
    if (CheckAtRest()) SnapToPixels(canvas, box, {textureArea.width, textureArea.height});
    brush.Quad(drawnTexture, box, textureArea, color);
}
