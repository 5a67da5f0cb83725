#pragma once

#include <string>

enum class AttackType;
enum class CombatType;

/// Turns the stats of units and enemies into words such as "Low" for the interface.
namespace StatWords {

std::string Defense(float defense, float magicDefense);
/// Returns the attack speed in words: "High" for a short time between two attacks.
std::string Speed(float secondsBetweenAttacks);
/// Returns "magic", "range" or "physical". The names of the icons for attack and attack speed end with this word.
std::string AttackKind(AttackType attack, CombatType combat);

}  // namespace StatWords
