#include "engine/draw/Sprite.h"

#include <cmath>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Resources.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Sprite);

static const bool spritesChecked = ContentCheck::Add<Sprite>([](const Sprite& sprite, const auto& reportProblem) {
    if (sprite.CollectionName().empty()) return;
    if (!sprite.Collection()) {
        std::vector<std::string> names;
        for (const std::string& file : Resources::FilesBelow("Collections"))
            if (const std::string name = file.substr(file.find('/') + 1); name.ends_with(".json"))
                names.push_back(name.substr(0, name.find(name.ends_with("_HD.json") ? "_HD.json" : ".json")));
        reportProblem.At(sprite.CollectionName(), "there is no collection \"{}\"{}", sprite.CollectionName(),
                         SuggestNearest(sprite.CollectionName(), names));
    } else if (!sprite.PictureName().empty() && !sprite.HasPicture(sprite.PictureName()))
        reportProblem.At(sprite.PictureName(), "the collection has no picture \"{}\"", sprite.PictureName());
});

/// Returns the collection with the pictures of this sprite. Loads it when it is needed for the first time. The member
/// `collection` is only its name.
Collection* Sprite::Collection() const {
    if (!isCollectionLoaded_) {
        auto* self = const_cast<Sprite*>(this);
        self->isCollectionLoaded_ = true;
        if (!collection.empty()) self->loadedCollection_ = ::Collection::LoadByName(collection);
        self->OnCollectionLoaded();  // without a collection, this leaves the sprite without a picture
    }
    return loadedCollection_.get();
}

void Sprite::OnCollectionLoaded() {
    const bool usesOnlyPicture = loadedCollection_ && picture.empty() && loadedCollection_->Pictures().size() == 1;
    ShowPicture(usesOnlyPicture ? 0 : loadedCollection_ ? loadedCollection_->IndexOf(picture) : NO_PICTURE);
}

void Sprite::CollectionName(std::string_view name) {
    if (collection == name) return;
    collection = name;
    Reload();
}

void Sprite::OnCreated() {
    if (Collection() && loadedCollection_->IsReplaced()) Reload();
}

/// Loads the collection again, for example after its name has changed, and shows the same picture or clip as before.
void Sprite::Reload() {
    // Keep the previous collection until the end of this function: animated sprites still read the name of their clip.
    const std::shared_ptr<::Collection> previousCollection = std::move(loadedCollection_);
    isCollectionLoaded_ = false;
    shownPictureIndex_ = NO_PICTURE;
    Collection();  // loads it
}

void Sprite::PictureName(std::string_view name) {
    if (!HasPicture(name)) return;
    picture = name;
    ShowPicture(loadedCollection_->IndexOf(name));
}

bool Sprite::HasPicture(std::string_view name) const { return Collection() && Collection()->IndexOf(name) >= 0; }

void Sprite::ShowPicture(int index) {
    if (shownPictureIndex_ == index) return;
    shownPictureIndex_ = index;
    onPictureChanged(this);
}

vec2 Sprite::PixelSize() const {
    if (!Collection() || shownPictureIndex_ < 0) return vec2(0);
    const Rect& area = loadedCollection_->Pictures()[shownPictureIndex_].area;
    return vec2(area.width, area.height) / loadedCollection_->Scale();
}

void Sprite::Scale(vec3 value) {
    if (scale == value) return;
    scale = value;
    onScaleChanged(this);
}

void Sprite::MakePixelPerfect() {
    Scale({std::copysign(PIXEL_PERFECT, scale.x), std::copysign(PIXEL_PERFECT, scale.y),
           std::copysign(PIXEL_PERFECT, scale.z)});
}

void Sprite::Color(::Color value) { color = value; }

/// Returns where the sprite's picture is on the screen: its upper left corner, and the steps from one pixel of the
/// picture to the next, to the right and down.
Sprite::ScreenPlacement Sprite::PlaceOnScreen(const View& view) const {
    const Picture& shownPicture = loadedCollection_->Pictures()[shownPictureIndex_];
    const mat4& toWorld = object->ToWorld();
    vec2 right, up;  // the steps on the screen for one world unit along the object's x and y axis
    view.ProjectAxes(toWorld, right, up);

    // Convert the steps from one world unit to one pixel of the picture. The size of a pixel, in world units, is:
    // - `unitsPerArtPixel` if the picture has low resolution and its original size
    // - half of that if the resolution is 2, because the picture then has twice as many pixels in each row
    // - half of that again if the sprite's scale is 48. At 96 (`PIXEL_PERFECT`), the picture has its original size.
    const float resolution = loadedCollection_->Scale();
    const float pixelSizeAtScaleOne = view.unitsPerArtPixel / (PIXEL_PERFECT * resolution);
    const vec2 pixelRight = right * (scale.x * pixelSizeAtScaleOne);
    const vec2 pixelDown = up * (-scale.y * pixelSizeAtScaleOne);

    // The pivot is the point of the picture that lies at the object's position. `corner` leads from there to the upper
    // left corner, in pixels of the picture.
    const vec2 pivot = view.ProjectPoint(vec3(toWorld[3]) + drawOffset_);
    const vec2 upperLeft = pivot + pixelRight * shownPicture.corner.x + pixelDown * shownPicture.corner.y;
    return {upperLeft, pixelRight, pixelDown};
}

void Sprite::Draw(Canvas& canvas, const View& view) {
    if (shownPictureIndex_ < 0 || color.a <= 0) return;
    const auto [corner, right, down] = PlaceOnScreen(view);
    loadedCollection_->Draw(loadedCollection_->Pictures()[shownPictureIndex_], canvas, corner, right, down,
                            Canvas::Pack(color), Blend::Over);
}

/// Returns whether the sprite shows something at a pixel of the screen, so that a touch there hits it.
bool Sprite::IsSeenAt(vec2 pixel, const View& view) const {
    const bool isShown = IsOn() && visible && color.a > 0;
    if (!isShown || shownPictureIndex_ < 0) return false;
    const Picture& shownPicture = loadedCollection_->Pictures()[shownPictureIndex_];
    const auto [corner, right, down] = PlaceOnScreen(view);
    // Find the pixel (x, y) of the picture at this position: solve corner + x * right + y * down = pixel. The picture
    // may be turned, mirrored and stretched.
    const auto cross = [](vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; };
    const float determinant = cross(right, down);
    if (determinant == 0) return false;  // the picture has no width or no height on the screen
    const vec2 fromCorner = pixel - corner,
               picturePixel = vec2(cross(fromCorner, down), cross(right, fromCorner)) / determinant;
    const bool isLeftOrAbove = picturePixel.x < 0 || picturePixel.y < 0,
               isRightOrBelow = picturePixel.x >= shownPicture.area.width || picturePixel.y >= shownPicture.area.height;
    if (isLeftOrAbove || isRightOrBelow) return false;
    return loadedCollection_->IsSeenAt(shownPicture, picturePixel);
}
