/*
 * Gives boss spells their shared tools: objects that tie temporary changes to the lifetime of a
 * cast, and functions that aim, move and count. A cast is a coroutine, so its local objects are
 * destroyed when it ends or is cancelled, and their destructors then clean up. Spells may also
 * clean up earlier by hand, so the cleanup functions tolerate a second call.
 */
#include "spells/BossCast.h"

#include "battlefield/AimController.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/CameraShake.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Registry.h"
#include "engine/scene/Templates.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseSpell.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"

namespace {
constexpr const char* AIMING_CONE_TEMPLATE = "UI/AimController";
// Below this length, an offset counts as zero. Normalizing it would divide by a length of almost
// 0.
constexpr float MIN_DIRECTION_LENGTH = 1e-5f;

AimController* CreateAimingCone(vec3 position) {
    const Object* prefab = Templates::Load(AIMING_CONE_TEMPLATE);
    return prefab ? prefab->Copy(position)->Get<AimController>() : nullptr;
}
}  // namespace

// The caster must have an `EnemyController`, because the access operators dereference `boss`
// without a check.
CastingBoss::CastingBoss(const CastSpellInfo& info) : boss(info.caster->Get<EnemyController>()) {}

void CastingBoss::SuspendBossImmunity() {
    isImmunitySuspended = true;
    boss->IsBoss(false);
}

void CastingBoss::RestoreState() {
    // The boss may have been destroyed during the cast, which makes the reference null.
    if (!boss) return;
    boss->ModIsUnitAttackAble(true);  // he can be attacked again
    boss->SetImmortal(false);
    // Reads and clears the flag in one step. An enemy whose immunity was not suspended is
    // therefore not turned into a boss here, and the destructor does not repeat this after an
    // earlier call.
    if (std::exchange(isImmunitySuspended, false)) boss->IsBoss(true);
    boss->ForceClearAnimName();  // so that his next clip surely starts
}

AimingCone::AimingCone(Ref<EnemyController> boss, vec3 target, float coneLength)
    : cone(CreateAimingCone(boss->object->Position())) {
    if (!cone) return;
    // A length of 74 gives scale 1, and 37 gives 0.5. The scale is uniform, so a longer cone is
    // also wider.
    cone->object->LocalScale(vec3(coneLength / LENGTH_AT_FULL_SCALE));
    cone->Init(target);
    // The listener keeps `this`, which is one reason why an `AimingCone` must not be copied.
    deathSubscription = boss->OnDeadEventHandler.Listen([this](Object*) { FadeOut(); });
}

void AimingCone::FadeOut() {
    if (cone) cone->FadeOut();
    // After the boss's death, the destructor calls this function again and then finds nothing to
    // do.
    cone = nullptr;
}

void OwnedByCast::Own(BaseSpell* ownedSpell) { spell = Lease<BaseSpell>(ownedSpell); }

/// Removes the object and the spell that this cast owns.
void OwnedByCast::Remove() {
    if (object) object->Destroy();
    // Both members are emptied after use, so the destructor removes nothing twice after a call by
    // hand.
    object = nullptr;
    if (spell) {
        spell->StopAll();
        spell->DestroySpell();
    }
    spell = {};
}

// The clip name is taken by value because the coroutine still needs it after it has been
// suspended, when the caller's string may be gone.
Sequence BossCasts::PlayWholeClip(Ref<AnimatedSprite> animator, std::string clip) {
    if (animator && !clip.empty() && animator->Play(clip)) co_await Seconds(animator->ClipLength(clip));
}

void BossCasts::ShakeCamera() {
    if (CameraShake* cameraShake = CameraShake::Instance()) cameraShake->Shake();
}

vec3 BossCasts::SummonerPosition() { return SummonerController::summoner->object->Position(); }

int BossCasts::GetEnemiesCountBasedOnType(EnemyClassType classType) {
    int count = 0;
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
        count += enemy->classType == classType && SummonerController::InVisionRange(enemy->object->Position());
    return count;
}

/// Returns the one of `positions` that has the most player characters within `radius`. Leaves out `previousPosition`,
/// unless there is no other.
vec3 BossCasts::GetMostUnitsPosition(const std::vector<vec3>& positions, float radius, vec3 previousPosition) {
    // Starts below 0 so that a place without any units can still be chosen. With the counts 0, 3
    // and 3, the second place wins, because a later place must have more units, not equally many.
    int maxCount = -1;
    vec3 bestPosition(0);
    for (const vec3 position : positions) {
        const bool isPrevious = !IsSet(position - previousPosition);  // the difference is (0, 0, 0)
        if (isPrevious) continue;
        const int count = static_cast<int>(ZemHelper::GetNearByPlayers(radius, position).size());
        if (count <= maxCount) continue;
        maxCount = count;
        bestPosition = position;
    }
    const bool isPositionFound = maxCount >= 0;
    // If nothing was found in a list with entries, they all equal `previousPosition`, so it does
    // not matter which one is picked. `RingMasterBlackHoleSpellBook` calls this only with a list
    // that is not empty.
    return isPositionFound ? bestPosition : Chance::OneOf(positions);
}

vec3 BossCasts::Direction(vec3 from, vec3 to) {
    const vec3 offset = to - from;
    return length(offset) < MIN_DIRECTION_LENGTH ? vec3(0) : normalize(offset);
}

// Saves the square root. Limits must be squared too: a distance of 10 corresponds to 100 here.
float BossCasts::SquaredDistance(vec3 a, vec3 b) { return dot(a - b, a - b); }

/// Starts to move the boss to the destination, where he arrives after this many seconds. Returns an id with which the
/// movement can be cancelled.
int BossCasts::Move(Ref<EnemyController> boss, vec3 destination, float seconds, TweenOptions options) {
    // Holds its own reference to the boss, because it is still called after `Move` has returned.
    const auto moveBoss = [boss](vec3 position) {
        boss->object->Position(position);
        boss->UpdateSortingOrder();
    };
    return Tween::Value(boss->object, boss->object->Position(), destination, seconds, moveBoss, std::move(options));
}

bool BossCasts::StepTowards(vec3 destination, float stepLength, EnemyController& boss) {
    const vec3 from = boss.object->Position();
    // The last step ends exactly at the destination instead of passing it. With a distance of 12
    // and steps of 5, the boss moves 5, 5 and then the remaining 2.
    const bool hasArrived = distance(from, destination) <= stepLength;
    boss.object->Position(hasArrived ? destination : from + Direction(from, destination) * stepLength);
    boss.UpdateSortingOrder();
    return hasArrived;
}

void BossCasts::ReserveBattlePointOf(const Object* target, EnemyController& boss) {
    auto* unit = target ? target->Get<PlayerController>() : nullptr;
    if (!unit || unit->IsSummoner() || !unit->CurBattlePoint()) return;
    // The point must be stored before the next line clears it on the unit.
    boss.life.novakCachedBP = unit->CurBattlePoint();
    unit->CurBattlePoint(nullptr);
}
