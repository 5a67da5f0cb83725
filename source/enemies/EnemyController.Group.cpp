#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "enemies/EnemySpawnController.h"
#include "things/BushesController.h"

// A group and its captain. The captain counts down to the group's attack, leads its chase and fires its triggers.

namespace {
constexpr std::size_t MIN_COMRADES_FOR_BANNER = 2;
}

// ---- comrades

/// Removes fallen members from `life.comrades`. Returns false if the enemy has no group.
bool EnemyController::CheckComradesStatus() {
    if (!life.spawn) return false;
    GetComrades();  // fills `life.comrades` at the first call
    std::erase_if(life.comrades, [](const Ref<EnemyController>& comrade) {
        const bool isInUse = comrade && comrade->Enabled() && comrade->life.spawn;
        return !isInUse || comrade->IsDead() || comrade->enemyDetail.health <= 0;
    });
    return true;
}

/// Finds the other members of the group. Later calls do nothing, until the enemy becomes the captain.
void EnemyController::GetComrades() {
    if (std::exchange(life.hasFoundComrades, true)) return;
    life.comrades.clear();
    for (EnemyController* enemy : enabledEnemies.All())
        if (enemy != this && enemy->life.spawn && BelongsTo(*enemy->life.spawn)) life.comrades.push_back(enemy);
}

bool EnemyController::BelongsTo(const EnemySpawn& group) const {
    if (!group.id.empty()) return group.id == life.spawn->id;
    return !group.name.empty() && group.name == life.spawn->name;
}

EnemyController::Enemies EnemyController::Comrades() {
    if (!CheckComradesStatus()) return {};
    return {life.comrades.begin(), life.comrades.end()};
}

// ---- the captain

/// Makes the enemy the captain of its group, or takes this role away from the enemy.
void EnemyController::IsCaptain(bool isCaptain) {
    if (isCaptain == life.isCaptain) return;
    life.isCaptain = isCaptain;
    if (!isCaptain) {
        Helper::SetActive(components.banner, false);
        // Removes the points between which the group has wandered.
        if (components.wanderArea) components.wanderArea->CurEnemySpawn(nullptr);
        return;
    }
    life.hasFoundComrades = false;  // the next call of `Comrades` searches for the members again
    Captain(nullptr);               // a captain follows nobody
    const bool isDisguisedGroup = HasSpawnMode(EnemySpawnMode::Disguised);  // only the captain's bush is shown
    const Enemies comrades = Comrades();
    for (EnemyController* comrade : comrades) {
        comrade->Captain(this);
        if (isDisguisedGroup && comrade->components.bushDisguise)
            Helper::SetActive(comrade->components.bushDisguise->bushSprite(), false);
    }
    Helper::SetActive(components.banner, comrades.size() >= MIN_COMRADES_FOR_BANNER);
    if (!components.wanderArea) components.wanderArea = object->GetOrAdd<EnemySpawnController>();
    components.wanderArea->CurEnemySpawn(life.spawn);  // creates points between which the group can wander
}

/// Sets the captain that this enemy follows. In a group that is arranged automatically, the enemy also remembers its
/// position relative to him, unless the group is still on its route.
void EnemyController::Captain(EnemyController* captain) {
    if (captain == life.captain) return;
    life.captain = captain;
    const bool isIdleBuffer = HasSpawnMode(EnemySpawnMode::Buffer) && life.state == State::Idle;
    if (captain && life.spawn && life.spawn->arrangement == EnemySpawn::Arrangement::Auto && !isIdleBuffer)
        OffsetPos(object->Position() - captain->object->Position());
}

/// Returns the captain of the group, or null if this enemy is the captain. An enemy without comrades becomes a captain.
EnemyController* EnemyController::Captain() {
    if (life.captain || life.isCaptain || !life.spawn) return life.captain;
    CheckComradesStatus();  // removes fallen comrades
    if (life.comrades.empty()) {
        IsCaptain(true);
        return nullptr;
    }
    const auto captain =
        std::ranges::find_if(life.comrades, [](const auto& comrade) { return comrade->life.isCaptain; });
    if (captain != life.comrades.end()) Captain(*captain);
    return life.captain;
}

/// Called when the enemy dies. If it has led its group as the captain, another member becomes the new captain.
void EnemyController::ReassignNewCaptain() {
    if (!life.isCaptain) return;
    const Enemies comrades = Comrades();
    if (comrades.empty()) return RemoveCountdownRing();

    EnemyController* newCaptain = comrades.front();
    newCaptain->IsCaptain(true);                  // also shows his banner if the group is large enough
    Helper::SetActive(components.banner, false);  // the banner of the dead captain
    _wanderEnemies.Add(newCaptain);               // the captains whose countdown rings the player can tap

    // The new captain takes over the time that is left until the group attacks. If the player has tapped the ring often
    // enough to make the group attack early, the shorter time of both captains counts.
    Life& newCaptainLife = newCaptain->life;
    const bool mustAttackEarly = newCaptainLife.delayIsCancelled;
    newCaptainLife.waitTimer = mustAttackEarly ? std::min(life.waitTimer, newCaptainLife.waitTimer) : life.waitTimer;

    // He also takes over the triggers that the group will fire and, in a chase, the route.
    newCaptainLife.enemySpawnTriggerSets = life.enemySpawnTriggerSets;
    if (life.state != State::Chaser) return;
    newCaptainLife.chaserPoints = life.chaserPoints;
    newCaptainLife.chaserPointsIndex = life.chaserPointsIndex;
}

/// Returns the captains of groups that wait out of sight and that the player can call early. Arrows point at them.
EnemyController::Enemies EnemyController::GetWaitingCaptains() {
    Enemies waitingCaptains;
    for (EnemyController* enemy : enabledEnemies.All()) {
        // `IsWandering`: it belongs to a Wander group that counts down to its attack.
        const bool isWaitingCaptain =
            enemy->IsCaptain() && enemy->life.state == State::WaitThenFindTarget && enemy->IsWandering();
        if (!isWaitingCaptain || enemy->life.spawn->cannotSkipDelay) continue;
        const bool isOnScreen = GameController::IsCameraFocused(enemy->object->Position(), /*margin=*/vec2(0));
        if (!isOnScreen) waitingCaptains.push_back(enemy);
    }
    return waitingCaptains;
}
