// Passes calls on to the parts of the battle.
#include "battlefield/GameController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/BattleLattice.h"
#include "battlefield/CategoryUpgrades.h"
#include "battlefield/DepthSorting.h"

namespace {

/// Returns a part of the running battle. Without a battle it returns a new, empty part.
template <class Part>
Part& OrNobody(const std::unique_ptr<Part>* part) {
    if (part && *part) return **part;
    static std::unique_ptr<Part> nobody;
    nobody = std::make_unique<Part>();
    return *nobody;
}

}  // namespace

CategoryUpgrades& GameController::TheUpgrades() {
    return OrNobody(gameController ? &gameController->upgrades : nullptr);
}
BattleCamera& GameController::TheCamera() { return OrNobody(gameController ? &gameController->camera : nullptr); }
DepthSorting& GameController::TheSorting() {
    return OrNobody(gameController ? &gameController->depthSorting : nullptr);
}
BattleLattice& GameController::TheLattice() { return OrNobody(gameController ? &gameController->lattice : nullptr); }

// ---- bought upgrades

const UpgradeSettings& GameController::WarriorUpgrades() { return TheUpgrades().Line(UnitCategoryUpgrade::WARRIOR); }
const UpgradeSettings& GameController::RangedUpgrades() { return TheUpgrades().Line(UnitCategoryUpgrade::RANGED); }
const UpgradeSettings& GameController::MagicUpgrades() { return TheUpgrades().Line(UnitCategoryUpgrade::MAGIC); }
const UpgradeSettings& GameController::StealthUpgrades() { return TheUpgrades().Line(UnitCategoryUpgrade::STEALTH); }
const UpgradeSettings& GameController::SkillUpgrades_A() { return TheUpgrades().Line(UnitCategoryUpgrade::SKILLA); }
const UpgradeSettings& GameController::SkillUpgrades_B() { return TheUpgrades().Line(UnitCategoryUpgrade::SKILLB); }
const UpgradeSettings& GameController::SkillUpgrades_C() { return TheUpgrades().Line(UnitCategoryUpgrade::SKILLC); }
int GameController::MaxUpgradeLevelCH() { return CategoryUpgrades::MaxUpgradeLevelCH(); }

// ---- the camera

void GameController::ReturnToSummoner() { TheCamera().ReturnToSummoner(); }
vec3 GameController::CameraFocusPos(vec3 focusPos) { return TheCamera().CameraFocusPos(focusPos); }
int GameController::CameraFocusTo(vec3 focusPos, float seconds, TweenOptions options, float stay) {
    return TheCamera().CameraFocusTo(focusPos, seconds, std::move(options), stay);
}
bool GameController::CamIsFocusingTo() { return TheCamera().CamIsFocusingTo(); }
bool GameController::IsCameraFocused(vec3 position, vec2 margin) {
    return TheCamera().IsCameraFocused(position, margin);
}
bool GameController::AllowCameraMove() { return TheCamera().AllowCameraMove(); }
void GameController::AllowCameraMove(bool allow) { TheCamera().AllowCameraMove(allow); }
bool GameController::AllowCameraScroll() { return TheCamera().AllowCameraScroll(); }
void GameController::AllowCameraScroll(bool allow) { TheCamera().AllowCameraScroll(allow); }
float GameController::minZoomPerc() { return BattleCamera::minZoomPerc(); }
float GameController::maxZoomPerc() { return BattleCamera::maxZoomPerc(); }

// ---- depth sorting

void GameController::AddCharacter(Object* character) { DepthSorting::AddCharacter(character); }
void GameController::RemoveCharacter(Object* character) { TheSorting().RemoveCharacter(character); }
void GameController::AddToMovingSprites(GroupSpriteController* group) { TheSorting().AddToMovingSprites(group); }
void GameController::RemoveFromMovingSprite(GroupSpriteController* group) {
    TheSorting().RemoveFromMovingSprite(group);
}
bool GameController::ForceAlignCharacter() { return TheSorting().forceAlignCharacter; }
void GameController::ForceAlignCharacter(bool force) { TheSorting().forceAlignCharacter = force; }
bool GameController::IsCrowded() { return TheSorting().isCrowded; }

// ---- standing places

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
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, const Points& forbidden) {
    return TheLattice().GetNearestBattlePoint(callerPos, radiusFromMidPoint, forbidden);
}
BattlePoint* GameController::GetNearestBattlePoint(vec3 callerPos, float radiusFromMidPoint, int dirRight, int dirUp,
                                                   BattlePoint* include) {
    return TheLattice().GetNearestBattlePoint(callerPos, radiusFromMidPoint, dirRight, dirUp, include);
}
BattlePoint* GameController::GetNearestSuitableBattlePoint(vec3 callerPos, float radiusFromMidPoint, vec3 pivot,
                                                           float radiusFromPivot, int dirRight, int dirUp,
                                                           BattlePoint* include) {
    return TheLattice().GetNearestSuitableBattlePoint(callerPos, radiusFromMidPoint, pivot, radiusFromPivot, dirRight,
                                                      dirUp, include);
}
BattlePoint* GameController::GetNearestBattlePoint_CheckObstacle(vec3 callerPos, float callerRadius,
                                                                 float radiusFromMidPoint) {
    return TheLattice().GetNearestBattlePoint_CheckObstacle(callerPos, callerRadius, radiusFromMidPoint);
}
GameController::Points GameController::GetSurroundBattlePoints(vec3 midPos, float radius) {
    return TheLattice().GetSurroundBattlePoints(midPos, radius);
}
GameController::Points GameController::GetSurroundBattlePoints(const BattlePoint* midPoint) {
    return TheLattice().GetSurroundBattlePoints(midPoint);
}
GameController::Points GameController::GetSurroundBattlePoints_Hex(const BattlePoint* midPoint, int height) {
    return TheLattice().GetSurroundBattlePoints_Hex(midPoint, height);
}
GameController::Points GameController::GetSurroundBattlePoints_Novak(const BattlePoint* midPoint) {
    return TheLattice().GetSurroundBattlePoints_Novak(midPoint);
}
GameController::Points GameController::GetSurroundBattlePoints_Summoner() {
    return TheLattice().GetSurroundBattlePoints_Summoner();
}
GameController::Points GameController::GetSurroundBattlePointsPlus(const BattlePoint* midPoint, float radius) {
    return TheLattice().GetSurroundBattlePointsPlus(midPoint, radius);
}

std::vector<std::unique_ptr<BattlePoint>> GameController::GetLocalSurroundBattlePoints() {
    return BattleLattice::GetLocalSurroundBattlePoints();
}
