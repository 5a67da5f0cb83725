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

constexpr auto ROADS = "art/props/Map.svg";

/// The distance of a level's number below its card.
constexpr int BELOW_CARD = 68;
/// The area of the map in the coordinates of the cards.
constexpr int MAP_LEFT = -171, MAP_TOP = 45, MAP_WIDTH = 1366, MAP_HEIGHT = 768;

/// Writes the list of levels for one mode and difficulty, such as "Levels/Story/Easy/SceneData.xml".
void List(Records& records, const std::string& file, pugi::xml_node into) {
    const fs::path folder = fs::path(file).parent_path();
    auto list = into.append_child("SceneDataHandler");
    SetValue(list, "mode", folder.parent_path().filename().string());
    SetValue(list, "difficulty", folder.filename().string());
    auto levels = list.append_child("sceneDatas");
    for (auto level : Levels(records)) {
        const bool isEndless = level.attribute("endless").as_bool();
        if (isEndless && folder.parent_path().filename() == "Challenge") continue;
        auto entry = levels.append_child("SceneData");
        TakeOrigin(entry, level);
        SetValue(entry, "name", level.attribute("name").value());
        SetValue(entry, "nameForDisplay", level.attribute("title").value());
        SetValue(entry, "description", level.attribute("description").value());
        if (isEndless) SetValue(entry, "isEndless", "true");
    }
}

pugi::xml_node Part(pugi::xml_node level, pugi::xml_node parent, const std::string& name, const char* from,
                    const std::string& position) {
    auto part = parent.append_child("Object");
    TakeOrigin(part, level);
    part.append_attribute("name") = name.c_str();
    if (*from) part.append_attribute("from") = from;
    if (!position.empty()) part.append_attribute("position") = (position + " 0").c_str();
    return part;
}

/// Writes "Interface/WorldMap.xml": adds the trails, cards and numbers of all levels to the map.
void Map(Records& records, const std::string& file, pugi::xml_node into) {
    auto map = into.append_copy(records.Root(file));
    const auto below = [&](const char* name) { return map.find_child_by_attribute("Object", "name", name); };
    const auto levels = Levels(records);
    for (auto road : records.Root(ROADS).find_child_by_attribute("g", "id", "trail").children())
        if (const std::string name = road.attribute("id").value(); !name.empty() && !LevelNamed(records, name))
            throw records.Fault(
                road, "there is no level \"" + name + "\" for this road" + SuggestNearest(name, LevelNames(records)));
    int number = 0;
    for (auto level : levels) {
        const std::string name = level.attribute("name").value(), card = level.attribute("card").value();
        if (level != levels.back())
            Part(level, below("Trails"), name, "Interface/MapTrail", "")
                .append_child("AnimatedSprite")
                .append_attribute("collection") = ("Map Trail " + name).c_str();
        auto onMap = Part(level, below("Cards"), name, "Interface/LevelCard", card);
        if (const auto emblem = level.attribute("emblem"))
            Part(level, onMap, "Emblem", "", "").append_child("UISprite").append_attribute("spriteName") =
                ("place_" + std::string(emblem.value())).c_str();

        int x = 0, y = 0;
        const auto isOnMap = [&](const std::string& text) {
            std::istringstream words(text);
            return words >> x >> y && x >= MAP_LEFT && x <= MAP_LEFT + MAP_WIDTH && y <= MAP_TOP &&
                   y >= MAP_TOP - MAP_HEIGHT;
        };
        const auto place = level.attribute("number");
        for (const auto& where : {place, level.attribute("card")})
            if ((where || where != place) && !isOnMap(where.value()))
                throw records.Fault(level, std::string(where ? where.name() : "card") + "=\"" + where.value() +
                                               "\" is not a place on the map: write it like 65 -567");
        const std::string text = std::to_string(++number);
        auto label = Part(level, below("Numbers"), text, "Interface/LevelNumber",
                          place ? place.value() : std::to_string(x) + " " + std::to_string(y - BELOW_CARD))
                         .append_child("Object");
        label.append_attribute("name") = "Label";
        label.append_child("UILabel").append_attribute("text") = text.c_str();
    }
}

constexpr auto LITTLE_SCENES = "Data/AnimEventData.xml", LITTLE_SCENES_OF_CHALLENGES = "Data/AnimEventData_ch.xml";

