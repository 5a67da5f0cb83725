// Passes calls on to the parts of the battle.
#include "battlefield/GameController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/BattleLattice.h"
#include "battlefield/CategoryUpgrades.h"
#include "battlefield/DepthSorting.h"

namespace {

/// Returns a part of the running battle. Without a battle it returns a new, empty part.
template <class Part>
Part& OrEmptyPart(const std::unique_ptr<Part>* part) {
    if (part && *part) return **part;
    static std::unique_ptr<Part> emptyPart;
    emptyPart = std::make_unique<Part>();
    return *emptyPart;
}

}  // namespace

CategoryUpgrades& GameController::TheUpgrades() {
    return OrEmptyPart(gameController ? &gameController->upgrades : nullptr);
}
BattleCamera& GameController::TheCamera() { return OrEmptyPart(gameController ? &gameController->camera : nullptr); }
DepthSorting& GameController::TheSorting() {
    return OrEmptyPart(gameController ? &gameController->depthSorting : nullptr);
}
BattleLattice& GameController::TheLattice() { return OrEmptyPart(gameController ? &gameController->lattice : nullptr); }

// ---- bought upgrades

const UpgradeSettings& GameController::WarriorUpgrades() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::WARRIOR);
}
const UpgradeSettings& GameController::RangedUpgrades() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::RANGED);
}
const UpgradeSettings& GameController::MagicUpgrades() { return TheUpgrades().SettingsFor(UnitCategoryUpgrade::MAGIC); }
const UpgradeSettings& GameController::StealthUpgrades() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::STEALTH);
}
const UpgradeSettings& GameController::SkillUpgrades_A() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::SKILLA);
}
const UpgradeSettings& GameController::SkillUpgrades_B() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::SKILLB);
}
const UpgradeSettings& GameController::SkillUpgrades_C() {
    return TheUpgrades().SettingsFor(UnitCategoryUpgrade::SKILLC);
}
/// Returns the highest upgrade level that has an effect in a challenge ("CH").
int GameController::MaxUpgradeLevelCH() { return CategoryUpgrades::MaxUpgradeLevelCH(); }

// ---- the camera

void GameController::ReturnToSummoner() { TheCamera().ReturnToSummoner(); }
/// Returns the camera position nearest to `focusPos` at which the view shows nothing beyond the edge of the ground.
vec3 GameController::CameraFocusPos(vec3 focusPos) { return TheCamera().CameraFocusPos(focusPos); }
/// Moves the camera to `focusPos` within `seconds`, and keeps it there for `staySeconds`. Returns the id of the tween,
/// the animation that moves the camera.
int GameController::CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float staySeconds) {
    return TheCamera().CameraFocusTo(focusPos, seconds, std::move(options), staySeconds);
}
bool GameController::CamIsFocusingTo() { return TheCamera().CamIsFocusingTo(); }
bool GameController::IsCameraFocused(vec3 position, vec2 margin) {
    return TheCamera().IsCameraFocused(position, margin);
}
bool GameController::AllowCameraMove() { return TheCamera().AllowCameraMove(); }
void GameController::AllowCameraMove(bool isAllowed) { TheCamera().AllowCameraMove(isAllowed); }
/// Whether the player may zoom with two fingers.
bool GameController::AllowCameraScroll() { return TheCamera().AllowCameraScroll(); }
void GameController::AllowCameraScroll(bool isAllowed) { TheCamera().AllowCameraScroll(isAllowed); }
/// How near and how far the player can zoom: the visible height, as a fraction of the normal one.
float GameController::minZoomPerc() { return BattleCamera::minZoomPerc(); }
float GameController::maxZoomPerc() { return BattleCamera::maxZoomPerc(); }

// ---- depth sorting

