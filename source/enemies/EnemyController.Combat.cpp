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

// A fight: attack after attack until the target falls, or one of the two leaves its place.

namespace {
/// Returns a random whole number from the range, without its upper end.
int Roll(ValueRange range) { return Chance::IntBelow(range.min, std::max(range.max, range.min + 1)); }
int RollOr(ValueRange range, int fixed) { return range.max >= 1 ? Roll(range) : fixed; }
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

Sequence EnemyController::Battle() {
    const Ref<PlayerController> target = Target();
    const bool isAtObstacle = SummonerController::ActiveObstacle() != nullptr;
    {
        Hold battling(this, life.isBattling);
        CurrentState(State::None);
        while (CanGoOnFighting(target)) {
            SpellBooks books;
            CastSpellInfo info;
            if (ReadyToUseNewSkill(target->object, books, info)) {
                const float begun = Time::Now();
                co_await parts.staff->Start(DoNewSkill(books, info));
                if (Time::Now() > begun) continue;
                if (!CanGoOnFighting(target)) break;  // the book has refused, so the enemy attacks instead
            }
            Blow blow;
            blow.target = target;
            if (!ChooseReach(blow, isAtObstacle)) break;
            PrepareBlow(blow);
            ChooseSkill(blow);
            {
                Hold striking(this, life.engaging);
                const SwingTimes swing = BeginSwing(blow);
                for (const float wait : swing.secondsBeforeHits) {
                    co_await Seconds(wait);
                    Land(blow);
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

/// Decides between a melee attack and a shot. Returns false if the enemy does not stand where it can attack.
bool EnemyController::ChooseReach(Blow& blow, bool isAtObstacle) {
    const PlayerController* target = blow.target;
    const vec3 there = target->object->Position();
    const BattlePoint* place = life.targetSurroundPos;
    const bool isTargetsPlace = target->HasSurroundPoint(place);
    const bool isInReach = TargetInRadius(there, ActiveAttackRadius());
    const bool shoots = attackType == AttackType::Range;

    const bool isInMelee =
        isTargetsPlace ? IsAt(place) : TargetInRadius(there, shoots ? meleeRadius : ActiveAttackRadius());
    if (shoots ? !isInReach : !isInMelee) return false;
    const bool standsFast = IsHidden() || IsTowering();
    blow.isRanged = shoots && (!isInMelee || standsFast);
    if (standsFast) return true;  // enemies that never walk need no place
    if (!blow.isRanged) {
        if (!place) CurBattlePoint(nullptr);
        return place && (target->SurroundPoints().empty() || isTargetsPlace) && place->occupier == object &&
               IsAt(place);
    }
    if (!life.battlePoint) {  // all places are taken: it shoots from where it stands
        const ObstacleController* obstacle = isAtObstacle ? SummonerController::ActiveObstacle() : nullptr;
        return !obstacle || obstacle->HasSuchBattlePoint(life.targetSurroundPos, false);
    }
    if (!InRangeWithCurBattlePoint()) return false;  // it has found a place since, and goes there
    if (life.battlePoint->occupier == object) return true;
    CurBattlePoint(nullptr);
    return false;
}

void EnemyController::PrepareBlow(Blow& blow) {
    PlayerController* target = blow.target;
    const std::string name = ToText(classType);
    blow.clip = FilterAnimName(blow.isRanged ? rangeAttackAnimName : attackAnimName, "Attack");
    blow.sound = GameController::AudioMaker_Battle(name, blow.isRanged, false);
    blow.idleClip = blow.isRanged ? FilterAnimName(rangedIdleAnim, idleAnim) : idleAnim;
    blow.isAccurate = RollChance(GameController::AccuracyFilter(attackType, enemyDetail, target->characterDetail));
    blow.isCritical = RollChance(enemyDetail.CriticalRate());

    const bool strikesWhenItCouldShoot = attackType == AttackType::Range && !blow.isRanged;
    blow.strength = strikesWhenItCouldShoot ? RollOr(enemyDetail.MeleeValueRange(), enemyDetail.Melee())
                                            : RollOr(enemyDetail.AttackValueRange(), enemyDetail.Attack());
    if (!blow.isAccurate) return;
    const int amount = Helper::round(life.attackMultiplier * static_cast<float>(blow.strength));
    blow.amount = GameController::ModifiedAttack(target->characterDetail, amount, combatType);

    // A critical attack does not deal more damage. Its clip is played if critical damage would defeat the target.
    const int ifCritical = Helper::round(enemyDetail.CriticalDamageRate() * static_cast<float>(blow.amount));
    const std::string& finish = blow.isRanged ? rangeCriticalAnimName : criticalAnimName;
    if (!blow.isCritical || ifCritical < target->CurrentHealth() || !HasClip(finish)) return;
    blow.clip = finish;
    blow.sound = GameController::AudioMaker_Battle(name, blow.isRanged, true);
}

/// Replaces the plain attack with the first skill that is ready.
void EnemyController::ChooseSkill(Blow& blow) {
    if (IsHidden() || IsTowering()) return;
    for (BaseActiveSkill* skill : parts.activeSkills)
        if (skill && skill->TakeOver(blow)) return;
}

// ---- the clip of an attack

SwingTimes EnemyController::BeginSwing(const Blow& blow) {
    ForceClearAnimName();
    PlayAnim(blow.clip, false);
    MainController::PlayAudio_SoundEffect(blow.sound);
    std::vector<float> hits = GetDamageTimes(blow.clip);
    float length = ClipLength(blow.clip);
    if (blow.skill && hits.empty()) {
        hits.push_back(length);  // a skill without hit times works at the end of its clip
    } else if (blow.skill) {
        if (attackType == AttackType::Range) length += enemyDetail.AttackSpeed();
        length += blow.skill->SkillUseDelay();
    }
    return {hits, length};
}

void EnemyController::EndSwing(const Blow& blow) {
    if (!blow.skill) RevertMultipliers();
    if (!IsCastingSpell()) PlayAnim(blow.idleClip, true);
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

void EnemyController::LeaveBattle(const Ref<PlayerController>& target) {
    if (target && target == life.target && (target->CurrentHealth() < 1 || enemyDetail.health <= 0)) LeaveTarget();
    IsBattling(false);
    TargetSurroundPos(nullptr);

    const bool foughtNpc = target && target->IsNPC();
    const PlayerController* next = foughtNpc ? FindNearestUnit(PlayerController::EnabledPlayers()) : nullptr;
    const bool isAlone = foughtNpc && !(next && TargetInRadius(next->object->Position(), visionRadius));
    // An ambush group does not rest, because the summoner may be waiting for just this fight.
    const bool rests = isAlone && !HasSpawnMode(EnemySpawnMode::Ambush);
    if (rests || ActorIsActing())
        CurrentState(State::Idle);
    else if (life.state != State::Retreat && life.state != State::Stun)
        CurrentState(State::MoveToTarget);
}

// ---- defence and damage

float EnemyController::ActiveMeleeRadius() const {
    return (attackType == AttackType::Range ? meleeRadius : attackRadius) * life.attackRangeMultiplier;
}

int EnemyController::AttackModifier(int amount, CombatType attackersType, float randEvadeValue, bool isRangeAttack,
                                    bool ableToDodge) {
    const float evadeRate = isRangeAttack ? enemyDetail.EvadeRateRange() : enemyDetail.EvadeRate();
    const bool isCaught = attackersType == CombatType::Trap && life.isActivated;
    if (ableToDodge && !isCaught && randEvadeValue <= evadeRate) return 0;
    return GameController::ModifiedAttack(enemyDetail, amount, attackersType);
}
int EnemyController::AttackModifier(int amount, CombatType attackersType, bool isRangeAttack, bool ableToDodge) {
    return AttackModifier(amount, attackersType, Chance::Between(0, 1), isRangeAttack, ableToDodge);
}

float EnemyController::GetMeleeWeaponDamage() { return static_cast<float>(Roll(enemyDetail.MeleeValueRange())); }
float EnemyController::GetRangeWeaponDamage() { return static_cast<float>(Roll(enemyDetail.AttackValueRange())); }
