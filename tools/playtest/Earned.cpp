#include "playtest/Earned.h"

#include <algorithm>
#include <array>

#include "engine/data/Xml.h"
#include "persistence/SaveSlot.h"
#include "playtest/Shipped.h"
#include "records/UnitData.h"

namespace {
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

constexpr int TIERS = 5;
constexpr int ALL_ARE_MET = 3, SKILLS_ARE_SOLD = 5;  // first levels at which upgrades of all units and skills are sold

std::vector<SceneProgress> WonBefore(int level, int stars) {
    std::vector<SceneProgress> progress;
    for (const SceneData& one : Shipped::Levels()) {
        const int number = static_cast<int>(progress.size());
        const bool isWon = number < level;
        SceneProgress& its = progress.emplace_back();
        its.sceneName = one.name;
        its.stars = isWon ? stars : 0;
        its.isCompleted = its.levelIsDone = isWon;
        its.isUnlocked = number <= level;
    }
    return progress;
}

/// Buys the upgrades tier by tier, one from each line, until the stars are spent.
SerializableDictionary<std::string, int> Bought(int level, int stars) {
    std::array<int, 7> bought{};
    const auto sold = Shipped::Read<UnitData>("Data/UnitData.xml").upgradeDatas;
    const int lines = level >= SKILLS_ARE_SOLD ? 7 : level >= ALL_ARE_MET ? 4 : 2;
    for (int tier = 0; tier < TIERS; ++tier)
        for (int line = 0; line < lines; ++line) {
            const int cost = sold.at(line * TIERS + tier).cost;
            if (bought[line] != tier || cost > stars) continue;
            ++bought[line];
            stars -= cost;
        }
    SerializableDictionary<std::string, int> counts;
    for (int line = 0; const char* name : {"Knight", "Archer", "Magician", "Rogue", "SkillA", "SkillB", "SkillC"})
        counts.Add("current" + std::string(name) + "Count", bought[line++]);
    return counts;
}
}  // namespace

std::string Earned(const std::string& level, Mode mode, Difficulty difficulty, int stars,
                   std::optional<PlayerClassType> hired) {
    const std::vector<SceneData> levels = Shipped::Levels();
    const auto place = std::ranges::find(levels, level, &SceneData::name);
    if (place == levels.end()) throw std::runtime_error("no level is called \"" + level + "\"");
    const int number = static_cast<int>(place - levels.begin());
    SaveSlot slot;
    slot.name = "GameSlot1";
    slot.lastDifficulty = difficulty;
    // A level's challenge opens when its story is won.
    for (int easier = 0; easier <= static_cast<int>(difficulty); ++easier) {
        const auto each = static_cast<Difficulty>(easier);
        slot.ProgressesOf(each, Mode::Story) = WonBefore(number + (mode == Mode::Challenge), stars);
        if (mode == Mode::Challenge) slot.ProgressesOf(each, mode) = WonBefore(number, 1);
    }
    slot.upgradeFacilityInfo = Bought(number, number * stars);
    if (hired) {
        slot.unlockedRecruits.emplace().push_back(std::make_shared<GameData::UnitRecruit>());
        slot.unlockedRecruits->back()->classType = *hired;
        slot.unlockedRecruits->back()->owned = true;
    }
    return ToXml(slot);
}
