// Finds mistakes in layouts and scenes that cause no error message in the game, such as buttons that cannot be pressed
// and comic pages that repeat without end.
#include <algorithm>
#include <set>

#include "battle_ui/ComicPanel.h"
#include "check/Checks.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiAnimateController.h"
#include "core/UiMenuController.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/draw/Sprite.h"
#include "engine/input/Collider.h"
#include "engine/interface/UIAtlas.h"
#include "engine/interface/UIButtonSink.h"
#include "engine/interface/UIGrid.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "engine/sound/Sound.h"
#include "menus/MapScreen.h"
#include "menus/UpgradePanels.h"
#include "records/AilmentDetail.h"
#include "records/GameData.h"
#include "records/Helper.Lists.h"
#include "records/PlayerClassType.h"

using ContentCheck::Complain;

namespace {
constexpr float SMALLEST_TYPE = 6;

std::string Said(const Behaviour& behaviour, const std::string& member) {
    return ClassTable::MemberAsText(behaviour, member).value_or("");
}

/// Returns the value of one member for each record in a list.
std::vector<std::string> Each(const Behaviour& behaviour, const std::string& list, const std::string& member) {
    std::vector<std::string> said(static_cast<std::size_t>(std::atoi(Said(behaviour, list + ".size").c_str())));
    for (std::size_t i = 0; i < said.size(); ++i) said[i] = Said(behaviour, list + "." + std::to_string(i) + member);
    return said;
}

/// Checks that the list has a record for each name of the enumeration, except for `but`.
template <class T>
void HasAll(const Behaviour& behaviour, const std::string& list, const std::string& member, const std::string& but,
            const Complain& complain) {
    const std::vector<std::string> said = Each(behaviour, list, member);
    for (const EnumType::Name& one : static_cast<const EnumType&>(TypeOf<T>()).names)
        if (one.name != but && !std::ranges::count(said, one.name))
            complain("the {} have no entry for {}", list, one.name);
}

/// Members that a layout may leave empty, or that their class sets itself. Members whose names begin with "_" may be
/// empty, too.
const std::set<std::string_view> MAY_BE_NONE = {"activeCard",
                                                "arrowButtonLeft",
                                                "arrowButtonRight",
                                                "buildDate",
                                                "cachedCollider",
                                                "closeObject",
                                                "coinCollectionShadow",
                                                "creditBackBtn",
                                                "creditPanel",
                                                "dragPanel",
                                                "gameCircleManagerObject",
                                                "gameOverLabel",
                                                "highlight",
                                                "label",
                                                "manaLabel",
                                                "messageLabel",
                                                "nextUIButtonCollider",
                                                "noBtn",
                                                "okayButton",
                                                "particle2",
                                                "particleObject",
                                                "questCard",
                                                "root",
                                                "selectedButtonGO",
                                                "sprite",
                                                "starCollectionShadow",
                                                "summonerHealthBar",
                                                "thisLabel",
                                                "thisRenderer",
                                                "title_shadow",
                                                "trough",
                                                "tweenTarget",
                                                "uiRoot",
                                                "unitCollectionShadow",
                                                "upgradeButton"};

/// Reports references to parts of the layout that are not set.
void LookForNone(const std::vector<Member>& members, const void* whole, const Complain& complain) {
    for (const Member& member : members) {
        if (member.staticAddress || member.name.starts_with('_') || MAY_BE_NONE.contains(member.name)) continue;
        const Type& type = member.type();
        const void* value = member.AddressIn(whole);
        if (type.form == Type::Form::Reference && !static_cast<const ReferenceType&>(type).Get(value))
            complain("it lacks its {}; if that is optional, add it to MAY_BE_NONE in tools/check/LayoutCheck.cpp",
                     member.name);
        if (type.form != Type::Form::List) continue;
        const auto& list = static_cast<const ListType&>(type);
        if (const auto* item = dynamic_cast<const RecordType*>(&list.item()))
            list.Each(value, [&](void* one) { LookForNone(item->members, one, complain); });
    }
}

/// Checks that a button has a collider, and that it moves when it is pressed. Skips the root of a layout, which may get
/// both where the layout is used.
void LookAtButton(const Behaviour& button, const Complain& complain) {
    const Object& object = *button.object;
    const bool isSink = dynamic_cast<const UIButtonSink*>(&button);
    if (!object.Parent() || !button.Table() || !(isSink || button.Table()->HasOperation("OnClick"))) return;
    if (!object.Get<Collider>()) complain("nobody can touch it without a BoxCollider");
    const auto isFace = [](const Object* part) {
        const auto* sprite = part->Get<UISprite>();
        return sprite && (sprite->spriteName.starts_with("button_") || sprite->spriteName.starts_with("btn_"));
    };
    if (!object.Get<UIButtonSink>() && std::ranges::any_of(object.Children(), isFace))
        complain("it does not move like other buttons when it is pressed: it needs a UIButtonSink");
}

/// Checks that the view of the upgrades shows every unit.
void LookAtUpgradesView(const AutoTintCharacters& view, const Complain& complain) {
    const auto data = GameData::Load();
    for (const UnitCollection& page : data ? data->collection.units : std::vector<UnitCollection>())
        if (!page.hidden && !std::ranges::count(view.tintCharacterInfos, page.classType, &TintCharacterInfo::classType))
            complain("the view of the upgrades does not show the {}", ToText(page.classType));
}
/// Checks that the pages which follow a comic page exist, and that the last one has no next page.
void LookAtPage(const ComicPanel& page, const Complain& complain) {
    const std::string id = Said(page, "id");
    if (!page.object->Parent()) return;
    const auto pages = page.object->Parent()->AllBelow<ComicPanel>(Inactive::Include);
    const auto pageOf = [&](const std::string& name) -> const ComicPanel* {
        const auto found = std::ranges::find_if(pages, [&](const auto* one) { return Said(*one, "id") == name; });
        return found == pages.end() ? nullptr : *found;
    };
    if (std::atoi(Said(page, "elements.size").c_str()) != std::ssize(page.object->Children()))
        complain.At(id, "\"{}\" needs one Element for each of its pictures, and no others", id);
    std::set<std::string> read = {id};
    for (std::string next = Said(page, "nextPage"); !next.empty();) {
        const ComicPanel* other = pageOf(next);
        if (!other) return complain.At(next, "there is no page \"{}\"", next);
        if (!read.insert(next).second)
            return complain.At(next, "the comic never ends: the page \"{}\" comes again", next);
        next = Said(*other, "nextPage");
    }
}

void LookAtGrid(const UIGrid& grid, const Complain& complain) {
    if (Said(grid, "maxPerLine") != "1" && Said(grid, "cellWidth") == "0")
        complain("all of its cells are at the same place: set its cellWidth");
}

/// Checks that each texture has its material. Without it a screen would stay empty.
void LookAtMaterials(const TextureResourceManager& manager, const Complain& complain) {
    for (const TextureInfo& info : TextureResourceManager::CurrentTextureInfos())
        for (const char* ending : {"", "_HD"}) {
            const std::string path = info.texturePath + ending, name = path.substr(path.rfind('/') + 1);
            if (!Resources::PathOf(path + ".png").empty() &&
                !Helper::FindByMember(manager.Materials(), &UIMaterial::name, name))
                complain("there is no material \"{}\"", name);
        }
}

void LookAtAnimations(const UiAnimateController& controller, const Complain& complain) {
    const auto* sprite = controller.object->Get<UISprite>();
    if (!sprite) return complain("its object has no UISprite");
    const std::shared_ptr<UIAtlas> atlas = sprite->OwnOrPanelsAtlas();
    for (UiSpriteAnim anim : controller.Anims()) {
        anim.Prepare();
        if (anim.frames.empty() || anim.fps <= 0) complain("\"{}\" lacks frames or fps", anim.name);
        for (const std::string& frame : anim.frames)
            if (atlas && !atlas->Has(frame)) complain.At(anim.name, "{} has no picture \"{}\"", atlas->Name(), frame);
        for (const auto& [frame, sound] : anim.playSoundOnFrames)
            if (!Sound::HasCue(sound)) complain.At(sound, "there is no sound \"{}\"", sound);
    }
}

void LookAtMain(const MainController& main, const Complain& complain) {
    for (const std::string& manager : Each(main, "managers", ""))
        if (!ClassTable::Named(manager)) complain.At(manager, "there is no class \"{}\"", manager);
    HasAll<StatusAilment>(main, "ailmentDetails", ".ailmentType", "Normal", complain);
}

/// Checks that a screen over the map has an atlas for its pictures.
void LookAtScreen(const MapScreen& screen, const Complain& complain) {
    if (screen.object->Parent()) return;  // part of a scene, which provides the atlases
    for (const UISprite* sprite : screen.object->AllBelow<UISprite>(Inactive::Include))
        if (!sprite->spriteName.empty() && !sprite->OwnOrPanelsAtlas())
            return complain("\"{}\" is invisible: its UIPanel has no atlas", sprite->spriteName);
}

/// Checks the scale of a figure, which is separate from its object's scale. 0 is allowed, because some figures are
/// hidden until the game enlarges them.
void LookAtFigure(const Sprite& figure, const Complain& complain) {
    const vec3 scale = glm::abs(figure.Scale());
    const float smaller = std::min(scale.x, scale.y);
    if (smaller > 0 && smaller < SMALLEST_TYPE)
        complain("it is too small to be seen: a scale of 96 96 96 shows it in its original size");
}

/// Checks that a label is large enough to read. In layouts its scale is the font size.
void LookAtType(const UILabel& label, const Complain& complain) {
    if (label.object->Parent() && !label.text.empty() && complain.File().starts_with("Interface/") &&
        label.object->LocalScale().y < SMALLEST_TYPE)
        complain("it is too small to read: the scale of a label is its font size");
}
}  // namespace

void Checks::AddLayouts() {
    ContentCheck::Add<Behaviour>([](const Behaviour& whose, const Complain& complain) {
        const bool isLayout = complain.File().starts_with("Interface/") || complain.File().starts_with("Scenes/");
        if (isLayout && whose.Table()) LookForNone(whose.Table()->members, &whose, complain);
    });
    ContentCheck::Add<Behaviour>(&LookAtButton);
    ContentCheck::Add<AutoTintCharacters>(&LookAtUpgradesView);
    ContentCheck::Add<ComicPanel>(&LookAtPage);
    ContentCheck::Add<TextureResourceManager>(&LookAtMaterials);
    ContentCheck::Add<UiAnimateController>(&LookAtAnimations);
    ContentCheck::Add<MainController>(&LookAtMain);
    ContentCheck::Add<UILabel>(&LookAtType);
    ContentCheck::Add<MapScreen>(&LookAtScreen);
    ContentCheck::Add<Sprite>(&LookAtFigure);
    ContentCheck::Add<UIGrid>(&LookAtGrid);
    ContentCheck::Add<UiMenuController>([](const UiMenuController& menu, const Complain& complain) {
        HasAll<MenuPanel::Type>(menu, "menuPanels", ".type", "None", complain);
    });
}
