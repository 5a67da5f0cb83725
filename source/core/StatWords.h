#pragma once

#include <string>

enum class AttackType;
enum class CombatType;

/// How books and the battle tell a number that nobody wants to read: "Low".
namespace StatWords {

std::string Defense(float defense, float magDefense);
/// The seconds between two attacks.
std::string Speed(float seconds);
/// How somebody attacks, as the names of signs end: "range".
std::string AttackKind(AttackType attack, CombatType combat);

}  // namespace StatWords
