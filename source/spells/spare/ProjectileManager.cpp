#include "spells/spare/ProjectileManager.h"

#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"

DESCRIBED_BEHAVIOUR(ProjectileManager);

void ProjectileManager::InitAndShoot(const CastSpellInfo& info, BaseSpellEffect* spellEffect,
                                     float travelDurationInSeconds) {
    const vec3 from = info.caster->Position(), to = info.target->Position();
    Object* thrown = Pool::Take(projectile, &from);
    TweenOptions options;
    options.ease = TweenType::easeOutQuad;
    options.then = [thrown, effect = Ref(spellEffect), info] {
        if (effect) effect->ProjectileDoneTweening(info);
        Pool::Return(thrown);
    };
    Tween::MoveAlong(thrown, {from, from + vec3(1, 0, 10), to + vec3(-1, 0, 10), to}, travelDurationInSeconds, options);
}
