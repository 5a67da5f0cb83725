#include "battle_ui/BattleFingers.h"

#include <algorithm>

#include "battle_ui/BattleOpening.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TapActions.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/DragLineController.h"
#include "battlefield/ElbowRoom.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/Values.h"
#include "battlefield/WaveLineController.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "enemies/EnemyTrapController.h"
#include "engine/draw/Screen.h"
#include "engine/input/Contacts.h"
#include "engine/input/Input.h"
#include "engine/interface/UISprite.h"
#include "things/BushesController.h"
#include "things/ItemController.h"
#include "things/SwitchController.h"
#include "things/TrollTrapController.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BattleFingers);

using State = GameController::State;
using TapState = GameController::TapState;

namespace {
constexpr float PICK_UP_RADIUS = 10;
constexpr float WAVE_RADIUS = 22;
constexpr float TREMBLES = 6;  // units that a finger may move on the ground before it drags a unit
constexpr float NOT_ALLOWED_ALPHA = 0.5f;
constexpr float APPLY_HEIGHT = 0.4f;  // of the screen: a card that is let go above it is played
constexpr float UPGRADE_X = 512, UPGRADE_Z = -310;

/// Nobody may touch the field: it is not there yet, it stands still, or the deck lies over it.
bool IsClosed() {
    const bool deckIsOpen =
        UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect) && !UiUnitSelectionController::PanelIsHidden();
    return GameController::GameState() == State::Fade || GameController::GameIsPaused() || deckIsOpen;
}

/// As one sees it.
vec3 BodyOf(PlayerController* unit) {
    const BoxCollider* body = unit->ColliderComp();
    return (body ? body->WorldCenter() : unit->object->Position()) + ElbowRoom::Aside(unit->object);
}

bool SummonerWalks() {
    const SummonerController* summoner = SummonerController::summoner;
    return summoner && summoner->IsWalkingWithSummoner();
}

/// The player may send it somewhere.
bool TakesOrders(const PlayerController* unit) { return unit && !unit->IsSummoner() && !unit->IsNPC(); }

void ShowGlow(bool isShow, vec2 fingerPos) {
    if (isShow) UiMainController::ReposGlowSprite(AddMaths::InputToUiPos(fingerPos, UISide::Center), 0);
    UiMainController::ShowGlowSprite(isShow);
}

void PutUpgradeBack() {
    UiInfoBarController::GlowSelectedUpgradeBtn(false);
    UiInfoBarController::ActiveUpgradeButton(nullptr);
    UiInfoBarController::ResetUpgradeButtons();
}

/// The card of a unit's next level may be dropped anywhere above the bar, and on the unit itself.
bool CanDropCard(vec2 fingerPos) {
    if (fingerPos.y >= APPLY_HEIGHT * static_cast<float>(Screen::Height())) return true;
    const PlayerController* unit = UiInfoBarController::SelectedPlayer();
    const Camera* camera = Camera::Main();
    return unit && camera && unit->HitBy(camera->ScreenToWorld({fingerPos, 0}));
}
}  // namespace

void BattleFingers::OnCreated() {
    Input::onFingerDown.Add(this, &BattleFingers::OnFingerDown);
    Input::onFingerMove.Add(this, &BattleFingers::OnFingerMove);
    Input::onFingerStationary.Add(this, &BattleFingers::OnFingerStationary);
    Input::onFingerUp.Add(this, &BattleFingers::OnFingerUp);
    Input::onPinch.Add(this, &BattleFingers::OnPinch);
}

void BattleFingers::OnPinch(const Pinch& pinch) {
    if (pinch.phase == Pinch::Phase::Started) LetGo();
}
void BattleFingers::OnPaused(bool paused) {
    if (paused) LetGo();
}

// ---- it lands

