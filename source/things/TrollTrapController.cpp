#include "things/TrollTrapController.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "records/UnitSkill.h"
#include "spells/WorldStaff.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(TrollTrapController);

namespace {
constexpr int TRAP_SORTING_ORDER = 15;
constexpr float APPEAR_SECONDS = 0.5f, RED_TINT_SECONDS = 0.25f, TRAP_FADE_SECONDS = 1;

/// Returns the entry for this number of taps. The last entry is also used for all higher numbers.
template <class T>
T EntryForTapCount(const std::vector<T>& entries, int tapCount) {
    if (entries.empty()) return {};
    return entries[static_cast<std::size_t>(std::clamp<int>(tapCount, 0, static_cast<int>(entries.size()) - 1))];
}
}  // namespace

void TrollTrapController::OnCreated() {
    trollTraps.Add(this);
    Helper::SetInheritSortingOrder(effect, 1);
    Helper::SetInitialSortingOrder(animator, TRAP_SORTING_ORDER);
    HideSprites();
    Enabled(false);
}

void TrollTrapController::Spawn(const EnemySpawn& record) {
    TrollTrapController* trap = Helper::FirstFree(trollTraps);
    if (!trap) return;
    trap->Enabled(true);
    trap->_assignedEnemySpawn = record;
    trap->object->Position(record.assignedSpawnPos);
}

/// Puts the trap on the battlefield, where it is invisible at first.
void TrollTrapController::OnEnabled() {
    _activeTraps.Add(this);
    _currentState = State::Idle;
    _usage = 0;
    _isActivated = false;      // not discovered
    _isVisible = false;        // not even faintly
    coolDownTimer = coolDown;  // the trap can catch a unit at once
    Helper::SetActive(animator, true);
    animator->Alpha(0);
    animator->PlayDefault();               // the trap may still look broken from its last use
    GameController::AddCharacter(object);  // sorts it by depth among the characters
}

/// Hides the trap and removes it from the battlefield. It can then be used again.
void TrollTrapController::OnDisabled() {
    StopAll();
    Tween::CancelAll(object);
    _activeTraps.Remove(this);
    HideSprites();
    GameController::RemoveCharacter(object);
    if (tapFingerGO) tapFingerGO->Destroy();  // the finger that shows the player where to tap
}

void TrollTrapController::HideSprites() {
    for (const Ref<AnimatedSprite>& sprite : {animator, effect, targetHitEffect}) Helper::SetActive(sprite, false);
}

// ---- discovery

/// Makes the trap faintly visible, unless it has already been discovered.
void TrollTrapController::IsVisible(bool isVisible) {
    if (_isVisible == isVisible) return;
    _isVisible = isVisible;
    if (!isVisible || _isActivated) return;
    Tween::CancelAll(object);
    Tween::Value(this, 0.0f, inactiveAlpha, APPEAR_SECONDS, [this](float alpha) { animator->Alpha(alpha); });
}

/// Called when the trap is discovered, for example by a tap. Makes the trap completely visible.
void TrollTrapController::IsActivated(bool isActivated) {
    if (_isActivated == isActivated) return;
    _isActivated = isActivated;
    if (!isActivated) return;
    Tween::CancelAll(object);
    animator->Alpha(1);
    IsVisible(true);  // only stores that the trap can be seen
}

/// Shows the trap when a unit comes near, and traps a unit that steps on it. The trap has three stages:
/// - invisible, at first;
/// - faintly visible (`_isVisible`), after a unit has come near;
/// - completely visible (`_isVisible` and `_isActivated`), after the trap has been discovered, for example by a tap.
void TrollTrapController::OnFrame() {
    // A completely visible trap plays a clip that depends on the number of taps.
    const bool isIdle = _currentState == State::Idle && !animator->IsPlaying("Tap");
    if (_isActivated && isIdle) Helper::PlayOnce(animator, EntryForTapCount(idleStateAnims, _usage));

    const vec3 trapPosition = object->Position();
    const bool isNearSummoner = SummonerController::InVisionRange(trapPosition);
    if (!isNearSummoner) return;  // the trap neither appears nor traps anybody

    if (!_isVisible) {
        const bool isUnitNear = !ZemHelper::GetNearByPlayers(revealRadius, trapPosition).empty();
        return IsVisible(isUnitNear);  // if a unit is near, the trap appears faintly
    }

    coolDownTimer += Time::Delta();
    if (coolDownTimer >= coolDown && _currentState == State::Idle) TrapNearbyUnit();
}

// ---- trapping a unit

/// Traps one of the units that stand on the trap, if there are any.
void TrollTrapController::TrapNearbyUnit() {
    const auto caughtUnits = ZemHelper::GetNearByPlayers(damageRadius, object->Position());
    if (caughtUnits.empty()) return;
    _currentState = State::Trapping;
    Start(Trap(caughtUnits.front()));
}

