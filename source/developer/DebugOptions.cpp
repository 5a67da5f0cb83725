#include "developer/DebugOptions.h"

#include "core/TextureResourceManager.h"
#include "core/ZemHelper.h"
#include "engine/data/Resources.h"
#include "engine/draw/Texture.h"
#include "units/SummonerController.h"

namespace {
constexpr float BYTES_PER_MEGABYTE = 1 << 20;
}

DebugOptions& DebugOptions::Current() {
    static DebugOptions current;
    return current;
}

void DebugOptions::ToggleEndlessLevels() {
    ZemHelper::unlockEndless = !ZemHelper::unlockEndless;
    Log::Info("Endless level is {}", ZemHelper::unlockEndless ? "unlocked" : "locked");
}

void DebugOptions::InstantClearLevel() { SummonerController::InstantWin(); }

/// Logs all textures that use at least `OnlyShowTextureSize` megabytes.
void DebugOptions::CheckMemory() {
    for (const Texture* texture : Texture::All()) {
        const int size = TextureResourceManager::GetMemorySize(*texture);
        if (size >= OnlyShowTextureSize) Log::Info("Texture name is {} size is {}", texture->Name(), size);
    }
}

/// Logs large text files of the content. Checks the files, because the game does not keep their texts in memory.
void DebugOptions::CheckTextAsset() {
    for (const std::string& path : Resources::FilesBelow("")) {
        const bool isText = path.ends_with(".xml") || path.ends_with(".json") || path.ends_with(".txt");
        const float size = isText ? static_cast<float>(Resources::Bytes(path)->size()) / BYTES_PER_MEGABYTE : 0;
        if (isText && size >= OnlyShowTextAssetSize) Log::Info("Text Asset name is {} size is {}", path, size);
    }
}
