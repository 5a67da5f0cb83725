#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/Collection.h"
#include "engine/draw/Drawable.h"

/// A picture of a collection that stands in the world. It lies in its object's x-y plane, or flat on the ground where
/// nobody has turned it. At scale 96 the art has its own size: a quarter of a unit for each pixel on the ground, a
/// whole one in an interface. Art faces left, a negative x scale turns it round. All sizes are those of the plain art,
/// whichever the screen shows.
class Sprite : public Drawable {
public:
    /// The scale at which the art has its own size.
    static constexpr float PIXEL_PERFECT = 96;

    // ---- which picture
    const std::string& CollectionName() const { return collection; }
    /// Shows the picture of the same name in another collection.
    void CollectionName(std::string_view name);
    /// Empty for the only picture that there is.
    const std::string& PictureName() const { return picture; }
    /// Another picture of the same collection; an unknown one changes nothing.
    void PictureName(std::string_view name);
    bool HasPicture(std::string_view name) const;
    /// None if there is no collection of that name.
    ::Collection* Collection() const;
    /// Of the picture that shows, in pixels of the art; (0, 0) without one.
    vec2 PixelSize() const;

    // ---- how it looks
    /// Its own scale, beside that of its object.
    vec3 Scale() const { return scale; }
    void Scale(vec3 value);
    /// Gives it the scale at which the art has its own size; the signs stay.
    void MakePixelPerfect();
    ::Color Color() const { return color; }
    void Color(::Color value);
    float Alpha() const { return color.a; }
    void Alpha(float alpha) { color.a = alpha; }
    /// Draws it so far beside its place, until it is told otherwise. Its object does not move, so nobody but who looks
    /// at the screen learns of it.
    void DrawAside(vec3 way) { aside_ = way; }
    vec3 DrawnAside() const { return aside_; }

    // ---- what it lies over: see whoever sorts the parent
    /// What is added to the parent's order.
    int inheritedSortingOrder = 0;
    bool followsParentOrder = true;

    Event<Sprite*> onActivated;  // it was switched on
    Event<Sprite*> onScaleChanged;
    Event<Sprite*> onPictureChanged;

    const ::Collection* DrawsFrom() const override { return loaded_.get(); }
    void OnCreated() override;
    void OnEnabled() override { onActivated(this); }
    void Draw(Canvas& canvas, const View& view) override;
    bool IsSeenAt(vec2 pixel, const View& view) const override;

protected:
    /// Its collection was loaded: when it was created, or before, if somebody had already asked for something.
    virtual void Ready();
    /// -1 shows none.
    void Show(int index);

    std::string collection;
    std::string picture;
    vec3 scale{PIXEL_PERFECT};
    ::Color color;

public:
    DESCRIBE(Sprite, (Drawable), collection, picture, scale, color, inheritedSortingOrder, followsParentOrder,
             MakePixelPerfect)

private:
    /// Where its picture lies on the screen: the upper left corner, and the ways of a pixel to the right and down.
    struct Spread {
        vec2 corner, right, down;
    };
    Spread SpreadOn(const View& view) const;
    /// Looks for its collection anew, and shows there what it showed.
    void Reload();

    std::shared_ptr<::Collection> loaded_;
    vec3 aside_{0};
    int shown_ = -1;
    bool isReady_ = false;
};
