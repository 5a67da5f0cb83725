#include "engine/interface/UITexture.h"

#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Brush.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(UITexture);

const std::shared_ptr<::Texture>& UITexture::Shown() {
    if (texture) return texture;
    const bool fine = Screen::ArtScale() == "2x";
    if (picture != loadedFrom_ || fine != loadedFine_) {
        loadedFrom_ = picture;
        loadedFine_ = fine;
        const std::string finePicture = picture + "_HD";
        isFine_ = fine && Resources::Has(finePicture);
        loaded_ = picture.empty() ? nullptr : ::Texture::Load(isFine_ ? finePicture : picture);
    }
    return loaded_;
}

/// Returns the picture to draw. The last one stays until the new one has been loaded, so that the widget never
/// disappears.
::Texture* UITexture::Seen() {
    const std::shared_ptr<::Texture> wanted = color.a > 0 ? Shown() : nullptr;
    if (!wanted || !seen_ || wanted->CanBeDrawn()) seen_ = wanted;
    return seen_.get();
}

void UITexture::OnCreated() {
    if (object->LocalScale() == vec3(1) && Shown()) MakePixelPerfect();
}

void UITexture::MakePixelPerfect() {
    const ::Texture* shown = Shown().get();
    const float scale = !texture && isFine_ ? 2 : 1;
    const vec2 size = shown ? vec2(shown->Width(), shown->Height()) * vec2(part.width, part.height) : vec2(0);
    object->LocalScale(vec3(size / scale, 1));
}

void UITexture::Draw(Canvas& canvas, const View& view) {
    ::Texture* shown = Seen();
    Brush brush(canvas, view, *this);
    if (!shown || !brush) return;
    const vec2 whole(shown->Width(), shown->Height());
    const Rect area{part.x * whole.x, part.y * whole.y, part.width * whole.x, part.height * whole.y};
    ScreenBox box = OnScreen(view);
    if (IsAtRest()) Settle(canvas, box, {area.width, area.height});
    brush.Quad(shown, box, area, color);
}
