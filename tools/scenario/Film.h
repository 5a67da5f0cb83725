#pragma once

#include <filesystem>
#include <string>

#include "engine/data/Space.h"
#include "engine/draw/Screen.h"

/// A series of pictures of a part of the screen, arranged in rows in one image. The first is at the upper left.
class Film {
public:
    /// The size of each picture is in physical pixels. Its centre is `middle`, or the object `who` while that exists.
    Film(int pictures, float framesApart, int width, int height);
    std::filesystem::path file;
    std::string who;
    vec2 middle{0};  // in screen pixels

    /// Takes the next picture when it is due. Must be called after each frame.
    void Roll();
    bool IsOver() const { return taken_ == pictures_; }
    /// Returns the image with all pictures taken so far.
    const Screenshot& Strip() const { return strip_; }

private:
    int pictures_, width_, height_, columns_;
    float framesApart_;
    int frames_ = 0, taken_ = 0;
    Screenshot strip_;
};
