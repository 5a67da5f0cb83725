// The Summoner's way, her friends, and what is told on it.
#include "check/StageCheck.h"
#include "battle_ui/ComicPanel.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/scene/Templates.h"
#include "records/PlayerClassType.h"
#include "units/PlayerController.h"
#include "units/UpgradeController.h"

namespace {
/// All pages of the tale, by their ids.
std::map<std::string, const ComicPanel*> Tales() {
    std::map<std::string, const ComicPanel*> tales;
    if (const Object* pages = Templates::Load("Interface/ComicPanel"))
        for (const ComicPanel* page : pages->AllBelow<ComicPanel>(Inactive::Include))
            tales[ClassTable::Show(*page, "id").value_or("")] = page;
    return tales;
}

/// None without such a template.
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
            complain("no path point is the " + ToText(type) + ": the battle would never " +
                         (type == Start ? "begin" : "be won"),
                     stage.pathPoints.empty() ? "" : stage.pathPoints.back().name);
    for (const PathPoint& point : stage.pathPoints) {
        if (point.pathPointType == Start && &point != &stage.pathPoints.front())
            complain.Of(point, "\"" + point.name + "\" is a Start in the middle, like all without a pathPointType: " +
                                   "nobody comes to those before it");
        if (point.pathPointType == End && &point != &stage.pathPoints.back())
            complain.Of(point, "\"" + point.name + "\" is an End in the middle: nobody comes to those behind it");
    }
}

/// A number that a stage takes from nowhere else is missing where its way is written.
void StageCheck::HasMeans() const {
    const std::string way = stage.pathPoints.empty() ? "" : stage.pathPoints.front().name;
    if (stage.summonerInitialHealth <= 0)
        complain("the Summoner has no health: summonerInitialHealth is " + std::to_string(stage.summonerInitialHealth),
                 way);
    if (stage.summonerInitialMana <= 0 && stage.preSummonFollowers.empty())
        complain("nobody can be called: summonerInitialMana is " + std::to_string(stage.summonerInitialMana), way);
}

/// A tale brings music of its own, which goes on until something else is played.
void StageCheck::HasItsMusic() const {
    if (stage.musicName.empty() && !stage.pathPoints.empty())
        complain("the battle has no music: its musicName", stage.pathPoints.front().name);
    else if (!stage.musicName.empty() && !stage.musicName.starts_with("BGM_"))
        complain.Of(stage.musicName, stage.musicName + " is no music for a battle");
    HasTale(stage.hasComic, stage.comicId);
    const auto tales = stage.hasComic ? Tales() : std::map<std::string, const ComicPanel*>();
    const auto tale = tales.find(stage.comicId);
    if (tale == tales.end() || ClassTable::Show(*tale->second, "comicAudio") == "" ||
        std::ranges::count(stage.musicSwitch, stage.musicName, &SceneInfoData::MusicSwitch::music) > 0)
        return;
    complain("the music of \"" + stage.comicId + "\" goes on in the battle: no musicSwitch leads to " + stage.musicName,
             stage.comicId);
}

void StageCheck::HasTale(bool isTold, Text tale) const {
    if (!isTold && !tale.empty()) complain("nobody tells \"" + tale + "\" without hasComic", tale);
    const auto tales = isTold ? Tales() : std::map<std::string, const ComicPanel*>();
    if (tales.empty() || tales.contains(tale)) return;
    std::vector<std::string> names;
    for (const auto& [name, page] : tales) names.push_back(name);
    complain("Interface/ComicPanel has no page \"" + tale + "\"" + Nearest(tale, names), tale);
}

void StageCheck::LookAtPoint(const PathPoint& point) const {
    const auto isNamesake = [&](const PathPoint& other) { return other.name == point.name; };
    if (&*std::ranges::find_if(stage.pathPoints, isNamesake) != &point)
        complain.Of(point.name, "two path points are \"" + point.name + "\"");
    StandsOnTheGround(point.name, point.position);
    Awaits(point.name, point.revealTrigger);
    HasTale(point.hasComic, point.comic);
    LookAtStay(point);
    CanBeAwaited(point.name, {{&point.teleportDelay, "teleportDelay"}});
    if (!point.teleportTo.empty() && !HasPoint(point.teleportTo))
        complain("\"" + point.name + "\" leads to \"" + point.teleportTo + "\", and there is no such path point",
                 point.teleportTo);
    const PlayerController* summoner = point.speedAdd < 0 ? UnitOf(PlayerClassType::Summoner) : nullptr;
    if (summoner && summoner->speed + point.speedAdd <= 0)
        complain.Of(point.speedAdd, "she would never get on from \"" + point.name + "\" with that speedAdd");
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
            complain.Of(stay, "nothing holds her at \"" + point.name + "\": the mode " + ToText(mode) + " and " + name +
                                  " belong together");
    if (stay.mode == Mode::None) return;
    const Course course = CourseUpTo(point);
    for (const std::string& trigger : stay.triggers) {
        Awaits(point.name, trigger);
        if (fired.contains(trigger) && !course.fired.contains(trigger))
            complain("she waits at \"" + point.name + "\" for \"" + trigger + "\", which happens only later", trigger);
    }
    for (const std::string& group : stay.affectedEnemySpawns) {
        const bool isObstacle = std::ranges::count(stage.obstacleSpawns, group, &ObstacleSpawn::name) > 0;
        if (!HasGroup(group) && !isObstacle)
            complain(
                "\"" + point.name + "\" is held by \"" + group + "\", and there is no such group" + NearestGroup(group),
                group);
        else if (!isObstacle && !course.groups.contains(group))
            complain("she waits at \"" + point.name + "\" for \"" + group + "\", who come only later", group);
    }
}

