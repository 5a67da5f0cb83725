#include <algorithm>
#include <array>
#include <cmath>

#include "Levels.h"
#include "Source.h"

// Fills in the pages of the collection in Data/GameData.xml. The collection is the book in which the player reads about
// units and enemies. The numbers on its pages come from the templates that the battle uses. The file itself contains
// only what is written nowhere else: descriptions, tips, a different name, and the level that unlocks a page.

namespace fs = std::filesystem;

namespace bake {
namespace {

/// A unit's page has a tab for each level that the unit can reach. These are the levels of the game that unlock the
/// tabs. If the unit itself is unlocked later, the tab is unlocked with the unit. The last tab is written twice,
/// because the game expects two entries for the highest level.
constexpr const char* EARLIEST_TAB_LEVELS[] = {"Level 0", "Level 1", "Level 3", "Level 6", "Level 9", "Level 9"};

/// A stat on a page: the member with its value, and the type of the upgrades that change it.
struct Stat {
    const char *member, *upgradeType;
};
constexpr Stat STATS[] = {{"health", "Health"},
                          {"attackValueRange", "AttackValueRange"},
                          {"defense", "Defense"},
                          {"magDefense", "MagicDefense"}};
using Stats = std::array<std::string, std::size(STATS)>;

/// Whether a stat is too small to count in a battle. Some templates have -0.0001 instead of 0.
bool IsNearZero(const std::string& value) { return std::abs(std::atof(value.c_str())) < 0.001; }

/// Writes a stat to a page, unless it is empty or zero. The attack value is a range, such as "11 17".
void WriteStat(pugi::xml_node record, const char* member, std::string value) {
    if (value.empty()) return;
    if (IsNearZero(value) && value.find(' ') == value.npos) return;
    if (std::string_view(member) != "attackValueRange") return SetValue(record, member, value);
    std::replace(value.begin(), value.end(), ',', ' ');
    auto range = record.append_child(member);
    const auto separator = value.find(' ');
    SetValue(range, "min", value.substr(0, separator));
    if (separator == value.npos) return;  // the content check reports the missing upper end
    SetValue(range, "max", value.substr(value.find_first_not_of(' ', separator)));
}

/// Returns the seconds between two attacks. If the character can shoot, this is the shorter of its two cooldowns.
/// `detail` is the member that contains the character's stats.
std::string AttackCooldown(const CharacterTemplate& character, const char* detail) {
    const std::string meleeCooldown = character.Value(detail, "coolDownSpeed"),
                      rangedCooldown = character.Value(detail, "coolDownSpeed_range");
    const bool isShooter = character.Value("attackType") == "Range" && !rangedCooldown.empty();
    return isShooter && std::atof(rangedCooldown.c_str()) < std::atof(meleeCooldown.c_str()) ? rangedCooldown
                                                                                             : meleeCooldown;
}

/// Fills in the pages of the collection.
class CollectionPages {
public:
    explicit CollectionPages(ContentReader& content) : content(content), levels(LevelNames(content)) {}

