// Checks of the Summoner's way, the units she can summon, the story pages and the tutorials.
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
/// Returns all comic pages by their ids.
std::map<std::string, const ComicPanel*> Tales() {
    std::map<std::string, const ComicPanel*> tales;
    if (const Object* pages = Templates::Load("Interface/ComicPanel"))
        for (const ComicPanel* page : pages->AllBelow<ComicPanel>(Inactive::Include))
            tales[ClassTable::MemberAsText(*page, "id").value_or("")] = page;
    return tales;
}

/// Returns the unit from the template of this class, or null if there is none.
const PlayerController* UnitOf(PlayerClassType classType) {
    const Object* unit = Templates::Load("Prefabs/Player/" + ToText(classType));
    return unit ? unit->Get<PlayerController>() : nullptr;
}

int HighestLevel(const PlayerController& unit) {
    const auto* levels = unit.object->Get<UpgradeController>();
    return 1 + (levels ? static_cast<int>(levels->levelUps.size()) : 0);
}
}  // namespace

void StageCheck::HasAWay() const {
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

/// Checks the Summoner's health and mana. A missing number has no line of its own, so it is reported at the first point
/// of the way.
void StageCheck::HasMeans() const {
    const std::string way = stage.pathPoints.empty() ? "" : stage.pathPoints.front().name;
    if (stage.summonerInitialHealth <= 0)
        complain.At(way, "the Summoner has no health: summonerInitialHealth is {}", stage.summonerInitialHealth);
    if (stage.summonerInitialMana <= 0 && stage.preSummonFollowers.empty())
        complain.At(way, "nobody can be called: summonerInitialMana is {}", stage.summonerInitialMana);
}

/// Checks the stage's music. The music of a comic page continues in the battle unless the stage switches it.
void StageCheck::HasItsMusic() const {
    if (stage.musicName.empty() && !stage.pathPoints.empty())
        complain.At(stage.pathPoints.front().name, "the battle has no music: set its musicName");
    else if (!stage.musicName.empty() && !stage.musicName.starts_with("BGM_"))
        complain.About(stage.musicName, "{} is not music for a battle: the name must begin with BGM_", stage.musicName);
    HasTale(stage.hasComic, stage.comicId);
    const auto tales = stage.hasComic ? Tales() : std::map<std::string, const ComicPanel*>();
    const auto tale = tales.find(stage.comicId);
    if (tale == tales.end() || ClassTable::MemberAsText(*tale->second, "comicAudio") == "" ||
        std::ranges::count(stage.musicSwitch, stage.musicName, &SceneInfoData::MusicSwitch::music) > 0)
        return;
    complain.About(stage.comicId, "the music of the comic \"{}\" continues in the battle: add a musicSwitch to {}",
                   stage.comicId, stage.musicName);
}

void StageCheck::HasTale(bool isTold, Text tale) const {
    if (!isTold && !tale.empty()) complain.About(tale, "the comic \"{}\" is never shown: set hasComic", tale);
    const auto tales = isTold ? Tales() : std::map<std::string, const ComicPanel*>();
    if (tales.empty() || tales.contains(tale)) return;
    std::vector<std::string> names;
    for (const auto& [name, page] : tales) names.push_back(name);
    complain.About(tale, "Interface/ComicPanel has no page \"{}\"{}", tale, SuggestNearest(tale, names));
}

void StageCheck::LookAtPoint(const PathPoint& point) const {
    StandsOnTheGround(point.name, point.position);
    Awaits(point.name, point.revealTrigger);
    HasTale(point.hasComic, point.comic);
    LookAtStay(point);
    CanBeAwaited(point.name, {{&point.teleportDelay, "teleportDelay"}});
    if (!point.teleportTo.empty() && !HasPoint(point.teleportTo))
        complain.About(point.teleportTo, "\"{}\" leads to \"{}\", and there is no such path point", point.name,
                       point.teleportTo);
    const PlayerController* summoner = point.speedAdd < 0 ? UnitOf(PlayerClassType::Summoner) : nullptr;
    if (summoner && summoner->speed + point.speedAdd <= 0)
        complain.About(point.speedAdd, "the Summoner could not walk on from \"{}\" with this speedAdd", point.name);
}

void StageCheck::LookAtStay(const PathPoint& point) const {
    using Mode = PathPoint::StayInBattleCondition::Mode;
    const auto& stay = point.stayInBattleCond;
    CanBeAwaited(point.name, {{&stay.stayTime, "stayTime"}});
    struct Reason {
        Mode mode;
        bool isGiven;
        const char* name;
    };
    for (const auto& [mode, isGiven, name] :
         {Reason{Mode::ByTime, stay.stayTime > 0, "stayTime"},
          {Mode::ByEnemySpawns, !stay.affectedEnemySpawns.empty(), "affectedEnemySpawns"},
          {Mode::ByTrigger, !stay.triggers.empty(), "triggers"}})
        if (isGiven != (stay.mode == mode))
            complain.About(stay,
                           "the Summoner does not stay at \"{}\" as intended: the mode {} and {} must be set together",
                           point.name, mode, name);
    if (stay.mode == Mode::None) return;
    const Course course = CourseUpTo(point);
    for (const std::string& trigger : stay.triggers) {
        Awaits(point.name, trigger);
        if (fired.contains(trigger) && !course.fired.contains(trigger))
            complain.About(trigger, "the Summoner waits at \"{}\" for \"{}\", which happens only later", point.name,
                           trigger);
    }
    for (const std::string& group : stay.affectedEnemySpawns) {
        const bool isObstacle = std::ranges::count(stage.obstacleSpawns, group, &ObstacleSpawn::name) > 0;
        if (!HasGroup(group) && !isObstacle)
            complain.About(group, "\"{}\" is held by \"{}\", and there is no such group{}", point.name, group,
                           NearestGroup(group));
        else if (!isObstacle && !course.groups.contains(group))
            complain.About(group, "she waits at \"{}\" for \"{}\", who come only later", point.name, group);
        else if (!isObstacle && StandsFartherOn(point, group))
            complain.About(group, "the Summoner waits at \"{}\" for \"{}\", who stand farther on", point.name, group);
    }
}

/// Whether the group stands beyond this point and would never come to it. Groups that block the way stay where they are
/// until they see a target.
bool StageCheck::StandsFartherOn(const PathPoint& point, Text name) const {
    const EnemySpawn& group = *std::ranges::find(stage.enemySpawns, name, &EnemySpawn::name);
    const Object* model = Templates::Load("Prefabs/Enemy/Enemy");
    const auto* enemy = model ? model->Get<EnemyController>() : nullptr;
    const auto wayTo = [&](const PathPoint& one) { return glm::distance(one.position, group.assignedSpawnPos); };
    const bool stays = group.spawnMode == EnemySpawnMode::Blockage && group.specialRole == EnemySpecialRole::None &&
                       group.assignedTriggerName.empty();
    return stays && enemy && wayTo(point) > enemy->visionRadius &&
           &*std::ranges::min_element(stage.pathPoints, {}, wayTo) > &point;
}

/// Checks the units that can be summoned, and the Summoner's skills.
void StageCheck::LookAtDeck() const {
    if (stage.allowedUnits.empty() && stage.preSummonFollowers.empty() && !stage.pathPoints.empty())
        complain.At(stage.pathPoints.front().name, "no units can be summoned: there are no allowedUnits");
    const auto isReached = [&](Text name, const int& level, const PlayerController* unit) {
        if (!unit || (level >= 1 && level <= HighestLevel(*unit))) return;
        complain.About(level, "{} has levels from 1 to {}, not {}", name, HighestLevel(*unit), level);
    };
    for (const auto& unit : stage.allowedUnits) {
        isReached(ToText(unit.classType), unit.maxLevel, UnitOf(unit.classType));
        if (!unit.summonable)
            complain.About(unit, "{} is allowed, but cannot be summoned: set summonable", unit.classType);
    }
    const auto isPaid = [&](const auto& unit) {
        const PlayerController* model = UnitOf(unit.classType);
        return !model || model->characterDetail.mana <= stage.summonerInitialMana;
    };
    if (stage.summonerInitialMana > 0 && !stage.allowedUnits.empty() &&
        std::ranges::none_of(stage.allowedUnits, isPaid))
        complain.About(stage.summonerInitialMana,
                       "no units can be summoned: each of them costs more than summonerInitialMana");
    isReached("the Summoner", stage.summonerMaxLevelUpgrade, UnitOf(PlayerClassType::Summoner));
    for (const NPCSpawn& friendly : stage.npcSpawns)
        if (friendly.initLevel != 0) isReached(friendly.name, friendly.initLevel, UnitOf(friendly.classType));

    const int cards = SceneInfoData::SceneInfo().MaxSummonableAmt();  // the default of a stage
    if (stage.summonCardsAmt < 0 || stage.summonCardsAmt > cards)
        complain.About(stage.summonCardsAmt, "a deck has up to {} cards, not {}", cards, stage.summonCardsAmt);
    for (const auto& card : stage.cardUnlocks) {
        Awaits(ToText(card.classType), card.triggerName);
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

void StageCheck::ShowsSomething(const Tutorial& lesson, const ContentCheck::Complain& complain) {
    const bool isEnemy = lesson.type == TutorialType::NewEnemy;
    const auto pages = isEnemy ? std::vector{lesson.tutDetail} : lesson.tutDetails;
    if (pages.empty() || pages.front().title.empty())
        complain.About(lesson, "\"{}\" shows nothing: {} with a title", lesson.name,
                       isEnemy ? "a NewEnemy has a tutDetail" : "an Info has tutDetails");
    for (const TutorialDetail& page : pages)
        if (!page.imageName.empty() && !Resources::Has(page.imagePath + "/" + page.imageName))
            complain.About(page.imageName, "there is no picture {}/{}", page.imagePath, page.imageName);
}

/// Checks that each tutorial, camera movement and change of music has a trigger that fires, and something to show.
void StageCheck::LookAtLessons() const {
    for (const Tutorial& tutorial : stage.tutorials) {
        Awaits(tutorial.name, tutorial.triggerName);
        CanBeAwaited(tutorial.name, {{&tutorial.delay, "delay"}});
        ShowsSomething(tutorial, complain);
    }
    for (const MapPan& pan : stage.mapPans) {
        Awaits(pan.name, pan.trigger);
        if (pan.pans.empty()) complain.About(pan, "\"{}\" shows nothing: it has no pans", pan.name);
        CanBeAwaited(pan.name, {{&pan.time, "time"}});
        for (const MapPan::Pan& part : pan.pans) {
            StandsOnTheGround(pan.name, part.point);
            CanBeAwaited(pan.name, {{&part.time, "time"}, {&part.stayTime, "stayTime"}});
        }
    }
    for (const auto& music : stage.musicSwitch) Awaits(music.music, music.trigger);
    if (stage.lockMap.isLock) Awaits("lockMap", stage.lockMap.unlockTrigger);
}
