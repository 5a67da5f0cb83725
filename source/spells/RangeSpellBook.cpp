#include "spells/RangeSpellBook.h"

#include <algorithm>

#include "battlefield/ElbowRoom.h"
#include "battlefield/GameController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "engine/scene/Templates.h"
#include "spells/BaseSpellEffect.h"
#include "spells/Sides.h"
#include "things/BulletController.h"

DESCRIBED_BEHAVIOUR(RangeSpellBook);

namespace {
constexpr const char* SHADOW = "Prefabs/Skill/blob_shadow";
constexpr int ABOVE_EVERYTHING = 10000;

float SquaredDistance(vec3 a, vec3 b) { return dot(a - b, a - b); }

/// Returns the caster's child with this name, which may also be inside the child BUSHES, or null.
const Object* GetPlayerCustomPos(const Object& caster, std::string_view keyWord) {
    for (const Object* child : caster.Children()) {
        if (child->name == keyWord) return child;
        const Object* hidden = child->name == RangeSpellBook::BUSHES ? child->Child(keyWord) : nullptr;
        if (hidden) return hidden;
    }
    return nullptr;
}

/// Destroys the object when the sequence ends, even if the sequence is cancelled.
struct Owned {
    Ref<Object> object;
    ~Owned() {
        if (object) object->Destroy();
    }
};
}  // namespace

Sequence RangeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    const Hold casting(this, &BaseSpellBook::isCoolDowning);
    const float waited = co_await BeginCast(info);
    ShootProjectiles(info);
    co_await EndCast(info, waited);
}

void RangeSpellBook::ShootProjectiles(CastSpellInfo& info) {
    if (maxTargetCount < 2) return InstaniateAndShootProjectile(info);
    ShootProjectilesToNearestTargets(info, GetNearestTargets(maxTargetCount, castingRange, info));
}

void RangeSpellBook::ShootProjectilesToNearestTargets(const CastSpellInfo& info, const std::vector<Object*>& targets) {
    for (Object* target : targets) {
        CastSpellInfo one = info;
        one.target = target;
        InstaniateAndShootProjectile(one);
    }
}

void RangeSpellBook::InstaniateAndShootProjectile(CastSpellInfo& info) {
    ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed, vec3(0));
}

// ---- one shot

BulletController* RangeSpellBook::ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed,
                                                                    vec3 initProjectilePos) {
    using Type = ProjectileInfo::Type;
    const bool fromTop = projectileType == Type::MoveStraightFromTop;
    const vec3 start = fromTop ? initProjectilePos : GetInitPos(info);
    const vec3 end = GetTargetPos(info);
    const float duration = GetDuration(speed, projectileHeight, start, end, fromTop);
    float landing = duration + castAreaSpellTimingMod;

    // The projectile flies between the places where the caster and the target are drawn.
    const vec3 from = fromTop || !info.caster ? start : start + FigureSpacing::DrawOffset(info.caster);
    const vec3 to = end + (info.target ? FigureSpacing::DrawOffset(info.target) : info.drawnOffset);
    BulletController* projectile = nullptr;
    if (projectileType == Type::Float) BulletController::FireCurve(bulletType, from, to, projectileHeight, duration);
    if (projectileType == Type::MoveStraight) BulletController::FireStraight(bulletType, from, to, duration);
    if (fromTop) projectile = BulletController::FireStraight(bulletType, from, to, duration);
    if (projectile) {
        landing += projectile->bulletSpawnDelay;
        if (AnimatedSprite* body = projectile->bodyAnim()) body->SortingOrder(ABOVE_EVERYTHING);
        if (castShadow) Start(BlobFollow(projectile, from, to, landing));
        OnShootProjectile(projectile);
    }
    Later(landing, info.target, [book = Ref(this), info](Object* target) {
        if (book && ZemHelper::TrueOrFalse(book->hitProbability)) book->ApplySpellEffect(target, info);
    });
    return projectile;
}

void RangeSpellBook::Later(float seconds, Object* target, std::function<void(Object*)> land) {
    GameController* battle = GameController::gameController;
    if (!battle) return;
    const bool atSomebody = target;
    battle->CallLater(
        [atSomebody, target = Lease<Object>(target), land] {
            if (!atSomebody || (target && !Sides::HasLeft(target.Get()))) land(target.Get());
        },
        seconds);
}

void RangeSpellBook::ApplySpellEffect(Object* target, CastSpellInfo info) {
    if (BaseSpellEffect* effect = InstantiateAndInit(spellEffectPrefab, target)) effect->ProjectileDoneTweening(info);
}

Sequence RangeSpellBook::BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration) {
    const Object* shadowPrefab = Templates::Load(SHADOW);
    if (!shadowPrefab) co_return;
    const vec3 below(start.x, 0, end.z);
    const Owned shadow{shadowPrefab->Copy(below)};
    for (const float last = Time::Now() + duration; Time::Now() <= last && projectile; co_await NextFrame())
        shadow.object->Position({projectile->object->Position().x, 0, end.z});
}

// ---- start, end and targets

float RangeSpellBook::GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight) {
    const vec2 way(to.x - from.x, to.z - from.z);
    return (isStraight ? length(way) : length(vec2(2 * height, length(way)))) / speed;
}

vec3 RangeSpellBook::GetInitPos(const CastSpellInfo& info) const {
    if (projectileType == ProjectileInfo::Type::DirectSpawn ||
        projectileType == ProjectileInfo::Type::MoveStraightFromTop)
        return GetInitPosElseCasterPos(info);
    if (IsSet(projectileOffset)) return projectileOffset;
    if (info.caster)
        for (const char* keyWord : {CAST_SPELL_POS, SHOOT_POS})
            if (const Object* mark = GetPlayerCustomPos(*info.caster, keyWord)) return mark->Position();
    return GetInitPosElseCasterPos(info);
}

vec3 RangeSpellBook::GetInitPosElseCasterPos(const CastSpellInfo& info) {
    if (IsSet(info.initPos)) return info.initPos;
    return info.caster ? info.caster->Position() : GetTargetPos(info);
}

vec3 RangeSpellBook::GetTargetPos(const CastSpellInfo& info) {
    return info.target ? Sides::PlaceOfTarget(info) : info.spellTargetLocation;
}

std::vector<Object*> RangeSpellBook::GetNearestTargets(int count, float range, const CastSpellInfo& info) const {
    if (info.respondingLayer != Sides::Player() && info.respondingLayer != Sides::Enemy()) return {};
    const vec3 centre = GetInitPos(info);
    std::vector<Object*> targets = Sides::GetTargets(info.respondingLayer, centre, range);
    std::erase_if(targets, [&](const Object* target) {
        return target == info.caster || std::ranges::find(*info.chainTargets, target) != info.chainTargets->end();
    });
    std::ranges::stable_sort(targets, {}, [&](const Object* it) { return SquaredDistance(it->Position(), centre); });
    if (targets.size() > static_cast<std::size_t>(count)) targets.resize(static_cast<std::size_t>(count));
    return targets;
}