    /// Fills in the page of a unit. Each of its tabs has the stats of the unit at one level.
    void FillUnitPage(pugi::xml_node page) {
        const std::string classType = ValueOf(page, "classType");
        content.RequireTemplate(MemberElement(page, "classType"), "Prefabs/Player/", classType);
        const CharacterTemplate unitTemplate(content, "Prefabs/Player/" + classType);
        FillHeader(page, unitTemplate, classType);
        if (ValueOf(page, "hidden") == "true") return;
        CheckWalkingSpeed(unitTemplate);

        auto detail = page.append_child("detail");
        WriteStat(detail, "mana", unitTemplate.Value("characterDetail", "mana"));
        WriteStat(detail, "coolDownSpeed", AttackCooldown(unitTemplate, "characterDetail"));

        Stats stats;  // at the level whose tab is written next
        for (std::size_t i = 0; i < stats.size(); ++i)
            stats[i] = unitTemplate.Value("characterDetail", STATS[i].member);
        const std::string unlockLevel = ValueOf(page, "unlockAtLevel");
        if (unlockLevel.empty())
            throw content.ErrorAt(page, classType + " needs an unlockAtLevel: the level that unlocks its page");
        const std::size_t unlockIndex = LevelIndex(MemberElement(page, "unlockAtLevel"), unlockLevel);
        page.remove_child("unlockAtLevel");  // the game expects it in each tab instead

        auto tabs = page.append_child("upgradeStats");
        auto levelUp = unitTemplate.FindList("UpgradeController", "levelUps").first_child();
        for (const char* earliestLevel : EARLIEST_TAB_LEVELS) {
            auto tab = tabs.append_child("BasicStats");
            SetValue(tab, "unlockAtLevel", unlockIndex > LevelIndex(page, earliestLevel) ? unlockLevel : earliestLevel);
            for (std::size_t i = 0; i < stats.size(); ++i) WriteStat(tab, STATS[i].member, stats[i]);
            for (auto upgrade : levelUp.child("upgrades").children())
                for (std::size_t i = 0; i < stats.size(); ++i)
                    if (ValueOf(upgrade, "type") == STATS[i].upgradeType) stats[i] = UpgradedValue(upgrade);
            levelUp = levelUp.next_sibling();
        }
    }

    /// Fills in the page of an enemy. It is unlocked by the first level in which the enemy appears.
    void FillEnemyPage(pugi::xml_node page) {
        const std::string classType = ValueOf(page, "classType");
        std::string name = classType;
        std::replace(name.begin(), name.end(), '_', ' ');
        const bool isHidden = ValueOf(page, "hidden") == "true";
        if (!isHidden) content.RequireTemplate(MemberElement(page, "classType"), "Prefabs/Enemy/", name);
        const CharacterTemplate enemyTemplate(content, "Prefabs/Enemy/" + name);
        FillHeader(page, enemyTemplate, name);
        if (isHidden) return;
        CheckWalkingSpeed(enemyTemplate);

        auto detail = page.append_child("detail"), stats = page.append_child("stats");
        for (const char* member : {"mana", "exp", "defense", "magDefense"})
            WriteStat(detail, member, enemyTemplate.Value("enemyDetail", member));
        WriteStat(detail, "coolDownSpeed", AttackCooldown(enemyTemplate, "enemyDetail"));

        const std::string givenLevel = ValueOf(page, "unlockAtLevel");
        page.remove_child("unlockAtLevel");
        std::vector<std::string> levelsWithEnemy =
            givenLevel.empty() ? StoryLevelsWith(classType) : std::vector{givenLevel};
        SetValue(stats, "unlockAtLevel", levelsWithEnemy.front());
        auto alsoMetIn = page.append_child("alsoMetIn");
        for (auto level = levelsWithEnemy.begin() + 1; level != levelsWithEnemy.end(); ++level)
            alsoMetIn.append_child("string").text().set(level->c_str());
        for (const Stat& stat : STATS) WriteStat(stats, stat.member, enemyTemplate.Value("enemyDetail", stat.member));
    }

private:
    /// Returns the value that a stat has after an upgrade. Throws a SourceError if the upgrade gives a range for a stat
    /// that is a single number, or the other way round.
    std::string UpgradedValue(pugi::xml_node upgrade) const {
        const std::string type = ValueOf(upgrade, "type"), values = ValueOf(upgrade, "values");
        const bool isRange = type == "AttackValueRange";
        if (isRange != (std::count(values.begin(), values.end(), ',') == 1))
            throw content.ErrorAt(upgrade, isRange ? type + " needs two values: values=\"11, 17\""
                                                   : type + " needs value=\"..\", not values");
        return isRange ? values : ValueOf(upgrade, "value");
    }

