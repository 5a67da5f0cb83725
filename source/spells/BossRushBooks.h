#pragma once

#include <string>
#include <vector>

#include "spells/AreaSpellBook.h"

class EnemyController;
class PlayerController;

/// The boss runs towards the farthest of the player's units, or to a fixed position. He hits all of the player's
/// characters on his way.
class BossChargeSpellBook : public AreaSpellBook {
public:
    NESTED_ENUM(ChargeType, Target, FixedPosition)

    std::string chargingAnimation, chargingSound;
    float chargeDist = 400;
    float channelingTime = 4;
    std::string channelingAnimationName;
    float chargingSpeed = 10;
    std::string chargingEndAnimationName;
    int numOfCharges = 1;
    float cameraShakeDuration = 1;
    bool cameraShakeWhenCharge = false;
    ChargeType chargeType = ChargeType::Target;
    std::vector<vec3> fixedPositions;
    bool useAimController = true;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(BossChargeSpellBook, (AreaSpellBook), chargingAnimation, chargingSound, chargeDist, channelingTime,
             channelingAnimationName, chargingSpeed, chargingEndAnimationName, numOfCharges, cameraShakeDuration,
             cameraShakeWhenCharge, chargeType, fixedPositions, useAimController)

private:
    /// Performs one charge: the warning, the run and the end clip.
    Sequence ActivateSpell(CastSpellInfo info, SpellErrorHandler onError);
    Sequence WarnOfCharge(Ref<EnemyController> boss, vec3 destination);
    Sequence ChargeTo(CastSpellInfo info, Ref<EnemyController> boss, vec3 destination);
    vec3 GetTargetPos(const CastSpellInfo& info) const;
    /// Hits the player characters near `centre`, except those in `hitUnits`. Adds the new ones to `hitUnits`, so that
    /// each character is hit only once.
    void HitUnitsNear(const CastSpellInfo& info, vec3 centre, std::vector<Ref<PlayerController>>& hitUnits);
};

/// The boss spins from one of the corners `spinToLocations` to the next.
class MorgukSpinAttackDirectionSpellBook : public AreaSpellBook {
public:
    std::string spinAnimationEnd;
    float spinSpeed = 10;
    std::string channelingAnimation, channelingSound, spinSound;
    std::vector<vec3> spinToLocations;
    int spinRound = 1;  // number of spins after the first one
    /// Fills `spinToLocations`, the list of the corners between which the boss spins, with four fixed positions. Not
    /// used yet.
    void FillSpinLocation() { spinToLocations = {{-48, 0, 32}, {14, 0, 32}, {14, 0, -11}, {-48, 0, -11}}; }

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MorgukSpinAttackDirectionSpellBook, (AreaSpellBook), spinAnimationEnd, spinSpeed, channelingAnimation,
             channelingSound, spinSound, spinToLocations, spinRound)

private:
    /// Warns the player of the next spin. Before the first spin (`spinIndex` is 0), the boss plays a clip. Before all
    /// other spins, a cone on the ground points towards `nextCorner`.
    Sequence WindUp(CastSpellInfo info, Ref<EnemyController> boss, vec3 nextCorner, int spinIndex);
    Sequence SpinTo(CastSpellInfo info, Ref<EnemyController> boss, vec3 corner);
    /// Returns the index of the corner that is nearest to the caster, or -1 if there is none. Corners at a squared
    /// distance of `minSquaredDistance` or less are ignored, because the caster is already there.
    int GetNearestPositionIndex(vec3 casterPos, float minSquaredDistance) const;
};

/// The boss spins and chases one of the player's units, faster and faster.
class MorgukSpinAttackSpellBook : public AreaSpellBook {
public:
    float spinDuration = 15;
    std::string spinAnimationEnd;
    float targetPlayerRadius = 50;  // world units; if the target is farther away, the boss chooses a new one
    float spinSpeed = 10;
    float channelingTime = 3;
    std::string channelingAnimation, channelingSound;
    Ref<Object> markPrefab;  // shown on the boss's target
    std::string spinSound;

    Sequence Activate(CastSpellInfo info, SpellErrorHandler onError) override;

    DESCRIBE(MorgukSpinAttackSpellBook, (AreaSpellBook), spinDuration, spinAnimationEnd, targetPlayerRadius, spinSpeed,
             channelingTime, channelingAnimation, channelingSound, markPrefab, spinSound)

private:
    /// Chases one unit after the other until `spinDuration` seconds have passed. Returns the unit that was chased last.
    Answering<Ref<Object>> ChaseUnits(CastSpellInfo info, Ref<EnemyController> boss);
    bool NeedToSwitchTarget(const PlayerController* target, vec3 casterPos) const;
};
