#pragma once

#include <string>

enum class AttackType;
enum class CombatType;

/// Turns stats into words such as "Low", for the books and the battle interface.
namespace StatWords {

std::string Defense(float defense, float magicDefense);
/// Returns the attack speed in words: "High" for a short time between two attacks.
std::string Speed(float secondsBetweenAttacks);
/// Returns the word for the kind of attack that is used in the names of icons: "magic", "range" or "physical".
std::string AttackKind(AttackType attack, CombatType combat);

}  // namespace StatWords
