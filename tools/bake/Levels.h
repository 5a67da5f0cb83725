#pragma once
#include "Records.h"

namespace bake {

constexpr auto LEVEL_LIST = "Levels/Levels.xml";
/// Of a ground that says nothing else.
constexpr int GROUND_WIDTH = 1366, GROUND_HEIGHT = 768;
constexpr const char *MODES[] = {"Story", "Challenge"}, *DIFFICULTIES[] = {"Easy", "Medium", "Hard"};

/// All levels, in the order in which the story leads through them.
std::vector<pugi::xml_node> Levels(Records& records);
std::vector<std::string> LevelNames(Records& records);
/// None if the story has no such level.
pugi::xml_node LevelNamed(Records& records, const std::string& name);
/// What the list says of a mode and difficulty; none if nothing.
pugi::xml_node Difficulty(Records& records, const std::string& mode, const std::string& difficulty);

/// Texts tell facts that have their home elsewhere. "Win {Level 4} to learn more." gets the level's title, in the
/// Japanese half of a table of translations the Japanese one. "{Starfall 2}" is what that skill does after two
/// upgrades.
std::string WithFacts(Records& records, std::string text);
/// What they depend on.
std::vector<std::filesystem::path> FactFiles(const Folders& folders);

}  // namespace bake
