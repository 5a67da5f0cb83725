#include "units/PlayerController.h"

#include "battlefield/BattleQueries.h"
#include "battlefield/GameController.h"
#include "battlefield/RangeLineController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "spells/BaseStaff.h"
#include "units/ActiveSkill_Heal.h"
#include "units/LevelUpStarController.h"
#include "units/MobileAttackController.h"
#include "units/PassiveSkill_Detection.h"
#include "units/RangeForkAttackEnabler.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"
#include "units/UpgradeController.h"

DESCRIBED_BEHAVIOUR(PlayerController);

namespace {
constexpr float REGENERATION_INTERVAL_SECONDS = 3;
constexpr float RANGE_LINE_ORDER_ABOVE_WHEEL = 1;
constexpr int SELECTION_MARK_ORDER = 35, MOVE_TARGET_CIRCLE_ORDER = 34;  // on the ground, behind all figures

// The character's collider tells the depth sorting which figures overlap. So it lies where the figure is drawn.
constexpr float UNIT_COLLIDER_CENTER_Y = 3, UNIT_COLLIDER_CENTER_Z = 4.5f, UNIT_COLLIDER_SCALE = 1.2f;
constexpr vec3 LEVEL_STARS_OFFSET_FROM_HEALTH_BAR{0, 0, 2.25f}, UPGRADABLE_SIGN_OFFSET_FROM_HEALTH_BAR{8, 0, -1.5f};
}  // namespace

// ---- components

/// Finds the unit's components and the sprites of its template. Some templates do not have all of them.
void PlayerController::OnCreated() {
    FindFigureParts(/*hitEffectName=*/"Hit Effect");  // the figure, its effects and its health bar
    parts.unit = object->Get<UnitController>();
    parts.upgrades = object->Get<UpgradeController>();
    parts.abilities.CollectFrom(*object);
    parts.staff = object->GetBelow<BaseStaff>(Inactive::Include);
    parts.levelUpStars = object->GetBelow<LevelUpStarController>(Inactive::Include);
    parts.healAffected = FindAndGetSprite("Heal_Affected");
    parts.moveTargetArrow = FindAndGetSprite("Move Target Arrow");
    parts.moveTargetCircle = FindAndGetSprite("Move Target Circle");
    parts.upgradableSign = FindAndGetSprite("Upgradable Sprite");

    if (healthBar) healthBar->canBlinkSlider = true;
    if (parts.healAffected) parts.healAffected->onCompleted.Add(this, &PlayerController::HideCompletedEffect);
    if (ailmentSprite) ailmentSprite->onCompleted.Add(this, &PlayerController::OnAilmentClipCompleted);
}

ActiveSkill_Heal* PlayerController::HealSkill() const { return parts.abilities.Get<ActiveSkill_Heal>(); }
PassiveSkill_Detection* PlayerController::DetectionSkill() const {
    return parts.abilities.Get<PassiveSkill_Detection>();
}
/// Returns the ability to shoot while walking, or null if the unit does not have it.
MobileAttackController* PlayerController::MobileAttack() const { return parts.abilities.Get<MobileAttackController>(); }

/// Returns the line that shows a range as an ellipse around the unit. Creates it when it is first needed.
RangeLineController* PlayerController::RangeLine() {
    if (!parts.rangeLine) {
        parts.rangeLine = object->Add<RangeLineController>();
        // The line is drawn above the wheel, the circle around the summoner that shows the places of her units.
        parts.rangeLine->sortingOrder = SummonerController::SummonWheelSO() + RANGE_LINE_ORDER_ABOVE_WHEEL;
    }
    return parts.rangeLine;
}

// ---- life cycle