void LeaveOut(Records& records, const std::string& mode, pugi::xml_node node) {
    for (auto child = node.first_child(); child;) {
        auto here = std::exchange(child, child.next_sibling());
        const std::string only = here.attribute("only").as_string(mode.c_str());
        if (std::find(std::begin(MODES), std::end(MODES), only) == std::end(MODES))
            throw records.Fault(here, "no mode \"" + only + "\"" + ThereAre(MODES));
        here.remove_attribute("only");
        if (only == mode)
            LeaveOut(records, mode, here);
        else
            node.remove_child(here);
    }
}

/// Writes the animated scenes for the story or for challenges. Both share one source. Elements with only="Story" or
/// only="Challenge" are left out of the other mode.
void LittleScenes(Records& records, const std::string& file, pugi::xml_node into) {
    LeaveOut(records, MODES[file == LITTLE_SCENES_OF_CHALLENGES], into.append_copy(records.Root(LITTLE_SCENES)));
}

/// Writes the terrain of a level that has no terrain file, such as "Prefabs/Terrain/Level 3.xml". It shows only the
/// ground.
void BareGround(Records& records, const std::string& file, pugi::xml_node into) {
    const std::string name = fs::path(file).stem().string();
    auto ground = into.append_child("Object");
    TakeOrigin(ground, LevelNamed(records, name));
    ground.append_attribute("from") = "Prefabs/Terrain/Ground";
    ground.append_child("Sprite").append_attribute("collection") = ("Grounds/" + name).c_str();
}

/// Returns the Japanese translation from a table, or the English text if there is none.
std::string JapaneseOf(const std::string& table, const std::string& english) {
    auto json = nlohmann::json::parse(table);
    for (auto& row : json["list"])
        if (row.value("eng", "") == english) return row.value("jap", english);
    return english;
}

/// Where to find the effect of one of the Summoner's skills, and how much each upgrade changes it. The initial value is
/// the effect of the skill `effectOf`, or `member` of the behaviour.
struct SkillFact {
    const char *name, *file, *behaviour, *aLevel, *effectOf, *member = nullptr;
};
constexpr SkillFact SKILLS[] = {
    {"Regen", "Prefabs/Skill/Heal.xml", "HealController", "healEffectUpgradeAddition", "Heal"},
    {"Starfall", "Prefabs/Skill/Starfall.xml", "StarfallController", "starfallEffectUpgradeAddition", "AoE"},
    {"Trap", "Prefabs/Skill/Trap.xml", "TrapController", "spawnDelayUpgradeDecrement", nullptr, "spawnDelay"}};
constexpr auto SUMMONER = "Prefabs/Player/Summoner";

std::string FactOf(Records& records, const SkillFact& skill, int upgrades) {
    const auto behaviour = records.Root(skill.file).child(skill.behaviour);
    const int change = upgrades * static_cast<int>(std::lround(behaviour.attribute(skill.aLevel).as_double() * 100));
    if (skill.member) {
        std::ostringstream number;
        number << behaviour.attribute(skill.member).as_double() - change / 100.0;
        return number.str();
    }
    const auto skills = Model(records, SUMMONER).List("SummonerController", "skills");
    const auto own = skills.find_child_by_attribute("type", skill.effectOf);
    return std::to_string(own.attribute("effect").as_int() + change / 100);
}

/// Checks the attributes of an entry in the level list. No other check reads this file.
void LookAtWords(Records& records, pugi::xml_node entry, const std::set<std::string>& known) {
    std::set<std::string> said;
    for (auto word : entry.attributes()) {
        const std::string name = word.name();
        if (name == ORIGIN) continue;
        if (!known.count(name))
            throw records.Fault(entry, std::string(entry.name()) + " has no " + name +
                                           SuggestNearest(name, {known.begin(), known.end()}));
        if (!said.insert(name).second) throw records.Fault(entry, "has " + name + " twice");
    }
}

void LookAtDifficulty(Records& records, pugi::xml_node entry) {
    LookAtWords(records, entry, {"mode", "name", "attackMultiplier", "bosses"});
    const auto isOneOf = [&](const char* word, auto& names) {
        if (std::find(std::begin(names), std::end(names), std::string(entry.attribute(word).value())) ==
            std::end(names))
            throw records.Fault(
                entry, std::string("no ") + word + " \"" + entry.attribute(word).value() + "\"" + ThereAre(names));
    };
    isOneOf("mode", MODES);
    isOneOf("name", DIFFICULTIES);
    if (entry.attribute("attackMultiplier").as_double(1) < 1)
        throw records.Fault(entry, "an attackMultiplier below 1 would count as 1");
    if (const auto bosses = entry.attribute("bosses"); bosses && !records.HasLike("Prefabs/Enemy", bosses.value()))
        throw records.Fault(entry, std::string("no file in Prefabs/Enemy ends in \"") + bosses.value() + "\"");
}

}  // namespace

