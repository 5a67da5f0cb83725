#include <algorithm>

#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "battlefield/SwingTimes.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpellBook.h"
#include "spells/BaseStaff.h"
#include "things/ObstacleController.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {
constexpr float PAUSE_BEFORE_WEAPON_CLIP_SECONDS = 0.2f;
constexpr float MAX_CHEER_DELAY_SECONDS = 0.6f;
/// Ranged units switch to melee attacks at this multiple of their melee radius.
constexpr float MELEE_SWITCH_RADIUS_FACTOR = 1.5f;

int RollIncludingMax(ValueRange range) { return range.max > 0 ? Chance::IntBelow(range.min, range.max + 1) : 0; }
int RollExcludingMax(ValueRange range) {
    return range.max > range.min ? Chance::IntBelow(range.min, range.max) : range.min;
}

/// Returns a random clip, or the first one if `takeFirst` is true. Returns `fallback` if there are no clips.
std::string ChooseClip(const std::vector<std::string>& clips, const std::string& fallback, bool takeFirst = false) {
    if (clips.empty()) return fallback;
    return takeFirst ? clips.front() : Chance::OneOf(clips);
}
}  // namespace

// ---- starting and stopping

void PlayerController::StartBattleSequence() {
    if (!CanBattle()) return;
    StopBattleSequence();
    life.battle = Start(Battle());
}

void PlayerController::StartBattleObstacleSequence() {
    if (!CanBattle()) return;
    StopBattleSequence();
    life.battle = Start(Battle_Obstacle());
}

void PlayerController::StopBattleSequence() {
    life.battle.Stop();
    life.isBattling = false;
}

void PlayerController::LeaveBattleState() {
    life.isBattling = false;
    if (life.state == State::None) CurrentState(State::Idle);
}

/// Plays the clip in which the unit waits for its next attack. Not every figure has a clip of its own for that.
void PlayerController::AfterBattleAnim(bool isRanged) {
    for (const std::string& clip : {isRanged ? battleIdleAnimRanged : std::string(), battleIdleAnim})
        if (Helper::ContainsAnim(figure, clip)) return Helper::PlayOnce(figure, clip);
    Helper::PlayOnce(figure, STR_IDLE);
}

// ---- against an enemy

/// Fights until no opponent is left or the unit must leave the fight. In each round the unit casts a spell if one is
/// ready. Otherwise it attacks. Then it waits for its cooldown.
Sequence PlayerController::Battle() {
    Hold battling(this, life.isBattling);  // true until this sequence ends
    life.engaging = life.isRangeAttacking = false;
    // A follower that has stopped to fight needs places around it for its attackers.
    if (!IsSummoner() && !IsNPC() && life.state == State::None && life.surroundPoints.empty()) ArrangeSurroundPoints();
    if (const EnemyController* enemy = CurEnemy(); enemy && !IsWorthFighting(enemy)) CurTarget(nullptr);

    while (const Ref<EnemyController> enemy = ChooseEnemyToFight()) {
        CastSpellInfo info;
        if (const Ref<BaseSpellBook> book = FindReadySpellBook(info)) {
            co_await DoCastSpellSimple(book, info);
            co_await NextFrame();
            const bool mustCoolDown = CheckCanCoolDown(enemy);
            if (mustCoolDown) co_await Seconds(characterDetail.CoolDownSpeedRange());
            continue;
        }

        const Blow blow = PrepareBlow(enemy.Get());
        const SwingTimes swing = StartAttackClip(blow);
        for (const float secondsToHit : swing.secondsBeforeHits) {
            co_await Seconds(secondsToHit);
            LandBlow(blow);
        }
        co_await Seconds(swing.secondsAfterLastHit);

        life.engaging = false;
        if (blow.isRanged || life.state == State::None) AfterBattleAnim(blow.isRanged);
        if (!blow.skipsCoolDown && CheckCanCoolDown(enemy)) {
            co_await NextFrame();
            co_await Seconds(blow.coolDown);
        }
        const bool hasSwitchedToMelee = blow.isRanged && TrySwitchToMelee(enemy);
        if (hasSwitchedToMelee) break;  // the unit must walk to the enemy first
    }

    if (const EnemyController* nextEnemy = GetNearestEnemy(HandlingEnemyList(), ActiveAttackRadius()))
        CurTarget(nextEnemy->object);
    LeaveBattleState();
}

