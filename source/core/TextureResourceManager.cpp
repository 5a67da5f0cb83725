#include "core/TextureResourceManager.h"

#include "core/Instant.h"
#include "core/UiAtlasManager.h"
#include "core/UiMenuController.h"
#include "core/ZemHelper.h"
#include "engine/data/Resources.h"
#include "engine/device/Device.h"
#include "engine/draw/Collection.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/interface/UIAtlas.h"
#include "records/Helper.Lists.h"

DESCRIBED_BEHAVIOUR(TextureResourceManager);

namespace {
constexpr int BYTES_PER_MEGABYTE = 1024 * 1024;

/// Returns the table of all atlases, in which every atlas counts as not loaded.
std::vector<TextureInfo> InitTextureInfo() {
    using Atlas = UiAtlasManager;
    constexpr const char* ROWS[][2] = {
        {"ach_ui", Atlas::ACH_UI_PATH},
        {"collection_ui", Atlas::COLLECTION_UI_PATH},
        {"generic", Atlas::GENERIC_PATH},
        {"generic_world_map", Atlas::GENERIC_WORLD_MAP_PATH},
        {"lvl_sel_ui", Atlas::LVL_SEL_UI_PATH},
        {"ui_info", Atlas::UI_INFO_PATH},
        {"unit_select", Atlas::UNIT_SELECT_PATH},
        {"upgrade_bg", Atlas::UPGRADE_BG_PATH},
        {"upgrade_unit", Atlas::UPGRADE_UNIT_PATH},
        {"zem", Atlas::Zem_PATH},
        {"tavern", Atlas::TAVERN_PATH},
        {"main_menu_bg", Atlas::MAIN_MENU_BG_PATH},
        {"main_menu", Atlas::MAIN_MENU_PATH},
        {"world_map_bg", Atlas::WORLD_MAP_BG},
        {"battle_guide", Atlas::BATTLE_GUIDE},
        {"comic_op", Atlas::COMIC_OP},
        {"battle_tip", Atlas::BATTLE_TIP},
        {"comic_ed1", Atlas::COMIC_ED1},
        {"comic_ed2", Atlas::COMIC_ED2},
        {"rating_ui", Atlas::RATING_UI},
        {"main_menu_640", Atlas::MAIN_MENU_640},
        {"atlas_640", Atlas::ATLAS_640},
    };
    std::vector<TextureInfo> infos;
    for (const auto& [id, path] : ROWS) {
        // Loading an atlas unloads the other atlases of its group. To prevent this, each atlas has a group of its own.
        const int group = static_cast<int>(infos.size()) + 1;
        infos.push_back({id, path, group});
    }
    return infos;
}

constexpr AtlasPath MAP_SCREEN_ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::UPGRADE_UNIT_PATH,
                                            UiAtlasManager::COLLECTION_UI_PATH, UiAtlasManager::ACH_UI_PATH,
                                            UiAtlasManager::TAVERN_PATH};

bool IsNeverReleased(std::string_view path) {
    return path == UiAtlasManager::Zem_PATH || path == UiAtlasManager::BATTLE_GUIDE;
}

/// Returns a callback that marks the texture as unused, unless a screen has loaded it again by then.
std::function<void()> CallbackThatMarksAsUnused(const std::string& path) {
    return [path] {
        TextureInfo* info = TextureResourceManager::GetTextureInfo(path);
        if (info->currentState == TextureInfoState::SafeToUnloading)
            info->currentState = TextureInfoState::SafeToUnload;
    };
}

/// Loads the texture of an atlas in high or normal resolution.
std::shared_ptr<Texture> LoadAtlasTexture(const std::string& path, bool isHighResolution, const UIMaterial& material) {
    std::shared_ptr<Texture> texture = Texture::Load(isHighResolution ? path + "_HD" : path);
    if (texture) texture->Name(material.name);
    return texture;
}
}  // namespace

void TextureResourceManager::OnCreated() {
    for (const auto& material : _materials) material->loadsTextureOnDemand = false;
    Screen::onResized.Add(this, &TextureResourceManager::ReloadForScreenResolution);
}

void TextureResourceManager::OnStarted() {
    UiMenuController::RemoveOnSwitchToMenuScene(this);
    UiMenuController::AddOnSwitchToMenuScene(this,
                                             [this](UiMenuController* menu) { return OnSwitchToMenuScene(menu); });
}

