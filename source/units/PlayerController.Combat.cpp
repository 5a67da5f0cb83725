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
constexpr float WEAPON_CLIP_DELAY_SECONDS = 0.2f;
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

/// Plays the clip in which the unit waits for its next attack.
void PlayerController::AfterBattleAnim(bool isRanged) {
    for (const std::string& clip : {isRanged ? battleIdleAnimRanged : std::string(), battleIdleAnim})
        if (Helper::ContainsAnim(figure, clip)) return Helper::PlayOnce(figure, clip);
    Helper::PlayOnce(figure, STR_IDLE);
}

// ---- against an enemy

/// Fights until no opponent is left. In each round the unit casts a spell if one is ready. Otherwise it attacks and
/// waits for its cooldown.
Sequence PlayerController::Battle() {
    Hold battling(this, life.isBattling);
    life.engaging = life.isRangeAttacking = false;
    // A follower that has stopped to fight needs places around it for its attackers.
    if (!IsSummoner() && !IsNPC() && life.state == State::None && life.surroundPoints.empty()) ArrangeSurroundPoints();
    if (const EnemyController* enemy = CurEnemy(); enemy && !IsWorthFighting(enemy)) CurTarget(nullptr);

    while (const Ref<EnemyController> enemy = ChooseEnemyToFight()) {
        CastSpellInfo info;
        if (const Ref<BaseSpellBook> book = FindReadySpellBook(info)) {
            co_await DoCastSpellSimple(book, info);
            co_await NextFrame();
            if (CheckCanCoolDown(enemy)) co_await Seconds(characterDetail.CoolDownSpeedRange());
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
        if (blow.isRanged && TrySwitchToMelee(enemy)) break;  // it must walk to the enemy first
    }

    if (const EnemyController* nextEnemy = GetNearestEnemy(HandlingEnemyList(), ActiveAttackRadius()))
        CurTarget(nextEnemy->object);
    LeaveBattleState();
}

bool PlayerController::IsWorthFighting(const EnemyController* enemy) {
    return !enemy->IsDead() && !enemy->IsInvisible() && enemy->IsAttackable();
}

/// Returns the enemy to fight now, or null if the fight is over.
EnemyController* PlayerController::ChooseEnemyToFight() {
    EnemyController* enemy = CurEnemy();
    // HasChosenToMoveQueue starts a waiting move order, which ends the fight.
    if (!enemy || !enemy->Enabled() || enemy->enemyDetail.health <= 0 || !IsHandlingEnemy(enemy) || IsDead() ||
        HasChosenToMoveQueue())
        return nullptr;

    enemy = KeepOrReplaceEnemy(enemy);
    CurTarget(enemy->object);

    const bool canStayInFight =
        SummonerController::IsEngaged() || SummonerController::IsSummoning() || IsWalkingWithSummoner() || IsTowerNPC();
    if (!canStayInFight || SkipEnabled() || BreakOutOfBattle(enemy->object, enemy)) return nullptr;

    if (!IsSummoner() && !IsTowerNPC()) {
        if (!enemy->CurTarget() || enemy->CurTarget() == SummonerController::summoner->object)
            enemy->ChangeTarget(this);
        if (CannotReachAttacker(enemy)) return nullptr;
    }
    if (!IsWalkingWithSummoner()) Face(FigureSpacing::PointToFace(object, enemy->object));
    return enemy;
}

/// Returns the enemy to fight next. Warriors keep the present one. Other units change to a better one if they can.
EnemyController* PlayerController::KeepOrReplaceEnemy(EnemyController* enemy) {
    if (unitCategory == UnitCategory::Warrior) return enemy;
    EnemyController* betterEnemy =
        unitCategory == UnitCategory::Stealth ? FindEnemyAlgorithm_Stealth() : FindEnemyAlgorithm_Ranged();
    if (!betterEnemy || betterEnemy == enemy) return enemy;
    if (!EnemyIsInRange(betterEnemy, ActiveAttackRadius()) && enemy->combatType != CombatType::Trap) return enemy;
    AddToHandlingEnemiesForce(betterEnemy);
    return IsHandlingEnemy(betterEnemy) ? betterEnemy : enemy;  // the unit may not be able to take it on
}

/// Whether the enemy attacks this unit from a place that the unit cannot reach.
bool PlayerController::CannotReachAttacker(const EnemyController* enemy) const {
    const bool fightsInMelee = attackType == AttackType::Melee || IsInMeleeRange(enemy);
    return fightsInMelee && enemy->IsBattling() && enemy->CurTarget() == object && !life.surroundPoints.empty() &&
           enemy->TargetSurroundPos() && !HasSurroundPoint(enemy->TargetSurroundPos());
}

/// Whether a ranged unit is near enough to attack the enemy in melee.
bool PlayerController::IsInMeleeRange(const EnemyController* enemy) const {
    const float radius = IsSummoner() || IsTowerNPC() ? meleeRadius : meleeRadius * MELEE_SWITCH_RADIUS_FACTOR;
    return attackType == AttackType::Range && EnemyIsInRange(enemy, radius);
}

/// Whether the unit must stop this fight, because it cannot attack, has lost its place, or cannot hit the enemy from
/// there. `enemy` is null if the unit attacks the obstacle.
bool PlayerController::BreakOutOfBattle(const Object* target, const EnemyController* enemy) {
    if (!IsBattling() || !CanAttackWithAilment()) return true;
    const ObstacleController* obstacle = SummonerController::ActiveObstacle();
    const bool targetIsObstacle = obstacle && target && obstacle->IsObstacle(target);
    if (IsNPC() && CheckCurBattlePoint()) return true;  // it must first walk to its place
    if (!IsSummoner() && !IsNPC() && life.state == State::None && HasLostBattlePoint(targetIsObstacle)) return true;
    return target && enemy && !targetIsObstacle && !CurBattlePointInRangeWithTarget(enemy);
}

/// Whether another character has taken the unit's place, or the unit no longer stands there.
bool PlayerController::HasLostBattlePoint(bool isFightingObstacle) const {
    if (!life.battlePoint || (life.battlePoint->occupier && life.battlePoint->occupier != object)) return true;
    const vec3 battlePointPosition = life.battlePoint->globalPos, unitPosition = object->Position();
    if (CanMoveWithAilment() && !TargetIsInRange(battlePointPosition, unitPosition, 2 * Const::ColRadius)) return true;
    return isFightingObstacle && attackType == AttackType::Range &&
           !TargetIsInRange(battlePointPosition, unitPosition, ActiveAttackRadius());
}

/// Whether the unit can hit the enemy from its place.
bool PlayerController::CurBattlePointInRangeWithTarget(const EnemyController* enemy) const {
    const vec3 enemyPosition = life.curTarget ? life.curTarget->Position() : enemy->object->Position();
    if (!life.battlePoint) return TargetIsInRange(enemyPosition, object->Position(), ActiveAttackRadius());

    const vec3 battlePointPosition = life.battlePoint->globalPos;
    const bool fightsInMelee =
        attackType == AttackType::Melee || TargetIsInRange(enemyPosition, battlePointPosition, meleeRadius);
    if (enemy->HasSurroundPoint(life.battlePoint)) return true;  // the unit stands next to the enemy
    // The enemy stands next to the unit.
    if (enemy->InRangeWithCurBattlePoint() && HasSurroundPoint(enemy->CurBattlePoint())) return true;
    const bool enemyFightsElsewhere = enemy->IsBattling() || enemy->TargetSurroundPos();
    if (fightsInMelee && !IsSummoner() && enemyFightsElsewhere) return false;
    return TargetIsInRange(enemyPosition, battlePointPosition, ActiveAttackRadius());
}

/// Whether the unit has to wait for its cooldown. It does not if no enemy is left.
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

/// Switches a stealth unit to melee if it fights a ranged enemy. Returns whether it has switched.
bool PlayerController::TrySwitchToMelee(const EnemyController* enemy) {
    if (!enemy || unitCategory != UnitCategory::Stealth || attackType != AttackType::Range ||
        enemy->attackType != AttackType::Range || enemy->GetIsBoss() ||
        !SummonerController::InMoveRange(enemy->object->Position()))
        return false;
    attackType = AttackType::Melee;
    return true;
}

// ---- attacks, from the calculation to the hit

/// Decides how the unit attacks and with which result. The damage is dealt later, when the attack lands. It is 0 for a
/// miss.
PlayerController::Blow PlayerController::PrepareBlow(EnemyController* enemy) {
    const bool isInMeleeRange = IsInMeleeRange(enemy);
    Blow blow;
    blow.enemy = enemy;
    blow.aimPoint = enemy->object->Position();
    blow.isRanged = attackType == AttackType::Range && !isInMeleeRange;
    blow.coolDown = blow.isRanged ? characterDetail.CoolDownSpeedRange() : characterDetail.CoolDownSpeed();
    blow.damage =
        RollIncludingMax(isInMeleeRange ? characterDetail.MeleeValueRange() : characterDetail.AttackValueRange());
    blow.isAccurate = RollChance(GameController::AccuracyFilter(attackType, characterDetail, enemy->enemyDetail));
    blow.isCritical = RollChance(characterDetail.CriticalRate());
    blow.skipsCoolDown = RollChance(characterDetail.DoubleAccuracy());
    const bool isTrueDamage = blow.isCritical && RollChance(characterDetail.CriticalTrueDamageRate());
    const float randEvadeValue = Chance::Between(0, 1);

    blow.clip = ChooseAttackClip(enemy, blow.isRanged);
    const bool showsCriticalClip = blow.isCritical && life.state == State::None && CanMoveWithAilment();
    // Melee units use these sounds, too: the sounds of their leaps are named like those of ranged attacks.
    const bool usesRangedSound = blow.isRanged || life.initAttackType == AttackType::Melee;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), usesRangedSound, showsCriticalClip);
    if (showsCriticalClip) {
        if (const std::string criticalClip = Battle_SelectCriticalAttackAnim(isInMeleeRange); !criticalClip.empty())
            blow.clip = criticalClip;
        // Critical damage is only used for ranged attacks, and not if it would defeat an enemy that attacks this unit.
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

/// Whether this damage would defeat an enemy that attacks this unit.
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

/// Returns the clip for an attack on this enemy. Units that shoot while they walk with the summoner have special clips.
std::string PlayerController::ChooseAttackClip(const EnemyController* enemy, bool isRanged) {
    const bool canShootWhileWalking = IsWalkingWithSummoner() && MobileAttack();
    if (isRanged && canShootWhileWalking && SummonerController::summoner->CanMove()) {
        if (CanMoveWithAilment())
            return ViewDirection(enemy->object) == CurrentDirection() ? "Travel Attack Front" : "Travel Attack Back";
    } else if (isRanged && (canShootWhileWalking || life.state == State::None)) {
        Face(FigureSpacing::PointToFace(object, enemy->object));
        return Battle_SelectAttackAnim_Ranged();
    }
    return Battle_SelectAttackAnim();
}

/// Starts the clip of an attack. If the cooldown is shorter than the clip, the clip is played faster.
SwingTimes PlayerController::StartAttackClip(const Blow& blow) {
    life.engaging = true;
    life.isRangeAttacking = blow.isRanged;
    const float clipSeconds = Helper::ClipLength(figure, blow.clip);
    const float durationScale = blow.coolDown < clipSeconds ? blow.coolDown / clipSeconds : 1;
    Helper::PlayOnce(figure, blow.clip, durationScale);

    const std::vector<float> hitTimes = CalculateDamageTimes(blow.clip, durationScale);
    // The sound matches the clip at normal speed. For a faster clip the beginning of the sound is skipped.
    const float skippedSoundSeconds = hitTimes.empty() ? 0 : CalculateDamageTimes(blow.clip, 1 - durationScale).front();
    if (!HealSkill()) MainController::PlayAudio_SoundEffect(blow.sound, -skippedSoundSeconds);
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
    Hold battling(this, life.isBattling);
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
        AfterBattleAnim(attackType == AttackType::Range);
        co_await Seconds(blow.coolDown);
    }
    if (!CurEnemy()) CurTarget(nullptr);
    LeaveBattleState();
}

