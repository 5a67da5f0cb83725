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
constexpr float REGENERATION_SECONDS = 3;
constexpr float WHEEL_TO_RANGE_LINE = 1;

/// The touch area is larger than the figure and lies where the figure is drawn.
constexpr float TOUCH_HEIGHT = 3, TOUCH_DEPTH = 4.5f, TOUCH_SIZE = 1.2f;
constexpr vec3 STARS_ABOVE_BAR{0, 0, 2.25f}, ARROW_BESIDE_BAR{8, 0, -1.5f};
}  // namespace

// ---- components

void PlayerController::OnCreated() {
    FindFigureParts("Hit Effect");
    parts.unit = object->Get<UnitController>();
    parts.upgrades = object->Get<UpgradeController>();
    parts.abilities.Gather(*object);
    parts.staff = object->GetBelow<BaseStaff>(Inactive::Include);
    parts.levelUpStars = object->GetBelow<LevelUpStarController>(Inactive::Include);
    parts.healAffected = FindAndGetSprite("Heal_Affected");
    parts.moveTargetArrow = FindAndGetSprite("Move Target Arrow");
    parts.moveTargetCircle = FindAndGetSprite("Move Target Circle");
    parts.upgradable = FindAndGetSprite("Upgradable Sprite");

    if (healthBar) healthBar->canBlinkSlider = true;
    if (parts.healAffected) parts.healAffected->onCompleted.Add(this, &PlayerController::HideCompletedEffect);
    if (ailmentSprite) ailmentSprite->onCompleted.Add(this, &PlayerController::OnAilmentClipCompleted);
}

ActiveSkill_Heal* PlayerController::HealSkill() const { return parts.abilities.Get<ActiveSkill_Heal>(); }
PassiveSkill_Detection* PlayerController::DetectionSkill() const {
    return parts.abilities.Get<PassiveSkill_Detection>();
}
MobileAttackController* PlayerController::MobileAttack() const { return parts.abilities.Get<MobileAttackController>(); }

RangeLineController* PlayerController::RangeLine() {
    if (!parts.rangeLine) {
        parts.rangeLine = object->Add<RangeLineController>();
        parts.rangeLine->sortingOrder = SummonerController::SummonWheelSO() + WHEEL_TO_RANGE_LINE;
    }
    return parts.rangeLine;
}

// ---- life cycle

