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
// The card of a unit's next level is played if the finger drops it above this share of the screen's height.
constexpr float CARD_PLAY_HEIGHT = 0.4f;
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

/// Also true before the player presses the start button. False when the summoner has stopped to fight.
bool IsSummonerWalking() {
    const SummonerController* summoner = SummonerController::summoner;
    return summoner && summoner->IsWalkingWithSummoner();
}

void ShowDropGlow(bool isShown, vec2 fingerPos) {
    if (isShown) UiMainController::ReposGlowSprite(AddMaths::InputToUiPos(fingerPos, UISide::Center), 0);
    UiMainController::ShowGlowSprite(isShown);
}

void ShowOrderRefused(vec3 position) {
    UiMainController::ShowCancelSprite(AddMaths::ToUiPos_IPAD(position, UISide::Center));
}

void PutLevelCardBack() {
    UiInfoBarController::GlowSelectedUpgradeBtn(false);
    UiInfoBarController::ActiveUpgradeButton(nullptr);
    UiInfoBarController::ResetUpgradeButtons();
}

/// Tells the player why the switch or obstacle at this point does not react to a tap.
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

/// Reacts to what is under the finger: an item, a trap, the interface, a character or the ground.
void BattleFingers::OnFingerDown(const Finger& finger) {
    const bool isOtherFinger = touch.finger != finger.index;
    ignoredLastFinger = isOtherFinger && HoldsUnitOrButton();
    if (ignoredLastFinger) return;
    CancelTouch();  // the new touch replaces the old one
    if (IgnoresTouches()) return;
    touch = {.finger = finger.index};
    GameController::TheCamera().StopFollowing();
    touch.touchStartPos = touch.dragMapStartPos = finger.position;
    const vec3 hitPoint = touch.startOnGround = finger.ground;

    // Pick up an item, or tap a trap.
    const bool isOnItemOrTrap =
        ItemController::CheckHit(hitPoint, PICK_UP_RADIUS) || TrollTrapController::CheckHit(hitPoint, PICK_UP_RADIUS);
    if (isOnItemOrTrap) return;

    touch.canMoveCamera = true;
    if (GameController::HasEnded()) return;  // after the battle the player can select nothing

    // Touch a button or panel of the interface.
    touch.rayHitObj = UiCamRaycastHitObj(finger.position);
    if (touch.rayHitObj) return BeginTouchOnInterface();

    // Select a unit or an enemy.
    const Object* character = FindTouchedCharacter(hitPoint);
    touch.selectedPlayer = character ? character->Get<PlayerController>() : nullptr;
    const bool isMeantForUnit = BeginTouchOnUnit();
    if (isMeantForUnit) return;
    EnemyController* enemy = character ? character->Get<EnemyController>() : nullptr;
    BeginTouchOnEnemy(enemy);

    const bool isOnMap = finger.object;
    if (isOnMap) TapCountdownRings(hitPoint);

    // The summoner must stay chosen while the player uses the card for her next level.
    const bool mustStayChosen = SummonCardsPanel::IsAimingToUpgradeSummoner();
    if (mustStayChosen) return;
    GameController::ClosePlayerStateUis();              // the chosen unit no longer waits for orders
    UiInfoBarController::ActiveUpgradeButton(nullptr);  // lets go of the card for a unit's next level
}

void BattleFingers::BeginTouchOnInterface() {
    touch.canMoveCamera = false;
    if (UiInfoBarController::IsUpgradeBtn(touch.rayHitObj)) UiInfoBarController::ActiveUpgradeButton(touch.rayHitObj);
}

/// Returns the unit or enemy that the player probably means with a touch at this point, or null. Does not select it.
Object* BattleFingers::FindTouchedCharacter(vec3 hitPoint) {
    // A tap on a unit that is caught by a trap enemy is meant for the trap.
    if (const EnemyController* trap = EnemyTrapController::FindHoldingTrapAt(hitPoint)) return trap->object;
    const PlayerController* unit = PlayerController::SelectPlayer(hitPoint);  // the unit at this point, or null
    const EnemyController* enemy = EnemyController::SelectEnemy(hitPoint);    // the enemy at this point, or null
    const bool isEnemyHitBetter = unit && enemy && enemy->HitByTouch(hitPoint).IsBetterThan(unit->HitByTouch(hitPoint));
    if (unit && !isEnemyHitBetter) return unit->object;
    if (!enemy) return nullptr;
    // Enemies that wait before they attack stand in a ring, which the player can tap. While a lesson explains this, a
    // touch on such an enemy is meant for its ring.
    const bool isRingTaught = Tut0Controller::TutIsOpen(Tut0Type::PointAtEnemyWaveWithTimer);
    const bool isInRing = enemy->CurrentState() == EnemyState::WaitThenFindTarget;
    return isRingTaught && isInRing ? nullptr : enemy->object;
}

