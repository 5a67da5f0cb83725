// What would silently not work in layouts and scenes: buttons that nobody can press, tales without an end.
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
    return ClassTable::Show(behaviour, member).value_or("");
}

/// One member of all records in a list: their types, their names.
std::vector<std::string> Each(const Behaviour& behaviour, const std::string& list, const std::string& member) {
    std::vector<std::string> said(static_cast<std::size_t>(std::atoi(Said(behaviour, list + ".size").c_str())));
    for (std::size_t i = 0; i < said.size(); ++i) said[i] = Said(behaviour, list + "." + std::to_string(i) + member);
    return said;
}

/// Every name of the enumeration has its record in the list.
template <class T>
void HasAll(const Behaviour& behaviour, const std::string& list, const std::string& member, const std::string& but,
            const Complain& complain) {
    const std::vector<std::string> said = Each(behaviour, list, member);
    for (const EnumType::Name& one : static_cast<const EnumType&>(TypeOf<T>()).names)
        if (one.name != but && !std::ranges::count(said, one.name))
            complain("none of the {} is for {}", list, one.name);
}

/// Members that a layout may leave out, or that their class finds itself. So may those whose name begins with "_".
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

/// Whoever asks for a part of his layout finds one.
void LookForNone(const std::vector<Member>& members, const void* whole, const Complain& complain) {
    for (const Member& member : members) {
        if (member.fixed || member.name.starts_with('_') || MAY_BE_NONE.contains(member.name)) continue;
        const Type& type = member.type();
        const void* value = member.In(whole);
        if (type.form == Type::Form::Reference && !static_cast<const ReferenceType&>(type).Get(value))
            complain("it lacks its {}; if it may, add that to MAY_BE_NONE in tools/check/LayoutCheck.cpp", member.name);
        if (type.form != Type::Form::List) continue;
        const auto& list = static_cast<const ListType&>(type);
        if (const auto* item = dynamic_cast<const RecordType*>(&list.item()))
            list.Each(value, [&](void* one) { LookForNone(item->members, one, complain); });
    }
}

/// Whatever wants to be touched needs a shape, and what looks like a button gives way. The root of a layout may get
/// both where it is used.
void LookAtButton(const Behaviour& button, const Complain& complain) {
    const Object& object = *button.object;
    const bool isSink = dynamic_cast<const UIButtonSink*>(&button);
    if (!object.Parent() || !button.Table() || !(isSink || button.Table()->Has("OnClick"))) return;
    if (!object.Get<Collider>()) complain("nobody can touch it without a BoxCollider");
    const auto isFace = [](const Object* part) {
        const auto* sprite = part->Get<UISprite>();
        return sprite && (sprite->spriteName.starts_with("button_") || sprite->spriteName.starts_with("btn_"));
    };
    if (!object.Get<UIButtonSink>() && std::ranges::any_of(object.Children(), isFace))
        complain("it does not give way like other buttons without a UIButtonSink");
}

/// The upgrades show whom they are for.
void LookAtUpgradesView(const AutoTintCharacters& view, const Complain& complain) {
    const auto data = GameData::Load();
    for (const UnitCollection& page : data ? data->collection.units : std::vector<UnitCollection>())
        if (!page.hidden && !std::ranges::count(view.tintCharacterInfos, page.classType, &TintCharacterInfo::classType))
            complain("the view of the upgrades does not show the {}", ToText(page.classType));
}
/// A page leads to another one, and in the end to none.
void LookAtPage(const ComicPanel& page, const Complain& complain) {
    const std::string id = Said(page, "id");
    if (!page.object->Parent()) return;
    const auto pages = page.object->Parent()->AllBelow<ComicPanel>(Inactive::Include);
    const auto pageOf = [&](const std::string& name) -> const ComicPanel* {
        const auto found = std::ranges::find_if(pages, [&](const auto* one) { return Said(*one, "id") == name; });
        return found == pages.end() ? nullptr : *found;
    };
    if (std::atoi(Said(page, "elements.size").c_str()) != std::ssize(page.object->Children()))
        complain.At(id, "each picture of \"{}\" is an Element of it, and nothing else", id);
    std::set<std::string> read = {id};
    for (std::string next = Said(page, "nextPage"); !next.empty();) {
        const ComicPanel* other = pageOf(next);
        if (!other) return complain.At(next, "there is no page \"{}\"", next);
        if (!read.insert(next).second) return complain.At(next, "the tale never ends: \"{}\" comes again", next);
        next = Said(*other, "nextPage");
    }
}

