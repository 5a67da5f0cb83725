#pragma once

#include <memory>

#include "engine/data/Describe.h"

class Texture;

ENUM(TextureResult, Successful, Failed)

/// A texture, and whether it could be loaded.
struct TextureResourceResult {
    std::shared_ptr<Texture> texture;
    TextureResult result = TextureResult::Successful;
};