void BattleFingers::OnFingerDown(const Finger& finger) {
    isSecond = Holds() && touch.finger != finger.index;
    if (isSecond) return;
    LetGo();
    if (IsClosed()) return;
    touch = {.finger = finger.index};
    GameController::TheCamera().LoseFocus();
    GameController::TheCamera().RememberPlace();
    touch.touchStartPos = touch.dragMapStartPos = finger.position;
    const vec3 hitPoint = touch.landing = finger.ground;
    if (ItemController::CheckHit(hitPoint, PICK_UP_RADIUS) || TrollTrapController::CheckHit(hitPoint, PICK_UP_RADIUS))
        return;

    touch.canMoveCamera = true;
    touch.rayHitObj = UiCamRaycastHitObj(finger.position);
    if (touch.rayHitObj) return LandOnInterface();
    const Object* meant = Meant(hitPoint);
    touch.selectedPlayer = meant ? meant->Get<PlayerController>() : nullptr;
    if (LandOnPlayer()) return;
    LandOnEnemy(meant ? meant->Get<EnemyController>() : nullptr);
    if (finger.object) TapWaveLines(hitPoint);
    if (SummonCardsPanel::IsAimingToUpgradeSummoner()) return;
    GameController::ClosePlayerStateUis();
    UiInfoBarController::ActiveUpgradeButton(nullptr);
}

void BattleFingers::LandOnInterface() {
    touch.canMoveCamera = false;
    GameController::CurrentTapState(TapState::Normal);
    if (UiInfoBarController::IsUpgradeBtn(touch.rayHitObj)) UiInfoBarController::ActiveUpgradeButton(touch.rayHitObj);
}

Object* BattleFingers::Meant(vec3 hitPoint) {
    // Whoever stands on a trap that holds him waits for taps on the trap.
    if (const EnemyController* trap = EnemyTrapController::Holding(hitPoint)) return trap->object;
    const PlayerController* unit = PlayerController::SelectPlayer(hitPoint);
    const EnemyController* enemy = EnemyController::SelectEnemy(hitPoint);
    if (unit && enemy && enemy->HitBy(hitPoint).Beats(unit->HitBy(hitPoint))) unit = nullptr;
    if (unit) return unit->object;
    // While a lesson points at the ring of a waiting group, the ring is meant, and not who stands in it.
    const bool isRingTaught = Tut0Controller::TutIsOpen(Tut0Type::PointAtEnemyWaveWithTimer);
    const bool isInRing = enemy && enemy->CurrentState() == EnemyState::WaitThenFindTarget;
    return enemy && !(isRingTaught && isInRing) ? enemy->object : nullptr;
}

bool BattleFingers::LandOnPlayer() {
    const TapState state = GameController::CurrentTapState();
    if (state == TapState::Reposition) return touch.selectedPlayer;
    if (state != TapState::Normal) return false;
    if (touch.selectedPlayer) return TakeOrders();

    // A finger this near was meant for somebody.
    for (const PlayerController* player : PlayerController::EnabledPlayers())
        if (AddMaths::GroundDistance(player->object->Position(), touch.landing) <= Values::CancelCameraMove())
            touch.canMoveCamera = false;
    return false;
}

bool BattleFingers::TakeOrders() {
    const bool tutorialTalks =
        UiGameController::PanelIsOpen(Panel::PanelType::Tut0) && !GameController::AfterEqualState(State::Start);
    if (tutorialTalks || GameController::GameState() == State::End || PlayerController::FollowersAreLevellingUp())
        return true;
    const bool isNew = TapActions::TapSelectPlayer(touch.selectedPlayer);
    touch.canMoveCamera = false;
    PlayerController* unit = PlayerController::ChosenUnit();
    if (!unit) return false;
    if (!TakesOrders(unit)) return true;

    PlayerController::SetChosenToMoveUnit(nullptr);
    if (SummonerWalks()) {
        if (isNew) SummonerController::CanReposition(true);
    } else if (MainController::CanTapRepos()) {
        PlayerController::SetChosenToMoveUnit(unit);
    }
    GameController::CurrentTapState(TapState::Reposition);
    return true;
}