/// Whether the unit continues to attack the obstacle. It stops when there is an enemy that it can fight instead.
bool PlayerController::ShouldKeepAttackingObstacle(const ObstacleController* obstacle) {
    if (!obstacle || !obstacle->HasToBeBroken() || !IsBattling()) return false;
    if (!IsSummoner() && BreakOutOfBattle(obstacle->object, /*enemy=*/nullptr)) return false;

    // Enemies have priority over the obstacle.
    if (unitCategory == UnitCategory::Ranged || unitCategory == UnitCategory::Magic)
        if (EnemyController* enemy = FindEnemyAlgorithm_Ranged()) AddToHandlingEnemies(enemy);
    const EnemyController* enemy = GetNearestEnemy(HandlingEnemyList());
    if (!enemy || EnemyIsUnreachable(enemy)) return true;
    const vec3 enemyPosition = enemy->object->Position();
    if (!IsSummoner() && attackType == AttackType::Melee && AtObstacleDirection(enemyPosition)) return true;
    const PlayerController* summoner = SummonerController::summoner;
    return !TargetIsInRange(enemyPosition, summoner->object->Position(),
                            IsSummoner() ? ActiveAttackRadius() : summoner->visionRadius);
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
    // The critical clip is only played for the attack that destroys the obstacle.
    const std::string criticalClip = Battle_SelectCriticalAttackAnim(!blow.isRanged);
    blow.isCritical = RollChance(characterDetail.CriticalRate()) && blow.damage >= obstacle->Health() &&
                      Helper::ContainsAnim(figure, criticalClip);
    if (blow.isCritical) blow.clip = criticalClip;
    const bool usesRangedSound = blow.isRanged || life.initAttackType == AttackType::Melee;
    blow.sound = GameController::AudioMaker_Battle(ClassName(), usesRangedSound, blow.isCritical);
    return blow;
}

