#include "spells/spare/ProjectileManager.h"

#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ProjectileManager);

namespace {
// Control points of the flight curve, relative to its start and its end.
constexpr vec3 START_CONTROL_OFFSET{1, 0, 10}, END_CONTROL_OFFSET{-1, 0, 10};

/// Returns a point of a cubic Bezier curve. `fraction` is 0 at the start and 1 at the end.
vec3 BezierPoint(vec3 start, vec3 startControl, vec3 endControl, vec3 end, float fraction) {
    const vec3 middle = mix(startControl, endControl, fraction);
    return mix(mix(mix(start, startControl, fraction), middle, fraction),
               mix(middle, mix(endControl, end, fraction), fraction), fraction);
}
}  // namespace

/// Throws a projectile in a high arc and applies the effect when it arrives.
void ProjectileManager::InitAndShoot(const CastSpellInfo& info, BaseSpellEffect* spellEffect,
                                     float travelDurationInSeconds) {
    const vec3 startPosition = info.caster->Position(), endPosition = info.target->Position();
    Object* projectileObject = Pool::Take(projectile, &startPosition);
    const auto moveProjectile = [projectileObject, startPosition, endPosition](float fraction) {
        const vec3 position = BezierPoint(startPosition, startPosition + START_CONTROL_OFFSET,
                                          endPosition + END_CONTROL_OFFSET, endPosition, fraction);
        if (position != projectileObject->Position())  // points in the direction of the flight
            projectileObject->Rotation(LookAlong(position - projectileObject->Position()));
        projectileObject->Position(position);
    };
    TweenOptions options;
    options.ease = TweenType::easeOutQuad;
    options.then = [projectileObject, effect = Ref(spellEffect), info] {
        if (effect) effect->ProjectileDoneTweening(info);
        Pool::Return(projectileObject);
    };
    Tween::Value(projectileObject, /*from=*/0, /*to=*/1, travelDurationInSeconds, moveProjectile, options);
}
