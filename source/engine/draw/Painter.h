#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/Canvas.h"

class Camera;
class Drawable;
struct View;

/// Knows everything that can be drawn and keeps it in the order in which it is drawn.
class Painter {
public:
    static Painter& Get();

    void Join(Drawable* drawable);
    void Leave(Drawable* drawable);

    /// Draws what the cameras see, one after the other, up to the last one if it is given; then without the overlay.
    /// Width and height are real pixels. With `tell` each camera raises its event.
    void Paint(int width, int height, float density, const Camera* last, bool tell);
    /// Only raises the events of the cameras, when nobody looks.
    void Tell();
    /// The camera that raises its event at this moment.
    const Camera* Telling() const { return telling_; }
    int Pieces() const { return pieces_; }
    /// Whether the one is drawn over the other.
    static bool Covers(Drawable* one, Drawable* other, const View& view);

private:
    struct Entry {
        std::uint64_t order;     // sorting layer, sorting order
        std::uint64_t nearness;  // to the camera, then depth
        std::uint32_t age;
        Drawable* drawable;

        Entry(Drawable* drawable, const View& view);
        bool operator<(const Entry& other) const;
    };
    void Show(const Camera& camera);
    void Raise(Camera& camera);
    /// The one that draws after another; none for the first. None after the last.
    static Camera* Next(const Camera* camera);

    std::vector<Drawable*> drawables_;  // as they were drawn last, so that there is little to sort
    std::vector<Entry> entries_;
    std::vector<std::size_t> places_;
    Canvas canvas_;
    const Camera* telling_ = nullptr;
    std::uint32_t ages_ = 0;
    int pieces_ = 0;
};
