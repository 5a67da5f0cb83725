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
    /// Fires once after each movement, when the character has stood still for a while.
    Event<GroupSpriteController*> OnSpriteStay;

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
    /// Removes a buff, which is a temporary change of a stat. `statInfo` must be equal to the one that was passed to
    /// `AddStat`. If the character has several equal buffs, only one of them is removed.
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
    /// Called when the character has moved. Includes the character in the next sorting by depth, so that characters in
    /// front hide those behind.
    virtual void UpdateSortingOrder() = 0;
    virtual bool GetIsDead() const = 0;

protected:
    ~IUnitWithMainSprite() = default;
};

/// For characters that pay mana for their spells. No character implements this interface yet. Without this interface, a
/// character can only cast spells that cost no mana.
class IUnitWithMana {
public:
    virtual int GetCurrentMana() = 0;
    virtual void AddMana(float mana) = 0;
    virtual void DeductMana(float mana) = 0;

protected:
    ~IUnitWithMana() = default;
};
