#include "Levels.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <nlohmann/json.hpp>
#include <sstream>
#include <utility>

#include "Source.h"
#include "engine/data/Nearest.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

constexpr auto MAP_DRAWING_FILE = "art/props/Map.svg";

/// How far below the card of a level its number is, in pixels at 1x.
constexpr int NUMBER_DISTANCE_BELOW_CARD = 68;
/// The area of the map, in the coordinates that the level list uses for cards. y points up.
constexpr int MAP_LEFT = -171, MAP_TOP = 45, MAP_WIDTH = 1366, MAP_HEIGHT = 768;

/// Writes the list of levels for one mode and difficulty, such as "Levels/Story/Easy/SceneData.xml".
void BuildLevelList(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    const fs::path folder = fs::path(file).parent_path();
    const std::string mode = folder.parent_path().filename().string(), difficulty = folder.filename().string();
    auto list = parent.append_child("SceneDataHandler");
    SetValue(list, "mode", mode);
    SetValue(list, "difficulty", difficulty);
    auto entries = list.append_child("sceneDatas");
    for (auto level : ReadLevels(content)) {
        const bool isEndless = level.attribute("endless").as_bool();
        if (isEndless && mode == "Challenge") continue;
        auto entry = entries.append_child("SceneData");
        CopyOrigin(entry, level);
        SetValue(entry, "name", level.attribute("name").value());
        SetValue(entry, "nameForDisplay", level.attribute("title").value());
        SetValue(entry, "description", level.attribute("description").value());
        if (isEndless) SetValue(entry, "isEndless", "true");
    }
}

/// Adds an object of a level to the map. Errors in the object are reported where the level is written. `templateName`
/// and `xyPosition` may be empty.
pugi::xml_node AddMapObject(pugi::xml_node level, pugi::xml_node parent, const std::string& name,
                            const char* templateName, const std::string& xyPosition) {
    auto mapObject = parent.append_child("Object");
    CopyOrigin(mapObject, level);
    mapObject.append_attribute("name") = name.c_str();
    if (*templateName) mapObject.append_attribute("from") = templateName;
    if (!xyPosition.empty()) mapObject.append_attribute("position") = (xyPosition + " 0").c_str();
    return mapObject;
}

/// Writes "Interface/WorldMap.xml": adds the trails, cards and numbers of all levels to the map.
void BuildWorldMap(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    auto map = parent.append_copy(content.Root(file));
    const auto findLayer = [&](const char* name) { return map.find_child_by_attribute("Object", "name", name); };
    const auto levels = ReadLevels(content);

    // Each road has the name of the level from which it leads on.
    for (auto road : content.Root(MAP_DRAWING_FILE).find_child_by_attribute("g", "id", "trail").children())
        if (const std::string name = road.attribute("id").value(); !name.empty() && !FindLevel(content, name))
            throw content.ErrorAt(
                road, "there is no level \"" + name + "\" for this road" + SuggestNearest(name, LevelNames(content)));

    int levelNumber = 0;
    for (auto level : levels) {
        const std::string name = level.attribute("name").value(), cardPosition = level.attribute("card").value();
        const bool hasNextLevel = level != levels.back();
        if (hasNextLevel)
            AddMapObject(level, findLayer("Trails"), name, "Interface/MapTrail", "")
                .append_child("AnimatedSprite")
                .append_attribute("collection") = ("Map Trail " + name).c_str();
        auto levelObject = AddMapObject(level, findLayer("Cards"), name, "Interface/LevelCard", cardPosition);
        if (const auto emblem = level.attribute("emblem"))
            AddMapObject(level, levelObject, "Emblem", "", "").append_child("UISprite").append_attribute("spriteName") =
                ("place_" + std::string(emblem.value())).c_str();

        int x = 0, y = 0;
        const auto isOnMap = [&](const std::string& text) {
            std::istringstream words(text);
            return words >> x >> y && x >= MAP_LEFT && x <= MAP_LEFT + MAP_WIDTH && y <= MAP_TOP &&
                   y >= MAP_TOP - MAP_HEIGHT;
        };
        // Check the position of the number, which is optional, and then that of the card, which remains in x and y. A
        // missing card is noticed only if the number has a position.
        const auto numberPosition = level.attribute("number");
        for (const auto& position : {numberPosition, level.attribute("card")})
            if (const bool mustBeOnMap = position || position != numberPosition;
                mustBeOnMap && !isOnMap(position.value()))
                throw content.ErrorAt(level, std::string(position ? position.name() : "card") + "=\"" +
                                                 position.value() +
                                                 "\" is not a place on the map; write x and y like 65 -567");

        const std::string numberText = std::to_string(++levelNumber);
        const std::string belowCard = std::to_string(x) + " " + std::to_string(y - NUMBER_DISTANCE_BELOW_CARD);
        auto label = AddMapObject(level, findLayer("Numbers"), numberText, "Interface/LevelNumber",
                                  numberPosition ? numberPosition.value() : belowCard)
                         .append_child("Object");
        label.append_attribute("name") = "Label";
        label.append_child("UILabel").append_attribute("text") = numberText.c_str();
    }
}

