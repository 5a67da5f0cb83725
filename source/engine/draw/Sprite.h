#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// Shows a picture of a collection at the position of its object. Pictures of characters face left; a negative x scale
/// turns them to the right. If the camera looks straight down on the upper edge of a picture, the picture is turned
/// towards the camera.
class Sprite : public Drawable {
public:
    /// A sprite with this scale shows its picture in the original size. At half this scale, the picture is half as
    /// large.
    static constexpr float PIXEL_PERFECT = 96;

    // ---- picture
    const std::string& CollectionName() const { return collection; }
    /// Shows the picture of the same name in another collection.
    void CollectionName(std::string_view name);
    /// Returns the name of the sprite's picture. It may be empty if the collection has only one picture, or if the
    /// sprite plays clips.
    const std::string& PictureName() const { return picture; }
    /// Shows another picture of the same collection. Does nothing if there is no such picture.
    void PictureName(std::string_view name);
    bool HasPicture(std::string_view name) const;
    /// Returns the collection with the sprite's pictures, and loads it if necessary. Returns null if there is no
    /// collection with the name `CollectionName()`.
    ::Collection* Collection() const;
    /// Returns the size of the visible picture, or (0, 0) if the sprite shows none. The size is in pixels of the low
    /// resolution, even if the picture is loaded in high resolution.
    vec2 PixelSize() const;

    // ---- appearance
    /// Returns the scale of the sprite: 96 (`PIXEL_PERFECT`) is the original size of the picture. If the object is
    /// scaled, too, both scales are multiplied.
    vec3 Scale() const { return scale; }
    void Scale(vec3 value);
    /// Gives the picture its original size. A mirrored sprite stays mirrored.
    void MakePixelPerfect();
    ::Color Color() const { return color; }
    void Color(::Color value);
    float Alpha() const { return color.a; }
    void Alpha(float alpha) { color.a = alpha; }
    /// From now on, draws the picture at this offset from its object. The object itself does not move.
    void SetDrawOffset(vec3 offset) { drawOffset_ = offset; }
    vec3 DrawOffset() const { return drawOffset_; }

    // ---- for sprites that are parts of a character
    /// Decides which parts of a character are in front: those with a higher number. The sorting order of the whole
    /// character is added to this number. Not used if `followsParentOrder` is false.
    int inheritedSortingOrder = 0;
    /// Whether the sorting order of this sprite changes together with that of the whole character.
    bool followsParentOrder = true;

    Event<Sprite*> onActivated;  // fires whenever the sprite becomes active, alone or together with its object
    Event<Sprite*> onScaleChanged;
    Event<Sprite*> onPictureChanged;

    const ::Collection* UsedCollection() const override { return loadedCollection_.get(); }
    void OnCreated() override;
    void OnEnabled() override { onActivated(this); }
    void Draw(Canvas& canvas, const View& view) override;
    bool IsSeenAt(vec2 pixel, const View& view) const override;

protected:
    /// Called when the sprite's collection of pictures has been loaded, to show one of them. Also called if there is no
    /// such collection.
    virtual void OnCollectionLoaded();
    static constexpr int NO_PICTURE = -1;
    /// Shows the picture with this index in the collection. `NO_PICTURE` makes the sprite invisible.
    void ShowPicture(int index);

    std::string collection;
    std::string picture;
    vec3 scale{PIXEL_PERFECT};
    ::Color color;

public:
    DESCRIBE(Sprite, (Drawable), collection, picture, scale, color, inheritedSortingOrder, followsParentOrder,
             MakePixelPerfect)

private:
    /// The position of the sprite's picture on the screen, in screen pixels.
    struct ScreenPlacement {
        vec2 corner;  // the upper left corner of the picture
        vec2 right;   // the step from one pixel of the picture to the next one on its right
        vec2 down;    // the step from one pixel of the picture to the next one below
    };
    ScreenPlacement PlaceOnScreen(const View& view) const;
    /// Loads the sprite's collection of pictures again, because its name or its resolution has changed. Shows the same
    /// picture or clip as before.
    void Reload();

    std::shared_ptr<::Collection> loadedCollection_;
    vec3 drawOffset_{0};
    int shownPictureIndex_ = NO_PICTURE;
    bool isCollectionLoaded_ = false;
};
