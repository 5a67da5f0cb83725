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

using ContentCheck::FaultReporter;

namespace {
/// Sprites and labels with a smaller scale cannot be recognised. A sprite has its original size at 96. The scale of a
/// label is its font size.
constexpr float MIN_VISIBLE_SCALE = 6;

/// Returns a member as text, or "" if there is no such member. `member` may be a path, such as "elements.size".
std::string MemberText(const Behaviour& behaviour, const std::string& member) {
    return ClassTable::MemberAsText(behaviour, member).value_or("");
}

/// Returns the value of one member for each record in a list. `member` begins with a dot, such as ".type". If `member`
/// is empty, returns the items of the list themselves.
std::vector<std::string> ValuesInList(const Behaviour& behaviour, const std::string& list, const std::string& member) {
    const int itemCount = std::atoi(MemberText(behaviour, list + ".size").c_str());
    std::vector<std::string> values(static_cast<std::size_t>(itemCount));
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = MemberText(behaviour, list + "." + std::to_string(i) + member);
    return values;
}

/// Checks that a list has a record for each value of an enumeration, except for the value `exceptName`. `member` is the
/// member of the records that contains the value, with a dot before its name.
template <class Enum>
void CheckListCoversEnum(const Behaviour& behaviour, const std::string& list, const std::string& member,
                         const std::string& exceptName, const FaultReporter& complain) {
    const std::vector<std::string> listedNames = ValuesInList(behaviour, list, member);
    for (const EnumType::Name& enumerator : static_cast<const EnumType&>(TypeOf<Enum>()).names)
        if (enumerator.name != exceptName && !std::ranges::count(listedNames, enumerator.name))
            complain("the {} have no entry for {}", list, enumerator.name);
}

/// Members that a layout may leave empty, or that their class sets itself. Members whose names begin with "_" may be
/// empty, too.
const std::set<std::string_view> OPTIONAL_REFERENCES = {"activeCard",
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

/// Reports references that are not set, for example to a button or a label. `record` points to the behaviour that has
/// these members, or to an item of one of its lists.
void CheckReferencesAreSet(const std::vector<Member>& members, const void* record, const FaultReporter& complain) {
    for (const Member& member : members) {
        if (member.staticAddress || member.name.starts_with('_') || OPTIONAL_REFERENCES.contains(member.name)) continue;
        const Type& type = member.type();
        const void* value = member.AddressIn(record);
        const bool isNullReference =
            type.form == Type::Form::Reference && !static_cast<const ReferenceType&>(type).Get(value);
        if (isNullReference)
            complain(
                "it lacks its {}; if that is optional, add it to OPTIONAL_REFERENCES in tools/check/LayoutCheck.cpp",
                member.name);

        if (type.form != Type::Form::List) continue;
        const auto& list = static_cast<const ListType&>(type);
        if (const auto* itemType = dynamic_cast<const RecordType*>(&list.itemType()))
            list.Each(value, [&](void* item) { CheckReferencesAreSet(itemType->members, item, complain); });
    }
}

/// If the behaviour belongs to a button, checks that the button has a collider and moves when it is pressed. Skips the
/// root of a layout, which may get both where the layout is used.
void CheckButton(const Behaviour& behaviour, const FaultReporter& complain) {
    const Object& object = *behaviour.object;
    const bool isSink = dynamic_cast<const UIButtonSink*>(&behaviour);
    const bool isOnButton = behaviour.Table() && (isSink || behaviour.Table()->HasOperation("OnClick"));
    if (!object.Parent() || !isOnButton) return;

    if (!object.Get<Collider>()) complain("nobody can touch it without a BoxCollider");
    const auto isButtonPicture = [](const Object* part) {
        const auto* sprite = part->Get<UISprite>();
        return sprite && (sprite->spriteName.starts_with("button_") || sprite->spriteName.starts_with("btn_"));
    };
    if (!object.Get<UIButtonSink>() && std::ranges::any_of(object.Children(), isButtonPicture))
        complain("the button does not move when it is pressed: its object needs a UIButtonSink");
}

/// Checks that the view of the upgrades shows every unit that has a page in the book of units.
void CheckUpgradesView(const AutoTintCharacters& view, const FaultReporter& complain) {
    const auto data = GameData::Load();
    for (const UnitCollection& page : data ? data->collection.units : std::vector<UnitCollection>())
        if (!page.hidden && !std::ranges::count(view.tintCharacterInfos, page.classType, &TintCharacterInfo::classType))
            complain("the view of the upgrades does not show the {}: add an entry to tintCharacterInfos",
                     ToText(page.classType));
}

/// Checks that a comic page has one Element for each picture, that the pages after it exist, and that the comic ends.
void CheckComicPage(const ComicPanel& page, const FaultReporter& complain) {
    const std::string id = MemberText(page, "id");
    if (!page.object->Parent()) return;

    const auto pages = page.object->Parent()->AllBelow<ComicPanel>(Inactive::Include);
    const auto findPage = [&](const std::string& wantedId) -> const ComicPanel* {
        const auto found = std::ranges::find_if(
            pages, [&](const auto* candidate) { return MemberText(*candidate, "id") == wantedId; });
        return found == pages.end() ? nullptr : *found;
    };
    const int elementCount = std::atoi(MemberText(page, "elements.size").c_str());
    if (elementCount != std::ssize(page.object->Children()))
        complain.At(id, "the page \"{}\" needs one Element for each of its pictures, and no others", id);

    std::set<std::string> visitedIds = {id};
    for (std::string nextId = MemberText(page, "nextPage"); !nextId.empty();) {
        const ComicPanel* nextPage = findPage(nextId);
        if (!nextPage) return complain.At(nextId, "there is no page \"{}\"", nextId);
        if (!visitedIds.insert(nextId).second)
            return complain.At(nextId, "the comic never ends: the page \"{}\" comes again", nextId);
        nextId = MemberText(*nextPage, "nextPage");
    }
}

void CheckGrid(const UIGrid& grid, const FaultReporter& complain) {
    const bool hasOneCellPerLine = MemberText(grid, "maxPerLine") == "1";  // usually a column, which needs no width
    if (!hasOneCellPerLine && MemberText(grid, "cellWidth") == "0")
        complain("the cells of each row are in the same place: set the cellWidth of the grid");
}

/// Checks that each texture has a material. Screens whose texture has none would stay empty.
void CheckMaterials(const TextureResourceManager& manager, const FaultReporter& complain) {
    for (const TextureInfo& info : TextureResourceManager::CurrentTextureInfos())
        for (const char* suffix : {"", "_HD"}) {
            const std::string path = info.texturePath + suffix, name = path.substr(path.rfind('/') + 1);
            if (!Resources::PathOf(path + ".png").empty() &&
                !Helper::FindByMember(manager.Materials(), &UIMaterial::name, name))
                complain("the texture \"{}\" has no material: add a UIMaterial with this name", name);
        }
}

void CheckAnimations(const UiAnimateController& controller, const FaultReporter& complain) {
    const auto* sprite = controller.object->Get<UISprite>();
    if (!sprite) return complain("its object has no UISprite");
    const std::shared_ptr<UIAtlas> atlas = sprite->OwnOrPanelsAtlas();
    for (UiSpriteAnim anim : controller.Anims()) {  // a copy, which `Prepare` may change
        anim.Prepare();
        if (anim.frames.empty() || anim.fps <= 0)
            complain("the animation \"{}\" needs frames, and fps above 0", anim.name);
        for (const std::string& frame : anim.frames)
            if (atlas && !atlas->Has(frame)) complain.At(anim.name, "{} has no picture \"{}\"", atlas->Name(), frame);
        for (const auto& [frame, sound] : anim.playSoundOnFrames)
            if (!Sound::HasCue(sound)) complain.At(sound, "there is no sound \"{}\"", sound);
    }
}

/// Checks that all manager classes exist, and that each ailment (a harmful state, such as Poison) has its details.
void CheckMainController(const MainController& main, const FaultReporter& complain) {
    for (const std::string& manager : ValuesInList(main, "managers", ""))
        if (!ClassTable::Named(manager)) complain.At(manager, "there is no class \"{}\"", manager);
    CheckListCoversEnum<StatusAilment>(main, "ailmentDetails", ".ailmentType", "Normal", complain);
}

/// Checks that a screen over the map has an atlas for its pictures.
void CheckMapScreen(const MapScreen& screen, const FaultReporter& complain) {
    if (screen.object->Parent()) return;  // part of a scene, which provides the atlases
    for (const UISprite* sprite : screen.object->AllBelow<UISprite>(Inactive::Include))
        if (!sprite->spriteName.empty() && !sprite->OwnOrPanelsAtlas())
            return complain("\"{}\" is invisible: its UIPanel has no atlas", sprite->spriteName);
}

/// Checks the scale of a sprite, which is separate from its object's scale. 0 is allowed, because some sprites are
/// hidden until the game enlarges them.
void CheckSpriteScale(const Sprite& sprite, const FaultReporter& complain) {
    const vec3 scale = glm::abs(sprite.Scale());
    const float smallerSide = std::min(scale.x, scale.y);
    if (smallerSide > 0 && smallerSide < MIN_VISIBLE_SCALE)
        complain("the sprite is too small to be seen: a scale of 96 96 96 shows its picture in the original size");
}

/// Checks that a label is large enough to read.
void CheckFontSize(const UILabel& label, const FaultReporter& complain) {
    if (label.object->Parent() && !label.text.empty() && complain.File().starts_with("Interface/") &&
        label.object->LocalScale().y < MIN_VISIBLE_SCALE)
        complain("the label is too small to read: its scale is the font size");
}
}  // namespace

void Checks::AddLayoutChecks() {
    ContentCheck::Add<Behaviour>([](const Behaviour& behaviour, const FaultReporter& complain) {
        const bool isLayout = complain.File().starts_with("Interface/") || complain.File().starts_with("Scenes/");
        if (isLayout && behaviour.Table()) CheckReferencesAreSet(behaviour.Table()->members, &behaviour, complain);
    });
    ContentCheck::Add<Behaviour>(&CheckButton);
    ContentCheck::Add<AutoTintCharacters>(&CheckUpgradesView);
    ContentCheck::Add<ComicPanel>(&CheckComicPage);
    ContentCheck::Add<TextureResourceManager>(&CheckMaterials);
    ContentCheck::Add<UiAnimateController>(&CheckAnimations);
    ContentCheck::Add<MainController>(&CheckMainController);
    ContentCheck::Add<UILabel>(&CheckFontSize);
    ContentCheck::Add<MapScreen>(&CheckMapScreen);
    ContentCheck::Add<Sprite>(&CheckSpriteScale);
    ContentCheck::Add<UIGrid>(&CheckGrid);
    ContentCheck::Add<UiMenuController>([](const UiMenuController& menu, const FaultReporter& complain) {
        // The enumeration has no value "None", so every type needs a panel.
        CheckListCoversEnum<MenuPanel::Type>(menu, "menuPanels", ".type", "None", complain);
    });
}
