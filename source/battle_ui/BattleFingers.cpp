#include "battle_ui/BattleFingers.h"

#include <algorithm>

#include "battle_ui/BattleOpening.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TapActions.h"
#include "battle_ui/Tut0Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiMainController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/BattleCamera.h"
#include "battlefield/DragLineController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/Values.h"
#include "battlefield/WaveLineController.h"
#include "core/AddMaths.h"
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
#include "things/ObstacleController.h"
#include "things/SwitchController.h"
#include "things/TrollTrapController.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(BattleFingers);

using State = GameController::State;
using Kind = Intent::Kind;

namespace {
constexpr float PICK_UP_RADIUS = 10;
constexpr float MIN_UNIT_DRAG_DISTANCE = 6;  // on the ground; a finger that moves less than this does not drag a unit
constexpr float FORBIDDEN_LINE_ALPHA = 0.5f;
constexpr float CARD_PLAY_HEIGHT = 0.4f;  // share of the screen height above which a dropped card is played
constexpr float LEVEL_CARD_X = 512, LEVEL_CARD_Z = -310;
constexpr const char *SUMMONER_STAYS_HINT = "You stay here. Drag a friend in front of you.",
                     *DRAG_LEVEL_CARD_HINT = "Drag it to your friend.";

/// The battlefield ignores touches while it is fading in, while the battle is paused, and while the deck selection
/// covers it.
bool IgnoresTouches() {
    const bool isDeckSelectionOpen =
        UiMenuController::PanelIsOpen(MenuPanel::Type::UnitSelect) && !UiUnitSelectionController::PanelIsHidden();
    return GameController::GameState() == State::Fade || GameController::GameIsPaused() || isDeckSelectionOpen;
}

/// Returns the middle of the unit's body as it is drawn. Crowded units are drawn beside their real positions.
vec3 DrawnBodyCentre(PlayerController* unit) {
    const BoxCollider* body = unit->ColliderComp();
    return (body ? body->WorldCenter() : unit->object->Position()) + FigureSpacing::DrawOffset(unit->object);
}

bool IsSummonerWalking() {
    const SummonerController* summoner = SummonerController::summoner;
    return summoner && summoner->IsWalkingWithSummoner();
}

void ShowDropGlow(bool isShow, vec2 fingerPos) {
    if (isShow) UiMainController::ReposGlowSprite(AddMaths::InputToUiPos(fingerPos, UISide::Center), 0);
    UiMainController::ShowGlowSprite(isShow);
}

void ShowOrderRefused(vec3 position) {
    UiMainController::ShowCancelSprite(AddMaths::ToUiPos_IPAD(position, UISide::Center));
}

void PutLevelCardBack() {
    UiInfoBarController::GlowSelectedUpgradeBtn(false);
    UiInfoBarController::ActiveUpgradeButton(nullptr);
    UiInfoBarController::ResetUpgradeButtons();
}

/// Tells the player why the tapped switch or obstacle does not react.
void ExplainTappedObject(vec3 hitPoint) {
    if (const SwitchController* tappedSwitch = SwitchController::FindAtTouch(hitPoint)) {
        if (tappedSwitch->CurrentState() == SwitchController::State::Inactive)
            UiHintController::ShowNow("It has its moment later.");
        if (tappedSwitch->HasFired()) UiHintController::ShowNow("It has had its moment.");
    } else if (ObstacleController::FindAtTouch(hitPoint)) {
        UiHintController::ShowNow("Your friends will break it open.");
    }
}

/// Whether the card of a unit's next level is played when the finger drops it here: well above the info bar, or on the
/// unit itself.
bool CanPlayCardAt(vec2 fingerPos) {
    if (fingerPos.y >= CARD_PLAY_HEIGHT * static_cast<float>(Screen::Height())) return true;
    const PlayerController* unit = GameController::HitObj_Player();
    const Camera* camera = Camera::Main();
    return unit && camera && unit->HitByTouch(camera->ScreenToWorld({fingerPos, 0}));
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
    if (pinch.phase == Pinch::Phase::Started) CancelTouch();
}
void BattleFingers::OnPaused(bool paused) {
    if (paused) CancelTouch();
}

// ---- finger down

void BattleFingers::OnFingerDown(const Finger& finger) {
    ignoredLastFinger = HoldsUnitOrButton() && touch.finger != finger.index;
    if (ignoredLastFinger) return;
    CancelTouch();
    if (IgnoresTouches()) return;
    touch = {.finger = finger.index};
    GameController::TheCamera().StopFollowing();
    touch.touchStartPos = touch.dragMapStartPos = finger.position;
    const vec3 hitPoint = touch.startOnGround = finger.ground;
    // A touch that picks up an item or taps a trap does nothing else.
    if (ItemController::CheckHit(hitPoint, PICK_UP_RADIUS) || TrollTrapController::CheckHit(hitPoint, PICK_UP_RADIUS))
        return;

    touch.canMoveCamera = true;
    if (GameController::HasEnded()) return;  // after the battle the player can only look around
    touch.rayHitObj = UiCamRaycastHitObj(finger.position);
    if (touch.rayHitObj) return BeginTouchOnInterface();
    const Object* character = FindTouchedCharacter(hitPoint);
    touch.selectedPlayer = character ? character->Get<PlayerController>() : nullptr;
    if (BeginTouchOnUnit()) return;
    BeginTouchOnEnemy(character ? character->Get<EnemyController>() : nullptr);
    if (finger.object) TapCountdownRings(hitPoint);
    if (SummonCardsPanel::IsAimingToUpgradeSummoner()) return;
    GameController::ClosePlayerStateUis();
    UiInfoBarController::ActiveUpgradeButton(nullptr);
}

void BattleFingers::BeginTouchOnInterface() {
    touch.canMoveCamera = false;
    if (UiInfoBarController::IsUpgradeBtn(touch.rayHitObj)) UiInfoBarController::ActiveUpgradeButton(touch.rayHitObj);
}

Object* BattleFingers::FindTouchedCharacter(vec3 hitPoint) {
    // A tap on a unit that is caught by a trap enemy is meant for the trap.
    if (const EnemyController* trap = EnemyTrapController::FindHoldingTrapAt(hitPoint)) return trap->object;
    const PlayerController* unit = PlayerController::SelectPlayer(hitPoint);
    const EnemyController* enemy = EnemyController::SelectEnemy(hitPoint);
    if (unit && enemy && enemy->HitByTouch(hitPoint).IsBetterThan(unit->HitByTouch(hitPoint))) unit = nullptr;
    if (unit) return unit->object;
    // While a lesson points at the ring of a waiting group, a touch means the ring and not the enemy inside it.
    const bool isRingTaught = Tut0Controller::TutIsOpen(Tut0Type::PointAtEnemyWaveWithTimer);
    const bool isInRing = enemy && enemy->CurrentState() == EnemyState::WaitThenFindTarget;
    return enemy && !(isRingTaught && isInRing) ? enemy->object : nullptr;
}

/// Returns true if the touch was meant for a unit, so that nothing else may react to it.
bool BattleFingers::BeginTouchOnUnit() {
    // If a card or a skill waits for its target, the touch chooses that target.
    const Kind kind = Intent::Current().kind;
    if (kind == Kind::Summon || kind == Kind::Aim) return false;
    if (touch.selectedPlayer) return SelectTouchedUnit();

    // A touch this close to a unit was probably meant for the unit, so it does not drag the map.
    const float nearbyRadius = Values::CancelCameraMove();
    for (const PlayerController* player : PlayerController::EnabledPlayers())
        if (AddMaths::GroundDistance(player->object->Position(), touch.startOnGround) <= nearbyRadius)
            touch.canMoveCamera = false;
    return false;
}

/// Returns true if nothing else may react to the touch: the unit is selected, or no unit takes orders now.
bool BattleFingers::SelectTouchedUnit() {
    const bool hasFightBegun = GameController::AfterEqualState(State::Start);
    const bool isLessonOpenBeforeFight = UiGameController::PanelIsOpen(Panel::PanelType::Tut0) && !hasFightBegun;
    touch.canMoveCamera = false;
    touch.beganDuringLevelUp = PlayerController::FollowersAreLevellingUp();
    if (isLessonOpenBeforeFight || GameController::GameState() == State::End || touch.beganDuringLevelUp) return true;
    TapActions::TapSelectPlayer(touch.selectedPlayer);
    PlayerController* unit = touch.selectedPlayer;
    if (unit != PlayerController::ChosenUnit()) return false;
    if (unit->CanTakeOrders() && IsSummonerWalking() && !SummonerController::CanReposition())
        SummonerController::CanReposition(/*openWheel=*/true);  // shows the slots to which the unit can move
    const bool canBeMoved = IsSummonerWalking() || MainController::CanTapRepos();
    if (canBeMoved) PlayerController::SetChosenToMoveUnit(unit);
    return true;
}

void BattleFingers::BeginTouchOnEnemy(EnemyController* enemy) {
    touch.selectedEnemy = enemy;
    if (!enemy) return BushesController::ShakeTouchedBush(touch.startOnGround);
    PlayerController* unit = PlayerController::SelectPlayer(touch.startOnGround);
    if (enemy->combatType == CombatType::Trap)
        enemy->object->Call("OnTapEnemyTrap");
    else if (unit && unit->HitByTouch(touch.startOnGround).IsDirect())
        touch.unitBehindEnemy = unit;
    const bool isSelected = enemy == GameController::HitObj_Enemy();
    if (isSelected) return;
    const bool isHiding = !enemy->IsAttackable() && enemy->ModIsUnitAttackAble() && !enemy->ActorIsActing();
    if (isHiding) {
        if (enemy->HasSpawnMode(EnemySpawnMode::Disguised) && !enemy->AssignedEnemySpawn()->isActivated)
            UiHintController::ShowNow("Nobody comes out yet.");
        return enemy->NudgeDisguisedEnemy();  // enough taps reveal the group
    }
    GameController::HitObj_Enemy(enemy);
}

/// Counts taps on the rings of waiting enemy groups. Enough taps on a ring make the group attack early. A tap beside
/// the ring undoes one of them.
void BattleFingers::TapCountdownRings(vec3 hitPoint) {
    for (EnemyController* enemy : EnemyController::WanderEnemies().All()) {
        WaveLineController* ring = enemy->life.waveLine;
        if (!ring || enemy->CurrentState() != EnemyState::WaitThenFindTarget) continue;
        ring->HP(ring->HP() + (ring->IsTouchedAt(hitPoint) ? -1 : 1));  // the number of taps that are still needed
        if (ring->HP() <= 0) enemy->FindTargetForEnemy_Wander_CancelDelay();
    }
}

// ---- finger move

void BattleFingers::StopCameraFollowing() const {
    if (!touch.firstDrag || touch.selectedPlayer || Intent::Current().kind > Kind::Order)
        GameController::TheCamera().StopFollowing();
}

void BattleFingers::OnFingerMove(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();
    const bool isDraggingButton = CheckRayHitObject(finger.position);
    const bool isOutsideMap = !finger.object;
    if (isDraggingButton || isOutsideMap) return CanDragMove(/*isDraggingUnit=*/false);
    StopCameraFollowing();
    if (CanDragMove()) UiInfoBarController::EnableUpgradeButtonsCollider(false);

    Object* touchedWidget = UiCamRaycastHitObj(finger.position);
    if (touchedWidget) {
        CanDragMove(/*isDraggingUnit=*/false);
        touch.canMoveCamera = false;
    }
    SelectUnitBehindEnemy(finger.ground);
    switch (Intent::Current().kind) {
        case Kind::Summon:
            return SummonCard::ActiveCardTap_Move(touchedWidget, finger.position, finger.ground);
        case Kind::LevelUp:
            SummonCard::ActiveCardTap_Move(touchedWidget, finger.position, finger.ground);
            break;
        case Kind::Aim:
            return SetUnsetActiveSkills(touchedWidget, finger.position, finger.ground);
        case Kind::Move:
            if (!touchedWidget) DragUnit(finger);
            return;
        default:
            break;
    }
    if (touch.canMoveCamera) DragMap(finger.position);
}

void BattleFingers::OnFingerStationary(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();
    const bool isDraggingButton = CheckRayHitObject(finger.position);
    const bool isOutsideMap = !finger.object;
    if (isDraggingButton || isOutsideMap) return CanDragMove(/*isDraggingUnit=*/false);
    StopCameraFollowing();
    switch (Intent::Current().kind) {
        case Kind::Aim:
            // The summoner keeps walking, so the target may have moved out of reach.
            SetUnsetActiveSkills(UiCamRaycastHitObj(finger.position), finger.position, finger.ground);
            break;
        case Kind::Move:
            if (CanDragMove()) DragUnit(finger);
            break;
        default:
            CanDragMove(/*isDraggingUnit=*/false);
    }
}

/// Drags the button on which the touch began: the dismiss button or the card of a unit's next level. Returns false if
/// the touch began elsewhere.
bool BattleFingers::CheckRayHitObject(vec2 fingerPos) {
    if (!touch.rayHitObj) return false;
    const Rect designScreen = UiMenuController::ManualScreenSize();
    if (touch.rayHitObj == UiInfoBarController::GetDismissButton()) {
        const float relativeOffset = (fingerPos.x - touch.touchStartPos.x) / static_cast<float>(Screen::Width());
        UiInfoBarController::ReposDismissButton(designScreen.width * relativeOffset);
        return true;
    }
    if (touch.rayHitObj != UiInfoBarController::ActiveUpgradeButton() || !UiInfoBarController::CanApplyUpgrade())
        return false;
    const float y = AddMaths::ConvertToRatio_IPAD(fingerPos, UISide::Center).y - designScreen.height;
    touch.rayHitObj->LocalPosition({LEVEL_CARD_X, std::max(y, UiInfoBarController::upgradeBtnPosY()), LEVEL_CARD_Z});
    UiInfoBarController::GlowSelectedUpgradeBtn(CanPlayCardAt(fingerPos));
    return true;
}

/// Selects the unit behind the touched enemy when the finger starts to drag, because enemies cannot be dragged.
void BattleFingers::SelectUnitBehindEnemy(vec3 hitPoint) {
    if (!touch.unitBehindEnemy || AddMaths::GroundDistance(hitPoint, touch.startOnGround) <= MIN_UNIT_DRAG_DISTANCE)
        return;
    touch.selectedEnemy = nullptr;
    touch.selectedPlayer = std::exchange(touch.unitBehindEnemy, nullptr);
    BeginTouchOnUnit();
}

void BattleFingers::DragUnit(const Finger& finger) {
    const bool areUnitsFrozen = GameController::SkipCharAction();
    if (UiInfoBarController::UpgradeIsSelected() || areUnitsFrozen) return;
    if (!touch.selectedPlayer || !FingerHasLeftUnit(finger.ground)) return;
    if (IsSummonerWalking()) {
        // The units walk with her, so they can only change to another slot beside her.
        const SummonSlot* slot = TapActions::GetSummonSlot(finger.position);
        const bool isOtherSlot = slot && slot != touch.selectedPlayer->AssignedSummonSlot();
        ShowDragTarget(finger.ground, isOtherSlot);
        return ShowDropGlow(isOtherSlot, finger.position);
    }
    ShowDragTarget(finger.ground, SummonerController::InMoveRangeExtra(finger.ground));  // the range and a small margin
    Lessons::Report(LessonEvent::UnitDragged);
}

bool BattleFingers::FingerHasLeftUnit(vec3 hitPoint) const {
    return CanDragMove() || (AddMaths::GroundDistance(hitPoint, touch.startOnGround) > MIN_UNIT_DRAG_DISTANCE &&
                             !touch.selectedPlayer->HitByTouch(hitPoint).IsDirect());
}

void BattleFingers::ShowDragTarget(vec3 position, bool isAllowed) {
    CanDragMove(/*isDraggingUnit=*/true);
    dragMoveVector = position;
    dragMoveAlpha = isAllowed ? 1 : FORBIDDEN_LINE_ALPHA;
    BattleOpening::HasActivity();
}

void BattleFingers::DragMap(vec2 fingerPos) {
    if (touch.firstDrag) {
        const float minDragPixels = Values::DragMap();
        if (glm::distance(fingerPos, touch.dragMapStartPos) <= minDragPixels) return;
        touch.dragMapStartPos = fingerPos;
        touch.firstDrag = false;
        GameController::TheCamera().SavePositionForDrag();
    }
    GameController::TheCamera().MoveCamera(touch.dragMapStartPos, fingerPos);
}

/// Sets whether the finger is dragging a unit. When the drag ends, its line and the glow disappear.
void BattleFingers::CanDragMove(bool isDraggingUnit) {
    if (_canDragMove && !isDraggingUnit) {
        UiMainController::ShowGlowSprite(false);
        DragLineController::CloseLine();
    }
    _canDragMove = isDraggingUnit;
}

/// Draws the line from the dragged unit to the place where it would go.
void BattleFingers::OnFrame() {
    // If the game moves the camera while the player drags the map, the drag starts anew where the camera stops.
    const bool isMovedByGame = GameController::TheCamera().StopCamMove();
    if (isMovedByGame) touch.firstDrag = true;
    if (!_canDragMove) return;
    const PlayerController* unit = PlayerController::ChosenToMoveUnit();
    if (!unit) return CanDragMove(/*isDraggingUnit=*/false);
    DragLineController::DrawLine(Helper::yZeroed(FigureSpacing::DrawnPosition(unit->object)),
                                 Helper::yZeroed(dragMoveVector), dragMoveAlpha);
}

// ---- finger up

void BattleFingers::OnFingerUp(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();
    CheckRayHitObject(finger.position);
    const bool wasDraggingUnit = CanDragMove();
    CanDragMove(/*isDraggingUnit=*/false);
    touch.finger = NO_FINGER;
    UiInfoBarController::EnableUpgradeButtonsCollider(true);
    if (auto* tappedSwitch = SwitchController::CheckInteraction(finger.ground, SwitchSpawn::TapType::FingerTap))
        tappedSwitch->TapCount(tappedSwitch->TapCount() - 1);          // the switch fires at 0
    if (!touch.selectedEnemy) GameController::NullfiedHitObj_Enemy();  // deselects the enemy

    switch (Intent::Current().kind) {
        case Kind::Summon:
        case Kind::LevelUp:
            SummonCard::ActiveCardTap_Up(UiCamRaycastHitObj(finger.position), finger.ground);
            break;
        case Kind::Aim:
            DisableSkillFlash(finger);  // uses the skill here, or cancels it
            break;
        default:
            if (!touch.rayHitObj) EndTouchOnBattlefield(finger, wasDraggingUnit);
            Intent::CancelAction();
    }
    if (touch.rayHitObj) EndTouchOnInterface(finger.position);
}

/// Uses the summoner's skill where the finger was lifted, or cancels it if that is not possible. In both cases the mark
/// for targets out of reach disappears.
void BattleFingers::DisableSkillFlash(const Finger& finger) {
    if (TapActions::UseSummonerSkill(finger.ground)) return;
    const bool isOnField = !UiCamRaycastHitObj(finger.position);
    const Skill* skill = SummonerController::GetSkillByType(SummonerController::CurrentActiveSkill());
    if (isOnField && skill && !TapActions::CanReachWithSkill(finger.ground))
        TapActions::ShowTooFar(skill->spellCastRadius);
    Intent::CancelAction();
    if (isOnField) ShowOrderRefused(finger.ground);
}

void BattleFingers::EndTouchOnInterface(vec2 fingerPos) {
    Object* button = touch.rayHitObj;
    touch.rayHitObj = nullptr;
    if (button == UiInfoBarController::GetDismissButton())
        UiInfoBarController::ResetDismissButton();  // counts as a tap on the button
    // The unit may have died while the finger held its card.
    if (button != UiInfoBarController::ActiveUpgradeButton()) return;
    if (!UiInfoBarController::CanApplyUpgrade()) return PutLevelCardBack();
    if (CanPlayCardAt(fingerPos)) {
        UiHintController::HideIfShown(DRAG_LEVEL_CARD_HINT);
        UiInfoBarController::GlowSelectedUpgradeBtn(false);
        return UiInfoBarController::ApplySelectedUpgrade(button);
    }
    PutLevelCardBack();
    if (IsTap(fingerPos)) UiHintController::ShowNow(DRAG_LEVEL_CARD_HINT);
}

bool BattleFingers::IsTap(vec2 fingerPos) const {
    const float maxTapPixels = Values::DragUnit();
    return glm::distance(fingerPos, touch.touchStartPos) <= maxTapPixels;
}

void BattleFingers::EndTouchOnBattlefield(const Finger& finger, bool wasDraggingUnit) {
    const bool isTap = IsTap(finger.position);
    const PlayerController* touchedUnit = touch.selectedPlayer;
    if (isTap && !touchedUnit && !touch.selectedEnemy) ExplainTappedObject(finger.ground);
    if (!isTap && touch.beganDuringLevelUp) return ShowOrderRefused(finger.ground);
    const bool areUnitsFrozen = SummonerController::IsLevellingUp() || GameController::SkipCharAction();
    if (areUnitsFrozen) return;

    const bool isInReach = SummonerController::InMoveRangeExtra(finger.ground);
    if (wasDraggingUnit && !IsSummonerWalking()) return SendDraggedUnit(finger, isInReach);
    if (wasDraggingUnit) {
        TapActions::TapReposPlayer(finger.position);  // sends the unit to the slot under the finger
        return;
    }
    if (touchedUnit && touchedUnit->IsSummoner() && !IsSummonerWalking() && FingerHasLeftUnit(finger.ground))
        UiHintController::ShowNow(SUMMONER_STAYS_HINT);
    if (touchedUnit && touchedUnit == PlayerController::ChosenUnit()) {
        // A tap on a selected unit that is on its way somewhere makes it stop.
        if (PlayerController* unit = PlayerController::ChosenToMoveUnit()) unit->ForceStopMoveToTarget(true);
        return;
    }
    if (!isInReach && isTap) GameController::DeselectCurrentPlayer();
}

void BattleFingers::SendDraggedUnit(const Finger& finger, bool isInReach) {
    PlayerController* unit = PlayerController::ChosenToMoveUnit();
    if (!unit) return;
    // While the summoner only stops to summon a unit, the other units stay with her.
    if (unit->IsWalkingWithSummoner() && !unit->IsGhost()) return ShowOrderRefused(finger.ground);
    if (!isInReach) SummonerController::FlashMoveRange();
    const bool isBackOnUnit = AddMaths::GroundDistance(finger.ground, DrawnBodyCentre(unit)) <= Values::DragUnit();
    if (isInReach && isBackOnUnit) return unit->ForceStopMoveToTarget(true);  // the unit stops where it is
    if (!isInReach || PlayerController::IsNearOtherFollowersMoveToPoint(finger.ground) ||
        unit->AtObstacleDirection(finger.ground))
        return ShowOrderRefused(finger.ground);
    PlayerController::ChosenToMoveTo(finger.ground);
    // Units that are starting an attack take no orders.
    const bool hasAcceptedOrder = unit->IsMovingAway() || unit->GetQueue();
    if (!hasAcceptedOrder) ShowOrderRefused(finger.ground);
    GameController::DeselectCurrentPlayer();
}

void BattleFingers::CancelTouch() {
    if (touch.finger == NO_FINGER) return;
    CanDragMove(/*isDraggingUnit=*/false);
    UiInfoBarController::EnableUpgradeButtonsCollider(true);
    if (touch.rayHitObj && touch.rayHitObj == UiInfoBarController::ActiveUpgradeButton()) PutLevelCardBack();
    if (!SummonCard::IsWaitingForTarget()) Intent::CancelAction();  // a card that was tapped still waits for its target
    touch = {};
}

// ---- interface and skills

/// Returns the part of the battle interface at this pixel, or null.
Object* BattleFingers::UiCamRaycastHitObj(vec2 tapPos) {
    const Camera* camera = UiGameController::UiCamera();
    if (!camera) return nullptr;
    const Hit hit = Contacts::Raycast(*camera, tapPos, UiGameController::Mask2dGUI());
    return hit && hit.object->tag == "2DGUI" ? hit.object : nullptr;
}

/// Aims the summoner's skill at the point under the finger. If the point is out of reach, a mark under the finger shows
/// it. `touchedWidget` is the part of the interface under the finger, or null.
void BattleFingers::SetUnsetActiveSkills(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint) {
    const bool canReach = !touchedWidget && TapActions::CanReachWithSkill(hitPoint);
    if (canReach)
        SummonerController::SetupActiveSkill(hitPoint);
    else
        SummonerController::UnsetActiveSkill();
    if (canReach || touchedWidget)
        Helper::SetActive(UiGameController::SkillSelectFlash(), false);
    else
        UiGameController::EnableSkillFlash(fingerPos);
}
