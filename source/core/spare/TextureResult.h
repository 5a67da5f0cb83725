#pragma once

#include <memory>

#include "engine/data/Describe.h"

class Texture;

ENUM(TextureResult, Successful, Failed)

/// A picture, and whether it could be had, for whoever passes both on.
struct TextureResourceResult {
    std::shared_ptr<Texture> texture;
    TextureResult result = TextureResult::Successful;
};
