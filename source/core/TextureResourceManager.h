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

ENUM(TextureInfoState, Unload, SafeToUnloading, SafeToUnload, Loaded)

/// The picture of an atlas, and whether somebody needs it.
struct TextureInfo {
    std::string textureId;
    std::string texturePath;
    int group = 0;  // only one of a group is in memory
    std::shared_ptr<Texture> texture;
    TextureInfoState currentState = TextureInfoState::Unload;
    DESCRIBE(TextureInfo, (), textureId, texturePath, group, currentState)
};

/// Keeps the interface's atlases out of memory until a screen needs them. A screen asks for its atlas when it opens and
/// gives it back when it closes; that only marks it, so that a screen that opens again at once need not load anew. What
/// is marked goes where nobody notices a pause: behind the loading panel, or when memory runs low.
class TextureResourceManager : public Singleton<TextureResourceManager> {
public:
    using OnComplete = std::function<void()>;

    /// Treats a screen of 768 lines as a large one when pictures are chosen.
    inline static bool staticFakeIpadHD = false;

    // ---- the atlases, by path: "Atlas/TavernUI/AtlasTavernUI"
    /// Ends, and calls back, when the atlas can be drawn.
    Sequence LoadTexture(std::string texturePath, OnComplete onCompleteDel = {});
    /// False if there is nothing to give back.
    bool UnloadTexture(std::string_view texturePath, bool fastUnload);
    /// Lets go of what is marked, or of everything, but for the battle's own; then, if wanted, of all that nobody uses.
    Sequence ReleaseMemory(bool forceUnload, bool dontUnloadBattleTip, bool runUnloadAssets);
    /// In the next frame, when whatever is destroyed in this one has gone.
    void UnloadUnusedAssets();
    static TextureInfo* GetTextureInfo(std::string_view texturePath);
    static std::vector<TextureInfo>& CurrentTextureInfos();

    // ---- what the atlases draw with
    const std::vector<std::shared_ptr<UIMaterial>>& Materials() const { return _materials; }
    /// None if the path is not among those that are managed.
    std::shared_ptr<UIMaterial> GetMaterial(std::string_view texturePath) const;
    /// "AtlasTavernUI", or "AtlasTavernUI_HD" on a large screen.
    static std::string GetTextureName(std::string_view texturePath);

    // ---- pictures that belong to whoever asks for them
    std::shared_ptr<Texture> LoadTextureFromResources(const std::string& _path) const;
    /// All in a folder.
    std::vector<std::shared_ptr<Texture>> LoadTexturesFromResources(const std::string& _path) const;

    // ---- how much memory pictures take, in megabytes
    static int GetCurrentMemory();
    static int GetMemorySize(const Texture& texture);
    static int GetBitsPerPixel(std::string_view format);
    static bool IsMemoryLow();

    void OnCreated() override;
    void OnStarted() override;
    void OnDestroyed() override;

private:
    Sequence UnloadAssets();
    /// Loads, behind the loading panel, what the map's screens are going to need.
    Sequence OnSwitchToMenuScene(Ref<UiMenuController> menu);
    /// A window that has become larger or smaller may want other pictures.
    void FollowScreen();

    std::vector<std::shared_ptr<UIMaterial>> _materials;
    float delayUnloadTextureTime = 0.5f;
    inline static int lowDevMemThres = 63;

    DESCRIBE(TextureResourceManager, (CachedTransformObject), _materials, delayUnloadTextureTime, GetCurrentMemory,
             IsMemoryLow, UnloadUnusedAssets)
};
