#pragma once
#include "Records.h"

namespace bake {

constexpr auto LEVEL_LIST_FILE = "Levels/Levels.xml";
/// The default size of a ground.
constexpr int DEFAULT_GROUND_WIDTH = 1366, DEFAULT_GROUND_HEIGHT = 768;
constexpr const char *MODES[] = {"Story", "Challenge"}, *DIFFICULTIES[] = {"Easy", "Medium", "Hard"};

/// Returns all levels in the order of the story.
std::vector<pugi::xml_node> ReadLevels(ContentReader& content);
std::vector<std::string> LevelNames(ContentReader& content);
/// Returns the level with this name, or an empty node.
pugi::xml_node FindLevel(ContentReader& content, const std::string& name);
/// Returns the entry of the level list for a mode and difficulty, or an empty node.
pugi::xml_node FindDifficulty(ContentReader& content, const std::string& mode, const std::string& difficulty);

/// Fills in facts that are defined elsewhere. In "Win {Level 4} to learn more." it inserts the level's title, or its
/// Japanese title in the Japanese part of a translation table. "{Starfall 2}" becomes the effect of that skill after
/// two upgrades.
std::string FillInFacts(ContentReader& content, std::string text);
/// Returns the files in which these facts are defined.
std::vector<std::filesystem::path> FactFiles(const Folders& folders);

}  // namespace bake
