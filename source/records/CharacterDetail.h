#pragma once

#include <string>

#include "engine/data/Describe.h"

/// How a character attacks. Ranged characters use a melee attack against opponents that are very near.
ENUM(AttackType, Melee, Range)

/// The kind of damage that a character deals. The target's defence reduces Physical and Magic damage, but never True
/// damage. Trap and Static are only for enemies that never walk: traps and obstacles.
ENUM(CombatType, Physical, Magic, Trap, Static, True)

/// A group of unit classes. It decides which enemies a unit prefers to attack, and which upgrades apply to the unit.
ENUM(UnitCategory, Warrior, Ranged, Magic, Stealth)

struct ValueRange {
    int min = 0, max = 0;
    DESCRIBE(ValueRange, (), min, max)

    friend bool operator==(const ValueRange&, const ValueRange&) = default;
    friend ValueRange operator+(ValueRange a, ValueRange b) { return {a.min + b.min, a.max + b.max}; }
    /// Multiplies both ends of the range and rounds them to whole numbers. Halves are rounded to the even number.
    friend ValueRange operator*(ValueRange range, float factor);
    /// Returns the range as a text such as "3~7".
    std::string Text() const;
};

/// The stats of a character. Each stat has four members, for example:
///
/// - `defense`: the current value
/// - `baseDefense`: the value without buffs
/// - `modDefense`: the number that buffs add
/// - `mtpDefense`: the factor by which buffs multiply
///
/// Health is special: `health` is the character's current health, and `Health()` returns the maximum.
struct CharacterDetail {
    int health = 0, mana = 0, attack = 0;
    ValueRange attackValueRange;
    int melee = 0;
    ValueRange meleeValueRange;
    int exp = 0;
    float accuracy = 0, doubleAccuracy = 0, luck = 0, evadeRate = 0, evadeRate_range = 0, defense = 0, rangeDefense = 0,
          magDefense = 0, attackSpeed = 0, coolDownSpeed = 0, coolDownSpeed_range = 0, splashDamagePercentage = 0,
          healthRegenPercentage = 0, reviveRequirement = 0, criticalRate = 0, criticalTrueDamageRate = 0,
          criticalDamageRate = 0, ailmentResistance = 0;

    int baseHealth = 0, baseMana = 0, baseAttack = 0;
    ValueRange baseAttackValueRange;
    int baseMelee = 0;
    ValueRange baseMeleeValueRange;
    int baseExp = 0;
    float baseAccuracy = 0, baseDoubleAccuracy = 0, baseLuck = 0, baseEvadeRate = 0, baseEvadeRate_range = 0,
          baseDefense = 0, baseRangeDefense = 0, baseMagDefense = 0, baseAttackSpeed = 0, baseCoolDownSpeed = 0,
          baseCoolDownSpeed_range = 0, baseSplashDamagePercentage = 0, baseHealthRegenPercentage = 0,
          baseReviveRequirement = 0, baseCriticalRate = 0, baseCriticalTrueDamageRate = 0, baseCriticalDamageRate = 0,
          baseAilmentResistance = 0;

    int modHealth = 0, modMana = 0, modAttack = 0;
    ValueRange modAttackValueRange;
    int modMelee = 0;
    ValueRange modMeleeValueRange;
    int modExp = 0;
    float modAccuracy = 0, modDoubleAccuracy = 0, modLuck = 0, modEvadeRate = 0, modEvadeRate_range = 0, modDefense = 0,
          modRangeDefense = 0, modMagDefense = 0, modAttackSpeed = 0, modCoolDownSpeed = 0, modCoolDownSpeed_range = 0,
          modSplashDamagePercentage = 0, modHealthRegenPercentage = 0, modReviveRequirement = 0, modCriticalRate = 0,
          modCriticalTrueDamageRate = 0, modCriticalDamageRate = 0, modAilmentResistance = 0;

