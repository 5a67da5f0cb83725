#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// Shows a picture of a collection in the world. The picture lies in its object's x-y plane, or flat on the ground if
/// the camera would see that plane edge-on. At scale 96 the art has its original size. How large that is depends on the
/// camera: a pixel takes one unit for cameras of the interface, and a quarter of a unit for the others. The art faces
/// left; a negative x scale mirrors it. All sizes are those of the SD pictures, even if the sprite shows HD ones.
class Sprite : public Drawable {
public:
    /// The scale at which the art has its original size.
    static constexpr float PIXEL_PERFECT = 96;

    // ---- picture
    const std::string& CollectionName() const { return collection; }
    /// Shows the picture of the same name in another collection.
    void CollectionName(std::string_view name);
    /// May be empty if the collection has only one picture.
    const std::string& PictureName() const { return picture; }
    /// Shows another picture of the same collection. Does nothing if there is no such picture.
    void PictureName(std::string_view name);
    bool HasPicture(std::string_view name) const;
    /// Returns null if there is no collection of this name.
    ::Collection* Collection() const;
    /// Returns the size of the visible picture in pixels of the art, or (0, 0) if there is none.
    vec2 PixelSize() const;

    // ---- appearance
    /// The scale of the sprite. The scale of its object is applied in addition.
    vec3 Scale() const { return scale; }
    void Scale(vec3 value);
    /// Sets the scale at which the art has its original size. A mirrored sprite stays mirrored.
    void MakePixelPerfect();
    ::Color Color() const { return color; }
    void Color(::Color value);
    float Alpha() const { return color.a; }
    void Alpha(float alpha) { color.a = alpha; }
    /// Draws the picture at an offset from its object from now on. The object itself does not move.
    void SetDrawOffset(vec3 offset) { drawOffset_ = offset; }
    vec3 DrawOffset() const { return drawOffset_; }

    // ---- sorting order of a sprite that belongs to a figure. The figure's SortingOrderController uses these
    /// Added to the sorting order of the figure.
    int inheritedSortingOrder = 0;
    /// Whether the SortingOrderController of the figure sets the sorting order of this sprite.
    bool followsParentOrder = true;

    Event<Sprite*> onActivated;  // fires when the sprite is switched on
    Event<Sprite*> onScaleChanged;
    Event<Sprite*> onPictureChanged;

    const ::Collection* UsedCollection() const override { return loadedCollection_.get(); }
    void OnCreated() override;
    void OnEnabled() override { onActivated(this); }
    void Draw(Canvas& canvas, const View& view) override;
    bool IsSeenAt(vec2 pixel, const View& view) const override;

protected:
    /// Called when the collection has been loaded: in `OnCreated`, or earlier if a caller needs the collection before.
    virtual void OnCollectionLoaded();
    static constexpr int NO_PICTURE = -1;
    /// Shows the picture with this index, or `NO_PICTURE`.
    void ShowPicture(int index);

    std::string collection;
    std::string picture;
    vec3 scale{PIXEL_PERFECT};
    ::Color color;

public:
    DESCRIBE(Sprite, (Drawable), collection, picture, scale, color, inheritedSortingOrder, followsParentOrder,
             MakePixelPerfect)

private:
    /// The position of the picture on the screen: its upper left corner, and the steps from one pixel of the picture to
    /// the next, to the right and down.
    struct ScreenPlacement {
        vec2 corner, right, down;
    };
    ScreenPlacement PlaceOnScreen(const View& view) const;
    /// Loads the collection again and shows the same picture or clip as before.
    void Reload();

    std::shared_ptr<::Collection> loadedCollection_;
    vec3 drawOffset_{0};
    int shownPictureIndex_ = NO_PICTURE;
    bool isCollectionLoaded_ = false;
};
