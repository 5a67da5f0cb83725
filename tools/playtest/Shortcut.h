#pragma once

#include <filesystem>

struct Battle;

/// Creates a copy of the game's content in which the battle's level consists of a single fight. The Summoner starts at
/// the path point before it, with the mana that a player usually has there. Returns the new folder.
std::filesystem::path MakeSingleFightContent(const std::filesystem::path& content, const Battle& battle,
                                             const std::filesystem::path& folder);
