#include "check/GameCheck.h"

#include <algorithm>
#include <cctype>
#include <iterator>
#include <optional>
#include <set>

#include "battlefield/GameController.h"
#include "check/StageCheck.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/LocalizedUILabel.h"
#include "core/UiAtlasManager.h"
#include "enemies/ActiveSkill_SpecialAttack.h"
#include "enemies/PassiveSkill_Retreat.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Resources.h"
#include "engine/data/XmlFile.h"
#include "engine/draw/Animator.h"
#include "engine/interface/UIAtlas.h"
#include "engine/interface/UILabel.h"
#include "engine/sound/Sound.h"
#include "records/AnimEventData.h"
#include "records/GameData.h"
#include "records/SceneDataHandler.h"
#include "records/UnitData.h"
#include "records/XmlManager.h"
#include "spells/BaseSpellBook.h"
#include "spells/LevelUpListener.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/ZemStaff.h"

using ContentCheck::Complain;

namespace {
// ---- texts

/// Members that players read, and where only some of that name are read.
bool IsShown(std::string_view member, std::string_view parent) {
    static const std::set<std::string_view> SHOWN = {"description",
                                                     "content",
                                                     "title",
                                                     "tip",
                                                     "nameForDisplay",
                                                     "sceneNameForDisplay",
                                                     "achievementDisplayName",
                                                     "achievementDescription",
                                                     "spellName",
                                                     "spellDescription"};
    return SHOWN.contains(member) || parent == "gameOverTips" ||
           (member == "name" && (parent.ends_with("Collection") || parent == "UpgradeData"));
}

/// Members that say of which level a record speaks.
bool NamesLevel(std::string_view member) {
    static const std::set<std::string_view> NAMES = {"unlockByLevel", "targetLevel", "unlockAtLevel", "unlockLevelFrom",
                                                     "unlockedBy"};
    return NAMES.contains(member);
}

class Words {
public:
    Words() {
        for (const LocalizedRow& row : LocalizationManager::LoadRows(LocalizationManager::Language::Japanese))
            if (!row.jap.empty()) japanese.insert(Text::Lower(Text::Trim(row.eng)));
        for (const char* folder : {"Sounds", "Music"})
            for (const std::string& file : Resources::Below(folder))
                sounds.push_back(file.substr(file.rfind('/') + 1, file.rfind('.') - file.rfind('/') - 1));
        std::ranges::sort(sounds);
        if (const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData"))
            for (const SceneData& level : story->sceneDatas) levels.push_back(level.name);
    }
    bool Knows(std::string_view text) const {
        const bool hasLetters = std::ranges::any_of(text, [](unsigned char c) { return std::isalpha(c); });
        return !hasLetters || japanese.contains(Text::Lower(Text::Trim(text)));
    }

    /// Finds texts without a translation, and names of sounds and levels that do not exist, wherever they stand.
    void LookThrough(const XmlFile& file, pugi::xml_node element) const {
        const std::string_view name = element.name(), parent = element.parent().name();
        for (pugi::xml_attribute attribute : element.attributes())
            LookAt({file.name, file.LineOf(element, attribute), ""}, attribute.name(), name, attribute.value());
        LookAt({file.name, file.LineOf(element), ""}, name, parent, element.child_value());
        for (pugi::xml_node child : element.children())
            if (child.type() == pugi::node_element) LookThrough(file, child);
    }

private:
    void LookAt(Fault fault, std::string_view member, std::string_view parent, std::string_view text) const {
        if ((text.starts_with("SFX_") || text.starts_with("BGM_")) &&
            !std::ranges::binary_search(sounds, std::string(text))) {
            fault.reason = "no sound " + std::string(text) + Nearest(text, sounds);
            Faults::Report(fault);
        }
        if (NamesLevel(member) && !text.empty() && std::ranges::find(levels, text) == levels.end()) {
            fault.reason = "no level " + std::string(text) + Nearest(text, levels);
            Faults::Report(fault);
        }
        // Some are put together from parts that are translated one by one.
        const bool isTips = member == "tips" && parent == "EnemyCollection";
        const bool isRecord = !fault.file.starts_with("Interface/") && !fault.file.starts_with("Scenes/");
        if (!isTips && (!isRecord || !IsShown(member, parent))) return;
        const char* between = isTips ? "," : parent == "Quest" ? ":" : "\x01";
        if (const std::size_t fact = text.find('{'); fact != text.npos) {
            fault.reason = "nobody knows " + std::string(text.substr(fact, text.find('}', fact) + 1 - fact));
            return Faults::Report(fault);
        }
        for (const std::string& part : Text::Split(text, between))
            if (!Knows(part)) {
                fault.reason =
                    "no Japanese for \"" + std::string(Text::Trim(part)) + "\" in Localization/jap/LocalizedData.json";
                Faults::Report(fault);
            }
    }

    std::set<std::string> japanese;
    std::vector<std::string> sounds, levels;
};

// ---- records

bool Shows(const std::shared_ptr<UIAtlas>& atlas, const std::string& picture) { return atlas && atlas->Has(picture); }

void LookAtCards(const UnitCollection& page, const Complain& complain) {
    const std::string name = ToText(page.classType), picture = Helper::SplitAndStitchString(name, false);
    const auto needs = [&](bool isThere, const std::string& what) {
        if (!isThere) complain(name + " has no " + what, name);
    };
    const auto battle = UIAtlas::Load(UiAtlasManager::Zem_PATH), deck = UIAtlas::Load(UiAtlasManager::UNIT_SELECT_PATH),
               book = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    const std::string card = "unitCard_" + picture, large = "Sprites/UnitCards/card_" + picture + "_",
                      onStage = "Unit Select Collection " + picture;
    needs(Shows(battle, "avatar_" + picture), "portrait: his figure needs a <face>");
    needs(Shows(battle, card), "\"" + card + "\" in art/classes/Battle.svg");
    if (page.hidden) return;
    needs(Shows(book, "ca_" + picture), "\"ca_" + picture + "\" in art/classes/Books.svg");
    needs(Shows(deck, card), "\"" + card + "\" in art/classes/Deck.svg");
    needs(Collection::Named(onStage) != nullptr, "art/clips/" + onStage + ".svg");
    for (const char* level : {"0", "1", "2", "3", "4"})
        needs(Resources::Has(large + level), "art/pictures/" + large + level + ".svg");
}

/// Everybody whom players meet has a page, and everybody with a page has his pictures.
void LookAtBooks(const GameData& data, const Complain& complain) {
    const auto battle = UIAtlas::Load(UiAtlasManager::Zem_PATH),
               book = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    const auto& pages = data.collection.enemies;
    for (const EnumType::Name& one : static_cast<const EnumType&>(TypeOf<EnemyClassType>()).names) {
        const auto classType = static_cast<EnemyClassType>(one.number);
        const auto page = std::ranges::find(pages, classType, &EnemyCollection::classType);
        if (page == pages.end()) {
            complain(std::string(one.name) + " has no page among the enemies", "");
            continue;
        }
        const std::string picture = Helper::SplitAndStitchString(one.name, false);
        const bool isDrawn = Shows(battle, "avatar_" + picture) && Shows(battle, "bt_" + picture) &&
                             (page->hidden || (Shows(book, "ca_" + picture) &&
                                               Resources::Has("Sprites/Collection/Enemy/Enemy_" + picture)));
        if (!isDrawn) complain(std::string(one.name) + " has no portrait: his figure needs a <face>", one.name);
    }
    for (const UnitCollection& page : data.collection.units)
        if (page.classType != PlayerClassType::Summoner) LookAtCards(page, complain);
}

void LookAtUpgrades(const UnitData& data, const Complain& complain) {
    const auto atlas = UIAtlas::Load(UiAtlasManager::UPGRADE_UNIT_PATH);
    for (const UnitData::UpgradeData& sold : data.upgradeDatas) {
        const std::string cost = std::to_string(sold.cost);
        if (sold.cost < 0) complain("\"" + sold.name + "\" costs " + cost + ": buying it would pay", cost);
        if (!atlas) continue;
        if (!atlas->Has(sold.picture) && !(atlas->Has(sold.picture + "_on") && atlas->Has(sold.picture + "_off")))
            complain(
                atlas->Name() + " has no picture \"" + sold.picture + "\"" + Nearest(sold.picture, atlas->Pictures()),
                sold.picture);
        for (const std::string& picture : {"info_" + cost + "star", "number" + cost + "_1", "number" + cost + "_2"})
            if (sold.cost > 0 && !atlas->Has(picture))
                complain(atlas->Name() + " has no picture \"" + picture + "\" for what \"" + sold.name + "\" costs",
                         cost);
    }
}

void LookAtLevels(const SceneDataHandler& list, const Complain& complain) {
    for (const SceneData& level : list.sceneDatas) {
        if (level.isEndless && &level != &list.sceneDatas.back())
            complain("nobody wins \"" + level.name + "\", so nothing would open the levels after it", level.name);
        std::string picture = "tb_" + level.name;
        std::ranges::replace(picture, ' ', '_');
        if (!Resources::Has("Sprites/Collection/Level Selection/" + picture))
            complain("\"" + level.name + "\" has no picture art/pictures/Sprites/Collection/Level Selection/" +
                         picture + ".svg",
                     level.name);
    }
}

// ---- figures

/// None if nobody has drawn it.
const AnimatedSprite* FigureOf(const Object* somebody) {
    const Object* sprite = somebody ? somebody->Child("Sprite") : nullptr;
    const auto* figure = sprite ? sprite->Get<AnimatedSprite>() : nullptr;
    return figure && figure->Collection() ? figure : nullptr;
}

void NeedsClip(const Behaviour& whose, const std::string& clip, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(whose.object);
    if (!figure || clip.empty() || figure->HasClip(clip)) return;
    std::vector<std::string> clips;
    for (const Clip& known : figure->Collection()->Clips()) clips.push_back(known.name);
    complain(figure->CollectionName() + " has no clip \"" + clip + "\"" + Nearest(clip, clips), clip);
}

/// A figure has only the clips that it is said to need.
void LookAtSkills(const ZemStaff& staff, const Complain& complain) {
    const Object* caster = staff.object->Parent();
    const AnimatedSprite* figure = FigureOf(caster);
    if (!figure) return;
    std::vector<UnitSkill> skills = staff.initSkills;
    if (const auto* learner = caster->Get<LevelUpListener>())
        for (const LvlUpSkillsInfo& level : learner->levelUpPathInfos)
            for (const SkillUnlockedInfo& choice : level.skillsInfos)
                std::ranges::copy(choice.skills, std::back_inserter(skills));
    const auto* library = Templates::Load("Skills/SpellBooksLibrary")->Get<SpellBooksLibrary>();
    for (const UnitSkill skill : skills) {
        const BaseSpellBook* book = library->GetSpellBook(skill);
        if (!book)
            complain("no book in Skills/SpellBooksLibrary.xml teaches " + ToText(skill), ToText(skill));
        else if (!book->animationName.empty() && !figure->HasClip(book->animationName))
            complain(ToText(skill) + " needs the clip \"" + book->animationName + "\": is it among the abilities of " +
                         figure->CollectionName() + "?",
                     ToText(skill));
    }
}

void LookAtStrikes(const EnemyController& enemy, const Complain& complain) {
    for (const AnimFramePreset& strike : enemy.animFramePresets) NeedsClip(enemy, strike.animName, complain);
    const bool strikes = FigureOf(enemy.object) && enemy.combatType != CombatType::Trap;
    const std::string name = ToText(enemy.classType), blow = GameController::AudioMaker_Battle(name, false, false);
    for (const std::string& sound : {blow, blow + "_Hit", GameController::AudioMaker_Death(name)})
        if (strikes && !Sound::IsKnown(sound)) complain(name + " has no sound " + sound, name);
}

std::optional<Words> words;  // of the content that is looked at

bool AddAll() {
    ContentCheck::AddRecord<GameData>(&LookAtBooks);
    ContentCheck::AddRecord<UnitData>(&LookAtUpgrades);
    ContentCheck::AddRecord<AnimEventData>(&StageCheck::RunEvents);
    ContentCheck::AddRecord<SceneDataHandler>(&LookAtLevels);
    ContentCheck::AddRecord<SceneInfoHandler>(&StageCheck::Run);
    ContentCheck::Add<ZemStaff>(&LookAtSkills);
    ContentCheck::Add<EnemyController>(&LookAtStrikes);
    ContentCheck::Add<TimedActiveSkill>([](const TimedActiveSkill& skill, const Complain& complain) {
        NeedsClip(skill, skill.skillAnimName, complain);
    });
    ContentCheck::Add<ActiveSkill_SpecialAttack>([](const ActiveSkill_SpecialAttack& skill, const Complain& complain) {
        for (const auto& strike : skill.specialAttacks) NeedsClip(skill, strike.name, complain);
    });
    ContentCheck::Add<PassiveSkill_Retreat>([](const PassiveSkill_Retreat& skill, const Complain& complain) {
        NeedsClip(skill, skill.retreatAnim, complain);
    });
    ContentCheck::Add<LocalizedUILabel>([](const LocalizedUILabel& shown, const Complain& complain) {
        const auto* label = shown.object->Get<UILabel>();
        if (label && !words->Knows(label->text)) complain("no Japanese for \"" + label->text + "\"", label->text);
    });
    return true;
}
}  // namespace

std::vector<Fault> GameCheck() {
    [[maybe_unused]] static const bool isReady = AddAll();
    words.emplace();
    std::vector<Fault> faults = ContentCheck::Run();
    Faults::Gathering gathering;
    for (const std::string& path : Resources::Below("")) {
        if (!path.ends_with(".xml")) continue;
        const XmlFile file(path, Resources::Text(path).value_or(""));
        if (file.Root()) words->LookThrough(file, file.Root());
    }
    faults.insert(faults.end(), gathering.faults.begin(), gathering.faults.end());
    return faults;
}