/// The animated scenes of the story, and those of challenges.
constexpr auto STORY_SCENES_FILE = "Data/AnimEventData.xml", CHALLENGE_SCENES_FILE = "Data/AnimEventData_ch.xml";

/// Removes all elements that are for the other mode, such as those with only="Story" in a challenge.
void RemoveElementsOfOtherMode(ContentReader& content, const std::string& mode, pugi::xml_node parent) {
    for (auto next = parent.first_child(); next;) {
        auto element = std::exchange(next, next.next_sibling());
        const std::string requiredMode = element.attribute("only").as_string(mode.c_str());
        if (std::find(std::begin(MODES), std::end(MODES), requiredMode) == std::end(MODES))
            throw content.ErrorAt(element, "no mode \"" + requiredMode + "\"" + AvailableNames(MODES));
        element.remove_attribute("only");
        if (requiredMode == mode)
            RemoveElementsOfOtherMode(content, mode, element);
        else
            parent.remove_child(element);
    }
}

/// Writes the animated scenes for the story or for challenges. Both have the same source, the file of the story.
/// Elements with only="Story" or only="Challenge" are left out of the other mode.
void BuildAnimatedScenes(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    const char* mode = MODES[file == CHALLENGE_SCENES_FILE];  // the first mode is "Story", the second "Challenge"
    RemoveElementsOfOtherMode(content, mode, parent.append_copy(content.Root(STORY_SCENES_FILE)));
}

/// Writes a terrain such as "Prefabs/Terrain/Level 3.xml" for a level without a terrain file. This terrain shows only
/// the ground.
void BuildBareTerrain(ContentReader& content, const std::string& file, pugi::xml_node parent) {
    const std::string name = fs::path(file).stem().string();
    auto ground = parent.append_child("Object");
    CopyOrigin(ground, FindLevel(content, name));
    ground.append_attribute("from") = "Prefabs/Terrain/Ground";
    ground.append_child("Sprite").append_attribute("collection") = ("Grounds/" + name).c_str();
}

/// Returns the Japanese translation of a text, or the English text if there is none. `table` is the JSON text of a
/// translation table.
std::string FindJapanese(const std::string& table, const std::string& english) {
    auto json = nlohmann::json::parse(table);
    for (auto& row : json["list"])
        if (row.value("eng", "") == english) return row.value("jap", english);
    return english;
}

/// Where to find the effect of one of the Summoner's skills, such as the damage. `changePerUpgrade` is the member of
/// the skill's behaviour that says how much each upgrade changes the effect. If `member` is set, this member of the
/// behaviour is the effect without upgrades, and upgrades reduce the effect. Otherwise the effect without upgrades is
/// that of the skill with the type `skillType` in the Summoner's template, and upgrades increase the effect.
struct SkillEffectSource {
    const char *name, *file, *behaviour, *changePerUpgrade, *skillType, *member = nullptr;
};
constexpr SkillEffectSource SKILL_EFFECT_SOURCES[] = {
    {"Regen", "Prefabs/Skill/Heal.xml", "HealController", "healEffectUpgradeAddition", "Heal"},
    {"Starfall", "Prefabs/Skill/Starfall.xml", "StarfallController", "starfallEffectUpgradeAddition", "AoE"},
    {"Trap", "Prefabs/Skill/Trap.xml", "TrapController", "spawnDelayUpgradeDecrement", nullptr, "spawnDelay"}};
