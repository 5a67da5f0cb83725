#pragma once

#include <memory>

#include "engine/Engine.h"

class Texture;

/// Brings the pictures of all widgets below it into one, so that they are drawn at one go.
class TexturePacker : public Behaviour {
public:
    /// Pictures that do not all fit become smaller.
    void PackTheTexture();

    void OnStarted() override { PackTheTexture(); }

private:
    int textureSize = 1024;  // pixels on a side
    std::shared_ptr<Texture> packedTexture;
    DESCRIBE(TexturePacker, (), textureSize, PackTheTexture)
};
