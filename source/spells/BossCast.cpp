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
constexpr const char* CONE = "UI/AimController";
constexpr float SHORTEST_WAY = 1e-5f;

AimController* CreateAimingCone(vec3 position) {
    const Object* prefab = Templates::Load(CONE);
    return prefab ? prefab->Copy(position)->Get<AimController>() : nullptr;
}
}  // namespace

BossCast::BossCast(const CastSpellInfo& info) : boss(info.caster->Get<EnemyController>()) {}

void BossCast::BeNoBoss() {
    isNoBoss = true;
    boss->IsBoss(false);
}

void BossCast::GiveBack() {
    if (!boss) return;
    boss->ModIsUnitAttackAble(true);
    boss->SetImmortal(false);
    if (std::exchange(isNoBoss, false)) boss->IsBoss(true);
    boss->ForceClearAnimName();
}

AimingCone::AimingCone(Ref<EnemyController> boss, vec3 target, float reach)
    : cone(CreateAimingCone(boss->object->Position())) {
    if (!cone) return;
    cone->object->LocalScale(vec3(reach / LONGEST));
    cone->Init(target);
    death = boss->OnDeadEventHandler.Listen([this](Object*) { FadeOut(); });
}

void AimingCone::FadeOut() {
    if (cone) cone->FadeOut();
    cone = nullptr;
}

void EndsWithCast::Keep(BaseSpell* placed) { spell = Lease<BaseSpell>(placed); }

void EndsWithCast::End() {
    if (thing) thing->Destroy();
    thing = nullptr;
    if (spell) {
        spell->StopAll();
        spell->DestroySpell();
    }
    spell = {};
}

Sequence BossCasts::PlayThrough(Ref<AnimatedSprite> animator, std::string clip) {
    if (animator && !clip.empty() && animator->Play(clip)) co_await Seconds(animator->ClipLength(clip));
}

void BossCasts::ShakeCamera() {
    if (CameraShake* camera = CameraShake::Instance()) camera->Shake();
}

vec3 BossCasts::SummonerPlace() { return SummonerController::summoner->object->Position(); }

int BossCasts::GetEnemiesCountBasedOnType(EnemyClassType classType) {
    int count = 0;
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
        count += enemy->classType == classType && SummonerController::InVisionRange(enemy->object->Position());
    return count;
}

vec3 BossCasts::GetMostUnitsPosition(const std::vector<vec3>& places, float radius, vec3 before) {
    int most = -1;
    vec3 best(0);
    for (const vec3 place : places) {
        if (!IsSet(place - before)) continue;
        const int count = static_cast<int>(ZemHelper::GetNearByPlayers(radius, place).size());
        if (count <= most) continue;
        most = count;
        best = place;
    }
    return most >= 0 ? best : Chance::OneOf(places);
}

vec3 BossCasts::Direction(vec3 from, vec3 to) {
    const vec3 way = to - from;
    return length(way) < SHORTEST_WAY ? vec3(0) : normalize(way);
}

float BossCasts::SquaredDistance(vec3 a, vec3 b) { return dot(a - b, a - b); }

int BossCasts::Move(Ref<EnemyController> boss, vec3 place, float seconds, TweenOptions options) {
    const auto step = [boss](vec3 here) {
        boss->object->Position(here);
        boss->UpdateSortingOrder();
    };
    return Tween::Value(boss->object, boss->object->Position(), place, seconds, step, std::move(options));
}

bool BossCasts::StepTo(vec3 place, float step, EnemyController& boss) {
    const vec3 from = boss.object->Position();
    const bool arrives = distance(from, place) <= step;
    boss.object->Position(arrives ? place : from + Direction(from, place) * step);
    boss.UpdateSortingOrder();
    return arrives;
}

void BossCasts::TakePlaceOf(const Object* target, EnemyController& boss) {
    auto* unit = target ? target->Get<PlayerController>() : nullptr;
    if (!unit || unit->IsSummoner() || !unit->CurBattlePoint()) return;
    boss.life.novakCachedBP = unit->CurBattlePoint();
    unit->CurBattlePoint(nullptr);
}
