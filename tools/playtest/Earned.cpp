#include "playtest/Earned.h"

#include <algorithm>
#include <array>

#include "engine/data/Xml.h"
#include "persistence/SaveSlot.h"
#include "playtest/ShippedContent.h"
#include "records/UnitData.h"

namespace {
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

// The upgrades form lines of five tiers. The first four lines are for units, the other three for skills.
constexpr int UPGRADE_TIERS = 5, UNIT_LINES = 4, ALL_LINES = 7;
constexpr int FIRST_UNIT_LINES = 2;  // the only ones at the beginning
constexpr int FIRST_LEVEL_WITH_ALL_UNIT_UPGRADES = 3, FIRST_LEVEL_WITH_SKILL_UPGRADES = 5;

/// Returns the progress of a player who has won all levels before this one.
std::vector<SceneProgress> ProgressBefore(int nextLevelIndex, int starsPerLevel) {
    std::vector<SceneProgress> progress;
    for (const SceneData& level : ShippedContent::Levels()) {
        const int index = static_cast<int>(progress.size());
        const bool isWon = index < nextLevelIndex;
        SceneProgress& levelProgress = progress.emplace_back();
        levelProgress.sceneName = level.name;
        levelProgress.stars = isWon ? starsPerLevel : 0;
        levelProgress.isCompleted = levelProgress.levelIsDone = isWon;
        levelProgress.isUnlocked = index <= nextLevelIndex;
    }
    return progress;
}

/// Buys the upgrades tier by tier, one from each line, until the stars are spent. Returns how many upgrades of each
/// line the player then has, by the names that a saved game uses.
SerializableDictionary<std::string, int> BuyUpgrades(int levelIndex, int stars) {
    std::array<int, ALL_LINES> boughtTiers{};
    const auto upgrades = ShippedContent::Read<UnitData>("Data/UnitData.xml").upgradeDatas;
    const int availableLines = levelIndex >= FIRST_LEVEL_WITH_SKILL_UPGRADES      ? ALL_LINES
                               : levelIndex >= FIRST_LEVEL_WITH_ALL_UNIT_UPGRADES ? UNIT_LINES
                                                                                  : FIRST_UNIT_LINES;
    for (int tier = 0; tier < UPGRADE_TIERS; ++tier)
        for (int line = 0; line < availableLines; ++line) {
            const int cost = upgrades.at(line * UPGRADE_TIERS + tier).cost;
            const bool hasPreviousTiers = boughtTiers[line] == tier;
            if (!hasPreviousTiers || cost > stars) continue;
            ++boughtTiers[line];
            stars -= cost;
        }
    SerializableDictionary<std::string, int> counts;
    for (int line = 0; const char* name : {"Knight", "Archer", "Magician", "Rogue", "SkillA", "SkillB", "SkillC"})
        counts.Add("current" + std::string(name) + "Count", boughtTiers[line++]);
    return counts;
}
}  // namespace

/// Returns the text of a saved game with what a player has at the first visit to a level: all levels before it are won,
/// and their stars are spent on upgrades.
std::string MakeSavedGame(const std::string& level, Mode mode, Difficulty difficulty, int starsPerLevel,
                          std::optional<PlayerClassType> hiredClass) {
    const std::vector<SceneData> levels = ShippedContent::Levels();
    const auto found = std::ranges::find(levels, level, &SceneData::name);
    if (found == levels.end()) throw std::runtime_error("no level is called \"" + level + "\"");
    const int levelIndex = static_cast<int>(found - levels.begin());
    SaveSlot slot;
    slot.name = "GameSlot1";
    slot.lastDifficulty = difficulty;
    // The levels are won at this difficulty and at all easier ones. A level's challenge opens when its story is won.
    for (int index = 0; index <= static_cast<int>(difficulty); ++index) {
        const auto unlockedDifficulty = static_cast<Difficulty>(index);
        slot.ProgressesOf(unlockedDifficulty, Mode::Story) =
            ProgressBefore(levelIndex + (mode == Mode::Challenge), starsPerLevel);
        if (mode == Mode::Challenge) slot.ProgressesOf(unlockedDifficulty, mode) = ProgressBefore(levelIndex, 1);
    }
    slot.upgradeFacilityInfo = BuyUpgrades(levelIndex, levelIndex * starsPerLevel);
    if (hiredClass) {
        slot.unlockedRecruits.emplace().push_back(std::make_shared<GameData::UnitRecruit>());
        slot.unlockedRecruits->back()->classType = *hiredClass;
        slot.unlockedRecruits->back()->owned = true;
    }
    return ToXml(slot);
}