/// Releases the textures of all atlases.
void TextureResourceManager::OnDestroyed() {
    Singleton::OnDestroyed();
    UiMenuController::RemoveOnSwitchToMenuScene(this);
    for (const auto& material : _materials) {
        material->texture = nullptr;
        material->loadsTextureOnDemand = true;  // because this manager no longer loads the texture
    }
    CurrentTextureInfos() = InitTextureInfo();  // no atlas counts as loaded any more
}

// ---- the table

std::vector<TextureInfo>& TextureResourceManager::CurrentTextureInfos() {
    static std::vector<TextureInfo> infos = InitTextureInfo();
    return infos;
}

TextureInfo* TextureResourceManager::GetTextureInfo(std::string_view texturePath) {
    return Helper::FindByMember(CurrentTextureInfos(), &TextureInfo::texturePath, texturePath);
}

std::string TextureResourceManager::GetTextureName(std::string_view texturePath) {
    const std::string name(texturePath.substr(texturePath.rfind('/') + 1));
    return ZemHelper::IsHD() ? name + "_HD" : name;
}

std::shared_ptr<UIMaterial> TextureResourceManager::GetMaterial(std::string_view texturePath) const {
    const auto* material = Helper::FindByMember(_materials, &UIMaterial::name, GetTextureName(texturePath));
    return material ? *material : nullptr;
}

// ---- loading and unloading

/// Loads an atlas. Ends, and calls `onComplete`, when the atlas can be drawn.
Sequence TextureResourceManager::LoadTexture(std::string texturePath, OnComplete onComplete) {
    TextureInfo* info = GetTextureInfo(texturePath);
    if (info && info->currentState != TextureInfoState::Unload) {
        info->currentState = TextureInfoState::Loaded;
        const std::shared_ptr<Texture> texture = info->texture;
        while (texture && !texture->IsReady()) co_await NextFrame();
        if (onComplete) onComplete();
        co_return;
    }
    const std::shared_ptr<UIMaterial> material = GetMaterial(texturePath);
    if (!material) co_return;
    if (material->texture) {
        if (onComplete) onComplete();
        co_return;
    }

    const bool isHighResolution = ZemHelper::IsHD() || forceHighResolution;
    material->texture = LoadAtlasTexture(texturePath, isHighResolution, *material);
    if (!material->texture) {
        if (onComplete) onComplete();
        co_return;
    }
    if (info) {
        // Only one texture of each group may be in memory.
        for (const TextureInfo& otherInfo : CurrentTextureInfos())
            if (&otherInfo != info && otherInfo.group == info->group)
                UnloadTexture(otherInfo.texturePath, /*withoutDelay=*/false);
        info->texture = material->texture;
        info->currentState = TextureInfoState::Loaded;
    }
    // Waits until the texture can be drawn, so that the caller's screen opens without a stutter.
    material->texture->LoadWithDeadline();
    while (material->texture && !material->texture->IsReady()) co_await NextFrame();
    if (onComplete) onComplete();
    co_await EndOfFrame();
}

/// Marks the texture of an atlas as unused, so that `ReleaseMemory` can remove it. Returns false if the texture is not
/// in memory.
bool TextureResourceManager::UnloadTexture(std::string_view texturePath, bool withoutDelay) {
    // Clearer names for the states of a texture.
    constexpr TextureInfoState notInMemory = TextureInfoState::Unload;
    constexpr TextureInfoState unused = TextureInfoState::SafeToUnload;
    constexpr TextureInfoState unusedAfterDelay = TextureInfoState::SafeToUnloading;

    TextureInfo* info = GetTextureInfo(texturePath);
    const bool isKnownAtlas = info && GetMaterial(texturePath);
    if (!isKnownAtlas) return false;
    if (!info->texture) {
        info->currentState = notInMemory;
        return false;
    }

    if (withoutDelay) {
        info->currentState = unused;
    } else {
        // The screen that uses the texture may soon open again. So the texture counts as unused only after a delay.
        info->currentState = unusedAfterDelay;
        CallLater(CallbackThatMarksAsUnused(info->texturePath), delayUnloadTextureTime);
    }
    return true;
}

/// Removes the atlases from memory that `UnloadTexture` has marked as unused. With `includeAtlasesInUse`, also removes
/// atlases that are still in use.
Sequence TextureResourceManager::ReleaseMemory(bool includeAtlasesInUse, bool keepBattleTips,
                                               bool unloadUnusedCollections) {
    for (TextureInfo& info : CurrentTextureInfos()) {
        const std::string& path = info.texturePath;
        const bool mustStay = IsNeverReleased(path) || (keepBattleTips && path == UiAtlasManager::BATTLE_TIP);
        const bool isMarkedAsUnused = info.currentState == TextureInfoState::SafeToUnload;
        if (mustStay || !(isMarkedAsUnused || includeAtlasesInUse)) continue;

        info.texture = nullptr;
        info.currentState = TextureInfoState::Unload;
        if (const auto material = GetMaterial(path)) material->texture = nullptr;
    }
    if (unloadUnusedCollections) co_await UnloadAssets();
}

