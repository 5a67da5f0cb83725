#include "units/PlayerController.h"
#include "battlefield/FigureSpacing.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "battlefield/Stalemate.h"
#include "core/DevManager.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "enemies/Farewell.h"
#include "engine/draw/Animator.h"
#include "persistence/SaveDataController.h"
#include "records/DamageInfo.h"
#include "records/PlayerClassType.h"
#include "spells/DamageFragments.h"
#include "units/SummonerController.h"

void PlayerController::CurrentHealth(int health) {
    if (DevManager::DevMode()) return;  // then attacks and heals have no effect
    const bool cannotDie = ActorIsImmortal() || (IsSummoner() && Farewell::ProtectsSummoner());
    characterDetail.health = Helper::Clamp(health, cannotDie ? 1 : 0, OriginalHealth());
}

// ---- losing health

/// Takes health from the unit. If the unit is the summoner, she also loses a point of experience, unless `keepExp` is
/// true.
void PlayerController::DecrementHealth(int amount, bool keepExp) {
    if (!Enabled() || life.isLevelUp) return;
    CurrentHealth(CurrentHealth() - amount);
    if (IsSummoner() && amount > 0 && !keepExp) SummonerController::EXP(SummonerController::EXP() - 1);
}

/// Takes health from the unit, and reports the attack to abilities.
void PlayerController::DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack) {
    DecrementHealth(amount);
    if (attacker) StaticTriggerCheck(attacker->attackType);
    ReportReceivedDamage(amount, attacker, isRangeAttack);
}

/// Reports a melee attack on an archer, so that it can be explained to the player the first time.
void PlayerController::StaticTriggerCheck(AttackType attackerType) const {
    if (attackerType == AttackType::Melee && classType == ClassType::Archer)
        SaveDataController::UseStaticTrigger("Archer_Meleed");
}

/// Takes health from the unit, and shows the hit.
void PlayerController::DecrementHealth(int amount, EnemyController* attacker, bool isRangeAttack,
                                       const std::string& hitEffectName, bool isEffectOnGround) {
    DecrementHealth(amount, attacker, isRangeAttack);
    if (amount <= 0 || CurrentHealth() <= 0) return;
    if (IsSummoner()) return;  // her shield flashes instead

    // The hurt clip must not interrupt another clip.
    const bool isAttackingOrCasting = IsCastingSpell() || (IsBattling() && life.engaging);
    const bool isPlayingOtherClip = life.isDisablingUnit || life.isReviving || life.isLevelUp;
    if (!hurtAnims.empty() && !isAttackingOrCasting && !isPlayingOtherClip && !life.isHurting) Start(Hurt());

    if (attacker) {
        const int attackerSide = ViewDirection(FigureSpacing::PointToFace(object, attacker->object));  // left or right
        TurnHitEffectAwayFrom(attackerSide);
    }
    HitEffect(hitEffectName, isEffectOnGround);
}

/// Called when a spell hits the unit. Takes the damage from the unit's health. Negative damage heals the unit.
void PlayerController::ReduceHealth(const DamageInfo& damageInfo) {
    if (!Enabled()) return;
    int amount = static_cast<int>(damageInfo.damage);
    const bool isHealing = amount < 0;
    if (isHealing && Stalemate::HasBegun()) return;  // nobody can heal in a fight that would otherwise never end

    // The unit's defence lessens the damage. If the unit dodges the spell, no damage is left.
    if (amount > 0)
        amount = AttackModifier(amount, damageInfo.damageType, damageInfo.isRangeAttack, damageInfo.ableToDodge);

    // DecrementHealth also tells the unit's abilities about the attack. Abilities that react to melee attacks must
    // ignore spells. So each spell is called a ranged attack here, even if `damageInfo` says otherwise.
    const Object* attacker = damageInfo.attacker;
    EnemyController* attackingEnemy = attacker ? attacker->Get<EnemyController>() : nullptr;
    DecrementHealth(amount, attackingEnemy, /*isRangeAttack=*/true);
}

/// Returns the damage that is left after the unit's defence, or 0 if the unit dodges. It dodges if `randEvadeValue`, a
/// random value from 0 to 1, is not above its evade rate.
int PlayerController::AttackModifier(int amount, CombatType attackersType, float randEvadeValue, bool isRangeAttack,
                                     bool canDodge) {
    const float evadeRateRange = characterDetail.EvadeRateRange();
    const float evadeRate = isRangeAttack && evadeRateRange > 0 ? evadeRateRange : characterDetail.EvadeRate();
    if (canDodge && randEvadeValue <= evadeRate) return 0;
    return GameController::ModifiedAttack(characterDetail, amount, attackersType);
}
int PlayerController::AttackModifier(int amount, CombatType attackersType, bool isRangeAttack, bool canDodge) {
    return AttackModifier(amount, attackersType, Chance::Between(0, 1), isRangeAttack, canDodge);
}

// ---- gaining health

void PlayerController::IncrementHealth(int amount) { CurrentHealth(CurrentHealth() + amount); }

void PlayerController::IncrementHealthForAll(int amount) {
    SummonerController::summoner->IncrementHealth(amount);
    for (PlayerController* follower : enabledFollowers.All())
        if (!follower->IsDead()) follower->IncrementHealth(amount);
}

void PlayerController::FullHealAll() {
    SummonerController::summoner->FullHeal();
    for (PlayerController* follower : enabledFollowers.All()) follower->FullHeal();
}

void PlayerController::FullHealAllDirect() {
    FullHealAll();
    if (SliderController* bar = SummonerController::summoner->healthBar) bar->ResetForegroundLength();
    for (PlayerController* follower : enabledFollowers.All())
        if (follower->healthBar) follower->healthBar->ResetForegroundLength();
}

/// Called every few seconds. Lets the unit regain health while it walks with the summoner, or while it is a ghost.
void PlayerController::RegenerateHealthTravel() {
    if (!GameController::GameStarted() || !(IsWalkingWithSummoner() || IsGhost())) return;
    const bool isHurtBySpell = object->GetBelow<DamageOvertime>(Inactive::Include);
    if (isHurtBySpell) return;
    IncrementHealth(Helper::round(characterDetail.HealthRegenPercentage() * static_cast<float>(OriginalHealth())));
}

// ---- effects

/// Plays a hit effect once. Returns its length in seconds.
float PlayerController::HitEffect(const std::string& effectName, bool isOnGround) {
    return ShowHitEffect(effectName.empty() ? "Hit" : effectName, isOnGround);
}

void PlayerController::Healed() {
    Helper::SetActive(parts.healAffected, true);
    if (parts.healAffected) parts.healAffected->Play("Heal Affected");
}

Sequence PlayerController::Hurt() {
    Hold hurting(this, life.isHurting);
    const std::string clip = Chance::OneOf(hurtAnims);
    Helper::PlayOnce(figure, clip);
    co_await Seconds(Helper::ClipLength(figure, clip));
}
