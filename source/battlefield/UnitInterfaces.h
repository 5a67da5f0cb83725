#pragma once

#include "engine/scene/Event.h"

class AnimatedSprite;
class GroupSpriteController;
class Object;
class SliderController;
struct DamageInfo;
struct StatInfo;

// With these interfaces, abilities and the depth sorting use a character without knowing its side:
// `target->Get<IUnitWithHealth>()`.

/// The types of the events in `IUnitWithWeapon`. "Del" stands for delegate.
struct DelCollection {
    using AttackOpponentDel = Event<Object*, Object*>;  // passes the attacker and the target
    using ReceivedDamageDel = Event<const DamageInfo&>;
    using EnabledDelegate = Event<Object*>;
    using DisabledDelegate = Event<Object*>;
    using OnDeadDel = Event<Object*>;
};

class IUnitWithHealth {
public:
    Event<GroupSpriteController*> OnSpriteMoved;  // fires when the character has moved
    Event<GroupSpriteController*> OnSpriteStay;   // fires once when the figure has stood still for a while

    /// Damages this character, unless it dodges. Its defence reduces the damage. Negative damage heals it.
    virtual void ReduceHealth(const DamageInfo& damageInfo) = 0;
    virtual SliderController* GetHpBar() = 0;
    virtual AnimatedSprite* GetMainSprite() = 0;
    virtual float GetCurrentHp() = 0;

protected:
    ~IUnitWithHealth() = default;
};

class IUnitWithStats {
public:
    virtual void AddStat(const StatInfo& statInfo) = 0;
    /// Removes a buff that `AddStat` has added with an equal `statInfo`. If there are several equal buffs, removes one
    /// of them.
    virtual void RemoveStat(const StatInfo& statInfo) = 0;
    virtual bool GetIsBoss() const = 0;

protected:
    ~IUnitWithStats() = default;
};

class IUnitWithWeapon {
public:
    DelCollection::AttackOpponentDel AttackOpponentEventHandler;
    DelCollection::ReceivedDamageDel ReceivedDamageEventHandler;
    DelCollection::EnabledDelegate EnabledEventHandler;
    DelCollection::DisabledDelegate DisabledEventHandler;
    DelCollection::OnDeadDel OnDeadEventHandler;
    Event<Object*> OnPlayDefeatedAnimEventHandler;

    virtual float GetAttackRadius() = 0;
    // Each call returns a new random value.
    virtual float GetMeleeWeaponDamage() = 0;
    virtual float GetRangeWeaponDamage() = 0;

protected:
    ~IUnitWithWeapon() = default;
};

class IUnitWithMainSprite {
public:
    virtual bool GetIsBoss() const = 0;
    virtual AnimatedSprite* GetMainSprite() = 0;
    /// Called when the character has moved, so that the depth sorting checks it again.
    virtual void UpdateSortingOrder() = 0;
    virtual bool GetIsDead() const = 0;

protected:
    ~IUnitWithMainSprite() = default;
};

/// For characters with mana. No character implements this interface yet. A character without it cannot cast spells that
/// cost mana.
class IUnitWithMana {
public:
    virtual int GetCurrentMana() = 0;
    virtual void AddMana(float mana) = 0;
    virtual void DeductMana(float mana) = 0;

protected:
    ~IUnitWithMana() = default;
};
