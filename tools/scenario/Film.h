#pragma once

#include <filesystem>
#include <string>

#include "engine/data/Space.h"
#include "engine/draw/Screen.h"

/// What moves, as pictures in one: beside each other, the first at the upper left.
class Film {
public:
    /// Each shows what lies around the middle, or around somebody as long as he is there; the size is in real pixels.
    Film(int pictures, float framesApart, int width, int height);
    std::filesystem::path file;
    std::string who;
    vec2 middle{0};  // in screen pixels

    /// After each frame.
    void Roll();
    bool IsOver() const { return taken_ == pictures_; }
    /// All that has been taken up to now.
    const Photo& Strip() const { return strip_; }

private:
    int pictures_, width_, height_, columns_;
    float framesApart_;
    int frames_ = 0, taken_ = 0;
    Photo strip_;
};
