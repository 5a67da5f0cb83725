#pragma once

#include <filesystem>

struct Battle;

/// The game's content, but the battle's level is only the fight at `battle.fight`: the Summoner comes from the point
/// before it with the mana that the way there gives, and nobody waits anywhere else. It lies in a new folder.
std::filesystem::path Shortcut(const std::filesystem::path& content, const Battle& battle,
                               const std::filesystem::path& folder);