void BattleFingers::LandOnEnemy(EnemyController* enemy) {
    touch.selectedEnemy = enemy;
    if (!enemy) return BushesController::Touch(touch.landing);
    if (enemy->combatType == CombatType::Trap) enemy->object->Call("OnTapEnemyTrap");
    if (enemy == GameController::HitObj_Enemy()) return;
    if (!enemy->IsAttackable() && enemy->ModIsUnitAttackAble() && !enemy->ActorIsActing())
        return enemy->NudgeDisguisedEnemy();
    GameController::HitObj_Enemy(enemy);
    GameController::SelectHitObj_Player(nullptr);
    UiInfoBarController::InfoBarIsEnabled(true);
    UiInfoBarController::ChangeUiStats();
}

/// Taps on the ring of a waiting group bring it sooner; those beside it take that back.
void BattleFingers::TapWaveLines(vec3 hitPoint) {
    for (EnemyController* enemy : EnemyController::WanderEnemies().All()) {
        WaveLineController* ring = enemy->life.waveLine;
        if (!ring || enemy->CurrentState() != EnemyState::WaitThenFindTarget) continue;
        const bool isHit = AddMaths::IsWithin2dEllipse(hitPoint, enemy->AssignedEnemySpawn()->assignedSpawnPos,
                                                       WAVE_RADIUS, WAVE_RADIUS * Const::IsoPercentage, true);
        ring->HP(ring->HP() + (isHit ? -1 : 1));
        if (ring->HP() <= 0) enemy->FindTargetForEnemy_Wander_CancelDelay();
    }
}

// ---- it moves

void BattleFingers::OnFingerMove(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IsClosed()) return LetGo();
    if (CheckRayHitObject(finger.position) || !finger.object) return CanDragMove(false);
    GameController::TheCamera().LoseFocus();
    if (CanDragMove()) UiInfoBarController::EnableUpgradeButtonsCollider(false);

    Object* uiObj = UiCamRaycastHitObj(finger.position);
    SummonCard::ActiveCardTap_Move(uiObj, finger.position, finger.ground);
    if (uiObj) {
        CanDragMove(false);
        touch.canMoveCamera = false;
    }
    const TapState state = GameController::CurrentTapState();
    if (state == TapState::Normal)
        ShowGlow(SummonCardsPanel::IsAimingToUpgradeSummoner() && TapActions::InRangeToLevelUpSummoner(finger.ground),
                 finger.position);
    if (state == TapState::SummonUnit) touch.canMoveCamera = false;
    if (state == TapState::Reposition) {
        if (!PlayerController::FollowersAreWalkingWithSummoner() && SummonerController::InMoveRange(finger.ground))
            touch.canMoveCamera = false;
        if (!uiObj && DragUnit(finger)) return;
    }
    if (!SetUnsetActiveSkills(uiObj, finger.position, finger.ground) && touch.canMoveCamera) DragMap(finger.position);
}

void BattleFingers::OnFingerStationary(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IsClosed()) return LetGo();
    if (CheckRayHitObject(finger.position) || !finger.object) return CanDragMove(false);
    GameController::TheCamera().LoseFocus();
    switch (GameController::CurrentTapState()) {
        case TapState::UseSummonerSkill:
            // The summoner walks on: what was in reach may be so no more.
            SetUnsetActiveSkills(UiCamRaycastHitObj(finger.position), finger.position, finger.ground);
            break;
        case TapState::Reposition:
            if (CanDragMove()) DragUnit(finger);
            break;
        default:
            CanDragMove(false);
    }
}

bool BattleFingers::CheckRayHitObject(vec2 fingerPos) {
    if (!touch.rayHitObj) return false;
    const Rect design = UiMenuController::ManualScreenSize();
    if (touch.rayHitObj == UiInfoBarController::GetDismissButton()) {
        const float way = (fingerPos.x - touch.touchStartPos.x) / static_cast<float>(Screen::Width());
        UiInfoBarController::ReposDismissButton(design.width * way);
        return true;
    }
    if (touch.rayHitObj != UiInfoBarController::ActiveUpgradeButton() || !UiInfoBarController::CanApplyUpgrade())
        return false;
    const float y = AddMaths::ConvertToRatio_IPAD(fingerPos, UISide::Center).y - design.height;
    touch.rayHitObj->LocalPosition({UPGRADE_X, std::max(y, UiInfoBarController::upgradeBtnPosY()), UPGRADE_Z});
    UiInfoBarController::GlowSelectedUpgradeBtn(CanDropCard(fingerPos));
    return true;
}

