/*
 * Answers battle questions by scanning live lists and object trees; nothing is stored here between
 * calls. The range searches share one template and differ in the list they pass to it. Spell
 * effects are objects below their target, so the debuff check reads the names of children, while
 * the removal functions search for effect components and end, fade or pool them.
 */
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
// The array's size is part of GetNegativeBuffNames' return type, so adding a name means changing
// the 6 here, there and in the header.
constexpr std::array<std::string_view, 6> DEBUFF_NAMES = {"slow", "poison", "bad", "frost", "stun", "bandit_bomb"};

/// Returns the candidates within this range of a position.
template <class T, class Candidates>
std::vector<T*> InRange(const Candidates& candidates, float radius, vec3 centre) {
    std::vector<T*> inRange;
    // Matches keep the order of the candidates; they are not sorted by distance.
    for (T* candidate : candidates)
        if (AddMaths::IsInRange(candidate->object->Position(), centre, radius)) inRange.push_back(candidate);
    return inRange;
}
}  // namespace

// ---- nearby characters

std::vector<EnemyController*> GetNearbyEnemies(float radius, vec3 centre) {
    return InRange<EnemyController>(EnemyController::activeEnemies.All(), radius, centre);
}
std::vector<PlayerController*> GetNearByPlayers(float radius, vec3 centre) {
    return InRange<PlayerController>(PlayerController::EnabledPlayers(), radius, centre);
}
std::vector<PlayerController*> GetNearByFollowers(float radius, vec3 centre) {
    return InRange<PlayerController>(PlayerController::enabledFollowers.All(), radius, centre);
}

/// Returns the follower furthest away from `casterPos`, or null if there are no followers.
PlayerController* GetFurthestPlayerController(vec3 casterPos) {
    PlayerController* furthest = nullptr;
    float maxSquaredDistance = 0;
    for (PlayerController* follower : PlayerController::enabledFollowers.All()) {
        const vec3 offset = follower->object->Position() - casterPos;
        const float squaredDistance = glm::dot(offset, offset);
        // Squared distances give the same order without a root. Because of `<=`, a follower
        // exactly at `casterPos` is never chosen, and the first of several equally distant ones
        // wins: 9, 25, 25 gives the second.
        if (squaredDistance <= maxSquaredDistance) continue;
        maxSquaredDistance = squaredDistance;
        furthest = follower;
    }
    return furthest;
}

// ---- effects

const std::array<std::string_view, 6>& GetNegativeBuffNames() { return DEBUFF_NAMES; }

bool IsDebuffSpellEffect(std::string_view spellEffectName) {
    return Helper::ContainsAny(spellEffectName, DEBUFF_NAMES);
}

bool IsPlayerDebuffed(const PlayerController* playerController) {
    // Looks at direct children only, not at deeper levels as the removal functions do.
    const std::vector<Object*>& children = playerController->object->Children();
    return std::any_of(children.begin(), children.end(),
                       [](const Object* child) { return IsDebuffSpellEffect(child->name); });
}

/// Removes those effects from the target that cannot exist beside the new one.
void RemoveDuplicateSkill(const BaseSpellEffect* newEffect, Object* target) {
    const SpellsIdManager* skillRules = SpellsIdManager::Instance();
    // Without the skill rules, the old effects stay.
    if (!target || !skillRules) return;
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>())
        if (!skillRules->IsStackable(effect->unitSkill, newEffect->unitSkill)) effect->EndForReplacement(*newEffect);
}

void ClearSpellEffect(Object* target) {
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>(Inactive::Include)) effect->DestroySpellEffect();
}

void RemoveSpellEffects(Object* target) {
    // Returns the objects to the pool directly, without calling DestroySpellEffect. Inactive
    // effects are included, so that none stays on a reused character.
    for (BaseSpellEffect* effect : target->AllBelow<BaseSpellEffect>(Inactive::Include)) Pool::Return(effect->object);
}

bool IsInMap(vec3 position) {
    const GameController* game = GameController::gameController;
    // Z decreases from the top edge downwards, and edges count as inside. With top left (-10, 8),
    // width 20 and height 16, x runs from -10 to 10 and z from 8 to -8. Without a game controller,
    // the result is false.
    return game && position.x >= game->TopLeftX() && position.x <= game->TopLeftX() + game->TerrainWidth() &&
           position.z <= game->TopLeftZ() && position.z >= game->TopLeftZ() - game->TerrainHeight();
}

}  // namespace ZemHelper
