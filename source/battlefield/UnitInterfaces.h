#pragma once

#include "engine/scene/Event.h"

class AnimatedSprite;
class GroupSpriteController;
class Object;
class SliderController;
struct DamageInfo;
struct StatInfo;

// How abilities and the depth sorting reach a character without knowing whose side it is on:
// `target->Get<IUnitWithHealth>()`.

/// What a character tells of its fight, by the designers' names: for whoever passes one of these on.
struct DelCollection {
    using AttackOpponentDel = Event<Object*, Object*>;  // who has struck whom
    using ReceivedDamageDel = Event<const DamageInfo&>;
    using EnabledDelegate = Event<Object*>;
    using DisabledDelegate = Event<Object*>;
    using OnDeadDel = Event<Object*>;
};

class IUnitWithHealth {
public:
    Event<GroupSpriteController*> OnSpriteMoved;
    Event<GroupSpriteController*> OnSpriteStay;  // once, when it has stood for a while

    /// Less its defence, and if it does not dodge. Below 0 it heals.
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
    /// Undoes one AddStat of the same record.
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
    // A new roll with every question.
    virtual float GetMeleeWeaponDamage() = 0;
    virtual float GetRangeWeaponDamage() = 0;

protected:
    ~IUnitWithWeapon() = default;
};

class IUnitWithMainSprite {
public:
    virtual bool GetIsBoss() const = 0;
    virtual AnimatedSprite* GetMainSprite() = 0;
    /// Somebody has moved it: the depth sorting looks at it again.
    virtual void UpdateSortingOrder() = 0;
    virtual bool GetIsDead() const = 0;

protected:
    ~IUnitWithMainSprite() = default;
};

/// Nobody has any so far: an ability that costs mana is refused to whoever does without this.
class IUnitWithMana {
public:
    virtual int GetCurrentMana() = 0;
    virtual void AddMana(float mana) = 0;
    virtual void DeductMana(float mana) = 0;

protected:
    ~IUnitWithMana() = default;
};