void LookAtGrid(const UIGrid& grid, const Complain& complain) {
    if (Said(grid, "maxPerLine") != "1" && Said(grid, "cellWidth") == "0")
        complain("all lie on one spot: its cellWidth");
}

/// Whoever forgets a material waits for a screen that stays empty.
void LookAtMaterials(const TextureResourceManager& manager, const Complain& complain) {
    for (const TextureInfo& info : TextureResourceManager::CurrentTextureInfos())
        for (const char* ending : {"", "_HD"}) {
            const std::string path = info.texturePath + ending, name = path.substr(path.rfind('/') + 1);
            if (!Resources::File(path + ".png").empty() &&
                !Helper::FirstWith(manager.Materials(), &UIMaterial::name, name))
                complain("there is no material \"{}\"", name);
        }
}

void LookAtAnimations(const UiAnimateController& controller, const Complain& complain) {
    const auto* sprite = controller.object->Get<UISprite>();
    if (!sprite) return complain("there is no UISprite beside it");
    const std::shared_ptr<UIAtlas> atlas = sprite->OwnOrPanelsAtlas();
    for (UiSpriteAnim anim : controller.Anims()) {
        anim.Prepare();
        if (anim.frames.empty() || anim.fps <= 0) complain("\"{}\" lacks frames or fps", anim.name);
        for (const std::string& frame : anim.frames)
            if (atlas && !atlas->Has(frame)) complain.At(anim.name, "{} has no picture \"{}\"", atlas->Name(), frame);
        for (const auto& [frame, sound] : anim.playSoundOnFrames)
            if (!Sound::IsKnown(sound)) complain.At(sound, "there is no sound \"{}\"", sound);
    }
}

void LookAtMain(const MainController& main, const Complain& complain) {
    for (const std::string& manager : Each(main, "managers", ""))
        if (!ClassTable::Named(manager)) complain.At(manager, "there is no class \"{}\"", manager);
    HasAll<StatusAilment>(main, "ailmentDetails", ".ailmentType", "Normal", complain);
}

/// A screen over the map has an atlas of its own; parts of layouts are drawn with that of whoever uses them.
void LookAtScreen(const MapScreen& screen, const Complain& complain) {
    if (screen.object->Parent()) return;  // in a scene, which has atlases, too
    for (const UISprite* sprite : screen.object->AllBelow<UISprite>(Inactive::Include))
        if (!sprite->spriteName.empty() && !sprite->OwnOrPanelsAtlas())
            return complain("nobody sees \"{}\": its UIPanel has no atlas", sprite->spriteName);
}

/// Figures have a scale of their own, beside that of their object. At 0 one waits until somebody unfolds it.
void LookAtFigure(const Sprite& figure, const Complain& complain) {
    const vec3 scale = glm::abs(figure.Scale());
    const float smaller = std::min(scale.x, scale.y);
    if (smaller > 0 && smaller < SMALLEST_TYPE) complain("nobody can see it: at scale 96 96 96 it has its own size");
}

/// In layouts the scale of a label is the size of its type.
void LookAtType(const UILabel& label, const Complain& complain) {
    if (label.object->Parent() && !label.text.empty() && complain.File().starts_with("Interface/") &&
        label.object->LocalScale().y < SMALLEST_TYPE)
        complain("nobody can read it: the scale of a label is the size of its type");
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
