#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Canvas.h"

class Camera;
class Drawable;
struct View;

/// Keeps a list of all drawables and draws them in the right order.
class Painter {
public:
    static Painter& Get();

    void Join(Drawable* drawable);
    void Leave(Drawable* drawable);

    /// Draws all cameras one after the other, then the overlay. If `last` is given, stops after that camera and leaves
    /// out the overlay. Width and height are in real pixels, and `density` is the number of real pixels per screen
    /// pixel. If `tell` is true, each camera raises `onDrawn`.
    void Paint(int width, int height, float density, const Camera* last, bool tell);
    /// Raises `onDrawn` of all cameras without drawing. Used in frames that are not shown.
    void Tell();
    /// Returns the camera that is raising `onDrawn` right now, or null.
    const Camera* Telling() const { return telling_; }
    /// Returns how many draw calls the last picture took.
    int Pieces() const { return pieces_; }
    /// Returns whether `one` is drawn over `other`.
    static bool Covers(Drawable* one, Drawable* other, const View& view);

private:
    struct Entry {
        std::uint64_t order;     // sorting layer, then sorting order
        std::uint64_t nearness;  // nearness to the camera, then depth
        std::uint32_t age;
        Drawable* drawable;

        Entry(Drawable* drawable, const View& view);
        bool operator<(const Entry& other) const;
    };
    void Show(const Camera& camera);
    void Raise(Camera& camera);
    /// Returns the camera that draws after `camera`, or the first one if `camera` is null. Returns null after the last
    /// one.
    static Camera* Next(const Camera* camera);

    std::vector<Drawable*> drawables_;  // in the order of the last picture, so that little sorting is needed
    std::vector<Entry> entries_;
    std::vector<std::size_t> places_;
    Canvas canvas_;
    const Camera* telling_ = nullptr;
    std::uint32_t ages_ = 0;
    int pieces_ = 0;
};
