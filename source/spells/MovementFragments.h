#pragma once

#include <vector>

#include "engine/data/Curve.h"
#include "spells/MagicFragment.h"

/// Draws its target to the middle of a spell, or away from it. Bosses and the Summoner stay where they are.
class Blackhole : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    /// Units a second, at that place.
    float GetSuctionPower(vec3 centre, vec3 place, float areaOfEffect) const;

    float duration = 5;
    float suctionPower = 10;
    bool reverse = false;
    Curve gravityCurve;  // from 0 at the edge to 1 in the middle
    DESCRIBE(Blackhole, (MagicFragment), duration, suctionPower, reverse, gravityCurve)
};

/// Puts its caster, an enemy, somewhere else.
class Teleport : public MagicFragment {
public:
    Sequence Activate(CastSpellInfo info) override;

private:
    vec3 RandomPlace(vec3 centre) const;

    bool useCastSpellInfoTarget = false;       // beside the farthest follower, who becomes the target
    std::vector<vec3> fixedTeleportLocations;  // one of these
    vec3 teleportLocation{0};                  // if there is nothing else to go by
    float minRandomPosRad = 0, randomPosRad = 0;
    Ref<AnimatedSprite> teleportAnimator;
    DESCRIBE(Teleport, (MagicFragment), useCastSpellInfoTarget, fixedTeleportLocations, teleportLocation,
             minRandomPosRad, randomPosRad, teleportAnimator)
};
