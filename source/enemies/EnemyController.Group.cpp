#include "enemies/EnemyController.h"
#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "enemies/EnemySpawnController.h"
#include "things/BushesController.h"

// A group and its captain. The captain decides when the group attacks, where it walks and which triggers it fires.

namespace {
constexpr std::size_t FOLLOWERS_FOR_A_BANNER = 2;
}

// ---- comrades

bool EnemyController::CheckComradesStatus() {
    if (!life.spawn) return false;
    GetComrades();
    std::erase_if(life.comrades, [](const Ref<EnemyController>& comrade) {
        return !comrade || comrade->enemyDetail.health <= 0 || comrade->IsDead() || !comrade->life.spawn ||
               !comrade->Enabled();
    });
    return true;
}

/// Finds the other members of the group. This is done only once, because a group never grows.
void EnemyController::GetComrades() {
    if (std::exchange(life.knowsComrades, true)) return;
    life.comrades.clear();
    for (EnemyController* other : enabledEnemies.All())
        if (other != this && other->life.spawn && BelongsTo(*other->life.spawn)) life.comrades.push_back(other);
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

void EnemyController::IsCaptain(bool isCaptain) {
    if (isCaptain == life.isCaptain) return;
    life.isCaptain = isCaptain;
    if (!isCaptain) {
        Helper::SetActive(parts.banner, false);
        if (parts.wanderPoints) parts.wanderPoints->CurEnemySpawn(nullptr);
        return;
    }
    life.knowsComrades = false;
    Captain(nullptr);
    const bool hidesAll = HasSpawnMode(EnemySpawnMode::Disguised);  // one bush stands for the whole group
    const Enemies comrades = Comrades();
    for (EnemyController* comrade : comrades) {
        comrade->Captain(this);
        if (hidesAll && comrade->parts.bush) Helper::SetActive(comrade->parts.bush->bushSprite(), false);
    }
    Helper::SetActive(parts.banner, comrades.size() >= FOLLOWERS_FOR_A_BANNER);
    if (!parts.wanderPoints) parts.wanderPoints = object->GetOrAdd<EnemySpawnController>();
    parts.wanderPoints->CurEnemySpawn(life.spawn);
}

void EnemyController::Captain(EnemyController* captain) {
    if (captain == life.captain) return;
    life.captain = captain;
    const bool isIdleBuffer = HasSpawnMode(EnemySpawnMode::Buffer) && life.state == State::Idle;
    if (captain && life.spawn && life.spawn->arrangement == EnemySpawn::Arrangement::Auto && !isIdleBuffer)
        OffsetPos(object->Position() - captain->object->Position());
}

EnemyController* EnemyController::Captain() {
    if (life.captain || life.isCaptain || !life.spawn) return life.captain;
    CheckComradesStatus();
    if (life.comrades.empty()) {
        IsCaptain(true);
        return nullptr;
    }
    const auto captain = std::ranges::find_if(life.comrades, [](const auto& it) { return it->life.isCaptain; });
    if (captain != life.comrades.end()) Captain(*captain);
    return life.captain;
}

void EnemyController::ReassignNewCaptain() {
    if (!life.isCaptain) return;
    const Enemies comrades = Comrades();
    if (comrades.empty()) return RemoveWaveLine();

    EnemyController* next = comrades.front();
    next->IsCaptain(true);
    Helper::SetActive(parts.banner, false);
    _wanderEnemies.Add(next);
    // The new captain takes over the timers and triggers of the group.
    Life& its = next->life;
    its.waitTimer = its.delayIsCancelled ? std::min(its.waitTimer, life.waitTimer) : life.waitTimer;
    its.enemySpawnTriggerSets = life.enemySpawnTriggerSets;
    if (life.state != State::Chaser) return;
    its.chaserPoints = life.chaserPoints;
    its.chaserPointsIndex = life.chaserPointsIndex;
}

EnemyController::Enemies EnemyController::GetWaitingCaptains() {
    Enemies waiting;
    for (EnemyController* enemy : enabledEnemies.All())
        if (enemy->IsCaptain() && enemy->life.state == State::WaitThenFindTarget && enemy->IsWandering() &&
            !enemy->life.spawn->cannotSkipDelay && !GameController::IsCameraFocused(enemy->object->Position(), vec2(0)))
            waiting.push_back(enemy);
    return waiting;
}
