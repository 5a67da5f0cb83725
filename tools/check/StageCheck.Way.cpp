// Checks of the Summoner's path, the units she can summon, the comic pages and the tutorials.
#include "check/StageCheck.h"
#include "battle_ui/ComicPanel.h"
#include "enemies/EnemyController.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/scene/Templates.h"
#include "records/PlayerClassType.h"
#include "units/PlayerController.h"
#include "units/UpgradeController.h"

namespace {
/// Returns all comic pages by their ids. The result is empty if there is no Interface/ComicPanel.
std::map<std::string, const ComicPanel*> LoadComicPages() {
    std::map<std::string, const ComicPanel*> pagesById;
    if (const Object* comicPanel = Templates::Load("Interface/ComicPanel"))
        for (const ComicPanel* page : comicPanel->AllBelow<ComicPanel>(Inactive::Include))
            pagesById[ClassTable::MemberAsText(*page, "id").value_or("")] = page;
    return pagesById;
}

/// Returns the unit in the template of this class, or null if there is none.
const PlayerController* LoadPrefabUnit(PlayerClassType classType) {
    const Object* prefab = Templates::Load("Prefabs/Player/" + ToText(classType));
    return prefab ? prefab->Get<PlayerController>() : nullptr;
}

int HighestLevel(const PlayerController& unit) {
    const auto* upgrades = unit.object->Get<UpgradeController>();
    return 1 + (upgrades ? static_cast<int>(upgrades->levelUps.size()) : 0);
}
}  // namespace

/// Checks that the path has one Start at its beginning and one End at its end. Endless stages need neither.
void StageCheck::CheckStartAndEnd() const {
    using enum PathPoint::PathPointType;
    for (const auto type : {Start, End})
        if (!stage.isEndless() && std::ranges::count(stage.pathPoints, type, &PathPoint::pathPointType) == 0)
            complain.At(stage.pathPoints.empty() ? "" : stage.pathPoints.back().name,
                        "no path point is the {}: the battle would never {}", type, type == Start ? "begin" : "be won");
    for (const PathPoint& point : stage.pathPoints) {
        if (point.pathPointType == Start && &point != &stage.pathPoints.front())
            complain.About(
                point,
                "\"{}\" is a Start in the middle, like all without a pathPointType: nobody comes to those before it",
                point.name);
        if (point.pathPointType == End && &point != &stage.pathPoints.back())
            complain.About(point, "\"{}\" is an End in the middle: the points after it are never reached", point.name);
    }
}

/// Checks the Summoner's health and mana. A missing number has no line of its own, so it is reported at the first path
/// point.
void StageCheck::CheckSummonerHealthAndMana() const {
    const std::string firstPointName = stage.pathPoints.empty() ? "" : stage.pathPoints.front().name;
    if (stage.summonerInitialHealth <= 0)
        complain.At(firstPointName, "the Summoner has no health: summonerInitialHealth is {}",
                    stage.summonerInitialHealth);
    if (stage.summonerInitialMana <= 0 && stage.preSummonFollowers.empty())
        complain.At(firstPointName, "nobody can be called: summonerInitialMana is {}", stage.summonerInitialMana);
}

/// Checks the stage's music and the comic before the battle. The music of a comic page continues in the battle, unless
/// the stage has a musicSwitch to its own music.
void StageCheck::CheckMusic() const {
    if (stage.musicName.empty() && !stage.pathPoints.empty())
        complain.At(stage.pathPoints.front().name, "the battle has no music: set its musicName");
    else if (!stage.musicName.empty() && !stage.musicName.starts_with("BGM_"))
        complain.About(stage.musicName, "{} is not music for a battle: the name must begin with BGM_", stage.musicName);

    CheckComic(stage.hasComic, stage.comicId);
    const auto comicPages = stage.hasComic ? LoadComicPages() : std::map<std::string, const ComicPanel*>();
    const auto comicPage = comicPages.find(stage.comicId);
    if (comicPage == comicPages.end() || ClassTable::MemberAsText(*comicPage->second, "comicAudio") == "" ||
        std::ranges::count(stage.musicSwitch, stage.musicName, &SceneInfoData::MusicSwitch::music) > 0)
        return;
    complain.About(stage.comicId, "the music of the comic \"{}\" continues in the battle: add a musicSwitch to {}",
                   stage.comicId, stage.musicName);
}

/// Checks that the page with which a comic begins exists. Where no comic is shown, checks that no page is named.
void StageCheck::CheckComic(bool isComicShown, Text comicId) const {
    if (!isComicShown && !comicId.empty())
        complain.About(comicId, "the comic \"{}\" is never shown: set hasComic", comicId);
    const auto comicPages = isComicShown ? LoadComicPages() : std::map<std::string, const ComicPanel*>();
    if (comicPages.empty() || comicPages.contains(comicId)) return;

    std::vector<std::string> pageIds;
    for (const auto& [id, page] : comicPages) pageIds.push_back(id);
    complain.About(comicId, "Interface/ComicPanel has no page \"{}\"{}", comicId, SuggestNearest(comicId, pageIds));
}

