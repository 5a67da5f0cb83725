/*
 * Compares stats with fixed limits to pick a word. Defense and speed words are localized, while
 * the attack kind is returned as it stands.
 */
#include "core/StatWords.h"

#include <algorithm>

#include "core/LocalizationManager.h"
#include "records/CharacterDetail.h"

namespace {
constexpr float MIN_MEDIUM_DEFENSE = 0.3f, MIN_HIGH_DEFENSE = 0.5f;
constexpr float MAX_HIGH_SPEED_SECONDS = 0.7f, MAX_MEDIUM_SPEED_SECONDS = 1.7f;  // between two attacks
}  // namespace

std::string StatWords::Defense(float defense, float magicDefense) {
    // Only the stronger defense counts: 0.1 and 0.4 give "Medium". A value equal to a limit gets
    // the higher word, so 0.5 is "High".
    const float higherDefense = std::max(defense, magicDefense);
    return Localized(higherDefense <= 0                   ? "None"
                     : higherDefense < MIN_MEDIUM_DEFENSE ? "Low"
                     : higherDefense < MIN_HIGH_DEFENSE   ? "Medium"
                                                          : "High");
}

std::string StatWords::Speed(float secondsBetweenAttacks) {
    // Fewer seconds mean a faster attack, so 0.7 is still "High" and 1.7 still "Medium".
    return Localized(secondsBetweenAttacks <= MAX_HIGH_SPEED_SECONDS     ? "High"
                     : secondsBetweenAttacks <= MAX_MEDIUM_SPEED_SECONDS ? "Medium"
                                                                         : "Low");
}

std::string StatWords::AttackKind(AttackType attack, CombatType combat) {
    // Magic is tested first, so a magic attack from a distance is "magic".
    return combat == CombatType::Magic ? "magic" : attack == AttackType::Range ? "range" : "physical";
}