/// Whom she can call, and what she can learn.
void StageCheck::LookAtDeck() const {
    if (stage.allowedUnits.empty() && stage.preSummonFollowers.empty() && !stage.pathPoints.empty())
        complain("nobody can be called: there are no allowedUnits", stage.pathPoints.front().name);
    const auto isReached = [&](Text name, const int& level, const PlayerController* unit) {
        if (!unit || (level >= 1 && level <= HighestLevel(*unit))) return;
        complain.Of(level, name + " has levels from 1 to " + std::to_string(HighestLevel(*unit)) + ", not " +
                               std::to_string(level));
    };
    for (const auto& unit : stage.allowedUnits) {
        isReached(ToText(unit.classType), unit.maxLevel, UnitOf(unit.classType));
        if (!unit.summonable)
            complain.Of(unit, ToText(unit.classType) + " is allowed, and cannot be called: he is not summonable");
    }
    const auto isPaid = [&](const auto& unit) {
        const PlayerController* model = UnitOf(unit.classType);
        return !model || model->characterDetail.mana <= stage.summonerInitialMana;
    };
    if (stage.summonerInitialMana > 0 && !stage.allowedUnits.empty() &&
        std::ranges::none_of(stage.allowedUnits, isPaid))
        complain.Of(stage.summonerInitialMana,
                    "nobody can be called: each of them costs more than summonerInitialMana");
    isReached("the Summoner", stage.summonerMaxLevelUpgrade, UnitOf(PlayerClassType::Summoner));
    for (const NPCSpawn& friendly : stage.npcSpawns)
        if (friendly.initLevel != 0) isReached(friendly.name, friendly.initLevel, UnitOf(friendly.classType));

    const int cards = SceneInfoData::SceneInfo().MaxSummonableAmt();  // as many as a stage has that says nothing
    if (stage.summonCardsAmt < 0 || stage.summonCardsAmt > cards)
        complain.Of(stage.summonCardsAmt, "a deck has up to " + std::to_string(cards) + " cards, not " +
                                              std::to_string(stage.summonCardsAmt));
    for (const auto& card : stage.cardUnlocks) {
        Awaits(ToText(card.classType), card.triggerName);
        if (!stage.UnitIsAllowedToSummon(card.classType))
            complain.Of(card, "the card of " + ToText(card.classType) + " is won in vain: he is no AllowedUnit");
    }
    for (auto skill = stage.allowableMainSkills.begin(); skill != stage.allowableMainSkills.end(); ++skill) {
        using enum ComponentType;
        if (*skill != Regen && *skill != Starfall && *skill != Trap)
            complain.Of(*skill, ToText(*skill) + " is no skill of the Summoner; there are Regen, Starfall, Trap");
        if (std::find(stage.allowableMainSkills.begin(), skill, *skill) != skill)
            complain.Of(*skill, ToText(*skill) + " stands twice among the skills");
    }
}

void StageCheck::ShowsSomething(const Tutorial& lesson, const ContentCheck::Complain& complain) {
    const bool isEnemy = lesson.type == TutorialType::NewEnemy;
    const auto pages = isEnemy ? std::vector{lesson.tutDetail} : lesson.tutDetails;
    if (pages.empty() || pages.front().title.empty())
        complain.Of(lesson, "\"" + lesson.name + "\" shows nothing: " +
                                (isEnemy ? "a NewEnemy has a tutDetail" : "an Info has tutDetails") + " with a title");
    for (const TutorialDetail& page : pages)
        if (!page.imageName.empty() && !Resources::Has(page.imagePath + "/" + page.imageName))
            complain("there is no picture " + page.imagePath + "/" + page.imageName, page.imageName);
}

/// Each shows something, once its time has come.
void StageCheck::LookAtLessons() const {
    for (const Tutorial& tutorial : stage.tutorials) {
        Awaits(tutorial.name, tutorial.triggerName);
        CanBeAwaited(tutorial.name, {{&tutorial.delay, "delay"}});
        ShowsSomething(tutorial, complain);
    }
    for (const MapPan& pan : stage.mapPans) {
        Awaits(pan.name, pan.trigger);
        if (pan.pans.empty()) complain.Of(pan, "\"" + pan.name + "\" shows nothing: it has no pans");
        CanBeAwaited(pan.name, {{&pan.time, "time"}});
        for (const MapPan::Pan& part : pan.pans) {
            StandsOnTheGround(pan.name, part.point);
            CanBeAwaited(pan.name, {{&part.time, "time"}, {&part.stayTime, "stayTime"}});
        }
    }
    for (const auto& music : stage.musicSwitch) Awaits(music.music, music.trigger);
    if (stage.lockMap.isLock) Awaits("lockMap", stage.lockMap.unlockTrigger);
}