void StageCheck::CheckPathPoint(const PathPoint& point) const {
    CheckPosition(point.name, point.position);
    CheckTriggerFires(point.name, point.revealTrigger);
    CheckComic(point.hasComic, point.comic);
    CheckStayCondition(point);
    CheckWaitingTimes(point.name, {{&point.teleportDelay, "teleportDelay"}});
    if (!point.teleportTo.empty() && !HasPathPoint(point.teleportTo))
        complain.About(point.teleportTo, "\"{}\" leads to \"{}\", and there is no such path point", point.name,
                       point.teleportTo);

    const PlayerController* summoner = point.speedAdd < 0 ? LoadPrefabUnit(PlayerClassType::Summoner) : nullptr;
    if (summoner && summoner->speed + point.speedAdd <= 0)
        complain.About(point.speedAdd, "the Summoner could not walk on from \"{}\" with this speedAdd", point.name);
}

/// Checks the condition for which the Summoner waits at this point. All that the condition names must be able to happen
/// while she waits. Otherwise she would never walk on.
void StageCheck::CheckStayCondition(const PathPoint& point) const {
    using Mode = PathPoint::StayInBattleCondition::Mode;
    const auto& stayCondition = point.stayInBattleCond;
    CheckWaitingTimes(point.name, {{&stayCondition.stayTime, "stayTime"}});
    struct ModeMember {
        Mode mode;
        bool isSet;
        const char* memberName;
    };
    for (const auto& [mode, isSet, memberName] :
         {ModeMember{Mode::ByTime, stayCondition.stayTime > 0, "stayTime"},
          {Mode::ByEnemySpawns, !stayCondition.affectedEnemySpawns.empty(), "affectedEnemySpawns"},
          {Mode::ByTrigger, !stayCondition.triggers.empty(), "triggers"}})
        if (isSet != (stayCondition.mode == mode))
            complain.About(stayCondition,
                           "the Summoner does not stay at \"{}\" as intended: the mode {} and {} must be set together",
                           point.name, mode, memberName);
    if (stayCondition.mode == Mode::None) return;

    const ReachableEvents reachable = ReachableUpTo(point);
    for (const std::string& trigger : stayCondition.triggers) {
        CheckTriggerFires(point.name, trigger);
        if (possibleTriggers.contains(trigger) && !reachable.triggers.contains(trigger))
            complain.About(trigger, "the Summoner waits at \"{}\" for \"{}\", which happens only later", point.name,
                           trigger);
    }
    for (const std::string& opponent : stayCondition.affectedEnemySpawns) {  // the name of a group or an obstacle
        const bool isObstacle = std::ranges::count(stage.obstacleSpawns, opponent, &ObstacleSpawn::name) > 0;
        if (!HasGroup(opponent) && !isObstacle)
            complain.About(opponent, "\"{}\" is held by \"{}\", and there is no such group{}", point.name, opponent,
                           SuggestGroupName(opponent));
        else if (!isObstacle && !reachable.groups.contains(opponent))
            complain.About(opponent, "she waits at \"{}\" for \"{}\", who come only later", point.name, opponent);
        else if (!isObstacle && GroupStandsFartherOn(point, opponent))
            complain.About(opponent, "the Summoner waits at \"{}\" for \"{}\", who stand farther on", point.name,
                           opponent);
    }
}

/// Whether the group stands beyond this point and would never come to the Summoner while she waits there. Groups that
/// block the way stay where they are until they see a target. The stage must have a group with this name.
bool StageCheck::GroupStandsFartherOn(const PathPoint& point, Text groupName) const {
    const EnemySpawn& group = *std::ranges::find(stage.enemySpawns, groupName, &EnemySpawn::name);
    const Object* prefab = Templates::Load("Prefabs/Enemy/Enemy");
    const auto* prefabEnemy = prefab ? prefab->Get<EnemyController>() : nullptr;
    const auto distanceToGroup = [&](const PathPoint& pathPoint) {
        return glm::distance(pathPoint.position, group.assignedSpawnPos);
    };
    const bool isStationary = group.spawnMode == EnemySpawnMode::Blockage &&
                              group.specialRole == EnemySpecialRole::None && group.assignedTriggerName.empty();
    if (!isStationary || !prefabEnemy || distanceToGroup(point) <= prefabEnemy->visionRadius) return false;
    const PathPoint& nearestPoint = *std::ranges::min_element(stage.pathPoints, {}, distanceToGroup);
    return &nearestPoint > &point;  // both are items of `stage.pathPoints`
}