bool PlayerController::IsWorthFighting(const EnemyController* enemy) {
    return !enemy->IsDead() && !enemy->IsInvisible() && enemy->IsAttackable();
}

/// Called before each attack. Returns the enemy to attack, or null if the unit must stop fighting.
EnemyController* PlayerController::ChooseEnemyToFight() {
    // Stop if the unit is dead, if its enemy is gone, or if the unit has given up this enemy.
    EnemyController* enemy = CurEnemy();
    const bool enemyIsAlive = enemy && enemy->Enabled() && enemy->enemyDetail.health > 0;
    const bool isStillOpponent = enemyIsAlive && IsHandlingEnemy(enemy);
    if (!isStillOpponent || IsDead()) return nullptr;

    // Stop if the player has sent the unit to another place. The unit sets out now.
    const bool hasSetOut = HasChosenToMoveQueue();
    if (hasSetOut) return nullptr;

    // Some units change to a better enemy.
    enemy = KeepOrReplaceEnemy(enemy);
    CurTarget(enemy->object);

    // Stop if the summoner walks on. Only towers, and units that shoot while they walk beside her, fight on.
    const bool hasSummonerStopped = SummonerController::IsEngaged() || SummonerController::IsSummoning();
    const bool mustFollowSummoner = !hasSummonerStopped && !IsWalkingWithSummoner() && !IsTowerNPC();
    const bool mustDoNothing = SkipEnabled();  // for example because the battle is paused
    if (mustFollowSummoner || mustDoNothing) return nullptr;

    // Stop if the unit cannot attack, or cannot hit the enemy from its place.
    const bool mustLeaveFight = BreakOutOfBattle(enemy->object, enemy);
    if (mustLeaveFight) return nullptr;

    if (!IsSummoner() && !IsTowerNPC()) {
        // Protect the summoner: an enemy that attacks her, or nobody, shall attack this unit instead.
        if (!enemy->CurTarget() || enemy->CurTarget() == SummonerController::summoner->object)
            enemy->ChangeTarget(this);
        // In melee, stop if the enemy attacks from a place that is not next to this unit. The unit then looks for a
        // better place.
        const bool isTooFarForMelee = CannotReachAttacker(enemy);
        if (isTooFarForMelee) return nullptr;
    }

    // Turn to the enemy. A unit that walks beside the summoner does not turn, because it can also shoot backwards.
    if (!IsWalkingWithSummoner()) Face(FigureSpacing::PointToFace(object, enemy->object));
    return enemy;
}

/// Returns the enemy to fight next. Warriors keep the present one. Other units change to a better one if they can.
EnemyController* PlayerController::KeepOrReplaceEnemy(EnemyController* enemy) {
    if (unitCategory == UnitCategory::Warrior) return enemy;
    EnemyController* betterEnemy =
        unitCategory == UnitCategory::Stealth ? FindEnemyAlgorithm_Stealth() : FindEnemyAlgorithm_Ranged();
    if (!betterEnemy || betterEnemy == enemy) return enemy;
    const bool isFightingTrap = enemy->combatType == CombatType::Trap;  // then even a distant enemy is more important
    const bool isWorthChanging = EnemyIsInRange(betterEnemy, ActiveAttackRadius()) || isFightingTrap;
    if (!isWorthChanging) return enemy;
    AddToHandlingEnemiesForce(betterEnemy);  // does not add an enemy that the unit cannot fight
    const bool canFightBetterEnemy = IsHandlingEnemy(betterEnemy);
    return canFightBetterEnemy ? betterEnemy : enemy;
}

/// Whether the enemy attacks this unit from a place that the unit cannot reach in melee: one that is not next to it.
bool PlayerController::CannotReachAttacker(const EnemyController* enemy) const {
    const bool fightsInMelee = attackType == AttackType::Melee || IsInMeleeRange(enemy);
    const bool enemyAttacksThisUnit = enemy->IsBattling() && enemy->CurTarget() == object;
    if (!fightsInMelee || !enemyAttacksThisUnit || life.surroundPoints.empty()) return false;
    const BattlePoint* enemysPlace = enemy->TargetSurroundPos();
    return enemysPlace && !HasSurroundPoint(enemysPlace);
}

