#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class EnemyController;
class PlayerController;

/// Something that one character can do and others cannot: a tag in its template, and a class that nobody else knows.
/// When it is created it begins to listen to its owner, who tells of each blow, wound and death:
///
///     Enemy()->OnDeadEventHandler.Add(this, &PassiveSkill_Multiply::OnDead);
///
/// It is on for as long as its owner is in the battle: `OnEnabled` begins a life, `OnDisabled` ends it.
class BaseAbility : public CachedTransformObject {
public:
    /// Its owner comes into the battle, or leaves it.
    virtual void OwnerIsOn(bool isOn) { Enabled(isOn); }

protected:
    // Whose it is. One of the two is none.
    const Ref<EnemyController>& Enemy() const;
    const Ref<PlayerController>& Unit() const;

private:
    mutable Ref<EnemyController> enemy;
    mutable Ref<PlayerController> unit;
    DESCRIBE(BaseAbility, (CachedTransformObject))
};

/// All that one character has.
class Abilities {
public:
    /// Those on the owner's object and below it. They wait until it comes.
    void Gather(const Object& owner);
    void OwnerIsOn(bool isOn) const;
    /// That one, or none: `Get<PassiveSkill_Retreat>()`
    template <class T>
    T* Get() const {
        for (BaseAbility* ability : abilities)
            if (T* it = dynamic_cast<T*>(ability)) return it;
        return nullptr;
    }

private:
    std::vector<Ref<BaseAbility>> abilities;
};
