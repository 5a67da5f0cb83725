#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

class Texture;
class UIMaterial;
class UiMenuController;

/// Unload: the texture is not in memory. Loaded: a screen needs it. SafeToUnload: no screen needs it, so
/// `ReleaseMemory` may remove it. SafeToUnloading: the same, but only after a short delay, since the screen may open
/// again.
ENUM(TextureInfoState, Unload, SafeToUnloading, SafeToUnload, Loaded)

/// The texture of an atlas, and whether it is needed.
struct TextureInfo {
    std::string textureId;
    std::string texturePath;
    int group = 0;  // when a texture is loaded, the others of the same group are unloaded
    std::shared_ptr<Texture> texture;
    TextureInfoState currentState = TextureInfoState::Unload;
    DESCRIBE(TextureInfo, (), textureId, texturePath, group, currentState)
};

/// Keeps an atlas of the interface in memory only while a screen needs it. A screen loads its atlases when it opens and
/// unloads them when it closes. Unloading only marks an atlas as unused, because the screen may soon open again.
/// `ReleaseMemory` removes the marked atlases from memory. It is called while the loading panel is open, or when memory
/// is low.
class TextureResourceManager : public Singleton<TextureResourceManager> {
public:
    using OnComplete = std::function<void()>;

    /// Loads high-resolution textures even on screens that are too small for them.
    inline static bool forceHighResolution = false;

    // ---- the atlases, by path: "Atlas/TavernUI/AtlasTavernUI"
    /// Loads an atlas. When the atlas can be drawn, calls `onComplete` and ends.
    Sequence LoadTexture(std::string texturePath, OnComplete onComplete = {});
    /// Marks an atlas as unused, so that `ReleaseMemory` may remove it from memory. The mark is set after a short
    /// delay, or at once if `withoutDelay` is true. Returns false if the atlas is not loaded.
    bool UnloadTexture(std::string_view texturePath, bool withoutDelay);
    /// Removes the unused atlases from memory. With `includeAtlasesInUse`, removes the other atlases, too, except those
    /// that every battle needs. With `keepBattleTips`, the atlas of the battle tips stays. With
    /// `unloadUnusedCollections`, also removes collections of images that no sprite uses.
    Sequence ReleaseMemory(bool includeAtlasesInUse, bool keepBattleTips, bool unloadUnusedCollections);
    /// Removes collections of images from memory if no sprite uses them. Waits for the next frame, because sprites that
    /// were destroyed in this frame still count as users.
    void UnloadUnusedAssets();
    static TextureInfo* GetTextureInfo(std::string_view texturePath);
    static std::vector<TextureInfo>& CurrentTextureInfos();

    // ---- materials of the atlases
    const std::vector<std::shared_ptr<UIMaterial>>& Materials() const { return _materials; }
    /// Returns the material with which an atlas is drawn, or null if this class does not manage the atlas.
    std::shared_ptr<UIMaterial> GetMaterial(std::string_view texturePath) const;
    /// Returns the name of an atlas: "AtlasTavernUI", or "AtlasTavernUI_HD" if the screen needs high-resolution art.
    static std::string GetTextureName(std::string_view texturePath);

    // ---- textures that the caller owns
    std::shared_ptr<Texture> LoadTextureFromResources(const std::string& path) const;
    /// Loads all textures in a folder.
    std::vector<std::shared_ptr<Texture>> LoadTexturesFromResources(const std::string& folder) const;

    // ---- memory used by textures, in megabytes
    static int GetCurrentMemory();
    static int GetMemorySize(const Texture& texture);
    static int GetBitsPerPixel(std::string_view format);
    static bool IsMemoryLow();

    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    Sequence UnloadAssets();
    /// Loads the atlases for the world map and its screens. Called while the loading panel is open.
    Sequence OnSwitchToMenuScene(Ref<UiMenuController> menu);
    /// Reloads the atlases if the window's new size needs another resolution.
    void ReloadForScreenResolution();

    std::vector<std::shared_ptr<UIMaterial>> _materials;
    float delayUnloadTextureTime = 0.5f;
    inline static int maxTextureMegabytes = 63;

    DESCRIBE(TextureResourceManager, (CachedTransformObject), _materials, delayUnloadTextureTime, GetCurrentMemory,
             IsMemoryLow, UnloadUnusedAssets)
};