/// Whether this is a ranged unit that is near enough to attack the enemy in melee. Always false for melee units.
bool PlayerController::IsInMeleeRange(const EnemyController* enemy) const {
    const float radius = IsSummoner() || IsTowerNPC() ? meleeRadius : meleeRadius * MELEE_SWITCH_RADIUS_FACTOR;
    return attackType == AttackType::Range && EnemyIsInRange(enemy, radius);
}

/// Returns whether the unit must stop this fight, because it cannot attack now, is not at its place, or cannot hit the
/// enemy from there. `enemy` is null if the unit attacks the obstacle in the summoner's way.
bool PlayerController::BreakOutOfBattle(const Object* target, const EnemyController* enemy) {
    if (!IsBattling() || !CanAttackWithAilment()) return true;

    // NPCs are fighters that the stage places. CheckCurBattlePoint chooses where the NPC fights, and returns true if
    // the NPC must walk there first.
    const bool mustWalkToPlace = IsNPC() && CheckCurBattlePoint();
    if (mustWalkToPlace) return true;

    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    const bool attacksObstacle = obstacle && target && obstacle->IsObstacle(target);

    // Followers are the units that the player has summoned. When they stop to fight, each needs a place.
    const bool isFollower = !IsSummoner() && !IsNPC();
    const bool hasStoppedToFight = life.state == State::None;  // the state of a unit that stands and fights
    if (isFollower && hasStoppedToFight && HasLostBattlePoint(attacksObstacle)) return true;

    // An enemy must be in reach from the unit's place.
    const bool attacksEnemy = target && enemy && !attacksObstacle;
    if (!attacksEnemy) return false;
    const bool canHitEnemy = CurBattlePointInRangeWithTarget(enemy);
    return !canHitEnemy;
}

/// In a fight, each unit has a place. Returns true if this unit has none, if another character has taken its place, or
/// if the unit must first walk to its place.
bool PlayerController::HasLostBattlePoint(bool isFightingObstacle) const {
    if (!life.battlePoint) return true;
    const bool isTakenByOther = life.battlePoint->occupier && life.battlePoint->occupier != object;
    if (isTakenByOther) return true;

    const vec3 placePosition = life.battlePoint->globalPos, unitPosition = object->Position();
    const bool isAtPlace = TargetIsInRange(placePosition, unitPosition, 2 * Const::ColRadius);
    if (!isAtPlace && CanMoveWithAilment()) return true;

    // Here, the unit is at its place, or cannot walk there. It fights on, with one exception: a unit that shoots at the
    // obstacle stops if its place is out of its attack range. The distance to the obstacle itself is not checked.
    const bool shootsAtObstacle = isFightingObstacle && attackType == AttackType::Range;
    if (!shootsAtObstacle) return false;
    const bool isPlaceInRange = TargetIsInRange(placePosition, unitPosition, ActiveAttackRadius());
    return !isPlaceInRange;
}

/// Whether the unit can hit the enemy from its place in the fight.
bool PlayerController::CurBattlePointInRangeWithTarget(const EnemyController* enemy) const {
    const vec3 enemyPosition = life.curTarget ? life.curTarget->Position() : enemy->object->Position();
    const bool hasPlace = life.battlePoint;
    if (!hasPlace) return TargetIsInRange(enemyPosition, object->Position(), ActiveAttackRadius());

    // Two fighters who stand next to each other can always hit each other.
    const bool unitIsNextToEnemy = enemy->HasSurroundPoint(life.battlePoint);
    const bool enemyHasArrived = enemy->InRangeWithCurBattlePoint();
    const bool enemyIsNextToUnit = enemyHasArrived && HasSurroundPoint(enemy->CurBattlePoint());
    if (unitIsNextToEnemy || enemyIsNextToUnit) return true;

    // In melee, an enemy that has chosen its place in the fight can only be hit by a unit next to this enemy. The
    // summoner is an exception, because she does not leave her own place.
    const vec3 placePosition = life.battlePoint->globalPos;
    const bool isMelee = attackType == AttackType::Melee || TargetIsInRange(enemyPosition, placePosition, meleeRadius);
    const bool enemyHasChosenPlace = enemy->IsBattling() || enemy->TargetSurroundPos();
    const bool mustStandNextToEnemy = isMelee && enemyHasChosenPlace && !IsSummoner();
    if (mustStandNextToEnemy) return false;

    // In all other cases, the enemy only has to be in range.
    return TargetIsInRange(enemyPosition, placePosition, ActiveAttackRadius());
}

