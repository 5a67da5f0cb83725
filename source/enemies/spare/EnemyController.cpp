// What nobody needs yet of an enemy.
#include "enemies/EnemyController.h"

#include <algorithm>

#include "core/Helper.h"
#include "units/PlayerController.h"

namespace {
template <class T>
int NameCount() {
    return static_cast<int>(static_cast<const EnumType&>(TypeOf<T>()).names.size());
}

constexpr int TREMBLES = 39;

/// However a show ends, its object stands where it stood.
struct PutBack {
    Ref<Object> shown;
    vec3 place;
    ~PutBack() {
        if (shown) shown->Position(place);
    }
};
}  // namespace

// ---- who there is

int EnemyController::ClassTypeCount() { return NameCount<ClassType>(); }
int EnemyController::WanderTypeCount() { return NameCount<WanderType>(); }

bool EnemyController::IsAttacking(AttackType attackType) {
    for (const EnemyController* enemy : enabledEnemies.All())
        if (attackType == AttackType::Melee ? enemy->IsBattling() : enemy->attackType == AttackType::Range) return true;
    return false;
}

bool EnemyController::PosIsCloseToComrades(vec3, float radius) {
    return std::ranges::any_of(Comrades(), [&](const EnemyController* comrade) {
        return TargetInRadius(comrade->object->Position(), radius);
    });
}

EnemyController::Players EnemyController::FollowersWithAggro(bool checkAvailability) const {
    Players units = PlayerController::enabledFollowers.List();
    std::erase_if(units, [&](const PlayerController* unit) {
        return unit->aggroLevel <= 0 || (checkAvailability && !unit->HaveSpaceToAttack());
    });
    return units;
}

// ---- what is seen of it

void EnemyController::PlayAilmentAnim(const std::string& animeName) {
    if (ailmentSprite) Helper::PlayOnce(ailmentSprite, animeName);
}
void EnemyController::EnableAilmentSprite(bool isEnable) { Helper::SetActive(ailmentSprite, isEnable); }

Sequence EnemyController::ShakeObject(Ref<Object> obj, float size, float time) {
    const PutBack still{obj, obj->Position()};
    const float pause = time / TREMBLES;
    for (int i = 0; i < TREMBLES && obj; ++i) {
        const float x = Chance::Between(-size, size), z = Chance::Between(-size, size);
        obj->Position(still.place + vec3(x, 0, z));
        co_await Seconds(pause);
    }
}