constexpr auto SUMMONER = "Prefabs/Player/Summoner";

/// Returns the effect of a skill after this number of upgrades, as text.
std::string SkillEffectText(ContentReader& content, const SkillEffectSource& skill, int upgrades) {
    const auto behaviour = content.Root(skill.file).child(skill.behaviour);
    // Whole hundredths avoid rounding errors.
    const int changeInHundredths =
        upgrades * static_cast<int>(std::lround(behaviour.attribute(skill.changePerUpgrade).as_double() * 100));
    if (skill.member) {
        std::ostringstream number;
        number << behaviour.attribute(skill.member).as_double() - changeInHundredths / 100.0;
        return number.str();
    }
    const auto allSkills = CharacterTemplate(content, SUMMONER).FindList("SummonerController", "skills");
    const auto skillEntry = allSkills.find_child_by_attribute("type", skill.skillType);
    return std::to_string(skillEntry.attribute("effect").as_int() + changeInHundredths / 100);
}

/// Checks that an entry of the level list has only these attributes, and each only once. No other check reads this
/// file.
void CheckAttributes(ContentReader& content, pugi::xml_node entry, const std::set<std::string>& allowedNames) {
    std::set<std::string> seenNames;
    for (auto attribute : entry.attributes()) {
        const std::string name = attribute.name();
        if (name == ORIGIN_ATTRIBUTE) continue;
        if (!allowedNames.count(name))
            throw content.ErrorAt(entry, std::string(entry.name()) + " has no " + name +
                                             SuggestNearest(name, {allowedNames.begin(), allowedNames.end()}));
        if (!seenNames.insert(name).second)
            throw content.ErrorAt(entry, std::string(entry.name()) + " has " + name + " twice");
    }
}

/// Checks a <Difficulty> of the level list.
void CheckDifficulty(ContentReader& content, pugi::xml_node entry) {
    CheckAttributes(content, entry, {"mode", "name", "attackMultiplier", "bosses"});
    const auto requireOneOf = [&](const char* attribute, auto& allowedValues) {
        if (std::find(std::begin(allowedValues), std::end(allowedValues),
                      std::string(entry.attribute(attribute).value())) == std::end(allowedValues))
            throw content.ErrorAt(entry, std::string("no ") + attribute + " \"" + entry.attribute(attribute).value() +
                                             "\"" + AvailableNames(allowedValues));
    };
    requireOneOf("mode", MODES);
    requireOneOf("name", DIFFICULTIES);
    if (entry.attribute("attackMultiplier").as_double(1) < 1)
        throw content.ErrorAt(entry, "an attackMultiplier below 1 would count as 1");
    if (const auto bosses = entry.attribute("bosses");
        bosses && !content.HasFileEndingWith("Prefabs/Enemy", bosses.value()))
        throw content.ErrorAt(entry, std::string("no file in Prefabs/Enemy ends in \"") + bosses.value() + "\"");
}

}  // namespace

std::vector<fs::path> FactFiles(const Folders& folders) {
    std::vector<fs::path> files = {folders.content / LEVEL_LIST_FILE,
                                   folders.content / (std::string(SUMMONER) + ".xml")};
    for (const SkillEffectSource& skill : SKILL_EFFECT_SOURCES) files.push_back(folders.content / skill.file);
    return files;
}

std::vector<pugi::xml_node> ReadLevels(ContentReader& content) {
    std::vector<pugi::xml_node> levels;
    std::set<std::string> names;
    for (auto entry : content.Root(LEVEL_LIST_FILE).children()) {
        if (entry.type() != pugi::node_element) continue;
        if (std::string_view(entry.name()) == "Difficulty") {
            CheckDifficulty(content, entry);
            continue;
        }
        if (std::string_view(entry.name()) != "Level")
            throw content.ErrorAt(entry, std::string("<") + entry.name() + "> is neither a Level nor a Difficulty");
        CheckAttributes(content, entry, {"name", "title", "description", "card", "number", "emblem", "endless"});
        const std::string name = entry.attribute("name").value();
        if (name.empty()) throw content.ErrorAt(entry, "a level has no name");
        if (!names.insert(name).second) throw content.ErrorAt(entry, "two levels are called \"" + name + "\"");
        levels.push_back(entry);
    }
    return levels;
}

