#include "spells/RangeSpellBook.h"

#include <algorithm>

#include "battlefield/FigureSpacing.h"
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
constexpr const char* SHADOW_TEMPLATE = "Prefabs/Skill/blob_shadow";
constexpr int TOPMOST_SORTING_ORDER = 10000;

float SquaredDistance(vec3 a, vec3 b) { return dot(a - b, a - b); }

/// Returns the caster's child with this name, which marks where projectiles start, or null. If the caster is an enemy
/// disguised as bushes, the mark can also be inside his child BUSHES.
const Object* FindProjectileStartMark(const Object& caster, std::string_view childName) {
    for (const Object* child : caster.Children()) {
        if (child->name == childName) return child;
        const Object* childInBushes = child->name == RangeSpellBook::BUSHES ? child->Child(childName) : nullptr;
        if (childInBushes) return childInBushes;
    }
    return nullptr;
}

/// Destroys the object when the sequence ends, even if the sequence is cancelled.
struct DestroyedAtEnd {
    Ref<Object> object;
    ~DestroyedAtEnd() {
        if (object) object->Destroy();
    }
};
}  // namespace

Sequence RangeSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    const Hold recastLock(this, &BaseSpellBook::isCoolDowning);  // no second cast meanwhile
    const float playedSeconds = co_await BeginCast(info);        // until the clip reaches the shot
    ShootProjectiles(info);
    co_await EndCast(info, playedSeconds);
}

void RangeSpellBook::ShootProjectiles(CastSpellInfo& info) {
    if (maxTargetCount < 2) return InstaniateAndShootProjectile(info);
    ShootProjectilesToNearestTargets(info, GetNearestTargets(maxTargetCount, castingRange, info));
}

void RangeSpellBook::ShootProjectilesToNearestTargets(const CastSpellInfo& info, const std::vector<Object*>& targets) {
    for (Object* target : targets) {
        CastSpellInfo targetInfo = info;
        targetInfo.target = target;
        InstaniateAndShootProjectile(targetInfo);
    }
}

void RangeSpellBook::InstaniateAndShootProjectile(CastSpellInfo& info) {
    ApplyInstaniateAndShootProjectile(info, projectileTravelSpeed);
}

// ---- one shot

/// Launches one projectile and schedules its effect. Returns the projectile if it falls from above, so that a warning
/// on the ground can disappear when it lands. Otherwise returns null.
BulletController* RangeSpellBook::ApplyInstaniateAndShootProjectile(const CastSpellInfo& info, float speed,
                                                                    vec3 startFromAbove) {
    using Type = ProjectileInfo::Type;
    const bool fallsFromAbove = projectileType == Type::MoveStraightFromTop;
    const vec3 startPosition = fallsFromAbove ? startFromAbove : GetInitPos(info);
    const vec3 targetPosition = GetTargetPos(info);
    const float flightSeconds = GetDuration(speed, projectileHeight, startPosition, targetPosition, fallsFromAbove);
    float secondsUntilEffect = flightSeconds + castAreaSpellTimingMod;  // the effect can start after the landing

    // In a crowd, figures are drawn a little beside the real positions of their characters. The projectile must fly
    // between the figures that the player sees. A spell on the ground has no target. Then `info.drawnOffset` is the
    // offset of the figure at which the spell was aimed.
    const bool startsAtCaster = !fallsFromAbove && info.caster;
    const vec3 drawnStart = startsAtCaster ? startPosition + FigureSpacing::DrawOffset(info.caster) : startPosition;
    const vec3 drawnEnd = targetPosition + (info.target ? FigureSpacing::DrawOffset(info.target) : info.drawnOffset);
    if (projectileType == Type::Float)  // in an arc
        BulletController::FireCurve(bulletType, drawnStart, drawnEnd, projectileHeight, flightSeconds);
    if (projectileType == Type::MoveStraight)
        BulletController::FireStraight(bulletType, drawnStart, drawnEnd, flightSeconds);
    BulletController* fallingProjectile = nullptr;
    if (fallsFromAbove)
        fallingProjectile = BulletController::FireStraight(bulletType, drawnStart, drawnEnd, flightSeconds);
    if (fallingProjectile) {
        // The flight begins after this delay. Only the effects of falling projectiles wait for it.
        secondsUntilEffect += fallingProjectile->bulletSpawnDelay;
        if (AnimatedSprite* projectileSprite = fallingProjectile->bodyAnim())
            projectileSprite->SortingOrder(TOPMOST_SORTING_ORDER);
        const float shadowSeconds = secondsUntilEffect;  // the shadow disappears when the spell takes effect
        if (castShadow) Start(BlobFollow(fallingProjectile, drawnStart, drawnEnd, shadowSeconds));
        OnShootProjectile(fallingProjectile);  // tells the listeners
    }
    // The spell takes effect later, when the projectile has arrived.
    CallLaterOnTarget(secondsUntilEffect, info.target, [book = Ref(this), info](Object* target) {
        const bool isHit = book && ZemHelper::TrueOrFalse(book->hitProbability);
        if (isHit) book->ApplySpellEffect(target, info);
    });
    return fallingProjectile;
}