/// Prepares the unit for the pool, where it stays disabled until it is summoned.
void PlayerController::OnStarted() {
    characterDetail.exp = 0;
    initialValues = {characterDetail, attackType, aggroLevel, aggroRadius, attackRadius, speed, tankability};
    life.initAttackType = attackType;
    Setup();

    if (BoxCollider* collider = ColliderComp()) {
        collider->center = {collider->center.x, UNIT_COLLIDER_CENTER_Y, UNIT_COLLIDER_CENTER_Z};
        collider->size *= UNIT_COLLIDER_SCALE;
    }

    if (!IsSummoner()) {
        object->name += std::to_string(followers.Count());  // units of one class differ by this number
        followers.Add(this);
    }

    if (healthBar) {
        const vec3 healthBarPosition = healthBar->object->LocalPosition();
        if (parts.levelUpStars)
            parts.levelUpStars->object->LocalPosition(healthBarPosition + LEVEL_STARS_OFFSET_FROM_HEALTH_BAR);
        if (parts.upgradableSign)
            parts.upgradableSign->object->LocalPosition(healthBarPosition + UPGRADABLE_SIGN_OFFSET_FROM_HEALTH_BAR);
    }

    if (ailmentSprite) {
        ailmentSprite->object->Active(true);
        ailmentSprite->Alpha(0);  // until the unit has an ailment
    }
    Helper::SetActive(parts.healAffected, false);
    HideFigure();
    CheckSpritesSortingOrder();
    Enabled(false);
}

void PlayerController::Setup() {
    characterDetail.Init();
    ClearHandlingEnemies();
    EnableChosenUI(false);
}

/// Starts the unit's life on the battlefield.
void PlayerController::OnEnabled() {
    parts.abilities.SetOwnerInBattle(true);
    const bool isPartOfBattle = IsSummoner() || IsNPC() || life.isSummonedUnit;  // false while the pool is being filled
    if (!isPartOfBattle || !GameController::GameLoaded() || !SummonerController::summoner) return;

    Setup();
    ZemHelper::RemoveSpellEffects(object);
    ResetFigure();
    Helper::SetActive(parts.upgradableSign, false);

    // The unit faces the direction in which the summoner walks.
    const PlayerController* summoner = SummonerController::summoner;
    const vec3 pointToHerRight = summoner->object->Position() + vec3(1, 0, 0);
    SetFacingScale(
        summoner->ViewDirection(summoner->moveToPointGo ? summoner->moveToPointGo->Position() : pointToHerRight));

    // The unit appears.
    Helper::SetActive(figure, true);
    if (figure) figure->Play(STR_IDLE);
    if (life.summonSlot) object->Position(life.summonPos);
    if (healthBar) healthBar->ResetForegroundLength();  // fills the bar and hides it
    UpdateSortingOrder();
    GameController::ForceAlignCharacter(/*sortInNextFrame=*/true);

    CallRepeatedly(&PlayerController::RegenerateHealthTravel, REGENERATION_INTERVAL_SECONDS,
                   REGENERATION_INTERVAL_SECONDS);
    EnabledEventHandler(object);
}

/// Ends the unit's life: stops all that runs on it, hides it, and resets it for the next summon.
void PlayerController::OnDisabled() {
    StopAll();
    CancelCalls();
    parts.abilities.SetOwnerInBattle(false);
    Tween::CancelAllBelow(object);
    ZemHelper::RemoveSpellEffects(object);

    if (ChosenUnit() == this) ChosenUnit(nullptr);
    DisableAllStateSprites();
    onEmotion({});  // hides the icon
    enabledFollowers.Remove(this);
    ghostFollowers.Remove(this);
    AssignedSummonSlot(nullptr);
    ClearSurroundPoints();

    if (healthBar) healthBar->ResetForegroundLength();  // fills the bar and hides it
    if (parts.levelUpStars) parts.levelUpStars->Hide();
    if (ailmentSprite) ailmentSprite->Alpha(0);
    Helper::SetActive(parts.healAffected, false);
    HideFigure();

    ResetLife();
    object->Position(Instant::AssetHidePos);
    DisabledEventHandler(object);
}

/// Resets what levels and buffs have changed, so that the unit can be summoned again.
void PlayerController::ResetLife() {
    life = {};
    life.initAttackType = initialValues.attackType;
    characterDetail = initialValues.characterDetail;
    attackType = initialValues.attackType;
    aggroLevel = initialValues.aggroLevel;
    aggroRadius = initialValues.aggroRadius;
    ResetOtherStats();  // attack radius, tankability and speed
    // A buff adds this component.
    if (auto* forkAttack = object->Get<RangeForkAttackEnabler>()) forkAttack->Enabled(false);
}

void PlayerController::ResetOtherStats() {
    attackRadius = initialValues.attackRadius;
    tankability = initialValues.tankability;
    RecalculateSpeed();
}