/// Whether the unit has to wait for its cooldown before it continues. It does not wait if no enemy is left.
bool PlayerController::CheckCanCoolDown(const EnemyController* enemy) const {
    if (enemy && enemy->enemyDetail.health > 0 && !enemy->IsDead()) return true;
    return CanCoolDownAfterBattle(ActiveAttackRadius());
}

/// Whether another enemy is within the radius, so that the unit continues to fight after its cooldown.
bool PlayerController::CanCoolDownAfterBattle(float radius) const {
    Enemies enemies = HandlingEnemyList();
    if (enemies.empty()) enemies = EnemyController::GetActiveEnemies(object->Position(), radius);
    return GetNearestEnemy(enemies, radius);
}

/// Called after a shot at this enemy. A stealth unit then changes from shooting to melee, if the enemy shoots too, is
/// no boss, and can be reached on foot. Returns whether the unit changes to melee.
bool PlayerController::TrySwitchToMelee(const EnemyController* enemy) {
    const bool isRangedStealthUnit = unitCategory == UnitCategory::Stealth && attackType == AttackType::Range;
    const bool isRangedEnemy = enemy && enemy->attackType == AttackType::Range;
    if (!isRangedStealthUnit || !isRangedEnemy || enemy->GetIsBoss()) return false;
    const bool canWalkToEnemy = SummonerController::InMoveRange(enemy->object->Position());
    if (!canWalkToEnemy) return false;
    attackType = AttackType::Melee;  // until the unit gets another target
    return true;
}

// ---- attacks, from the calculation to the hit

/// Decides how the unit attacks the enemy, and with which result. The damage is dealt later, when the attack lands. It
/// is 0 if the attack misses or the enemy dodges.
PlayerController::Blow PlayerController::PrepareBlow(EnemyController* enemy) {
    const bool isInMeleeRange = IsInMeleeRange(enemy);
    Blow blow;
    blow.enemy = enemy;
    blow.aimPoint = enemy->object->Position();
    blow.isRanged = attackType == AttackType::Range && !isInMeleeRange;
    blow.coolDown = blow.isRanged ? characterDetail.CoolDownSpeedRange() : characterDetail.CoolDownSpeed();
    blow.damage =
        RollIncludingMax(isInMeleeRange ? characterDetail.MeleeValueRange() : characterDetail.AttackValueRange());
    // The order of these random draws must not change: equal seeds give equal battles.
    blow.isAccurate = RollChance(GameController::AccuracyFilter(attackType, characterDetail, enemy->enemyDetail));
    blow.isCritical = RollChance(characterDetail.CriticalRate());
    blow.skipsCoolDown = RollChance(characterDetail.DoubleAccuracy());
    const bool isTrueDamage = blow.isCritical && RollChance(characterDetail.CriticalTrueDamageRate());
    const float randEvadeValue = Chance::Between(0, 1);  // the enemy dodges if this is not above its evade rate

    blow.clip = ChooseAttackClip(enemy, blow.isRanged);
    const bool showsCriticalClip = blow.isCritical && life.state == State::None && CanMoveWithAilment();
    // The critical sound of a melee unit is called "RangedCritical", too. The unit has no sound "RangedAttack", so its
    // other attacks get the normal sound.
    const bool prefersRangedSound = blow.isRanged || life.initAttackType == AttackType::Melee;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), prefersRangedSound, showsCriticalClip);
    if (showsCriticalClip) {
        if (const std::string criticalClip = Battle_SelectCriticalAttackAnim(isInMeleeRange); !criticalClip.empty())
            blow.clip = criticalClip;
        // No critical damage if a ranged unit attacks in melee, or if this would defeat an enemy that attacks the unit.
        const int criticalDamage =
            Helper::round(std::max(characterDetail.CriticalDamageRate(), 1.0f) * static_cast<float>(blow.damage));
        const bool wouldDefeatAttacker = Battle_CanCriticalAttack(enemy, criticalDamage, randEvadeValue, blow.isRanged);
        if (!isInMeleeRange && !wouldDefeatAttacker) blow.damage = criticalDamage;
    }
    if (!blow.isAccurate)
        blow.damage = 0;
    else if (!isTrueDamage)  // the enemy's defence counts, and it may dodge
        blow.damage = enemy->AttackModifier(blow.damage, combatType, randEvadeValue, blow.isRanged, /*canDodge=*/true);
    if (blow.isCritical) blow.damage = Helper::round(static_cast<float>(blow.damage) * life.criticalAttackMultiplier);
    return blow;
}

