#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "battlefield/SwingTimes.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/BaseActiveSkill.h"
#include "enemies/EnemyBlow.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseStaff.h"
#include "things/ObstacleController.h"
#include "units/SummonerController.h"

// A fight: one attack after the other, until the target falls or one of the two goes away.

namespace {
/// Returns a random whole number from the range, without its upper end.
int RandomValue(ValueRange range) { return Chance::IntBelow(range.min, std::max(range.max, range.min + 1)); }
int RandomValueOr(ValueRange range, int defaultValue) { return range.max >= 1 ? RandomValue(range) : defaultValue; }
}  // namespace

void EnemyController::IsBattling(bool isBattling) {
    life.isBattling = isBattling;
    if (!isBattling) life.isHurtFace = false;
}

void EnemyController::StartBattle() {
    StopBattle();
    life.battle = Start(Battle());
}

void EnemyController::StopBattle() {
    life.battle.Stop();
    IsBattling(false);
}

/// Attacks the target again and again with spells, skills and plain attacks, until the fight ends.
Sequence EnemyController::Battle() {
    const Ref<PlayerController> target = Target();
    const bool isAtObstacle = SummonerController::ActiveObstacle() != nullptr;  // one blocks the summoner's way
    {
        Hold battling(this, life.isBattling);  // isBattling is true until the end of this block
        CurrentState(State::None);
        while (CanGoOnFighting(target)) {
            SpellBooks readySpellBooks;
            CastSpellInfo info;
            const bool canCastSpell = ReadyToUseNewSkill(target->object, readySpellBooks, info);
            if (canCastSpell) {
                const float castStartTime = Time::Now();
                co_await components.spellStaff->Start(DoNewSkill(readySpellBooks, info));
                const bool hasCast = Time::Now() > castStartTime;
                if (hasCast) continue;  // otherwise a plain attack follows
                if (!CanGoOnFighting(target)) break;
            }
            Blow blow;
            blow.target = target;
            const bool canAttackFromHere = ChooseMeleeOrRanged(blow, isAtObstacle);
            if (!canAttackFromHere) break;
            PrepareBlow(blow);
            ReplaceWithReadySkill(blow);
            {
                Hold striking(this, life.engaging);
                const SwingTimes swing = StartAttackClip(blow);
                for (const float wait : swing.secondsBeforeHits) {
                    co_await Seconds(wait);
                    LandBlow(blow);
                }
                co_await Seconds(swing.secondsAfterLastHit);
                EndSwing(blow);
            }
            co_await Seconds(enemyDetail.CoolDownSpeed());
        }
    }
    LeaveBattle(target);
}

bool EnemyController::CanGoOnFighting(const PlayerController* target) const {
    return target && target->CurrentHealth() >= 1 && !target->IsDead() && target->Enabled() && !ActorIsActing() &&
           !IsCastingSpell() && IsBattling();
}

/// Decides between a melee attack and a shot. Returns false if the enemy cannot attack from where it stands.
///
/// For a melee attack, it must stand on the battle point that it has reserved next to the target. For a shot, it must
/// stand on its own battle point, if it has one.
bool EnemyController::ChooseMeleeOrRanged(Blow& blow, bool isAtObstacle) {
    const PlayerController* target = blow.target;
    const vec3 targetPosition = target->object->Position();
    const BattlePoint* reservedPoint = life.targetSurroundPos;  // next to a target, or at the obstacle
    const bool isReservedPointNextToTarget = target->HasSurroundPoint(reservedPoint);
    const bool isRangedEnemy = attackType == AttackType::Range;

    const bool isInAttackRange = TargetInRadius(targetPosition, ActiveAttackRadius());
    const float meleeReach = isRangedEnemy ? meleeRadius : ActiveAttackRadius();
    const bool isInMeleeRange =
        isReservedPointNextToTarget ? IsAt(reservedPoint) : TargetInRadius(targetPosition, meleeReach);
    const bool canReachTarget = isRangedEnemy ? isInAttackRange : isInMeleeRange;
    if (!canReachTarget) return false;

    const bool neverWalks = IsHidden() || IsTowering();
    blow.isRanged = isRangedEnemy && (!isInMeleeRange || neverWalks);
    if (neverWalks) return true;  // enemies that never walk need no battle point

    // A melee attack: the enemy must stand next to the target.
    if (!blow.isRanged) {
        if (!reservedPoint) CurBattlePoint(nullptr);  // it must leave its place to get next to the target
        // A target that is walking has no points around it. Then any reserved point will do.
        const bool isOnReservedPoint = reservedPoint && reservedPoint->occupier == object && IsAt(reservedPoint);
        return isOnReservedPoint && (isReservedPointNextToTarget || target->SurroundPoints().empty());
    }
    // A shot without an own battle point: all are taken, or the enemy shoots over an obstacle.
    if (!life.ownBattlePoint) {
        // While an obstacle blocks the summoner's way, the enemy must have reserved one of the obstacle's points.
        const ObstacleController* obstacle = isAtObstacle ? SummonerController::ActiveObstacle() : nullptr;
        return !obstacle || obstacle->HasSuchBattlePoint(reservedPoint, /*forPlayerUnit=*/false);
    }
    // A shot from its own battle point.
    if (!InRangeWithCurBattlePoint()) return false;  // it still has to walk there
    const bool isPointStillReserved = life.ownBattlePoint->occupier == object;
    if (!isPointStillReserved) CurBattlePoint(nullptr);  // forgets the point that it has lost
    return isPointStillReserved;
}