void TextureResourceManager::UnloadUnusedAssets() { Start(UnloadAssets()); }

Sequence TextureResourceManager::UnloadAssets() {
    co_await NextFrame();  // sprites that were destroyed in this frame still use their collections
    Collection::UnloadUnused();
}

/// Called when the player goes from the title screen to the map. Replaces the textures in memory by those of the map.
Sequence TextureResourceManager::OnSwitchToMenuScene(Ref<UiMenuController>) {
    // Remove the old textures first, because some devices do not have enough memory for both.
    Collection::ReleasePreloaded();
    for (const auto& collection : Collection::All())
        if (collection->Path().starts_with("Atlas/")) collection->UnloadTextures();
    co_await ReleaseMemory(/*includeAtlasesInUse=*/false, /*keepBattleTips=*/false, /*unloadUnusedCollections=*/true);

    co_await UiAtlasManager::LoadAtlases(MAP_SCREEN_ATLASES);
    co_await NextFrame();
}

/// Called when the window has a new size. Loads the atlases again if this size needs art in another resolution.
void TextureResourceManager::ReloadForScreenResolution() {
    const bool needsHighResolution = ZemHelper::IsHD();  // for the new size
    const bool hasHighResolution = Instant::IsHD();      // until now
    if (needsHighResolution == hasHighResolution) return;
    Screen::ArtScale(needsHighResolution ? "2x" : "1x");
    // Empty all atlases, and load those again that were in memory.
    for (const auto& material : _materials) material->texture = nullptr;
    for (TextureInfo& info : CurrentTextureInfos()) {
        const auto material = info.texture ? GetMaterial(info.texturePath) : nullptr;
        if (!material) continue;
        info.texture = material->texture = LoadAtlasTexture(info.texturePath, needsHighResolution, *material);
        if (info.texture) info.texture->LoadWithDeadline(/*frameCount=*/1);  // visible again in the next frame
    }
    // The atlases tell the sprites where their images are on a texture. These places differ between the resolutions.
    if (UiAtlasManager* atlases = UiAtlasManager::Instance())
        needsHighResolution ? atlases->ChangeToHDAtlas() : atlases->ChangeToSDAtlas();
}

// ---- textures that the caller owns

std::shared_ptr<Texture> TextureResourceManager::LoadTextureFromResources(const std::string& path) const {
    return Texture::Load(path);
}

std::vector<std::shared_ptr<Texture>> TextureResourceManager::LoadTexturesFromResources(
    const std::string& folder) const {
    std::vector<std::shared_ptr<Texture>> textures;
    for (const std::string& file : Resources::FilesBelow(folder))
        if (auto texture = Texture::Load(file)) textures.push_back(std::move(texture));
    return textures;
}

// ---- memory used by textures

int TextureResourceManager::GetBitsPerPixel(std::string_view format) {
    return format == "RGBA" ? 32 : format == "RGB" ? 24 : 0;
}

int TextureResourceManager::GetMemorySize(const Texture& texture) {
    const std::int64_t pixels = std::int64_t(texture.Width()) * texture.Height();
    return static_cast<int>(GetBitsPerPixel(texture.Format()) * pixels / 8 / BYTES_PER_MEGABYTE);
}

int TextureResourceManager::GetCurrentMemory() {
    int megabytes = 0;
    for (const Texture* texture : Texture::All()) megabytes += GetMemorySize(*texture);
    return megabytes;
}

/// Whether the textures use more memory than they should on this device.
bool TextureResourceManager::IsMemoryLow() {
    // Each row: the memory of a device, and how much of it textures may use, in megabytes. For example, textures may
    // use 70 megabytes on devices with up to 512. Above 4096, no row applies, and `maxTextureMegabytes` stays as it is.
    constexpr int TEXTURE_LIMITS[][2] = {{512, 70}, {1024, 150}, {2048, 300}, {4096, 600}};
    for (const auto& [deviceMegabytes, textureMegabytes] : TEXTURE_LIMITS) {
        if (Device::MemoryInMegabytes() > deviceMegabytes) continue;
        maxTextureMegabytes = textureMegabytes;
        break;
    }
    return GetCurrentMemory() > maxTextureMegabytes;
}
