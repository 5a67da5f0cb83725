#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class EnemyController;
class PlayerController;

/// An ability that only some characters have. Each ability is a class of its own, and part of the templates of these
/// characters. In `OnCreated`, the ability subscribes to events of its owner, such as attacks, wounds and death:
///
///     Enemy()->OnDeadEventHandler.Add(this, &PassiveSkill_Multiply::OnDead);
///
/// The ability is enabled while its owner is in the battle. `OnEnabled` runs when the owner enters the battle, and
/// `OnDisabled` when the owner dies or leaves.
class BaseAbility : public CachedTransformObject {
public:
    /// Called when the owner enters or leaves the battle. Enables or disables this ability.
    virtual void SetOwnerInBattle(bool isInBattle) { Enabled(isInBattle); }

protected:
    /// Returns the owner if it is an enemy, otherwise null.
    const Ref<EnemyController>& Enemy() const;
    /// Returns the owner if it is one of the player's units, otherwise null.
    const Ref<PlayerController>& Unit() const;

private:
    mutable Ref<EnemyController> enemy;
    mutable Ref<PlayerController> unit;
    DESCRIBE(BaseAbility, (CachedTransformObject))
};

/// The abilities of one character.
class Abilities {
public:
    /// Finds the abilities on the owner's object and below it, and disables them until the owner enters the battle.
    void CollectFrom(const Object& owner);
    /// Enables the abilities when the owner enters the battle, and disables them when it leaves.
    void SetOwnerInBattle(bool isInBattle) const;
    /// Returns the ability of this type, or null: `Get<PassiveSkill_Retreat>()`
    template <class T>
    T* Get() const {
        for (BaseAbility* ability : abilities)
            if (T* match = dynamic_cast<T*>(ability)) return match;
        return nullptr;
    }

private:
    std::vector<Ref<BaseAbility>> abilities;
};