/// Selects the touched unit, if any. Returns true if the touch must have no other effect.
bool BattleFingers::BeginTouchOnUnit() {
    const Kind kind = Intent::Current().kind;
    const bool choosesTarget = kind == Kind::Summon || kind == Kind::Aim;  // for a unit's card or a skill
    if (choosesTarget) return false;
    const bool isUnitTouched = touch.selectedPlayer;  // even if the unit is not selected yet
    if (isUnitTouched) return SelectTouchedUnit();

    // The player may have just missed a unit, so a touch near a unit does not drag the map.
    const float nearbyRadius = Values::CancelCameraMove();  // in world units
    for (const PlayerController* player : PlayerController::EnabledPlayers())
        if (AddMaths::GroundDistance(player->object->Position(), touch.startOnGround) <= nearbyRadius)
            touch.canMoveCamera = false;
    return false;
}

/// Selects the touched unit, so that the finger can drag it. Returns true if the touch must have no other effect. There
/// are three cases:
/// - Units take no orders now, for example during a level-up: selects nothing, and returns true.
/// - A new unit card is being shown: selects nothing, and returns false. The touch can then shake a bush, for example.
/// - Otherwise: selects the unit, and returns true.
bool BattleFingers::SelectTouchedUnit() {
    touch.canMoveCamera = false;
    touch.beganDuringLevelUp = PlayerController::FollowersAreLevellingUp();
    const bool hasFightBegun = GameController::AfterEqualState(State::Start),
               hasFightEnded = GameController::GameState() == State::End;
    const bool isLessonOpenBeforeFight = UiGameController::PanelIsOpen(Panel::PanelType::Tut0) && !hasFightBegun;
    const bool canGiveOrders = !isLessonOpenBeforeFight && !hasFightEnded && !touch.beganDuringLevelUp;
    if (!canGiveOrders) return true;

    PlayerController* unit = touch.selectedPlayer;
    TapActions::TapSelectPlayer(unit);
    const bool isSelected = unit == PlayerController::ChosenUnit();
    if (!isSelected) return false;  // refused while a new unit card is being shown

    // While the summoner walks, the player can send the unit to another place beside her. CanReposition() returns
    // whether these places are marked on the ground. With `true`, the function marks them.
    const bool arePlacesMarked = SummonerController::CanReposition();
    const bool canChangePlace = unit->CanTakeOrders() && IsSummonerWalking();
    if (canChangePlace && !arePlacesMarked) SummonerController::CanReposition(/*openWheel=*/true);

    // While the summoner stands still, a setting decides whether the player can drag units.
    const bool canBeDragged = IsSummonerWalking() || MainController::CanTapRepos();
    if (canBeDragged) PlayerController::SetChosenToMoveUnit(unit);
    return true;
}