void GameController::AddCharacter(Object* character) { DepthSorting::AddCharacter(character); }
void GameController::RemoveCharacter(Object* character) { TheSorting().RemoveCharacter(character); }
/// Tells the sorting that a figure has begun to move.
void GameController::AddToMovingSprites(GroupSpriteController* group) { TheSorting().AddToMovingSprites(group); }
/// Tells the sorting that a figure no longer moves.
void GameController::RemoveFromMovingSprite(GroupSpriteController* group) {
    TheSorting().RemoveFromMovingSprite(group);
}
/// Whether the figures are to be sorted ("aligned") by depth in the next frame.
bool GameController::ForceAlignCharacter() { return TheSorting().isPassRequested; }
void GameController::ForceAlignCharacter(bool sortInNextFrame) { TheSorting().isPassRequested = sortInNextFrame; }
/// Whether there is a fight, or figures are still drawn beside their real positions after one.
bool GameController::IsCrowded() { return TheSorting().isCrowded; }

// ---- battle points

/// Returns the points around the summoner on which characters stand in a fight.
GameController::Points GameController::BattlePoints() {
    Points points;
    for (const auto& point : TheLattice().BattlePoints()) points.push_back(point.get());
    return points;
}
void GameController::CalculateBattlePoints_Global() { TheLattice().CalculateBattlePoints_Global(); }
BattlePoint* GameController::GetBattlePoint(int index) { return TheLattice().GetBattlePoint(index); }
BattlePoint* GameController::GetBattlePoint(vec3 globalPos) { return TheLattice().GetBattlePoint(globalPos); }
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, const Points& points) {
    return TheLattice().GetNearestBattlePoint(callerPos, points);
}
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance,
                                                   const Points& excludedPoints) {
    return TheLattice().GetNearestBattlePoint(callerPos, maxSummonerDistance, excludedPoints);
}
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, float maxSummonerDistance, int requiredSideX,
                                                   int requiredSideZ, BattlePoint* alsoAllowedPoint) {
    return TheLattice().GetNearestBattlePoint(callerPos, maxSummonerDistance, requiredSideX, requiredSideZ,
                                              alsoAllowedPoint);
}
BattlePoint* GameController::GetNearestSuitableBattlePoint(vec3 callerPos, float maxSummonerDistance, vec3 pivot,
                                                           float maxPivotDistance, int requiredSideX, int requiredSideZ,
                                                           BattlePoint* alsoAllowedPoint) {
    return TheLattice().GetNearestSuitableBattlePoint(callerPos, maxSummonerDistance, pivot, maxPivotDistance,
                                                      requiredSideX, requiredSideZ, alsoAllowedPoint);
}
BattlePoint* GameController::GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float maxObstacleDistance,
                                                                 float maxSummonerDistance) {
    return TheLattice().GetNearestBattlePoint_CheckObstacle(callerPos, maxObstacleDistance, maxSummonerDistance);
}
GameController::Points GameController::GetSurroundBattlePoints(vec3 centre, float radius) {
    return TheLattice().GetSurroundBattlePoints(centre, radius);
}
GameController::Points GameController::GetSurroundBattlePoints(const BattlePoint* centrePoint) {
    return TheLattice().GetSurroundBattlePoints(centrePoint);
}
GameController::Points GameController::GetSurroundBattlePoints_Hex(const BattlePoint* centrePoint, int rowsAbove) {
    return TheLattice().GetSurroundBattlePoints_Hex(centrePoint, rowsAbove);
}
GameController::Points GameController::GetSurroundBattlePoints_Novak(const BattlePoint* centrePoint) {
    return TheLattice().GetSurroundBattlePoints_Novak(centrePoint);
}
GameController::Points GameController::GetSurroundBattlePoints_Summoner() {
    return TheLattice().GetSurroundBattlePoints_Summoner();
}
GameController::Points GameController::GetSurroundBattlePointsPlus(const BattlePoint* centrePoint,
                                                                   float maxSummonerDistance) {
    return TheLattice().GetSurroundBattlePointsPlus(centrePoint, maxSummonerDistance);
}

std::vector<std::unique_ptr<BattlePoint>> GameController::GetLocalSurroundBattlePoints() {
    return BattleLattice::GetLocalSurroundBattlePoints();
}