/// Calls the function after some seconds, unless the battle is over or the target has left it by then. `target` can be
/// null.
void RangeSpellBook::CallLaterOnTarget(float seconds, Object* target, std::function<void(Object*)> callback) {
    GameController* battle = GameController::gameController;
    if (!battle) return;
    const bool hadTarget = target;
    const auto callIfTargetIsPresent = [hadTarget, target = Lease<Object>(target), callback] {
        const bool isTargetRemoved = hadTarget && !target;  // a Lease becomes null when its object is removed
        if (isTargetRemoved) return;
        const bool hasTargetLeftBattle = target && Sides::HasLeftBattle(target.Get());
        if (hasTargetLeftBattle) return;  // defeated characters are only hidden, not removed
        callback(target.Get());
    };
    battle->CallLater(callIfTargetIsPresent, seconds);
}

void RangeSpellBook::ApplySpellEffect(Object* target, CastSpellInfo info) {
    if (BaseSpellEffect* effect = InstantiateAndInit(spellEffectPrefab, target)) effect->ProjectileDoneTweening(info);
}

/// Shows the shadow of a falling projectile on the ground for `duration` seconds.
Sequence RangeSpellBook::BlobFollow(Ref<BulletController> projectile, vec3 start, vec3 end, float duration) {
    const Object* shadowPrefab = Templates::Load(SHADOW_TEMPLATE);
    if (!shadowPrefab) co_return;
    // The projectile falls down the screen, along the z axis. The shadow only moves to the left or right.
    const float groundZ = end.z;
    const vec3 shadowStart(start.x, 0, groundZ);
    const DestroyedAtEnd shadow{shadowPrefab->Copy(shadowStart)};
    for (const float endTime = Time::Now() + duration; Time::Now() <= endTime && projectile; co_await NextFrame())
        shadow.object->Position({projectile->object->Position().x, 0, groundZ});
}

// ---- start, end and targets

/// Returns the flight time in seconds. An arc is longer than the distance on the ground.
float RangeSpellBook::GetDuration(float speed, float height, vec3 from, vec3 to, bool isStraight) {
    const vec2 groundOffset(to.x - from.x, to.z - from.z);
    return (isStraight ? length(groundOffset) : length(vec2(2 * height, length(groundOffset)))) / speed;
}

/// Returns where the cast starts: at `info.initPos`, or at the caster if `info.initPos` is not set.
///
/// A projectile that flies from the caster can have a start of its own. This is the fixed position `projectileOffset`,
/// which is not an offset in spite of its name, or else a marked point of the caster's figure.
vec3 RangeSpellBook::GetInitPos(const CastSpellInfo& info) const {
    using Type = ProjectileInfo::Type;
    const bool fliesFromCaster = projectileType == Type::Float || projectileType == Type::MoveStraight;
    if (!fliesFromCaster) return GetInitPosElseCasterPos(info);

    if (IsSet(projectileOffset)) return projectileOffset;
    if (info.caster)
        for (const char* markName : {CAST_SPELL_POS, SHOOT_POS})
            if (const Object* mark = FindProjectileStartMark(*info.caster, markName)) return mark->Position();
    return GetInitPosElseCasterPos(info);
}

vec3 RangeSpellBook::GetInitPosElseCasterPos(const CastSpellInfo& info) {
    if (IsSet(info.initPos)) return info.initPos;
    return info.caster ? info.caster->Position() : GetTargetPos(info);
}

vec3 RangeSpellBook::GetTargetPos(const CastSpellInfo& info) {
    return info.target ? Sides::TargetPosition(info) : info.spellTargetLocation;
}

/// Returns the characters of the affected side that are nearest to the start of the cast, at most `count`. Leaves out
/// the caster, and the characters that a chain spell has already hit.
std::vector<Object*> RangeSpellBook::GetNearestTargets(int count, float range, const CastSpellInfo& info) const {
    const bool affectsOneSide =
        info.respondingLayer == Sides::PlayerLayer() || info.respondingLayer == Sides::EnemyLayer();
    if (!affectsOneSide) return {};  // no spell needs the nearest targets of both sides
    const vec3 castStart = GetInitPos(info);
    std::vector<Object*> targets = Sides::GetTargets(info.respondingLayer, castStart, range);
    std::erase_if(targets, [&](const Object* target) {
        return target == info.caster || std::ranges::find(*info.chainTargets, target) != info.chainTargets->end();
    });
    std::ranges::stable_sort(targets, {},
                             [&](const Object* target) { return SquaredDistance(target->Position(), castStart); });
    if (targets.size() > static_cast<std::size_t>(count)) targets.resize(static_cast<std::size_t>(count));
    return targets;
}