/// Called when the finger comes down. `enemy` is the touched enemy, or null.
/// - Without an enemy, shakes the touched bush, if there is one.
/// - A hidden enemy cannot be selected. If the enemy is disguised, enough taps reveal its group.
/// - Any other enemy is selected. If the enemy is a trap, enough taps also free the units that the trap holds.
void BattleFingers::BeginTouchOnEnemy(EnemyController* enemy) {
    touch.selectedEnemy = enemy;
    if (!enemy) return BushesController::ShakeTouchedBush(touch.startOnGround);

    PlayerController* unitAtSamePoint = PlayerController::SelectPlayer(touch.startOnGround);  // or null
    const bool isTrap = enemy->combatType == CombatType::Trap;
    if (isTrap) enemy->object->Call("OnTapEnemyTrap");  // counts the tap

    // Enemies cannot be dragged. If the finger starts to drag, a unit at the same point is selected instead.
    const bool isAlsoOnUnit = !isTrap && unitAtSamePoint && unitAtSamePoint->HitByTouch(touch.startOnGround).IsDirect();
    if (isAlsoOnUnit) touch.unitBehindEnemy = unitAtSamePoint;

    const bool isAlreadySelected = enemy == GameController::HitObj_Enemy();
    if (isAlreadySelected) return;

    // The player can select an enemy in three cases:
    // - Units can attack the enemy now.
    // - The enemy is protected from attacks for a while, as some bosses are.
    // - The enemy takes part in a scripted event.
    const bool isProtected = !enemy->ModIsUnitAttackAble();
    const bool canBeSelected = enemy->IsAttackable() || isProtected || enemy->ActorIsActing();
    if (canBeSelected) return GameController::HitObj_Enemy(enemy);  // selects the enemy

    // In all other cases, the enemy is hidden. Taps can reveal a disguised enemy, but only after its group has been
    // activated.
    const bool isDisguised = enemy->HasSpawnMode(EnemySpawnMode::Disguised);
    const bool isTooEarly = isDisguised && !enemy->AssignedEnemySpawn()->isActivated;
    if (isTooEarly) UiHintController::ShowNow("Nobody comes out yet.");
    enemy->NudgeDisguisedEnemy();  // counts the tap, unless it is too early
}

/// A ring can surround an enemy group that waits before it attacks. After two taps on its ring, the group attacks
/// early. `HP` is the number of taps that a ring still needs: 2 at first, one less after a tap on the ring, and one
/// more after a tap anywhere else on the map, but never more than 2.
void BattleFingers::TapCountdownRings(vec3 hitPoint) {
    for (EnemyController* enemy : EnemyController::WanderEnemies().All()) {
        WaveLineController* ring = enemy->life.waveLine;
        if (!ring || enemy->CurrentState() != EnemyState::WaitThenFindTarget) continue;
        const int tapsStillNeeded = ring->HP() + (ring->IsTouchedAt(hitPoint) ? -1 : 1);
        ring->HP(tapsStillNeeded);                                                 // stores 2 if the number is 3
        if (tapsStillNeeded <= 0) enemy->FindTargetForEnemy_Wander_CancelDelay();  // the group attacks now
    }
}

// ---- finger move

void BattleFingers::StopCameraFollowing() const {
    if (!touch.firstDrag || touch.selectedPlayer || Intent::Current().kind > Kind::Order)
        GameController::TheCamera().StopFollowing();
}

/// Called when the finger moves. Drags what the finger holds: a card, a skill, a unit or the map.
void BattleFingers::OnFingerMove(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();

    // A unit can only be dragged over the map. While the finger is somewhere else, the drag pauses.
    const auto pauseUnitDrag = [this] { CanDragMove(/*isDraggingUnit=*/false); };
    const bool holdsInfoBarButton = CheckRayHitObject(finger.position);  // also moves the button if it is a card
    const bool isOutsideMap = !finger.object;
    if (holdsInfoBarButton || isOutsideMap) return pauseUnitDrag();

    StopCameraFollowing();
    const bool isDraggingUnit = CanDragMove();
    if (isDraggingUnit) UiInfoBarController::EnableUpgradeButtonsCollider(false);  // the finger may pass over the cards

    Object* touchedWidget = UiCamRaycastHitObj(finger.position);  // the button or panel under the finger, or null
    if (touchedWidget) {
        pauseUnitDrag();
        touch.canMoveCamera = false;
    }

    // If the touch began on an enemy in front of a unit, the player means the unit, because enemies cannot be dragged.
    SelectUnitBehindEnemy(finger.ground);

    switch (Intent::Current().kind) {
        case Kind::Summon:  // the finger holds the card of a new unit
            return SummonCard::ActiveCardTap_Move(touchedWidget, finger.position, finger.ground);
        case Kind::LevelUp:  // the card for the summoner's next level; the player can drag the map, too
            SummonCard::ActiveCardTap_Move(touchedWidget, finger.position, finger.ground);
            break;
        case Kind::Aim:  // a skill
            return SetUnsetActiveSkills(touchedWidget, finger.position, finger.ground);
        case Kind::Move:  // a unit
            if (!touchedWidget) DragUnit(finger);
            return;
        default:  // nothing, so the finger drags the map
            break;
    }
    if (touch.canMoveCamera) DragMap(finger.position);
}