/// Whether the enemy attacks this unit and this damage would defeat it.
bool PlayerController::Battle_CanCriticalAttack(EnemyController* enemy, int amount, float randEvadeValue,
                                                bool isRangeAttack) const {
    return enemy->CurTarget() == object && enemy->AttackModifier(amount, combatType, randEvadeValue, isRangeAttack,
                                                                 /*canDodge=*/true) >= enemy->enemyDetail.health;
}

std::string PlayerController::Battle_SelectAttackAnim() const {
    return ChooseClip(attackAnims, "Attack", !CanMoveWithAilment());
}
std::string PlayerController::Battle_SelectAttackAnim_Ranged() const {
    return ChooseClip(rangeAttackAnims, "Attack", !CanMoveWithAilment());
}
std::string PlayerController::Battle_SelectCriticalAttackAnim(bool isInMeleeRange) const {
    const bool usesRangedClips = attackType == AttackType::Range && !isInMeleeRange && !rangeCriticalAnims.empty();
    return ChooseClip(usesRangedClips ? rangeCriticalAnims : criticalAnims, "");
}

/// Returns the clip for an attack on this enemy. Most units stop to shoot. Some can also shoot while they walk beside
/// the summoner, and have special clips for this.
std::string PlayerController::ChooseAttackClip(const EnemyController* enemy, bool isRanged) {
    if (!isRanged) return Battle_SelectAttackAnim();

    const bool shootsBesideSummoner = IsWalkingWithSummoner() && MobileAttack();
    const bool isSummonerWalking = shootsBesideSummoner && SummonerController::summoner->CanMove();
    if (isSummonerWalking && CanMoveWithAilment()) {
        const bool isEnemyAhead = ViewDirection(enemy->object) == CurrentDirection();
        return isEnemyAhead ? "Travel Attack Front" : "Travel Attack Back";
    }

    const bool standsBesideSummoner = shootsBesideSummoner && !isSummonerWalking;
    const bool hasStoppedToFight = life.state == State::None;
    if (standsBesideSummoner || hasStoppedToFight) {
        Face(FigureSpacing::PointToFace(object, enemy->object));
        return Battle_SelectAttackAnim_Ranged();
    }

    // The unit should walk, but cannot, for example because it is entangled. Then it plays an ordinary attack clip.
    return Battle_SelectAttackAnim();
}

/// Starts the clip of an attack. If the cooldown is shorter than the clip, the clip is played faster. Returns the times
/// of the hits.
SwingTimes PlayerController::StartAttackClip(const Blow& blow) {
    life.engaging = true;  // an attack clip is running
    life.isRangeAttacking = blow.isRanged;
    const float clipSeconds = Helper::ClipLength(figure, blow.clip);
    const float durationScale = blow.coolDown < clipSeconds ? blow.coolDown / clipSeconds : 1;
    Helper::PlayOnce(figure, blow.clip, durationScale);

    // CalculateDamageTimes multiplies the normal times of the hits by its second argument.
    const std::vector<float> hitTimes = CalculateDamageTimes(blow.clip, durationScale);

    // In a faster clip, the first hit comes earlier. The sound skips the same time at its beginning, to fit the hit.
    // Example: a hit after 0.7 seconds instead of 1 second comes 0.3 seconds earlier.
    const float savedShare = 1 - durationScale;  // 0.3 in the example
    const float firstHitIsEarlierBy = hitTimes.empty() ? 0 : CalculateDamageTimes(blow.clip, savedShare).front();
    const bool isHealer = HealSkill();
    if (!isHealer) MainController::PlayAudio_SoundEffect(blow.sound, /*delaySeconds=*/-firstHitIsEarlierBy);

    if (hitTimes.empty()) Log::Warning("{} has no damageTime in its attack animation", object->name);
    return {hitTimes, clipSeconds * durationScale};
}

