#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

class Texture;
class UIAtlas;
class UISprite;

struct UIAtlasInfo {
    std::string atlasPath;
    std::shared_ptr<UIAtlas> referenceAtlases;  // the atlas at `atlasPath`, or null if there is none
};

/// The paths of an atlas for screens that are 640, 750, and at least 768 pixels high. Only `path768` is used at
/// present, because `Screen::Height` is always at least 768.
struct AtlasPath {
    const char *path640, *path750, *path768;
    constexpr AtlasPath(const char* path) : AtlasPath(path, path, path) {}
    constexpr AtlasPath(const char* path640, const char* path750, const char* path768)
        : path640(path640), path750(path750), path768(path768) {}
};

/// Loads and unloads the atlases of the interface, and switches them between low and high resolution.
class UiAtlasManager : public Singleton<UiAtlasManager> {
public:
    static constexpr const char* ACH_UI_PATH = "Atlas/Achievement_UI/AtlasAchievementUI";
    static constexpr const char* COLLECTION_UI_PATH = "Atlas/Collection_UI/AtlasCollectionUI";
    static constexpr const char* GENERIC_PATH = "Atlas/Generic/GenericAtlas";
    static constexpr const char* GENERIC_WORLD_MAP_PATH = "Atlas/Generic/AtlasWorldMap";
    static constexpr const char* LVL_SEL_UI_PATH = "Atlas/Level_Selection_UI/AtlasLevelSelectionUI";
    static constexpr const char* UI_INFO_PATH = "Atlas/UI_Info_Bg/AtlasUIInfoBg";
    static constexpr const char* UNIT_SELECT_PATH = "Atlas/Unit_Select/AtlasUnitSelect";
    static constexpr const char* UPGRADE_BG_PATH = "Atlas/Upgrade_Bg/AtlasUpgradeBg";
    static constexpr const char* UPGRADE_UNIT_PATH = "Atlas/Upgrade_Unit/AtlasUpgradeUnit";
    static constexpr const char* Zem_PATH = "Atlas/Zem/Zem_Atlas";
    static constexpr const char* TAVERN_PATH = "Atlas/TavernUI/AtlasTavernUI";
    static constexpr const char* MAIN_MENU_PATH = "Atlas/Main_Menu/AtlasMainMenu";
    static constexpr const char* MAIN_MENU_BG_PATH = "Atlas/Main_Menu/AtlasMainMenuBackground";
    static constexpr const char* WORLD_MAP_BG = "Atlas/Generic/AtlasWorldMapBG/AtlasWorldMapBG";
    static constexpr const char* BATTLE_GUIDE = "Atlas/Battle_Guides/Battle_Guide_Atlas";
    static constexpr const char* COMIC_OP = "Atlas/Comic_OP/Comic_OP";
    static constexpr const char* BATTLE_TIP = "Atlas/Battle_Tips/Battle_Tips_Atlas";
    static constexpr const char* COMIC_ED1 = "Atlas/Comic_ED/Comic_ED1";
    static constexpr const char* COMIC_ED2 = "Atlas/Comic_ED/Comic_ED2";
    static constexpr const char* RATING_UI = "Atlas/Rating_UI/Rating_UI";
    static constexpr const char* ATLAS_640 = "Atlas_iPhone/640/Atlas_640";
    static constexpr const char* MAIN_MENU_640 = "Atlas_iPhone/640_Main_Menu/Atlas_640_Main_Menu";
    /// The atlas with the background that most screens of the menu share.
    static constexpr AtlasPath SHARED_BG{ATLAS_640, ATLAS_640, UPGRADE_BG_PATH};

    /// Returns all atlases in `TextureResourceManager::CurrentTextureInfos`, except the one at `GENERIC_PATH`.
    const std::vector<UIAtlasInfo>& RefAtlasInfos();

    /// Switches the atlases of the interface to their high-resolution versions. `ChangeToSDAtlas` switches them back.
    void ChangeToHDAtlas() { ChangeAtlases("_HD"); }
    void ChangeToSDAtlas() { ChangeAtlases(""); }
    /// Returns the version of an atlas whose name ends with `suffix`, for example "AtlasTavernUI_HD" for
    /// "AtlasTavernUI" and "_HD". If the atlas has no such version, returns `defaultAtlas`. If there is no atlas called
    /// `name`, returns null.
    std::shared_ptr<UIAtlas> GetAtlas(std::string_view name, const std::string& suffix,
                                      std::shared_ptr<UIAtlas> defaultAtlas);

    /// Loads and unloads the atlases of a screen. The screen lists them once in a table, loads them before it opens,
    /// and unloads them when it closes:
    ///
    ///     constexpr AtlasPath ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::TAVERN_PATH};
    ///     co_await UiAtlasManager::LoadAtlases(ATLASES);
    ///     UiAtlasManager::UnloadAtlases(ATLASES);
    static Sequence LoadAtlases(std::span<const AtlasPath> atlases);
    static void UnloadAtlases(std::span<const AtlasPath> atlases);
    /// Loads a single atlas. At present, this is always the one at `path768`. The other paths are for screens that are
    /// only 640 or 750 pixels high.
    Sequence LoadAtlas(std::string path640, std::string path750, std::string path768);
    void UnloadAtlas(std::string_view path640, std::string_view path750, std::string_view path768);

    // ---- for later: tools for the authors of the interface (spare/UiAtlasManager.cpp)
    /// Fills `sprites` with all sprites in the scene.
    void GetUISpriteReferences();
    /// Lets all sprites in `sprites` whose atlases have the same name share one atlas. `GetRefAtlas` finds this atlas.
    void ChangeAtlasToRef();
    /// Finds an atlas of the interface by its name, or by a part of its name. Returns `defaultAtlas` if there is none.
    std::shared_ptr<UIAtlas> GetRefAtlas(std::string_view name, std::shared_ptr<UIAtlas> defaultAtlas);
    /// Adds a physics body to every object in the scene that has a collider. A tool for the authors of the interface.
    void AddRigidbody();
    /// Despite its name, removes the textures of all atlases that sprites in the scene use. `RefillTexture` loads them
    /// again.
    void StripEmptyTexture();
    void RefillTexture();
    std::shared_ptr<Texture> GetAtlasTexture(std::string_view name, const std::string& suffix);

private:
    /// Finds an entry of `RefAtlasInfos` by the atlas's name. Returns null if there is none.
    const UIAtlasInfo* Find(std::string_view name);
    void ChangeAtlases(const std::string& suffix);

    std::vector<UIAtlasInfo> _refAtlasInfos;
    /// `ChangeToHDAtlas` and `ChangeToSDAtlas` change the atlases of these sprites. The list needs only one sprite for
    /// each atlas, because all other sprites with the same atlas change, too.
    std::vector<Ref<UISprite>> sprites;
    DESCRIBE(UiAtlasManager, (CachedTransformObject), sprites, ChangeToHDAtlas, ChangeToSDAtlas, GetUISpriteReferences,
             ChangeAtlasToRef, AddRigidbody, StripEmptyTexture, RefillTexture)
};
