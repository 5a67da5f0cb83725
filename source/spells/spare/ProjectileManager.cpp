#include "spells/spare/ProjectileManager.h"

#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ProjectileManager);

namespace {
constexpr vec3 RISES{1, 0, 10}, FALLS{-1, 0, 10};  // control points of the curve, relative to its start and its end

vec3 OnCurve(vec3 a, vec3 b, vec3 c, vec3 d, float part) {
    const vec3 middle = mix(b, c, part);
    return mix(mix(mix(a, b, part), middle, part), mix(middle, mix(c, d, part), part), part);
}
}  // namespace

void ProjectileManager::InitAndShoot(const CastSpellInfo& info, BaseSpellEffect* spellEffect,
                                     float travelDurationInSeconds) {
    const vec3 from = info.caster->Position(), to = info.target->Position();
    Object* thrown = Pool::Take(projectile, &from);
    const auto fly = [thrown, from, to](float part) {
        const vec3 place = OnCurve(from, from + RISES, to + FALLS, to, part);
        if (place != thrown->Position()) thrown->Rotation(LookAlong(place - thrown->Position()));
        thrown->Position(place);
    };
    TweenOptions options;
    options.ease = TweenType::easeOutQuad;
    options.then = [thrown, effect = Ref(spellEffect), info] {
        if (effect) effect->ProjectileDoneTweening(info);
        Pool::Return(thrown);
    };
    Tween::Value(thrown, 0, 1, travelDurationInSeconds, fly, options);
}