std::vector<std::string> LevelNames(ContentReader& content) {
    std::vector<std::string> names;
    for (auto level : ReadLevels(content)) names.push_back(level.attribute("name").value());
    return names;
}

pugi::xml_node FindLevel(ContentReader& content, const std::string& name) {
    return content.Root(LEVEL_LIST_FILE).find_child_by_attribute("Level", "name", name.c_str());
}

pugi::xml_node FindDifficulty(ContentReader& content, const std::string& mode, const std::string& difficulty) {
    for (auto entry : content.Root(LEVEL_LIST_FILE).children("Difficulty"))
        if (entry.attribute("mode").value() == mode && entry.attribute("name").value() == difficulty) return entry;
    return {};
}

/// `text` can be a whole translation table, with entries like "eng": "..", "jap": "..".
std::string FillInFacts(ContentReader& content, std::string text) {
    // Fill in the effects of skills, such as "{Starfall 2}".
    for (const SkillEffectSource& skill : SKILL_EFFECT_SOURCES) {
        const std::string placeholderStart = "{" + std::string(skill.name) + " ";
        for (std::size_t position = 0; (position = text.find(placeholderStart, position)) != text.npos; ++position) {
            const std::size_t upgradesStart = position + placeholderStart.size(),
                              upgradesEnd = text.find_first_not_of("0123456789", upgradesStart);
            if (upgradesEnd == text.npos || text[upgradesEnd] != '}')
                throw std::runtime_error("\"" + text.substr(position, upgradesEnd - position) + "\" lacks its }");
            const int upgrades = std::atoi(text.c_str() + upgradesStart);
            text.replace(position, upgradesEnd + 1 - position, SkillEffectText(content, skill, upgrades));
        }
    }

    // Fill in the titles of levels, such as "{Level 4}".
    for (auto level : ReadLevels(content)) {
        const std::string placeholder = "{" + std::string(level.attribute("name").value()) + "}";
        const std::string title = level.attribute("title").value();
        for (std::size_t position = 0; (position = text.find(placeholder, position)) != text.npos;) {
            // In a translation table, the key before a text shows its language.
            const auto lastJapaneseKey = text.rfind("\"jap\"", position),
                       lastEnglishKey = text.rfind("\"eng\"", position);
            const bool isJapanese = lastJapaneseKey != text.npos && lastJapaneseKey > lastEnglishKey;
            const std::string insertedTitle = isJapanese ? FindJapanese(text, title) : title;
            text.replace(position, placeholder.size(), insertedTitle);
            // Continue after the title. Otherwise a title that contains its own placeholder would be filled in forever.
            // The content check reports such titles.
            position += insertedTitle.size();
        }
    }
    return text;
}

/// Returns the jobs for the map, the lists of levels, the animated scenes, and the terrains without a file.
std::vector<Job> LevelJobs(const Folders& folders) {
    const std::string map = "Interface/WorldMap.xml", levelListHash = HashOfFiles({folders.content / LEVEL_LIST_FILE});
    std::vector<Job> jobs = {RecordJob(
        folders, map, HashOfFiles({folders.content / map, folders.content / MAP_DRAWING_FILE}) + levelListHash,
        BuildWorldMap)};
    for (const char* mode : MODES)
        for (const char* difficulty : DIFFICULTIES)
            jobs.push_back(RecordJob(folders, std::string("Levels/") + mode + "/" + difficulty + "/SceneData.xml",
                                     levelListHash, BuildLevelList));
    for (const char* scenes : {STORY_SCENES_FILE, CHALLENGE_SCENES_FILE})
        jobs.push_back(
            RecordJob(folders, scenes, HashOfFiles({folders.content / STORY_SCENES_FILE}), BuildAnimatedScenes));
    ContentReader content(folders);
    for (auto level : ReadLevels(content)) {
        const std::string terrain = "Prefabs/Terrain/" + std::string(level.attribute("name").value()) + ".xml";
        if (!content.HasFile(terrain)) jobs.push_back(RecordJob(folders, terrain, levelListHash, BuildBareTerrain));
    }
    return jobs;
}

}  // namespace bake
