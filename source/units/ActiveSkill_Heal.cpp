#include "units/ActiveSkill_Heal.h"

#include <algorithm>

#include "core/Helper.h"
#include "enemies/EnemyBlow.h"
#include "enemies/EnemyController.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(ActiveSkill_Heal);

namespace {
// In the record of a character, the variable `health` is its present health, and the function `Health()` returns its
// full health.
int& PresentHealth(PlayerController* unit) { return unit->characterDetail.health; }
int& PresentHealth(EnemyController* enemy) { return enemy->enemyDetail.health; }
int FullHealth(PlayerController* unit) { return unit->OriginalHealth(); }
int FullHealth(EnemyController* enemy) { return enemy->enemyDetail.Health(); }

void AddHealth(PlayerController* unit, int amount) {
    unit->IncrementHealth(amount);
    unit->Healed();  // plays the effect
}
void AddHealth(EnemyController* enemy, int amount) { enemy->IncrementHealth(amount); }

/// Restores this share of the full health. Does nothing if the character has lost no health.
template <class Patient>
void HealPatient(Patient* patient, float healthShare) {
    const int maxHealth = FullHealth(patient);
    if (PresentHealth(patient) < maxHealth)
        AddHealth(patient, Helper::round(healthShare * static_cast<float>(maxHealth)));
}

/// Sorts the characters by the share of their health that is left, the lowest share first.
template <class Patient>
void SortByHealth(std::vector<Patient*>& patients) {
    std::ranges::stable_sort(patients, {}, [](Patient* patient) {
        return static_cast<float>(PresentHealth(patient)) / static_cast<float>(FullHealth(patient));
    });
}
}  // namespace

/// Enemies heal with each attack. Units call UseSkill themselves.
void ActiveSkill_Heal::OnCreated() {
    if (Enemy()) Enemy()->onBlow.Add(this, &ActiveSkill_Heal::HealOnAttack);
}

/// Called when an attack of the enemy reaches its target. Heals enemies, and reports the attack to other abilities.
void ActiveSkill_Heal::HealOnAttack(EnemyBlow& blow) {
    UseSkill(Enemy());
    Enemy()->OnAttackOpponent(blow.target->object);
}

std::vector<PlayerController*> ActiveSkill_Heal::UseSkill(PlayerController* unit) {
    return HealPatients(unit, PlayerController::EnabledPlayers());
}

void ActiveSkill_Heal::UseSkill(EnemyController* enemy) { HealPatients(enemy, EnemyController::enabledEnemies.List()); }

/// Heals the healer itself, other characters on its side, or both: `healTarget` decides. Returns these patients.
/// `candidates` are all characters on the healer's side, including the healer.
template <class Patient>
std::vector<Patient*> ActiveSkill_Heal::HealPatients(Patient* healer, std::vector<Patient*> candidates) {
    std::vector<Patient*> patients;
    if (healTarget != HealTarget::Others) patients.push_back(healer);

    const bool hasOtherCandidates = candidates.size() > 1;
    if (healTarget != HealTarget::Self && hasOtherCandidates) {
        const bool healsOneAnywhere = healTargetAmt < 0;  // a negative number means: one character, at any distance
        const std::size_t maxCount = healsOneAnywhere ? 1 : static_cast<std::size_t>(healTargetAmt);
        const float maxDistance =
            healsOneAnywhere || healTargetRadius <= 0 ? PlayerController::UNLIMITED_RADIUS : healTargetRadius;

        // Keep only the weakest candidates, at most `maxCount`. If there are exactly as many, all of them stay, and
        // need not be sorted.
        if (candidates.size() != maxCount) SortByHealth(candidates);  // the weakest first
        if (candidates.size() > maxCount) candidates.resize(maxCount);

        // Of these, heal the others that are in range. Example: `maxCount` is 3, and the healer itself is one of the
        // three weakest. Then only the other two are healed.
        for (Patient* candidate : candidates) {
            if (candidate == healer) continue;
            const vec3 candidatePosition = candidate->object->Position();
            if (PlayerController::TargetIsInRange(candidatePosition, object->Position(), maxDistance))
                patients.push_back(candidate);
        }
    }

    for (Patient* patient : patients) HealPatient(patient, healPercentage);
    return patients;
}
