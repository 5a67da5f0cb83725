#include "core/StatWords.h"

#include <algorithm>

#include "core/LocalizationManager.h"
#include "records/CharacterDetail.h"

namespace {
constexpr float MEDIUM_DEFENSE = 0.3f, HIGH_DEFENSE = 0.5f;
constexpr float HIGH_SPEED = 0.7f, MEDIUM_SPEED = 1.7f;  // seconds between attacks
}  // namespace

std::string StatWords::Defense(float defense, float magDefense) {
    const float better = std::max(defense, magDefense);
    return Localized(better <= 0               ? "None"
                     : better < MEDIUM_DEFENSE ? "Low"
                     : better < HIGH_DEFENSE   ? "Medium"
                                               : "High");
}

std::string StatWords::Speed(float seconds) {
    return Localized(seconds <= HIGH_SPEED ? "High" : seconds <= MEDIUM_SPEED ? "Medium" : "Low");
}

std::string StatWords::AttackKind(AttackType attack, CombatType combat) {
    return combat == CombatType::Magic ? "magic" : attack == AttackType::Range ? "range" : "physical";
}