std::vector<float> PlayerController::CalculateDamageTimes(const std::string& clip, float durationScale) const {
    return SwingTimes::SecondsBeforeHits(figure, GetAttackAnimFramePreset(clip), durationScale);
}

const AnimFramePreset* PlayerController::GetAttackAnimFramePreset(const std::string& clip) const {
    return Helper::FindByMember(attackAnimFramePresets, &AnimFramePreset::animName, clip);
}

// ---- against the obstacle in the way

/// Attacks the obstacle in the summoner's way until it breaks or an enemy comes near.
Sequence PlayerController::Battle_Obstacle() {
    Hold battling(this, life.isBattling);  // true until this sequence ends
    CurrentState(State::None);
    const Ref<ObstacleController> obstacle = SummonerController::ActiveObstacle();
    CurTarget(obstacle ? obstacle->object : nullptr);

    while (ShouldKeepAttackingObstacle(obstacle)) {
        Face(obstacle->object->Position());
        const Blow blow = PrepareBlow(obstacle.Get());
        const SwingTimes swing = StartAttackClip(blow);
        for (const float secondsToHit : swing.secondsBeforeHits) {
            co_await Seconds(secondsToHit);
            LandBlow(blow);
        }
        co_await Seconds(swing.secondsAfterLastHit);
        life.engaging = false;
        AfterBattleAnim(/*isRanged=*/attackType == AttackType::Range);  // plays the clip in which the unit waits
        co_await Seconds(blow.coolDown);
    }
    const bool targetIsEnemy = CurEnemy();
    if (!targetIsEnemy) CurTarget(nullptr);  // forgets the obstacle
    LeaveBattleState();
}

/// Whether the unit continues to attack the obstacle. It stops when there is an enemy that it can fight instead.
bool PlayerController::ShouldKeepAttackingObstacle(const ObstacleController* obstacle) {
    if (!obstacle || !obstacle->HasToBeBroken() || !IsBattling()) return false;
    const bool mustLeaveFight = !IsSummoner() && BreakOutOfBattle(obstacle->object, /*enemy=*/nullptr);
    if (mustLeaveFight) return false;

    // Ranged units look for enemies meanwhile.
    if (unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic)
        if (EnemyController* enemy = FindEnemyAlgorithm_Ranged()) AddToHandlingEnemies(enemy);
    const EnemyController* enemy = GetNearestEnemy(HandlingEnemyList());
    if (!enemy || EnemyIsUnreachable(enemy)) return true;
    const vec3 enemyPosition = enemy->object->Position();
    const bool isMeleeFollower = !IsSummoner() && attackType == AttackType::Melee;
    if (isMeleeFollower && AtObstacleDirection(enemyPosition)) return true;

    // Units leave the obstacle for any enemy that the summoner sees. She herself leaves only for one that she can hit.
    const PlayerController* summoner = SummonerController::summoner;
    const float priorityRadius = IsSummoner() ? ActiveAttackRadius() : summoner->visionRadius;
    const bool isEnemyTooFar = !TargetIsInRange(enemyPosition, summoner->object->Position(), priorityRadius);
    return isEnemyTooFar;
}

/// Decides the result of an attack on the obstacle. The damage is 0 for a miss.
PlayerController::Blow PlayerController::PrepareBlow(ObstacleController* obstacle) {
    const bool isRangedUnit = attackType == AttackType::Range;
    Blow blow;
    blow.obstacle = obstacle;
    blow.aimPoint =
        IsSummoner() ? obstacle->object->Position() : obstacle->NearestSurroundMark(object->Position())->Position();
    blow.isRanged = isRangedUnit && !TargetIsInRange(obstacle->object->Position(), object->Position(), meleeRadius);
    blow.coolDown = isRangedUnit ? characterDetail.CoolDownSpeedRange() : characterDetail.CoolDownSpeed();
    blow.clip = isRangedUnit ? Battle_SelectAttackAnim_Ranged() : Battle_SelectAttackAnim();
    blow.damage = RollChance(characterDetail.Accuracy()) ? RollExcludingMax(characterDetail.AttackValueRange()) : 0;

    // Only the attack that destroys the obstacle can be critical.
    const std::string criticalClip = Battle_SelectCriticalAttackAnim(/*isInMeleeRange=*/!blow.isRanged);
    blow.isCritical = RollChance(characterDetail.CriticalRate()) && blow.damage >= obstacle->Health() &&
                      Helper::ContainsAnim(figure, criticalClip);
    if (blow.isCritical) blow.clip = criticalClip;

    // Melee units have two sounds, "Attack" and "RangedCritical". AudioMaker_Battle only finds the second one if it
    // searches for the sound of a shot. If there is no such sound, the function returns "Attack".
    const bool isMeleeUnit = life.initAttackType == AttackType::Melee;
    const bool searchesForShot = blow.isRanged || isMeleeUnit;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), searchesForShot, blow.isCritical);
    return blow;
}