bool BattleFingers::DragUnit(const Finger& finger) {
    PlayerController* unit = PlayerController::ChosenUnit();
    if (UiInfoBarController::UpgradeIsSelected() || GameController::SkipCharAction() || !touch.selectedPlayer)
        return false;
    if (!HasLeftUnit(finger.ground) || !TakesOrders(unit)) return false;
    if (SummonerWalks()) {
        const SummonSlot* slot = TapActions::GetSummonSlot(finger.position);
        const bool isAllowed = slot && unit && slot != unit->AssignedSummonSlot();
        DragUnitTo(finger.ground, isAllowed);
        ShowGlow(isAllowed, finger.position);
        return true;
    }
    DragUnitTo(finger.ground, SummonerController::InMoveRangeExtra(finger.ground));
    Lessons::Did(Deed::DraggedUnit);
    return true;
}

bool BattleFingers::HasLeftUnit(vec3 hitPoint) const {
    return CanDragMove() || (AddMaths::GroundDistance(hitPoint, touch.landing) > TREMBLES &&
                             !touch.selectedPlayer->HitBy(hitPoint).IsDirect());
}

void BattleFingers::DragUnitTo(vec3 place, bool isAllowed) {
    CanDragMove(true);
    dragMoveVector = place;
    dragMoveAlpha = isAllowed ? 1 : NOT_ALLOWED_ALPHA;
    BattleOpening::HasActivity();
}

void BattleFingers::DragMap(vec2 fingerPos) {
    if (touch.firstDrag) {
        if (glm::distance(fingerPos, touch.dragMapStartPos) <= Values::DragMap()) return;
        touch.dragMapStartPos = fingerPos;
        touch.firstDrag = false;
    }
    GameController::TheCamera().MoveCamera(touch.dragMapStartPos, fingerPos);
}

void BattleFingers::CanDragMove(bool drag) {
    if (_canDragMove && !drag) {
        UiMainController::ShowGlowSprite(false);
        DragLineController::CloseLine();
    }
    _canDragMove = drag;
}

/// Draws the line to where the dragged unit would go.
void BattleFingers::OnFrame() {
    if (!_canDragMove) return;
    const PlayerController* unit = PlayerController::ChosenUnit();
    if (!unit || unit->IsSummoner() || touch.finger == NOBODY) return CanDragMove(false);
    DragLineController::DrawLine(Helper::yZeroed(ElbowRoom::SeenAt(unit->object)), Helper::yZeroed(dragMoveVector),
                                 dragMoveAlpha);
}

// ---- it is lifted

void BattleFingers::OnFingerUp(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IsClosed()) return LetGo();
    CheckRayHitObject(finger.position);
    const bool wasDragged = CanDragMove();
    CanDragMove(false);
    touch.finger = NOBODY;
    UiInfoBarController::EnableUpgradeButtonsCollider(true);
    if (auto* tapped = SwitchController::CheckInteraction(finger.ground, SwitchSpawn::TapType::FingerTap))
        tapped->TapCount(tapped->TapCount() - 1);
    if (!touch.selectedEnemy) GameController::NullfiedHitObj_Enemy();

    Object* uiObj = UiCamRaycastHitObj(finger.position);
    SummonCard::ActiveCardTap_Up(uiObj, finger.position, finger.ground);
    UiGameController::DisableSkillFlash(finger.ground, uiObj);
    if (touch.rayHitObj) return LiftFromInterface(finger.position);
    if (!SummonerController::IsLevellingUp() && !GameController::SkipCharAction()) LiftFromField(finger, wasDragged);
    GameController::CurrentTapState(TapState::Normal);
}