/// Damages the unit and casts the trap's skill on it. Then the trap breaks.
Sequence TrollTrapController::Trap(Ref<PlayerController> target) {
    // Shows the player that traps can be tapped, though it is too late for this one.
    if (!_isActivated) tapFingerGO = ZemHelper::ShowFingerTap(object);
    IsActivated(true);  // makes the trap completely visible
    target->DecrementHealth(EntryForTapCount(damages, _usage));
    target->TintMainSprite({1, 0, 0, 1}, RED_TINT_SECONDS);
    WorldStaff* staff = MainController::WorldStaff();
    if (onTrapEffect != UnitSkill::None && staff) staff->CastSpell(onTrapEffect, target->object);
    Start(ShowHitEffect(target));
    MainController::PlayAudio_SoundEffect("SFX_TrollTrap_Trigger");

    const std::string clip = EntryForTapCount(attackStateAnims, _usage);
    co_await animator->PlayToEnd(clip);
    Usage(maxUsage);  // breaks the trap
    coolDownTimer = 0;
}

/// Shows blood on the trapped unit.
Sequence TrollTrapController::ShowHitEffect(Ref<PlayerController> target) {
    if (!targetHitEffect) co_return;
    const vec3 unitPosition = target->object->Position();
    Helper::SetActive(targetHitEffect, true);
    targetHitEffect->object->Position({unitPosition.x, 0, unitPosition.z + Character::waistHeight});
    targetHitEffect->object->Parent(target->object);  // the target may walk on
    targetHitEffect->followsParentOrder = false;      // it keeps the order that is set here, in front of the unit
    if (target->Sprite()) targetHitEffect->SortingOrder(target->Sprite()->SortingOrder() + 1);
    co_await targetHitEffect->PlayToEnd("Hit Blood");
    Helper::SetActive(targetHitEffect, false);
    targetHitEffect->object->Parent(object);
}

// ---- taps

/// Taps the trap nearest to a touch. Returns whether a trap is there, even if the tap does nothing.
bool TrollTrapController::CheckHit(vec3 touchPoint, float detectRadius) {
    auto* nearestTrap = Helper::Nearest<TrollTrapController>(_activeTraps.All(), touchPoint);
    if (!nearestTrap || !PlayerController::TargetIsInRange(nearestTrap->object->Position(), touchPoint, detectRadius))
        return false;
    nearestTrap->DecrementUsage();
    return true;
}

/// Called when the player taps the trap. Despite the function's name, `_usage` counts up: it is the number of taps.
///
/// `maxUsage` decides what a tap does. Above 0, it is the number of taps that break the trap. If it is 0, taps do
/// nothing. If it is negative, a tap only shows an effect.
void TrollTrapController::DecrementUsage() {
    const bool ignoresTaps = _usage == maxUsage;  // the trap is already broken, or `maxUsage` is 0
    if (ignoresTaps || !_isVisible) return;
    if (effect && !Helper::IsActive(effect)) Start(ShowTapEffect());
    const bool canTapsBreakTrap = maxUsage > 0;
    if (!canTapsBreakTrap) return;
    IsActivated(true);  // the trap has been discovered, and becomes completely visible
    MainController::PlayAudio_SoundEffect("SFX_Bush_Tap");
    Usage(_usage + 1);  // breaks the trap if this was the last tap
}

Sequence TrollTrapController::ShowTapEffect() {
    Helper::SetActive(effect, true);
    if (!_isActivated) animator->Play("Tap");
    co_await effect->PlayToEnd("Tap Effect");
    Helper::SetActive(effect, false);
}

/// Sets the number of taps. At the maximum the trap breaks, but only once.
void TrollTrapController::Usage(int tapCount) {
    if (_usage == tapCount) return;
    _usage = tapCount;
    if (tapCount < maxUsage || _currentState == State::Broke) return;
    _currentState = State::Broke;
    Start(PlayBreaking());
}

// ---- breaking

/// Shows how the trap breaks and fades away. Then records it as defeated, fires its trigger, and disables it.
Sequence TrollTrapController::PlayBreaking() {
    co_await animator->PlayToEnd("Broke");
    Tween::CancelAll(object);
    Tween::Value(this, 1.0f, 0.0f, TRAP_FADE_SECONDS, [this](float alpha) { animator->Alpha(alpha); });
    co_await Seconds(TRAP_FADE_SECONDS);
    GameController::AddDeadEnemySpawnRegistry(_assignedEnemySpawn.name);
    FireTrigger(TriggerSet::Type::After_X_Die);
    Enabled(false);
}

/// Fires the first of the trap's triggers (named events of the stage) that waits for an event of this type.
void TrollTrapController::FireTrigger(TriggerSet::Type type) {
    const auto& triggers = _assignedEnemySpawn.triggerSetsAND;
    const auto isWaiting = [type](const TriggerSetAND& trigger) {
        return !trigger.triggerSets.empty() && trigger.triggerSets.front().type == type;
    };
    const auto waitingTrigger = std::ranges::find_if(triggers, isWaiting);
    if (waitingTrigger == triggers.end()) return;

    const auto index = waitingTrigger - triggers.begin();
    const std::string triggerName = _assignedEnemySpawn.name + " T-" + std::to_string(index);  // such as "Trap T-0"
    PathPointController::InitiateTriggerEvent(triggerName);
}
