// Finds mistakes in the game's records that cause no error message in the game, such as pages without pictures, quests
// that cannot be completed, and duplicates.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>

#include "check/Checks.h"
#include "check/StageCheck.h"
#include "core/Helper.h"
#include "core/UiAtlasManager.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/draw/Collection.h"
#include "engine/interface/UIAtlas.h"
#include "menus/UpgradeFacilityData.h"
#include "persistence/Progress.h"
#include "records/AnimEventData.h"
#include "records/GameData.h"
#include "records/PlayerClassType.h"
#include "records/SceneDataHandler.h"
#include "records/UnitData.h"
#include "records/XmlManager.h"

using Checks::NoneTwice;
using ContentCheck::Complain;

namespace {
bool Shows(const std::shared_ptr<UIAtlas>& atlas, const std::string& picture) { return atlas && atlas->Has(picture); }

std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

/// Data of the levels that the rules for other records need.
struct Known {
    std::set<std::string> endless;              // levels that cannot be won, so no quest may require it
    std::map<std::string, std::string> titles;  // of the levels, by their names
    std::set<PlayerClassType> mayCome;          // units that can be summoned in at least one stage

    Known() {
        const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData");
        for (const SceneData& level : story ? story->sceneDatas : std::vector<SceneData>()) {
            titles[level.name] = level.nameForDisplay;
            if (level.isEndless) endless.insert(level.name);
        }
        for (const std::string& file : Resources::FilesBelow("Levels"))
            if (const std::string path = file.substr(0, file.rfind('.')); !path.ends_with("/SceneData"))
                if (const auto stage = XmlManager::LoadInstanceAsXml<SceneInfoHandler>(path))
                    for (const auto& unit : stage->sceneInfo.allowedUnits) mayCome.insert(unit.classType);
    }
};
std::optional<Known> known;  // data of the content that is being checked

// ---- levels

void LookAtLevels(const SceneDataHandler& list, const Complain& complain) {
    NoneTwice(list.sceneDatas, &SceneData::name, "levels", complain);
    for (const SceneData& level : list.sceneDatas) {
        std::string picture = "tb_" + level.name;
        std::ranges::replace(picture, ' ', '_');
        if (!Resources::Has("Sprites/Collection/Level Selection/" + picture))
            complain.About(level.name, "\"{}\" has no picture art/pictures/Sprites/Collection/Level Selection/{}.svg",
                           level.name, picture);
        if (level.nameForDisplay.empty()) complain.About(level.name, "\"{}\" has no title", level.name);
        if (level.description.empty()) complain.About(level.name, "\"{}\" has no description", level.name);
        if (level.isEndless && &level != &list.sceneDatas.back())
            complain.About(level.name, "nobody wins \"{}\", so nothing would open the levels after it", level.name);
    }
}

// ---- collection pages and cards

void LookAtCards(const UnitCollection& page, const Complain& complain) {
    const std::string name = ToText(page.classType), picture = Helper::SplitAndStitchString(name, false);
    const auto needs = [&](bool isThere, const std::string& what) {
        if (!isThere) complain.About(page.classType, "{} has no {}", name, what);
    };
    const auto battle = UIAtlas::Load(UiAtlasManager::Zem_PATH), deck = UIAtlas::Load(UiAtlasManager::UNIT_SELECT_PATH),
               book = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    const std::string card = "unitCard_" + picture, large = "Sprites/UnitCards/card_" + picture + "_",
                      onStage = "Unit Select Collection " + picture;
    needs(Shows(battle, "avatar_" + picture), "portrait: his figure needs a <face>");
    needs(Shows(battle, card), "\"" + card + "\" in art/classes/Battle.svg");
    if (page.hidden) return;
    needs(!page.description.empty(), "description");
    needs(page.detail && page.detail->mana > 0, "price: set mana in his template");
    needs(Shows(book, "ca_" + picture), "\"ca_" + picture + "\" in art/classes/Books.svg");
    needs(Shows(deck, card), "\"" + card + "\" in art/classes/Deck.svg");
    const auto moves = Collection::LoadByName(onStage);
    needs(moves != nullptr, "art/clips/" + onStage + ".svg");
    for (const char* number : {" 1", " 2"})
        if (const std::string clip = picture + number; moves && !moves->FindClip(clip))
            needs(false, "\"" + clip + "\" in art/clips/" + onStage + ".svg");
    for (const char* level : {"0", "1", "2", "3", "4"})
        needs(Resources::Has(large + level), "art/pictures/" + large + level + ".svg");
}

/// Checks that each enemy has a page in the collection, and that each page has its pictures.
void LookAtEnemies(const std::vector<EnemyCollection>& pages, const Complain& complain) {
    const auto battle = UIAtlas::Load(UiAtlasManager::Zem_PATH),
               book = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    for (const EnumType::Name& one : static_cast<const EnumType&>(TypeOf<EnemyClassType>()).names) {
        const auto classType = static_cast<EnemyClassType>(one.number);
        const auto page = std::ranges::find(pages, classType, &EnemyCollection::classType);
        if (page == pages.end()) {
            complain.About(pages, "{} has no page among the enemies", one.name);
            continue;
        }
        const std::string picture = Helper::SplitAndStitchString(one.name, false);
        const bool isDrawn = Shows(battle, "avatar_" + picture) && Shows(battle, "bt_" + picture) &&
                             (page->hidden || (Shows(book, "ca_" + picture) &&
                                               Resources::Has("Sprites/Collection/Enemy/Enemy_" + picture)));
        if (!page->hidden && page->description.empty())
            complain.About(page->classType, "{} has no description", one.name);
        if (!isDrawn) complain.About(page->classType, "{} has no portrait: his figure needs a <face>", one.name);
    }
}

const UnitCollection* PageOf(const GameData& data, PlayerClassType classType) {
    const auto page = std::ranges::find(data.collection.units, classType, &UnitCollection::classType);
    return page == data.collection.units.end() || page->hidden ? nullptr : &*page;
}

/// Checks that each unit that can be summoned has a card on the board before a battle.
void LookAtTiers(const GameData& data, const Complain& complain) {
    constexpr int MOST_IN_A_ROW = 4;
    std::set<PlayerClassType> all;
    for (const GameData::Tier& tier : data.collection.tiers) {
        if (tier.units.empty() || tier.units.size() > MOST_IN_A_ROW)
            complain.About(tier, "a row of the board has 1 to 4 cards, not {}", tier.units.size());
        for (const PlayerClassType unit : tier.units) {
            if (!all.insert(unit).second) complain.About(tier, "{} is listed twice in the tiers", unit);
            if (!PageOf(data, unit)) complain.About(tier, "{} has no page among the units", unit);
        }
    }
    for (const PlayerClassType unit : known->mayCome) {
        const UnitCollection* page = PageOf(data, unit);
        if (!page)
            complain.About(data.collection.units, "{} can be summoned, but has no page among the units", unit);
        else if (!all.contains(unit))
            complain.About(page->classType, "{} may be called and has no card: he stands in no tier", unit);
    }
}

// ---- quests, recruits and achievements

/// Returns the number of stars in the quest's picture, or 0 if it shows something else.
int StarsShown(Quest::Type type) { return type <= Quest::Type::ThreeStars ? static_cast<int>(type) + 1 : 0; }

void LookAtQuest(const Quest& quest, const Complain& complain) {
    const std::string name = Quoted(quest.id), stars = std::to_string(quest.starsReq);
    const bool isChallenge = quest.levelMode == GameMode::Challenge;
    if (quest.id.empty()) complain.About(quest.id, "a quest has no id");
    if (quest.title.empty()) complain.About(quest.title, "{} has no title", name);
    if (quest.reward <= 0) complain.About(quest.reward, "{} pays {}: set its reward", name, quest.reward);
    if (!quest.unlocked && quest.unlockByLevel.empty())
        complain.About(quest.unlockByLevel, "{} can never be unlocked: it has no unlockByLevel", name);
    if (quest.completed || quest.claimed)
        complain.About(quest, "{} is completed or claimed from the start: only saved games may set that", name);
    if (quest.targetLevel.empty()) complain.About(quest.targetLevel, "{} has no targetLevel", name);
    if (const auto target = known->titles.find(quest.targetLevel);
        target != known->titles.end() && !quest.title.empty() && quest.title.find(target->second) == quest.title.npos)
        complain.About(quest.title, "{} is won on \"{}\", but its title does not name that level", name,
                       quest.targetLevel);
    if (quest.type == Quest::Type::BossFight && !StageCheck::HasBoss(quest.targetLevel))
        complain.About(quest.targetLevel, "{} has the picture of a boss, but there is no boss on \"{}\"", name,
                       quest.targetLevel);
    for (const std::string* level : {&quest.unlockByLevel, &quest.targetLevel})
        if (known->endless.contains(*level))
            complain.About(*level, "{} waits for ever: nobody wins \"{}\"", name, *level);

    if (quest.starsReq > (isChallenge ? Progress::CHALLENGE_STARS : Progress::STORY_STARS))
        complain.About(quest.starsReq, "{} asks for {} stars, which nobody can win there", name, stars);
    else if (const int shown = StarsShown(quest.type); shown && shown != quest.starsReq)
        complain.About(quest.starsReq, "{} has the picture {}, but its starsReq is {}", name, quest.type, stars);
    if ((quest.type == Quest::Type::ChallengeStar) != isChallenge)
        complain.About(quest.levelMode, "{} has the picture {}, but its levelMode is {}", name, quest.type,
                       quest.levelMode);
}

void LookAtRecruit(const GameData& data, const GameData::UnitRecruit& recruit, const Complain& complain) {
    const std::string name = ToText(recruit.classType), picture = "units_" + Text::Lower(name);
    if (!PageOf(data, recruit.classType)) complain.About(recruit.classType, "{} has no page among the units", name);
    if (!Shows(UIAtlas::Load(UiAtlasManager::TAVERN_PATH), picture))
        complain.About(recruit.classType, "{} has no \"{}\" in art/classes/Tavern.svg", name, picture);
    if (recruit.price < 0) complain.About(recruit.price, "{} costs {}", name, recruit.price);
    const Color& ink = recruit.textColorTint;
    if (ink.a <= 0 || std::max({ink.r, ink.g, ink.b, ink.a}) > 1)
        complain.About(
            recruit.textColorTint,
            "his name cannot be read with this textColorTint: each part is from 0 to 1, the last one above 0");
    if (!recruit.unlocked && recruit.unlockedBy.empty())
        complain.About(recruit.unlockedBy, "{} never comes to the tavern: he has no unlockedBy", name);
    if (known->endless.contains(recruit.unlockedBy))
        complain.About(recruit.unlockedBy, "{} waits for ever: nobody wins \"{}\"", name, recruit.unlockedBy);
    if (!known->mayCome.contains(recruit.classType))
        complain.About(recruit.classType, "{} can be hired, and no stage has him as an AllowedUnit", name);
}

/// Checks that a condition's number is valid. Where it stands for a name, the names are numbered from 0.
void LookAtCondition(const GameData::Achievement::Condition& condition, const Complain& complain) {
    using enum GameData::Achievement::Condition::Type;
    const int levels = static_cast<int>(known->titles.size() - known->endless.size());
    const struct {
        GameData::Achievement::Condition::Type type;
        int least, most;
    } ranges[] = {{Star_Total, 1, levels * Progress::STARS_PER_LEVEL},
                  {Star_Scores, 1, Progress::STORY_STARS},
                  {Mode, 0, SceneInfoData::ModeCount - 1},
                  {Diff, 0, SceneInfoData::DifficultyCount - 1},
                  {Unit_Category, 0, static_cast<int>(UnitCategory::Stealth)},
                  {Only_Category, 0, static_cast<int>(UnitCategory::Stealth)}};
    for (const auto& [type, least, most] : ranges)
        if (condition.type == type && (condition.valueInt < least || condition.valueInt > most))
            complain.About(condition, "{} needs a valueInt from {} to {}, not {}", type, least, most,
                           condition.valueInt);
    if (condition.type == Level && !known->titles.contains(condition.valueStr))
        complain.About(condition, "the valueStr names a level \"{}\", which does not exist", condition.valueStr);
}

void LookAtAchievement(const AchievementModel& model, const Complain& complain) {
    const std::string name = Quoted(model.achievementName);
    if (model.achievementDisplayName.empty())
        complain.About(model.achievementDisplayName, "{} has no achievementDisplayName", name);
    if (model.achievementDescription.empty())
        complain.About(model.achievementDescription, "{} has no description", name);
    if (model.achievementGoalCount <= 0)
        complain.About(model.achievementGoalCount, "{} is achieved from the start: it has no achievementGoalCount",
                       name);
}

void LookAtSettings(const GameData::GameSettings& settings, const Complain& complain) {
    if (settings.useLevelUnlock && settings.unlockLevelFrom.empty())
        complain.About(settings.unlockLevelFrom, "no level is unlocked in a new game: there is no unlockLevelFrom");
    const auto isStep = [&](const GameData::TriggerBasedTut& lesson, bool isKnown, const std::string& level) {
        if (!isKnown) complain.About(lesson.type, "the tutorials have no step \"{}\"", lesson.type);
        if (!StageCheck::Fires(level, lesson.trigger))
            complain.About(lesson.trigger, "the trigger \"{}\" never fires in {}", lesson.trigger, level);
    };
    for (const auto& lesson : settings.triggerTuts0)
        isStep(lesson, FromText<Tut0Type>(lesson.type).has_value(), "Level 0");
    for (const auto& lesson : settings.triggerTuts1)
        isStep(lesson, FromText<Tut1Type>(lesson.type).has_value(), "Level 1");
    for (const Tutorial& lesson : settings.onceTutorials) StageCheck::ShowsSomething(lesson, complain);
}

void LookAtData(const GameData& data, const Complain& complain) {
    NoneTwice(data.collection.units, &UnitCollection::classType, "pages", complain);
    NoneTwice(data.collection.enemies, &EnemyCollection::classType, "pages", complain);
    NoneTwice(data.quests, &Quest::id, "quests", complain);
    NoneTwice(data.unitRecruits, &GameData::UnitRecruit::classType, "recruits", complain);
    for (const UnitCollection& page : data.collection.units)
        if (page.classType != PlayerClassType::Summoner) LookAtCards(page, complain);
    LookAtEnemies(data.collection.enemies, complain);
    LookAtTiers(data, complain);
    for (const Quest& quest : data.quests) LookAtQuest(quest, complain);
    const auto nameOf = [](const GameData::Achievement& it) -> const std::string& { return it.model.achievementName; };
    NoneTwice(data.achievements, nameOf, "achievements", complain);
    for (const GameData::Achievement& achievement : data.achievements) {
        LookAtAchievement(achievement.model, complain);
        for (const auto& condition : achievement.conditions) LookAtCondition(condition, complain);
        if (achievement.model.type == AchievementType::One_time && achievement.conditions.empty())
            complain.About(achievement, "\"{}\" has no conditions", achievement.model.achievementName);
    }
    NoneTwice(data.collection.tips, &GameData::Tip::content, "tips", complain);
    for (const GameData::Tip& tip : data.collection.tips) {
        if (!tip.allowAll && tip.allowedLevels.empty())
            complain.About(tip, "this tip is never shown: it has neither allowAll nor allowedLevels");
        if (tip.content.empty()) complain.About(tip, "a tip has no content");
    }
    int paid = 0, asked = 0;
    for (const Quest& quest : data.quests) paid += quest.reward;
    for (const GameData::UnitRecruit& recruit : data.unitRecruits) {
        LookAtRecruit(data, recruit, complain);
        asked += recruit.price;
        if (recruit.price > 0 && asked > paid)
            complain.About(recruit.price,
                           "players can never hire all recruits up to {}: all quests together pay only {} coins",
                           recruit.classType, paid);
    }
    if (data.gameSettings) LookAtSettings(*data.gameSettings, complain);
}

// ---- upgrades

void LookAtChange(const LevelUp::UpgradeSetting& change, const Complain& complain) {
    using Way = LevelUp::UpgradeSetting::ValueType;
    const std::string type = ToText(change.type);
    if (change.valueType == Way::None && change.value != 0)
        complain.About(change, "{} does not change: the upgrade has no valueType", type);
    constexpr float MOST_TIMES = 10;
    if (change.valueType == Way::Multi && (change.value <= 0 || change.value > MOST_TIMES) && change.values.empty())
        complain.About(change, "{} cannot be multiplied by {}", type, ToText(change.value));
    if (change.valueType == Way::Add && change.value == 0 && change.values.empty())
        complain.About(change, "{} does not change: the upgrade adds 0", type);
    using enum UpgradeType;
    constexpr UpgradeType SHARES[] = {Defense,  RangedDefense, MagicDefense,      EvadeRate,  EvadeRateRanged,
                                      Accuracy, CriticalRate,  AilmentResistance, HealthRegen};
    if (change.valueType != Way::Multi && std::abs(change.value) > 1 && std::ranges::count(SHARES, change.type))
        complain.About(change, "{} is a share: write 0.05 for 5 percent", type);
    if (change.valueType == Way::Replace && !std::ranges::is_sorted(change.values))
        complain.About(change.values, "{} is not a range: the smaller number comes first", ToText(change.values));
}

void LookAtUpgrades(const UnitData& data, const Complain& complain) {
    NoneTwice(data.upgradeDatas, &UnitData::UpgradeData::item, "upgrades", complain);
    for (const EnumType::Name& item : static_cast<const EnumType&>(TypeOf<UpgradeItem>()).names)
        if (!std::ranges::count(data.upgradeDatas, static_cast<UpgradeItem>(item.number), &UnitData::UpgradeData::item))
            complain.About(data.upgradeDatas, "there is no upgrade for \"{}\"", item.name);
    const auto atlas = UIAtlas::Load(UiAtlasManager::UPGRADE_UNIT_PATH);
    std::set<std::pair<UnitCategoryUpgrade, UpgradeType>> changed;
    for (const UnitData::UpgradeData& sold : data.upgradeDatas) {
        const std::string name = Quoted(sold.name), cost = std::to_string(sold.cost);
        if (sold.name.empty()) complain.About(sold.name, "{} has no name", sold.item);
        if (sold.description.empty()) complain.About(sold.description, "{} has no description", sold.item);
        if (sold.cost <= 0) complain.About(sold.cost, "{} costs {} stars", name, cost);
        if (const auto line = UpgradeFacilityData{sold.item}.Line(); line != sold.category)
            complain.About(sold.category, "{} belongs to the category {}", sold.item, line);
        const bool isSkill = sold.category > UnitCategoryUpgrade::STEALTH;
        if (sold.upgrades.empty() && !isSkill) complain.About(sold, "{} changes nothing: it has no upgrades", name);
        for (const LevelUp::UpgradeSetting& change : sold.upgrades) {
            LookAtChange(change, complain);
            if (!changed.emplace(sold.category, change.type).second)
                complain.About(change.type, "two upgrades of {} change {}, but only one of them would count",
                               sold.category, change.type);
        }
        if (!atlas) continue;
        if (isSkill ? !atlas->Has(sold.picture)
                    : !(atlas->Has(sold.picture + "_on") && atlas->Has(sold.picture + "_off")))
            complain.About(sold.picture, "{} has no picture \"{}\"{}", atlas->Name(), sold.picture,
                           SuggestNearest(sold.picture, atlas->SpriteNames()));
        for (const std::string& picture : {"info_" + cost + "star", "number" + cost + "_1", "number" + cost + "_2"})
            if (sold.cost > 0 && !atlas->Has(picture))
                complain.About(sold.cost, "{} has no picture \"{}\" for the price of \"{}\"", atlas->Name(), picture,
                               sold.name);
    }
}

void LookAtStage(const SceneInfoHandler& stage, const Complain& complain) {
    const std::string& level = stage.sceneInfo.sceneName;
    if (known->titles.contains(level) && stage.sceneInfo.isEndless() != known->endless.contains(level))
        complain("\"{}\" is endless only in its stage or only in the list of levels: both must say the same", level);
    StageCheck::Run(stage, complain);
    NoneTwice(stage.sceneInfo.allowedUnits, &SceneInfoData::AllowedUnit::classType, "allowed units", complain);
}

// ---- numbers in any file

void LookAtRange(const ValueRange& range, const Complain& complain) {
    if (range.min > range.max) complain.About(range, "from {} to {} is no range", range.min, range.max);
}

void LookAtStats(const CharacterDetail& stats, const Complain& complain) {
    for (const float* share :
         {&stats.accuracy, &stats.evadeRate, &stats.evadeRate_range, &stats.defense, &stats.rangeDefense,
          &stats.magDefense, &stats.criticalRate, &stats.ailmentResistance, &stats.healthRegenPercentage})
        if (std::abs(*share) > 1) complain.About(*share, "{} is not a share: write 0.05 for 5 percent", *share);
}
}  // namespace

void Checks::ReadData() {
    known.emplace();
    StageCheck::BeginAnew();
}

void Checks::AddData() {
    ContentCheck::AddRecord<GameData>(&LookAtData);
    ContentCheck::AddRecord<UnitData>(&LookAtUpgrades);
    ContentCheck::AddRecord<AnimEventData>(&StageCheck::RunEvents);
    ContentCheck::AddRecord<SceneDataHandler>(&LookAtLevels);
    ContentCheck::AddRecord<SceneInfoHandler>(&LookAtStage);
    ContentCheck::AddValue<ValueRange>(&LookAtRange);
    ContentCheck::AddValue<CharacterDetail>(&LookAtStats);
    ContentCheck::AddValue<LevelUp::UpgradeSetting>(&LookAtChange);
}