    int mtpHealth = 1, mtpMana = 1, mtpAttack = 1;
    float mtpAttackValueRange = 1;
    int mtpMelee = 1;
    float mtpMeleeValueRange = 1;
    int mtpExp = 1;
    float mtpAccuracy = 1, mtpDoubleAccuracy = 1, mtpLuck = 1, mtpEvadeRate = 1, mtpEvadeRate_range = 1, mtpDefense = 1,
          mtpRangeDefense = 1, mtpMagDefense = 1, mtpAttackSpeed = 1, mtpCoolDownSpeed = 1, mtpCoolDownSpeed_range = 1,
          mtpSplashDamagePercentage = 1, mtpHealthRegenPercentage = 1, mtpReviveRequirement = 1, mtpCriticalRate = 1,
          mtpCriticalTrueDamageRate = 1, mtpCriticalDamageRate = 1, mtpAilmentResistance = 1;

    DESCRIBE(CharacterDetail, (), health, mana, attack, attackValueRange, melee, meleeValueRange, exp, accuracy,
             doubleAccuracy, luck, evadeRate, evadeRate_range, defense, rangeDefense, magDefense, attackSpeed,
             coolDownSpeed, coolDownSpeed_range, splashDamagePercentage, healthRegenPercentage, reviveRequirement,
             criticalRate, criticalTrueDamageRate, criticalDamageRate, ailmentResistance,

             baseHealth, baseMana, baseAttack, baseAttackValueRange, baseMelee, baseMeleeValueRange, baseExp,
             baseAccuracy, baseDoubleAccuracy, baseLuck, baseEvadeRate, baseEvadeRate_range, baseDefense,
             baseRangeDefense, baseMagDefense, baseAttackSpeed, baseCoolDownSpeed, baseCoolDownSpeed_range,
             baseSplashDamagePercentage, baseHealthRegenPercentage, baseReviveRequirement, baseCriticalRate,
             baseCriticalTrueDamageRate, baseCriticalDamageRate, baseAilmentResistance,

             modHealth, modMana, modAttack, modAttackValueRange, modMelee, modMeleeValueRange, modExp, modAccuracy,
             modDoubleAccuracy, modLuck, modEvadeRate, modEvadeRate_range, modDefense, modRangeDefense, modMagDefense,
             modAttackSpeed, modCoolDownSpeed, modCoolDownSpeed_range, modSplashDamagePercentage,
             modHealthRegenPercentage, modReviveRequirement, modCriticalRate, modCriticalTrueDamageRate,
             modCriticalDamageRate, modAilmentResistance,

             mtpHealth, mtpMana, mtpAttack, mtpAttackValueRange, mtpMelee, mtpMeleeValueRange, mtpExp, mtpAccuracy,
             mtpDoubleAccuracy, mtpLuck, mtpEvadeRate, mtpEvadeRate_range, mtpDefense, mtpRangeDefense, mtpMagDefense,
             mtpAttackSpeed, mtpCoolDownSpeed, mtpCoolDownSpeed_range, mtpSplashDamagePercentage,
             mtpHealthRegenPercentage, mtpReviveRequirement, mtpCriticalRate, mtpCriticalTrueDamageRate,
             mtpCriticalDamageRate, mtpAilmentResistance)

    /// Copies the current values to the base values.
    void Init();
    /// Recalculates the current values of all stats from their base values and the present buffs. This also restores
    /// full health.
    void ResetCurrentState();
    /// Removes the effects of all buffs on the stats, and sets the current values back to the base values. If a base
    /// value is 0 or negative, the current value does not change.
    void ResetToDefault();

    // Return (base + mod) * mtp of a stat. If the stat has no base value yet, its current value becomes the base.
    int Health(), Mana(), Attack(), Melee(), Exp();
    ValueRange AttackValueRange(), MeleeValueRange();
    float Accuracy(), DoubleAccuracy(), Luck(), EvadeRate(), EvadeRateRange(), Defense(), RangeDefense(), MagDefense(),
        AttackSpeed(), CoolDownSpeed(), CoolDownSpeedRange(), SplashDamagePercentage(), HealthRegenPercentage(),
        ReviveRequirement(), CriticalRate(), CriticalTrueDamageRate(), CriticalDamageRate(), AilmentResistance();
};
