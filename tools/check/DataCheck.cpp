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

using Checks::ReportDuplicates;
using ContentCheck::FaultReporter;

namespace {
// An atlas that could not be loaded counts like a missing sprite. Callers can therefore pass on
// the result of UIAtlas::Load untested, and each sprite they need from it is reported.
bool AtlasHas(const std::shared_ptr<UIAtlas>& atlas, const std::string& spriteName) {
    return atlas && atlas->Has(spriteName);
}

std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

/// What several checks must know about the levels.
struct LevelData {
    std::set<std::string> endlessLevels;             // nobody can win them, so no quest may require that
    std::map<std::string, std::string> levelTitles;  // the titles that players see, by the names of the levels
    std::set<PlayerClassType> summonableUnits;       // units that can be summoned in at least one stage

    // Reads the story list first and then the stages. It runs anew for each LoadSharedData, so the
    // checks below can look up names without opening these files again.
    LevelData() {
        const auto story = XmlManager::LoadInstanceAsXml<SceneDataHandler>("Levels/Story/Easy/SceneData");
        // Both branches of the conditional yield one temporary vector, which the loop keeps alive
        // until it ends. If the list cannot be loaded, the loop has no rounds, and titles and
        // endless levels stay empty.
        for (const SceneData& level : story ? story->sceneDatas : std::vector<SceneData>()) {
            levelTitles[level.name] = level.nameForDisplay;
            if (level.isEndless) endlessLevels.insert(level.name);
        }
        // Goes through all files below Levels, not only those of the easy story. The extension is
        // cut off because LoadInstanceAsXml gets paths without one, as in the call above. Files
        // named SceneData are skipped: they hold lists of levels, not a stage.
        for (const std::string& file : Resources::FilesBelow("Levels"))
            if (const std::string path = file.substr(0, file.rfind('.')); !path.ends_with("/SceneData"))
                if (const auto stage = XmlManager::LoadInstanceAsXml<SceneInfoHandler>(path))
                    for (const auto& unit : stage->sceneInfo.allowedUnits) summonableUnits.insert(unit.classType);
    }
};
// Empty until LoadSharedData fills it. The checks use `levelData->` without testing it, so none of
// them may run before that call.
std::optional<LevelData> levelData;  // for the content that is being checked

// ---- levels

void CheckLevelList(const SceneDataHandler& list, const FaultReporter& complain) {
    // Each item is compared only with those before it. Of three levels with the same name, the
    // second and the third are reported, but not the first.
    ReportDuplicates(list.sceneDatas, &SceneData::name, "levels", complain);
    for (const SceneData& level : list.sceneDatas) {
        // The name \"Dark Wood\" leads to the picture tb_Dark_Wood. The path that is looked up has
        // no extension, while the message names the SVG source that has to be drawn.
        std::string picture = "tb_" + level.name;
        std::ranges::replace(picture, ' ', '_');
        if (!Resources::Has("Sprites/Collection/Level Selection/" + picture))
            complain.About(level.name, "\"{}\" has no picture art/pictures/Sprites/Collection/Level Selection/{}.svg",
                           level.name, picture);
        if (level.nameForDisplay.empty()) complain.About(level.name, "\"{}\" has no title", level.name);
        if (level.description.empty()) complain.About(level.name, "\"{}\" has no description", level.name);
        // Compares addresses, not names, to find out whether this is the last element. The loop
        // must therefore go over references: a copy would have an address of its own and would
        // never be equal to it.
        if (level.isEndless && &level != &list.sceneDatas.back())
            complain.About(level.name,
                           "nobody wins \"{}\", so nothing would open the levels after it: make it the last one",
                           level.name);
    }
}

// ---- collection pages and cards

/// Checks that a unit has its description and price, and all pictures for battles, the deck and the collection.
void CheckUnitPage(const UnitCollection& page, const FaultReporter& complain) {
    // `name` is the text for the reports. `pictureName` is the part that the names of sprites,
    // clips and files below have in common.
    const std::string name = ToText(page.classType),
                      pictureName = Helper::SplitAndStitchString(name, /*withSpaces=*/false);
    // The text of `missingPart` continues the sentence \"NAME has no ..\". It may add after a
    // colon what has to be done. All reports are attached to the page's classType.
    const auto require = [&](bool exists, const std::string& missingPart) {
        if (!exists) complain.About(page.classType, "{} has no {}", name, missingPart);
    };
    const auto battleAtlas = UIAtlas::Load(UiAtlasManager::Zem_PATH),
               deckAtlas = UIAtlas::Load(UiAtlasManager::UNIT_SELECT_PATH),
               collectionAtlas = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    const std::string cardSprite = "unitCard_" + pictureName,
                      largeCardPath = "Sprites/UnitCards/card_" + pictureName + "_",
                      clipCollection = "Unit Select Collection " + pictureName;
    require(AtlasHas(battleAtlas, "avatar_" + pictureName), "portrait: his figure needs a <face>");
    require(AtlasHas(battleAtlas, cardSprite), "\"" + cardSprite + "\" in art/classes/Battle.svg");
    // A hidden page needs no more than the portrait and the card in the battle atlas, which are
    // tested above. Requirements that also hold for hidden units must stay before this line.
    if (page.hidden) return;
    require(!page.description.empty(), "description");
    // `detail` may be null, so it is tested before mana is read. A unit without details is
    // reported like one whose mana is 0.
    require(page.detail && page.detail->mana > 0, "price: set mana in his template");
    require(AtlasHas(collectionAtlas, "ca_" + pictureName), "\"ca_" + pictureName + "\" in art/classes/Books.svg");
    require(AtlasHas(deckAtlas, cardSprite), "\"" + cardSprite + "\" in art/classes/Deck.svg");
    // If the whole collection is missing, only that is reported. The loop below tests `clips`
    // first, which avoids reading a null pointer and two more messages with the same cause.
    const auto clips = Collection::LoadByName(clipCollection);
    require(clips != nullptr, "art/clips/" + clipCollection + ".svg");
    // For the picture name Knight, the clips must be called \"Knight 1\" and \"Knight 2\". The
    // space belongs to the suffix.
    for (const char* clipNumber : {" 1", " 2"})
        if (const std::string clip = pictureName + clipNumber; clips && !clips->FindClip(clip))
            require(false, "\"" + clip + "\" in art/clips/" + clipCollection + ".svg");
    // There is one large card for each suffix from 0 to 4, such as card_Knight_0 to card_Knight_4.
    // Each missing one gets its own message.
    for (const char* level : {"0", "1", "2", "3", "4"})
        require(Resources::Has(largeCardPath + level), "art/pictures/" + largeCardPath + level + ".svg");
}

/// Checks that each enemy has a page in the collection, and that each page has a description and its pictures. All
/// these pictures can be made from the <face> of the enemy's figure.
void CheckEnemyPages(const std::vector<EnemyCollection>& pages, const FaultReporter& complain) {
    const auto battleAtlas = UIAtlas::Load(UiAtlasManager::Zem_PATH),
               collectionAtlas = UIAtlas::Load(UiAtlasManager::COLLECTION_UI_PATH);
    // Goes through the names of the enum rather than through the pages, because a page that does
    // not exist could not be found in the list of pages. A value that is added to EnemyClassType
    // is checked without a change here.
    for (const EnumType::Name& enemyClass : static_cast<const EnumType&>(TypeOf<EnemyClassType>()).names) {
        const auto classType = static_cast<EnemyClassType>(enemyClass.number);
        const auto page = std::ranges::find(pages, classType, &EnemyCollection::classType);
        // There is no page to which the report could be attached, so it is attached to the whole
        // list. The rest of the round must be skipped, because `page` is the end iterator and must
        // not be read.
        if (page == pages.end()) {
            complain.About(pages, "{} has no page among the enemies", enemyClass.name);
            continue;
        }
        const std::string pictureName = Helper::SplitAndStitchString(enemyClass.name, /*withSpaces=*/false);
        // The portrait and the \"bt_\" sprite are needed even if the page is hidden. The two
        // pictures for the collection count only for visible pages. All four share one message,
        // since they have the same remedy.
        const bool hasAllPictures = AtlasHas(battleAtlas, "avatar_" + pictureName) &&
                                    AtlasHas(battleAtlas, "bt_" + pictureName) &&
                                    (page->hidden || (AtlasHas(collectionAtlas, "ca_" + pictureName) &&
                                                      Resources::Has("Sprites/Collection/Enemy/Enemy_" + pictureName)));
        if (!page->hidden && page->description.empty())
            complain.About(page->classType, "{} has no description", enemyClass.name);
        if (!hasAllPictures)
            complain.About(page->classType, "{} has no portrait: his figure needs a <face>", enemyClass.name);
    }
}

/// Returns the unit's page in the collection, or null if it has none or the page is hidden.
const UnitCollection* VisiblePageOf(const GameData& data, PlayerClassType classType) {
    // If a class has several pages, the first one decides. The pointer leads into `data`, so it is
    // valid only as long as the list of units is not changed.
    const auto page = std::ranges::find(data.collection.units, classType, &UnitCollection::classType);
    return page == data.collection.units.end() || page->hidden ? nullptr : &*page;
}

/// Checks the tiers: the rows of cards on the screen where the player chooses units before a battle. Each unit that can
/// be summoned needs a card there.
void CheckTiers(const GameData& data, const FaultReporter& complain) {
    constexpr int MAX_CARDS_PER_ROW = 4;
    // Holds the units of all tiers together, not of one row. With the tiers {A, B} and {B, C}, the
    // second B is reported at the second tier.
    std::set<PlayerClassType> unitsWithCard;
    for (const GameData::Tier& tier : data.collection.tiers) {
        if (tier.units.empty() || tier.units.size() > MAX_CARDS_PER_ROW)
            complain.About(tier, "a tier is a row of 1 to 4 cards, not {}", tier.units.size());
        for (const PlayerClassType unit : tier.units) {
            if (!unitsWithCard.insert(unit).second) complain.About(tier, "{} is listed twice in the tiers", unit);
            // A hidden page counts as none, so a unit whose page is hidden must not have a card
            // either.
            if (!VisiblePageOf(data, unit)) complain.About(tier, "{} has no page among the units", unit);
        }
    }
    // Now the opposite direction: from the units that the stages allow to their cards. It needs
    // the complete `unitsWithCard`, so it must follow the loop over the tiers.
    for (const PlayerClassType unit : levelData->summonableUnits) {
        const UnitCollection* page = VisiblePageOf(data, unit);
        // A unit without a visible page gets only this message. Whether it has a card is asked
        // only if there is a page, to which the second report is attached.
        if (!page)
            complain.About(data.collection.units, "{} can be summoned, but has no page among the units", unit);
        else if (!unitsWithCard.contains(unit))
            complain.About(page->classType, "{} may be called and has no card: he stands in no tier, so add him to one",
                           unit);
    }
}

// ---- quests, recruits and achievements

/// Returns the number of stars in the picture of a quest, or 0 if the picture shows something else. The first types are
/// OneStar, TwoStars and ThreeStars.
int StarsInPicture(Quest::Type type) { return type <= Quest::Type::ThreeStars ? static_cast<int>(type) + 1 : 0; }

/// Checks that a quest is complete, that players can fulfil it, and that its picture fits.
void CheckQuest(const Quest& quest, const FaultReporter& complain) {
    const std::string quotedId = Quoted(quest.id), stars = std::to_string(quest.starsReq);
    // The mode decides below how many stars can be asked for and which picture fits.
    const bool isChallenge = quest.levelMode == GameMode::Challenge;
    if (quest.id.empty()) complain.About(quest.id, "a quest has no id");
    if (quest.title.empty()) complain.About(quest.title, "{} has no title", quotedId);
    if (quest.reward <= 0) complain.About(quest.reward, "{} pays {}: set its reward", quotedId, quest.reward);
    // A quest must either be open from the start or name the level that opens it.
    if (!quest.unlocked && quest.unlockByLevel.empty())
        complain.About(quest.unlockByLevel, "{} can never be unlocked: it has no unlockByLevel", quotedId);
    if (quest.completed || quest.claimed)
        complain.About(quest, "{} is completed or claimed from the start: only saved games may set that", quotedId);
    if (quest.targetLevel.empty()) complain.About(quest.targetLevel, "{} has no targetLevel", quotedId);
    // Compares the title that players see, not the internal name of the level. A level that is not
    // in the story list has no title here, so nothing is compared. A level without a title cannot
    // cause a report either, because an empty text is found in every text; CheckLevelList reports
    // that title.
    if (const auto levelTitle = levelData->levelTitles.find(quest.targetLevel);
        levelTitle != levelData->levelTitles.end() && !quest.title.empty() &&
        quest.title.find(levelTitle->second) == quest.title.npos)
        complain.About(quest.title, "{} is won on \"{}\", but its title does not name that level", quotedId,
                       quest.targetLevel);
    if (quest.type == Quest::Type::BossFight && !StageCheck::HasBoss(quest.targetLevel))
        complain.About(quest.targetLevel, "{} has the picture of a boss, but there is no boss on \"{}\"", quotedId,
                       quest.targetLevel);
    // Both levels must be winnable: the first one opens the quest, and the second one fulfils it.
    for (const std::string* level : {&quest.unlockByLevel, &quest.targetLevel})
        if (levelData->endlessLevels.contains(*level))
            complain.About(*level, "{} waits for ever: nobody wins \"{}\"", quotedId, *level);

    // The limit depends on the mode. The picture is compared only if the number of stars is
    // possible at all. For example, TwoStars shows 2 stars, so a starsReq of 3 is reported.
    // Pictures without stars yield 0 and are not compared.
    if (quest.starsReq > (isChallenge ? Progress::CHALLENGE_STARS : Progress::STORY_STARS))
        complain.About(quest.starsReq, "{} asks for {} stars, which nobody can win there", quotedId, stars);
    else if (const int starsInPicture = StarsInPicture(quest.type); starsInPicture && starsInPicture != quest.starsReq)
        complain.About(quest.starsReq, "{} has the picture for the type {}, but its starsReq is {}", quotedId,
                       quest.type, stars);
    // The two sides must agree, so this finds both a challenge picture on a quest of another mode
    // and a challenge quest with another picture.
    if ((quest.type == Quest::Type::ChallengeStar) != isChallenge)
        complain.About(quest.levelMode, "{} has the picture for the type {}, but its levelMode is {}", quotedId,
                       quest.type, quest.levelMode);
}

/// Checks a unit that players can hire in the tavern.
void CheckRecruit(const GameData& data, const GameData::UnitRecruit& recruit, const FaultReporter& complain) {
    // The sprites in the tavern atlas are named in lower case: Knight needs \"units_knight\".
    const std::string name = ToText(recruit.classType), picture = "units_" + Text::Lower(name);
    if (!VisiblePageOf(data, recruit.classType))
        complain.About(recruit.classType, "{} has no page among the units", name);
    if (!AtlasHas(UIAtlas::Load(UiAtlasManager::TAVERN_PATH), picture))
        complain.About(recruit.classType, "{} has no \"{}\" in art/classes/Tavern.svg", name, picture);
    // A price of 0 is allowed and means that the recruit is free.
    if (recruit.price < 0) complain.About(recruit.price, "{} costs {}: set a price of 0 or more", name, recruit.price);
    // The largest of the four parts must not exceed 1. This finds colours that are written with
    // numbers up to 255: for 255, 255, 255, 1 the maximum is 255. An opacity of 0 would make the
    // text invisible.
    const Color& textColor = recruit.textColorTint;
    if (textColor.a <= 0 || std::max({textColor.r, textColor.g, textColor.b, textColor.a}) > 1)
        complain.About(
            recruit.textColorTint,
            "his name cannot be read with this textColorTint: red, green, blue and opacity are from 0 to 1, and the "
            "opacity is above 0");
    if (!recruit.unlocked && recruit.unlockedBy.empty())
        complain.About(recruit.unlockedBy, "{} never comes to the tavern: he has no unlockedBy", name);
    if (levelData->endlessLevels.contains(recruit.unlockedBy))
        complain.About(recruit.unlockedBy, "{} waits for ever: nobody wins \"{}\"", name, recruit.unlockedBy);
    // A recruit is of use only if at least one stage lists him, whatever its mode or difficulty,
    // because summonableUnits is collected from all stages.
    if (!levelData->summonableUnits.contains(recruit.classType))
        complain.About(recruit.classType, "{} can be hired, and no stage has him as an AllowedUnit", name);
}

/// Checks that the number of a condition is in its range, and that a level with the given name exists. Modes,
/// difficulties and categories of units are given by their numbers, which begin with 0.
void CheckAchievementCondition(const GameData::Achievement::Condition& condition, const FaultReporter& complain) {
    using enum GameData::Achievement::Condition::Type;
    // Each endless level is also a key of levelTitles, as both are filled in the same loop, so the
    // difference cannot be negative. With 10 levels, one of them endless, 9 remain, and Star_Total
    // may ask for at most 9 times STARS_PER_LEVEL.
    const int winnableLevels = static_cast<int>(levelData->levelTitles.size() - levelData->endlessLevels.size());
    // Both ends of a range are allowed. Types that are not in this table have no limit for
    // valueInt. The ranges of categories end with Stealth, so a category that is added after it
    // must be entered here as the new maximum.
    const struct {
        GameData::Achievement::Condition::Type type;
        int minValue, maxValue;
    } ranges[] = {{Star_Total, 1, winnableLevels * Progress::STARS_PER_LEVEL},
                  {Star_Scores, 1, Progress::STORY_STARS},
                  {Mode, 0, SceneInfoData::ModeCount - 1},
                  {Diff, 0, SceneInfoData::DifficultyCount - 1},
                  {Unit_Category, 0, static_cast<int>(UnitCategory::Stealth)},
                  {Only_Category, 0, static_cast<int>(UnitCategory::Stealth)}};
    for (const auto& [type, minValue, maxValue] : ranges)
        if (condition.type == type && (condition.valueInt < minValue || condition.valueInt > maxValue))
            complain.About(condition, "{} needs a valueInt from {} to {}, not {}", type, minValue, maxValue,
                           condition.valueInt);
    // The keys of levelTitles are internal names, so valueStr must contain the name of a level and
    // not the title that players see.
    if (condition.type == Level && !levelData->levelTitles.contains(condition.valueStr))
        complain.About(condition, "the valueStr names a level \"{}\", which does not exist", condition.valueStr);
}

// Checks only the texts and the goal of the model. CheckGameData checks the conditions, because
// they belong to the achievement around it.
void CheckAchievement(const AchievementModel& model, const FaultReporter& complain) {
    const std::string name = Quoted(model.achievementName);
    if (model.achievementDisplayName.empty())
        complain.About(model.achievementDisplayName, "{} has no achievementDisplayName", name);
    if (model.achievementDescription.empty())
        complain.About(model.achievementDescription, "{} has no description", name);
    if (model.achievementGoalCount <= 0)
        complain.About(model.achievementGoalCount, "{} is achieved from the start: it has no achievementGoalCount",
                       name);
}

/// Checks that a new game begins with an unlocked level, and that the steps of the first two tutorials can start. A
/// step starts when its trigger fires.
void CheckSettings(const GameData::GameSettings& settings, const FaultReporter& complain) {
    // Without useLevelUnlock, an empty unlockLevelFrom is no mistake.
    if (settings.useLevelUnlock && settings.unlockLevelFrom.empty())
        complain.About(settings.unlockLevelFrom, "no level is unlocked in a new game: there is no unlockLevelFrom");
    // The two tutorials have their steps in different enums. The caller therefore tests the name
    // of the step and passes only the result, while the test of the trigger is the same for both.
    const auto checkLesson = [&](const GameData::TriggerBasedTut& lesson, bool isKnownStep, const std::string& level) {
        if (!isKnownStep) complain.About(lesson.type, "the tutorials have no step \"{}\"", lesson.type);
        if (!StageCheck::FiresTrigger(level, lesson.trigger))
            complain.About(lesson.trigger, "the trigger \"{}\" never fires in {}", lesson.trigger, level);
    };
    // FromText returns an empty optional if the text names no value of Tut0Type. The steps of this
    // list belong to \"Level 0\", so their triggers must fire there; those of the next list belong
    // to \"Level 1\".
    for (const auto& lesson : settings.triggerTuts0)
        checkLesson(lesson, FromText<Tut0Type>(lesson.type).has_value(), "Level 0");
    for (const auto& lesson : settings.triggerTuts1)
        checkLesson(lesson, FromText<Tut1Type>(lesson.type).has_value(), "Level 1");
    for (const Tutorial& lesson : settings.onceTutorials) StageCheck::CheckTutorialPages(lesson, complain);
}

// Looks for duplicates in each list and then checks its items one by one. Many of these checks
// read `levelData`, so LoadSharedData must have run for the same content.
void CheckGameData(const GameData& data, const FaultReporter& complain) {
    ReportDuplicates(data.collection.units, &UnitCollection::classType, "pages", complain);
    ReportDuplicates(data.collection.enemies, &EnemyCollection::classType, "pages", complain);
    ReportDuplicates(data.quests, &Quest::id, "quests", complain);
    ReportDuplicates(data.unitRecruits, &GameData::UnitRecruit::classType, "recruits", complain);
    // The Summoner's page is exempt from the pictures, price and description that other units
    // need. It still takes part in the search for duplicates above.
    for (const UnitCollection& page : data.collection.units)
        if (page.classType != PlayerClassType::Summoner) CheckUnitPage(page, complain);
    CheckEnemyPages(data.collection.enemies, complain);
    CheckTiers(data, complain);
    for (const Quest& quest : data.quests) CheckQuest(quest, complain);

    // The name lies one level deeper, in `model`, where a pointer to a member of Achievement
    // cannot reach it. The return type is written out so that the lambda returns a reference to
    // the stored name and not a copy.
    const auto nameOf = [](const GameData::Achievement& achievement) -> const std::string& {
        return achievement.model.achievementName;
    };
    ReportDuplicates(data.achievements, nameOf, "achievements", complain);
    for (const GameData::Achievement& achievement : data.achievements) {
        CheckAchievement(achievement.model, complain);
        for (const auto& condition : achievement.conditions) CheckAchievementCondition(condition, complain);
        // Only achievements of the type One_time must have conditions; others may do without.
        if (achievement.model.type == AchievementType::One_time && achievement.conditions.empty())
            complain.About(achievement, "\"{}\" has no conditions", achievement.model.achievementName);
    }

    // The key is the whole text of the tip. Two empty tips are therefore reported as duplicates
    // too, besides the message that each of them has no content.
    ReportDuplicates(data.collection.tips, &GameData::Tip::content, "tips", complain);
    for (const GameData::Tip& tip : data.collection.tips) {
        if (!tip.allowAll && tip.allowedLevels.empty())
            complain.About(tip, "this tip is never shown: it has neither allowAll nor allowedLevels");
        if (tip.content.empty()) complain.About(tip, "a tip has no content");
    }

    // Players earn coins only with quests.
    int totalReward = 0, totalPrice = 0;
    // The sum must be complete before the first recruit is looked at, because each partial sum of
    // prices is compared with it.
    for (const Quest& quest : data.quests) totalReward += quest.reward;
    // totalPrice is the price of all recruits up to this one, in the order of the list. If the
    // quests pay 500 coins and the prices are 200, 250 and 100, the sums are 200, 450 and 550, and
    // the third recruit is reported. Later recruits with a price are reported as well, but free
    // ones are not.
    for (const GameData::UnitRecruit& recruit : data.unitRecruits) {
        CheckRecruit(data, recruit, complain);
        totalPrice += recruit.price;
        if (recruit.price > 0 && totalPrice > totalReward)
            complain.About(recruit.price,
                           "players can never hire all recruits up to {}: all quests together pay only {} coins",
                           recruit.classType, totalReward);
    }
    // The settings are optional. Without them there is nothing to check.
    if (data.gameSettings) CheckSettings(*data.gameSettings, complain);
}

// ---- upgrades

/// Checks how an upgrade changes one value of a unit.
void CheckUpgradeSetting(const LevelUp::UpgradeSetting& change, const FaultReporter& complain) {
    using ValueType = LevelUp::UpgradeSetting::ValueType;
    const std::string type = ToText(change.type);
    // Finds a number that was entered without saying how it is applied.
    if (change.valueType == ValueType::None && change.value != 0)
        complain.About(change, "{} does not change: the upgrade has no valueType", type);
    // A factor of 1.5 passes; 0, negative factors and 50 are reported. If the upgrade has a list
    // in `values`, the single value is not tested.
    constexpr float MAX_FACTOR = 10;
    if (change.valueType == ValueType::Multi && (change.value <= 0 || change.value > MAX_FACTOR) &&
        change.values.empty())
        complain.About(change, "{} cannot be multiplied by {}: the factor is above 0 and at most {}", type,
                       ToText(change.value), MAX_FACTOR);
    if (change.valueType == ValueType::Add && change.value == 0 && change.values.empty())
        complain.About(change, "{} does not change: the upgrade adds 0", type);
    using enum UpgradeType;
    // The types whose values are shares, where 1 means 100 percent. A new type of this kind must
    // be added here, or a 5 that is meant as 5 percent goes unnoticed.
    constexpr UpgradeType FRACTIONS[] = {Defense,  RangedDefense, MagicDefense,      EvadeRate,  EvadeRateRanged,
                                         Accuracy, CriticalRate,  AilmentResistance, HealthRegen};
    // Multiplication is left out, because a factor such as 1.5 is reasonable for a share too. The
    // sign does not matter: -0.05 passes, and both 5 and -5 are reported.
    if (change.valueType != ValueType::Multi && std::abs(change.value) > 1 &&
        std::ranges::count(FRACTIONS, change.type))
        complain.About(change, "{} is a share: write 0.05 for 5 percent", type);
    // {5, 3} is reported, while {3, 3}, a single number and an empty list count as sorted.
    if (change.valueType == ValueType::Replace && !std::ranges::is_sorted(change.values))
        complain.About(change.values, "{} is not a range: the smaller number comes first", ToText(change.values));
}

/// Checks the upgrades that players buy with stars: that none is missing, and that each has a price, an effect and its
/// pictures.
void CheckUpgrades(const UnitData& data, const FaultReporter& complain) {
    // Together with the next loop, this demands exactly one upgrade for each value of UpgradeItem:
    // here none may occur twice, and there none may be missing.
    ReportDuplicates(data.upgradeDatas, &UnitData::UpgradeData::item, "upgrades", complain);
    for (const EnumType::Name& item : static_cast<const EnumType&>(TypeOf<UpgradeItem>()).names)
        if (!std::ranges::count(data.upgradeDatas, static_cast<UpgradeItem>(item.number), &UnitData::UpgradeData::item))
            complain.About(data.upgradeDatas, "there is no upgrade for \"{}\"", item.name);
    const auto atlas = UIAtlas::Load(UiAtlasManager::UPGRADE_UNIT_PATH);
    // Lives outside the loop, so that it compares the changes of all upgrades with each other. The
    // same type may occur in different categories, but only once in each.
    std::set<std::pair<UnitCategoryUpgrade, UpgradeType>> changedValues;
    for (const UnitData::UpgradeData& upgrade : data.upgradeDatas) {
        // The cost is also needed as text, because it is part of the names of the sprites below.
        const std::string name = Quoted(upgrade.name), cost = std::to_string(upgrade.cost);
        if (upgrade.name.empty()) complain.About(upgrade.name, "{} has no name", upgrade.item);
        if (upgrade.description.empty()) complain.About(upgrade.description, "{} has no description", upgrade.item);
        if (upgrade.cost <= 0) complain.About(upgrade.cost, "{} costs {} stars: set a cost above 0", name, cost);
        // The category follows from the item alone, so the one in the record must be equal to it.
        if (const auto expectedCategory = UpgradeFacilityData{upgrade.item}.Line();
            expectedCategory != upgrade.category)
            complain.About(upgrade.category, "{} belongs to the category {}", upgrade.item, expectedCategory);
        // The first categories are those of the units, up to STEALTH. The others are the Summoner's skills.
        const bool isSkill = upgrade.category > UnitCategoryUpgrade::STEALTH;
        // The Summoner's skills may have an empty list of changes; upgrades of units may not.
        if (upgrade.upgrades.empty() && !isSkill)
            complain.About(upgrade, "{} changes nothing: it has no upgrades", name);
        for (const LevelUp::UpgradeSetting& change : upgrade.upgrades) {
            CheckUpgradeSetting(change, complain);
            if (!changedValues.emplace(upgrade.category, change.type).second)
                complain.About(change.type, "two upgrades of {} change {}, but only one of them would count",
                               upgrade.category, change.type);
        }

        // Skips the rest of the round if there is no atlas. Checks that need no pictures must
        // therefore stand before this line.
        if (!atlas) continue;
        // A skill has one sprite with exactly this name. An upgrade of a unit needs two: for the
        // picture \"speed\", these are \"speed_on\" and \"speed_off\". If either is missing, the
        // message gives the name without the ending.
        if (isSkill ? !atlas->Has(upgrade.picture)
                    : !(atlas->Has(upgrade.picture + "_on") && atlas->Has(upgrade.picture + "_off")))
            complain.About(upgrade.picture, "{} has no picture \"{}\"{}", atlas->Name(), upgrade.picture,
                           SuggestNearest(upgrade.picture, atlas->SpriteNames()));
        // A cost of 3 needs info_3star, number3_1 and number3_2. A cost of 0 or less has been
        // reported above and is not looked up.
        for (const std::string& picture : {"info_" + cost + "star", "number" + cost + "_1", "number" + cost + "_2"})
            if (upgrade.cost > 0 && !atlas->Has(picture))
                complain.About(upgrade.cost, "{} has no picture \"{}\" for the price of \"{}\"", atlas->Name(), picture,
                               upgrade.name);
    }
}

// A stage and the list of levels each say whether the level is endless. They are compared only if
// the list knows the level, since otherwise there is no second statement. The other rules for
// stages are in StageCheck::Run.
void CheckStage(const SceneInfoHandler& stage, const FaultReporter& complain) {
    const std::string& level = stage.sceneInfo.sceneName;
    if (levelData->levelTitles.contains(level) &&
        stage.sceneInfo.isEndless() != levelData->endlessLevels.contains(level))
        complain("\"{}\" is endless only in its stage or only in the list of levels: both must say the same", level);
    StageCheck::Run(stage, complain);
    ReportDuplicates(stage.sceneInfo.allowedUnits, &SceneInfoData::AllowedUnit::classType, "allowed units", complain);
}

// ---- numbers in any file

void CheckValueRange(const ValueRange& range, const FaultReporter& complain) {
    // Equal ends are allowed: a range from 3 to 3 is the single value 3.
    if (range.min > range.max) complain.About(range, "from {} to {} is no range", range.min, range.max);
}

/// Checks the values that are shares, where 1 means 100 percent.
void CheckCharacterDetail(const CharacterDetail& stats, const FaultReporter& complain) {
    // The list holds pointers so that the report is attached to the field itself and not to a copy
    // of its number. Values from -1 to 1 pass, so a negative share is allowed.
    for (const float* fraction :
         {&stats.accuracy, &stats.evadeRate, &stats.evadeRate_range, &stats.defense, &stats.rangeDefense,
          &stats.magDefense, &stats.criticalRate, &stats.ailmentResistance, &stats.healthRegenPercentage})
        if (std::abs(*fraction) > 1)
            complain.About(*fraction, "{} is not a share: write 0.05 for 5 percent", *fraction);
}
}  // namespace

// Replaces the data of the previous check completely, so that levels and stages that have changed
// on disk since then are read again. StageCheck keeps a memory of its own, which must be reset at
// the same time.
void Checks::LoadSharedData() {
    levelData.emplace();
    StageCheck::ForgetReportedClasses();
}

// Only registers the functions and reads no content, so levelData may still be empty here. A new
// check takes effect only if it is added here or called by one of these functions.
void Checks::AddDataChecks() {
    ContentCheck::AddRecord<GameData>(&CheckGameData);
    ContentCheck::AddRecord<UnitData>(&CheckUpgrades);
    ContentCheck::AddRecord<AnimEventData>(&StageCheck::CheckAnimatedScenes);
    ContentCheck::AddRecord<SceneDataHandler>(&CheckLevelList);
    ContentCheck::AddRecord<SceneInfoHandler>(&CheckStage);
    // From here on, functions are registered for the type of a single value instead of a whole
    // record, which is why they know nothing about the record around it.
    ContentCheck::AddValue<ValueRange>(&CheckValueRange);
    ContentCheck::AddValue<CharacterDetail>(&CheckCharacterDetail);
    ContentCheck::AddValue<LevelUp::UpgradeSetting>(&CheckUpgradeSetting);
}
