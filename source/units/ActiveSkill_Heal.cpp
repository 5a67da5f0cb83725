#include "units/ActiveSkill_Heal.h"

#include <algorithm>

#include "core/Helper.h"
#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_Heal);

namespace {
// The variable `health` holds the present health. `OriginalHealth()` and `Health()` return the full health.
int& Health(PlayerController* unit) { return unit->characterDetail.health; }
int& Health(EnemyController* enemy) { return enemy->enemyDetail.health; }
int MaxHealth(PlayerController* unit) { return unit->OriginalHealth(); }
int MaxHealth(EnemyController* enemy) { return enemy->enemyDetail.Health(); }

void AddHealth(PlayerController* unit, int amount) {
    unit->IncrementHealth(amount);
    unit->Healed();  // plays the effect
}
void AddHealth(EnemyController* enemy, int amount) { enemy->IncrementHealth(amount); }

template <class Patient>
void HealPatient(Patient* patient, float healthShare) {
    const int maxHealth = MaxHealth(patient);
    if (Health(patient) < maxHealth) AddHealth(patient, Helper::round(healthShare * static_cast<float>(maxHealth)));
}

/// Sorts the characters by the share of their health that is left, the lowest share first.
template <class Patient>
void SortByHealth(std::vector<Patient*>& patients) {
    std::ranges::stable_sort(patients, {}, [](Patient* patient) {
        return static_cast<float>(Health(patient)) / static_cast<float>(MaxHealth(patient));
    });
}
}  // namespace

/// Enemies heal with each attack. Units call UseSkill themselves.
void ActiveSkill_Heal::OnCreated() {
    if (Enemy()) Enemy()->onBlow.Add(this, &ActiveSkill_Heal::HealOnAttack);
}

/// Called when an attack of the enemy reaches its target. Heals the enemies, and reports the attack to other abilities.
void ActiveSkill_Heal::HealOnAttack(EnemyBlow& blow) {
    UseSkill(Enemy());
    Enemy()->OnAttackOpponent(blow.target->object);
}

std::vector<PlayerController*> ActiveSkill_Heal::UseSkill(PlayerController* unit) {
    return HealPatients(unit, PlayerController::EnabledPlayers());
}

void ActiveSkill_Heal::UseSkill(EnemyController* enemy) { HealPatients(enemy, EnemyController::enabledEnemies.List()); }

/// Heals the healer, the weakest other characters, or both, as `healTarget` says. Returns the characters that were
/// healed. `healTargetAmt` is the number of patients; below 0 it means one patient, at any distance.
template <class Patient>
std::vector<Patient*> ActiveSkill_Heal::HealPatients(Patient* healer, std::vector<Patient*> candidates) {
    std::vector<Patient*> patients;
    if (healTarget != HealTarget::Others) patients.push_back(healer);
    const bool hasOtherCandidates = candidates.size() > 1;  // the healer is one of the candidates
    if (healTarget != HealTarget::Self && hasOtherCandidates) {
        const std::size_t patientCount = healTargetAmt < 0 ? 1 : static_cast<std::size_t>(healTargetAmt);
        const bool healsAllCandidates = patientCount == candidates.size();
        if (!healsAllCandidates) SortByHealth(candidates);
        if (patientCount < candidates.size()) candidates.resize(patientCount);  // keeps the weakest
        const float maxDistance =
            healTargetAmt < 0 || healTargetRadius <= 0 ? PlayerController::UNLIMITED_RADIUS : healTargetRadius;
        for (Patient* patient : candidates) {
            const vec3 patientPosition = patient->object->Position();
            if (patient != healer &&
                PlayerController::TargetIsInRange(patientPosition, object->Position(), maxDistance))
                patients.push_back(patient);
        }
    }
    for (Patient* patient : patients) HealPatient(patient, healPercentage);
    return patients;
}
