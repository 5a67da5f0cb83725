#pragma once

#include <string>

enum class AttackType;
enum class CombatType;

/// Turns the stats of units and enemies into words such as "Low" for the interface.
namespace StatWords {

std::string Defense(float defense, float magicDefense);
/// Returns the attack speed in the player's language: "High", "Medium" or "Low". The speed is high if there is little
/// time between two attacks.
std::string Speed(float secondsBetweenAttacks);
/// Returns how a character attacks: "magic", "range" or "physical". Use this word to form the names of icons, such as
/// "icon_att_magic".
std::string AttackKind(AttackType attack, CombatType combat);

}  // namespace StatWords