/// Prepares a plain attack: its clip, its sound, and its damage, which is 0 if the attack misses.
void EnemyController::PrepareBlow(Blow& blow) {
    PlayerController* target = blow.target;
    const std::string className = ToText(classType);
    blow.clip = FilterAnimName(blow.isRanged ? rangeAttackAnimName : attackAnimName, /*fallback=*/"Attack");
    blow.sound = GameController::AudioMaker_Battle(className, blow.isRanged, /*isCritical=*/false);
    blow.idleClip = blow.isRanged ? FilterAnimName(rangedIdleAnim, /*fallback=*/idleAnim) : idleAnim;

    // Decide at random whether the attack hits, and how strong it is.
    const float hitChance = GameController::AccuracyFilter(attackType, enemyDetail, target->characterDetail);
    blow.isAccurate = RollChance(hitChance);
    blow.isCritical = RollChance(enemyDetail.CriticalRate());
    const bool isRangedEnemyInMelee = attackType == AttackType::Range && !blow.isRanged;
    blow.rolledDamage = isRangedEnemyInMelee ? RandomValueOr(enemyDetail.MeleeValueRange(), enemyDetail.Melee())
                                             : RandomValueOr(enemyDetail.AttackValueRange(), enemyDetail.Attack());
    if (!blow.isAccurate) return;  // a miss deals no damage
    const int damageBeforeDefence = Helper::round(life.attackMultiplier * static_cast<float>(blow.rolledDamage));
    blow.damage = GameController::ModifiedAttack(target->characterDetail, damageBeforeDefence, combatType);

    // A critical attack deals no more damage than others. But it has a special clip and sound if the target has little
    // health left, compared with the damage.
    const int littleHealth = Helper::round(enemyDetail.CriticalDamageRate() * static_cast<float>(blow.damage));
    const std::string& criticalClip = blow.isRanged ? rangeCriticalAnimName : criticalAnimName;
    const bool hasTargetLittleHealth = target->CurrentHealth() <= littleHealth;
    if (!blow.isCritical || !hasTargetLittleHealth || !HasClip(criticalClip)) return;
    blow.clip = criticalClip;
    blow.sound = GameController::AudioMaker_Battle(className, blow.isRanged, /*isCritical=*/true);
}

/// Replaces the plain attack with the first skill that is ready.
void EnemyController::ReplaceWithReadySkill(Blow& blow) {
    if (IsHidden() || IsTowering()) return;
    for (BaseActiveSkill* skill : components.activeSkills)
        if (skill && skill->TryReplaceAttack(blow)) return;
}

// ---- the clip of an attack

