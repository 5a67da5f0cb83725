#pragma once
#include "ContentReader.h"

namespace bake {

/// The file with all levels and difficulties.
constexpr auto LEVEL_LIST_FILE = "Levels/Levels.xml";
/// The size of a ground in pixels at 1x, unless its file gives another size.
constexpr int DEFAULT_GROUND_WIDTH = 1366, DEFAULT_GROUND_HEIGHT = 768;
/// The modes and difficulties, as the level list and the folders of the baked stages name them.
constexpr const char *MODES[] = {"Story", "Challenge"}, *DIFFICULTIES[] = {"Easy", "Medium", "Hard"};

/// Returns the <Level> elements of the level list, in the order of the story. Throws a SourceError if the list has a
/// mistake.
std::vector<pugi::xml_node> ReadLevels(ContentReader& content);
std::vector<std::string> LevelNames(ContentReader& content);
/// Returns the <Level> with this name from the level list, or an empty node.
pugi::xml_node FindLevel(ContentReader& content, const std::string& name);
/// Returns the <Difficulty> for this mode and difficulty from the level list, or an empty node.
pugi::xml_node FindDifficulty(ContentReader& content, const std::string& mode, const std::string& difficulty);

/// Replaces placeholders in a text by facts that other files define. "{Level 4}" becomes the title of that level, in
/// Japanese if it is in the Japanese part of a translation table. "{Starfall 2}" becomes the effect of that skill after
/// two upgrades.
std::string FillInFacts(ContentReader& content, std::string text);
/// Returns the files that define the facts for FillInFacts.
std::vector<std::filesystem::path> FactFiles(const Folders& folders);

}  // namespace bake
