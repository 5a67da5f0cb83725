#pragma once

#include <memory>

#include "engine/Engine.h"

class Texture;

/// Packs the images of all widgets on its object and on the object's descendants into one texture, so that these
/// widgets are drawn together.
class TexturePacker : public Behaviour {
public:
    /// Packs the images into one texture. Makes them smaller if they do not all fit.
    void PackTheTexture();

    void OnStarted() override { PackTheTexture(); }

private:
    int textureSize = 1024;  // width and height in pixels
    std::shared_ptr<Texture> packedTexture;
    DESCRIBE(TexturePacker, (), textureSize, PackTheTexture)
};