/// Checks the units that can be summoned, and the Summoner's skills.
void StageCheck::CheckUnitsAndSkills() const {
    if (stage.allowedUnits.empty() && stage.preSummonFollowers.empty() && !stage.pathPoints.empty())
        complain.At(stage.pathPoints.front().name, "no units can be summoned: there are no allowedUnits");

    // `level` is a reference to a member of the stage, so that the fault is reported at the line of this member.
    const auto checkLevel = [&](Text name, const int& level, const PlayerController* unit) {
        if (!unit || (level >= 1 && level <= HighestLevel(*unit))) return;
        complain.About(level, "{} has levels from 1 to {}, not {}", name, HighestLevel(*unit), level);
    };
    for (const auto& unit : stage.allowedUnits) {
        checkLevel(ToText(unit.classType), unit.maxLevel, LoadPrefabUnit(unit.classType));
        if (!unit.summonable)
            complain.About(unit, "{} is allowed, but cannot be summoned: set summonable", unit.classType);
    }

    const auto isAffordable = [&](const auto& unit) {
        const PlayerController* prefabUnit = LoadPrefabUnit(unit.classType);
        return !prefabUnit || prefabUnit->characterDetail.mana <= stage.summonerInitialMana;
    };
    if (stage.summonerInitialMana > 0 && !stage.allowedUnits.empty() &&
        std::ranges::none_of(stage.allowedUnits, isAffordable))
        complain.About(stage.summonerInitialMana,
                       "no units can be summoned: each of them costs more than summonerInitialMana");

    checkLevel("the Summoner", stage.summonerMaxLevelUpgrade, LoadPrefabUnit(PlayerClassType::Summoner));
    for (const NPCSpawn& npc : stage.npcSpawns)
        if (npc.initLevel != 0) checkLevel(npc.name, npc.initLevel, LoadPrefabUnit(npc.classType));

    const int maxCards = SceneInfoData::SceneInfo().MaxSummonableAmt();  // a stage without settings has a full deck
    if (stage.summonCardsAmt < 0 || stage.summonCardsAmt > maxCards)
        complain.About(stage.summonCardsAmt, "a deck has up to {} cards, not {}", maxCards, stage.summonCardsAmt);
    for (const auto& card : stage.cardUnlocks) {
        CheckTriggerFires(ToText(card.classType), card.triggerName);
        if (!stage.UnitIsAllowedToSummon(card.classType))
            complain.About(card, "the card of {} is useless: he is not an AllowedUnit of this stage", card.classType);
    }

    for (auto skill = stage.allowableMainSkills.begin(); skill != stage.allowableMainSkills.end(); ++skill) {
        using enum ComponentType;
        if (*skill != Regen && *skill != Starfall && *skill != Trap)
            complain.About(*skill, "{} is not a skill of the Summoner; there are Regen, Starfall, Trap", *skill);
        if (std::find(stage.allowableMainSkills.begin(), skill, *skill) != skill)
            complain.About(*skill, "{} is listed twice in the skills", *skill);
    }
}

/// Checks that the tutorial has a page, that the first page has a title, and that the pictures of all pages exist.
void StageCheck::CheckTutorialPages(const Tutorial& tutorial, const ContentCheck::FaultReporter& complain) {
    const bool isNewEnemy = tutorial.type == TutorialType::NewEnemy;
    const auto pages = isNewEnemy ? std::vector{tutorial.tutDetail} : tutorial.tutDetails;
    if (pages.empty() || pages.front().title.empty())
        complain.About(tutorial, "\"{}\" shows nothing: the type {} needs {} with a title", tutorial.name,
                       tutorial.type, isNewEnemy ? "a tutDetail" : "tutDetails");
    for (const TutorialDetail& page : pages)
        if (!page.imageName.empty() && !Resources::Has(page.imagePath + "/" + page.imageName))
            complain.About(page.imageName, "there is no picture {}/{}", page.imagePath, page.imageName);
}

/// Checks that the triggers of all tutorials, camera movements and changes of music fire, and also the trigger that
/// lets the camera leave a locked area. Tutorials and camera movements need something to show, too.
void StageCheck::CheckTutorialsAndCamera() const {
    for (const Tutorial& tutorial : stage.tutorials) {
        CheckTriggerFires(tutorial.name, tutorial.triggerName);
        CheckWaitingTimes(tutorial.name, {{&tutorial.delay, "delay"}});
        CheckTutorialPages(tutorial, complain);
    }

    for (const MapPan& pan : stage.mapPans) {
        CheckTriggerFires(pan.name, pan.trigger);
        if (pan.pans.empty()) complain.About(pan, "\"{}\" shows nothing: it has no pans", pan.name);
        CheckWaitingTimes(pan.name, {{&pan.time, "time"}});
        for (const MapPan::Pan& part : pan.pans) {
            CheckPosition(pan.name, part.point);
            CheckWaitingTimes(pan.name, {{&part.time, "time"}, {&part.stayTime, "stayTime"}});
        }
    }

    for (const auto& music : stage.musicSwitch) CheckTriggerFires(music.music, music.trigger);
    if (stage.lockMap.isLock) CheckTriggerFires("lockMap", stage.lockMap.unlockTrigger);
}
