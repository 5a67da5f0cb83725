#pragma once

#include <string>

/// How books and the battle tell a number that nobody wants to read: "Low".
namespace StatWords {

std::string Defense(float defense, float magDefense);
/// The seconds between two attacks.
std::string Speed(float seconds);

}  // namespace StatWords
