#pragma once

#include <filesystem>
#include <string>

#include "engine/data/Space.h"
#include "engine/draw/Screen.h"

/// A series of pictures of a part of the screen, arranged in rows in one image. The first picture is at the upper left.
class Film {
public:
    /// Each picture shows the part of the screen around `center`. Its size is in real pixels, as in a screenshot.
    Film(int pictureCount, float framesBetweenPictures, int pictureWidth, int pictureHeight);
    std::filesystem::path file;
    std::string followedObject;  // the name of an object; if it exists, the centre moves with it
    vec2 center{0};              // in screen pixels, which `Screen::Height` explains

    /// Takes the next picture when it is due. Must be called after each frame.
    void TakeDuePicture();
    bool IsComplete() const { return takenCount_ == pictureCount_; }
    /// Returns the image with all pictures taken so far. The places of the others are black.
    const Screenshot& Image() const { return image_; }

private:
    int pictureCount_, pictureWidth_, pictureHeight_, columnCount_;
    float framesBetweenPictures_;
    int frameCount_ = 0, takenCount_ = 0;
    Screenshot image_;
};
