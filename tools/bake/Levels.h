#pragma once
#include "Records.h"

namespace bake {

constexpr auto LEVEL_LIST = "Levels/Levels.xml";
/// The default size of a ground.
constexpr int GROUND_WIDTH = 1366, GROUND_HEIGHT = 768;
constexpr const char *MODES[] = {"Story", "Challenge"}, *DIFFICULTIES[] = {"Easy", "Medium", "Hard"};

/// Returns all levels in the order of the story.
std::vector<pugi::xml_node> Levels(Records& records);
std::vector<std::string> LevelNames(Records& records);
/// Returns the level with this name, or an empty node.
pugi::xml_node LevelNamed(Records& records, const std::string& name);
/// Returns the entry of the level list for a mode and difficulty, or an empty node.
pugi::xml_node Difficulty(Records& records, const std::string& mode, const std::string& difficulty);

/// Fills in facts that are defined elsewhere. In "Win {Level 4} to learn more." it inserts the level's title, or its
/// Japanese title in the Japanese part of a translation table. "{Starfall 2}" becomes the effect of that skill after
/// two upgrades.
std::string WithFacts(Records& records, std::string text);
/// Returns the files in which these facts are defined.
std::vector<std::filesystem::path> FactFiles(const Folders& folders);

}  // namespace bake
