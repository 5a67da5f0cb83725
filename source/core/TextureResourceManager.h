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

/// Whether a texture is in memory, and whether a screen needs it:
///
///     Unload            The texture is not in memory.
///     Loaded            The texture is in memory, and a screen needs it.
///     SafeToUnloading   The texture is in memory. Its screen has only just closed, and may soon open again.
///     SafeToUnload      The texture is still in memory, but may be removed at any time.
ENUM(TextureInfoState, Unload, SafeToUnloading, SafeToUnload, Loaded)

/// The texture of an atlas, and whether it is needed.
struct TextureInfo {
    std::string textureId;
    std::string texturePath;
    /// Loading a texture marks all others of the same group as unused. At present, each texture has its own group.
    int group = 0;
    std::shared_ptr<Texture> texture;
    TextureInfoState currentState = TextureInfoState::Unload;
    DESCRIBE(TextureInfo, (), textureId, texturePath, group, currentState)
};

/// Loads the atlases of the interface when a screen needs them. When the screen closes, `UnloadTexture` only marks its
/// atlases as unused. `ReleaseMemory` removes them from memory later, for example when a battle is loaded.
class TextureResourceManager : public Singleton<TextureResourceManager> {
public:
    using OnComplete = std::function<void()>;

    /// Loads high-resolution textures even on screens that are too small for them.
    inline static bool forceHighResolution = false;

    // ---- the atlases, by path: "Atlas/TavernUI/AtlasTavernUI"
    /// Loads an atlas, and calls `onComplete` when the atlas can be drawn. If the atlas has no material in `Materials`,
    /// nothing happens, and `onComplete` is not called.
    Sequence LoadTexture(std::string texturePath, OnComplete onComplete = {});
    /// Marks an atlas as unused, so that `ReleaseMemory` may remove it from memory. The mark is set after a short
    /// delay, or at once if `withoutDelay` is true. Returns false if the atlas is not loaded.
    bool UnloadTexture(std::string_view texturePath, bool withoutDelay);
    /// Frees the memory of the atlases that `UnloadTexture` has marked as unused. The atlases of the battle interface
    /// and the tutorials always stay in memory.
    ///
    ///     includeAtlasesInUse       also frees atlases that are still in use
    ///     keepBattleTips            has no effect yet, because there is no atlas of battle tips
    ///     unloadUnusedCollections   also frees pictures of characters and other objects that no sprite uses
    Sequence ReleaseMemory(bool includeAtlasesInUse, bool keepBattleTips, bool unloadUnusedCollections);
    /// Frees the memory of all picture collections (see `Collection`) that no sprite uses. This happens in the next
    /// frame.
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
    /// Loads the atlases for the world map and its screens. Called when the player goes from the title screen to the
    /// map.
    Sequence OnSwitchToMenuScene(Ref<UiMenuController> menu);
    /// Reloads the atlases if the window's new size needs another resolution.
    void ReloadForScreenResolution();

    std::vector<std::shared_ptr<UIMaterial>> _materials;
    float delayUnloadTextureTime = 0.5f;
    inline static int maxTextureMegabytes = 63;

    DESCRIBE(TextureResourceManager, (CachedTransformObject), _materials, delayUnloadTextureTime, GetCurrentMemory,
             IsMemoryLow, UnloadUnusedAssets)
};
