/*
 * Turns the atlas paths that screens list into load and unload requests to
 * `TextureResourceManager`, and switches atlases to another version by setting their replacement.
 * Loading and unloading choose the path with the same helper, so both address the same texture.
 * Switching goes by atlas name instead, through a list that is built on first use.
 */
#include "core/UiAtlasManager.h"

#include "core/TextureResourceManager.h"
#include "core/ZemHelper.h"
#include "engine/interface/UISprite.h"

DESCRIBED_BEHAVIOUR(UiAtlasManager);

namespace {
/// Chooses the path for this kind of screen. At present this is always `path768`, because no screen counts as a phone
/// that is only 640 or 750 pixels high.
std::string PathForThisScreen(std::string_view path640, std::string_view path750, std::string_view path768) {
    switch (ZemHelper::GetAtlasPhoneType()) {
        case ZemHelper::PhoneType::Phone640:
            return std::string(path640);
        case ZemHelper::PhoneType::Phone750:
            return std::string(path750);
        default:
            return std::string(path768);
    }
}
}  // namespace

// The list is filled only while it is empty, so textures added to `CurrentTextureInfos` later do
// not appear in it.
const std::vector<UIAtlasInfo>& UiAtlasManager::RefAtlasInfos() {
    if (_refAtlasInfos.empty())
        for (const TextureInfo& info : TextureResourceManager::CurrentTextureInfos())
            if (info.texturePath != GENERIC_PATH)
                _refAtlasInfos.push_back({info.texturePath, UIAtlas::Load(info.texturePath)});
    return _refAtlasInfos;
}

// Passes the current replacement as the default, so an atlas without the wanted version keeps what
// it has. An unknown name sets the replacement to null.
void UiAtlasManager::ChangeAtlases(const std::string& suffix) {
    for (const Ref<UISprite>& sprite : sprites)
        if (sprite && sprite->atlas)
            sprite->atlas->Replacement(GetAtlas(sprite->atlas->Name(), suffix, sprite->atlas->Replacement()));
}

const UIAtlasInfo* UiAtlasManager::Find(std::string_view name) {
    for (const UIAtlasInfo& info : RefAtlasInfos())
        if (info.referenceAtlases && info.referenceAtlases->Name() == name) return &info;
    return nullptr;
}

std::shared_ptr<UIAtlas> UiAtlasManager::GetAtlas(std::string_view name, const std::string& suffix,
                                                  std::shared_ptr<UIAtlas> defaultAtlas) {
    const UIAtlasInfo* info = Find(name);
    if (!info) return nullptr;
    // "Atlas/TavernUI/AtlasTavernUI" with "_HD" loads "Atlas/TavernUI/AtlasTavernUI_HD".
    const std::shared_ptr<UIAtlas> atlas = UIAtlas::Load(info->atlasPath + suffix);
    return atlas ? atlas : defaultAtlas;
}

// Loads one atlas after the other. The span does not own its entries, so the table must outlive
// the sequence. `Instance` is asked again for each entry, because the manager may be gone after a
// wait.
Sequence UiAtlasManager::LoadAtlases(std::span<const AtlasPath> atlases) {
    for (const AtlasPath& atlas : atlases)
        if (UiAtlasManager* manager = Instance())
            co_await manager->LoadAtlas(atlas.path640, atlas.path750, atlas.path768);
}

void UiAtlasManager::UnloadAtlases(std::span<const AtlasPath> atlases) {
    for (const AtlasPath& atlas : atlases)
        if (UiAtlasManager* manager = Instance()) manager->UnloadAtlas(atlas.path640, atlas.path750, atlas.path768);
}

// Takes the paths by value, so that the sequence keeps its own copies while it waits.
Sequence UiAtlasManager::LoadAtlas(std::string path640, std::string path750, std::string path768) {
    if (TextureResourceManager* textures = TextureResourceManager::Instance())
        co_await textures->LoadTexture(PathForThisScreen(path640, path750, path768));
}

void UiAtlasManager::UnloadAtlas(std::string_view path640, std::string_view path750, std::string_view path768) {
    if (TextureResourceManager* textures = TextureResourceManager::Instance())
        textures->UnloadTexture(PathForThisScreen(path640, path750, path768), /*withoutDelay=*/false);
}