std::vector<fs::path> FactFiles(const Folders& folders) {
    std::vector<fs::path> files = {folders.content / LEVEL_LIST, folders.content / (std::string(SUMMONER) + ".xml")};
    for (const SkillFact& skill : SKILLS) files.push_back(folders.content / skill.file);
    return files;
}

std::vector<pugi::xml_node> Levels(Records& records) {
    std::vector<pugi::xml_node> levels;
    std::set<std::string> names;
    for (auto level : records.Root(LEVEL_LIST).children()) {
        if (level.type() != pugi::node_element) continue;
        if (std::string_view(level.name()) == "Difficulty") {
            LookAtDifficulty(records, level);
            continue;
        }
        if (std::string_view(level.name()) != "Level")
            throw records.Fault(level, std::string("<") + level.name() + "> is neither a Level nor a Difficulty");
        LookAtWords(records, level, {"name", "title", "description", "card", "number", "emblem", "endless"});
        const std::string name = level.attribute("name").value();
        if (name.empty()) throw records.Fault(level, "a level has no name");
        if (!names.insert(name).second) throw records.Fault(level, "two levels are called \"" + name + "\"");
        levels.push_back(level);
    }
    return levels;
}

std::vector<std::string> LevelNames(Records& records) {
    std::vector<std::string> names;
    for (auto level : Levels(records)) names.push_back(level.attribute("name").value());
    return names;
}

pugi::xml_node LevelNamed(Records& records, const std::string& name) {
    return records.Root(LEVEL_LIST).find_child_by_attribute("Level", "name", name.c_str());
}

pugi::xml_node Difficulty(Records& records, const std::string& mode, const std::string& difficulty) {
    for (auto entry : records.Root(LEVEL_LIST).children("Difficulty"))
        if (entry.attribute("mode").value() == mode && entry.attribute("name").value() == difficulty) return entry;
    return {};
}

std::string WithFacts(Records& records, std::string text) {
    for (const SkillFact& skill : SKILLS) {
        const std::string start = "{" + std::string(skill.name) + " ";
        for (std::size_t at = 0; (at = text.find(start, at)) != text.npos; ++at) {
            const std::size_t number = at + start.size(), end = text.find_first_not_of("0123456789", number);
            if (end == text.npos || text[end] != '}')
                throw std::runtime_error("\"" + text.substr(at, end - at) + "\" lacks its }");
            text.replace(at, end + 1 - at, FactOf(records, skill, std::atoi(text.c_str() + number)));
        }
    }
    for (auto level : Levels(records)) {
        const std::string name = "{" + std::string(level.attribute("name").value()) + "}";
        const std::string title = level.attribute("title").value();
        for (std::size_t at = 0; (at = text.find(name, at)) != text.npos;) {
            const auto japanese = text.rfind("\"jap\"", at), english = text.rfind("\"eng\"", at);
            const bool isJapanese = japanese != text.npos && japanese > english;
            const std::string said = isJapanese ? JapaneseOf(text, title) : title;
            text.replace(at, name.size(), said);
            // Continue after the title. A title that contains its own level would never end. The content check reports
            // it.
            at += said.size();
        }
    }
    return text;
}

std::vector<Job> LevelJobs(const Folders& folders) {
    const std::string map = "Interface/WorldMap.xml", mark = MarkOf({folders.content / LEVEL_LIST});
    std::vector<Job> jobs = {
        RecordJob(folders, map, MarkOf({folders.content / map, folders.content / ROADS}) + mark, Map)};
    for (const char* mode : MODES)
        for (const char* difficulty : DIFFICULTIES)
            jobs.push_back(
                RecordJob(folders, std::string("Levels/") + mode + "/" + difficulty + "/SceneData.xml", mark, List));
    for (const char* scenes : {LITTLE_SCENES, LITTLE_SCENES_OF_CHALLENGES})
        jobs.push_back(RecordJob(folders, scenes, MarkOf({folders.content / LITTLE_SCENES}), LittleScenes));
    Records records(folders);
    for (auto level : Levels(records)) {
        const std::string terrain = "Prefabs/Terrain/" + std::string(level.attribute("name").value()) + ".xml";
        if (!records.Has(terrain)) jobs.push_back(RecordJob(folders, terrain, mark, BareGround));
    }
    return jobs;
}

}  // namespace bake