// ---- casting

/// Returns a spell book that can be cast at the present target, or null. Fills `info` for the cast.
Ref<BaseSpellBook> PlayerController::FindReadySpellBook(CastSpellInfo& info) {
    if (!parts.staff || life.state != State::None) return nullptr;
    info.caster = object;
    info.target = life.curTarget;
    info.animator = figure;
    const auto books = parts.staff->GetReadiedSpellBooks(info, /*isTargetOptional=*/false);
    return books.empty() ? nullptr : books.front();
}

/// Casts one spell, then starts a waiting move order (HasChosenToMoveQueue).
Sequence PlayerController::DoCastSpellSimple(Ref<BaseSpellBook> book, CastSpellInfo castSpellInfo) {
    if (book->spellRespondLayer == Layer("Enemy") && !castSpellInfo.target) {
        HasChosenToMoveQueue();
        co_return;
    }
    {
        Hold casting(this, life.isCastingSpell);
        AfterBattleAnim(attackType == AttackType::Range);  // the staff may delay the cast
        Helper::AddOnce(parts.staff->OnStopAllSequencesEventHandler, this, &PlayerController::OnStaffStopAllSequences);
        if (castSpellInfo.target) Face(FigureSpacing::PointToFace(object, castSpellInfo.target));
        co_await parts.staff->CastSpell(book, castSpellInfo);
        parts.staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    }
    HasChosenToMoveQueue();
}

/// Called when a spell book has been removed, possibly during its cast. Ends the cast.
void PlayerController::OnStaffStopAllSequences(BaseStaff* staff) {
    staff->OnStopAllSequencesEventHandler.Remove(this, &PlayerController::OnStaffStopAllSequences);
    if (!Enabled() || IsDead() || life.isDisablingUnit || life.isReviving || life.isLevelUp) return;
    StopAll();
    if (life.state == State::None) CurrentState(State::Idle);
    HasChosenToMoveQueue();  // starts a waiting move order
}

// ---- clips before and after a fight

/// Plays the clip in which the unit draws its weapon or puts it away. Then changes to the next state.
Sequence PlayerController::SwordPlay(std::string clip, State nextState) {
    Hold playing(this, life.isSwordPlaying);
    CurrentState(State::None);
    co_await Seconds(WEAPON_CLIP_DELAY_SECONDS);
    std::string soundName = clip;
    std::erase(soundName, ' ');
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
