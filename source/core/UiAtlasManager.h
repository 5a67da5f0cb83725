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
    std::shared_ptr<UIAtlas> referenceAtlases;  // none if there is no such atlas
};

/// An atlas that a screen draws from, for each of the layouts: small phones have other atlases.
struct AtlasPath {
    const char *path640, *path750, *path768;
    constexpr AtlasPath(const char* path) : AtlasPath(path, path, path) {}
    constexpr AtlasPath(const char* path640, const char* path750, const char* path768)
        : path640(path640), path750(path750), path768(path768) {}
};

/// Decides which atlases the interface draws from: the fine ones on large screens, and a layout of its own on small
/// phones.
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
    /// The ground that most screens of the menu share.
    static constexpr AtlasPath SHARED_BG{ATLAS_640, ATLAS_640, UPGRADE_BG_PATH};

    const std::vector<UIAtlasInfo>& RefAtlasInfos();

    /// From now on every atlas of `sprites` draws from its fine, or from its plain form.
    void ChangeToHDAtlas() { ChangeAtlases("_HD"); }
    void ChangeToSDAtlas() { ChangeAtlases(""); }
    /// The form of an atlas with this ending, or the default; none if nobody knows the name.
    std::shared_ptr<UIAtlas> GetAtlas(std::string_view name, const std::string& additional_post_fix,
                                      std::shared_ptr<UIAtlas> defaultUIAtlas);

    /// A screen names what it draws from once, in a table of its own; it loads that before it opens, and gives it back
    /// when it closes:
    ///
    ///     constexpr AtlasPath ATLASES[] = {UiAtlasManager::SHARED_BG, UiAtlasManager::TAVERN_PATH};
    ///     co_await UiAtlasManager::LoadAtlases(ATLASES);
    ///     UiAtlasManager::UnloadAtlases(ATLASES);
    static Sequence LoadAtlases(std::span<const AtlasPath> atlases);
    static void UnloadAtlases(std::span<const AtlasPath> atlases);
    /// Brings the atlas for this kind of screen into memory, and gives it back.
    Sequence LoadAtlas(std::string path640, std::string path750, std::string path768);
    void UnloadAtlas(std::string_view path640, std::string_view path750, std::string_view path768);

    // ---- for later: for those who draw up the interface (spare/UiAtlasManager.cpp)
    /// Takes all sprites there are in place of `sprites`.
    void GetUISpriteReferences();
    /// Has `sprites` draw from the atlases of the table.
    void ChangeAtlasToRef();
    /// The atlas of that name in the table, else the first in whose name it stands, or the atlas itself.
    std::shared_ptr<UIAtlas> GetRefAtlas(std::string_view name, std::shared_ptr<UIAtlas> atlas);
    /// Gives everything that can be touched a body.
    void AddRigidbody();
    /// Takes the pictures away from the atlases of all sprites, and puts them back.
    void StripEmptyTexture();
    void RefillTexture();
    std::shared_ptr<Texture> GetAtlasTexture(std::string_view name, const std::string& AddPostFix);

private:
    /// By the atlas's name; none if the table does not have it.
    const UIAtlasInfo* Find(std::string_view name);
    void ChangeAtlases(const std::string& postFix);

    std::vector<UIAtlasInfo> _refAtlasInfos;
    std::vector<Ref<UISprite>> sprites;  // one for each atlas
    DESCRIBE(UiAtlasManager, (CachedTransformObject), sprites, ChangeToHDAtlas, ChangeToSDAtlas, GetUISpriteReferences,
             ChangeAtlasToRef, AddRigidbody, StripEmptyTexture, RefillTexture)
};