    /// Throws a SourceError if a character moves faster or slower than its figure is drawn to walk, because its feet
    /// would slide. Figures that fly have no such speed.
    void CheckWalkingSpeed(const CharacterTemplate& character) {
        const auto figure = content.Root("art/figures/" + character.FigureName() + ".xml");
        // Several figures share a rig, which can give their speed.
        const auto rig = content.Root(std::string("art/") + figure.attribute("from").value());
        const auto figureSpeed = figure.child("look").attribute("speed"),
                   rigSpeed = rig.child("look").attribute("speed");
        const std::string drawnSpeed = figureSpeed ? figureSpeed.value() : rigSpeed.value(),
                          speed = character.Value("speed");
        const bool areSpeedsKnown = figure && !drawnSpeed.empty() && !speed.empty();
        if (areSpeedsKnown && std::atof(drawnSpeed.c_str()) != std::atof(speed.c_str()))
            throw content.ErrorAt(figure.child("look") ? figure.child("look") : figure,
                                  "the feet would slide: the character's speed is " + speed +
                                      ", but its figure is drawn for speed=\"" + drawnSpeed + "\"");
    }

    /// Returns the element of a member, or the whole page if there is none. Error messages refer to its line.
    static pugi::xml_node MemberElement(pugi::xml_node page, const char* member) {
        return page.child(member) ? page.child(member) : page;
    }

    /// Sets the name and the kind of attack, unless the page has its own.
    void FillHeader(pugi::xml_node page, const CharacterTemplate& character, const std::string& name) {
        for (const char* member : {"attackType", "combatType"})
            if (const std::string value = character.Value(member); !page.child(member) && !value.empty())
                SetValue(page, member, value);
        if (!page.child("name")) SetValue(page, "name", name);
    }

    /// Returns the index of a level in the story. Throws a SourceError at the line of `referringNode` if there is none.
    std::size_t LevelIndex(pugi::xml_node referringNode, const std::string& level) const {
        const auto found = std::find(levels.begin(), levels.end(), level);
        if (found == levels.end())
            throw content.ErrorAt(referringNode, "no level \"" + level + "\"" + AvailableNames(levels));
        return std::size_t(found - levels.begin());
    }

    /// Returns the levels of the easy story in which this class of enemies appears. If there are none, returns the last
    /// level.
    std::vector<std::string> StoryLevelsWith(const std::string& classType) {
        std::vector<std::string> levelsWithEnemy;
        for (auto& level : levels) {
            const auto stage = content.Root("Levels/Story/Easy/" + level + ".xml");
            if (stage.find_node([&](auto node) {
                    return std::string_view(node.name()) == "classType" && node.text().get() == classType;
                }))
                levelsWithEnemy.push_back(level);
        }
        if (levelsWithEnemy.empty()) levelsWithEnemy.push_back(levels.empty() ? "" : levels.back());
        return levelsWithEnemy;
    }

    ContentReader& content;
    std::vector<std::string> levels;
};

/// Replaces placeholders such as "{Level 4}" in all texts below a node. FillInFacts explains them.
void FillInFactsBelow(ContentReader& content, pugi::xml_node node) {
    if (const std::string text = node.text().get(); text.find('{') != text.npos)
        node.text().set(FillInFacts(content, text).c_str());
    for (auto child : node.children())
        if (child.type() == pugi::node_element) FillInFactsBelow(content, child);
}

/// Writes "Data/GameData.xml" with complete pages and texts.
void BuildGameData(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    auto gameData = parent.append_copy(content.Root(file));
    CollectionPages pages(content);
    for (auto page : gameData.child("collection").child("units").children()) pages.FillUnitPage(page);
    for (auto page : gameData.child("collection").child("enemies").children()) pages.FillEnemyPage(page);
    FillInFactsBelow(content, gameData);
}

}  // namespace

std::vector<Job> BookJobs(const Folders& folders) {
    std::vector<fs::path> sources = FilesBelow(folders.content / "Levels" / "Story" / "Easy", ".xml");
    for (const char* subfolder : {"Prefabs/Player", "Prefabs/Enemy", "art/figures"})
        for (auto& file : FilesBelow(folders.content / subfolder, ".xml")) sources.push_back(file);
    const std::string gameDataFile = "Data/GameData.xml";
    sources.push_back(folders.content / gameDataFile);
    sources.push_back(folders.content / LEVEL_LIST_FILE);
    return {RecordJob(folders, gameDataFile, HashOfFiles(sources), BuildGameData)};
}

}  // namespace bake