/// Starts the clip and the sound of an attack. Returns when the attack hits, and how long it lasts.
SwingTimes EnemyController::StartAttackClip(const Blow& blow) {
    ForceClearAnimName();  // so that the same clip can start again
    PlayAnim(blow.clip, /*startsAtRandomFrame=*/false);
    MainController::PlayAudio_SoundEffect(blow.sound);

    std::vector<float> secondsBeforeHits = GetDamageTimes(blow.clip);
    const float clipSeconds = ClipLength(blow.clip);
    const bool isPlainAttack = !blow.skill;
    if (isPlainAttack) return SwingTimes(secondsBeforeHits, clipSeconds);

    // If no hit is marked in the clip of a skill, the skill takes effect at the end of the clip.
    if (secondsBeforeHits.empty()) {
        secondsBeforeHits.push_back(clipSeconds);
        return SwingTimes(secondsBeforeHits, clipSeconds);
    }

    // Otherwise the enemy pauses after the clip. A ranged enemy pauses longer: as long as one of its shots can fly.
    float attackSeconds = clipSeconds;
    if (attackType == AttackType::Range) {
        const float maxFlightSeconds = enemyDetail.AttackSpeed();  // a time, in spite of the name
        attackSeconds += maxFlightSeconds;
    }
    attackSeconds += blow.skill->SkillUseDelay();
    return SwingTimes(secondsBeforeHits, attackSeconds);
}

void EnemyController::EndSwing(const Blow& blow) {
    if (!blow.skill) RevertMultipliers();
    if (!IsCastingSpell()) PlayAnim(blow.idleClip, /*startsAtRandomFrame=*/true);
}

std::vector<float> EnemyController::GetDamageTimes(const std::string& animName) const {
    return SwingTimes::SecondsBeforeHits(figure, GetAttackAnimFramePreset(animName));
}

const AnimFramePreset* EnemyController::GetAttackAnimFramePreset(const std::string& attackAnimName) const {
    return Helper::FindByMember(animFramePresets, &AnimFramePreset::animName, attackAnimName);
}

void EnemyController::RevertMultipliers() {
    life.attackMultiplier = 1;
    life.speedMultiplier = 1;
}

// ---- the end of a fight

/// Ends the fight with this target, and decides whether the enemy looks for the next one or rests.
void EnemyController::LeaveBattle(const Ref<PlayerController>& target) {
    const bool hasOneFallen = target && (target->CurrentHealth() < 1 || enemyDetail.health <= 0);
    if (hasOneFallen && target == life.target) LeaveTarget();
    IsBattling(false);
    TargetSurroundPos(nullptr);  // gives up the place next to the target

    // After a fight against an NPC, most enemies rest if they see no other opponent. Otherwise they would run to the
    // summoner, even across the whole map. Only enemies from an ambush do so.
    const bool foughtNpc = target && target->IsNPC();
    const PlayerController* nearestOpponent = foughtNpc ? FindNearestUnit(PlayerController::EnabledPlayers()) : nullptr;
    const bool seesOpponent = nearestOpponent && TargetInRadius(nearestOpponent->object->Position(), visionRadius);
    const bool isGoingToRest = foughtNpc && !seesOpponent && !HasSpawnMode(EnemySpawnMode::Ambush);

    if (isGoingToRest || ActorIsActing())  // a scripted event decides what the enemy does
        CurrentState(State::Idle);
    else if (life.state != State::Retreat && life.state != State::Stun)
        CurrentState(State::MoveToTarget);  // looks for the next target
}

// ---- defence and damage

float EnemyController::ActiveMeleeRadius() const {
    return (attackType == AttackType::Range ? meleeRadius : attackRadius) * life.attackRangeMultiplier;
}

/// Returns the damage after defence, or 0 if the enemy dodges.
int EnemyController::AttackModifier(int amount, CombatType attackerCombatType, float evadeRoll, bool isRangeAttack,
                                    bool canDodge) {
    const float evadeRate = isRangeAttack ? enemyDetail.EvadeRateRange() : enemyDetail.EvadeRate();
    const bool isUndodgeableTrap = attackerCombatType == CombatType::Trap && life.isActivated;
    if (canDodge && !isUndodgeableTrap && evadeRoll <= evadeRate) return 0;
    return GameController::ModifiedAttack(enemyDetail, amount, attackerCombatType);
}
int EnemyController::AttackModifier(int amount, CombatType attackerCombatType, bool isRangeAttack, bool canDodge) {
    return AttackModifier(amount, attackerCombatType, Chance::Between(0, 1), isRangeAttack, canDodge);
}

float EnemyController::GetMeleeWeaponDamage() { return static_cast<float>(RandomValue(enemyDetail.MeleeValueRange())); }
float EnemyController::GetRangeWeaponDamage() {
    return static_cast<float>(RandomValue(enemyDetail.AttackValueRange()));
}