void PlayerController::OnDestroyed() {
    if (moveToPointGo) moveToPointGo->Destroy();
}

/// Sets which of the unit's sprites are drawn in front of others. In the same layer, sprites with a higher
/// order are in front.
void PlayerController::CheckSpritesSortingOrder() {
    // Most sprites are sorted together with the unit: `order` is added to the unit's own order.
    const auto setRelativeOrder = [](::Sprite* sprite, int order, const char* layer = nullptr) {
        if (!sprite) return;
        Helper::SetInheritSortingOrder(sprite, order);
        if (layer) sprite->SortingLayer(layer);
    };
    setRelativeOrder(parts.healAffected, 3, IN_GAME_UI);
    setRelativeOrder(hitEffect, 2, IN_GAME_UI);
    setRelativeOrder(ailmentSprite, 1);
    setRelativeOrder(parts.upgradableSign, 1);
    setRelativeOrder(parts.moveTargetArrow, 1, IN_GAME_UI);
    setRelativeOrder(figure, 0);

    // The marks on the ground have fixed orders, which do not depend on the unit's order.
    if (ChosenUiSprite()) Helper::SetInitialSortingOrder(ChosenUiSprite(), SELECTION_MARK_ORDER);
    if (parts.moveTargetCircle) Helper::SetInitialSortingOrder(parts.moveTargetCircle, MOVE_TARGET_CIRCLE_ORDER);
}

// ---- in every frame

/// Whether the character must stand still and do nothing in this frame.
bool PlayerController::SkipEnabled() const {
    using BattleState = GameController::State;
    if (GameController::IsActive()) {  // there is a battle
        const BattleState battleState = GameController::GameState();
        const bool isBeforeOrAfterBattle =
            battleState == BattleState::Fade || battleState == BattleState::Prepare || battleState == BattleState::End;
        if (GameController::GameIsPaused() || isBeforeOrAfterBattle) return true;
        const bool mustAllStandStill = GameController::SkipCharAction();  // for example while a new card is shown
        if (mustAllStandStill) return true;
    }

    // A unit that does not fight also waits while the selected character gains a level.
    if (FollowersAreLevellingUp() && !IsBattling()) return true;

    // For a moment after its summon, a unit can only walk to its place beside the summoner.
    const bool hasJustBeenSummoned = life.idleTimer > 0;
    return hasJustBeenSummoned && !IsWalkingWithSummoner();
}

void PlayerController::UpdateStatusDisplay() {
    if (healthBar && !life.isDisablingUnit) healthBar->UpdateSlider(CurrentHealth(), OriginalHealth());
    CheckUpgradable();
}

/// Plays a clip once it has been requested in two frames in a row. Otherwise the figure would flicker when the unit
/// switches between walking and standing.
void PlayerController::PlayClipWithoutFlicker(std::string_view clip) {
    if (!clip.empty() && clip == life.requestedClip && !DelayClipWhileSteppingAside(clip))
        Helper::PlayOnce(figure, clip);
    life.requestedClip = clip;
}

/// Runs the checks that a unit needs in every state. Not called for the summoner.
void PlayerController::RunCommonChecks() {
    onActiveFrame(this);
    CheckHandlingEnemies();     // drops enemies that the unit cannot fight any more
    CheckUnreachableEnemies();  // some can be reached again
    CheckStatusAilment();
    CheckHealth();
    CheckFacingScale();
    CheckIsMoving();
    MatchWalkClipToSpeed();
    // In the state None a sequence sets the next state. If other code has ended that sequence, the unit waits in Idle.
    const bool isStuck = life.state == State::None && !IsBusy();
    if (isStuck && enabledFollowers.Has(this)) CurrentState(State::Idle);
}

/// Whether a sequence is running that will set the next state.
bool PlayerController::IsBusy() const {
    return life.isBattling || life.isCastingSpell || life.isSwordPlaying || life.isLevelUp || life.isTurningToGhost ||
           life.isReviving || life.isDisablingUnit;
}

// ---- lists of units

namespace {
template <class Condition>
int CountFollowers(Condition condition) {
    int count = 0;
    for (const PlayerController* follower : PlayerController::enabledFollowers.All()) count += condition(follower);
    return count;
}
}  // namespace