void PlayerController::OnStarted() {
    characterDetail.exp = 0;
    born = {characterDetail, attackType, aggroLevel, aggroRadius, attackRadius, speed, tankability};
    life.initAttackType = attackType;
    Setup();

    if (BoxCollider* body = ColliderComp()) {
        body->center = {body->center.x, TOUCH_HEIGHT, TOUCH_DEPTH};
        body->size *= TOUCH_SIZE;
    }
    if (!IsSummoner()) {
        object->name += std::to_string(followers.Count());
        followers.Add(this);
    }
    if (healthBar) {
        const vec3 bar = healthBar->object->LocalPosition();
        if (parts.levelUpStars) parts.levelUpStars->object->LocalPosition(bar + STARS_ABOVE_BAR);
        if (parts.upgradable) parts.upgradable->object->LocalPosition(bar + ARROW_BESIDE_BAR);
    }

    if (ailmentSprite) {
        ailmentSprite->object->Active(true);
        ailmentSprite->Alpha(0);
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

void PlayerController::OnEnabled() {
    parts.abilities.OwnerIsOn(true);
    const bool isCalled = IsSummoner() || IsNPC() || life.isSummonedUnit;
    if (!isCalled || !GameController::GameLoaded() || !SummonerController::summoner) return;

    Setup();
    ZemHelper::RemoveSpellEffects(object);  // effects that have hit the disabled unit
    ResetFigure();                          // the figure may have been tinted while the unit was disabled
    Helper::SetActive(parts.upgradable, false);
    // The unit faces the direction in which the summoner walks.
    const PlayerController* summoner = SummonerController::summoner;
    const vec3 ahead = summoner->object->Position() + vec3(1, 0, 0);
    SetFacingScale(summoner->ViewDirection(summoner->moveToPointGo ? summoner->moveToPointGo->Position() : ahead));
    Helper::SetActive(figure, true);
    if (figure) figure->Play(STR_IDLE);  // the figure may still show the last clip of the previous life
    if (life.summonSlot) object->Position(life.summonPos);
    if (healthBar) healthBar->ResetForegroundLength();
    UpdateSortingOrder();
    GameController::ForceAlignCharacter(true);
    CallRepeatedly(&PlayerController::RegenerateHealthTravel, REGENERATION_SECONDS, REGENERATION_SECONDS);
    EnabledEventHandler(object);
}

void PlayerController::OnDisabled() {
    StopAll();
    CancelCalls();
    parts.abilities.OwnerIsOn(false);
    Tween::CancelAllBelow(object);
    ZemHelper::RemoveSpellEffects(object);

    if (ChosenUnit() == this) ChosenUnit(nullptr);
    DisableAllStateSprites();
    onEmotion({});
    enabledFollowers.Remove(this);
    ghostFollowers.Remove(this);
    AssignedSummonSlot(nullptr);
    ClearSurroundPoints();

    if (healthBar) healthBar->ResetForegroundLength();
    if (parts.levelUpStars) parts.levelUpStars->Hide();
    if (ailmentSprite) ailmentSprite->Alpha(0);
    Helper::SetActive(parts.healAffected, false);
    HideFigure();

    BeBornAgain();
    object->Position(Instant::AssetHidePos);
    DisabledEventHandler(object);
}

void PlayerController::BeBornAgain() {
    life = {};
    life.initAttackType = born.attackType;
    characterDetail = born.characterDetail;
    attackType = born.attackType;
    aggroLevel = born.aggroLevel;
    aggroRadius = born.aggroRadius;
    ResetOtherStats();
    if (auto* fork = object->Get<RangeForkAttackEnabler>()) fork->Enabled(false);
}

void PlayerController::ResetOtherStats() {
    attackRadius = born.attackRadius;
    tankability = born.tankability;
    ResetSpeed();
}

void PlayerController::OnDestroyed() {
    if (moveToPointGo) moveToPointGo->Destroy();
}

void PlayerController::CheckSpritesSortingOrder() {
    const auto inherit = [](::Sprite* sprite, int order, const char* layer = nullptr) {
        if (!sprite) return;
        Helper::SetInheritSortingOrder(sprite, order);
        if (layer) sprite->SortingLayer(layer);
    };
    inherit(parts.healAffected, 3, IN_GAME_UI);
    inherit(hitEffect, 2, IN_GAME_UI);
    inherit(ailmentSprite, 1);
    inherit(parts.upgradable, 1);
    inherit(parts.moveTargetArrow, 1, IN_GAME_UI);
    inherit(figure, 0);
    if (ChosenUiSprite()) Helper::SetInitialSortingOrder(ChosenUiSprite(), 35);
    if (parts.moveTargetCircle) Helper::SetInitialSortingOrder(parts.moveTargetCircle, 34);
}

// ---- in every frame

bool PlayerController::SkipEnabled() const {
    using Battle = GameController::State;
    const Battle battle = GameController::GameState();
    if (GameController::IsActive() &&
        (GameController::GameIsPaused() || battle == Battle::Fade || battle == Battle::Prepare ||
         battle == Battle::End || GameController::SkipCharAction()))
        return true;
    if (FollowersAreLevellingUp() && !IsBattling()) return true;
    return life.idleTimer > 0 && life.state != State::WalkWithSummoner;
}

void PlayerController::ShowItself() {
    if (healthBar && !life.isDisablingUnit) healthBar->UpdateSlider(CurrentHealth(), OriginalHealth());
    CheckUpgradable();
}

void PlayerController::ShowSteadily(std::string_view clip) {
    if (!clip.empty() && clip == life.wantedClip && !DelayClipWhileSteppingAside(clip)) Helper::PlayOnce(figure, clip);
    life.wantedClip = clip;
}

void PlayerController::LookAfterItself() {
    onStep(this);
    CheckHandlingEnemies();
    CheckUnreachableEnemies();
    CheckStatusAilment();
    CheckHealth();
    CheckFacingScale();
    CheckIsMoving();
    MatchWalkClipToSpeed();
    // Other code has ended the sequence that would have set the next state.
    if (life.state == State::None && !IsBusy() && enabledFollowers.Has(this)) CurrentState(State::Idle);
}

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

std::vector<PlayerController*> PlayerController::EnabledPlayers() {
    const std::vector<PlayerController*> npcs = UnitController::GetNPCs(true);
    std::vector<PlayerController*> players;
    players.reserve(npcs.size() + enabledFollowers.Count() + 1);
    if (SummonerController::summoner) players.push_back(SummonerController::summoner);
    for (PlayerController* follower : enabledFollowers.All()) players.push_back(follower);
    for (PlayerController* npc : npcs)
        if (npc->UnitComp()->GetNPCIsActivated() && !enabledFollowers.Has(npc)) players.push_back(npc);
    return players;
}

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

std::string PlayerController::CurrentActivity() {
    const std::string target = life.curTarget ? life.curTarget->name : "";
    switch (life.state) {
        case State::None:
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