/// Called in every frame while the finger rests on the screen. Checks again whether the dragged unit or the skill can
/// reach this point, because the summoner may have walked on.
void BattleFingers::OnFingerStationary(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();

    const bool isUsedByInfoBar = CheckRayHitObject(finger.position);  // moves the held card, if there is one
    const bool isOutsideMap = !finger.object;
    if (isUsedByInfoBar || isOutsideMap) return CanDragMove(/*isDraggingUnit=*/false);
    StopCameraFollowing();

    const bool isDraggingUnit = CanDragMove();
    switch (Intent::Current().kind) {
        case Kind::Aim:  // the player aims a skill
            SetUnsetActiveSkills(UiCamRaycastHitObj(finger.position), finger.position, finger.ground);
            break;
        case Kind::Move:  // the player moves a unit
            if (isDraggingUnit) DragUnit(finger);
            break;
        default:  // no unit is being moved
            CanDragMove(/*isDraggingUnit=*/false);
    }
}

/// Called again and again until the finger is lifted. Returns true if the finger holds one of these two buttons of the
/// info bar:
/// - The dismiss button: shows the question whether to dismiss the unit.
/// - The card of the unit's next level, if the player can buy the level: moves the card with the finger.
bool BattleFingers::CheckRayHitObject(vec2 fingerPos) {
    Object* heldButton = touch.rayHitObj;  // the button or panel where the touch began, or null
    if (!heldButton) return false;

    const Rect screen = UiMenuController::ManualScreenSize();  // in units of the interface
    if (heldButton == UiInfoBarController::GetDismissButton()) {
        // Despite its name, ReposDismissButton does not move the button. It shows the question, and ignores the offset.
        const float relativeOffset = (fingerPos.x - touch.touchStartPos.x) / static_cast<float>(Screen::Width());
        UiInfoBarController::ReposDismissButton(screen.width * relativeOffset);
        return true;
    }

    const bool isLevelCard = heldButton == UiInfoBarController::ActiveUpgradeButton();
    if (!isLevelCard || !UiInfoBarController::CanApplyUpgrade()) return false;

    // The card moves up and down with the finger, but never below its usual place. Its y is 0 at the upper edge of the
    // screen and -768 at the lower edge.
    const float fingerHeight =
        AddMaths::ConvertToRatio_IPAD(fingerPos, UISide::Center).y;  // units above the lower edge
    const float fingerY = fingerHeight - screen.height;
    const float usualCardY = UiInfoBarController::upgradeBtnPosY();
    heldButton->LocalPosition({LEVEL_CARD_X, std::max(fingerY, usualCardY), LEVEL_CARD_Z});
    UiInfoBarController::GlowSelectedUpgradeBtn(CanPlayCardAt(fingerPos));  // the card glows where it can be dropped
    return true;
}

/// Selects the unit behind the touched enemy when the finger starts to drag, because enemies cannot be dragged.
void BattleFingers::SelectUnitBehindEnemy(vec3 hitPoint) {
    const bool isDragging = AddMaths::GroundDistance(hitPoint, touch.startOnGround) > MIN_UNIT_DRAG_DISTANCE;
    if (!touch.unitBehindEnemy || !isDragging) return;
    touch.selectedEnemy = nullptr;
    touch.selectedPlayer = std::exchange(touch.unitBehindEnemy, nullptr);
    BeginTouchOnUnit();
}

/// Shows whether the touched unit can go to where the finger is. Does nothing until the finger has left the unit.
void BattleFingers::DragUnit(const Finger& finger) {
    const bool areUnitsFrozen = GameController::SkipCharAction();  // during a level-up or while a card is revealed
    const bool holdsLevelCard = UiInfoBarController::UpgradeIsSelected();
    if (areUnitsFrozen || holdsLevelCard) return;
    if (!touch.selectedPlayer || !FingerHasLeftUnit(finger.ground)) return;
    if (IsSummonerWalking()) {
        // The units walk with her, so they can only change to another slot beside her.
        const SummonSlot* slot = TapActions::GetSummonSlot(finger.position);
        const bool isOtherSlot = slot && slot != touch.selectedPlayer->AssignedSummonSlot();
        ShowDragTarget(finger.ground, isOtherSlot);
        return ShowDropGlow(isOtherSlot, finger.position);  // a glow under the finger
    }
    const bool isInReach = SummonerController::InMoveRangeExtra(finger.ground);  // the move range and a small margin
    ShowDragTarget(finger.ground, isInReach);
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
    BattleOpening::HasActivity();  // the hidden start button does not come back during the drag
}