/// Returns the fighters of the player's side: the summoner, the living followers, then the activated NPCs. Towers are
/// left out, because enemies do not attack them.
std::vector<PlayerController*> PlayerController::EnabledPlayers() {
    const std::vector<PlayerController*> npcs = UnitController::GetNPCs(/*withoutTowers=*/true);
    std::vector<PlayerController*> players;
    players.reserve(npcs.size() + enabledFollowers.Count() + 1);
    if (SummonerController::summoner) players.push_back(SummonerController::summoner);
    for (PlayerController* follower : enabledFollowers.All()) players.push_back(follower);
    for (PlayerController* npc : npcs) {
        const bool isAlreadyListed = enabledFollowers.Has(npc);  // to be safe: an NPC is no follower
        if (npc->UnitComp()->GetNPCIsActivated() && !isAlreadyListed) players.push_back(npc);
    }
    return players;
}

/// Returns the fighter of the player's side that has the lowest share of its health left, or null.
PlayerController* PlayerController::LowestHpEnabledPlayer() {
    const std::vector<PlayerController*> players = EnabledPlayers();
    const auto lowest = std::min_element(players.begin(), players.end(), [](PlayerController* a, PlayerController* b) {
        return a->HealthRatio() < b->HealthRatio();
    });
    return lowest == players.end() ? nullptr : *lowest;
}

int PlayerController::EnabledFollowerCount(UnitCategory category) {
    return CountFollowers([&](const PlayerController* unit) { return unit->unitCategory == category; });
}
bool PlayerController::HasFollower(ClassType type) {
    return CountFollowers([&](const PlayerController* unit) { return unit->classType == type; }) > 0;
}

/// Returns the units of this class that can still be summoned.
std::vector<PlayerController*> PlayerController::GetDisabledFollowers(ClassType type) {
    std::vector<PlayerController*> disabled;
    for (PlayerController* unit : followers.All())
        // A unit that has been summoned but has not appeared yet is not available.
        if (unit->classType == type && !unit->Enabled() && !unit->life.isSummonedUnit) disabled.push_back(unit);
    return disabled;
}

PlayerController* PlayerController::UnitWithSummonSlot(const SummonSlot* slot, const PlayerController* except) {
    for (PlayerController* unit : enabledFollowers.All())
        if (unit != except && unit->life.summonSlot == slot) return unit;
    return nullptr;
}

bool PlayerController::FollowersAreWalkingWithSummoner() {
    return !CountFollowers(
        [](const PlayerController* unit) { return !unit->IsWalkingWithSummoner() && !unit->IsGhost(); });
}
/// Whether all followers stand in their slots beside the summoner.
bool PlayerController::FollowersAreInSummonSlot() {
    return !CountFollowers([](const PlayerController* unit) {
        return !unit->life.isDisablingUnit && !(unit->IsWalkingWithSummoner() && unit->life.inSummonSlot);
    });
}
bool PlayerController::FollowersAreLevellingUp() {
    const PlayerController* unit = ChosenUnit();
    return unit && unit->life.isLevelUp;
}

// ---- names and descriptions

std::string PlayerController::ClassName() const { return ToText(classType); }

std::string PlayerController::ClassNameFix(ClassType type) {
    std::string name = ToText(type);
    if (name.ends_with('2')) name.pop_back();
    return name;
}

PlayerController::ClassType PlayerController::ClassTypeFix(ClassType type) {
    TypeOf<ClassType>().Read(ClassNameFix(type), &type);
    return type;
}

/// Describes what the unit is doing, for the developer overlay.
std::string PlayerController::CurrentActivity() {
    const std::string target = life.curTarget ? life.curTarget->name : "";
    switch (life.state) {
        case State::None:  // a sequence is running, such as a fight
            if (IsBattling()) return "Battling (" + target + ")";
            return CurrentAilment() == StatusAilment::Normal ? "None" : ToText(CurrentAilment());
        case State::WalkWithSummoner:
            return std::string("Walking ( Can Move: ") + (CanMove() ? "True" : "False") + " )";
        case State::Idle:
            return "Idle (" + std::to_string(life.handlingEnemies.Count()) + ")";
        case State::MoveToEnemy:
            return "Moving to enemy (" + target + ")";
        case State::MoveToMoveTarget:
            return "Moving to move target";
        case State::MoveToBattlePoint:
            return "Moving to battle point";
        default:
            return "None";
    }
}
