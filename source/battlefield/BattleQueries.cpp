#include "battlefield/BattleQueries.h"

#include <algorithm>

#include "battlefield/GameController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/scene/Pool.h"
#include "spells/BaseSpellEffect.h"
#include "spells/SpellsIdManager.h"
#include "units/PlayerController.h"

namespace ZemHelper {

namespace {
constexpr std::array<std::string_view, 6> NEGATIVE_EFFECTS = {"slow", "poison", "bad", "frost", "stun", "bandit_bomb"};

template <class T, class Candidates>
std::vector<T*> InRange(const Candidates& candidates, float radius, vec3 middle) {
    std::vector<T*> found;
    for (T* candidate : candidates)
        if (AddMaths::IsInRange(candidate->object->Position(), middle, radius)) found.push_back(candidate);
    return found;
}
}  // namespace

// ---- nearby characters

std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 initPoint) {
    return InRange<EnemyController>(EnemyController::activeEnemies.All(), radius, initPoint);
}
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 initPoint) {
    return InRange<PlayerController>(PlayerController::EnabledPlayers(), radius, initPoint);
}
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 initPoint) {
    return InRange<PlayerController>(PlayerController::enabledFollowers.All(), radius, initPoint);
}

PlayerController* GetFurthestPlayerController(vec3 casterPos) {
    PlayerController* furthest = nullptr;
    float greatest = 0;
    for (PlayerController* follower : PlayerController::enabledFollowers.All()) {
        const vec3 away = follower->object->Position() - casterPos;
        const float distance = glm::dot(away, away);
        if (distance <= greatest) continue;
        greatest = distance;
        furthest = follower;
    }
    return furthest;
}

// ---- effects

const std::array<std::string_view, 6>& GetNegativeBuffNames() { return NEGATIVE_EFFECTS; }

bool IsDebuffSpellEffect(std::string_view spellEffectName) {
    return Helper::ContainsAny(spellEffectName, NEGATIVE_EFFECTS);
}

bool IsPlayerDebuffed(const PlayerController* playerController) {
    const std::vector<Object*>& children = playerController->object->Children();
    return std::any_of(children.begin(), children.end(),
                       [](const Object* child) { return IsDebuffSpellEffect(child->name); });
}

void RemoveDuplicateSkill(const BaseSpellEffect* spellEffect, Object* target) {
    const SpellsIdManager* skills = SpellsIdManager::Instance();
    if (!target || !skills) return;
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>())
        if (!skills->IsStackable(effect->unitSkill, spellEffect->unitSkill)) effect->GiveWay(*spellEffect);
}

void ClearSpellEffect(Object* target) {
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>(Inactive::Include)) effect->DestroySpellEffect();
}

void RemoveSpellEffects(Object* target) {
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>(Inactive::Include)) Pool::Return(effect->object);
}

bool IsInMap(vec3 pos) {
    const GameController* game = GameController::gameController;
    return game && pos.x >= game->TopLeftX() && pos.x <= game->TopLeftX() + game->TerrainWidth() &&
           pos.z <= game->TopLeftZ() && pos.z >= game->TopLeftZ() - game->TerrainHeight();
}

}  // namespace ZemHelper