/// Moves the map with the finger. The map stays until the finger has come some way, so that a tap does not shake it.
void BattleFingers::DragMap(vec2 fingerPos) {
    if (touch.firstDrag) {
        const float minDragPixels = Values::DragMap();
        if (glm::distance(fingerPos, touch.dragMapStartPos) <= minDragPixels) return;
        touch.dragMapStartPos = fingerPos;  // so that the map does not jump
        touch.firstDrag = false;
        GameController::TheCamera().SavePositionForDrag();
    }
    GameController::TheCamera().MoveCamera(touch.dragMapStartPos, fingerPos);
}

/// Sets whether the finger is dragging a unit. When the drag ends, the line to its target and the glow disappear.
void BattleFingers::CanDragMove(bool isDraggingUnit) {
    if (_canDragMove && !isDraggingUnit) {
        UiMainController::ShowGlowSprite(false);
        DragLineController::CloseLine();
    }
    _canDragMove = isDraggingUnit;
}

/// Does two separate things in each frame:
/// - If the player cannot drag the map now, his next drag of the map starts anew.
/// - If the player drags a unit, draws a line from the unit to the place where the unit would go.
void BattleFingers::OnFrame() {
    // The map.
    const bool isMapDragBlocked = GameController::TheCamera().StopCamMove();  // during a pinch, for example
    if (isMapDragBlocked) touch.firstDrag = true;

    // The dragged unit.
    const bool isDraggingUnit = CanDragMove();
    if (!isDraggingUnit) return;
    const PlayerController* unit = PlayerController::ChosenToMoveUnit();
    if (!unit) return CanDragMove(/*isDraggingUnit=*/false);
    const vec3 lineStart = FigureSpacing::DrawnPosition(unit->object), lineEnd = dragMoveVector;
    DragLineController::DrawLine(Helper::yZeroed(lineStart), Helper::yZeroed(lineEnd), dragMoveAlpha);
}

// ---- finger up

/// Called when the finger is lifted. Uses what the finger held, or puts it back.
void BattleFingers::OnFingerUp(const Finger& finger) {
    if (finger.index != touch.finger) return;
    if (IgnoresTouches()) return CancelTouch();

    CheckRayHitObject(finger.position);  // moves a held card for the last time
    const bool wasDraggingUnit = CanDragMove();
    CanDragMove(/*isDraggingUnit=*/false);
    touch.finger = NO_FINGER;
    UiInfoBarController::EnableUpgradeButtonsCollider(true);

    // Some switches on the battlefield fire after enough taps. Lifting the finger there counts as a tap, even after a
    // drag.
    if (auto* touchedSwitch = SwitchController::CheckInteraction(finger.ground, SwitchSpawn::TapType::FingerTap)) {
        const int tapsStillNeeded = touchedSwitch->TapCount() - 1;
        touchedSwitch->TapCount(tapsStillNeeded);
    }

    const bool beganOnEnemy = touch.selectedEnemy;
    if (!beganOnEnemy) GameController::NullfiedHitObj_Enemy();  // deselects the enemy that was selected before

    switch (Intent::Current().kind) {
        case Kind::Summon:   // the finger held the card of a new unit
        case Kind::LevelUp:  // the card for the summoner's next level
            SummonCard::ActiveCardTap_Up(UiCamRaycastHitObj(finger.position), finger.ground);
            break;
        case Kind::Aim:  // a skill
            DisableSkillFlash(finger);
            break;
        default:  // a unit, or nothing
            const bool beganOnBattlefield = !touch.rayHitObj;
            if (beganOnBattlefield) EndTouchOnBattlefield(finger, wasDraggingUnit);
            Intent::CancelAction();  // ends the drag of a unit
    }

    // In the info bar, the finger may have held the dismiss button, or the card of a unit's next level.
    const bool beganOnInterface = touch.rayHitObj;
    if (beganOnInterface) EndTouchOnInterface(finger.position);
}