void BattleFingers::LiftFromInterface(vec2 fingerPos) {
    Object* button = touch.rayHitObj;
    touch.rayHitObj = nullptr;
    if (button == UiInfoBarController::GetDismissButton()) UiInfoBarController::ResetDismissButton();
    if (button != UiInfoBarController::ActiveUpgradeButton()) return;
    if (!CanDropCard(fingerPos)) return PutUpgradeBack();
    UiInfoBarController::GlowSelectedUpgradeBtn(false);
    UiInfoBarController::ApplySelectedUpgrade(button);
}

void BattleFingers::LiftFromField(const Finger& finger, bool wasDragged) {
    const bool isInReach = SummonerController::InMoveRangeExtra(finger.ground);
    if (wasDragged && !SummonerWalks()) return OrderChosenUnit(finger, isInReach);
    if (wasDragged) {
        TapActions::TapReposPlayer(finger.position);
        return;
    }
    if (touch.selectedPlayer && touch.selectedPlayer == PlayerController::ChosenUnit()) {
        if (PlayerController* unit = PlayerController::ChosenToMoveUnit()) unit->ForceStopMoveToTarget(true);
        return;
    }
    const bool isTap = glm::distance(finger.position, touch.touchStartPos) <= Values::DragUnit();
    if (isInReach || !isTap || GameController::SkipCharAction()) return;
    GameController::DeselectCurrentPlayer();
    SummonerController::ShowSummonWheel(0);
}

void BattleFingers::OrderChosenUnit(const Finger& finger, bool isInReach) {
    PlayerController* unit = PlayerController::ChosenToMoveUnit();
    if (!unit) return;
    if (!isInReach) SummonerController::FlashMoveRange();
    if (isInReach && AddMaths::GroundDistance(finger.ground, BodyOf(unit)) <= Values::DragUnit())
        return unit->ForceStopMoveToTarget(true);
    if (!isInReach || PlayerController::IsNearOtherFollowersMoveToPoint(finger.ground) ||
        unit->AtObstacleDirection(finger.ground))
        return UiMainController::ShowCancelSprite(AddMaths::ToUiPos_IPAD(finger.ground, UISide::Center));
    PlayerController::ChosenToMoveTo(finger.ground);
    GameController::DeselectCurrentPlayer();
}

void BattleFingers::LetGo() {
    if (touch.finger == NOBODY) return;
    CanDragMove(false);
    UiInfoBarController::EnableUpgradeButtonsCollider(true);
    if (touch.rayHitObj && touch.rayHitObj == UiInfoBarController::ActiveUpgradeButton()) PutUpgradeBack();
    SummonCard::PutBack();
    if (SummonerController::IsSelectingTargetForSkill()) {
        Helper::SetActive(UiGameController::SkillSelectFlash(), false);
        SummonerController::DeselectCurrentSkill();
    }
    PlayerController::SetChosenToMoveUnit(nullptr);
    if (!SummonCard::ActiveCard()) GameController::CurrentTapState(TapState::Normal);
    touch = {};
}

// ---- the interface, and skills

Object* BattleFingers::UiCamRaycastHitObj(vec2 tapPos) {
    const Camera* camera = UiGameController::UiCamera();
    if (!camera) return nullptr;
    const Hit hit = Contacts::Cast(*camera, tapPos, UiGameController::Mask2dGUI());
    return hit && hit.object->tag == "2DGUI" ? hit.object : nullptr;
}

bool BattleFingers::SetUnsetActiveSkills(Object* uiObj, vec2 fingerPos, vec3 hitPoint) {
    if (!SummonerController::IsSelectingTargetForSkill()) return false;
    const bool canReach = !uiObj && TapActions::CanReachWithSkill(hitPoint);
    if (canReach)
        SummonerController::SetupActiveSkill(hitPoint);
    else
        SummonerController::UnsetActiveSkill();
    if (canReach || uiObj)
        Helper::SetActive(UiGameController::SkillSelectFlash(), false);
    else
        UiGameController::EnableSkillFlash(fingerPos);
    return true;
}
