#pragma once

#include <vector>

#include "engine/data/Curve.h"
#include "spells/MagicFragment.h"

/// Pulls its target to the centre of a spell, or pushes it away. Does not move bosses or the Summoner.
class Blackhole : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Returns the speed at this position in units per second.
    float GetSuctionPower(vec3 centre, vec3 position, float areaOfEffect) const;

    float duration = 5;
    float suctionPower = 10;
    bool reverse = false;
    Curve gravityCurve;  // factor for suctionPower, given at 0 for the edge of the area and at 1 for its centre
    DESCRIBE(Blackhole, (MagicFragment), duration, suctionPower, reverse, gravityCurve)
};

/// Moves its caster, an enemy, to another place.
class Teleport : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Each coordinate differs from the centre by at least minRandomPosRad.
    vec3 RandomPositionAround(vec3 centre) const;

    bool useCastSpellInfoTarget = false;       // whether to teleport next to the farthest follower, the new target
    std::vector<vec3> fixedTeleportLocations;  // one is chosen at random
    vec3 teleportLocation{0};                  // used if no other setting applies
    float minRandomPosRad = 0, randomPosRad = 0;
    Ref<AnimatedSprite> teleportAnimator;
    DESCRIBE(Teleport, (MagicFragment), useCastSpellInfoTarget, fixedTeleportLocations, teleportLocation,
             minRandomPosRad, randomPosRad, teleportAnimator)
};