/// Called when the finger is lifted while the player aims a skill of the summoner. Uses the skill at this point, or
/// cancels the skill if that is not possible. Despite its name, this function is about the skill itself.
void BattleFingers::DisableSkillFlash(const Finger& finger) const {
    const Object* touchedWidget = UiCamRaycastHitObj(finger.position);
    // A skill has to be dragged from its button. A tap on the button must not use it on the ground behind.
    const bool isTapOnButton = touchedWidget && touchedWidget == touch.rayHitObj.Get();
    const bool isUsed = !isTapOnButton && TapActions::UseSummonerSkill(finger.ground);
    if (isUsed) return;
    const bool isOnField = !touchedWidget;
    const Skill* skill = SummonerController::GetSkillByType(SummonerController::CurrentActiveSkill());
    const bool isTooFar = !TapActions::CanReachWithSkill(finger.ground);
    if (isOnField && skill && isTooFar) TapActions::ShowTooFar(skill->spellCastRadius);
    Intent::CancelAction();                          // the player no longer aims the skill
    if (isOnField) ShowOrderRefused(finger.ground);  // marks the point with a cross
}

/// Called when the finger is lifted after a touch that began on a button or panel. Only two buttons matter here:
/// - The dismiss button: the second tap dismisses the selected unit.
/// - The card of the unit's next level: the player buys the level when he drops the card on the battlefield.
void BattleFingers::EndTouchOnInterface(vec2 fingerPos) {
    Object* button = touch.rayHitObj;
    touch.rayHitObj = nullptr;
    const bool isDismissButton = button == UiInfoBarController::GetDismissButton();
    if (isDismissButton) UiInfoBarController::ResetDismissButton();  // despite its name, counts one tap

    const bool isLevelCard = button == UiInfoBarController::ActiveUpgradeButton();
    if (!isLevelCard) return;
    const bool canBuyLevel = UiInfoBarController::CanApplyUpgrade();
    if (!canBuyLevel) return PutLevelCardBack();

    const bool isDroppedOnBattlefield = CanPlayCardAt(fingerPos);
    if (!isDroppedOnBattlefield) {
        PutLevelCardBack();
        if (IsTap(fingerPos)) UiHintController::ShowNow(DRAG_LEVEL_CARD_HINT);
        return;
    }
    UiHintController::HideIfShown(DRAG_LEVEL_CARD_HINT);
    UiInfoBarController::GlowSelectedUpgradeBtn(false);
    UiInfoBarController::ApplySelectedUpgrade(button);  // buys the level
}

bool BattleFingers::IsTap(vec2 fingerPos) const {
    const float maxTapPixels = Values::DragUnit();
    return glm::distance(fingerPos, touch.touchStartPos) <= maxTapPixels;
}

/// Called when the finger is lifted after a touch that began on the battlefield. There are three main cases:
/// - The player has dragged a unit: sends the unit to where the finger was lifted.
/// - The player has only touched the selected unit: cancels the unit's last move order.
/// - The player has tapped far from the summoner: deselects the selected unit.
void BattleFingers::EndTouchOnBattlefield(const Finger& finger, bool wasDraggingUnit) {
    const bool isTap = IsTap(finger.position);
    const PlayerController* touchedUnit = touch.selectedPlayer;
    const bool isOnCharacter = touchedUnit || touch.selectedEnemy;
    if (isTap && !isOnCharacter) ExplainTappedObject(finger.ground);

    // Units take no orders during a level-up, and while a new unit card is being shown.
    const bool isDragDuringLevelUp = !isTap && touch.beganDuringLevelUp;
    if (isDragDuringLevelUp) return ShowOrderRefused(finger.ground);
    const bool areUnitsFrozen = SummonerController::IsLevellingUp() || GameController::SkipCharAction();
    if (areUnitsFrozen) return;

    // The player has dragged a unit. While the summoner walks, the unit can only go to another place beside her.
    const bool isNearSummoner = SummonerController::InMoveRangeExtra(finger.ground);
    if (wasDraggingUnit) {
        if (!IsSummonerWalking()) return SendDraggedUnit(finger, isNearSummoner);
        TapActions::TapReposPlayer(finger.position);  // sends the unit to the place under the finger
        return;
    }

    // The player may have tried to drag the summoner. While she stands still, a hint tells him that this is impossible.
    const bool isStandingSummoner = touchedUnit && touchedUnit->IsSummoner() && !IsSummonerWalking();
    if (isStandingSummoner && FingerHasLeftUnit(finger.ground)) UiHintController::ShowNow(SUMMONER_STAYS_HINT);

    // The player has only touched the selected unit.
    const bool isOnSelectedUnit = touchedUnit && touchedUnit == PlayerController::ChosenUnit();
    if (isOnSelectedUnit) {
        PlayerController* movableUnit = PlayerController::ChosenToMoveUnit();  // the same unit, or null if it must stay
        if (movableUnit) movableUnit->ForceStopMoveToTarget(/*stop=*/true);    // cancels its last move order
        return;
    }

    // The player has tapped far from the summoner.
    if (isTap && !isNearSummoner) GameController::DeselectCurrentPlayer();
}