// ---- casting

/// Returns a spell book that can be cast at the present target, or null. Fills `info`, which the cast needs.
Ref<BaseSpellBook> PlayerController::FindReadySpellBook(CastSpellInfo& info) {
    // Some units also attack while they walk beside the summoner. Meanwhile they cast no spells.
    const bool hasStoppedToFight = life.state == State::None;
    if (!parts.staff || !hasStoppedToFight) return nullptr;

    info.caster = object;
    info.target = life.curTarget;
    info.animator = figure;
    const auto books = parts.staff->GetReadiedSpellBooks(info, /*isTargetOptional=*/false);
    return books.empty() ? nullptr : books.front();
}

/// Casts one spell, and then carries out a move order that the player has given meanwhile.
Sequence PlayerController::DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo) {
    const bool needsEnemy = book->spellRespondLayer == Layer("Enemy");
    if (needsEnemy && !castSpellInfo.target) {
        HasChosenToMoveQueue();
        co_return;
    }
    {
        Hold casting(this, life.isCastingSpell);  // true until the end of this block

        // First the unit plays its waiting clip. Ranged units can have a waiting clip of their own.
        AfterBattleAnim(/*isRanged=*/attackType == AttackType::Range);

        // The staff manages the unit's spells. If the staff cancels all casts, it calls OnStaffStopAllSequences.
        Helper::AddOnce(parts.staff->OnStopAllSequencesEventHandler, this, &PlayerController::OnStaffStopAllSequences);
        if (castSpellInfo.target) Face(FigureSpacing::PointToFace(object, castSpellInfo.target));
        co_await parts.staff->CastSpell(book, castSpellInfo);
        parts.staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    }
    HasChosenToMoveQueue();  // carries out the move order
}

/// Called when the staff has cancelled all casts, because one of its spell books is being removed. The unit must not
/// wait for the end of its cast: it becomes free for something else.
void PlayerController::OnStaffStopAllSequences(BaseStaff* staff) {
    staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    const bool isLeavingBattle = !Enabled() || IsDead() || life.isDisablingUnit;
    // StopAll would also break off a revival or a level-up.
    if (isLeavingBattle || life.isReviving || life.isLevelUp) return;
    StopAll();
    if (life.state == State::None) CurrentState(State::Idle);
    HasChosenToMoveQueue();  // carries out a move order that was given during the cast
}

// ---- clips before and after a fight

/// Lets the unit draw its weapon or put it away, after a short pause. Then changes to the next state.
Sequence PlayerController::SwordPlay(std::string clip, State nextState) {
    Hold playing(this, life.isSwordPlaying);  // true until this sequence ends
    CurrentState(State::None);
    co_await Seconds(PAUSE_BEFORE_WEAPON_CLIP_SECONDS);
    std::string soundName = clip;
    std::erase(soundName, ' ');  // the sound is named like the clip, but without spaces
    MainController::PlayAudio_SoundEffect("SFX_" + ClassName() + "_" + soundName);
    Helper::PlayOnce(figure, clip);
    co_await Seconds(Helper::ClipLength(figure, clip));
    CurrentState(nextState);
}

void PlayerController::Win() { Start(Win_c()); }

Sequence PlayerController::Win_c() {
    Helper::PlayOnce(figure, STR_IDLE);
    co_await Seconds(Chance::Between(0, MAX_CHEER_DELAY_SECONDS));
    Helper::PlayOnce(figure, STR_WIN);
}

float PlayerController::GetMeleeWeaponDamage() {
    return static_cast<float>(RollExcludingMax(characterDetail.MeleeValueRange()));
}
float PlayerController::GetRangeWeaponDamage() {
    return static_cast<float>(RollExcludingMax(characterDetail.AttackValueRange()));
}