/// Sends the dragged unit to where the finger was lifted. If the unit cannot go there, shows a cross at this point.
/// `isInReach` tells whether the point is near enough to the summoner.
void BattleFingers::SendDraggedUnit(const Finger& finger, bool isInReach) {
    PlayerController* unit = PlayerController::ChosenToMoveUnit();
    if (!unit) return;

    // The player can send a unit that has joined the fight. He can also send a ghost, which is a fallen unit.
    const bool hasJoinedFight = !unit->IsWalkingWithSummoner();
    const bool canBeSent = hasJoinedFight || unit->IsGhost();
    if (!canBeSent) return ShowOrderRefused(finger.ground);
    if (!isInReach) {
        SummonerController::FlashMoveRange();  // flashes the ring that shows how far units can go
        return ShowOrderRefused(finger.ground);
    }

    // If the player drops the unit where it stands, he cancels its last move order.
    const float minDistance = Values::DragUnit();  // in world units
    const bool isDroppedOnItself = AddMaths::GroundDistance(finger.ground, DrawnBodyCentre(unit)) <= minDistance;
    if (isDroppedOnItself) return unit->ForceStopMoveToTarget(/*stop=*/true);

    const bool isPlaceTaken = PlayerController::IsNearOtherFollowersMoveToPoint(finger.ground);
    const bool isBehindObstacle = unit->AtObstacleDirection(finger.ground);
    if (isPlaceTaken || isBehindObstacle) return ShowOrderRefused(finger.ground);

    // A busy unit goes later. But a unit that is just drawing its weapon, for example, ignores the order.
    PlayerController::ChosenToMoveTo(finger.ground);
    const bool goesNow = unit->IsMovingAway(), goesLater = unit->GetQueue();
    const bool hasIgnoredOrder = !goesNow && !goesLater;
    if (hasIgnoredOrder) ShowOrderRefused(finger.ground);
    GameController::DeselectCurrentPlayer();
}

/// Ends the current touch without an effect. A card that the finger was dragging goes back to its place.
void BattleFingers::CancelTouch() {
    if (touch.finger == NO_FINGER) return;
    CanDragMove(/*isDraggingUnit=*/false);
    UiInfoBarController::EnableUpgradeButtonsCollider(true);
    if (touch.rayHitObj && touch.rayHitObj == UiInfoBarController::ActiveUpgradeButton()) PutLevelCardBack();
    const bool isTappedCardWaiting = SummonCard::IsWaitingForTarget();  // for a tap on its target
    if (!isTappedCardWaiting) Intent::CancelAction();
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
    const bool isOnField = !touchedWidget;
    const bool canReach = isOnField && TapActions::CanReachWithSkill(hitPoint);
    if (canReach)
        SummonerController::SetupActiveSkill(hitPoint);
    else
        SummonerController::UnsetActiveSkill();  // only hides the aim; the skill stays selected
    const bool isOutOfReach = isOnField && !canReach;
    if (isOutOfReach)
        UiGameController::EnableSkillFlash(fingerPos);  // shows the mark
    else
        Helper::SetActive(UiGameController::SkillSelectFlash(), false);
}
